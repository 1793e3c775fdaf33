/*
 * Builds the tile lists for the home page: texts, scene, optional badge and what a press does. The
 * lists are pure functions of their arguments and keep no state, so the caller has to pass fresh
 * values and render again to change a text. Only the sharing action reads a store, and it does so
 * when pressed.
 */
import { buildLastNightStoryIntent, buildMomentsIntent } from "@/features/talk/intents/shareDrafts";
import { toDiscover } from "@/features/talk/intents/toDiscover";
import { toTool } from "@/features/talk/intents/toTool";
import { userProfile } from "@/features/user/profile/profileStore";
import { openPage } from "@/ui";
import type { Scene } from "../art/palettes";
import { toPage } from "../ways";

export interface ActionTile {
  title: string;
  subtitle: string;
  scene: Scene;
  badge?: string;
  open: () => void;
}

/**
 * The profile is read at the press and not when the list is built, so the draft uses what is
 * stored at that moment. Without a story for last night the moments draft is sent instead, and a
 * press still leads to the publisher.
 */
function shareSleepStory(): void {
  const profile = userProfile.get();
  const story = buildLastNightStoryIntent(profile);
  if (story) toDiscover(story, "昨夜睡眠故事已带到发布器");
  else toDiscover(buildMomentsIntent(profile), "已准备一份安全的空状态草稿");
}

const EVENING = 18;
const DAWN = 5;

/**
 * A finished check-in wins over the hour. The night runs across midnight, so its two tests are
 * joined by "or": 23 passes the first, 3 passes the second, and 5 passes neither and gets the
 * daytime text without a badge.
 */
export function checkInWords(isDone: boolean, hour: number): Pick<ActionTile, "subtitle" | "badge"> {
  if (isDone) return { subtitle: "今天的醒后感受已记录", badge: "已完成" };
  if (hour >= EVENING || hour < DAWN) return { subtitle: "明早用 30 秒记录醒后感受", badge: "明早打卡" };
  return { subtitle: "用 30 秒补充醒后感受" };
}

/**
 * The section's subtitle counts these tiles in words, and the words end at four.
 */
export const recommendations = (isCheckedIn: boolean, hour: number): ActionTile[] => [
  {
    title: "助眠白噪音",
    subtitle: "用稳定环境声降低干扰",
    scene: "white_noise",
    open: toPage("soundPlayer"),
  },
  {
    title: "睡眠好物",
    subtitle: "查看Velmo精选睡眠产品",
    scene: "sleep_shop",
    // The arrow puts the call off until the press; toPage and toTool are called while the list is
    // built and give back the handler themselves.
    open: () => openPage("shop"),
  },
  { title: "冥想放松", subtitle: "跟随 5 分钟呼吸练习", scene: "meditation", open: toTool("meditation") },
  {
    title: "晨间打卡",
    ...checkInWords(isCheckedIn, hour),
    scene: "morning_checkin",
    open: () => openPage("checkIn"),
  },
];

export const tools = (isDeviceConnected: boolean, isMonitoring: boolean): ActionTile[] => [
  { title: "专家咨询", subtitle: "匹配真人专家并异步提交问题", scene: "expert", open: toPage("experts") },
  {
    title: "分享睡眠故事",
    subtitle: "把昨夜带到发现页发布",
    scene: "sleep_story",
    open: shareSleepStory,
  },
  {
    title: "连接设备",
    subtitle: isDeviceConnected ? "查看已连接睡眠设备" : "连接戒指或睡眠设备",
    badge: isDeviceConnected ? "已连接" : undefined,
    scene: "device",
    open: toPage("devices"),
  },
  {
    title: "睡眠监测",
    subtitle: isMonitoring ? "查看今晚正在进行的记录" : "使用手机开始今晚记录",
    badge: isMonitoring ? "监测中" : undefined,
    scene: "monitor",
    open: toPage("sleepMonitor"),
  },
];

/** `label` is what tonight's ritual says of itself, "" before it has begun. */
export function ritualWords(label: string): Pick<ActionTile, "subtitle" | "badge"> {
  // Both an empty label and the plain invitation "进入今夜" count as not begun, so neither gets a
  // badge.
  if (!label || label === "进入今夜") return { subtitle: "收一收今天，再挑一件小事" };
  // Only the beginning of the label is compared, so words after "今晚已完成" do not matter. Any other
  // label counts as under way, and a change to that wording has to be made here too.
  return { subtitle: label, badge: label.startsWith("今晚已完成") ? "已完成" : "进行中" };
}

/**
 * The number of entries is repeated as ALL_GAMES beside the section that shows them.
 */
export const games = (ritualLabel: string): ActionTile[] => [
  { title: "入夜仪式", ...ritualWords(ritualLabel), scene: "chapter7", open: toPage("chapter7") },
  { title: "压力粉碎室", subtitle: "把今天的压力留在这里", scene: "pressure", open: toPage("pressureRoom") },
  {
    title: "深睡花园",
    subtitle: "照料由睡眠长出的植物",
    scene: "garden",
    open: () => openPage("garden"),
  },
  { title: "梦境替身", subtitle: "让另一个自己替你入梦", scene: "standin", open: toTool("dream_standin") },
  { title: "记梦", subtitle: "把醒来前的梦轻轻记下", scene: "dream_record", open: toTool("dream_recorder") },
  {
    title: "解梦",
    subtitle: "从意象与情绪读懂梦的线索",
    scene: "dream_interpret",
    open: toTool("dream_interpret"),
  },
];
