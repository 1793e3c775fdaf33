/*
 * Draws the smashing and the sealing of a monster from a `SmashView`, and sends what the user does
 * back to the `SmashGame`. The stage is measured once and then keeps its side, which goes along
 * with each stroke so that the game can tell where the cut ran. Speech floats above the stage; the
 * coach, the score line and the seal button stand below it. While the seal phase lasts, a line of
 * text replaces the button, and the end of the shattering moves the game on.
 */
import velmo from "@assets/velmo/velmo-open.png";
import { useEffect, useState } from "react";
import { Animated, Image, StyleSheet, View } from "react-native";
import { AppText, Borders, Button, Colors, LiveText, Radius, Spacing, Typography, useReadingWindow } from "@/ui";
import { SlashPad } from "../stage/SlashPad";
import type { SlashRules } from "../stage/stroke";
import { PRESSURE_SMASH_CRACK_AT_HITS, PRESSURE_SMASH_SEAL_MIN_HITS } from "../values";
import type { SmashGame, SmashView } from "./smashGame";

/**
 * Held outside the component so that the pad is given the same object at each render.
 */
const RULES: SlashRules = { keeps: 48, shortest: 52, slowest: 0.38 };
/**
 * Upper bound for the side of the square stage, in points, however much room the page has.
 */
const LARGEST_STAGE = 340;
/**
 * Height kept free above the stage for the speech, before the reading scale is applied.
 */
const SPEECH_HEIGHT = 34;

/** The monster's words pop up. */
function Speech({ text }: { text: string }) {
  // The lazy initialiser makes one animated value per mounted bubble. The caller's key joins text
  // and hit count, so each cut mounts a new bubble and the pop plays again from 0.86.
  const [scale] = useState(() => new Animated.Value(0.86));
  useEffect(() => {
    // The native driver suffices because only a transform is animated.
    const pop = Animated.spring(scale, { toValue: 1, friction: 5, useNativeDriver: true });
    pop.start();
    // The next cut can replace the bubble while it still springs, so its animation has to end with
    // it.
    return () => pop.stop();
  }, [scale]);
  return (
    <Animated.View style={[styles.speech, { transform: [{ scale }] }]}>
      <LiveText style={styles.speechText}>{text}</LiveText>
    </Animated.View>
  );
}

const Coach = ({ line }: { line: string }) => (
  <View style={styles.coach}>
    <View style={styles.velmo}>
      <Image source={velmo} aria-hidden style={styles.face} />
      <AppText style={styles.label}>Velmo · 旁观</AppText>
    </View>
    <AppText style={styles.coachLine}>{line}</AppText>
  </View>
);

/**
 * Before the first cut this is the hint on how to cut. `toFixed(1)` keeps the decimal on whole
 * numbers, so a speed of 2 reads "2.0" and the line doesn't change its form.
 */
const hitLine = ({ hits, speed, beat }: SmashView): string =>
  hits ? `切了 ${hits} 刀 · ${speed.toFixed(1)} 刀/秒 · 刀速击败约 ${beat}% 用户` : "手指划过立绘切开 · 每刀留下划痕";

interface Props {
  game: SmashGame;
  view: SmashView;
  onTouching: ((isTouching: boolean) => void) | undefined;
}

/** The monster under the finger. It takes the height that is left, and keeps its size: the scars belong to it. */
export function SmashScreen({ game, view, onTouching }: Props) {
  const { phase, monster, hits, speech } = view;
  const { readingScale } = useReadingWindow();
  // Zero until the first layout, and nothing is drawn on the stage till then. `known ||` keeps the
  // first measurement, as later layouts must not resize scars already cut. With a place 360 wide
  // and 420 high at reading scale 1, the side is min(360, 420 - 34, 340) = 340; at a height of 300
  // it is 266.
  const [size, setSize] = useState(0);
  const isSealing = phase === "seal";
  // Used twice: as padding above the stage, and subtracted from the measured height, because a
  // layout's height includes its padding.
  const speechRoom = SPEECH_HEIGHT * readingScale;
  // Two lines from the start where it will need them: a longer text must not push the stage about.
  const hitRoom = { minHeight: 20 * readingScale * (readingScale > 1.05 ? 2 : 1) };
  return (
    <View style={styles.screen}>
      <View
        style={[styles.place, { paddingTop: speechRoom }]}
        onLayout={({ nativeEvent: { layout } }) =>
          setSize((known) => known || Math.floor(Math.min(layout.width, layout.height - speechRoom, LARGEST_STAGE)))
        }
      >
        {size && monster ? (
          <View>
            <View style={[styles.speechPlace, { bottom: size }]}>
              {speech ? <Speech key={speech.text + hits} text={speech.text} /> : null}
            </View>
            <SlashPad
              label={`${monster.name}，划一刀`}
              size={size}
              rules={RULES}
              isActive={phase === "smash"}
              onSlash={(trail) => game.slash(trail, size)}
              onTouching={onTouching}
              art={monster.art}
              cutCount={hits}
              scars={view.scars}
              flashScarId={view.flashScarId}
              shattered={isSealing}
              onShatterDone={game.leaveSeal}
            />
            {hits >= PRESSURE_SMASH_CRACK_AT_HITS && !isSealing ? (
              <View style={styles.badge}>
                <AppText style={styles.badgeText}>可以收了</AppText>
              </View>
            ) : null}
          </View>
        ) : null}
      </View>
      <Coach line={view.coachLine} />
      <AppText style={[styles.hits, hitRoom]}>{hitLine(view)}</AppText>
      {isSealing ? (
        <AppText style={styles.sealing}>碎裂封存中…</AppText>
      ) : (
        <Button
          label="够了，先封存"
          variant={hits < PRESSURE_SMASH_CRACK_AT_HITS ? "secondary" : "primary"}
          disabled={hits < PRESSURE_SMASH_SEAL_MIN_HITS}
          onPress={game.seal}
        />
      )}
    </View>
  );
}

/**
 * `speechPlace` and `badge` lie over other views and take no pointer events, so a stroke that
 * passes beneath the badge still reaches the pad.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, paddingHorizontal: Spacing.lg, gap: Spacing.sm },
  place: { flex: 1, alignItems: "center", justifyContent: "center" },
  speechPlace: { position: "absolute", left: 0, right: 0, alignItems: "center", pointerEvents: "none" },
  speech: {
    paddingHorizontal: Spacing.md,
    paddingVertical: Spacing.xs,
    borderRadius: Radius.input,
    backgroundColor: "#2c3050",
    ...Borders.card,
  },
  speechText: { ...Typography.styles.secondary, color: Colors.text.primary, textAlign: "center" },
  badge: { position: "absolute", bottom: Spacing.sm, left: 0, right: 0, alignItems: "center", pointerEvents: "none" },
  badgeText: {
    ...Typography.styles.secondaryAction,
    paddingHorizontal: Spacing.md,
    paddingVertical: Spacing.xs,
    borderRadius: Radius.pill,
    overflow: "hidden",
    backgroundColor: "#3a2a12",
    color: Colors.brand.secondary,
  },
  coach: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  velmo: { alignItems: "center" },
  face: { width: 36, height: 36, borderRadius: 18 },
  label: { ...Typography.styles.caption, color: Colors.text.secondary },
  coachLine: {
    ...Typography.styles.secondary,
    flexShrink: 1,
    paddingHorizontal: Spacing.md,
    paddingVertical: Spacing.xs,
    borderRadius: Radius.input,
    overflow: "hidden",
    backgroundColor: "rgba(170,185,240,0.1)",
    color: Colors.text.primary,
  },
  hits: { ...Typography.styles.secondary, color: Colors.text.secondary, textAlign: "center" },
  sealing: {
    ...Typography.styles.body,
    minHeight: 44,
    lineHeight: 44,
    color: Colors.text.secondary,
    textAlign: "center",
  },
});
