/*
 * Looks for the night of the last seven that scored furthest below its peers, and tells it with
 * what was said, used or noted around that time. Scores are compared only between nights of the
 * same source, since figures of different sources need not agree. Once a night is found, messages
 * and notes inside its activity window become short hints, and the first hint ends the detail
 * text. Null comes back when there are too few nights or no gap is clear enough.
 */
import type { MemoryEntry } from "@/features/mind/memory/types";
import {
  activityWindowForAnalysisNight,
  analysisMetricValue,
  getAnalysisSourceKey,
  latestNightDate,
  median,
  selectNightWindow,
} from "@/features/nights/sleep/nightAnalysis";
import { nightDateToLegacyDate } from "@/features/nights/sleep/nightDate";
import type { NightDate, SleepNight } from "@/features/nights/sleep/types";
import { sleepLastNightTool } from "@/features/talk/agent/nights/sleepTools";
import { isExplicitAgentToolRequest } from "@/features/talk/agent/requests/plainRequest";
import { chatMessageTimestamp } from "@/features/talk/chat/model/chatMessage";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { classifyCompanionSafety } from "@/features/talk/safety/classifySafety";

/** The one night of a week that was clearly worse than the others, and what was going on around it. */
export interface AnomalyStory {
  id: string;
  nightDate: NightDate;
  dateLabel: string;
  score: number;
  avgScore: number;
  headline: string;
  detail: string;
  companionHints: string[];
}

const LEAST_NIGHTS = 4;
const LEAST_PEERS = 3;
const CLEAR_GAP = 12;
const MOST_HINTS = 4;
const QUOTE_LENGTH = 40;

/**
 * Tools without an entry here still give a hint, in the general wording that hintsOf falls back
 * to.
 */
const TOOL_HINTS: Readonly<Record<string, string>> = {
  meditation: "做了冥想",
  bedtime_story: "听了睡前故事",
  bedtime_ritual: "做了入睡仪式",
  sound: "听了助眠声音",
  dream_recorder: "记梦",
};

/**
 * Closing marks are cut off first, so that a question matches with or without its question mark.
 */
const asksHowHeSlept = (text: string): boolean =>
  isExplicitAgentToolRequest(sleepLastNightTool.request, text.trim().replace(/[？?。！!]+$/, ""));

/** Words of danger are no material for a story, and who asks how he slept says nothing of his evening. */
const quote = (text: string): string | null =>
  text.trim() && classifyCompanionSafety(text) === null && !asksHowHeSlept(text)
    ? text.trim().slice(0, QUOTE_LENGTH)
    : null;

/**
 * One message can give several hints, such as a dream and a quote. Only the user's own words are
 * quoted, and not when the message carries a memoryControl.
 */
function hintsOf(message: ChatMessage): string[] {
  const { dreamRecord, role, tool, text, memoryControl } = message;
  const said = role === "user" && !memoryControl ? quote(text) : null;
  return [
    ...(dreamRecord ? ["这段时间记了一个梦"] : []),
    ...(role === "tool" && tool ? [TOOL_HINTS[tool] ?? "用了放松工具"] : []),
    ...(said ? [`聊天记录 ${said}`] : []),
  ];
}

interface Around {
  messages: readonly ChatMessage[];
  notes: readonly MemoryEntry[];
}

function hintsAround(night: SleepNight, { messages, notes }: Around): string[] {
  const { startMs, endMs } = activityWindowForAnalysisNight(night);
  // Both ends count as inside. A message without a time is outside, and so is a note whose date
  // can't be parsed, because NaN fails both comparisons.
  const isInside = (at: number | null) => at !== null && at >= startMs && at <= endMs;
  const talked = messages.filter((message) => isInside(chatMessageTimestamp(message))).flatMap(hintsOf);
  const noted = notes
    .filter(({ createdAt }) => isInside(Date.parse(createdAt)))
    .flatMap(({ text }) => quote(text) ?? [])
    .map((text) => `便签 ${text}`);
  // Messages come before notes, so with four or more hints from the talk no note is shown.
  return [...talked, ...noted].slice(0, MOST_HINTS);
}

export function buildAnomalyStory(nights: readonly SleepNight[], around: Around): AnomalyStory | null {
  const latest = latestNightDate(nights);
  // Four nights are the least that leave three peers for one of them. This counts all nights
  // given; the window and missing scores may still leave too few, which the loop checks again.
  if (!latest || nights.length < LEAST_NIGHTS) return null;
  const scored = selectNightWindow(nights, latest, 7).flatMap((night) => {
    const [score, key] = [analysisMetricValue(night, "score"), getAnalysisSourceKey(night)];
    return score === null || key === null ? [] : [{ night, score, key }];
  });
  let worst: { night: SleepNight; score: number; baseline: number; peers: number } | null = null;
  for (const { night, score, key } of scored) {
    // The night itself is left out by identity, so a bad score doesn't pull down the median it is
    // measured against.
    const peers = scored.filter((other) => other.night !== night && other.key === key).map((other) => other.score);
    if (peers.length < LEAST_PEERS) continue;
    const baseline = median(peers);
    const gap = baseline - score;
    // With a score of 60 and peers of 75, 78 and 80 the median is 78 and the gap 18, which passes
    // 12. A later night must have a strictly larger gap to take over, so of two equal ones the
    // first stays.
    if (gap >= CLEAR_GAP && gap > (worst ? worst.baseline - worst.score : 0)) {
      worst = { night, score, baseline, peers: peers.length };
    }
  }
  if (!worst) return null;
  const { night, score, baseline, peers } = worst;
  const companionHints = hintsAround(night, around);
  const tags = night.morningTags ?? [];
  // The default applies only when there are no hints at all: morning tags stand in for them, and
  // without tags the hint stays undefined.
  const [hint = tags.length ? `晨起标签：${tags.join("、")}` : undefined] = companionHints;
  const dateLabel = nightDateToLegacyDate(night.nightDate);
  // The gap is rounded from the exact figures. A median of 77.5 and a score of 60 give 18 here,
  // and 78 as avgScore, which holds the median and not a mean.
  const comparison = `比较近 7 天其他 ${peers} 晚同源记录，比中位数低 ${Math.round(baseline - score)} 分。`;
  return {
    id: `anomaly-${night.nightDate}`,
    nightDate: night.nightDate,
    dateLabel,
    score,
    avgScore: Math.round(baseline),
    headline: `${dateLabel} 的设备评分低于个人对照（${score} 分）`,
    detail: hint ? `${comparison} · ${hint}` : `${comparison} 暂无可解释差异的记录。`,
    companionHints,
  };
}
