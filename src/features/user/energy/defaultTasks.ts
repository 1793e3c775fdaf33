/*
 * Turns a fixed table of daily tasks into fresh records with nothing counted yet, the state a new
 * day or a reset begins from.
 */
import type { DailyTask } from "./types";

/**
 * A row reads id, name, icon, description, reward, daily limit. The last two are both numbers and
 * easily swapped: breathing with 5, 2 pays 5 up to twice a day.
 */
const ROWS: [string, string, string, string, number, number][] = [
  ["breathing", "478呼吸练习", "breathing", "完成1次478呼吸练习", 5, 2],
  ["meditation", "冥想引导", "meditation", "完成1次冥想引导", 10, 1],
  ["dream_record", "记录梦境", "dream_recorder", "记录1条梦境日记", 8, 2],
  ["social_like", "社区互动", "heart", "在社区点赞或评论3次", 5, 1],
  ["share_report", "分享报告", "share", "分享睡眠报告到外部", 15, 1],
  ["night_school_complete", "Velmo夜校完课", "sleep_prophet", "20:00 后完成Velmo夜校熄灯典礼", 10, 1],
  ["morning_report_checkin", "晨间打卡", "sun", "完成报告页 30 秒打卡", 12, 1],
  ["early_sleep", "早睡打卡", "moon", "23:00前入睡\u200B并记录", 20, 1],
  ["sound_listen", "助眠音律", "sound", "播放助眠音律满10分钟", 8, 1],
  ["ring_sync", "同步设备睡眠", "device_ring", "连接设备并\u200B同步昨夜睡眠", 15, 1],
  ["dream_standin_read", "拆阅梦境来信", "star", "拆阅1封Velmo的梦境来信", 6, 1],
  ["dream_standin_diary", "来信记入梦日记", "dream_recorder", "将梦境来信记入梦日记", 8, 2],
  ["dream_standin_merge", "双线梦境合并", "share", "合并你的梦与Velmo的来信", 10, 1],
];

/**
 * New objects on each call. mergeRemoteEnergyTaskProgress lays the server's counts over them by
 * id, so an id must match the server's.
 */
export const getDefaultDailyTasks = (): DailyTask[] =>
  ROWS.map(([id, name, icon, description, reward, dailyLimit]) => ({
    id,
    name,
    icon,
    description,
    reward,
    dailyLimit,
    completedCount: 0,
    isCompleted: false,
  }));
