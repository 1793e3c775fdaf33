import { getRecordingPermissionsAsync, requestRecordingPermissionsAsync } from "expo-audio";
import type { MicPermission, MicRationale } from "./micPermission.types";

export const isMicAllowed = async (): Promise<boolean> => (await getRecordingPermissionsAsync()).granted;

/** iPhones ask in the words of the app's configuration. */
export async function askForMic(_rationale: MicRationale): Promise<MicPermission> {
  const { granted, canAskAgain } = await requestRecordingPermissionsAsync();
  return granted ? "granted" : canAskAgain ? "denied" : "blocked";
}
