import * as Brightness from "expo-brightness";
import { Platform } from "react-native";

const isAndroid = Platform.OS === "android";
/** The brightness to give back on an iPhone. An Android knows it, and may refuse to tell while it adapts by itself. */
let before: number | undefined;

/** Sets the screen's light for this app only, from 0 to 1. Rejects where the phone does not allow it. */
export async function dimScreen(level: number): Promise<void> {
  if (!isAndroid) before ??= await Brightness.getBrightnessAsync();
  await Brightness.setBrightnessAsync(level);
}

/** Gives the screen back to the phone. */
export async function restoreScreen(): Promise<void> {
  const level = before;
  before = undefined;
  if (isAndroid) await Brightness.restoreSystemBrightnessAsync();
  else if (level !== undefined) await Brightness.setBrightnessAsync(level);
}
