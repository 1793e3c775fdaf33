/*
 * Lets the messages of a pool fly from right to left, one after another and round again. While the
 * screen is shown, the track is active and the pool has messages, a timer adds flights to the
 * state. Each flight animates itself and reports its end, and the track then removes it by its id.
 * The pause between two flights grows with the longest text of the pool, so that neighbours do not
 * run into each other.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { Animated, Easing, StyleSheet, View } from "react-native";
import { AppText, Colors, Radius, Spacing, Typography, useReadingWindow, useScreenShown } from "@/ui";
import type { DanmakuMessage } from "./rail";

/**
 * The shortest pause. As a flight takes 7000 ms, up to three texts are under way at this pace.
 */
const EVERY_MS = 2600;
const FLIGHT_MS = 7000;
/** How far a text flies, in widths of the screen. */
const WAY = 1.7;
/**
 * Estimated width of one character before the reading scale is applied. It serves the spacing, not
 * the drawing.
 */
const LETTER = 13;
const HEIGHT = 32;
const WOBBLE = 4;

interface Flight extends DanmakuMessage {
  top: number;
}

function Flying({ flight: { alias, text, top }, onGone }: { flight: Flight; onGone: () => void }) {
  const { width } = useReadingWindow();
  // Made once by the initializer and kept, so a new render of the track does not send the text
  // back to the start.
  const [way] = useState(() => new Animated.Value(0));
  // The track passes a new function with each render. As an effect event it stays out of the
  // dependencies, and the flight is not restarted.
  const leave = useEffectEvent(onGone);
  useEffect(() => {
    const move = Animated.timing(way, {
      toValue: 1,
      duration: FLIGHT_MS,
      easing: Easing.linear,
      useNativeDriver: true,
    });
    // A stopped animation reports finished as false, so a flight that is unmounted on the way does
    // not ask to be removed.
    move.start(({ finished }) => finished && leave());
    return () => move.stop();
  }, [way]);
  // On a width of 400 the text goes from 400 to -280, which is 1.7 widths. A text up to 280 wide
  // is then wholly out of sight.
  const translateX = way.interpolate({ inputRange: [0, 1], outputRange: [width, (1 - WAY) * width] });
  return (
    <Animated.View style={[styles.message, { top, transform: [{ translateX }] }]}>
      <AppText numberOfLines={1} style={styles.text}>
        <AppText style={styles.alias}>{alias}</AppText>
        {` ${text}`}
      </AppText>
    </Animated.View>
  );
}

/** What the classmate has said flies past at the foot of the stage. */
export function DanmakuTrack({ pool, active }: { pool: readonly DanmakuMessage[]; active: boolean }) {
  const [flights, setFlights] = useState<readonly Flight[]>([]);
  // Kept over pauses, so the next run goes on with the following message and the ids do not
  // repeat.
  const sent = useRef(0);
  // The hook stands first on purpose: behind the && it would be skipped in some renders, which
  // React does not allow.
  const isFlying = useScreenShown() && active && pool.length > 0;
  const { width, readingScale } = useReadingWindow();
  /** A long text is let through before the next comes. */
  const longest = Math.max(0, ...pool.map(({ alias, text }) => alias.length + text.length + 3));
  // The time a text needs to pass is its width divided by its speed. With longest at 20, scale 1
  // and a screen of 400 that is 20 * 13 * 7000 / 680, about 2676 ms, which beats 2600. With 10 it
  // would be about 1338, and the 2600 stand.
  const everyMs = Math.max(EVERY_MS, (longest * LETTER * readingScale * FLIGHT_MS) / (WAY * width));
  const words = pool.map(({ alias, text }) => `${alias} ${text}`).join("\n");

  const send = useEffectEvent(() => {
    // With an empty pool the remainder is NaN and the lookup gives undefined, which the next line
    // catches.
    const next = pool[sent.current % pool.length];
    if (!next) return;
    sent.current += 1;
    // A fresh id replaces the message's own, because a small pool puts the same message into the
    // air twice at once.
    const flight = { ...next, id: `dm_${sent.current}`, top: Math.random() * WOBBLE };
    setFlights((others) => [...others, flight]);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new run for other words, not for another list of the same
  useEffect(() => {
    // The first text leaves at once, as the interval waits a full pause before its first call. The
    // cleanup also empties the lane, so nothing of the old run is left.
    if (!isFlying) return;
    send();
    const timer = setInterval(() => send(), everyMs);
    return () => {
      clearInterval(timer);
      setFlights([]);
    };
  }, [isFlying, words, everyMs]);

  return (
    <View aria-hidden style={styles.lane}>
      {flights.map((flight) => (
        <Flying
          key={flight.id}
          flight={flight}
          onGone={() => setFlights((others) => others.filter(({ id }) => id !== flight.id))}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  lane: {
    position: "absolute",
    right: 0,
    bottom: 8,
    left: 0,
    height: HEIGHT,
    overflow: "hidden",
    pointerEvents: "none",
  },
  message: {
    position: "absolute",
    left: 0,
    paddingHorizontal: Spacing.md,
    paddingVertical: 4,
    borderRadius: Radius.pill,
    backgroundColor: "rgba(28,34,56,0.8)",
  },
  text: { ...Typography.styles.caption, color: Colors.text.secondary },
  alias: { fontWeight: "600", color: Colors.brand.primaryLight },
});
