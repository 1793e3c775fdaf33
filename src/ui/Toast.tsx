import { useEffect, useState, useSyncExternalStore } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { createEmitter } from "@/core/emitter";
import { useScreenShown } from "./screenShown";
import { LiveText } from "./spoken";
import { Borders, Colors, Motion, Radius, Spacing, Typography } from "./theme";

const SHOWN_MS = 2000;
/** What takes longer to read stays longer. */
const READ_MS = 100;
const HIDDEN_OFFSET = -20;

interface Line {
  message: string;
}

const changes = createEmitter();
let line: Line | null = null;
/** The places that can show the line. The newest one does: the others lie under its window. */
let hosts: readonly object[] = [];

/**
 * The line's movement, shared by all places, so that a window that opens meanwhile goes on with the line instead of
 * beginning it again.
 */
const shown = new Animated.Value(0);
let begun: Line | null = null;
let isLeaving = false;
let ending: ReturnType<typeof setTimeout> | undefined;

function setLine(next: Line | null) {
  line = next;
  if (!next) clearTimeout(ending);
  changes.emit();
}

function setHosts(next: readonly object[]) {
  hosts = next;
  setLine(hosts.length ? line : null);
}

const move = (toValue: number) =>
  Animated.timing(shown, { toValue, duration: Motion.duration.fast, useNativeDriver: true });

function leave(next: Line) {
  isLeaving = true;
  // A newer message stops this end and stays for its own time.
  move(0).start(({ finished }) => finished && line === next && setLine(null));
}

function begin(next: Line) {
  if (begun === next) {
    // The window that showed it is gone, and its movement with it.
    if (isLeaving) leave(next);
    else move(1).start();
    return;
  }
  begun = next;
  isLeaving = false;
  move(1).start();
  clearTimeout(ending);
  ending = setTimeout(leave, Math.max(SHOWN_MS, next.message.length * READ_MS), next);
}

/** The app's one line of short confirmations; without the shell on screen nothing shows. */
export function showToast(message: string): void {
  if (hosts.length) setLine({ message });
}

/** Takes the line away where something graver stands in its place. */
export const hideToast = (): void => setLine(null);

export const useToast = () => ({ showToast });

/** Stands in the shell, and in each window above it. */
export function ToastOverlay({ bottom }: { bottom?: number | undefined }) {
  const [host] = useState(() => ({}));
  const isSeen = useScreenShown();
  const current = useSyncExternalStore(changes.subscribe, () => (hosts.at(-1) === host ? line : null));

  useEffect(() => {
    if (!isSeen) return;
    setHosts([...hosts, host]);
    return () => setHosts(hosts.filter((other) => other !== host));
  }, [host, isSeen]);

  useEffect(() => {
    if (current) begin(current);
  }, [current]);

  if (!current) return null;
  const translateY = shown.interpolate({ inputRange: [0, 1], outputRange: [HIDDEN_OFFSET, 0] });
  const place = bottom === undefined ? styles.above : { bottom };
  return (
    <Animated.View style={[styles.row, place, { opacity: shown, transform: [{ translateY }] }]}>
      <View style={styles.pill}>
        <LiveText style={styles.text}>{current.message}</LiveText>
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  row: {
    position: "absolute",
    left: 0,
    right: 0,
    alignItems: "center",
    paddingHorizontal: Spacing.xl,
    zIndex: 100,
    pointerEvents: "none",
  },
  above: { top: 60 },
  pill: {
    paddingHorizontal: Spacing.xl,
    paddingVertical: Spacing.md,
    borderRadius: Radius.modal,
    ...Borders.card,
    borderColor: Colors.brand.primaryGlow,
    backgroundColor: Colors.bg.card3,
  },
  text: {
    fontSize: Typography.size.bodySm,
    lineHeight: 20,
    fontFamily: Typography.fontFamily.bodyMedium,
    fontWeight: Typography.weight.medium,
    color: Colors.text.primary,
    textAlign: "center",
  },
});
