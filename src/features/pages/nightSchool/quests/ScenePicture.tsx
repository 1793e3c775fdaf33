/*
 * Draws the banner of a quest: the evening's picture, a gradient that darkens its lower part, and
 * the place and title over that. Its height is a share of the reading window's height; the flag
 * that picks the smaller share also shifts the picture up by 38. SCENE_PICTURES is indexed
 * directly by episode, so the order of that array and the numbering from 0 have to agree. Episode
 * 0 is falsy and therefore reads 序 in the caption instead of a number.
 */
import { LinearGradient } from "expo-linear-gradient";
import { Image, StyleSheet, View } from "react-native";
import { CHAPTER7_BRAND } from "@/features/play/garden/rules/constants";
import { AppText, Colors, Radius, Spacing, Typography, useReadingWindow } from "@/ui";
import { useCramped } from "../useCramped";
import { SCENE_PICTURES } from "./scenes";
import type { DreamQuest } from "./types";

/**
 * Shares of the window's height: of 800 the picture takes 336, or 208 where it is cramped.
 */
const [SHARE, SMALL_SHARE] = [0.42, 0.26];

interface Props {
  quest: DreamQuest;
  /** The lamp is out. */
  isDark: boolean;
}

/** Where the evening takes place: the upper half of the page, and less of it where the words are large. */
export function ScenePicture({ quest: { episode, scene, title }, isDark }: Props) {
  const { height } = useReadingWindow();
  const isCramped = useCramped();
  const share = isCramped ? SMALL_SHARE : SHARE;
  return (
    <View style={[styles.picture, { height: height * share }]}>
      <Image
        source={SCENE_PICTURES[episode]}
        resizeMode="cover"
        aria-hidden
        style={[styles.image, isCramped && styles.raised, isDark && styles.dark]}
      />
      <LinearGradient
        colors={["rgba(11,14,26,0)", "rgba(11,14,26,0.86)", Colors.bg.deep]}
        locations={[0, 0.5, 0.68]}
        style={styles.shade}
      />
      <View style={styles.words}>
        <AppText style={styles.scene}>{`${CHAPTER7_BRAND} · 第 ${episode || "序"} 夜 · ${scene}`}</AppText>
        <AppText role="heading" style={styles.title}>
          {title}
        </AppText>
      </View>
    </View>
  );
}

/**
 * The image and the shade are positioned absolutely and take no room, so flex-end moves just the
 * words to the foot.
 */
const styles = StyleSheet.create({
  picture: { justifyContent: "flex-end", borderRadius: Radius.card, overflow: "hidden" },
  image: { ...StyleSheet.absoluteFill, width: "100%", height: "100%" },
  /** Brings what matters in the picture above the title. */
  raised: { top: -38 },
  dark: { opacity: 0.35 },
  shade: { position: "absolute", right: 0, bottom: 0, left: 0, height: "70%" },
  words: { padding: Spacing.lg },
  scene: { ...Typography.styles.caption, color: Colors.text.secondary },
  title: { ...Typography.styles.screenTitle, fontFamily: Typography.fontFamily.brandBold, color: Colors.text.primary },
});
