import * as Haptics from "expo-haptics";
import { Platform, Vibration } from "react-native";

function touch(ms: number) {
  const { Light, Medium } = Haptics.ImpactFeedbackStyle;
  Haptics.impactAsync(ms > 12 ? Medium : Light).catch(() => undefined);
}

/** A short touch that is felt, or several: pauses and touches in turn. iOS knows strengths instead of lengths. */
export function pulse(ms: number | readonly number[]) {
  if (Platform.OS === "android") return Vibration.vibrate(typeof ms === "number" ? ms : [...ms]);
  if (typeof ms === "number") return touch(ms);
  let start = 0;
  for (const [index, length] of ms.entries()) {
    if (index % 2 === 1) setTimeout(touch, start, length);
    start += length;
  }
}
