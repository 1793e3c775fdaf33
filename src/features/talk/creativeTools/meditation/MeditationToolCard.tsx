/*
 * Builds the form in which a meditation is set up: practice, length, guiding voice, haptics and,
 * if a smart pillow turns up, breathing along with it. MeditationToolCard holds these choices in
 * state, while PlayCard and SenseToggle only draw what they are given and report presses. The
 * button gathers the state into one MeditationChoice for onStart. The search for the pillow runs
 * alongside, and the form can be used and submitted before it ends.
 */
import { LinearGradient } from "expo-linear-gradient";
import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { AppText, Button, Colors, h5Styles, Pressable, Radius, Spacing, Typography } from "@/ui";
import { ScanLine, Vibrate, Volume2, VolumeX, Wind } from "@/ui/lineIcons";
import { optionStyles } from "../forms/optionStyles";
import { DURATION_OPTIONS } from "./breathTimeline";
import { findSmartPillow } from "./pillowBreath";
import type { MeditationChoice, MeditationMinutes, MeditationPlay, PillowTarget } from "./types";

/**
 * Taken from one icon, this type serves for the others passed to the cards and toggles as well.
 */
type Icon = typeof Wind;

interface PlayCardProps {
  selected: boolean;
  icon: Icon;
  title: string;
  caption: string;
  onPress: () => void;
}

/**
 * The gradient comes first and fills the card, so the icon and texts are drawn over it; the card's
 * hidden overflow cuts it to the rounded corners. The icon is renamed because JSX takes a
 * lower-case tag for a built-in element.
 */
export function PlayCard({ selected, icon: Glyph, title, caption, onPress }: PlayCardProps) {
  return (
    <Pressable
      role="button"
      aria-selected={selected}
      onPress={onPress}
      style={[styles.play, selected && optionStyles.chosen]}
    >
      {selected ? (
        <LinearGradient
          colors={["rgba(108,123,255,0.26)", "rgba(108,123,255,0.06)"]}
          start={{ x: 0, y: 0 }}
          end={{ x: 1, y: 1 }}
          style={StyleSheet.absoluteFill}
        />
      ) : null}
      <Glyph size={20} strokeWidth={1.8} color={selected ? ACCENT : Colors.text.secondary} />
      <AppText style={[styles.playTitle, selected && optionStyles.chosenName]}>{title}</AppText>
      <AppText style={styles.caption}>{caption}</AppText>
    </Pressable>
  );
}

interface SenseToggleProps {
  icon: Icon;
  label: string;
  active: boolean;
  onPress: () => void;
}

/**
 * The label is both shown and read out, and aria-selected carries the state that sighted users see
 * from the colours.
 */
export function SenseToggle({ icon: Glyph, label, active, onPress }: SenseToggleProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-selected={active}
      onPress={onPress}
      style={[styles.sense, active && optionStyles.chosen]}
    >
      <Glyph size={16} strokeWidth={1.8} color={active ? ACCENT : Colors.text.muted} />
      <AppText style={[styles.senseText, active && optionStyles.chosenName]}>{label}</AppText>
    </Pressable>
  );
}

/** The user's smart pillow, null until one is found; nobody waits for it. */
function useSmartPillow(): PillowTarget | null {
  const [pillow, setPillow] = useState<PillowTarget | null>(null);
  useEffect(() => {
    // Turned false by the cleanup, so that an answer arriving after the card is gone sets no
    // state.
    let isShown = true;
    // The search runs once for each mount. A failed one is swallowed and leaves the pillow null,
    // which looks the same as finding none.
    findSmartPillow().then(
      (found) => isShown && setPillow(found),
      () => undefined,
    );
    return () => {
      isShown = false;
    };
  }, []);
  return pillow;
}

interface Props {
  title: string;
  fallbackDesc: string;
  /** The practice that was asked for. */
  asked?: MeditationPlay;
  askedMinutes?: MeditationMinutes;
  onStart: (choice: MeditationChoice) => void;
}

/** The form in the chat from which a session starts. */
export function MeditationToolCard({ title, fallbackDesc, asked = "lamp", askedMinutes = 5, onStart }: Props) {
  // The props give only the starting values: once the card is mounted, a new asked or askedMinutes
  // does not override what the user has picked.
  const [play, setPlay] = useState(asked);
  const [durationMinutes, setDuration] = useState(askedMinutes);
  const [voice, setVoice] = useState(true);
  const [haptic, setHaptic] = useState(true);
  // On from the start, but without effect until a pillow has been found.
  const [breathesAlong, setBreathesAlong] = useState(true);
  const isScan = play === "scan";
  const pillow = useSmartPillow();
  // The pillow joins in only for the lamp, and only if it is both wanted and found. Switching to
  // the scan leaves breathesAlong untouched, so the toggle comes back as it was with the lamp.
  const pillowTarget = !isScan && breathesAlong ? pillow : null;
  // The flag and the target both derive from pillowTarget, so they cannot disagree. Spreading null
  // adds no key: a scan goes out with pillow false and without any pillowTarget, even if a pillow
  // was found.
  const start = () =>
    onStart({
      play,
      durationMinutes,
      voice,
      haptic,
      pillow: pillowTarget !== null,
      ...(pillowTarget && { pillowTarget }),
    });

  return (
    <View style={styles.card}>
      <View>
        <AppText style={styles.caption}>晚间练习</AppText>
        <AppText style={h5Styles.cardTitle}>{title}</AppText>
      </View>
      <AppText style={styles.description}>
        {isScan ? "光沿身体慢慢走。走到哪儿，就把那儿松开。待满一分半才记任务。" : fallbackDesc}
      </AppText>
      <View style={styles.row}>
        <PlayCard
          selected={!isScan}
          icon={Wind}
          title="呼吸灯"
          caption="4 吸 · 7 停 · 8 呼"
          onPress={() => setPlay("lamp")}
        />
        <PlayCard
          selected={isScan}
          icon={ScanLine}
          title="身体扫描"
          caption="光从脚趾走到头顶"
          onPress={() => setPlay("scan")}
        />
      </View>
      <AppText style={styles.caption}>时长</AppText>
      <View style={styles.row}>
        {DURATION_OPTIONS.map((minutes) => {
          // At most one tile is lit, provided the offered lengths differ; pressing the lit one
          // again changes nothing, so a length stays set.
          const isChosen = minutes === durationMinutes;
          return (
            <Pressable
              key={minutes}
              role="button"
              aria-label={`${minutes} 分钟`}
              aria-selected={isChosen}
              onPress={() => setDuration(minutes)}
              style={[styles.tile, isChosen && optionStyles.chosen]}
            >
              <AppText style={[styles.minutes, isChosen && optionStyles.chosenName]}>{minutes}</AppText>
              <AppText style={styles.caption}>分钟</AppText>
            </Pressable>
          );
        })}
      </View>
      <View style={[styles.row, styles.wrapping]}>
        <SenseToggle icon={voice ? Volume2 : VolumeX} label="引导声" active={voice} onPress={() => setVoice(!voice)} />
        <SenseToggle icon={Vibrate} label="触感" active={haptic} onPress={() => setHaptic(!haptic)} />
        {pillow && !isScan ? (
          <SenseToggle
            icon={Wind}
            label="枕头"
            active={breathesAlong}
            onPress={() => setBreathesAlong(!breathesAlong)}
          />
        ) : null}
      </View>
      <Button label={isScan ? "开始扫描" : "开始呼吸"} onPress={start} fullWidth />
    </View>
  );
}

/**
 * May stand below the components that use it, because they read it only while rendering, after the
 * whole module has run.
 */
const ACCENT = Colors.brand.primaryLight;

/**
 * The shared card style already has a transparent border, so choosing a card changes its colours
 * but not its size. In the style arrays above, chosen and chosenName must come after these styles,
 * since the later entry wins.
 */
const styles = StyleSheet.create({
  card: { alignSelf: "stretch", gap: Spacing.md },
  description: { ...Typography.styles.secondary, color: Colors.text.secondary },
  caption: { ...Typography.styles.caption, color: Colors.text.muted },
  row: { flexDirection: "row", gap: Spacing.sm },
  wrapping: { flexWrap: "wrap" },
  play: {
    ...optionStyles.card,
    flex: 1,
    gap: Spacing.xs,
    padding: Spacing.md,
    overflow: "hidden",
    borderRadius: Radius.input,
  },
  playTitle: { ...Typography.styles.rowTitle, ...optionStyles.name },
  tile: {
    ...optionStyles.card,
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    minHeight: 56,
    paddingVertical: Spacing.sm,
    borderRadius: Radius.input,
  },
  minutes: { ...Typography.styles.metric, ...optionStyles.name },
  sense: {
    ...optionStyles.card,
    flexDirection: "row",
    alignItems: "center",
    gap: 6,
    minHeight: 44,
    paddingHorizontal: 14,
    borderRadius: Radius.pill,
  },
  senseText: { ...Typography.styles.secondary, color: Colors.text.muted },
});
