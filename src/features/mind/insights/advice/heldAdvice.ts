/*
 * Refreshes the advice of a running trial with today's figures while the trial's dose and design
 * stay as they were. Today's detail is built anew, and selected fields of it are laid over the
 * held one.
 */
import type { ReportInsight } from "@/features/mind/ai/reportTypes";
import { isUsableAnalysisNight, selectNightWindow } from "@/features/nights/sleep/nightAnalysis";
import type { SleepNight } from "@/features/nights/sleep/types";
import { buildHomeAdviceDetail } from "./adviceDetail";
import { entryOrLight } from "./entries";
import { sleepsByDay } from "./figures";
import { scoreAdviceLevers } from "./leverScoring";
import { forNextSleep } from "./nextSleep";
import { buildTellableReasons } from "./reasoningPack";
import type { HomeAdviceDetail } from "./types";

interface Live {
  lastNight: SleepNight | null;
  nights: readonly SleepNight[];
  insight: ReportInsight | null;
}

/** A trial holds its advice for days: the reason and the figures that are shown with it are today's all the same. */
export function withTodaysFigures(detail: HomeAdviceDetail, { lastNight, nights, insight }: Live): HomeAdviceDetail {
  // Hands back the held detail untouched, without the rewording for day sleepers.
  if (!lastNight || !insight) return detail;
  const { adviceId, dose, experimentDesign, reasoning, ...shown } = detail;
  // Reasons, scores, figures and the day-sleeper test all use these same nights.
  const month = selectNightWindow(nights, lastNight.nightDate, 30).filter(isUsableAnalysisNight);
  const pack = buildTellableReasons({ lastNight, nights: month, insight });
  const { primary, alternates } = scoreAdviceLevers(pack, month);
  // The held advice may have become an alternate by now, or have dropped out.
  const spoken = [primary, ...alternates].find((score) => score.adviceId === adviceId);
  // Advice that the nights no longer speak for still has its general reason.
  const because = spoken?.because ?? entryOrLight(adviceId).evidenceBasis;
  const exclusions = spoken ? pack.exclusions.map(({ text }) => text).slice(0, 2) : [];
  const advice = { ...shown, id: adviceId, evidence: "" };
  const today = buildHomeAdviceDetail({ advice, lastNight, nights: month, insight, dose, experimentDesign });
  const { dataAnchors, windows, confidence, confidenceLabel, limitations, insightContext } = today;
  // Joining "甲。" and "乙" gives "甲。。乙", and the replacement mends that single seam. Fields not
  // named here, such as the steps, stay as held.
  const told = {
    ...detail,
    ...{ dataAnchors, windows, confidence, confidenceLabel, limitations, insightContext },
    reason: [because, ...exclusions.slice(0, 1)].join("。").replace("。。", "。"),
    ...(reasoning && { reasoning: { ...reasoning, because, exclusions } }),
  };
  return sleepsByDay(month) ? forNextSleep(told) : told;
}
