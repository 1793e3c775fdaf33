/*
 * Draws one night as a row of lanes, one for each stage in `SLEEP_BAR_ORDER`. `buildStageBlocks`
 * turns the stages into blocks with a start and a width as shares of the night, and each lane
 * picks out its own. The same blocks give the times in the heading and the spoken label of the
 * figure, so the text and the picture can't disagree.
 */
import { StyleSheet, View } from "react-native";
import { SLEEP_BAR_ORDER, STAGE_META } from "@/features/nights/sleepWording/format";
import { AppText, BorderColor, Colors, Figure, Spacing, Typography } from "@/ui";
import type { ShownNight } from "./shownNight";
import { bandTimes, buildStageBlocks, describeBand } from "./stageBlocks";

/**
 * Turns a share of the band into a style value: 0.25 becomes "25%".
 */
const percent = (share: number) => `${share * 100}%` as const;

/** How one night went, each stage in a lane of its own: the deeper the sleep, the lower. */
export function SleepHypnogramChart({ night, title }: { night: ShownNight; title: string }) {
  const { stages, timezone } = night;
  // Without blocks nothing is drawn, not even the title, so the caller needs no check of its own
  // beyond having a night.
  const blocks = buildStageBlocks(stages);
  if (!blocks.length) return null;
  // Names and lanes run through the same order with the same gap, which keeps each name beside its
  // lane; a change to one column must be made in the other. `fromMs` is the key of a block, so two
  // blocks of one stage must not start at the same moment.
  return (
    <View style={styles.chart}>
      <View style={styles.heading}>
        <AppText style={styles.title}>{title}</AppText>
        <AppText style={styles.quiet}>{bandTimes(blocks, timezone)}</AppText>
      </View>
      <Figure label={describeBand(blocks, timezone)} style={styles.lanes}>
        <View style={styles.names}>
          {SLEEP_BAR_ORDER.map((stage) => (
            <AppText key={stage} style={styles.quiet}>
              {STAGE_META[stage].label}
            </AppText>
          ))}
        </View>
        <View style={styles.band}>
          {SLEEP_BAR_ORDER.map((stage) => (
            <View key={stage} style={styles.lane}>
              {blocks
                .filter((block) => block.stage === stage)
                .map(({ fromMs, left, width }) => (
                  <View
                    key={fromMs}
                    style={[
                      styles.block,
                      { left: percent(left), width: percent(width), backgroundColor: STAGE_META[stage].color },
                    ]}
                  />
                ))}
            </View>
          ))}
        </View>
      </Figure>
    </View>
  );
}

/**
 * Blocks are placed absolutely inside their lane and add nothing to its height, which comes from
 * `flex`. The least width of 2 keeps a very short stage visible, though it may then reach a little
 * past its true end.
 */
const styles = StyleSheet.create({
  chart: { gap: Spacing.sm },
  heading: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", columnGap: Spacing.md },
  title: { ...Typography.styles.secondaryAction, color: Colors.text.secondary },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted, fontVariant: ["tabular-nums"] },
  lanes: { flexDirection: "row", gap: Spacing.md },
  names: { gap: 2 },
  /** The band is as high as the names beside it, whatever their size. */
  band: { flex: 1, gap: 2 },
  lane: { flex: 1, justifyContent: "center", borderBottomWidth: 1, borderBottomColor: BorderColor.subtle },
  block: { position: "absolute", top: 2, bottom: 2, minWidth: 2, borderRadius: 3 },
});
