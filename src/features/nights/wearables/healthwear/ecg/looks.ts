/** The panel's own accent. */
export const TEAL = "#14b8a6";
