/*
 * Holds the limits and choice lists that the draft store, the photo picker and the publisher's
 * controls read.
 */
import type { PublishType } from "@/features/talk/intents";

export const PHOTO_GAP = 4;
/**
 * Photos in one draft. With 7 chosen, pickPhotos asks for 2 more, and it cuts the joined list to 9
 * again.
 */
export const MOST_PHOTOS = 9;
export const LONGEST_TEXT = 500;

/**
 * The keys also decide which stored types readDraft accepts; another value becomes "mood".
 */
export const PUBLISH_TYPES: readonly { key: PublishType; icon: string; label: string; placeholder: string }[] = [
  { key: "mood", icon: "heart", label: "星晴分享", placeholder: "分享你此刻的心晴..." },
  { key: "checkin", icon: "check", label: "睡眠打卡", placeholder: "记录你的睡眠数据..." },
  { key: "dream", icon: "dream_recorder", label: "梦境日记", placeholder: "描述你昨晚的梦..." },
  { key: "tip", icon: "star", label: "助眠心得", placeholder: "分享你的助眠小技巧..." },
];

export const PUBLISH_MOOD_DOTS = [
  { id: "energetic", color: "#4ADE80" },
  { id: "calm", color: "#8B9DFF" },
  { id: "happy", color: "#6C7BFF" },
  { id: "sleepy", color: "#FFB74D" },
  { id: "anxious", color: "#F87171" },
  { id: "confused", color: "#FB923C" },
  { id: "tired", color: "#FBBF24" },
] as const;
