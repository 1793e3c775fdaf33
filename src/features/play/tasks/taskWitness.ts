/*
 * Builds the card that a paid task leaves behind, and keeps the cards in account-bound storage.
 * The text of a card is written once, when it is built, and stored as finished lines; later
 * changes to the wording don't reach old cards. Reading checks each stored card before it is used,
 * and saving puts the new one in front, which is what keeps the list newest first.
 */
import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { clockText, localClock, MINUTE_MS } from "@/core/time";
import { kv } from "@/platform/kv";
import type { TaskEvidence, TaskProof, TaskWitness } from "./types";

const MOST_CARDS = 50;

/**
 * Tasks without an entry, such as the morning check-in, get the general sentence with the task's
 * name.
 */
const BODIES: Readonly<Record<string, (time: string) => string>> = {
  early_sleep: (time) => `你在 ${time} 前开始了今夜睡眠监测。`,
  ring_sync: (time) => `你在 ${time} 同步了戒指的睡眠数据。`,
  breathing: (time) => `你在 ${time} 完成了 478 呼吸练习。`,
  meditation: (time) => `你在 ${time} 完成了一次冥想引导。`,
  dream_record: (time) => `你在 ${time} 记下了一条梦境日记。`,
  sound_listen: (time) => `你在 ${time} 听了至少 10 分钟助眠音律。`,
};

/**
 * A claim without proof is told apart from proof of a kind that has no summary here: morning
 * check-ins and the night school ceremony end in the default.
 */
function summaryOf(evidence: TaskEvidence | undefined): string {
  switch (evidence?.type) {
    case undefined:
      return "task_claim";
    case "early_sleep":
      return "sleep_monitor_start_before_23";
    case "ring_sync":
      return "ring_sleep_synced";
    case "breathing_478":
      return "meditation_mode=478";
    case "meditation":
      return `meditation_mode=${evidence.mode ?? "any"}`;
    case "dream_saved":
      return `dream_entry=${evidence.entryId ?? "unknown"}`;
    case "sound_play":
      return `sound_seconds=${evidence.seconds}`;
    default:
      return "unknown";
  }
}

export function witnessHeader(at: number): string {
  // Number drops the leading zeros: a date of 2026-03-07 gives month 3 and day 7.
  const [, month, day] = localClock(at).date.split("-").map(Number);
  return `Velmo见证 · ${month} 月 ${day} 日`;
}

export const earnedLine = (earned: number): string => `+${earned} 梦能量`;

/** The card of a paid task. It tells of the moment when the task was done, which may be the evening before. */
export function buildTaskWitness(
  taskId: string,
  taskName: string,
  earned: number,
  bonus: number,
  proof?: TaskProof,
): TaskWitness {
  // Two moments are kept apart: the id and timestamp take the time of payment, the text takes the
  // time of the deed. An early night begun at 22:59:30 and paid next morning reads "before 23:00"
  // under the evening's date.
  const now = Date.now();
  const at = proof?.at ?? now;
  // "Before" a minute that isn't over yet.
  const time = clockText(taskId === "early_sleep" ? at + MINUTE_MS : at);
  const body = BODIES[taskId]?.(time) ?? `你在 ${time} 完成了「${taskName}」。`;
  return {
    id: `witness_${now}`,
    taskId,
    taskName,
    earned,
    bonus,
    lines: [witnessHeader(at), body, ...(bonus > 0 ? [`连续完成加成 +${bonus} 梦能量`] : []), earnedLine(earned)],
    evidenceSummary: summaryOf(proof?.evidence),
    timestamp: new Date(now).toISOString(),
  };
}

function readWitness(value: unknown): TaskWitness | undefined {
  const card = asRecord(value);
  const lines = asListOf(card?.lines, asText);
  const isWhole =
    lines !== undefined &&
    [card?.id, card?.taskId, card?.taskName, card?.evidenceSummary, card?.timestamp].every(
      (text) => typeof text === "string",
    ) &&
    asNumber(card?.earned) !== undefined;
  // The order of the spread matters: a stored bonus replaces the 0, which only serves cards
  // without one, and the checked lines replace the raw ones.
  return isWhole ? ({ bonus: 0, ...card, lines } as TaskWitness) : undefined;
}

/** Newest first. */
const witnesses = createStoredState<readonly TaskWitness[]>({
  key: "@sleep_app/task_witnesses_v1",
  storage: kv,
  follows: "account",
  empty: () => [],
  decode: (stored) => asListOf(stored, readWitness),
});

/**
 * Past fifty cards the oldest falls off the end.
 */
export const saveTaskWitness = (witness: TaskWitness): Promise<boolean> =>
  witnesses.change((cards) => [witness, ...cards].slice(0, MOST_CARDS));

export const getTaskWitnesses = async (limit = 20): Promise<TaskWitness[]> => (await witnesses.load()).slice(0, limit);
