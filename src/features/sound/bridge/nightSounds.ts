/*
 * Keeps one summary of the played sound for each night date. Reports from the player create or
 * extend it, sensor events only mark one that exists, and the tags are worked out from it when the
 * night is put together. Writers go through `change` and merge with the stored summary, so a later
 * report doesn't wipe earlier marks.
 */
import { createLog } from "@/core/log";
import { asFlag, asNumber, asRecord, asText } from "@/core/read";
import { createStoredFamily } from "@/core/storedFamily";
import { getTonightDate } from "@/features/nights/sleep/lastNight";
import type { NightDate } from "@/features/nights/sleep/types";
import type { SoundPlayReport } from "@/features/sound/sound/playClock";
import { kv } from "@/platform/kv";
import type { NightSoundSummary } from "./types";

const log = createLog("soundAttribution");

/**
 * Without a readable usedSound flag the whole record is refused; other fields that are missing get
 * a neutral value.
 */
export function readNightSounds(value: unknown): NightSoundSummary | undefined {
  const given = asRecord(value);
  const usedSound = asFlag(given?.usedSound);
  if (!given || usedSound === undefined) return undefined;
  const recipeId = asText(given.recipeId);
  return {
    usedSound,
    ...(recipeId && { recipeId }),
    primarySound: asText(given.primarySound) ?? "",
    hasNoiseLayer: given.hasNoiseLayer === true,
    playDurationMinutes: asNumber(given.playDurationMinutes) ?? 0,
    onsetTriggeredFadeOut: given.onsetTriggeredFadeOut === true,
    nightRescueTriggered: given.nightRescueTriggered === true,
    recordedAt: asText(given.recordedAt) ?? "",
  };
}

const summaries = createStoredFamily<NightSoundSummary | null>({
  prefix: "@sleep_sound_summary_v1:",
  storage: kv,
  follows: "account",
  // Null stands for a night with no record, which is why the updaters below read `stored` with
  // care.
  empty: () => null,
  decode: readNightSounds,
});

export const getNightSoundSummary = (nightDate: NightDate = getTonightDate()): Promise<NightSoundSummary | null> =>
  summaries(nightDate).load();

interface SoundActivity extends Partial<Omit<SoundPlayReport, "recipeId">> {
  nightDate?: NightDate;
  recipeId?: string | null;
}

export async function recordNightSoundActivity(activity: SoundActivity): Promise<void> {
  const { nightDate = getTonightDate(), recipeId, primarySound, hasNoiseLayer, durationSeconds = 0 } = activity;
  // Rounded to whole minutes: 29 seconds give 0, 90 give 2.
  const minutes = Math.round(durationSeconds / 60);
  const recordedAt = new Date().toISOString();
  // What the activity leaves out, or gives as null, keeps its stored value. Minutes are the larger
  // of both, not a sum: 40 stored and 25 reported stay 40, so repeated running totals aren't added
  // up.
  const isStored = await summaries(nightDate).change((stored) => {
    const recipe = recipeId ?? stored?.recipeId;
    return {
      usedSound: true,
      ...(recipe && { recipeId: recipe }),
      primarySound: primarySound ?? stored?.primarySound ?? "sound_custom",
      hasNoiseLayer: hasNoiseLayer ?? stored?.hasNoiseLayer ?? false,
      playDurationMinutes: Math.max(stored?.playDurationMinutes ?? 0, minutes),
      onsetTriggeredFadeOut: stored?.onsetTriggeredFadeOut ?? false,
      nightRescueTriggered: stored?.nightRescueTriggered ?? false,
      recordedAt,
    };
  });
  if (!isStored) log.warn("保存音律活动失败:", nightDate);
}

/** Notes what a sensor did to the night's sound: a night without sound has none to steer. */
export async function recordSoundSensorEvent(
  event: "sleep_onset" | "night_awakening",
  nightDate: NightDate = getTonightDate(),
): Promise<void> {
  const mark = event === "sleep_onset" ? { onsetTriggeredFadeOut: true } : { nightRescueTriggered: true };
  // A missing summary, or one without sound, goes back unchanged, so an event alone never makes a
  // night count as one with sound.
  const isStored = await summaries(nightDate).change((stored) => (stored?.usedSound ? { ...stored, ...mark } : stored));
  if (!isStored) log.warn("记录感知闭环事件失败:", nightDate);
}

/**
 * Seconds in the player's last report, kept in memory only.
 */
let counted = 0;

/** The player also reports when a silent mix is stopped: only more sound than before is sound. */
export function notePlayedSound(report: SoundPlayReport): void {
  // A repeated total is dropped: of 60, 60 and 90 the first and the last are recorded. A zero
  // isn't recorded, but it does reset the comparison.
  const isHeard = report.durationSeconds > 0 && report.durationSeconds !== counted;
  counted = report.durationSeconds;
  if (isHeard) void recordNightSoundActivity(report);
}

/**
 * Empty or false fields give no tag. Recipe "r1" with primary sound "ocean" and a rescue gives
 * sound:used, sound:recipe:r1, sound:primary:ocean and sound:night_rescue, in that order.
 */
export function buildSoundAttributionTags(summary: NightSoundSummary): string[] {
  const { recipeId, primarySound, hasNoiseLayer, onsetTriggeredFadeOut, nightRescueTriggered } = summary;
  return [
    "sound:used",
    ...(recipeId ? [`sound:recipe:${recipeId}`] : []),
    ...(primarySound ? [`sound:primary:${primarySound}`] : []),
    ...(hasNoiseLayer ? ["sound:noise_layer"] : []),
    ...(onsetTriggeredFadeOut ? ["sound:onset_fade_out"] : []),
    ...(nightRescueTriggered ? ["sound:night_rescue"] : []),
  ];
}
