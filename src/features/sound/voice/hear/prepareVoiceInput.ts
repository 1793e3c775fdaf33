import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { canUseCloudVoiceStt } from "@/features/user/consent/gates";
import { requestVoiceCloudConsent } from "../voiceConsent";
import { ensureMicPermission, showMicPermissionAlert } from "./micAccess";

export const STT_REFUSED = "未开启云端语音识别，可在设置 → 隐私与安全中开启";
export const MIC_REFUSED = "需要麦克风权限";

/** Asks for the microphone, and tells the user where to allow it when it is refused. */
export async function requestMicForVoice(): Promise<boolean> {
  const permission = await ensureMicPermission();
  if (permission !== "granted") showMicPermissionAlert(permission);
  return permission === "granted";
}

/** Asks for all that speaking needs, before the user presses anything. */
export async function prepareVoiceInput(): Promise<{ ok: true } | { ok: false; message: string }> {
  await loadPrivacyConsent();
  if (!canUseCloudVoiceStt() && !(await requestVoiceCloudConsent("stt"))) return { ok: false, message: STT_REFUSED };
  return (await requestMicForVoice()) ? { ok: true } : { ok: false, message: MIC_REFUSED };
}
