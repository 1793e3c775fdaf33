import { useSyncExternalStore } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { setTimer } from "@/features/sound/sound";
import { AppText, Borders, Colors, Typography, useScreenShown } from "@/ui";

const CHOICES = [
  { minutes: 15, label: "15分" },
  { minutes: 30, label: "30分" },
  { minutes: 60, label: "60分" },
  { minutes: 0, label: "整晚" },
];

const secondsUntil = (end: number): number => Math.max(0, Math.ceil((end - Date.now()) / 1000));
const clockOf = (seconds: number): string => `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;

const never = () => () => undefined;
function everySecond(tell: () => void): () => void {
  const ticker = setInterval(tell, 1000);
  return () => clearInterval(ticker);
}

/** Until `end`; nothing while no time runs. */
function useSecondsLeft(end: number): number | null {
  const isTold = useScreenShown() && end > 0;
  const read = () => (end ? secondsUntil(end) : null);
  return useSyncExternalStore(isTold ? everySecond : never, read, read);
}

interface Props {
  minutes: number;
  /** 0 while nothing plays. */
  endsAt: number;
}

/** When the sound ends by itself. */
export function TimerRow({ minutes, endsAt }: Props) {
  const left = useSecondsLeft(endsAt);
  return (
    <View style={styles.row}>
      {CHOICES.map((choice) => {
        const isSelected = choice.minutes === minutes;
        return (
          <Pressable
            key={choice.label}
            role="button"
            aria-label={choice.minutes ? `播放${choice.label}` : "整晚持续播放"}
            aria-pressed={isSelected}
            onPress={() => setTimer(choice.minutes)}
            style={({ pressed }) => [styles.chip, isSelected && styles.selected, pressed && styles.pressed]}
          >
            <AppText style={[styles.label, isSelected && styles.selectedLabel]}>
              {isSelected && left !== null ? clockOf(left) : choice.label}
            </AppText>
          </Pressable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 8, marginTop: 12 },
  chip: {
    flex: 1,
    minHeight: 48,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 14,
    backgroundColor: Colors.bg.card,
    ...Borders.chip,
  },
  selected: { backgroundColor: Colors.brand.primaryGlow, borderColor: "rgba(108,123,255,0.4)" },
  pressed: { opacity: 0.8 },
  label: {
    ...Typography.styles.secondaryAction,
    fontFamily: Typography.fontFamily.bodyMedium,
    fontVariant: ["tabular-nums"],
    color: Colors.text.secondary,
  },
  selectedLabel: { color: "#B4C0FF" },
});
