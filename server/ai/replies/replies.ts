/**
 * What the AI says to one kind of message, whatever exactly it was. Words with a subject are for who speaks of that, and come
 * first. In 「」 goes a clause of his own; where none is short enough, other words are taken.
 */
export type Replies = readonly (string | readonly [subject: RegExp, ...replies: string[]])[];
