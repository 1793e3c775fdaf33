/*
 * Draws the two rows of choices for a post: its type and its mood. Neither row keeps state of its
 * own. The chosen value comes in, a touch hands the new one to onChange, and the mark moves once
 * the owner passes that value back. While isSending is true the touches are disabled.
 */
import { StyleSheet, View } from "react-native";
import type { PublishType } from "@/features/talk/intents";
import {
  AppText,
  Colors,
  choiceState,
  getIcon,
  h5Styles,
  Pressable,
  Radius,
  Spacing,
  Typography,
  useStackedLayout,
} from "@/ui";
import { Check, Heart, Star } from "@/ui/lineIcons";
import { PUBLISH_MOOD_DOTS, PUBLISH_TYPES } from "./options";

const ICON = 16;
/**
 * Looked up once as the module loads, so React sees the same component type at each render and
 * doesn't mount the icon anew.
 */
const DreamIcon = getIcon("dream_recorder");

/**
 * The choice shows in the colour, and where the icon has an inside, in its filling too.
 */
function TypeIcon({ type, isChosen }: { type: PublishType; isChosen: boolean }) {
  const color = isChosen ? Colors.brand.primaryLight : Colors.text.muted;
  const fill = isChosen ? color : "none";
  if (type === "mood") return <Heart size={ICON} color={color} fill={fill} />;
  if (type === "tip") return <Star size={ICON} color={color} fill={fill} />;
  // The check is a bare stroke and changes colour alone. What is none of the three types before
  // falls through to the dream icon, so a new PublishType would get that one unless it is given a
  // branch here.
  return type === "checkin" ? (
    <Check size={ICON} color={color} />
  ) : (
    <DreamIcon size={ICON} color={color} active={isChosen} />
  );
}

/**
 * T is the type of the value that goes in and comes out: a PublishType for the tabs, a mood id or
 * null for the dots.
 */
interface ChoiceProps<T> {
  value: T;
  isSending: boolean;
  onChange: (value: T) => void;
}

export function TypeTabs({ value, isSending, onChange }: ChoiceProps<PublishType>) {
  // Stacked tabs are at least 45% wide, so two fit in a row and a third wraps; otherwise 72 is
  // enough and they grow to fill the row.
  const isStacked = useStackedLayout();
  return (
    <View style={styles.tabs}>
      {PUBLISH_TYPES.map(({ key, label }) => {
        const isChosen = key === value;
        return (
          <Pressable
            key={key}
            role="button"
            aria-label={label}
            {...choiceState(isChosen)}
            disabled={isSending}
            onPress={() => onChange(key)}
            style={({ pressed }) => [
              styles.tab,
              isStacked && styles.wideTab,
              isChosen && styles.chosenTab,
              pressed && h5Styles.pressed,
            ]}
          >
            <TypeIcon type={key} isChosen={isChosen} />
            <AppText style={[styles.tabText, isChosen && { color: Colors.brand.primaryLight }]}>{label}</AppText>
          </Pressable>
        );
      })}
    </View>
  );
}

/** A second touch takes the mood back. */
export const MoodDots = ({ value, isSending, onChange }: ChoiceProps<string | null>) => (
  <View style={publishStyles.part}>
    <AppText style={publishStyles.label}>心情</AppText>
    <View style={styles.moods}>
      {PUBLISH_MOOD_DOTS.map(({ id, color }) => {
        // A null value matches no id, so no dot is marked. With "calm" chosen, touching it sends
        // null, and touching "happy" sends "happy".
        const isChosen = id === value;
        return (
          <Pressable
            key={id}
            role="button"
            aria-label={`心情 ${id}`}
            {...choiceState(isChosen)}
            disabled={isSending}
            onPress={() => onChange(isChosen ? null : id)}
            style={styles.moodArea}
          >
            <View style={[styles.mood, { backgroundColor: color }, isChosen && styles.chosenMood]} />
          </Pressable>
        );
      })}
    </View>
  </View>
);

export const publishStyles = StyleSheet.create({
  part: { gap: Spacing.sm },
  label: { ...Typography.styles.secondary, color: Colors.text.secondary },
});

/**
 * A dot of 28 sits in a touch area of 44, and at a scale of 1.15 it is about 32 wide, still
 * inside. Its border of 2 is there, transparent, before it is chosen, so the choice changes a
 * colour and not the layout.
 */
const styles = StyleSheet.create({
  tabs: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  tab: {
    flexGrow: 1,
    alignItems: "center",
    justifyContent: "center",
    gap: 4,
    minWidth: 72,
    minHeight: 56,
    padding: 6,
    borderRadius: Radius.input,
  },
  wideTab: { minWidth: "45%" },
  chosenTab: { backgroundColor: Colors.brand.primaryGlow },
  tabText: { ...Typography.styles.caption, color: Colors.text.muted },
  moods: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between" },
  moodArea: { width: 44, height: 44, alignItems: "center", justifyContent: "center" },
  /** Seven lamps side by side would be too bright in the dark. */
  mood: { width: 28, height: 28, borderWidth: 2, borderColor: "transparent", borderRadius: 14, opacity: 0.45 },
  chosenMood: { borderColor: Colors.text.primary, opacity: 0.9, transform: [{ scale: 1.15 }] },
});
