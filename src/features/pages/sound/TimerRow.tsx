import { useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import { twoDigits } from "@/core/time";
import { setTimer } from "@/features/sound/sound";
import { AppText, choiceState, h5Styles, Pressable, useScreenShown } from "@/ui";

const CHOICES = [
  { minutes: 15, label: "15分" },
  { minutes: 30, label: "30分" },
  { minutes: 60, label: "60分" },
  { minutes: 0, label: "整晚" },
];

const secondsUntil = (end: number): number => Math.max(0, Math.ceil((end - Date.now()) / 1000));
const clockOf = (seconds: number): string => `${Math.floor(seconds / 60)}:${twoDigits(seconds % 60)}`;

const never = () => () => undefined;
function everySecond(tell: () => void): () => void {
  const ticker = setInterval(tell, 1000);
  return () => clearInterval(ticker);
}

/** The seconds until the sound ends by itself; null while no time runs. */
function useSecondsLeft(end: number): number | null {
  const isTold = useScreenShown() && end > 0;
  const read = () => (end ? secondsUntil(end) : null);
  return useSyncExternalStore(isTold ? everySecond : never, read, read);
}

interface Props {
  minutes: number;
  /** When the sound will end; 0 while nothing plays. */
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
            {...choiceState(isSelected)}
            onPress={() => setTimer(choice.minutes)}
            style={({ pressed }) => [
              h5Styles.chip,
              styles.choice,
              isSelected && h5Styles.chipSelected,
              pressed && h5Styles.pressed,
            ]}
          >
            <AppText style={[h5Styles.chipLabel, styles.label, isSelected && h5Styles.chipLabelSelected]}>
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
  choice: { flex: 1 },
  label: { fontVariant: ["tabular-nums"] },
});
