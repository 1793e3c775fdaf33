import { pickOne, pickOther } from "@/core/random";

const OPENERS: { text: string; stageDirection?: string }[] = [
  { text: "嗯…", stageDirection: "揉眼" },
  { text: "嗯…" },
  { text: "嗯…", stageDirection: "打哈欠" },
  { text: "zzz…你叫我？" },
  { text: "", stageDirection: "黏黏地" },
  { text: "", stageDirection: "困" },
];
const LINES = ["嗯…你刚说什么…", "好困…但我在…", "（迷糊）听到了…", "别走…再撑会儿…", "月亮还在转…你在吗…"];
const UNCHANGED = 0.45;

export interface DrowsyReply {
  text: string;
  stageDirection?: string;
}

/** How somebody answers who was woken before their time. */
export function buildDrowsyReply(text: string): DrowsyReply {
  if (!text.trim() || Math.random() < UNCHANGED) return { text };
  const { text: opener, stageDirection } = pickOne(OPENERS);
  return { text: opener + text, stageDirection };
}

export function wrapDrowsyReply(text: string): string {
  const reply = buildDrowsyReply(text);
  return reply.stageDirection ? `（${reply.stageDirection}）${reply.text}` : reply.text;
}

export const getDrowsyFallback = (last?: string): string => pickOther(LINES, last);

export const formatForceWakeRemaining = (ms: number): string =>
  `半醒中 · 约 ${Math.max(1, Math.ceil(ms / 60_000))} 分钟后入睡`;
