import { Platform } from "react-native";

export const platformName: string = Platform.OS;
/** For example "android 34" or "ios 18.2". */
export const osVersion: string = `${Platform.OS} ${Platform.Version ?? ""}`.trim();
