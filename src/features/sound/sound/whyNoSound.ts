import { getActiveAudioSessionOwner } from "@/features/sound/voice/audioSession";
import { showToast } from "@/ui/Toast";
import { getPlaybackPausedReason, hasActiveSoundScene, isMixOn, unopenedScenes } from "./mixState";

/** A start that answered "no" may also wait for its turn, or was paused, stopped or replaced meanwhile. */
export const hasStartFailed = (): boolean =>
  unopenedScenes().length > 0 || (hasActiveSoundScene() && !isMixOn() && getPlaybackPausedReason() === null);

/** Why a start failed; `otherwise` when nobody else holds the phone's sound. */
export function whyNoSound(otherwise: string): string {
  const owner = getActiveAudioSessionOwner();
  if (owner === "sleep_monitor") return "睡眠监测正在占用麦克风，请先结束监测后再播放";
  return owner ? "当前有其它音频任务占用，暂时无法播放" : otherwise;
}

/** Tells why nothing sounds after a start that was promised already: it waited for its turn, or took long to load. */
export function tellFailedStart(): void {
  if (hasStartFailed()) showToast(whyNoSound("加载音频失败，请重试"));
}
