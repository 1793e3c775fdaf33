/** True only in the browser preview, which shows the app without a phone's gates and devices. Never derived from the platform. */
export const isWebPreview = process.env.EXPO_PUBLIC_WEB_PREVIEW === "1";
