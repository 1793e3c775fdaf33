/*
 * Draws a dream as a card of fixed size that can be captured as a picture. Below the heading come
 * the mood, an excerpt and the illustrations, or a line in their place when there are none. The
 * caller reaches the outer view through the ref.
 */
import { LinearGradient } from "expo-linear-gradient";
import type { ComponentRef, Ref } from "react";
import { StyleSheet, View } from "react-native";
import { cutText } from "@/core/cutText";
import { Colors, PictureText, Radius, Typography } from "@/ui";
import { DreamPanelImage } from "../DreamPanelImage";
import { Stamp } from "../envelope/EnvelopeArt";
import type { Picture } from "./pictures";

export const DREAM_SHARE_WIDTH = 360;
/**
 * The parts are spread over this height with the spare room between them, and what doesn't fit is
 * clipped at the edge. The stamp is positioned absolutely and takes no part in that.
 */
const DREAM_SHARE_HEIGHT = 560;
/**
 * A text of exactly 200 stays whole, while one of 201 is cut and ends with an ellipsis. The limit
 * of four lines applies as well, so less may be seen.
 */
const EXCERPT = 200;
const CELLS = 3;
/**
 * Three cells of 100 and two gaps of 6 make 312, which is just the card's 360 less a padding of 24
 * on either side. Change one of these numbers only together with the others.
 */
const CELL_WIDTH = 100;

interface Props {
  text: string;
  /**
   * An empty string leaves out the whole line, label included.
   */
  mood: string;
  /**
   * Those after the third are left out. The uri is the React key, so it must not occur twice among
   * those shown. Captions are numbered from 1, and a picture without one shows its number alone.
   */
  pictures: readonly Picture[];
  ref?: Ref<ComponentRef<typeof View>>;
}

/** A picture for others, and so of one size whatever letters the user reads. */
export function DreamIllustrationShareCard({ text, mood, pictures, ref }: Props) {
  // On Android, a view that only does layout may be dropped from the native tree;
  // collapsable={false} keeps this one there, so the ref has a native view behind it.
  return (
    <View ref={ref} collapsable={false} style={styles.card}>
      <LinearGradient
        colors={["rgba(96,104,190,0.42)", "rgba(96,104,190,0)"]}
        start={{ x: 0, y: 0 }}
        end={{ x: 0.8, y: 0.7 }}
        style={StyleSheet.absoluteFill}
      />
      <View style={styles.stamp}>
        <Stamp size={58} />
      </View>
      <PictureText style={styles.brand}>Velmo · 记梦插画</PictureText>
      <PictureText style={styles.title}>梦境分镜</PictureText>
      {mood ? <PictureText style={styles.mood}>{`醒来时感觉：${mood}`}</PictureText> : null}
      <PictureText numberOfLines={4} style={styles.excerpt}>
        {text.length > EXCERPT ? `${cutText(text, EXCERPT)}…` : text}
      </PictureText>
      {pictures.length ? (
        <View style={styles.cells}>
          {pictures.slice(0, CELLS).map(({ uri, caption }, index) => (
            <View key={uri} style={styles.cell}>
              <DreamPanelImage uri={uri} width={CELL_WIDTH} height={76} isBright />
              <PictureText numberOfLines={1} style={styles.caption}>
                {caption ? `${index + 1}. ${caption}` : index + 1}
              </PictureText>
            </View>
          ))}
        </View>
      ) : (
        <View style={styles.empty}>
          <PictureText style={styles.mood}>梦境画面已记入日记</PictureText>
        </View>
      )}
      <PictureText style={styles.footer}>写下梦，Velmo帮你留住画面</PictureText>
    </View>
  );
}

const { brandBold, body } = Typography.fontFamily;
const styles = StyleSheet.create({
  card: {
    justifyContent: "space-between",
    width: DREAM_SHARE_WIDTH,
    height: DREAM_SHARE_HEIGHT,
    padding: 24,
    borderRadius: Radius.card,
    overflow: "hidden",
    backgroundColor: "#1A1625",
  },
  brand: {
    fontFamily: body,
    fontSize: 11,
    letterSpacing: 1,
    textTransform: "uppercase",
    color: Colors.brand.primaryLight,
  },
  stamp: { position: "absolute", top: 24, right: 24, transform: [{ rotate: "4deg" }] },
  title: { fontFamily: brandBold, fontSize: 34, lineHeight: 42, fontWeight: "700", color: "#F5F0FF" },
  mood: { fontFamily: body, fontSize: 14, color: "#B8AEC9" },
  excerpt: { fontFamily: body, fontSize: 18, lineHeight: 30, color: "#F5F0FF" },
  cells: { flexDirection: "row", gap: 6 },
  cell: { width: CELL_WIDTH, gap: 6 },
  caption: { fontFamily: body, fontSize: 11, color: "#8A8199" },
  empty: {
    height: 96,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 14,
    backgroundColor: "rgba(255,255,255,0.06)",
  },
  footer: { fontFamily: body, fontSize: 12, textAlign: "center", color: "#8A8199" },
});
