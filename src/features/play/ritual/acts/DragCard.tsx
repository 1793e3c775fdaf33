/*
 * Makes the card follow the finger and reports where it is let go. A grant notes where on the card
 * the finger sits, each move sets the offset from that, and a release asks onDrop whether the card
 * may stay. The offset lives in one animated value that both the finger and the spring write to,
 * so a grant has to stop the spring before moves are applied.
 */
import { useRef, useState } from "react";
import { Animated, type GestureResponderEvent, StyleSheet } from "react-native";
import { AppText, Colors, Radius, Spacing, Typography } from "@/ui";
import type { Point } from "./dropTest";

interface Props {
  title: string;
  hint: string;
  /** The finger has taken the card. */
  onTake: () => void;
  /** True: the card lies where it should. */
  onDrop: (finger: Point) => boolean;
}

const fingerAt = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent): Point => ({ x: pageX, y: pageY });

/** The card on its way to the vessel. */
export function DragCard({ title, hint, onTake, onDrop }: Props) {
  // Made once by the lazy initialiser, so re-rendering keeps the same value and the card's place.
  const [offset] = useState(() => new Animated.ValueXY());
  const [isDragged, setDragged] = useState(false);
  // The finger's position minus the card's offset at the grant. A ref is enough, as it is read in
  // the move handler and not drawn.
  const from = useRef<Point>({ x: 0, y: 0 });

  // Also runs when another responder takes the touch away; onDrop isn't asked then.
  function springBack() {
    setDragged(false);
    Animated.spring(offset, { toValue: { x: 0, y: 0 }, friction: 6, useNativeDriver: false }).start();
  }

  return (
    <Animated.View
      onStartShouldSetResponder={() => true}
      onMoveShouldSetResponder={() => true}
      onResponderGrant={(event) => {
        const finger = fingerAt(event);
        // A card that is caught on its way back stays under the finger.
        offset.stopAnimation(({ x, y }) => {
          // With the finger at (200, 600) and the card still (30, -40) from rest, this holds (170,
          // 640). A move to (210, 590) then gives (40, -50): the card goes as far as the finger
          // and doesn't jump.
          from.current = { x: finger.x - x, y: finger.y - y };
        });
        setDragged(true);
        onTake();
      }}
      onResponderMove={(event) => {
        const { x, y } = fingerAt(event);
        offset.setValue({ x: x - from.current.x, y: y - from.current.y });
      }}
      onResponderRelease={(event) => {
        // After a true the offset and the dragged look stay as they are; the parent is expected to
        // take the card away.
        if (!onDrop(fingerAt(event))) springBack();
      }}
      onResponderTerminate={springBack}
      style={[styles.card, isDragged && styles.dragged, { transform: offset.getTranslateTransform() }]}
    >
      <AppText style={styles.title}>{title}</AppText>
      <AppText style={styles.hint}>{hint}</AppText>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  card: {
    zIndex: 2,
    alignSelf: "center",
    alignItems: "center",
    minWidth: 160,
    maxWidth: "86%",
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
    borderWidth: 1,
    borderColor: "rgba(170,185,240,0.28)",
    borderRadius: Radius.card,
    backgroundColor: Colors.bg.card3,
    userSelect: "none",
  },
  dragged: { borderColor: Colors.brand.primary, backgroundColor: "#2D3758" },
  title: { ...Typography.styles.rowTitle, fontWeight: "700", color: Colors.text.primary, textAlign: "center" },
  hint: { ...Typography.styles.caption, color: Colors.text.secondary, textAlign: "center" },
});
