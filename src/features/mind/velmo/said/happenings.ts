/** What has happened to somebody, or what he asks, that a friend speaks to at once. */
export const HAPPENINGS = [
  // His body and what is around it.
  ...(["pain", "hungry", "eating", "tasty", "spoiled", "cold", "hot", "wet", "warmBath", "wokeUp"] as const),
  ...(["rain", "snow", "dark", "storm", "beautiful", "petBeside"] as const),
  // What gives a start, and what ends well.
  ...(["afraid", "closeCall", "relief", "found", "searching", "undone", "forgot", "scream", "sigh", "resign"] as const),
  ...(["birthday", "success", "praised", "newborn", "done", "laughs", "home", "calling"] as const),
  // Others: children, who is kind, who isn't.
  ...(["asleep", "childUp", "cute", "lovedBy", "kindStranger", "ownKindness", "gift", "crush", "lostCrush"] as const),
  ...([
    "wages",
    "cheated",
    "rude",
    "nagging",
    "forgotten",
    "missing",
    "keepsake",
    "awkward",
    "quarrel",
    "mischief",
  ] as const),
  // Work, money and time.
  ...(["career", "oldAge", "muchWork", "tooFew", "expensive", "again", "nearMiss", "nervous", "moneyWorry"] as const),
  ...(["mealAlone", "lateWork", "earlyRise", "lateHour", "waiting", "travel"] as const),
  // What wants two words for an answer.
  ...(["secret", "riddle", "trust", "shame", "tooLate", "outrage"] as const),
  ...(["whereWasI", "toldBefore", "hearsMe", "eatenYet", "busy", "intro"] as const),
] as const;
export type Happening = (typeof HAPPENINGS)[number];
