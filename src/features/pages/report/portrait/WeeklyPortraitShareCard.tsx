/*
 * Lays the portrait out as a card of fixed size that is captured as an image. PortraitShare mounts
 * it beyond the left edge of the screen and hands its ref to the capture, so what is drawn here is
 * what others receive. Its figures come from portraitStats, as they do in the report's own card,
 * and the two therefore agree. Sizes and most colours are written out here, so the picture doesn't
 * depend on the layout around it.
 */
import type { ComponentRef, Ref } from "react";
import { StyleSheet, View } from "react-native";
import { Colors, PictureText, Radius, Typography } from "@/ui";
import { scoreColor } from "../cards/WeekCells";
import { portraitStats } from "./portraitStats";
import type { WeeklyPortrait } from "./weeklyPortrait";

/**
 * Exported because PortraitShare moves the card to the left by this width and 40 more; a wider
 * card stays out of sight without a change there.
 */
export const PORTRAIT_SHARE_WIDTH = 360;
/**
 * The free height is shared out between the blocks, so a longer verse narrows the gaps and doesn't
 * make the picture taller.
 */
const PORTRAIT_SHARE_HEIGHT = 520;

interface Props {
  portrait: WeeklyPortrait;
  nickname?: string;
  /**
   * Has to reach the outermost View, since that is the part the capture takes.
   */
  ref: Ref<ComponentRef<typeof View>>;
}

/** The portrait as a picture for others, and so of one size whatever letters the user reads. */
export function WeeklyPortraitShareCard({ portrait, nickname, ref }: Props) {
  const { patternLabel, verse, timeline, keywords, nightCount } = portrait;
  // collapsable={false} keeps this View as a native one. Android may otherwise flatten it away,
  // and the ref would have nothing to capture.
  return (
    <View ref={ref} collapsable={false} style={styles.card}>
      <PictureText style={styles.brand}>Velmo · 睡眠日记</PictureText>
      <PictureText style={styles.title}>{patternLabel}</PictureText>
      <PictureText style={styles.verse}>{verse}</PictureText>
      <View style={styles.stats}>
        {portraitStats(portrait).map(({ label, value }, index) => (
          <View key={label} style={[styles.stat, index > 0 && styles.divided]}>
            <PictureText style={styles.value}>{value}</PictureText>
            <PictureText style={styles.label}>{label}</PictureText>
          </View>
        ))}
      </View>
      <View style={styles.nights}>
        {timeline.map(({ date, score, hasData }) => {
          // A night with data but no score gets a dot inside a filled circle; a night without data
          // gets a dash, a dashed border and grey letters, whatever colour was worked out here.
          const color = scoreColor(score);
          // The added 44 is a hexadecimal alpha of about 27%, so the circle is a pale form of its
          // border. This works only if scoreColor gives a colour of the form #RRGGBB.
          const filled = { borderColor: color, backgroundColor: `${color}44` };
          return (
            <View key={date} style={[styles.night, hasData ? filled : styles.noNight]}>
              <PictureText style={[styles.score, { color: hasData ? color : "#8A8199" }]}>
                {hasData ? (score ?? "·") : "—"}
              </PictureText>
            </View>
          );
        })}
      </View>
      <View style={styles.keywords}>
        {keywords.map((word) => (
          <PictureText key={word} style={styles.keyword}>
            {word}
          </PictureText>
        ))}
      </View>
      <PictureText style={styles.footer}>
        {`${nightCount} 晚归档 · ${nickname ? `${nickname} 与Velmo` : "来自Velmo睡眠报告"}`}
      </PictureText>
    </View>
  );
}

/**
 * These constants must stand before the styles, which are built as soon as the module loads.
 */
const { primaryLight } = Colors.brand;
const { brandBold, body } = Typography.fontFamily;
/**
 * With a padding of 24 on both sides, 312 of the 360 are left for content; seven circles of 34
 * take 238 and the row spreads the rest between them. A circle's radius of 17 is half its width
 * and has to change with it.
 */
const styles = StyleSheet.create({
  card: {
    justifyContent: "space-between",
    width: PORTRAIT_SHARE_WIDTH,
    height: PORTRAIT_SHARE_HEIGHT,
    padding: 24,
    borderRadius: Radius.card,
    backgroundColor: "#1A1625",
  },
  brand: { fontFamily: body, fontSize: 11, letterSpacing: 1, textTransform: "uppercase", color: primaryLight },
  title: { fontFamily: brandBold, fontSize: 26, fontWeight: "700", color: "#F5F0FF" },
  verse: { fontFamily: body, fontSize: 14, lineHeight: 20, color: "#B8AEC9" },
  stats: { flexDirection: "row", paddingVertical: 16, borderRadius: 14, backgroundColor: "rgba(255,255,255,0.06)" },
  stat: { flex: 1, alignItems: "center", gap: 4 },
  divided: { borderLeftWidth: StyleSheet.hairlineWidth, borderLeftColor: "rgba(255,255,255,0.2)" },
  value: { fontFamily: body, fontSize: 28, fontWeight: "700", color: "#FFFFFF" },
  label: { fontFamily: body, fontSize: 12, color: "#8A8199" },
  nights: { flexDirection: "row", justifyContent: "space-between" },
  night: {
    width: 34,
    height: 34,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1.5,
    borderRadius: 17,
  },
  noNight: { borderStyle: "dashed", borderColor: "rgba(255,255,255,0.2)" },
  score: { fontFamily: body, fontSize: 12, fontWeight: "600" },
  keywords: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  keyword: {
    fontFamily: body,
    fontSize: 12,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: Radius.pill,
    overflow: "hidden",
    color: primaryLight,
    backgroundColor: "rgba(108,123,255,0.25)",
  },
  footer: { fontFamily: body, fontSize: 12, textAlign: "center", color: "#8A8199" },
});
