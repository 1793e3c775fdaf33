/** True only in the browser preview, which shows the app without a phone's gates and devices. Never derived from the platform. */
export const isWebPreview = process.env.EXPO_PUBLIC_WEB_PREVIEW === "1";

/** Whether home has its present layout, or else the one before it. */
export const HOME_CONSERVATIVE_VISUAL_REFRESH = process.env.EXPO_PUBLIC_OLDER_HOME !== "1";

/** The night school is built to come later: nothing leads there unless a build opens its door. */
export const NIGHT_SCHOOL_ENTRY_ENABLED = process.env.EXPO_PUBLIC_NIGHT_SCHOOL === "1";
/** Where the app's public pages lie, as "https://velmo.example"; the server has them too. */
export const SHARE_ORIGIN = process.env.EXPO_PUBLIC_SHARE_ORIGIN ?? "";
