import { Image, StyleSheet, View } from "react-native";
import { plotPlantArt } from "./plantArt";

interface Props {
  /** How the plant looks; what has no picture leaves its place empty. */
  stage: string;
  size?: number;
  seedId?: string;
}

/** By stage: the picture's share of the box, and how far it is lifted. */
const LOOKS: Readonly<Record<string, readonly [share: number, lift: number]>> = {
  seed: [0.24, 0],
  sprout: [0.52, 12],
  half: [0.65, 0],
  ready: [0.84, 0],
  harvested: [0.78, 0],
  wither: [0.68, 2],
};

/** One plant on its plot. */
export function MoonPlantSprite({ stage, size = 88, seedId }: Props) {
  const art = plotPlantArt(stage, seedId);
  const [share, lift] = LOOKS[stage] ?? [0, 0];
  if (!art) return <View style={{ width: size, height: size * 0.55 }} />;
  const isSeed = stage === "seed";
  const side = Math.max(isSeed ? 12 : 14, Math.round(size * share));
  return (
    <View style={[styles.box, { width: size, height: size }, isSeed && styles.middle]}>
      <Image
        {...art}
        resizeMode="contain"
        resizeMethod="resize"
        style={{ width: side, height: side, transform: [{ translateY: -lift }] }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  box: { alignItems: "center", justifyContent: "flex-end" },
  middle: { justifyContent: "center" },
});
