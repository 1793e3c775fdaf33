/*
 * Breaks a square picture into a grid of pieces and throws them off, once, from the mount on. Each
 * piece gets its course by chance when the layer first renders, and three animated values from 0
 * to 1 carry it along that course. One effect starts all flights together, and the render only
 * maps those values to shift, turn and opacity. The owner hears of the end only if the flight has
 * run out, not if it was stopped.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { Animated, Easing, type ImageRequireSource, StyleSheet } from "react-native";
import { PieceWindow } from "./Portrait";

const SIDE = 4;
const STEP_MS = 22;
const FADE_AFTER_MS = 160;
const LEFT_OVER = 0.2;

export type ShatterDirection = "down" | "up";

/** In milliseconds: aside and around, up or down, into the dark. */
const PACE = { down: { aside: 920, away: 980, fade: 700 }, up: { aside: 720, away: 780, fade: 560 } };

/**
 * Aside grows from the middle column outwards: at a size of 300 the outer columns drift about 62
 * points, give or take 18. The row that leads goes farthest, so the pieces spread instead of
 * overlapping: downwards row 3 falls 160 to 200 points, row 0 only 126 to 166.
 */
function breakInto(size: number, direction: ShatterDirection) {
  const cell = size / SIDE;
  return Array.from({ length: SIDE * SIDE }, (_, index) => {
    const [column, row] = [index % SIDE, Math.floor(index / SIDE)];
    const away =
      direction === "down"
        ? size * 0.42 + row * cell * 0.15 + Math.random() * 40
        : -(size * 0.55 + (SIDE - 1 - row) * cell * 0.12 + Math.random() * 36);
    return {
      column,
      row,
      aside: ((column + 0.5) / SIDE - 0.5) * size * 0.55 + (Math.random() - 0.5) * 36,
      away,
      degrees: (Math.random() - 0.5) * 70,
      /** Each from 0 to 1. */
      progress: { aside: new Animated.Value(0), away: new Animated.Value(0), fade: new Animated.Value(0) },
    };
  });
}
type Piece = ReturnType<typeof breakInto>[number];

/**
 * The delay grows along the diagonal: the upper left piece starts at once, the lower right one
 * after 6 * 22 = 132 ms. Downwards that last piece lands at 132 + 980 = 1112 ms, after its fade
 * has ended at 992.
 */
function fly({ column, row, progress }: Piece, direction: ShatterDirection) {
  const pace = PACE[direction];
  const start = (column + row) * STEP_MS;
  const move = (part: keyof typeof pace, delay: number) =>
    Animated.timing(progress[part], {
      toValue: 1,
      duration: pace[part],
      delay,
      easing: Easing.inOut(Easing.ease),
      useNativeDriver: true,
    });
  return Animated.parallel([move("aside", start), move("away", start), move("fade", start + FADE_AFTER_MS)]);
}

const between = (value: Animated.Value, from: number, to: number) =>
  value.interpolate({ inputRange: [0, 1], outputRange: [from, to] });

interface Props {
  art: ImageRequireSource;
  size: number;
  direction: ShatterDirection;
  onDone?: (() => void) | undefined;
}

/** The portrait breaks into sixteen pieces, from its upper left corner on, and they fly off. */
export function ShatterLayer({ art, size, direction, onDone }: Props) {
  // Kept in state because the courses are random: worked out anew in a render, they would make the
  // pieces jump in mid-flight.
  const [pieces] = useState(() => breakInto(size, direction));
  const done = useEffectEvent(() => onDone?.());
  // biome-ignore lint/correctness/useExhaustiveDependencies: it breaks once
  useEffect(() => {
    const flight = Animated.parallel(pieces.map((piece) => fly(piece, direction)));
    // Stopping at unmount also calls back, but with finished false, so a layer that is taken away
    // early reports nothing.
    flight.start(({ finished }) => finished && done());
    return () => flight.stop();
  }, [pieces]);
  // The shifts stand before the turn, so each piece travels along the screen's axes while it spins
  // around its own middle.
  return pieces.map(({ column, row, aside, away, degrees, progress }) => (
    <Animated.View
      key={`${column}${row}`}
      style={[
        styles.piece,
        {
          left: (column * size) / SIDE,
          top: (row * size) / SIDE,
          opacity: between(progress.fade, 1, LEFT_OVER),
          transform: [
            { translateX: between(progress.aside, 0, aside) },
            { translateY: between(progress.away, 0, away) },
            { rotate: progress.aside.interpolate({ inputRange: [0, 1], outputRange: ["0deg", `${degrees}deg`] }) },
          ],
        },
      ]}
    >
      <PieceWindow art={art} size={size} columns={SIDE} rows={SIDE} column={column} row={row} />
    </Animated.View>
  ));
}

const styles = StyleSheet.create({ piece: { position: "absolute" } });
