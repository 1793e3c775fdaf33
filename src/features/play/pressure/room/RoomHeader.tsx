/*
 * Shows the room's title and, once a monster is given, its name and a blurb that ends with the
 * energy to be had for sealing it. The close button sits to the right of these texts, and only
 * where the caller hands in a way to close.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Colors, IconButton, Spacing, Typography } from "@/ui";
import type { PressureMonster } from "../types";
import { PRESSURE_SMASH_BREATH_SE, PRESSURE_SMASH_ROOM_NAME } from "../values";

interface Props {
  /**
   * Null and undefined both leave the title alone, and `isShort` then makes no difference.
   */
  monster?: PressureMonster | null;
  /** Leaves out what the monster stands for, which has just been read: the stage needs the room. */
  isShort?: boolean;
  /**
   * Undefined may be passed outright, so a caller can hand on its own optional handler unchecked.
   */
  onClose?: (() => void) | undefined;
}

export const RoomHeader = ({ monster, isShort = false, onClose }: Props) => (
  <View style={styles.header}>
    <View style={styles.texts}>
      <AppText role="heading" style={styles.title}>
        {PRESSURE_SMASH_ROOM_NAME}
      </AppText>
      {monster ? <AppText style={styles.name}>{monster.name}</AppText> : null}
      {monster && !isShort ? (
        <AppText style={styles.blurb}>
          {`${monster.blurb} 封存后，今晚可领 +${PRESSURE_SMASH_BREATH_SE} 睡眠能量。`}
        </AppText>
      ) : null}
    </View>
    {onClose ? <IconButton icon="x" accessibilityLabel="关闭" color={Colors.text.primary} onPress={onClose} /> : null}
  </View>
);

const styles = StyleSheet.create({
  header: {
    flexDirection: "row",
    alignItems: "flex-start",
    gap: Spacing.sm,
    paddingHorizontal: Spacing.lg,
    paddingTop: Spacing.sm,
  },
  texts: { flex: 1, gap: 2, paddingTop: Spacing.sm },
  title: { ...Typography.styles.navigationTitle, color: Colors.text.primary },
  name: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  blurb: { ...Typography.styles.secondary, color: Colors.text.secondary },
});
