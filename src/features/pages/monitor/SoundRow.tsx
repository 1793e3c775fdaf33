/*
 * Draws one row for a stretch of sound, with an icon and a name by its type, its times and a
 * button to play or pause. The caller says whether it is playing and gets the whole stretch back
 * on a press, so the row keeps no state. Where no recording has a `uri`, a note takes the place of
 * the button.
 */
import { StyleSheet, View } from "react-native";
import { clockText, MINUTE_MS } from "@/core/time";
import type { RecordingType } from "@/features/sound/sleepMonitor";
import { AppText, Colors, h5Styles, Pressable, Spacing, Typography } from "@/ui";
import { MessageCircle, Pause, Play, Volume2 } from "@/ui/lineIcons";
import type { SoundStretch } from "./soundStretches";

/**
 * The type demands a name for each `RecordingType`, so a new one won't compile until it is named
 * here.
 */
const NAMES: Readonly<Record<RecordingType, string>> = { snore: "鼾声", talk: "梦话", noise: "环境音" };

/** A single sound by its seconds, a stretch of them by its minutes. */
function timesOf({ recordings, startedAt, endedAt }: SoundStretch): string {
  if (recordings.length > 1) {
    // Two sounds within 20 seconds would round to 0, hence the least value of 1. A stretch of 4
    // minutes 40 seconds shows as 5.
    const minutes = Math.max(1, Math.round((endedAt - startedAt) / MINUTE_MS));
    return `${clockText(startedAt)} – ${clockText(endedAt)} · ${minutes}分钟`;
  }
  // A single sound is placed by its end: from 2:03:50 to 2:04:02 it shows the time 2:04 and 12
  // seconds.
  return `${clockText(endedAt)} · ${Math.round((endedAt - startedAt) / 1000)}秒`;
}

interface Props {
  stretch: SoundStretch;
  isPlaying: boolean;
  onPress: (stretch: SoundStretch) => void;
}

export function SoundRow({ stretch, isPlaying, onPress }: Props) {
  const { type, recordings } = stretch;
  const Icon = type === "talk" ? MessageCircle : Volume2;
  const Control = isPlaying ? Pause : Play;
  return (
    <View style={[h5Styles.hubRow, styles.row]}>
      <View style={h5Styles.iconMark}>
        <Icon size={18} color={Colors.brand.primaryLight} strokeWidth={1.7} />
      </View>
      <View style={h5Styles.hubTexts}>
        <AppText style={h5Styles.hubTitle}>{NAMES[type]}</AppText>
        <AppText style={styles.quiet}>{timesOf(stretch)}</AppText>
      </View>
      {recordings.some(({ uri }) => uri) ? (
        <Pressable
          role="button"
          aria-label={isPlaying ? "暂停录音" : "播放录音"}
          onPress={() => onPress(stretch)}
          style={({ pressed }) => [styles.control, pressed && h5Styles.pressed]}
        >
          <Control size={18} color={Colors.text.primary} />
        </Pressable>
      ) : (
        <AppText style={styles.quiet}>在另一部手机上</AppText>
      )}
    </View>
  );
}

/**
 * Half of 44 as the radius makes the control a circle.
 */
const styles = StyleSheet.create({
  row: { marginBottom: Spacing.sm },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted, fontVariant: ["tabular-nums"] },
  control: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 22,
    backgroundColor: Colors.bg.card3,
  },
});
