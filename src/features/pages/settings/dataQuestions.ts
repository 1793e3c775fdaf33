/** What is asked first: what goes, where, and what stays. */
export interface Question {
  title: string;
  message: string;
  action: string;
  /** Whether the action deletes something; it does unless said otherwise. */
  isDestructive?: boolean;
}

/**
 * The sentence about the cloud and other phones is added only when `isInCloud` is true; otherwise
 * the message ends with the cards in the chat.
 */
export const askDreams = (count: number, isInCloud: boolean): Question => ({
  title: "清空梦境日记",
  message: `确定要清空所有 ${count} 条梦境记录吗？此操作不可恢复。解梦手记和聊天里的梦境卡片也会一起清空。${isInCloud ? "云端和其他手机上的也会一起清空。" : ""}`,
  action: "清空",
});

const HISTORY = "将清除本机睡眠档案及用于其计算的观测，暂停此手机的睡眠档案云同步。";
/**
 * The keys are the possible states of the cloud copy. askSleepHistory takes its parameter type
 * from them, so another state needs its ending here before it type-checks.
 */
const HISTORY_LEFT = {
  whole: "录音、设备原报告和云端副本仍会保留。",
  part: "录音、设备原报告和云端副本仍会保留。云端副本不全，里面没有的记录清空后无法恢复。",
  none: "录音、设备原报告仍会保留。云端没有副本，清空后无法恢复。",
};

export const askSleepHistory = (cloudCopy: keyof typeof HISTORY_LEFT): Question => ({
  title: "清空睡眠历史",
  message: HISTORY + HISTORY_LEFT[cloudCopy],
  action: "清空",
});

/**
 * Nothing is deleted by restoring, so this has to be said: agreesTo takes a question without the
 * flag as destructive.
 */
export const askRestore: Question = {
  title: "恢复睡眠档案同步",
  message: "将拉取云端睡眠档案，已清除的旧记录可能再次显示。",
  action: "恢复",
  isDestructive: false,
};

export const askHealth = ({ measurements, ecgs }: { measurements: number; ecgs: number }): Question => ({
  title: "清空本机健康档案",
  message: `将删除本机 ${measurements} 条测量与 ${ecgs} 条心电图（含波形）。开启云端同步时，云端和其他手机上的摘要也会一起删除。`,
  action: "清空",
});

export const askVoice: Question = {
  title: "清理本机语音数据",
  message:
    "将停止正在进行的语音任务，并删除神经朗读缓存、睡眠声音片段和遗留临时录音。此操作不可恢复。开启录音片段同步时，云端和其他手机上的片段也会一起删除。",
  action: "清理",
};
