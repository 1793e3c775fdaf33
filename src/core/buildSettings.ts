/** True only in the browser preview, which shows the app without a phone's gates and devices. Never derived from the platform. */
export const isWebPreview = process.env.EXPO_PUBLIC_WEB_PREVIEW === "1";

/** The night school is built to come later: nothing leads there in this version. */
export const NIGHT_SCHOOL_ENTRY_ENABLED = false;
