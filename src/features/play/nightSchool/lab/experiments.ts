/*
 * Turns what stands out of the nights into an experiment, and the experiment into a class.
 * ensureTonightExperiment returns the stored one or builds and saves a draft, for which
 * findAnomaly supplies the finding and applyHypothesis the cause with its practice.
 * buildLabSegmentScript then writes the segments from that object alone. A cause has to be applied
 * before the script is written, since the homework comes from the prescription.
 */
import type { EpisodeSegment } from "../classTypes";
import type { ClassFeedGate } from "../feedTypes";
import type { LabSleepContext, NightLabExperiment } from "../labTypes";
import type { NightSchoolSegmentId } from "../switches";
import { findAnomaly } from "./anomalies";
import { HYPOTHESES, isHypothesis, prescriptionFor } from "./hypotheses";
import { SIX_STEPS, STEP_HINTS } from "./stepHints";
import { getTonightExperiment, loadNightLabState, saveExperiment } from "./store";

/**
 * Makes 20260610 out of 2026-06-10, for use inside an id.
 */
const dateOf = (nightDate: string) => nightDate.replaceAll("-", "");

/** One thing to change tonight, and what the morning will say to it. */
export function buildSleepExperiment(context: LabSleepContext, now = Date.now()): NightLabExperiment {
  const { nightDate, source, confidence, mainConcern } = context;
  const { kind, dimension, text, evidence, hypotheses, expected } = findAnomaly(context);
  // The id joins the night to the moment of building in base 36, so a later draft for the same
  // night gets an id of its own. Both id and createdAt come from the same now, which a caller can
  // fix.
  const experiment: NightLabExperiment = {
    id: `lab_${dateOf(nightDate)}_${now.toString(36)}`,
    nightDate,
    dataSource: source,
    confidence,
    kind,
    mainConcern,
    anomalyDimension: dimension,
    anomalyText: text,
    anomalyEvidence: evidence,
    hypothesisOptions: hypotheses.map((id) => HYPOTHESES[id]),
    verificationMetric: dimension,
    expectedDeltaText: expected,
    status: "draft",
    createdAt: new Date(now).toISOString(),
  };
  // The first cause is selected in advance, so a new experiment has a practice before the user has
  // chosen anything.
  return applyHypothesis(experiment, hypotheses[0] ?? "");
}

/** The experiment with another cause, and its practice. */
export function applyHypothesis(experiment: NightLabExperiment, hypothesisId: string): NightLabExperiment {
  // An unknown id falls back to the experiment's own first option: for a slow night that is
  // rumination_shutdown. A known id is taken from the table, whether or not it is among the
  // options.
  const chosen = isHypothesis(hypothesisId) ? HYPOTHESES[hypothesisId] : experiment.hypothesisOptions[0];
  // Happens only with an unknown id and no options; the experiment then goes back unchanged.
  if (!chosen) return experiment;
  const { id, label } = chosen;
  // A copy is returned and nothing is stored, so the caller has to save the choice.
  return {
    ...experiment,
    selectedHypothesisId: id,
    selectedHypothesisLabel: label,
    prescription: prescriptionFor(id),
  };
}

/** The experiment of that evening, or a new one. */
export async function ensureTonightExperiment(context: LabSleepContext): Promise<NightLabExperiment> {
  // The stored experiment wins even if the context has changed since, so coming back to class the
  // same evening does not swap it.
  const stored = getTonightExperiment(await loadNightLabState(), context.nightDate);
  return stored ?? saveExperiment(buildSleepExperiment(context));
}

/** How older experiments name what stood out. */
const OLDER_WORDING: readonly (readonly [word: string, focus: string])[] = [
  ["关机假设", "脑子睡前还在转，迟迟停不下来"],
  ["夜醒假设", "夜里容易醒，睡得不连续"],
  ["作息锚点", "入睡时间不稳，身体还没形成固定节奏"],
];
/**
 * The first word found inside the text decides: anything containing 夜醒假设 is shown as 夜里容易醒，睡得不连续.
 * Other texts pass through untouched.
 */
export const userFacingAnomaly = ({ anomalyText }: Pick<NightLabExperiment, "anomalyText">): string =>
  OLDER_WORDING.find(([word]) => anomalyText.includes(word))?.[1] ?? anomalyText;

interface LabFlowStep {
  step: number;
  name: string;
  segmentId: NightSchoolSegmentId;
  gate: ClassFeedGate;
}

/**
 * Steps and segments do not match one to one. Steps 1 and 2 share the data_beat segment and its
 * gate, and the cold open counts as no step.
 */
export const LAB_FLOW_STEPS: readonly LabFlowStep[] = [
  { step: 1, name: "看发现", segmentId: "data_beat", gate: "lab_hypothesis" },
  { step: 2, name: "选原因", segmentId: "data_beat", gate: "lab_hypothesis" },
  { step: 3, name: "确认练习", segmentId: "main_lesson", gate: "lab_prescription" },
  { step: 4, name: "动手练", segmentId: "homework", gate: "homework" },
  { step: 5, name: "种梦种", segmentId: "stinger", gate: "lab_seed" },
  { step: 6, name: "熄灯提交", segmentId: "ceremony", gate: "ceremony" },
];

export interface LabSegmentScript {
  segments: readonly EpisodeSegment[];
  headline: string;
  body: string;
}

/** The class in which an experiment is made: it takes the place of an episode's own. */
export function buildLabSegmentScript(experiment: NightLabExperiment): LabSegmentScript {
  const { anomalyEvidence, prescription, selectedHypothesisLabel, hypothesisOptions } = experiment;
  const focus = userFacingAnomaly(experiment);
  // The fallbacks here and in the next line are for an experiment that has no prescription or no
  // selected cause yet.
  const title = prescription?.title || "睡前小实验";
  const cause = selectedHypothesisLabel || hypothesisOptions[0]?.label || "睡前变量";
  const segment = (id: NightSchoolSegmentId, label: string, minDwellMs: number, ...lines: string[]) => ({
    id,
    label,
    minDwellMs,
    lines,
  });
  // Stays undefined without a prescription, and the homework segment then leaves the key out.
  // Otherwise a line with the practice's title goes in front of the prescription's own.
  const homework = prescription && {
    kind: prescription.homeworkKind,
    introLines: [`今晚练习：${title}`, ...prescription.introLines],
    ...(prescription.checklistItems && { checklistItems: prescription.checklistItems }),
  };
  return {
    segments: [
      segment("cold_open", "开场", 3000, SIX_STEPS, `今晚焦点：${focus}。`),
      segment(
        "data_beat",
        "第1步·看发现",
        4000,
        `第1步·看发现：${anomalyEvidence}`,
        "看清楚就够了。下一步，在屏幕上挑一个最像你的原因。",
      ),
      segment(
        "main_lesson",
        "第3步·确认练习",
        4000,
        `第3步·确认练习：今晚试「${title}」。`,
        prescription?.introLines[0] ?? `明早Velmo来看看，「${cause}」有没有留下印子。`,
      ),
      {
        ...segment(
          "homework",
          "第4步·动手练",
          1000,
          `第4步·动手练：按下方提示完成「${title}」。`,
          "做完这一步，才好种梦种，熄灯时再把实验交上来。",
        ),
        ...(homework && { homework }),
      },
      segment(
        "stinger",
        "第5步·种梦种",
        3000,
        "写几个词，或者一句话，四十个字以内。梦不一定照着来。",
        "例如：月光、门、远处的海。",
      ),
      segment(
        "ceremony",
        "第6步·熄灯",
        800,
        "今晚的实验准备好了，先跟Velmo呼吸几轮。",
        "交完就把手机放下，明早Velmo来揭晓。",
      ),
    ],
    headline: `今晚实验 · ${focus}`,
    body: `${anomalyEvidence}。今晚试：${title}。`,
  };
}

/** What the AI is told to say in a line; empty where the line has nothing of its own. */
export const labSlotStepHint = (slot: string): string =>
  slot.startsWith("lab:cold_open:") ? `开场：${SIX_STEPS}` : (STEP_HINTS[slot] ?? "");
