/** What the cloud keeps of the user's nights and talks: "paused" since he cleared his nights on this phone. */
export type CloudCopy = "kept" | "paused" | "none";

export const NOT_IN_CLOUD = "云端没有保存你的睡眠记录和聊天，换手机登录看不到它们。";
