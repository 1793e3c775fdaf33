/*
 * Draws a night as one bar of coloured stretches, with a legend below. Each segment grows by its
 * length in minutes, and one shorter than a minute counts as a whole one, so 90 minutes beside 20
 * seconds share the bar as 90 to 1. Bar and legend take their colours from the same three kinds.
 */
import { StyleSheet, View } from "react-native";
import { MINUTE_MS } from "@/core/time";
import { isPresenceUnknown, PRESENCE } from "@/features/nights/devices/radarPresence";
import { STAGE_META } from "@/features/nights/sleepWording/format";
import { AppText, Colors, Figure, Radius, Spacing, Typography } from "@/ui";
import type { RadarLocalSegment } from "./types";

/** More than these can't each have a width that is seen. */
const MOST_WIDE = 40;

/**
 * The two digits after the colour are its opacity, B3 of FF or about 70%, so the colour itself has
 * to be written as #RRGGBB.
 */
const THERE = { label: "有人", color: `${STAGE_META.deep.color}B3` };
const GONE = { label: "无人", color: `${STAGE_META.wake.color}B3` };
/** No link, or the radar itself couldn't tell. */
const UNKNOWN = { label: "未知", color: `${Colors.text.muted}80` };

/**
 * Whatever is neither somebody nor unknown is drawn as nobody, so a new presence value lands there
 * unless it is handled here.
 */
const kindOf = ({ inBed }: RadarLocalSegment) =>
  inBed === PRESENCE.somebody ? THERE : isPresenceUnknown(inBed) ? UNKNOWN : GONE;

/** The night from left to right. */
export function PresenceTimeline({ segments, label }: { segments: readonly RadarLocalSegment[]; label: string }) {
  // 40 segments claim at least 160 points of width together; from 41 on they may shrink to
  // nothing, or the bar would overflow.
  const minWidth = segments.length > MOST_WIDE ? 0 : 4;
  // Unknown joins the legend only when the night has such a stretch. Comparing by identity works
  // because kindOf hands out these very objects.
  const kinds = [THERE, GONE, ...(segments.some((segment) => kindOf(segment) === UNKNOWN) ? [UNKNOWN] : [])];
  return (
    <View style={styles.gap}>
      <Figure label={label} style={styles.bar}>
        {segments.map((segment, index) => (
          <View
            // biome-ignore lint/suspicious/noArrayIndexKey: a row of stretches
            key={index}
            style={{
              flexGrow: Math.max(segment.end - segment.start, MINUTE_MS) / MINUTE_MS,
              flexBasis: 0,
              minWidth,
              backgroundColor: kindOf(segment).color,
            }}
          />
        ))}
      </Figure>
      <View style={styles.legend}>
        {kinds.map(({ label, color }) => (
          <View key={label} style={styles.entry}>
            <View style={[styles.dot, { backgroundColor: color }]} />
            <AppText style={styles.note}>{label}</AppText>
          </View>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  gap: { gap: Spacing.sm },
  bar: { flexDirection: "row", height: 28, borderRadius: Radius.tag, overflow: "hidden" },
  legend: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.md },
  entry: { flexDirection: "row", alignItems: "center", gap: Spacing.xs },
  dot: { width: 10, height: 10, borderRadius: 5 },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
});
