import { Linking } from "react-native";
import { createLog } from "@/core/log";

const log = createLog("links");

/** Opens a web address, or the dialer for "tel:"; answers whether the phone could. */
export async function openLink(url: string): Promise<boolean> {
  try {
    await Linking.openURL(url);
    return true;
  } catch (failure) {
    log.warn("not opened", failure);
    return false;
  }
}

/** The app's own page in the phone's settings. */
export const openAppSettings = (): Promise<void> => Linking.openSettings();
