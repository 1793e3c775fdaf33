/*
 * Finds out whether the microphone may be used, asks for it if not, and shows the alert that fits
 * a refusal.
 */
import { createLog } from "@/core/log";
import { alert } from "@/platform/alert";
import { openAppSettings } from "@/platform/links";
import { askForMic, isMicAllowed, MIC_IN_SETTINGS } from "@/platform/micPermission";
import type { MicPermission } from "@/platform/micPermission.types";

const log = createLog("MicPermission");

const RATIONALE = {
  title: "允许使用麦克风",
  message: "Velmo需要麦克风来接收你的语音输入。",
  buttonNeutral: "稍后",
  buttonNegative: "拒绝",
  buttonPositive: "允许",
};

/**
 * A check that fails counts as "not allowed", so `ensureMicPermission` goes on to ask.
 */
export const hasMicPermission = (): Promise<boolean> => isMicAllowed().catch(() => false);

export async function ensureMicPermission(): Promise<MicPermission> {
  if (await hasMicPermission()) return "granted";
  try {
    return await askForMic(RATIONALE);
  } catch (failure) {
    log.warn("request failed:", failure);
    // Callers get a state, never a rejection.
    return "denied";
  }
}

/**
 * Only "blocked" offers the way to the settings. Even "granted" would bring up the first alert, so
 * callers check before.
 */
export function showMicPermissionAlert(state: MicPermission): void {
  if (state !== "blocked") {
    alert("需要麦克风权限", "请允许Velmo使用麦克风，才能按住说话。", [{ text: "知道了" }]);
    return;
  }
  alert("需要麦克风权限", `请到 ${MIC_IN_SETTINGS}。`, [
    { text: "取消", style: "cancel" },
    { text: "去设置", onPress: () => void openAppSettings() },
  ]);
}
