/** What somebody may ask to keep that has a place of its own, as the ear for requests calls it. All else is for Velmo's memory. */
export const OTHER_MATTERS = ["dream_keep", "enter_sleep", "wake"] as const;
export type KeptMatter = (typeof OTHER_MATTERS)[number] | "remember";

/** What may be said to a memory or a dream that was just kept or told. */
export const AFTER_KEPT = ["forget", "correct", "restore", "tell", "add"] as const;
export type AfterKept = (typeof AFTER_KEPT)[number];
