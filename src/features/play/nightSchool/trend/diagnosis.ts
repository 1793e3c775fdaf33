/*
 * Turns recent nights into a diagnosis: a card, a narrative and the answers to choose from. The
 * number of scored nights picks the branch. In the full branch everything comes from the user's
 * own records. Otherwise the narrative and the options come from the sample nights and match the
 * sample card, while the user's own card is built as pending.
 */
import { generateWeeklyNarrative } from "@/features/mind/insights/weeklyNarrative";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { scoredNights } from "../measures";
import type { TrendBranch, TrendDiagnosis, TrendDiagnosisCard } from "../trendTypes";
import { buildCard, ENOUGH_NIGHTS, type TrendInput } from "./card";
import { buildBottleneckOptions, buildLeverOptions, buildPatternOptions } from "./options";
import { SAMPLE_EP6_RECORDS } from "./sampleNights";
import { buildStats } from "./stats";

const FIRST_NIGHTS = 3;
/**
 * This id prefix is what isPracticeCard goes by, so a sample card without it could be confirmed
 * like a real one.
 */
const SAMPLE = "ep6_sample_";

/** Made of nights that nobody slept: good to practise on, and never the user's own. */
export const isPracticeCard = ({ id }: Pick<TrendDiagnosisCard, "id">): boolean => id.startsWith(SAMPLE);

export function resolveEpisode6Branch(records: readonly SleepRecord[]): TrendBranch {
  // Records without a score don't count: five records of which two are unscored give 3, hence
  // "preview".
  const { length } = scoredNights(records);
  if (length >= ENOUGH_NIGHTS) return "full";
  return length >= FIRST_NIGHTS ? "preview" : "seed";
}

function optionsFor(card: TrendDiagnosisCard, records: readonly SleepRecord[]) {
  const { pattern, lever, bottleneckDimension: dimension } = card;
  return {
    patternOptions: buildPatternOptions(pattern),
    bottleneckOptions: buildBottleneckOptions(dimension, buildStats(records)),
    leverOptions: buildLeverOptions(lever, dimension),
  };
}

export function buildTrendDiagnosis(input: TrendInput): TrendDiagnosis {
  const { nightDate, recentRecords } = input;
  const branch = resolveEpisode6Branch(recentRecords);
  const scored = scoredNights(recentRecords);
  if (branch === "full") {
    const card = buildCard(input, branch, false);
    return { branch, card, narrative: generateWeeklyNarrative(scored), ...optionsFor(card, recentRecords) };
  }
  const practice = { ...input, recentRecords: SAMPLE_EP6_RECORDS };
  const sampleCard = { ...buildCard(practice, branch, false), id: `${SAMPLE}${nightDate}` };
  // Without a single scored night the pending card too is built from the sample nights.
  const own = buildCard(scored.length ? input : practice, branch, true);
  const missing = ENOUGH_NIGHTS - scored.length;
  const shapeOneLiner =
    branch === "preview"
      ? `连载 ${scored.length} 格，暂时像「${own.patternLabel}」——真卡还差 ${missing} 晚`
      : "趋势从第一格开始算——先练读法，明晚起认真记";
  return {
    branch,
    card: { ...own, shapeOneLiner },
    sampleCard,
    narrative: generateWeeklyNarrative([...SAMPLE_EP6_RECORDS]),
    ...optionsFor(sampleCard, SAMPLE_EP6_RECORDS),
    activationNightsNeeded: branch === "preview" ? missing : ENOUGH_NIGHTS,
  };
}
