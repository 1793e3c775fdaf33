import { getRecordingPermissionsAsync, requestRecordingPermissionsAsync } from "expo-audio";
import type { MicPermission, MicRationale } from "./micPermission.types";

/** Where the user finds the switch. */
export const MIC_IN_SETTINGS = "设置 → CorvanVelmo，打开「麦克风」";

export const isMicAllowed = async (): Promise<boolean> => (await getRecordingPermissionsAsync()).granted;

/** iPhones ask in the words of the app's configuration. */
export async function askForMic(_rationale: MicRationale): Promise<MicPermission> {
  const { granted, canAskAgain } = await requestRecordingPermissionsAsync();
  return granted ? "granted" : canAskAgain ? "denied" : "blocked";
}
