/** What somebody may ask to keep that has a place of its own, as the ear for requests calls it. */
const KEPT_ELSEWHERE = ["dream_keep", "enter_sleep", "wake"] as const;
export type KeptElsewhere = (typeof KEPT_ELSEWHERE)[number];

/** "Note something for me" is about what is yet to come. */
export const OTHER_MATTERS = [...KEPT_ELSEWHERE, "announced"] as const;
/** All else is for Velmo's memory. */
export type KeptMatter = (typeof OTHER_MATTERS)[number] | "remember";

/** What may be said to a memory or a dream that was just kept or told. */
export const AFTER_KEPT = ["forget", "correct", "restore", "tell", "add"] as const;
export type AfterKept = (typeof AFTER_KEPT)[number];

/** What half a sentence may do to the note that was just made. */
export const NEXT_TO_NOTE = ["change", "add", "forget"] as const;
export type NextToNote = (typeof NEXT_TO_NOTE)[number];
