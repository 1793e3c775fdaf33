/*
 * Says for each kind of gate which hint stands above it and how long it holds the user. `ClassRun`
 * asks both when it opens a gate: the hint fills the place until a written line comes, and the
 * dwell decides when `dwellReady` turns true.
 */
import type { NightSchoolEpisode } from "@/features/play/nightSchool/classTypes";
import type { ClassFeedGate, ClassFeedItem } from "@/features/play/nightSchool/feedTypes";
import { minDwellForGateItem } from "@/features/play/nightSchool/lessons/timeline";
import type { GateHints } from "./types";

export type GateItem = Extract<ClassFeedItem, { kind: "gate" }>;

type Hint = { key: keyof GateHints; text: string };

/**
 * A gate without an entry shows no hint, and `guide` then asks for no written line either.
 */
const HINTS: Partial<Record<ClassFeedGate, Hint>> = {
  lab_hypothesis: { key: "hypothesis", text: "第2步·选原因：点选最像你的原因，Velmo会据此配今晚动作。" },
  lab_prescription: { key: "prescription", text: "第3步·确认练习：看清动作后点确认，再进入练习。" },
  lab_seed: { key: "seed", text: "第5步·种梦种：写几个词或一句话（40 字内）。" },
  data_beat: { key: "dataBeat", text: "哪一句更像你今晚的状态？点选一项。" },
  class_corner: { key: "classCorner", text: "帮同学点个到，或留一句话（15 字内，可选）" },
  homework: { key: "homework", text: "今晚练：按下方提示完成作业，做完才能继续。" },
};
const LAB_HOMEWORK = "第4步·动手练：按下方提示完成练习，做完才能继续。";

/** What stands above the answers until Velmo has a line of its own for them. */
export function hintFor(gate: ClassFeedGate, { nightLab }: NightSchoolEpisode): Hint | undefined {
  // Copied, because the entries of `HINTS` are shared by all classes.
  const hint = HINTS[gate];
  return hint && gate === "homework" && nightLab ? { ...hint, text: LAB_HOMEWORK } : hint;
}

/** At these nobody may hurry on; the others wait for an answer. */
const TIMED: readonly ClassFeedGate[] = ["continue", "data_beat", "class_corner"];

/**
 * Zero makes the gate ready the moment it opens, without a timer.
 */
export const dwellAt = (item: GateItem, episode: NightSchoolEpisode): number =>
  TIMED.includes(item.gate) ? minDwellForGateItem(episode, item) : 0;
