import { type ImageRequireSource, StyleSheet, View } from "react-native";
import Svg from "react-native-svg";
import { Portrait } from "./Portrait";
import { type ShatterDirection, ShatterLayer } from "./ShatterLayer";
import { BladeStroke, LiveTrail, Scars } from "./strokes";
import type { Point, SlashScar } from "./trail";

const SHOWN_SCARS = 20;

export interface StageProps {
  art: ImageRequireSource;
  /** Side of the square. */
  size: number;
  cutCount: number;
  /** Oldest first. */
  scars: readonly SlashScar[];
  /** The stroke under the finger. */
  activeTrail: readonly Point[] | null;
  flashScarId?: string | null | undefined;
  shattered: boolean;
  shatterDirection?: ShatterDirection | undefined;
  onShatterDone?: (() => void) | undefined;
}

/** A layer of its own: a moving finger redraws the trail, and nothing of what lies below it. */
const ScarLayer = ({ size, scars }: { size: number; scars: readonly SlashScar[] }) => (
  <Svg width={size} height={size} style={styles.layer}>
    <Scars scars={scars} />
  </Svg>
);

/** One monster with what the finger has done to it. Touches are its owner's: see `SlashPad`. */
export function PressureSlashStage(props: StageProps) {
  const { art, size, cutCount, scars, activeTrail, flashScarId, shattered, shatterDirection = "down" } = props;
  const shown = scars.slice(-SHOWN_SCARS);
  const flash = shown.find(({ id }) => id === flashScarId);
  return (
    <View style={[styles.stage, { width: size, height: size }]}>
      {shattered ? (
        <ShatterLayer art={art} size={size} direction={shatterDirection} onDone={props.onShatterDone} />
      ) : (
        <>
          <Portrait art={art} size={size} cutCount={cutCount} />
          {shown.length ? <ScarLayer size={size} scars={shown} /> : null}
          {flash || activeTrail ? (
            <Svg width={size} height={size} style={styles.layer}>
              {flash ? <BladeStroke points={flash.points} intensity={0.95} core={4.4} /> : null}
              {activeTrail ? <LiveTrail points={activeTrail} /> : null}
            </Svg>
          ) : null}
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  stage: { pointerEvents: "none" },
  layer: { position: "absolute", left: 0, top: 0, overflow: "visible" },
});
