/*
 * Draws three groups of picture tiles for the home page: recommendations, tools and games. Each
 * section gets a plain list from actionTiles, built from its own props, and hands it to one shared
 * grid, which settles the widths and passes each tile's open function on as the press handler. The
 * lists are built anew at every render, so a changed prop shows at once. The only state kept here
 * is whether the games are unfolded.
 */
import garden from "@assets/garden/garden-moonlight-scene.webp";
import { LinearGradient } from "expo-linear-gradient";
import { useState } from "react";
import { Image, StyleSheet, View } from "react-native";
import {
  AppText,
  Colors,
  h5Styles,
  PictureTile,
  Pressable,
  SectionHeader,
  Spacing,
  Typography,
  useStackedLayout,
} from "@/ui";
import { ChevronDown, ChevronUp } from "@/ui/lineIcons";
import { HomeSceneArtwork } from "../art/HomeSceneArtwork";
import { type ActionTile, games, recommendations, tools } from "./actionTiles";

/**
 * Read at length - 1: four recommendations give COUNTS[3], "四". An empty list or a fifth tile
 * falls outside the array, so this has to grow together with the list.
 */
const COUNTS = ["一", "两", "三", "四"];
/**
 * Has to match the length of the full list in games, or the folded banner picks the wrong kind of
 * text.
 */
const ALL_GAMES = 6;

/** The tiles in pairs; one that is left over takes the whole line. */
function ActionGrid({ tiles }: { tiles: ActionTile[] }) {
  const isStacked = useStackedLayout();
  // Five tiles leave a remainder of 1, so the fifth is the single one; four leave 0 and nothing is
  // singled out.
  const single = tiles.length % 2 ? tiles.at(-1) : undefined;
  return (
    <View style={styles.grid}>
      {tiles.map((tile) => {
        const { title, subtitle, badge, scene, open } = tile;
        // Compares by identity, which works because single comes out of this same array. When it
        // is undefined no tile equals it.
        const isWide = isStacked || tile === single;
        // The title is the key, so titles must differ within one grid. It also stays the same
        // while badge and subtitle change, and the tile is updated in place.
        return (
          <PictureTile
            key={title}
            {...{ title, subtitle, badge, isWide }}
            spoken={badge}
            picture={<HomeSceneArtwork scene={scene} />}
            onPress={open}
            style={isWide ? styles.wide : styles.tile}
          />
        );
      })}
    </View>
  );
}

export function HomeRecommendationsSection({ isCheckedIn, hour }: { isCheckedIn: boolean; hour: number }) {
  const tiles = recommendations(isCheckedIn, hour);
  return (
    <View>
      <SectionHeader title="今夜推荐" subtitle={`今晚可以直接开始的${COUNTS[tiles.length - 1]}件事`} />
      <ActionGrid tiles={tiles} />
    </View>
  );
}

export function HomeToolsSection(props: { isDeviceConnected: boolean; isMonitoring: boolean }) {
  return (
    <View>
      <SectionHeader title="常用工具" subtitle="需要时再打开，不打断首页主线" />
      <ActionGrid tiles={tools(props.isDeviceConnected, props.isMonitoring)} />
    </View>
  );
}

/** The games, folded until somebody wants to play; not there before there is something to play. */
export function HomeFunSection({ ritualLabel }: { ritualLabel: string }) {
  const [isOpen, setOpen] = useState(false);
  const tiles = games(ritualLabel);
  // Six games make 6 < 6 false and give the fixed phrase; a list of two would show both titles
  // joined by "、".
  const whatThereIs =
    tiles.length < ALL_GAMES ? tiles.map(({ title }) => title).join("、") : "入夜仪式、深睡花园与梦境";
  const Arrow = isOpen ? ChevronUp : ChevronDown;
  // Stays below useState: hooks must run in the same order at every render, even when nothing is
  // drawn.
  if (!tiles.length) return null;
  // The shade adds two hex digits of alpha to the card colour, which therefore has to be written
  // as #RRGGBB. 66 is 102 of 255, or 0.4, so the picture emerges from the card colour at the left
  // and is bare from 75% on.
  return (
    <View style={styles.fun}>
      <Pressable
        role="button"
        aria-label={`${isOpen ? "收起" : "展开"}Velmo的趣味玩法`}
        aria-expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
        style={({ pressed }) => [styles.banner, pressed && styles.pressed]}
      >
        <View style={styles.scene}>
          <View style={styles.garden}>
            <Image source={garden} resizeMode="stretch" resizeMethod="resize" style={styles.gardenPicture} />
          </View>
          <LinearGradient
            colors={[Colors.bg.card, `${Colors.bg.card}66`, `${Colors.bg.card}00`]}
            locations={[0, 0.4, 0.75]}
            start={{ x: 0, y: 0 }}
            end={{ x: 1, y: 0 }}
            style={styles.shade}
          />
        </View>
        <View style={styles.bannerTexts}>
          <AppText style={styles.bannerTitle}>Velmo的趣味玩法</AppText>
          <AppText style={styles.bannerSubtitle}>{isOpen ? "选择一个轻量玩法" : whatThereIs}</AppText>
        </View>
        <View style={styles.arrow}>
          <Arrow size={18} color={Colors.text.primary} />
        </View>
      </Pressable>
      {isOpen ? <ActionGrid tiles={tiles} /> : null}
    </View>
  );
}

const { body } = Typography.fontFamily;
/**
 * Two tiles of 45% share a line and grow to fill it, while a basis of 100% forces a line of its
 * own. The garden picture is 230 wide and so about 508 high; top -200 moves a lower strip into the
 * banner, whose hidden overflow cuts off the rest. The shade has the same width of 230 and must
 * follow if that changes.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.md },
  tile: { flexBasis: "45%", flexGrow: 1, minHeight: 164 },
  wide: { flexBasis: "100%", flexGrow: 1, minHeight: 96 },
  pressed: { opacity: 0.8 },
  fun: { gap: 10 },
  banner: {
    minHeight: 118,
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    padding: Spacing.lg,
    borderRadius: 22,
    overflow: "hidden",
    backgroundColor: Colors.bg.card,
  },
  scene: { ...StyleSheet.absoluteFill, pointerEvents: "none" },
  /** The part of the picture that shows the garden, beside the texts. */
  garden: { position: "absolute", right: 0, top: -200, width: 230, aspectRatio: 1216 / 2688 },
  gardenPicture: { width: "100%", height: "100%" },
  shade: { position: "absolute", top: 0, right: 0, bottom: 0, width: 230 },
  bannerTexts: { flex: 1, gap: 2 },
  bannerTitle: h5Styles.cardTitle,
  bannerSubtitle: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.secondary },
  arrow: {
    width: 34,
    height: 34,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 17,
    backgroundColor: "rgba(11,14,26,0.5)",
  },
});
