/*
 * Connects player, bed and night record to one another as soon as it is imported. The exported
 * feature starts the polling of the bed, except in the web preview, and forgets the bed on reset.
 */
import { isWebPreview } from "@/core/buildSettings";
import type { Feature } from "@/core/feature";
import { subscribeBedEpochs } from "@/features/nights/sleep/ingest/sensorEpoch";
import { registerNightSounds } from "@/features/nights/sleep/nightSynthesizer";
import { registerSoundPlaySink } from "@/features/sound/sound/playClock";
import { offerSensorEpoch, TRUST } from "./epochGate";
import { buildSoundAttributionTags, getNightSoundSummary, notePlayedSound } from "./nightSounds";
import { forgetPillowBridge, startPillowBridgeWatcher } from "./pillowBridge";
import "./tonightsSound";

registerSoundPlaySink(notePlayedSound);
subscribeBedEpochs((epoch) => void offerSensorEpoch(epoch, TRUST.bed));
// Without a summary the night gets that empty answer, and no tags are built.
registerNightSounds(async (nightDate) => {
  const soundSummary = await getNightSoundSummary(nightDate);
  return soundSummary && { soundSummary, tags: buildSoundAttributionTags(soundSummary) };
});

/** The bed steers the night's sounds, and the night remembers them. */
export const bridge: Feature = {
  start: isWebPreview ? [] : () => startPillowBridgeWatcher(),
  reset: { forget: forgetPillowBridge },
};
