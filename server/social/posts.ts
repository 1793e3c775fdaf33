/*
 * Keeps posts in the store under keys that begin with their time, and hands them back newest
 * first. The time is padded to 14 digits, so sorting keys as text sorts them by time, and the
 * reversed list depends on the store listing in that order. A daily set of ready-made posts goes
 * in through the same saving path, but with fixed keys in place of random ones. That lets the
 * filling step run any number of times without doubling a post.
 */
import { DAY_MS, HOUR_MS, rollCivilDays, shanghaiClock, shanghaiMoment } from "@/core/time";
import { serverNow } from "../clock";
import type { Store } from "../store";
import { areStrangersThere } from "./people";

export interface Post {
  id: string;
  userId: string;
  type: string;
  content: Record<string, unknown>;
  createdAt: string;
}

export interface Comment {
  userId: string;
  content: string;
  createdAt: string;
}

/** Keys in the order of time. */
export const keyAt = (at: number, tail: string = crypto.randomUUID().slice(0, 8)): string =>
  `${String(at).padStart(14, "0")}-${tail}`;

/**
 * The same `at` gives both the key and createdAt. Without a tail, eight random characters keep two
 * posts of one millisecond apart; with a tail, saving again at the same time replaces the earlier
 * post.
 */
export function savePost(
  store: Store,
  post: Omit<Post, "id" | "createdAt">,
  at = serverNow(store),
  tail?: string,
): Post {
  const id = keyAt(at, tail);
  const saved = { id, createdAt: new Date(at).toISOString(), ...post };
  store.set("post", id, saved);
  return saved;
}

/**
 * The hours come as text so that "7.0" keeps its zero in the badge.
 */
const night = (text: string, score: number, hours: string, picture: string) => ({
  text,
  mood: "calm",
  sleepScore: score,
  sleepDuration: hours,
  badge: `睡眠时长 ${hours}h · 评分 ${score}`,
  images: [`/uploads/stranger-${picture}.png`],
});
const dream = (text: string, ...pictures: string[]) => ({
  text,
  mood: "calm",
  images: pictures.map((name) => `/uploads/stranger-${name}.png`),
  badge: "",
});
const thought = (text: string) => ({ text, mood: null, images: [], badge: "" });

/** The posts of strangers: of each, one of its texts a day, in turn. */
const EVERY_DAY = [
  {
    hour: 7.4,
    userId: "stranger-1",
    type: "check_in",
    contents: [
      night("昨晚十一点就把手机放到了客厅。醒来时外面在下雨，很久没有这样慢慢地醒过来了。", 82, "7.2", "rain"),
      night("半夜醒过一次，没看时间，听着楼下的树叶又睡着了。", 74, "6.5", "leaves"),
      night("和女儿一起早早关了灯。她先睡着的，我跟着她的呼吸也睡着了。", 85, "7.6", "lamp"),
      night("换了厚一点的窗帘，早上是被闹钟叫醒的，不是被太阳。", 79, "7.0", "curtain"),
    ],
  },
  {
    hour: 13.1,
    userId: "stranger-3",
    type: "dream_share",
    contents: [
      dream("梦见外婆家的院子，井边长满了薄荷。她说：别急，水还没凉。", "yard", "well"),
      dream("梦见一座灯塔，楼梯是钢琴键做的，我一路踩着曲子走上去。", "lighthouse"),
      dream("梦见教室漂在海上，老师点名，点到的都是小时候养过的猫。", "classroom", "cats"),
      dream("梦见在雪地里送信，每封信打开都是热的。", "snow"),
      dream("梦见坐错了车，窗外却一站比一站好看，就没有下去。", "train"),
    ],
  },
  {
    hour: 22.6,
    userId: "stranger-2",
    type: "milestone",
    contents: [
      thought("第三天没在床上刷手机。还是翻来覆去，但心里没那么慌了。"),
      thought("睡不着就起来叠衣服，叠到第六件打了哈欠。"),
      thought("今天下午没喝咖啡，困得刚刚好。大家晚安。"),
    ],
  },
];

/** The strangers write every day, and nobody has to wait for them: yesterday's stand there. */
export function letStrangersWrite(store: Store): void {
  if (!areStrangersThere(store)) return;
  // Going back one civil day puts all the hours below in the past, so no post is dated ahead of
  // the clock.
  const midnight = shanghaiMoment(rollCivilDays(shanghaiClock(serverNow(store)).date, -1));
  // Shanghai's midnight is 16:00 UTC of the day before, so this number lags the civil date by one.
  // Only its rise by one each day matters here.
  const day = Math.floor(midnight / DAY_MS);
  for (const { hour, contents, ...post } of EVERY_DAY) {
    const at = midnight + hour * HOUR_MS;
    // On day 20000 the lists of 4, 5 and 3 texts give indexes 0, 0 and 2. The same three texts
    // meet again after 60 days.
    const content = contents[day % contents.length] ?? {};
    if (!store.get("post", keyAt(at, post.userId))) savePost(store, { ...post, content }, at, post.userId);
  }
}

/** The newest first. */
export const allPosts = (store: Store): Post[] =>
  store
    .list<Post>("post")
    .map(({ value }) => value)
    .reverse();
