import { NIGHT_SCHOOL_ENTRY_ENABLED } from "./buildSettings";

const TOOLS = ["sleep.night_school", "sleep.night_school.open"];
const NOTIFICATIONS = ["night_school_open", "night_school_prophecy", "night_school_nudge"];

/** While its door is shut, nothing speaks of the night school. */
export const isVisibleNightSchoolTool = (toolId: string): boolean =>
  NIGHT_SCHOOL_ENTRY_ENABLED || !TOOLS.includes(toolId);
export const isVisibleNightSchoolChip = (text: string): boolean => NIGHT_SCHOOL_ENTRY_ENABLED || !text.includes("夜校");
export const isVisibleNightSchoolNotification = (action?: string | null): boolean =>
  NIGHT_SCHOOL_ENTRY_ENABLED || !NOTIFICATIONS.includes(action ?? "");
