/** What kind of thing somebody says who wants nothing done. */
export const SAID_KINDS = [
  // Comes, goes, thanks, agrees in a word or two.
  "hello",
  "bye",
  "thanks",
  "yes",
  // Something good; something odd; something small and dear.
  "glad",
  "funny",
  "tender",
  // Worn out; angry; kept awake by something outside.
  "tired",
  "annoyed",
  "noise",
  // Sad, or missing somebody; somebody died, left or is gravely ill; afraid of what is to come; blames himself; has nobody.
  "hurt",
  "loss",
  "worried",
  "blames",
  "lonely",
  // Can't sleep; has nothing to do.
  "awake",
  "bored",
  // Remembers; means to do something; tells of his day; goes on by half a sentence.
  "past",
  "plans",
  "tells",
  "goeson",
  // Asks what she thinks; speaks of her; is displeased with her; asks what one has to know or look up.
  "opinion",
  "aboutyou",
  "scolds",
  "knowledge",
  // Doesn't want to talk of it.
  "stops",
  // Is busy for a moment, or speaks to somebody else in the room.
  "away",
] as const;
export type SaidKind = (typeof SAID_KINDS)[number];

/** That somebody who says so may need help at once. */
export const DANGER = ["danger"] as const;
