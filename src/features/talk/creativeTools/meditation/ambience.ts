import { createLog } from "@/core/log";
import { getPlayerState, isMixOn, liftMixCeiling, setMixCeiling, subscribePlayerState } from "@/features/sound/sound";
import { opens } from "@/features/sound/sound/playerOpening";
import { getSoundScene } from "@/features/sound/sound/soundScenes";
import { prepareBgmAudioSession, setTtsShouldDuckOthers } from "@/features/sound/voice/audioSession";
import type { AudioPlayer } from "@/platform/audio.types";
import { createAudioPlayer } from "@/platform/audioPlayer";

const log = createLog("meditationAmbience");
const VOLUME = 0.12;
/** A mix that is hardly louder is left alone. */
const LOUD_MIX = VOLUME + 0.02;
const LOAD_LIMIT_MS = 8000;

let generation = 0;
let brook: AudioPlayer | null = null;
let stopFollowing: (() => void) | undefined;
let isDucking = false;

/** While this is on, speech leaves the background sound playing. */
function duck(wanted: boolean) {
  if (isDucking === wanted) return;
  isDucking = wanted;
  setTtsShouldDuckOthers(wanted);
}

function silence(player: AudioPlayer) {
  try {
    player.pause();
    player.remove();
  } catch {
    // A player that is gone already is as silent.
  }
}

function silenceBrook() {
  if (brook) silence(brook);
  brook = null;
}

/** The user's mix may begin at any time: one that waited for Velmo's last words does so at once. */
function followMix() {
  setMixCeiling(getPlayerState().volume > LOUD_MIX ? VOLUME : 1);
  if (isMixOn()) silenceBrook();
}

/** The user's own mix, turned down, or else a quiet brook. Without either the session is silent. */
export async function startMeditationAmbience(): Promise<void> {
  generation += 1;
  const started = generation;
  const isWanted = () => generation === started && !isMixOn();
  duck(true);
  stopFollowing ??= subscribePlayerState(followMix);
  followMix();
  if (!isWanted()) return;
  silenceBrook();

  let player: AudioPlayer | undefined;
  try {
    const scene = getSoundScene("brook");
    await prepareBgmAudioSession();
    if (!isWanted()) return;
    if (scene) {
      player = createAudioPlayer(scene.uri, { keepsSession: true });
      player.loop = true;
      player.volume = VOLUME;
      player.play();
      if ((await opens(player, LOAD_LIMIT_MS)) && isWanted()) {
        brook = player;
        return;
      }
    }
  } catch (failure) {
    log.warn("start failed", failure);
  }
  if (player) silence(player);
  if (isWanted()) duck(false);
}

export function stopMeditationAmbience(): void {
  generation += 1;
  duck(false);
  stopFollowing?.();
  stopFollowing = undefined;
  liftMixCeiling();
  silenceBrook();
}
