/*
 * Lays out the dark page that the running night and the pause share: a back button, then the
 * clock, title and lines in a scroll area, then the caller's buttons. It holds no state, so the
 * clock moves only when the caller passes a new `now`. The buttons stand outside the scroll area
 * and stay in view when large text makes the middle scroll.
 */
import type { ReactNode } from "react";
import { ScrollView, StyleSheet } from "react-native";
import { clockText } from "@/core/time";
import { NightScreen } from "@/features/talk/cbti/NightScreen";
import { NightColors } from "@/features/talk/cbti/nightLook";
import { AppText, Pressable, Spacing, Typography } from "@/ui";
import { ChevronLeft } from "@/ui/lineIcons";

interface Props {
  now: number;
  title: string;
  /**
   * Each line is also its own React key, so no two lines may be equal.
   */
  lines: readonly string[];
  onClose: () => void;
  /** The buttons. */
  children: ReactNode;
}

/** The page beside the pillow: the time, a few words, as dark as a screen that is on can be. */
export function NightFrame({ now, title, lines, onClose, children }: Props) {
  return (
    <NightScreen>
      <Pressable role="button" aria-label="返回" onPress={onClose} style={styles.back}>
        <ChevronLeft size={22} color={NightColors.dim} />
      </Pressable>
      <ScrollView contentContainerStyle={styles.middle} showsVerticalScrollIndicator={false}>
        <AppText role="heading" style={styles.clock}>
          {clockText(now)}
        </AppText>
        <AppText style={styles.title}>{title}</AppText>
        {lines.map((line) => (
          <AppText key={line} style={styles.line}>
            {line}
          </AppText>
        ))}
      </ScrollView>
      {children}
    </NightScreen>
  );
}

/**
 * `flexGrow: 1` lets the middle fill the scroll area, so short content sits centred while longer
 * content can still grow and scroll.
 */
const styles = StyleSheet.create({
  back: { width: 44, height: 44, alignItems: "center", justifyContent: "center", marginLeft: -Spacing.sm },
  middle: { flexGrow: 1, alignItems: "center", justifyContent: "center", gap: Spacing.md },
  clock: {
    fontSize: 72,
    lineHeight: 84,
    fontFamily: Typography.fontFamily.brand,
    fontVariant: ["tabular-nums"],
    color: NightColors.text,
  },
  title: { ...Typography.styles.body, textAlign: "center", color: NightColors.text },
  line: { ...Typography.styles.secondary, maxWidth: 320, textAlign: "center", color: NightColors.text },
});
