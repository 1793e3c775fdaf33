import * as Brightness from "expo-brightness";
import { Platform } from "react-native";

let before: number | undefined;

/** 0 to 1, for this app only. Rejects where the phone does not allow it. */
export async function dimScreen(level: number): Promise<void> {
  before ??= await Brightness.getBrightnessAsync();
  await Brightness.setBrightnessAsync(level);
}

/** Gives the screen back to the phone; iOS wants to be told the level. */
export async function restoreScreen(): Promise<void> {
  const level = before;
  before = undefined;
  if (Platform.OS === "android") await Brightness.restoreSystemBrightnessAsync();
  else if (level !== undefined) await Brightness.setBrightnessAsync(level);
}
