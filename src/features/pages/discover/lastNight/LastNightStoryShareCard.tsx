/*
 * Draws one night as a card of fixed size that is meant to be captured as an image. All it shows
 * comes in through its props, already worded and rounded, and the ref leads the caller to the
 * outer view. Figures that weren't measured are dropped together with their labels, and the row of
 * figures disappears when none is left. Colours and text sizes are written out here, so the
 * picture doesn't change along with the app's own styles.
 */
import type { ComponentRef, Ref } from "react";
import { StyleSheet, View } from "react-native";
import { PictureText, Typography } from "@/ui";
import { DrawnEmoji } from "@/ui/DrawnEmoji";

/**
 * Width and height are fixed at 3 to 4, and the card spreads its parts over the height with
 * space-between. Longer texts use up that room, as the card doesn't grow.
 */
const LAST_NIGHT_SHARE_WIDTH = 360;
const LAST_NIGHT_SHARE_HEIGHT = 480;

export interface LastNightStory {
  /** 昨夜故事, or that of an older night. */
  title: string;
  weatherEmoji: string;
  headline: string;
  /**
   * Cut after three lines, so that a long one can't push the rest out of the card.
   */
  subline: string;
  /** Score, duration and deep sleep only where they were measured. */
  score?: number;
  /**
   * Already formatted, such as 7h30m.
   */
  duration?: string;
  /**
   * A whole percentage, not a ratio: 23 is drawn as 23%.
   */
  deepPct?: number;
  sleepType: string;
  nickname: string;
  date: string;
}

/** A picture for others, and so of one size whatever letters the user reads. */
export function LastNightStoryShareCard(props: LastNightStory & { ref: Ref<ComponentRef<typeof View>> }) {
  // The ref comes as an ordinary prop and is taken out here, to be set on the outermost view, so
  // that the capture covers the whole card.
  const { ref, title, weatherEmoji, headline, subline, score, duration, deepPct, sleepType, nickname, date } = props;
  // Only undefined is dropped, so a score of 0 would still be drawn. With a duration and a deep
  // sleep of 23 but no score, two columns are left, and the dividing line stands before the second
  // alone, since it goes by the index after filtering.
  const metrics = [
    { label: "评分", value: score },
    { label: "时长", value: duration },
    { label: "深睡", value: deepPct === undefined ? undefined : `${deepPct}%` },
  ].filter(({ value }) => value !== undefined);
  // An empty nickname would leave a dangling 与, so the line then names the archive instead.
  const author = nickname ? `${nickname} 与Velmo` : "来自Velmo睡眠档案";
  // `collapsable={false}` keeps Android from flattening this view away, which would leave nothing
  // for the ref to capture.
  return (
    <View ref={ref} collapsable={false} style={styles.card}>
      <PictureText style={styles.brand}>{`Velmo · ${title}`}</PictureText>
      <View style={styles.head}>
        <DrawnEmoji emoji={weatherEmoji} size={36} />
        <View style={styles.words}>
          <PictureText style={styles.headline}>{headline}</PictureText>
          <PictureText numberOfLines={3} style={styles.subline}>
            {subline}
          </PictureText>
        </View>
      </View>
      {metrics.length ? (
        <View style={styles.metrics}>
          {metrics.map(({ label, value }, index) => (
            <View key={label} style={[styles.metric, index > 0 && styles.divided]}>
              <PictureText style={styles.value}>{value}</PictureText>
              <PictureText style={styles.small}>{label}</PictureText>
            </View>
          ))}
        </View>
      ) : null}
      <View style={styles.quote}>
        <PictureText style={styles.quoted}>每一夜都是连载的一章，Velmo帮你把数据写成故事。</PictureText>
      </View>
      <PictureText style={[styles.small, styles.centred]}>
        {[sleepType, date, author].filter(Boolean).join(" · ")}
      </PictureText>
    </View>
  );
}

const { brandBold, body } = Typography.fontFamily;
const styles = StyleSheet.create({
  card: {
    justifyContent: "space-between",
    width: LAST_NIGHT_SHARE_WIDTH,
    height: LAST_NIGHT_SHARE_HEIGHT,
    padding: 24,
    borderRadius: 20,
    backgroundColor: "#1A1625",
  },
  brand: { fontFamily: body, fontSize: 11, letterSpacing: 1, color: "#8B9DFF" },
  head: { flexDirection: "row", gap: 14 },
  words: { flex: 1, gap: 6 },
  headline: { fontFamily: brandBold, fontSize: 24, fontWeight: "700", color: "#F5F0FF" },
  subline: { fontFamily: body, fontSize: 14, lineHeight: 20, color: "#B8AEC9" },
  metrics: { flexDirection: "row", paddingVertical: 16, borderRadius: 14, backgroundColor: "rgba(255,255,255,0.06)" },
  metric: { flex: 1, alignItems: "center", gap: 4 },
  divided: { borderLeftWidth: StyleSheet.hairlineWidth, borderLeftColor: "rgba(255,255,255,0.2)" },
  value: { fontFamily: body, fontSize: 26, fontWeight: "700", color: "#FFFFFF" },
  small: { fontFamily: body, fontSize: 11, color: "#8A8199" },
  quote: { padding: 14, borderRadius: 14, backgroundColor: "rgba(108,123,255,0.12)" },
  quoted: { fontFamily: body, fontSize: 13, lineHeight: 20, textAlign: "center", color: "#C9C2DA" },
  centred: { textAlign: "center" },
});
