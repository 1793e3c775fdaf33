import { withTimeLimit } from "@/core/async";
import { MINUTE_MS } from "@/core/time";
import {
  getPlayerState,
  isMixOn,
  nameMix,
  playRecipe,
  playScene,
  setSlotScene,
  setSlotVolume,
  unopenedScenes,
} from "@/features/sound/sound";
import { getRecipeById } from "@/features/sound/sound/mixRecipes";
import { getSoundScene } from "@/features/sound/sound/soundScenes";
import { hasStartFailed, tellFailedStart } from "@/features/sound/sound/whyNoSound";
import { isAudioSessionOwnerActive } from "@/features/sound/voice/audioSession";
import type { ToolAnswer } from "../agentTypes";

/** A sound that loads for longer begins by itself. */
const PATIENCE_MS = 5000;

/** It is heard alone, and must not drown the rain that may join it. */
const STAND_IN_VOLUME = 0.6;
const FOR_NOISE = ["slotB", "slotC", "slotA"] as const;

export interface SoundStart {
  /** Whether the sound is heard, or will be without another word. */
  isOn: boolean;
  /** What the user would else wonder about. */
  note: string;
}

const missingScenes = (): string[] =>
  Object.values(getPlayerState().slots).flatMap(({ sceneId, silence }) =>
    silence === "missing" ? `「${getSoundScene(sceneId)?.name}」` : [],
  );

/** What of the mix doesn't load; nothing where all of it is heard. */
export function tellMissing(): string {
  const missing = missingScenes();
  return missing.length ? `${missing.join("")}没加载出来，网络好像不通。` : "";
}

function tellStart(): SoundStart {
  const isOn = isMixOn();
  if (!isOn && isAudioSessionOwnerActive("sleep_monitor")) {
    return { isOn, note: "手机正在记今晚的声音，别的声音先欠着。结束睡眠监测就能听。" };
  }
  if (getPlayerState().isStarting) return { isOn, note: "还在加载，好了就会响。" };
  const unopened = unopenedScenes().map((id) => `「${getSoundScene(id)?.name}」`);
  if (unopened.length) {
    return {
      isOn: false,
      note: `${unopened.join("")}没加载出来，网络好像不通。先接着放${nameMix(getPlayerState())}。`,
    };
  }
  const missing = tellMissing();
  if (missing) return { isOn, note: missing };
  return hasStartFailed() ? { isOn, note: "声音没放出来，再试一次吧。" } : { isOn: true, note: "" };
}

/**
 * Who wanted the rain to fall asleep by isn't left in silence: where nothing of it loads, the noise plays that every phone
 * holds and that comes nearest to rain. His own sounds stay in the mix, and play again once they load.
 */
async function playStandIn(): Promise<boolean> {
  if (isMixOn() || !missingScenes().length) return false;
  const { slots, timerMinutes } = getPlayerState();
  const free = FOR_NOISE.find((key) => !slots[key].sceneId);
  if (!free) return playScene("noise_pink", timerMinutes);
  setSlotVolume(free, STAND_IN_VOLUME);
  return setSlotScene(free, "noise_pink");
}

/** Starts a sound, and tells what came of it. */
export async function startSound(start: () => Promise<boolean>): Promise<SoundStart> {
  const started = start();
  const isLate = await withTimeLimit(started, PATIENCE_MS).then(
    () => false,
    () => true,
  );
  if (isLate) void started.then(playStandIn).then((isInstead) => isInstead || tellFailedStart());
  const told = tellStart();
  if (isLate || !(await playStandIn())) return told;
  // "半小时关" holds for it, too.
  const minutes = minutesLeft();
  return {
    isOn: false,
    note: `${told.note}先放手机里存着的沙沙声，像细雨${minutes ? `，${minutes} 分钟后自己停` : ""}。`,
  };
}

/** Another sound ends when the one before it would have: "in an hour" was promised for the night, not for the rain. */
export function minutesLeft(): number {
  const { timerEndsAt, timerMinutes } = getPlayerState();
  if (timerEndsAt) return Math.max(1, Math.ceil((timerEndsAt - Date.now()) / MINUTE_MS));
  return isMixOn() ? timerMinutes : 0;
}

/** Starts what an answer offers to start, and answers what to say then. */
export async function startOffered({ summary, payload }: ToolAnswer): Promise<string> {
  const id = payload.kind === "sounds" && payload.autoPlayId;
  const { activeRecipeId, currentSceneId, volume } = getPlayerState();
  // The mix may already play: to start it again would bring back its own loudness.
  if (!id || (isMixOn() && (activeRecipeId === id || currentSceneId === id))) return summary;
  // Nor does another one get louder than the user has it.
  const recipe = isMixOn() ? getRecipeById(id) : undefined;
  const { isOn, note } = await startSound(() =>
    recipe ? playRecipe({ ...recipe, masterVolume: volume }, minutesLeft()) : playScene(id, minutesLeft()),
  );
  return isOn ? summary + note : note;
}
