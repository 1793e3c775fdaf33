import * as Sharing from "expo-sharing";
import { Platform, Share } from "react-native";

/** Hands a file to the phone's share sheet; answers false where there is none, and rejects when it fails. */
export async function shareFile(uri: string, mimeType: string, title: string): Promise<boolean> {
  if (!(await Sharing.isAvailableAsync())) return false;
  await Sharing.shareAsync(uri, { mimeType, dialogTitle: title });
  return true;
}

export async function shareLink(url: string, title: string): Promise<boolean> {
  await Share.share(Platform.OS === "ios" ? { url } : { message: url, title }, { dialogTitle: title });
  return true;
}
