/*
 * Decides which questionnaire comes next and writes the text shown after the last one. `stageOf`
 * looks only at the plan's saved scores, so it can be asked before and after a sending.
 * `resultText` joins a summary of the nights with the next step for the baseline, and compares two
 * scores for the final phase.
 */
import { fmtMinutes, hasNightFacts } from "@/features/mind/cbti/copy/builders";
import { summarizeNightFacts } from "@/features/mind/cbti/store/nightFacts";
import { diaryToCore } from "@/features/mind/cbti/store/planStore";
import type { CbtiPlan, CbtiState, CbtiTrack } from "@/features/mind/cbti/types";
import { periodStats } from "@/features/user/planMode/diaryRules";

export type Phase = "baseline" | "final";
export type Stage = "isi" | "ess" | "done";

/** Which of the two questionnaires is still to be answered. */
export function stageOf(plan: CbtiPlan | null, phase: Phase): Stage {
  const [isi, ess] = phase === "baseline" ? [plan?.isiBaseline, plan?.essBaseline] : [plan?.isiFinal, plan?.essFinal];
  // Tested by type, so that a score of 0 is an answer. Without a plan the first form is due.
  if (typeof isi !== "number") return "isi";
  return typeof ess === "number" ? "done" : "ess";
}

/** How the nights so far were. */
function baselineSummary({ current, confirmedDiary, nightFacts }: CbtiState): string {
  const plan = current?.plan;
  // Plans with night facts are summed up from these alone; the others use the confirmed diary from
  // the plan's start on.
  if (hasNightFacts(plan)) {
    const { validNights, avgTibMin, avgTstMin } = summarizeNightFacts(nightFacts);
    if (!validNights) return "目前还没有足够的有效睡眠记录，确认记录后再判断睡眠窗口。";
    return `这 ${validNights} 晚有效记录中，你平均在床约 ${fmtMinutes(avgTibMin ?? 0)}，睡着约 ${fmtMinutes(avgTstMin ?? 0)}。`;
  }
  const nights = confirmedDiary.filter(({ nightDate }) => nightDate >= (plan?.startDate ?? ""));
  const window = { wakeAnchor: plan?.wakeAnchor ?? "", earliestBedTime: null };
  const { validNights, avgTibMin, avgTstMin } = periodStats(nights.map(diaryToCore), window);
  if (!validNights) return "接下来照常记日记，Velmo会按你的记录给出方式。";
  return `这 ${validNights} 晚你平均躺了约 ${fmtMinutes(avgTibMin)}，睡着约 ${fmtMinutes(avgTstMin)}。`;
}

/** A plan that answered late may have left its baseline with the answers. */
function nextStep(track: CbtiTrack, plan: CbtiPlan | null | undefined): string {
  // While the baseline still runs, the text must promise a later decision instead of naming a
  // window.
  const isBaseline = plan?.status === "baseline";
  if (track === "none") return "目前的困扰还不需要这么强的计划，日记会保留。";
  if (track === "gentle") {
    return `接下来用温和方式：守住起床时间，困了再上床。${isBaseline ? "基线周结束时会再核对一次。" : ""}`;
  }
  const { earliestBedTime, wakeAnchor } = plan ?? {};
  // Also taken when the plan has no earliest bed time yet, so that the sentence below has one to
  // name.
  if (isBaseline || !earliestBedTime) return "基线周结束后，Velmo会按你的记录给出第一个睡眠窗口。";
  return `你的第一个睡眠窗口：最早 ${earliestBedTime} 上床，${wakeAnchor} 起床。`;
}

/** `state` as it is after the answers. */
export function resultText(phase: Phase, track: CbtiTrack | undefined, state: CbtiState): string {
  const plan = state.current?.plan;
  if (phase === "baseline") return `${baselineSummary(state)}${track ? nextStep(track, plan) : ""}`;
  const thanks = "六周辛苦了，接下来进入维持。";
  // Both scores are needed for a comparison, and 0 is a valid one: a fall from 15 to 0 is told.
  // Otherwise the thanks stand alone.
  const isKnown = typeof plan?.isiBaseline === "number" && typeof plan.isiFinal === "number";
  return isKnown ? `和入组时相比，失眠问卷从 ${plan.isiBaseline} 分变成 ${plan.isiFinal} 分。${thanks}` : thanks;
}
