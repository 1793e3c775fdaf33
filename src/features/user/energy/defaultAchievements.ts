/*
 * Turns a fixed table into achievement records that all start locked, and tells by id which of
 * them can be reached.
 */
import type { Achievement } from "./types";

/**
 * A row reads id, name, description, icon, reward. The first four are plain strings, so the type
 * checker would not notice two of them swapped.
 */
const ROWS: [string, string, string, string, number][] = [
  ["first_record", "初出茅庐", "完成首次睡眠记录", "🌱", 50],
  ["early_bird_7", "早睡早起", "连续7天23:00前入睡", "🌅", 200],
  ["deep_master", "深睡大师", "单次深睡占比>35%", "💎", 150],
  ["dream_traveler", "梦境旅人", "记录10条梦境日记", "🌌", 100],
  ["social_star", "社区达人", "获得100个点赞", "⭐", 200],
  ["streak_30", "坚持之星", "连续打卡30天", "🔥", 500],
  ["streak_100", "睡眠王者", "连续打卡100天", "👑", 2000],
  ["generous", "助人为乐", "赠送他人累计1000 SE", "🎁", 300],
  ["philanthropist", "爱心大使", "公益捐赠累计5000 SE", "💝", 500],
  ["companion", "Velmo挚友", "与CorvanVelmo对话100条", "🤝", 100],
  ["standin_streak_3", "夜游三连", "连续3晚让Velmo入梦", "🌙", 80],
  ["standin_letters_10", "梦信十封", "累计收到10封梦境来信", "📮", 120],
  ["standin_collector_5", "陈列学徒", "陈列室收集5件夜游物件", "🏺", 100],
  ["standin_rare_hunter", "奇遇旅人", "在来信中遇见一次梦境奇遇", "✨", 60],
];

/** The achievements that can be reached in the app. The others are shown as still to come, and promise nothing. */
const REACHABLE = [
  "companion",
  "standin_streak_3",
  "standin_letters_10",
  "standin_collector_5",
  "standin_rare_hunter",
] as const;
/**
 * Follows the list by itself: an id added there joins this union.
 */
export type ReachableAchievement = (typeof REACHABLE)[number];
/**
 * Widened to strings, because includes on the literal list would accept only ids already known to
 * be in it.
 */
export const isReachable = (id: string): boolean => (REACHABLE as readonly string[]).includes(id);

/**
 * Builds new objects on each call, so a caller that changes one leaves the table as it is.
 */
export const getDefaultAchievements = (): Achievement[] =>
  ROWS.map(([id, name, description, icon, reward]) => ({
    id,
    name,
    description,
    icon,
    reward,
    condition: id,
    unlocked: false,
  }));
