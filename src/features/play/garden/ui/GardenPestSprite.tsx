/*
 * Draws a pest in two forms: one that moves by itself and waits for a tap, and one that is being
 * cut. The idle form runs three swings of unequal length over the uncut art. The other collects
 * strokes from the pad as scars until GARDEN_PEST_SLASH_HITS is reached; then the pad goes
 * inactive, the art shatters, and onComplete follows. Scars live in component state only, so they
 * are gone once it unmounts.
 */
import { useEffect, useState } from "react";
import { Animated, Easing, StyleSheet, View } from "react-native";
import { getPressureMonster } from "@/features/play/pressure/monsters";
import { PressureSlashStage } from "@/features/play/pressure/stage/PressureSlashStage";
import { SlashPad } from "@/features/play/pressure/stage/SlashPad";
import { type Point, resampleTrail, type SlashScar } from "@/features/play/pressure/stage/trail";
import { Pressable } from "@/ui";
import { GARDEN_PEST_SLASH_HITS, GARDEN_PEST_TAP_HINT } from "../rules/constants";
import { useSwing } from "./motion";

/**
 * A small pest still gets a touch area of this side.
 */
const SMALLEST_TOUCH = 44;
const NOTHING = { cutCount: 0, scars: [], activeTrail: null, shattered: false };

interface IdleProps {
  monsterId: string;
  /** Staggers the motion: no two move alike. */
  phaseKey: number;
  size: number;
  isDimmed: boolean;
  onPress: () => void;
}

/** Bobs, sways and breathes on its place. */
export function IdlePest({ monsterId, phaseKey, size, isDimmed, onPress }: IdleProps) {
  const { name, art } = getPressureMonster(monsterId);
  // With phaseKey 2 the lag is 0.74, so bob gets 1262.8, sway 2380 and breath 1533.2. The three
  // drift apart within one pest as well as between pests.
  const lag = 0.37 * phaseKey;
  const bob = useSwing(1100 + lag * 220);
  const sway = useSwing(2200 + 90 * phaseKey);
  const breath = useSwing(1400 + lag * 180, Easing.quad);
  // The remainder keeps the lift at 1.4, 1.75 or 2.1, however high the slot.
  const lift = 1.4 + (phaseKey % 3) * 0.35;
  // The cast is there because interpolate is typed for numbers or for strings, and this helper
  // serves both: points for the bob, degrees for the sway.
  const move = (swing: Animated.Value, from: number | string, to: number | string) =>
    swing.interpolate({ inputRange: [0, 1], outputRange: [from, to] as number[] });
  const transform = [
    { translateY: move(bob, 0, -lift) },
    { rotate: move(sway, "-2deg", "2deg") },
    { scale: move(breath, 0.98, 1.02) },
  ];
  return (
    <Pressable
      role="button"
      aria-label={`${name}，${GARDEN_PEST_TAP_HINT}`}
      onPress={onPress}
      style={[styles.idle, isDimmed && styles.dimmed]}
    >
      <View style={styles.shadow} />
      <Animated.View style={{ transform }}>
        <PressureSlashStage {...NOTHING} art={art} size={size} />
      </Animated.View>
    </Pressable>
  );
}

const RULES = { keeps: 36, shortest: 28, slowest: 0.28 };
const SCAR_POINTS = 12;
const FLASH_MS = 160;
const MARGIN = 14;

interface SlashProps {
  monsterId: string;
  size: number;
  /** The pest's pieces have flown off. */
  onComplete: () => void;
}

/** The pest under the blade, grown large: one that is picked anew has no cuts. */
export function SlashedPest({ monsterId, size, onComplete }: SlashProps) {
  const { name, art } = getPressureMonster(monsterId);
  const [scars, setScars] = useState<readonly SlashScar[]>([]);
  const [flashScarId, setFlash] = useState<string | null>(null);
  // Starts at half size and springs to full, which makes the change from the idle form look like
  // growth.
  const [growth] = useState(() => new Animated.Value(0.5));
  // Derived from the scars, not stored, so the count and the shattering can't disagree.
  const isShattered = scars.length >= GARDEN_PEST_SLASH_HITS;
  useEffect(() => {
    const growing = Animated.spring(growth, { toValue: 1, friction: 7, tension: 140, useNativeDriver: true });
    growing.start();
    return () => growing.stop();
  }, [growth]);
  useEffect(() => {
    if (!flashScarId) return;
    // The third argument is what setFlash is called with. A new cut within 160 ms clears the old
    // timer and gets its own full flash.
    const end = setTimeout(setFlash, FLASH_MS, null);
    return () => clearTimeout(end);
  }, [flashScarId]);

  // Scars are only added, so numbering by count keeps the ids apart: gscar_1, gscar_2 and so on.
  // The trail is resampled to 12 points before it is kept.
  function cut(trail: readonly Point[]) {
    const id = `gscar_${scars.length + 1}`;
    setScars([...scars, { id, points: resampleTrail(trail, SCAR_POINTS) }]);
    setFlash(id);
  }

  return (
    <Animated.View style={{ transform: [{ scale: growth }] }}>
      <SlashPad
        label={`${name}，划一刀`}
        size={size + 8}
        margin={MARGIN}
        rules={RULES}
        isActive={!isShattered}
        onSlash={cut}
        art={art}
        cutCount={scars.length}
        scars={scars}
        flashScarId={flashScarId}
        shattered={isShattered}
        shatterDirection="up"
        onShatterDone={onComplete}
      />
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  idle: {
    minWidth: SMALLEST_TOUCH,
    minHeight: SMALLEST_TOUCH,
    alignItems: "center",
    justifyContent: "flex-end",
    opacity: 0.88,
  },
  dimmed: { opacity: 0.38 },
  shadow: {
    position: "absolute",
    bottom: 0,
    width: 18,
    height: 5,
    borderRadius: 5,
    backgroundColor: "rgba(5,7,20,0.5)",
  },
});
