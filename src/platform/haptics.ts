import * as Haptics from "expo-haptics";
import { Platform, Vibration } from "react-native";

/** A short touch that is felt; iOS knows strengths instead of lengths. */
export function pulse(ms: number) {
  if (Platform.OS === "android") return Vibration.vibrate(ms);
  const { Light, Medium } = Haptics.ImpactFeedbackStyle;
  Haptics.impactAsync(ms > 12 ? Medium : Light).catch(() => undefined);
}
