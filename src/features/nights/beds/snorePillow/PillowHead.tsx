/*
 * Draws the card at the top of the pillow's page: the present state, the counts of a night and,
 * while linked, the live figures. The link, live data and intervention switch are gathered into
 * one state, from which both the status line and the hint are made. The night and the samples come
 * in from outside, so the card fetches nothing itself.
 */
import { StyleSheet, View } from "react-native";
import { AppText, Borders, Colors, h5Styles, LiveText, Spacing, Typography } from "@/ui";
import { STRONG_MOVEMENT, STRONG_SPREAD, spreadOf } from "./PillowSensorWaveform";
import { type PillowNight, statusLine, triggerHint } from "./panelTexts";
import { LiveStat, PillowGlyph, Stat } from "./pieces";
import type { PillowPanel } from "./usePillowPanel";

interface HeadProps {
  panel: PillowPanel;
  /**
   * Null while no night is known; the counts then show dashes.
   */
  night: PillowNight | null;
  samples: readonly number[];
}

/** Tells whether the pillow is helping tonight, and whether it did last night. */
export function PillowHead({ panel, night, samples }: HeadProps) {
  const { isReady: linkReady, pillow, syncing } = panel;
  const { live, intervenes, lastAntiSnoreAt, now } = pillow;
  // Both text makers get this same object, so the status and the hint can't disagree about the
  // link.
  const state = { linkReady, live, intervenes };
  const hint = triggerHint(state, lastAntiSnoreAt, now);
  const spread = spreadOf(samples);
  // Three cases: muted without a link, green with somebody in bed, and the brand colour when
  // linked but empty or before live data has come.
  const dot = linkReady ? (live?.inBed ? Colors.semantic.success : Colors.brand.primary) : Colors.text.muted;
  // A count of 0 is shown as 0, since ?? gives dashes only for a missing value. The syncing note
  // appears only while there is no night yet. The live row needs both link and data, and
  // highlights use the limits of the waveform: samples between 40 and 49 have a spread of 9, which
  // reaches the limit of 8.
  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <View style={styles.texts}>
          <View style={styles.status}>
            <View style={[styles.dot, { backgroundColor: dot }]} />
            <LiveText standing style={[h5Styles.cardTitle, styles.state]}>
              {statusLine(state)}
            </LiveText>
          </View>
          {hint ? <AppText style={styles.note}>{hint}</AppText> : null}
        </View>
        <View style={styles.brand}>
          <PillowGlyph />
          <AppText style={styles.badge}>SNORE</AppText>
        </View>
      </View>
      <View style={styles.night}>
        <AppText
          style={styles.nightName}
        >{`${night?.name ?? "昨夜"}统计${!night && syncing ? " · 同步中…" : ""}`}</AppText>
        <View style={styles.stats}>
          <Stat label="打鼾" value={night?.snoreTimes ?? "--"} />
          <Stat label="止鼾" value={night?.stopTimes ?? "--"} accent />
          <Stat label="体动次" value={night?.moveTimes ?? "--"} />
        </View>
      </View>
      {linkReady && live ? (
        <View style={[styles.stats, Borders.dividerTop, styles.live]}>
          <LiveStat label="信号" value={live.signal} />
          <LiveStat label="体动强度" value={live.movement} highlight={live.movement >= STRONG_MOVEMENT} />
          <LiveStat label="波形波动" value={spread} highlight={spread >= STRONG_SPREAD} />
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: Spacing.lg },
  head: { flexDirection: "row", flexWrap: "wrap", alignItems: "flex-start", gap: Spacing.md },
  texts: { flex: 1, minWidth: 160, gap: 2 },
  status: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  dot: { width: 10, height: 10, borderRadius: 5 },
  state: { flexShrink: 1 },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
  brand: { alignItems: "center", gap: Spacing.xs },
  badge: { ...Typography.styles.caption, letterSpacing: 1, color: Colors.text.muted },
  night: { gap: Spacing.xs },
  nightName: { ...Typography.styles.secondary, color: Colors.text.secondary },
  stats: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.md },
  live: { paddingTop: Spacing.md },
});
