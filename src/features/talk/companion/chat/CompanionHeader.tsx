/*
 * Draws the line above the conversation: Velmo's face, her name with her present state, the switch
 * for reading aloud and the way to the settings. It holds no state; phase and mood come from the
 * circadian state, the readiness to chat from the personality snapshot, and both presses go back
 * to the caller.
 */
import { StyleSheet, View } from "react-native";
import type { CircadianState } from "@/features/mind/velmo/persona/circadian";
import type { PersonalitySnapshot } from "@/features/mind/velmo/persona/personalitySnapshot";
import { AppText, Colors, Pressable, Spacing, Typography } from "@/ui";
import { Settings, Volume2, VolumeX } from "@/ui/lineIcons";
import { VelmoAvatarChip } from "../bubbles/VelmoAvatarChip";
import { PHASE_ICONS } from "../circadian/phaseIcons";

interface Props {
  circadianState: CircadianState;
  personalitySnapshot: PersonalitySnapshot;
  /** Velmo's replies are read aloud by themselves. */
  autoPlayTts: boolean;
  onToggleTts: () => void;
  /**
   * Called from two places, the status line under the name and the settings button.
   */
  onOpenHelp: () => void;
}

export function CompanionHeader({ circadianState, personalitySnapshot, autoPlayTts, onToggleTts, onOpenHelp }: Props) {
  // Here it changes only the word in the status and the colour of the dot; no button is blocked by
  // it.
  const { canChat } = personalitySnapshot;
  const { mood, phase, phaseName } = circadianState;
  // Built once and used three times, on the screen and in the spoken labels of both buttons that
  // open the help, so what is read aloud agrees with what is seen.
  const status = `${phaseName} · ${canChat ? "可聊天" : "可留言"}`;
  // JSX takes a name with a small first letter for a built-in element, so the icon looked up needs
  // a capitalised variable.
  const PhaseIcon = PHASE_ICONS[phase];
  return (
    <View style={styles.header}>
      <VelmoAvatarChip size={42} mood={mood} />
      <View style={styles.texts}>
        <AppText role="heading" style={styles.name}>
          Velmo
        </AppText>
        <Pressable role="button" aria-label={`Velmo，${status}`} onPress={onOpenHelp} style={styles.status}>
          <View style={[styles.dot, canChat && styles.online]} />
          <PhaseIcon size={12} color={Colors.text.secondary} />
          <AppText style={styles.phase} numberOfLines={1}>
            {status}
          </AppText>
        </Pressable>
      </View>
      <Pressable
        role="button"
        aria-label={autoPlayTts ? "关闭自动朗读" : "开启自动朗读"}
        onPress={onToggleTts}
        style={styles.tool}
      >
        {autoPlayTts ? (
          <Volume2 size={20} color={Colors.brand.primaryLight} />
        ) : (
          <VolumeX size={20} color={Colors.text.muted} />
        )}
      </Pressable>
      <Pressable role="button" aria-label={`Velmo设置，${status}`} onPress={onOpenHelp} style={styles.tool}>
        <Settings size={20} color={Colors.text.secondary} />
      </Pressable>
    </View>
  );
}

/**
 * The status line keeps a touch height of 44, but its margins of -8 above and below let it take
 * only 28 in the layout, so that it sits close under the name. The dot is muted by default, and
 * the online style, later in the array, overrides that colour.
 */
const styles = StyleSheet.create({
  header: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.sm,
  },
  texts: { flex: 1, minWidth: 0 },
  name: { ...Typography.styles.cardTitle, fontFamily: Typography.fontFamily.brandBold, color: Colors.text.primary },
  status: { flexDirection: "row", alignItems: "center", gap: 6, minHeight: 44, marginVertical: -8 },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: Colors.text.muted },
  online: { backgroundColor: Colors.semantic.success },
  phase: { ...Typography.styles.caption, flexShrink: 1, color: Colors.text.secondary },
  tool: { width: 44, height: 44, alignItems: "center", justifyContent: "center" },
});
