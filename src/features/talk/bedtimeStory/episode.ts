import { withTimeLimit } from "@/core/async";
import { cutText } from "@/core/cutText";
import { createLog } from "@/core/log";
import { generateBedtimeStoryEpisode } from "@/features/mind/ai/bedtimeEpisode";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { getLastNight } from "@/features/nights/sleep/lastNight";
import { analysisMetricValue } from "@/features/nights/sleep/nightAnalysis";
import { synthesizeAndCacheSegment } from "@/features/sound/voice/speak/speechOrchestrator";
import { storySegmentCacheKey } from "@/features/sound/voice/speak/speechPlan";
import { isNeuralTtsAvailable } from "@/features/sound/voice/speak/ttsHealth";
import { assessDanger } from "@/features/talk/chat/routing/assessDanger";
import { getPendingNotes } from "@/features/talk/chat/text/companionContent";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import {
  getActiveStorySeries,
  getLastStoryEpisode,
  loadBedtimeStory,
  startStorySeries,
  updateStorySeries,
  upsertStoryEpisode,
} from "./store";
import { pickTonightRecipe, wasHeardLately } from "./tonight";
import type { BedtimeStoryEpisode } from "./types";

const log = createLog("BedtimeStory");
const WORLD = "cloud_bed";
const SHORT_NIGHT_MINUTES = 330;
const PREPARED_SEGMENTS = 2;
/** How long the user waits for the first sound: what isn't ready by then is made while Velmo tells. */
const SOUND_LIMIT_MS = 6000;

export const storySpeechKey = (episodeId: string): string => `story_${episodeId}`;

/** A few words of the first note, unless they are too few or nothing to joke about. */
function quoteNote(): string | undefined {
  const note = getPendingNotes().find((text) => text.trim()) ?? "";
  const words = cutText(note.trim().replace(/\s+/g, " "), 18);
  return words.length >= 4 && !assessDanger(note) ? words : undefined;
}

/** One line that hints at the user's day or night; empty when nothing is known of them. */
export function buildBedtimeCrumbLine(): string {
  if (wasHeardLately(getLastStoryEpisode()?.playedAt)) return "你又来。我的失败有观众了。";
  const note = quoteNote();
  if (note) return `有人白天留了条「${note}」。我不点名。`;
  const night = getLastNight();
  if (!night) return "";
  if ((analysisMetricValue(night, "awakenings") ?? 0) >= 3) return "有人夜里醒过好几次。我不点名。";
  const asleep = analysisMetricValue(night, "duration") ?? 0;
  const isShort = asleep > 0 && asleep < SHORT_NIGHT_MINUTES;
  return isShort && !planBlocksNow("durationAdviceCopy") ? "有人睡得偏短。我不点名。" : "";
}

/** Has the sound of the beginning made ahead, under the keys that the player's speech looks for. */
export async function pregenerateStoryEpisodeAudio({ id, segments }: BedtimeStoryEpisode): Promise<void> {
  if (!isNeuralTtsAvailable()) return;
  for (const [index, text] of segments.slice(0, PREPARED_SEGMENTS).entries()) {
    if (!(await synthesizeAndCacheSegment(storySegmentCacheKey(storySpeechKey(id), index), text))) return;
  }
}

/** Tonight's episode, ready to be told; null when another account has taken over the phone meanwhile. */
export async function createBedtimeStoryEpisode(): Promise<BedtimeStoryEpisode | null> {
  const scope = captureMemoryScope();
  await loadBedtimeStory();
  const recipe = pickTonightRecipe(getLastStoryEpisode()?.recipeId);
  const { content } = await generateBedtimeStoryEpisode({
    recipeId: recipe.id,
    recipeLabel: recipe.label,
    recipeSpine: recipe.spine,
    crumbLine: buildBedtimeCrumbLine(),
    fallbackTitle: recipe.fallbackTitle,
    fallbackSegments: [...recipe.fallbackSegments],
  });
  if (!isMemoryScopeCurrent(scope)) return null;
  const series = getActiveStorySeries() ?? (await startStorySeries(WORLD));
  const now = Date.now();
  const episode: BedtimeStoryEpisode = {
    id: `story_ep_${now}`,
    seriesId: series.id,
    worldId: WORLD,
    episode: Math.max(series.episode, getLastStoryEpisode()?.episode ?? 0) + 1,
    ...content,
    recipeId: recipe.id,
    createdAt: now,
  };
  // A full phone can't keep her story, but she can tell it.
  await upsertStoryEpisode(episode);
  await updateStorySeries({ episode: episode.episode, lastPlayedAt: now });
  await withTimeLimit(pregenerateStoryEpisodeAudio(episode), SOUND_LIMIT_MS).catch((failure) =>
    log.warn("TTS 预合成失败，播放时将实时合成:", failure),
  );
  return isMemoryScopeCurrent(scope) ? episode : null;
}
