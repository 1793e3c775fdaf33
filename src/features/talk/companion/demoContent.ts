/*
 * Supplies fixed sample data for a sleep community and sleep reports, along with a few helpers
 * that turn numbers into labels. The data is built once when the module loads and refers to
 * nothing outside it but picture addresses. The helpers are pure: counts are shortened, and scores
 * are matched against descending thresholds.
 */
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";

/** Content for demonstrations; no screen shows it. */
export const initialChatMessages: readonly ChatMessage[] = [
  {
    role: "ai",
    name: "Velmo",
    text: "你好呀，我是Velmo，陪你睡觉的月亮。想到什么都可以问我，比如：\n• 为什么总是睡不着？\n• 怎么提升深睡质量？\n• 午睡多久最合适？\n• 做梦多是好事吗？",
    time: "刚刚",
  },
];

/**
 * The id serves as the seed, so the same id leads to the same square picture each time.
 */
const picture = (id: string) => `https://picsum.photos/seed/${id}/300/300`;

interface DemoPost {
  id: number;
  type: "checkin" | "dream" | "mood" | "tip";
  sleepScore: number;
  avatarClass: string;
  avatarEmoji: string;
  name: string;
  bio: string;
  sleepType: string;
  followers: number;
  following: number;
  time: string;
  content: string;
  /**
   * Empty together with badgeStyle on the post of type "mood", so a reader of this data has to
   * cope with a post that has no badge.
   */
  badge: string;
  badgeStyle: string;
  mood: string;
  likes: number;
  liked: boolean;
  followed: boolean;
  comments: readonly { name: string; text: string }[];
  /**
   * Left out where a post has no picture, so check for undefined and not for an empty list.
   */
  images?: readonly { img: string }[];
}

/**
 * Those who comment are authors of other posts here, but name is the only link between them.
 * Renaming an author therefore means changing the comments too.
 */
export const communityPosts: readonly DemoPost[] = [
  {
    id: 1,
    type: "checkin",
    sleepScore: 86,
    avatarClass: "avatar-moon",
    avatarEmoji: "🌙",
    name: "晚风",
    bio: "慢慢把作息找回来",
    sleepType: "深睡稳定型",
    followers: 128,
    following: 46,
    time: "10分钟前",
    content: "连续第七天同一时间起床，今天没等闹钟响就醒了。",
    badge: "打卡",
    badgeStyle: "badge-checkin",
    mood: "😌",
    likes: 32,
    liked: false,
    followed: false,
    comments: [
      { name: "小满", text: "七天，太稳了" },
      { name: "拾光", text: "明天我也试试" },
    ],
  },
  {
    id: 2,
    type: "dream",
    sleepScore: 79,
    avatarClass: "avatar-star",
    avatarEmoji: "⭐",
    name: "拾光",
    bio: "醒来第一件事是记梦",
    sleepType: "浅睡易醒型",
    followers: 302,
    following: 88,
    time: "1小时前",
    content: "梦见一列开在海面上的火车，每一站都有人在等我下车。",
    badge: "梦境",
    badgeStyle: "badge-dream",
    mood: "🤔",
    likes: 57,
    liked: false,
    followed: false,
    comments: [
      { name: "晚风", text: "我也想坐这趟车" },
      { name: "阿柚", text: "下一站记得告诉我" },
    ],
    images: [{ img: picture("train") }],
  },
  {
    id: 3,
    type: "mood",
    sleepScore: 64,
    avatarClass: "avatar-cloud",
    avatarEmoji: "☁️",
    name: "阿柚",
    bio: "睡不着的时候数云",
    sleepType: "入睡困难型",
    followers: 45,
    following: 61,
    time: "2小时前",
    content: "今晚有点想太多，先来这里坐一会儿。",
    badge: "",
    badgeStyle: "",
    mood: "😔",
    likes: 41,
    liked: false,
    followed: false,
    comments: [
      { name: "小满", text: "抱抱，我也还醒着" },
      { name: "晚风", text: "不急，慢慢来" },
    ],
  },
  {
    id: 4,
    type: "tip",
    sleepScore: 82,
    avatarClass: "avatar-leaf",
    avatarEmoji: "🍃",
    name: "小满",
    bio: "把睡前半小时留给自己",
    sleepType: "深睡稳定型",
    followers: 512,
    following: 73,
    time: "昨天",
    content: "把充电线搬到客厅以后，睡前刷手机的习惯自己就没了。",
    badge: "经验",
    badgeStyle: "badge-tip",
    mood: "😊",
    likes: 96,
    liked: false,
    followed: false,
    comments: [
      { name: "阿柚", text: "今晚就搬" },
      { name: "北岛猫", text: "闹钟怎么办？" },
      { name: "小满", text: "换了一个老式的" },
    ],
  },
  {
    id: 5,
    type: "checkin",
    sleepScore: 74,
    avatarClass: "avatar-cat",
    avatarEmoji: "🐱",
    name: "北岛猫",
    bio: "和猫抢被子的人",
    sleepType: "碎片化型",
    followers: 210,
    following: 95,
    time: "昨天",
    content: "夜里只醒了一次，醒来发现猫睡在我的枕头上。",
    badge: "打卡",
    badgeStyle: "badge-checkin",
    mood: "😹",
    likes: 73,
    liked: false,
    followed: false,
    comments: [
      { name: "拾光", text: "枕头归它了" },
      { name: "小满", text: "求照片" },
    ],
  },
  {
    id: 6,
    type: "dream",
    sleepScore: 88,
    avatarClass: "avatar-wave",
    avatarEmoji: "🌊",
    name: "海盐",
    bio: "梦里常常去看海",
    sleepType: "早醒型",
    followers: 167,
    following: 52,
    time: "2天前",
    content: "梦里的海是温的，走进去的时候，一点声音也没有。",
    badge: "梦境",
    badgeStyle: "badge-dream",
    mood: "😌",
    likes: 64,
    liked: false,
    followed: false,
    comments: [
      { name: "阿柚", text: "听着就困了" },
      { name: "拾光", text: "想去" },
    ],
  },
];

/**
 * The element type never lets the compiler reject any entry, so these lists stay empty until their
 * type is changed.
 */
export const experts: readonly never[] = [];
export const products: readonly never[] = [];
/**
 * Whatever the query, the answer is the same empty array, not a new one per call.
 */
export const matchExperts = (_query: string): readonly never[] => experts;

/**
 * Turns each word into a preset whose id is also the seed of its picture; changing a word changes
 * both.
 */
export const photoPresets = [
  "moon",
  "forest",
  "sunset",
  "stars",
  "ocean",
  "galaxy",
  "book",
  "tea",
  "bedroom",
  "pillow",
].map((id) => ({ id, img: picture(id) }));

/**
 * The ratios are written by hand and add up to 1. They follow the durations, 452 minutes in all:
 * REM's 108 minutes are about 0.24 of that. A changed duration needs its ratio changed as well.
 */
export const sleepStages = [
  { label: "清醒", duration: "15m", ratio: 0.03, color: "#FFB86B" },
  { label: "REM", duration: "1h48m", ratio: 0.24, color: "#8B9DFF" },
  { label: "浅睡", duration: "3h47m", ratio: 0.5, color: "#6C7BFF" },
  { label: "深睡", duration: "1h42m", ratio: 0.23, color: "#3D4A9E" },
] as const;

/**
 * The value carries its unit as text and can't be compared as a number. The status is the key for
 * code, and statusText is its wording for the user.
 */
export const breathingData = [
  { label: "睡眠呼吸暂停次数", value: "2次", status: "normal", statusText: "正常" },
  { label: "最低血氧", value: "94%", status: "caution", statusText: "关注" },
  { label: "异常事件", value: "1次", status: "normal", statusText: "正常" },
] as const;

/**
 * The status words here are "good" and "warn", unlike the "normal" and "caution" of breathingData,
 * so one mapping won't serve both.
 */
export const aiInsights = [
  { label: "深睡充足", status: "good" },
  { label: "入睡偏晚", status: "warn" },
  { label: "心率正常", status: "good" },
  { label: "REM充足", status: "good" },
] as const;

export const aiSuggestions = [
  { text: "睡前半小时把灯调暗", difficulty: "简单", action: "开始" },
  { text: "连续三天在同一时间起床", difficulty: "中等", action: "开始" },
  { text: "看看咖啡会停留多久", difficulty: "简单", action: "了解" },
] as const;

export const quickChips = ["记梦", "梦境连续剧", "解梦", "睡前故事", "冥想引导", "睡眠问答"] as const;

/**
 * Not sorted by day, and date is text without a year, so an order in time can't be taken from
 * either. Courses with the same tag share its tagColor.
 */
export const sleepCourses = [
  {
    id: "course_001",
    title: "和失眠好好相处",
    date: "06月14日",
    time: "20:00",
    instructor: "林老师",
    avatar: "🌙",
    tag: "报名中",
    tagColor: "#6C7BFF",
    description: "从今晚能做的一件小事开始。",
    participants: 128,
  },
  {
    id: "course_002",
    title: "睡前呼吸练习",
    date: "06月15日",
    time: "21:30",
    instructor: "周老师",
    avatar: "🍃",
    tag: "直播中",
    tagColor: "#FF7A7A",
    description: "跟着做十分钟，让肩膀先下班。",
    participants: 342,
  },
  {
    id: "course_003",
    title: "读懂你的睡眠数据",
    date: "06月10日",
    time: "20:00",
    instructor: "陈老师",
    avatar: "📈",
    tag: "回放",
    tagColor: "#8A92A6",
    description: "哪些数字值得看，哪些可以放过。",
    participants: 561,
  },
  {
    id: "course_004",
    title: "梦在说什么",
    date: "06月21日",
    time: "20:30",
    instructor: "许老师",
    avatar: "💫",
    tag: "报名中",
    tagColor: "#6C7BFF",
    description: "带上一个梦来，我们慢慢聊。",
    participants: 97,
  },
] as const;

/**
 * One decimal is kept even when it is zero, so 2 with "k" becomes "2.0k".
 */
const short = (value: number, unit: string) => `${value.toFixed(1)}${unit}`;

/**
 * The larger unit is tested first, or 12 345 would be counted in thousands. It gives "1.2w", 1500
 * gives "1.5k", and 999 stays "999".
 */
export function formatCount(count: number): string {
  if (count >= 10_000) return short(count / 10_000, "w");
  return count >= 1000 ? short(count / 1000, "k") : String(count);
}

/**
 * Must run from the highest score down, because the lookup takes the first row whose minimum is
 * reached.
 */
const RPG_LEVELS: readonly [score: number, level: string][] = [
  [90, "Lv.5 睡眠大师"],
  [80, "Lv.4 深眠者"],
  [70, "Lv.3 普通睡眠者"],
  [60, "Lv.2 浅眠探险家"],
];

/**
 * A score of 85 fails 90 and stops at 80, which is Lv.4. Anything below 60 matches no row and
 * falls back to Lv.1.
 */
export const getRPGLevel = (score: number): string =>
  RPG_LEVELS.find(([least]) => score >= least)?.[1] ?? "Lv.1 新手失眠者";

/**
 * Both borders belong to the higher level: 80 is "high" and 79 "mid", 50 is "mid" and 49 "low".
 */
export function getHPLevel(score: number): { level: "high" | "mid" | "low"; icon: string; label: string } {
  if (score >= 80) return { level: "high", icon: "💚", label: "充沛" };
  return score >= 50 ? { level: "mid", icon: "💛", label: "一般" } : { level: "low", icon: "❤️‍🩹", label: "危险" };
}
