import { PermissionsAndroid } from "react-native";
import type { MicPermission, MicRationale } from "./micPermission.types";

const MICROPHONE = "android.permission.RECORD_AUDIO";
const ANSWERS = { granted: "granted", denied: "denied", never_ask_again: "blocked" } as const;

export const MIC_IN_SETTINGS = "系统设置 → 应用 → CorvanVelmo → 权限，打开「麦克风」";

export const isMicAllowed = (): Promise<boolean> => PermissionsAndroid.check(MICROPHONE);

export const askForMic = async (rationale: MicRationale): Promise<MicPermission> =>
  ANSWERS[await PermissionsAndroid.request(MICROPHONE, rationale)];
