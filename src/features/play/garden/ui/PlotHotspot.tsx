/*
 * Draws one plot as a touch field with its shadow, plant and effects, and finds out which plot a
 * press was meant for. Position and touch both rest on the fractions in GARDEN_PLOT_LAYOUT, scaled
 * by the garden's size. The look decides what is drawn, while earned alone sets off the bounce and
 * the gain label and hides the sparkle. A press notes the touched plot when it begins and reports
 * it when it ends.
 */
import { useEffect, useRef, useState } from "react";
import { Animated, Easing, StyleSheet, View } from "react-native";
import { Pressable, useScreenShown } from "@/ui";
import { IconSpark } from "@/ui/icons/IconSpark";
import { MoonPlantSprite } from "../art/MoonPlantSprite";
import { PLANT_STAGE_LABEL, type PlantVisualStage } from "../rules/nourish";
import { GARDEN_PLOT_LAYOUT, plotField, touchedPlot } from "../rules/places";
import type { PlotLook } from "../rules/plotLooks";
import { GainLabel } from "./GainLabel";

/** The side of what is drawn around the plot's point. */
const BOX = 96;
const SPRITE = 52;
/** How far it is from the box's lower edge to the plant's foot. */
const GROUND = 34;
const SHADOW_HEIGHT = 8;
const SHADOW_SHARE = 0.58;
/**
 * Multiplied by SHADOW_SHARE before drawing: "ready" gives 44 × 0.58 = 25.52 points, and "empty"
 * gives 0, for which no shadow is drawn.
 */
const SHADOWS: Readonly<Record<PlantVisualStage, number>> = {
  ...{ empty: 0, seed: 10, sprout: 18, half: 34 },
  ...{ ready: 44, harvested: 38, wither: 38 },
};

/** Dew that can be taken. */
function Sparkle() {
  const [light] = useState(() => new Animated.Value(0));
  /** How long a sparkle rests: no two blink together. */
  const [rest] = useState(() => 4000 + Math.round(Math.random() * 1800));
  const isShown = useScreenShown();
  useEffect(() => {
    // A covered garden runs no loop. When it is shown again the effect starts a fresh one,
    // beginning with the rest.
    if (!isShown) return;
    const fade = (toValue: number, duration: number) =>
      Animated.timing(light, { toValue, duration, useNativeDriver: true });
    // With a rest of 4000 to 5800 ms and 600 ms of light, a plant blinks once in 4.6 to 6.4
    // seconds.
    const blink = Animated.loop(Animated.sequence([Animated.delay(rest), fade(1, 180), fade(0, 420)]));
    blink.start();
    return () => blink.stop();
  }, [light, rest, isShown]);
  return (
    <Animated.View style={[styles.sparkle, { opacity: light }]}>
      <IconSpark size={13} color="#FFF3C8" />
    </Animated.View>
  );
}

/** Gives way under the hand that takes its dew, and stands up again. */
function usePluck(isPlucked: boolean): Animated.Value {
  const [scale] = useState(() => new Animated.Value(1));
  useEffect(() => {
    // The bounce starts only when a harvest begins: down to 0.94, a spring to 1.04, then back to
    // 1.
    if (!isPlucked) return;
    const to = (toValue: number, duration: number) =>
      Animated.timing(scale, { toValue, duration, easing: Easing.out(Easing.ease), useNativeDriver: true });
    const spring = Animated.spring(scale, { toValue: 1.04, friction: 4, tension: 130, useNativeDriver: true });
    const bounce = Animated.sequence([to(0.94, 90), spring, to(1, 170)]);
    bounce.start();
    return () => bounce.stop();
  }, [scale, isPlucked]);
  return scale;
}

interface Props {
  look: PlotLook;
  width: number;
  height: number;
  isSelected?: boolean;
  /** What is being harvested here. */
  earned?: number | undefined;
  /**
   * Gets the plot that was touched, which may be a neighbour of the one drawn here.
   */
  onPress: (plotIndex: number) => void;
}

export function PlotHotspot({ look, width, height, isSelected = false, earned, onPress }: Props) {
  const { index, plant, stage, isInfested, refusal } = look;
  // A ref, because the value is written and read within one press and changes nothing on screen.
  const touched = useRef(index);
  // Tested against undefined, so a gain of 0 would still count as plucked.
  const isPlucked = earned !== undefined;
  const scale = usePluck(isPlucked);
  const { x = 0, y = 0 } = GARDEN_PLOT_LAYOUT[index] ?? {};
  const side = plotField(width, height);
  // Centres the field on the plot's point: at width 400, x 0.5 and a side of 120, left is 140.
  const [left, top] = [x * width - side / 2, y * height - side / 2];
  // Ripeness comes from the missing refusal, not from the stage, so a "half" plant can glow as
  // well.
  const isRipe = plant !== undefined && refusal === undefined;
  const shadow = SHADOWS[stage] * SHADOW_SHARE;
  const standing = plant ? `${plant.seedLabel} ${PLANT_STAGE_LABEL[stage]}` : `空坑 ${index + 1}`;
  return (
    <View
      role="group"
      aria-label={`第 ${index + 1} 坑`}
      style={[styles.field, { left, top, width: side, height: side }]}
    >
      <Pressable
        role="button"
        aria-label={isInfested ? "压力漏进园里了" : standing}
        onPressIn={({ nativeEvent: { locationX, locationY } }) => {
          // A press by a key or a screen reader has no place.
          const hasPlace = Number.isFinite(locationX) && Number.isFinite(locationY);
          // The touch is relative to the field, so its corner is added to get a place in the
          // garden: 30 in a field at 140 is 170.
          touched.current = hasPlace ? touchedPlot(left + locationX, top + locationY, width, height) : index;
        }}
        onPress={() => {
          onPress(touched.current);
          // Set back so that a later press which comes without onPressIn means this plot and not
          // the last neighbour touched.
          touched.current = index;
        }}
        style={[styles.area, isSelected && styles.selected]}
      >
        <View style={[styles.box, { left: (side - BOX) / 2, top: (side - BOX) / 2 }]}>
          {shadow ? <View style={[styles.shadow, { width: shadow }, isRipe && styles.glow]} /> : null}
          <Animated.View
            style={[
              styles.plant,
              stage === "seed" ? styles.seed : styles.standing,
              isInfested && styles.weighedOn,
              { transform: [{ scale }] },
            ]}
          >
            <MoonPlantSprite stage={stage} size={SPRITE} seedId={plant?.seedId} />
          </Animated.View>
          {isRipe && !isPlucked ? <Sparkle /> : null}
          {isPlucked ? <GainLabel earned={earned} way="plot" /> : null}
        </View>
      </Pressable>
    </View>
  );
}

/**
 * Within the box of 96, a seed is centred from 22 to 74, while other stages reach from 10 to 62
 * and stand on their foot. The shadow lies from 50 to 58, just behind that foot. Changing BOX,
 * SPRITE or GROUND shifts these against each other.
 */
const styles = StyleSheet.create({
  field: { position: "absolute", zIndex: 3, pointerEvents: "box-none" },
  area: { flex: 1 },
  selected: { transform: [{ scale: 1.025 }] },
  /** The box takes no touches: their place is then the field's own. */
  box: { position: "absolute", width: BOX, height: BOX, alignItems: "center", pointerEvents: "none" },
  shadow: {
    position: "absolute",
    // Where the painted bed is deepest, and the plants have their feet.
    top: BOX / 2 + 2,
    height: SHADOW_HEIGHT,
    borderRadius: SHADOW_HEIGHT,
    backgroundColor: "rgba(5,7,20,0.16)",
    boxShadow: "0 0 6px 2px rgba(5,7,20,0.2)",
  },
  glow: { boxShadow: "0 -12px 24px 9px rgba(255,226,150,0.3)" },
  plant: { position: "absolute" },
  seed: { top: (BOX - SPRITE) / 2 },
  standing: { bottom: GROUND },
  weighedOn: { opacity: 0.86 },
  sparkle: { position: "absolute", top: 14, right: 24 },
});
