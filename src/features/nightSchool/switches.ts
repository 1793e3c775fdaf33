/** The night school is built to come later: nothing leads there in this version. */
export const NIGHT_SCHOOL_ENTRY_ENABLED = false;
