import { phone } from "@simulator/phone";
import type { MicPermission, MicRationale } from "./micPermission.types";

export const MIC_IN_SETTINGS = "系统设置 → 应用 → CorvanVelmo → 权限，打开「麦克风」";
export const isMicAllowed = (): Promise<boolean> => phone.microphone.isAllowed();
/** A browser has words of its own. */
export const askForMic = (_rationale: MicRationale): Promise<MicPermission> => phone.microphone.ask();
