/*
 * Takes the picked card to the vessel, then has the reader hold until the act is complete. Before
 * the hold, a drop on the vessel and a press of the button both call lay(). Once the phase is
 * "hold", the laid card is drawn on the vessel and HoldControl stands where the card and button
 * were. One useHold result serves both sides: HoldControl starts and releases it, and its motion
 * moves the vessel.
 */
import { type ComponentRef, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { Button, Spacing, useReadingWindow } from "@/ui";
import { DragCard } from "./DragCard";
import { type Frame, isOnVessel } from "./dropTest";
import { HoldControl } from "./HoldControl";
import type { ActScript } from "./script";
import { useHold } from "./useHold";
import type { NightActPlay } from "./useNightAct";
import { ratioOf, Vessel } from "./Vessel";

interface Props {
  script: ActScript;
  play: NightActPlay;
}

/** The vessel takes the height that is left: what is held or pressed is always in sight. */
export function ActStage({ script, play }: Props) {
  const { width } = useReadingWindow();
  const [room, setRoom] = useState({ width: 0, height: 0 });
  const vessel = useRef<ComponentRef<typeof View>>(null);
  const frame = useRef<Frame | null>(null);
  const { phase, title, laid, lay, isBusy, complete } = play;
  const isHolding = phase === "hold";
  // Called in the drop phase too, since hooks must run on every render; the first argument is what
  // tells the hold apart.
  const hold = useHold(isHolding && !isBusy, () => void complete());
  // The smallest limit wins, and the height is turned into a width first. In a room of 358 by 330
  // on a 390 wide window, a bottle gets min(320, 320, 358, 286) = 286 and stands 329 high. Before
  // the first layout the room is 0, so no vessel is drawn.
  const size = Math.min(320, Math.round(width * 0.82), room.width, Math.floor(room.height / ratioOf(script)));

  /** Asks where the vessel stands. The answer comes later; until then the last place counts. */
  const measure = () =>
    vessel.current?.measure((_x, _y, frameWidth, frameHeight, x, y) => {
      // These x and y are measure's page coordinates, the same system as the finger's pageX and
      // pageY.
      frame.current = { x, y, width: frameWidth, height: frameHeight };
    });

  return (
    <View style={styles.stage}>
      <View style={styles.room} onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout)}>
        {size > 0 ? (
          <Vessel
            ref={vessel}
            script={script}
            width={size}
            onLayout={measure}
            {...(isHolding && { card: laid, motion: hold.motion })}
          />
        ) : null}
      </View>
      {isHolding ? (
        <HoldControl script={script} hold={hold} isBusy={isBusy} />
      ) : (
        <>
          <DragCard
            title={title}
            hint={script.chipHint}
            onTake={measure}
            onDrop={(finger) => {
              // The answer goes back to DragCard, which springs back on false.
              const isThere = isOnVessel(finger, frame.current);
              if (isThere) lay();
              return isThere;
            }}
          />
          <Button variant="secondary" label={script.dropCta} onPress={lay} fullWidth />
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  stage: { flex: 1, gap: Spacing.lg },
  room: { flex: 1, minHeight: 0, alignItems: "center", justifyContent: "center" },
});
