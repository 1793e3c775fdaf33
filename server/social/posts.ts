import { HOUR_MS, rollCivilDays, shanghaiClock, shanghaiMoment } from "@/core/time";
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

const EVERY_DAY = [
  {
    hour: 7.4,
    userId: "stranger-1",
    type: "check_in",
    content: {
      text: "昨晚十一点就把手机放到了客厅。醒来时外面在下雨，很久没有这样慢慢地醒过来了。",
      mood: "calm",
      sleepScore: 82,
      sleepDuration: "7.2",
      badge: "睡眠时长 7.2h · 评分 82",
      images: ["/uploads/stranger-rain.png"],
    },
  },
  {
    hour: 13.1,
    userId: "stranger-3",
    type: "dream_share",
    content: {
      text: "梦见外婆家的院子，井边长满了薄荷。她说：别急，水还没凉。",
      mood: "calm",
      images: ["/uploads/stranger-yard.png", "/uploads/stranger-well.png"],
      badge: "",
    },
  },
  {
    hour: 22.6,
    userId: "stranger-2",
    type: "milestone",
    content: { text: "第三天没在床上刷手机。还是翻来覆去，但心里没那么慌了。", mood: null, images: [], badge: "" },
  },
];

/** The strangers write every day, and nobody has to wait for them: yesterday's stand there. */
export function letStrangersWrite(store: Store): void {
  if (!areStrangersThere(store)) return;
  const yesterday = rollCivilDays(shanghaiClock(serverNow(store)).date, -1);
  for (const { hour, ...post } of EVERY_DAY) {
    const at = shanghaiMoment(yesterday) + hour * HOUR_MS;
    if (!store.get("post", keyAt(at, post.userId))) savePost(store, post, at, post.userId);
  }
}

/** The newest first. */
export const allPosts = (store: Store): Post[] =>
  store
    .list<Post>("post")
    .map(({ value }) => value)
    .reverse();
