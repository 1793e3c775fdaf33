/*
 * Ties the sleep monitor to the rest of the app. Importing it registers the clips for clean-up and
 * an effect on changed consents; the exported feature names what runs at start, on leaving and
 * returning, at sync and at reset.
 */
import type { Feature } from "@/core/feature";
import { registerNightClips } from "@/features/sound/voice/voiceCleanup";
import { registerConsentEffect } from "@/features/user/consent/revocation";
import {
  applySleepAudioClipsFromSync,
  clipMergeShape,
  getLocalSleepAudioUris,
  getSleepAudioClipsForSync,
  loadSleepAudioClips,
} from "./clipStore";
import { handOverNight } from "./handOver";
import { abandonNight, forgetSounds, keepNight, recoverNight, stopSleepMonitoring } from "./phoneMonitor";

registerNightClips({ uris: getLocalSleepAudioUris, clear: forgetSounds });

registerConsentEffect(async (previous, next) => {
  // Only a step from given to refused counts. Either withdrawal forgets the sounds, but only that
  // of sleepMonitoring also stops the monitor, once the sounds are gone.
  const isWithdrawn = (name: "microphoneSnore" | "sleepMonitoring") => previous[name] && !next[name];
  if (isWithdrawn("microphoneSnore") || isWithdrawn("sleepMonitoring")) await forgetSounds();
  if (isWithdrawn("sleepMonitoring")) await stopSleepMonitoring();
});

/** The phone beside the pillow keeps the night. */
export const sleepMonitor: Feature = {
  start: [recoverNight, loadSleepAudioClips],
  onLeave: keepNight,
  onReturn: () => Promise.all([keepNight(), handOverNight()]),
  domains: {
    sleep_audio_clips: {
      collect: getSleepAudioClipsForSync,
      accepts: Array.isArray,
      shape: clipMergeShape,
      apply: applySleepAudioClipsFromSync,
    },
  },
  reset: { stop: abandonNight },
};
