/*
 * Draws the portrait at exactly the width and height it is given, so that the view behind ref can
 * be captured as an image. The weather picks the gradient from WEATHERS, a dark veil lies over it,
 * and the words stand on top in white of varying strength. It keeps no state and loads nothing:
 * the same props give the same picture.
 */
import { LinearGradient } from "expo-linear-gradient";
import type { ComponentRef, Ref } from "react";
import { StyleSheet, View } from "react-native";
import { PictureText, Radius } from "@/ui";
import type { TonightPortrait } from "../tonight/types";
import { WEATHERS } from "../tonight/weathers";

interface Props {
  portrait: TonightPortrait;
  dateLabel: string;
  width: number;
  height: number;
  /**
   * Points at the outermost view, so a capture through it holds the gradient, the veil and the
   * words together.
   */
  ref: Ref<ComponentRef<typeof View>>;
}

/** Tonight's portrait as a picture to keep: it looks the same whatever the reading preferences are. */
export function Chapter7PortraitWallpaper({ portrait, dateLabel, width, height, ref }: Props) {
  const { title, oneLiner, careHint, echo, tags, weather } = portrait;
  // collapsable={false} keeps Android from flattening the view away, which would leave nothing
  // native to capture. A screen reader meets one image, whose label joins title, one-liner, tags
  // and care hint. Tags are their own keys and so must not repeat; an empty echo leaves out its
  // row.
  return (
    <View
      ref={ref}
      collapsable={false}
      accessible
      role="img"
      aria-label={`今夜态：${[title, oneLiner, ...tags, careHint].join("，")}`}
      style={[styles.picture, { width, height }]}
    >
      <LinearGradient
        colors={WEATHERS[weather].gradient}
        start={{ x: 0.15, y: 0 }}
        end={{ x: 0.9, y: 1 }}
        style={StyleSheet.absoluteFill}
      />
      <View style={[StyleSheet.absoluteFill, styles.veil]} />
      <PictureText style={styles.date}>{`今夜态 · ${dateLabel}`}</PictureText>
      <View style={styles.middle}>
        <PictureText style={styles.title}>{title}</PictureText>
        <PictureText style={styles.oneLiner}>{oneLiner}</PictureText>
        <View style={styles.tags}>
          {tags.map((tag) => (
            <PictureText key={tag} style={styles.tag}>
              {tag}
            </PictureText>
          ))}
        </View>
        {echo ? <PictureText style={styles.echo}>{`回声 · ${echo}`}</PictureText> : null}
      </View>
      <View style={styles.bottom}>
        <PictureText style={styles.note}>睡后报告看昨晚；这张只关于今晚怎么进来。</PictureText>
        <PictureText style={styles.care}>{careHint}</PictureText>
      </View>
    </View>
  );
}

/**
 * Takes an opacity from 0 to 1: white(0.72) gives "rgba(255,255,255,0.72)".
 */
const white = (strength: number) => `rgba(255,255,255,${strength})`;

/**
 * "space-between" holds the date at the top and the notes at the bottom, whatever the height. The
 * clipped overflow is what rounds the corners of the gradient and the veil, since both fill the
 * frame absolutely.
 */
const styles = StyleSheet.create({
  picture: { justifyContent: "space-between", padding: 22, borderRadius: Radius.card, overflow: "hidden" },
  veil: { backgroundColor: "rgba(0,0,0,0.12)" },
  date: { fontSize: 12, lineHeight: 16, letterSpacing: 2, color: white(0.72) },
  middle: { gap: 10 },
  title: { fontSize: 36, lineHeight: 44, fontWeight: "700", color: white(0.95) },
  oneLiner: { maxWidth: 320, fontSize: 17, lineHeight: 25, color: white(0.88) },
  tags: { flexDirection: "row", flexWrap: "wrap", gap: 6 },
  tag: {
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderWidth: 1,
    borderColor: white(0.22),
    borderRadius: Radius.pill,
    overflow: "hidden",
    fontSize: 12,
    lineHeight: 16,
    color: white(0.85),
    backgroundColor: white(0.08),
  },
  echo: { fontSize: 13, lineHeight: 18, color: white(0.7) },
  bottom: { gap: 4 },
  note: { fontSize: 11, lineHeight: 15, color: white(0.6) },
  care: { fontSize: 12, lineHeight: 17, color: white(0.8) },
});
