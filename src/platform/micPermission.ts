import { getRecordingPermissionsAsync, requestRecordingPermissionsAsync } from "expo-audio";
import { PermissionsAndroid, Platform } from "react-native";
import type { MicPermission, MicRationale } from "./micPermission.types";

export const isMicAllowed = async (): Promise<boolean> => (await getRecordingPermissionsAsync()).granted;

export async function askForMic(rationale: MicRationale): Promise<MicPermission> {
  if (Platform.OS === "android") {
    const { PERMISSIONS, RESULTS, request } = PermissionsAndroid;
    const answer = await request(PERMISSIONS.RECORD_AUDIO!, rationale);
    return answer === RESULTS.GRANTED ? "granted" : answer === RESULTS.NEVER_ASK_AGAIN ? "blocked" : "denied";
  }
  const { granted, canAskAgain } = await requestRecordingPermissionsAsync();
  return granted ? "granted" : canAskAgain ? "denied" : "blocked";
}
