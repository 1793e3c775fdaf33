/*
 * Chooses the words and the homework for a class from its episode, the open gate and the chosen
 * experiment. Nothing is stored here. The functions share one habit: the more specific text wins,
 * and a general one fills in where it is absent or empty.
 */
import type { Homework, NightSchoolEpisode } from "@/features/play/nightSchool/classTypes";
import type { ClassFeedGate } from "@/features/play/nightSchool/feedTypes";
import { userFacingAnomaly } from "@/features/play/nightSchool/lab/experiments";
import type { NightLabExperiment } from "@/features/play/nightSchool/labTypes";
import { NIGHT_SCHOOL_SEGMENT_LABELS, type NightSchoolSegmentId } from "@/features/play/nightSchool/switches";
import { planBlocksNow } from "@/features/user/planMode/planMode";

const GATE_LABELS: Partial<Record<ClassFeedGate, string>> = {
  lab_hypothesis: "第2步·选原因",
  lab_prescription: "第3步·确认练习",
  lab_seed: "第5步·种梦种",
  data_beat: "你的昨夜",
  class_corner: "同班一角",
  homework: "今晚练",
  ceremony: "熄灯典礼",
  finish: "明晚预告",
};
/**
 * A class with an experiment numbers its steps, so homework and ceremony get labels of their own;
 * the other gates keep theirs.
 */
const LAB_GATE_LABELS: typeof GATE_LABELS = { ...GATE_LABELS, homework: "第4步·动手练", ceremony: "第6步·熄灯" };

/** Where in the class one is. */
export function segmentLabelOf(
  { segments, nightLab }: Pick<NightSchoolEpisode, "segments" | "nightLab">,
  phase: NightSchoolSegmentId,
  gate: ClassFeedGate | null,
): string {
  // The open gate comes first. Without a gate, or with one that has no label, the segment's own
  // label is taken, then the general one for the phase.
  const asked = gate && (nightLab ? LAB_GATE_LABELS : GATE_LABELS)[gate];
  return asked || segments.find(({ id }) => id === phase)?.label || NIGHT_SCHOOL_SEGMENT_LABELS[phase];
}

/** What the morning will be compared with. Who follows the six-week plan isn't told of scores. */
export function prophecyLineOf({ prophecy }: Pick<NightSchoolEpisode, "prophecy">): string | undefined {
  // A prophecy that names no metric counts as one about the score, so the plan holds it back too.
  if (!prophecy || ((prophecy.verificationMetric ?? "score") === "score" && planBlocksNow("sleepScorePrimary"))) {
    return undefined;
  }
  const { line, min, max } = prophecy;
  // A written line wins over the range. Without one, 72 and 80 give "72–80", while a `min` of 0
  // gives no line at all.
  return line || (min > 0 ? `若按今晚Velmo说的做，明早评分大概 ${min}–${max} 分。` : undefined);
}

export interface Task extends Pick<NightSchoolEpisode, "action" | "actionLabel"> {
  homework: Homework;
}

/** Tonight's practice: that of the chosen cause, where there is an experiment. */
export function taskOf(episode: NightSchoolEpisode, experiment: NightLabExperiment | null): Task | undefined {
  const prescription = episode.nightLab && experiment?.prescription;
  // The prescription counts only if the episode has a night lab as well; an experiment alone
  // leaves the class its usual homework.
  if (prescription) {
    const { title, homeworkKind: kind, introLines, checklistItems, action, actionLabel } = prescription;
    // The title becomes the first introductory line, which `LabCard` sets as the lead.
    return {
      homework: { kind, introLines: [`今晚练习：${title}`, ...introLines], checklistItems },
      action,
      actionLabel,
    };
  }
  // An episode without homework gives undefined, so callers must be ready for no task.
  const homework = episode.segments.find(({ id }) => id === "homework")?.homework;
  return homework && { homework, action: episode.action, actionLabel: episode.actionLabel };
}

/**
 * Gives four lines in a fixed order: focus, variable, action and expected result. The anomaly also
 * stands in for a hypothesis that has no label, so the first two lines may name the same thing.
 */
export function experimentSummary(experiment: NightLabExperiment): readonly string[] {
  const anomaly = userFacingAnomaly(experiment);
  return [
    `今晚焦点：${anomaly}`,
    `验证变量：${experiment.selectedHypothesisLabel || anomaly}`,
    `今晚动作：${experiment.prescription?.title || "睡前小实验"}`,
    experiment.expectedDeltaText || "明早开奖",
  ];
}
