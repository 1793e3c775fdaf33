/*
 * Works out from stored nights how long falling asleep took with sound, and which built-in recipe
 * did best. The nights are narrowed step by step: the recent window, those with sound, then those
 * measured by the same source as the latest recorded sound night. The averages and the recipe come
 * from that last group, while the counts come from the wider ones. Picking a recipe to play runs
 * the same analysis and falls back to a fixed id.
 */
import { mean } from "@/core/mean";
import {
  analysisMetricValue,
  getAnalysisSourceKey,
  latestNightDate,
  selectNightWindow,
} from "@/features/nights/sleep/nightAnalysis";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import type { SleepNight } from "@/features/nights/sleep/types";
import { BUILTIN_RECIPES } from "@/features/sound/sound/mixRecipes";
import { readNightSounds } from "./nightSounds";
import type { SoundAttributionAnalysis } from "./types";

const WINDOW_DAYS = 30;
/** From fewer nights nothing is concluded about a sound. */
const LEAST_NIGHTS = 3;

/** The recipe after which sleep came soonest, once there are two to compare. */
function findBestRecipe(nights: readonly SleepNight[]): SoundAttributionAnalysis["prescription"] {
  const tried = BUILTIN_RECIPES.flatMap(({ id, name }) => {
    const latencies = latenciesOf(nights.filter(({ soundSummary }) => readNightSounds(soundSummary)?.recipeId === id));
    if (latencies.length < LEAST_NIGHTS) return [];
    return { title: name, avgLatencyMinutes: Math.round(mean(latencies)), recommendedRecipeId: id };
  });
  // The rounded means are compared, so 17.6 and 18.4 minutes both count as 18 and neither recipe
  // wins. A single recipe with enough nights wins nothing either.
  const [best, second] = tried.sort((a, b) => a.avgLatencyMinutes - b.avgLatencyMinutes);
  return best && second && best.avgLatencyMinutes < second.avgLatencyMinutes ? best : undefined;
}

/**
 * A night without a latency is dropped and not counted as zero, which would pull the mean down.
 */
const latenciesOf = (nights: readonly SleepNight[]): number[] =>
  nights.flatMap((night) => analysisMetricValue(night, "latency") ?? []);

/** What the last thirty days tell of sleeping with sound. */
export function analyzeSoundAttribution(nights: readonly SleepNight[]): SoundAttributionAnalysis {
  const recent = selectNightWindow(nights, latestNightDate(nights) ?? "", WINDOW_DAYS);
  const usesSound = ({ soundSummary }: SleepNight) => readNightSounds(soundSummary)?.usedSound;
  const withSound = recent.filter((night) => usesSound(night) || night.attributionTags?.includes("sound:used"));
  // A night known only by its tag counts as a sound night but can't set the source. Without a
  // reference, comparable is empty, so the average is 0 and there is no prescription.
  const reference = withSound.findLast(usesSound);
  const source = reference && getAnalysisSourceKey(reference);
  const comparable = source ? withSound.filter((night) => getAnalysisSourceKey(night) === source) : [];
  const latencies = latenciesOf(comparable);
  const average = latencies.length ? Math.round(mean(latencies)) : 0;
  // The sentence on the average needs three latencies, though avgLatencyWithSound is filled from
  // one on.
  const quote = [
    `近 30 天有 ${withSound.length} 晚记录播放助眠音频。`,
    readNightSounds(reference?.soundSummary)?.primarySound ? "已按实际播放记录归档。" : "",
    latencies.length >= LEAST_NIGHTS ? `其中 ${latencies.length} 晚同源记录的平均入睡用时为 ${average} 分钟。` : "",
  ];
  const prescription = findBestRecipe(comparable);
  return {
    hasEnoughData: withSound.length > 0,
    soundNightCount: withSound.length,
    noSoundNightCount: recent.filter((night) => usesSound(night) === false).length,
    avgLatencyWithSound: average,
    ...(prescription && { prescription }),
    reportQuote: withSound.length ? quote.join("") : null,
  };
}

export const loadSoundAttributionAnalysis = async (): Promise<SoundAttributionAnalysis> =>
  analyzeSoundAttribution((await loadSleepNights()).slice(-WINDOW_DAYS));

/** The recipe that the user sleeps best with, as far as that is known. */
export async function getBestRecommendedRecipeId(nights: readonly SleepNight[] = []): Promise<string> {
  // An empty list means the same as none given: the stored nights are loaded instead.
  const { prescription } = nights.length ? analyzeSoundAttribution(nights) : await loadSoundAttributionAnalysis();
  return prescription?.recommendedRecipeId ?? "deep_rain_night";
}
