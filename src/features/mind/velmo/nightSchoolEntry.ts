const TOOLS = ["sleep.night_school", "sleep.night_school.open"];

export const isVisibleNightSchoolTool = (toolId: string): boolean => !TOOLS.includes(toolId);
export const isVisibleNightSchoolChip = (text: string): boolean => !text.includes("夜校");
