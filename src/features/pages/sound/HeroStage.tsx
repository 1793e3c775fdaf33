/*
 * Draws the large picture button with its play state, title and a pill for each layer it is given.
 * One stage value from the parent picks the glyph, the spoken label and the extra words. Motion
 * needs both the stage "sounding" and a shown screen: two swings then move the artwork and the
 * glow, and the rings are mounted just for that time, so their loops end when they leave.
 */
import { LinearGradient } from "expo-linear-gradient";
import { useEffect, useState } from "react";
import { ActivityIndicator, Animated, Easing, type ImageSourcePropType, StyleSheet, View } from "react-native";
import type { SoundSlotState } from "@/features/sound/sound";
import { getSceneIcon } from "@/features/sound/sound/sceneIcons";
import { getSoundScene } from "@/features/sound/sound/soundScenes";
import { AppText, Borders, Colors, Pressable, Typography, useScreenShown } from "@/ui";
import { Pause, Play } from "@/ui/lineIcons";

/**
 * Exactly one holds at a time. Only "silent" offers to play; the other three are spoken as a pause
 * button, and "loading" shows a spinner in place of the glyph.
 */
export type Stage = "silent" | "loading" | "waiting" | "sounding";

/**
 * Partial on purpose: "silent" and "sounding" look up undefined, which leaves the words out of the
 * title line.
 */
const WORDS: Partial<Record<Stage, string>> = { loading: "正在加载声音…", waiting: "说完就开始播放" };
/**
 * Keyed by a layer's silence value. A falsy silence needs no remark, and the pill then shows the
 * bare name.
 */
const SILENCE = { loading: "加载中", missing: "未加载" };
const RINGS = [0, 1, 2];

/** Swings between 0 and 1 while it is wanted, then comes to rest at 0. */
function useSwing(isMoving: boolean, halfMs: number, restMs: number): Animated.Value {
  // The lazy state keeps one Animated.Value for the life of the component, so a render neither
  // replaces it nor restarts the motion.
  const [value] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const to = (toValue: number, duration: number) =>
      Animated.timing(value, { toValue, duration, easing: Easing.inOut(Easing.ease), useNativeDriver: true });
    // A full swing takes twice halfMs, so 1800 gives 3.6 seconds. It ends at 0, where the loop's
    // reset also puts the value, so no jump is seen between passes. Once motion is unwanted, the
    // value glides from wherever it stands to 0 within restMs instead of snapping.
    const motion = isMoving ? Animated.loop(Animated.sequence([to(1, halfMs), to(0, halfMs)])) : to(0, restMs);
    motion.start();
    // React runs this before the next effect, so the old loop is halted before the return to rest
    // takes over the same value, and the other way round.
    return () => motion.stop();
  }, [value, isMoving, halfMs, restMs]);
  return value;
}

/** A ring of sound that leaves the button and fades; each begins after the one before. */
function Ring({ index }: { index: number }) {
  const [way] = useState(() => new Animated.Value(0));
  useEffect(() => {
    // The loop resets way to 0 before each pass, so a ring starts again at the button and does not
    // shrink back to it.
    const spread = Animated.loop(
      Animated.timing(way, { toValue: 1, duration: 4800, easing: Easing.out(Easing.quad), useNativeDriver: true }),
    );
    // The delays of 0, 1600 and 3200 ms split the 4800 ms pass into thirds, which keeps the three
    // rings evenly spaced.
    const timer = setTimeout(() => spread.start(), index * 1600);
    return () => {
      // Both steps are needed: a ring that unmounts during its delay has no running loop to stop,
      // and the timer would start one afterwards.
      clearTimeout(timer);
      spread.stop();
    };
  }, [way, index]);
  // At exactly 0 the ring is invisible, which hides it while it waits for its turn. It reaches
  // 0.35 almost at once and then fades, with about 0.175 left when way is 0.5.
  const opacity = way.interpolate({ inputRange: [0, 0.001, 1], outputRange: [0, 0.35, 0] });
  // The 76 wide ring grows to about 163 before it is gone.
  const scale = way.interpolate({ inputRange: [0, 1], outputRange: [1, 2.15] });
  return <Animated.View style={[styles.round, styles.ring, { opacity, transform: [{ scale }] }]} />;
}

type Layer = Pick<SoundSlotState, "sceneId" | "silence">;

function LayerPill({ sceneId, silence }: Layer) {
  const Icon = getSceneIcon(sceneId);
  // An id that the scene list does not know is shown as it is, so the pill still has a text.
  const name = getSoundScene(sceneId)?.name ?? sceneId;
  return (
    <View style={[styles.pill, silence && styles.silentPill]}>
      <Icon size={13} strokeWidth={1.7} color={Colors.brand.primaryLight} />
      <AppText style={styles.pillText}>{silence ? `${name} · ${SILENCE[silence]}` : name}</AppText>
    </View>
  );
}

interface Props {
  stage: Stage;
  artwork: ImageSourcePropType;
  title: string;
  layers: readonly Layer[];
  onPress: () => void;
}

/** The whole picture is the button: it is found in the dark. */
export function HeroStage({ stage, artwork, title, layers, onPress }: Props) {
  // The hook has to stand on the left of &&. On the right it would be skipped whenever the stage
  // is not "sounding", and the order of hooks would change between renders.
  const isMoving = useScreenShown() && stage === "sounding";
  // Slow drift for the artwork: 16 seconds each way, but under half a second to return to rest.
  const drift = useSwing(isMoving, 16_000, 480);
  const breath = useSwing(isMoving, 1800, 280);
  // Maps the one drift value to a range, so zoom and shift stay in step: at 0.5, between(1, 1.07)
  // gives 1.035 and between(0, -6) gives -3.
  const between = (from: number, to: number) => drift.interpolate({ inputRange: [0, 1], outputRange: [from, to] });
  const Glyph = stage === "silent" ? Play : Pause;
  const words = WORDS[stage];
  return (
    <Pressable
      role="button"
      aria-label={stage === "silent" ? "开始播放" : "暂停播放"}
      aria-busy={stage === "loading"}
      onPress={onPress}
      style={({ pressed }) => [styles.stage, pressed && styles.pressed]}
    >
      <Animated.Image
        source={artwork}
        aria-hidden
        resizeMode="cover"
        fadeDuration={0}
        style={[styles.art, { transform: [{ scale: between(1, 1.07) }, { translateX: between(0, -6) }] }]}
      />
      <LinearGradient colors={["rgba(11,14,26,0)", "rgba(11,14,26,0.92)"]} style={styles.shade} />
      <View style={styles.middle}>
        <Animated.View
          style={[
            styles.round,
            styles.glow,
            { opacity: breath.interpolate({ inputRange: [0, 1], outputRange: [0.4, 0.78] }) },
          ]}
        />
        {isMoving ? RINGS.map((index) => <Ring key={index} index={index} />) : null}
        <View style={[styles.round, styles.button]}>
          {stage === "loading" ? (
            <ActivityIndicator color={Colors.text.primary} />
          ) : (
            <Glyph size={28} color={Colors.text.primary} fill={Colors.text.primary} strokeWidth={1.5} />
          )}
        </View>
      </View>
      <View style={styles.foot}>
        <View style={styles.line}>
          <AppText numberOfLines={1} style={styles.title}>
            {title}
          </AppText>
          {words ? <AppText style={styles.words}>{words}</AppText> : null}
        </View>
        {layers.length ? (
          <View style={styles.pills}>
            {layers.map(({ sceneId, silence }) => (
              <LayerPill key={sceneId} sceneId={sceneId} silence={silence} />
            ))}
          </View>
        ) : null}
      </View>
    </Pressable>
  );
}

const { body, bodyMedium, brandBold } = Typography.fontFamily;
/**
 * The glow, the rings and the button share round, which is absolute and of one size, so they stack
 * on the same centre inside middle. The shade, middle and foot take no pointer events, which
 * leaves touches to the Pressable around them.
 */
const styles = StyleSheet.create({
  stage: { minHeight: 232, borderRadius: 24, overflow: "hidden", backgroundColor: Colors.bg.card, ...Borders.card },
  pressed: { opacity: 0.9 },
  art: { ...StyleSheet.absoluteFill, width: "100%", height: "100%" },
  shade: { position: "absolute", right: 0, bottom: 0, left: 0, height: "58%", pointerEvents: "none" },
  middle: { height: 148, alignItems: "center", justifyContent: "center", pointerEvents: "none" },
  round: { position: "absolute", width: 76, height: 76, borderRadius: 38 },
  glow: { transform: [{ scale: 1.35 }], backgroundColor: Colors.brand.primaryGlowStrong },
  ring: { borderWidth: 1, borderColor: Colors.brand.primaryLight },
  button: {
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1,
    borderColor: "rgba(255,255,255,0.16)",
    backgroundColor: "rgba(16,21,40,0.72)",
  },
  foot: {
    flex: 1,
    justifyContent: "flex-end",
    gap: 8,
    paddingHorizontal: 16,
    paddingBottom: 14,
    pointerEvents: "none",
  },
  line: { flexDirection: "row", flexWrap: "wrap", alignItems: "baseline", columnGap: 10 },
  title: { ...Typography.styles.navigationTitle, fontFamily: brandBold, color: Colors.text.primary },
  words: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.secondary },
  pills: { flexDirection: "row", flexWrap: "wrap", gap: 6 },
  pill: {
    flexDirection: "row",
    alignItems: "center",
    gap: 5,
    paddingHorizontal: 9,
    paddingVertical: 4,
    borderRadius: 99,
    backgroundColor: "rgba(28,34,56,0.78)",
  },
  silentPill: { backgroundColor: "rgba(28,34,56,0.5)" },
  pillText: { ...Typography.styles.caption, fontFamily: bodyMedium, color: Colors.text.secondary },
});
