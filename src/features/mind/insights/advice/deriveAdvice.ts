/*
 * Derives the advice for a report in two ways. The main path gathers reasons from the last 30
 * days, scores the levers, sizes the winner with a dose, cutoff and trial, and writes the reason
 * shown to the user; it throws when the winner can't be resolved. The simpler path needs only the
 * insight's focus and the latest week, and always ends in some advice. Both cut the reason to a
 * fixed length.
 */
import type { ReportInsight } from "@/features/mind/ai/reportTypes";
import { latestNightDate, selectNightWindow } from "@/features/nights/sleep/nightAnalysis";
import type { SleepNight } from "@/features/nights/sleep/types";
import { LEAST_NIGHTS } from "./entries";
import { buildExperimentDesign } from "./experimentDesign";
import { tellsSleep, weekUntil } from "./figures";
import { scoreAdviceLevers } from "./leverScoring";
import { buildPersonalizedDose, screenCutoffMinutes } from "./personalDose";
import { buildTellableReasons } from "./reasoningPack";
import {
  isUrgent,
  listSafeHomeAdviceCandidates,
  resolveHomeAdviceFromContext,
  resolveHomeAdviceFromIds,
  selectSafeHomeAdvice,
} from "./selection";
import type {
  AdviceLeverSelection,
  AdviceReasoningDetail,
  AdviceReasoningPack,
  ExperimentDesign,
  HomeAdvice,
  PersonalizedDose,
} from "./types";

/**
 * Counted in string length, not words. The shorter limit below applies to every advice but
 * collect-three-nights on the main path.
 */
const LONGEST_REASON = 220;
const LONGEST_REASON_BESIDE_TRIAL = 180;

/**
 * All parts come from one run over the same history, so they belong together. Mixing them with
 * parts of another run could pair a dose with a different advice.
 */
export interface DerivedAdvice {
  advice: HomeAdvice;
  reasoning: AdviceReasoningPack;
  selection: AdviceLeverSelection;
  dose: PersonalizedDose | null;
  experiment: ExperimentDesign;
  reasoningDetail: AdviceReasoningDetail;
}

/** The advice that the data speak for, sized for this user. Fails where the chosen one doesn't apply after all. */
export function deriveAdviceFromReasoning(
  insight: ReportInsight,
  nights: readonly SleepNight[],
  lastNight: SleepNight,
): DerivedAdvice {
  // The window ends at the last night's own date, not today, so a report on an older night is
  // judged by the nights that led up to it.
  const history = selectNightWindow(nights, lastNight.nightDate, 30);
  const reasoning = buildTellableReasons({ lastNight, nights: history, insight });
  const selection = scoreAdviceLevers(reasoning, history);
  const { adviceId, because } = selection.primary;
  // Only this advice is about the length of the sleep window, so the others carry a null dose into
  // the trial and the resolver.
  const dose = adviceId === "protect-sleep-opportunity" ? buildPersonalizedDose(history, reasoning.duration) : null;
  const cutoff = screenCutoffMinutes(reasoning.duration);
  const experiment = buildExperimentDesign(selection.primary, dose, cutoff);
  const advice = resolveHomeAdviceFromContext(adviceId, history, { dose, screenCutoffMinutes: cutoff });
  if (!advice) throw new Error(`Failed to resolve advice: ${adviceId}`);
  const exclusions = reasoning.exclusions.map(({ text }) => text);
  // A reason that already ends in a full stop would get a second one from the join: "A。" and "B"
  // become "A。。B", then "A。B". If nothing remains, the insight's own text is used.
  const reason = [because, ...exclusions.slice(0, 1)].join("。").replace("。。", "。") || insight.focusInsight;
  const longest = adviceId === "collect-three-nights" ? LONGEST_REASON : LONGEST_REASON_BESIDE_TRIAL;
  return {
    advice: { ...advice, reason: reason.slice(0, longest) },
    reasoning,
    selection,
    dose,
    experiment,
    reasoningDetail: {
      because,
      exclusions: exclusions.slice(0, 2),
      alternates: selection.alternates.map((other) => ({ adviceId: other.adviceId, because: other.because })),
    },
  };
}

/**
 * Each list runs from most to least preferred, and the resolver receives it in that order.
 */
const BY_FOCUS: Readonly<Record<ReportInsight["focusKey"], readonly string[]>> = {
  duration: ["protect-sleep-opportunity", "collect-three-nights"],
  regularity: ["stabilize-bedtime", "morning-light-anchor"],
  deep: ["lower-pre-sleep-arousal", "protect-sleep-opportunity"],
  light: ["lower-pre-sleep-arousal", "reduce-evening-screen"],
  rem: ["lower-pre-sleep-arousal", "stabilize-bedtime"],
  wake: ["reduce-evening-screen", "lower-pre-sleep-arousal"],
  score: ["protect-sleep-opportunity", "stabilize-bedtime", "morning-light-anchor"],
  latency: ["reduce-evening-screen"],
};

/**
 * Urgent advice goes first, then a call for more records while the week is too thin, and only then
 * the focus. The last two fallbacks make sure that something is returned.
 */
function chooseByFocus({ focusKey }: ReportInsight, week: readonly SleepNight[]): HomeAdvice {
  const candidates = listSafeHomeAdviceCandidates(week);
  const [first] = candidates;
  if (first && isUrgent(first)) return first;
  if (week.filter(tellsSleep).length < LEAST_NIGHTS) {
    const collect = candidates.find(({ id }) => id === "collect-three-nights");
    if (collect) return collect;
  }
  return resolveHomeAdviceFromIds(BY_FOCUS[focusKey], week) ?? first ?? selectSafeHomeAdvice(week);
}

/** The advice by what the insight is about, where the data speak for none. */
export function deriveAdviceFromInsight(insight: ReportInsight, nights: readonly SleepNight[]): HomeAdvice {
  // Without any nights the week is empty. It then falls below the minimum, and collecting records
  // is chosen if it is among the candidates.
  const latest = latestNightDate(nights);
  const advice = chooseByFocus(insight, latest ? weekUntil(nights, latest) : []);
  return { ...advice, reason: advice.reason.slice(0, LONGEST_REASON) };
}
