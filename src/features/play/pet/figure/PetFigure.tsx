import { useEffect, useState } from "react";
import { Animated, StyleSheet, View, type ViewStyle } from "react-native";
import { localClock } from "@/core/time";
import { type PetState, petStateToExpression } from "@/features/mind/velmo/persona/expressions";
import { type PeekCorner, petConfig } from "@/features/mind/velmo/persona/petConfig";
import { EndlessMotion } from "@/platform/endlessMotion";
import { planMotion, swell } from "@/platform/endlessMotion.types";
import { Borders, Colors, ScreenShownContext, useLive, useScreenShown } from "@/ui";
import { VelmoAnimated } from "@/ui/character/VelmoAnimated";
import { HandHeart } from "@/ui/lineIcons";
import type { PetView } from "../presence/types";
import { HALF, PET } from "./places";

const { peekAnimDuration } = petConfig;
/** One breath of Velmo's, and how long she lies still after it. All that moves on her ends with it where it began. */
const BREATH_MS = 4400;
const STILL_MS = 60_000;
const breath = planMotion(BREATH_MS, (turn) => ({
  translateY: -3 * swell(turn),
  rotate: 3 * Math.sin(2 * Math.PI * turn),
  scale: 1 + 0.03 * swell(turn),
}));
const lift = planMotion(BREATH_MS, (turn) => ({ translateY: -3 * swell(turn) }));
const glow = planMotion(BREATH_MS, (turn) => ({ opacity: 0.5 - 0.3 * swell(turn) }));

/**
 * She stirs when she changes, and now and then: whatever moves all the time makes the phone draw its screen sixty times a
 * second, for as long as it lies there.
 */
function useStirring(isSeen: boolean, state: PetState): boolean {
  const [stirring, setStirring] = useState<PetState | null>(null);
  useEffect(() => {
    if (!isSeen) return;
    let timer: ReturnType<typeof setTimeout>;
    function stir() {
      setStirring(state);
      timer = setTimeout(rest, BREATH_MS);
    }
    function rest() {
      setStirring(null);
      timer = setTimeout(stir, STILL_MS);
    }
    stir();
    return () => clearTimeout(timer);
  }, [isSeen, state]);
  return isSeen && stirring === state;
}

/** Whether it is late: then nothing on Velmo glitters or pulses, since somebody lies beside her in the dark. */
function isLate(): boolean {
  const { hour } = localClock();
  return hour >= 21 || hour < 7;
}

interface Peek {
  frame: ViewStyle;
  face?: ViewStyle;
  /** The edge that hides the rest of her. */
  ledge: ViewStyle;
  from: [x: number, y: number];
}

const upright: ViewStyle = { width: 2, top: -3, bottom: -3 };
const flat: ViewStyle = { height: 2, left: -3, right: -3 };
/** Which part of her face shows, and from where it comes. */
const PEEKS: Record<PeekCorner, Peek> = {
  left: { frame: { width: HALF }, ledge: { ...upright, right: -1 }, from: [-28, 0] },
  right: { frame: { width: HALF }, face: { marginLeft: HALF - PET }, ledge: { ...upright, left: -1 }, from: [28, 0] },
  top: { frame: { height: HALF }, ledge: { ...flat, bottom: -1 }, from: [0, -24] },
  bottom: { frame: { height: HALF }, face: { marginTop: HALF - PET }, ledge: { ...flat, top: -1 }, from: [0, 24] },
};

export interface PetBadges {
  /** An invitation waits to be told. */
  hasInvite: boolean;
  /** On the way to friendship, and there. */
  isGettingClose: boolean;
  isFriend: boolean;
}

interface Props extends PetBadges {
  presence: PetView;
  /** Left out while nobody judges the user's nights. */
  lastSleepScore: number | undefined;
  bounce: Animated.Value;
}

/** Velmo as she floats over the app. */
export function PetFigure({ presence, lastSleepScore, bounce, hasInvite, isGettingClose, isFriend }: Props) {
  const { state, mood, isBlinking, peekCorner } = presence;
  const isStirring = useStirring(useScreenShown(), state);
  const isNight = useLive(isLate);
  const [slid] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const slide = Animated.timing(slid, {
      toValue: peekCorner ? 1 : 0,
      duration: peekAnimDuration,
      useNativeDriver: true,
    });
    slide.start();
    return () => slide.stop();
  }, [slid, peekCorner]);

  const peek = peekCorner && PEEKS[peekCorner];
  const [x, y] = peek ? peek.from : [0, 0];
  const slide = (from: number) => slid.interpolate({ inputRange: [0, 1], outputRange: [from, 0] });
  const expression = peek ? "peeking" : petStateToExpression(state, isBlinking, { mood, lastSleepScore });
  const isGlowing = state === "sleeping" && !isNight;
  return (
    <ScreenShownContext value={isStirring}>
      <EndlessMotion plan={peek ? lift : breath} isRunning={isStirring}>
        <Animated.View style={{ transform: [{ translateX: slide(x) }, { translateY: slide(y) }, { scale: bounce }] }}>
          {peek ? null : isGlowing ? (
            <EndlessMotion plan={glow} isRunning={isStirring} style={styles.glow} />
          ) : (
            <View style={[styles.glow, styles.steady]} />
          )}
          <View style={[styles.frame, peek ? [styles.cut, peek.frame] : styles.whole]}>
            <VelmoAnimated
              expression={expression}
              size={PET}
              animated={!isNight && !isBlinking}
              style={peek ? peek.face : undefined}
            />
          </View>
          {peek ? <View style={[styles.ledge, peek.ledge]} /> : null}
          {!peek && isGettingClose ? <View style={[styles.dot, styles.progress]} /> : null}
          {!peek && hasInvite && !isGettingClose ? <View style={[styles.dot, styles.invite]} /> : null}
          {!peek && isFriend ? (
            <View style={styles.friend}>
              <HandHeart size={11} strokeWidth={2} color={Colors.brand.icon.lavender} />
            </View>
          ) : null}
        </Animated.View>
      </EndlessMotion>
    </ScreenShownContext>
  );
}

const GLOW = PET + 16;
/** Android draws what is raised above all that comes after it. */
const RAISED = 6;
const styles = StyleSheet.create({
  glow: {
    position: "absolute",
    top: -8,
    left: -8,
    width: GLOW,
    height: GLOW,
    borderRadius: GLOW / 2,
    backgroundColor: Colors.brand.primaryGlowStrong,
  },
  steady: { opacity: 0.12 },
  frame: { width: PET, height: PET },
  whole: {
    borderRadius: PET / 2,
    backgroundColor: Colors.bg.card,
    elevation: RAISED,
    shadowColor: "#000000",
    shadowOpacity: 0.35,
    shadowRadius: 6,
    shadowOffset: { width: 0, height: 3 },
  },
  cut: { overflow: "hidden" },
  ledge: { position: "absolute", borderRadius: 1, backgroundColor: Colors.brand.primaryLight },
  dot: { position: "absolute", top: 2, right: 2, elevation: RAISED },
  progress: {
    width: 8,
    height: 8,
    borderRadius: 4,
    borderWidth: 1,
    borderColor: Colors.bg.deep,
    backgroundColor: Colors.brand.secondary,
  },
  invite: { width: 7, height: 7, borderRadius: 4, opacity: 0.85, backgroundColor: Colors.brand.primaryLight },
  friend: {
    position: "absolute",
    right: -2,
    bottom: -2,
    elevation: RAISED,
    width: 18,
    height: 18,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 9,
    backgroundColor: Colors.bg.card,
    ...Borders.cardAccent,
  },
});
