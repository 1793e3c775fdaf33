/*
 * Shows a folded row that opens into a sideways list of experimental tools. The open state lives
 * here and is lost on unmounting, while a pressed tool is reported to the parent by its id alone,
 * so what opens is decided there.
 */
import { useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { AppText, Colors, h5Styles, Pressable, Spacing, Typography } from "@/ui";
import { ChevronRight, ChevronUp, FlaskConical, Gamepad2, Music2, Repeat, Telescope, UsersRound } from "@/ui/lineIcons";
import { getSleepLabTools } from "./sleepLab";

/**
 * Keyed by tool id, which must match the ids of getSleepLabTools. An id without an entry gets the
 * flask, so a new tool can be listed before it has an icon of its own.
 */
const ICONS: Readonly<Record<string, typeof FlaskConical>> = {
  sleep_rpg: Gamepad2,
  dream_swap: Repeat,
  sleep_prophet: Telescope,
  dream_musicbox: Music2,
  sleep_doppelganger: UsersRound,
};

/**
 * The prop is renamed with a capital letter because JSX takes a lower-case name for a built-in
 * element and not for a component held in a variable.
 */
function Mark({ icon: Icon }: { icon: typeof FlaskConical }) {
  return (
    <View style={h5Styles.iconMark}>
      <Icon size={18} color={Colors.brand.primaryLight} />
    </View>
  );
}

/** New things to play, folded until somebody is curious. */
export function DiscoverSleepLabSection({ onOpenTool }: { onOpenTool: (toolId: string) => void }) {
  const [isOpen, setOpen] = useState(false);
  // The arrow and the aria-label change with the state; the label names what a press will do, not
  // what is shown.
  const Arrow = isOpen ? ChevronUp : ChevronRight;
  // The list is fetched and drawn only while open. The number of tools in the header is fixed
  // text, so it has to be kept in step with the list by hand.
  return (
    <View style={styles.section}>
      <Pressable
        role="button"
        aria-label={isOpen ? "收起睡眠实验室" : "展开睡眠实验室"}
        aria-expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
        style={({ pressed }) => [h5Styles.hubRow, pressed && h5Styles.pressed]}
      >
        <Mark icon={FlaskConical} />
        <View style={styles.texts}>
          <AppText style={h5Styles.eyebrow}>睡眠实验室</AppText>
          <AppText numberOfLines={1} style={h5Styles.cardTitle}>
            5 个新玩法正在测试
          </AppText>
        </View>
        <Arrow size={18} color={Colors.text.muted} />
      </Pressable>
      {isOpen ? (
        <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.tools}>
          {getSleepLabTools().map(({ id, name }) => (
            <Pressable
              key={id}
              role="button"
              onPress={() => onOpenTool(id)}
              style={({ pressed }) => [h5Styles.surface, styles.tool, pressed && h5Styles.pressed]}
            >
              <Mark icon={ICONS[id] ?? FlaskConical} />
              <AppText numberOfLines={1} style={styles.name}>
                {name}
              </AppText>
            </Pressable>
          ))}
        </ScrollView>
      ) : null}
    </View>
  );
}

/**
 * The tools have a fixed width and scroll sideways, so long names are cut to one line instead of
 * widening a card.
 */
const styles = StyleSheet.create({
  section: { gap: Spacing.sm },
  texts: { flex: 1, minWidth: 0 },
  tools: { gap: Spacing.sm },
  tool: { gap: Spacing.sm, width: 132 },
  name: { ...Typography.styles.caption, color: Colors.text.primary },
});
