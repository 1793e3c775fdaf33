/*
 * Draws the object of an act and, when there is a card, what is laid on it and the seal. Without
 * motion it is a still picture, as in PickStep; with motion, one animated value drives the light,
 * the object, the card and the stamp together. The layers are stacked in that order inside a plain
 * outer View, whose size comes from the width and ratioOf. That View carries the ref and isn't
 * animated, so measuring it gives the vessel's resting place.
 */
import type { ComponentRef, ReactNode, Ref } from "react";
import { Animated, Image, StyleSheet, View } from "react-native";
import Svg, { Circle, Defs, RadialGradient, Stop } from "react-native-svg";
import { AppText, Colors, PictureText, Radius, Typography } from "@/ui";
import { moveBy } from "./movements";
import { picturesOf } from "./pictures";
import type { ActScript } from "./script";

/**
 * Height divided by width. ActStage and PickStep divide by it to find a width that fits their
 * room, and Vessel multiplies by it again; a ratio changed in one place alone would let the vessel
 * outgrow its room. At a width of 200 a bottle is 230 high, anything else 210.
 */
export const ratioOf = ({ vessel }: ActScript) => (vessel === "bottle" ? 1.15 : 1.05);

interface Props {
  script: ActScript;
  width: number;
  /** What was laid on the vessel. */
  card?: string | undefined;
  /** From 0 to 1 while it is held. */
  motion?: Animated.Value;
  onLayout?: () => void;
  ref?: Ref<ComponentRef<typeof View>>;
}

/** As many as fit between the bottle's neck and its foot on the smallest phone. */
const COLUMN = 8;

/** Downwards, from right to left, as letters were once written. */
function VerticalInk({ text }: { text: string }) {
  // Spreading splits by code point, so a character made of a surrogate pair isn't cut in two.
  const characters = [...text];
  // Eleven characters make two columns, the first of eight and the second of three. The row is
  // laid out in reverse, which puts the first column on the right.
  const columns = Array.from({ length: Math.ceil(characters.length / COLUMN) }, (_, column) =>
    characters.slice(column * COLUMN, (column + 1) * COLUMN).join("\n"),
  );
  // The label gives a screen reader the whole text in one piece, not column by column.
  return (
    <View accessible aria-label={text} style={styles.ink}>
      <View style={styles.inkColumns}>
        {columns.map((column, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: columns may repeat, and never move
          <PictureText key={index} style={styles.inkColumn}>
            {column}
          </PictureText>
        ))}
      </View>
    </View>
  );
}

const Sheet = ({ kicker, title, children }: { kicker: string; title: string; children?: ReactNode }) => (
  <View style={styles.sheet}>
    <PictureText style={styles.sheetKicker}>{kicker}</PictureText>
    <PictureText numberOfLines={2} style={styles.sheetTitle}>
      {title}
    </PictureText>
    {children}
  </View>
);

/** A light from within the object; nothing bright. */
const Light = ({ colour }: { colour: string }) => (
  <Svg width="100%" height="100%" viewBox="0 0 100 100" preserveAspectRatio="none">
    <Defs>
      <RadialGradient id="held" cx="50%" cy="50%" r="50%">
        <Stop offset="0" stopColor={colour} stopOpacity={1} />
        <Stop offset="1" stopColor={colour} stopOpacity={0} />
      </RadialGradient>
    </Defs>
    <Circle cx={50} cy={50} r={50} fill="url(#held)" />
  </Svg>
);

/**
 * Stands in for the object's picture in acts whose vessel is just a name: the seed on a round
 * plate, with that name in the accent colour.
 */
function Plate({ script, name }: { script: ActScript; name: string }) {
  const { seed } = picturesOf(script);
  return (
    <View style={styles.plate}>
      <Image {...seed} resizeMode="contain" style={styles.plateSeed} />
      <AppText style={[styles.plateName, { color: script.accent }]}>{name}</AppText>
    </View>
  );
}

interface LaidProps {
  script: ActScript;
  card: string;
  width: number;
  /** What it is sealed with. */
  seal: ReactNode;
}

/**
 * How the card lies depends on the vessel. In a bottle it is bare writing, and the seal is left to
 * Vessel, which puts it on the cork. Elsewhere it is a sheet that carries the seal.
 */
function Laid({ script: { vessel, doing }, card, width, seal }: LaidProps) {
  if (vessel === "bottle") return <VerticalInk text={card} />;
  // Offsets grow with the vessel, so the sheet keeps its place on the picture. At a width of 300
  // it begins 108 from the top of the desk, or ends 36 above the foot of a plate.
  return (
    <View style={[styles.laid, vessel === "desk" ? { top: width * 0.36 } : { bottom: width * 0.12 }]}>
      <Sheet kicker={vessel === "desk" ? "夜邮" : doing} title={card}>
        {seal}
      </Sheet>
    </View>
  );
}

/** The object of the act, with what is laid on it. */
export function Vessel({ script, width, card, motion, onLayout, ref }: Props) {
  // This vessel is the picture, while script.vessel, named kind below, says which sort it is. A
  // named vessel has no picture, so either the image or the plate is drawn, not both.
  const { vessel, stamp } = picturesOf(script);
  // E01 and E02 are in none of the movement lists, so for them the object and card keep still and
  // the light alone rises, to 0.2.
  const moves = motion && moveBy(motion, script.eventId);
  // The seal is faintly there from the start, at 0.35, and gains quickly up to 0.7 in the first
  // 15% of the hold. At 0.575 it has an opacity of 0.85 and a scale of 0.8725. Without motion it
  // is drawn in full.
  const stamped = motion && {
    opacity: motion.interpolate({ inputRange: [0, 0.15, 1], outputRange: [0.35, 0.7, 1] }),
    transform: [{ scale: motion.interpolate({ inputRange: [0, 1], outputRange: [0.7, 1] }) }],
  };
  const { vessel: kind, accent } = script;
  const isCorked = kind === "bottle";
  // Made once and placed in one of two spots: on the letter it is a child of the sheet and moves
  // with it, on the cork it lies above the card's layer.
  const seal = stamp ? (
    <Animated.View style={[styles.stamp, isCorked ? styles.onCork : styles.onLetter, stamped]}>
      <Image {...stamp} resizeMode="contain" style={styles.picture} />
    </Animated.View>
  ) : null;
  return (
    <View ref={ref} onLayout={onLayout} style={{ width, height: Math.round(width * ratioOf(script)) }}>
      {moves ? (
        <Animated.View style={[StyleSheet.absoluteFill, moves.light]}>
          <Light colour={accent} />
        </Animated.View>
      ) : null}
      <Animated.View style={[styles.object, moves?.object]}>
        {vessel ? <Image {...vessel} resizeMode="contain" style={styles.picture} /> : null}
        {typeof kind === "object" ? <Plate script={script} name={kind.name} /> : null}
      </Animated.View>
      {card === undefined ? null : (
        <Animated.View style={[StyleSheet.absoluteFill, moves?.card]}>
          <Laid script={script} card={card} width={width} seal={seal} />
        </Animated.View>
      )}
      {card !== undefined && isCorked ? seal : null}
    </View>
  );
}

const styles = StyleSheet.create({
  object: { ...StyleSheet.absoluteFill, alignItems: "center", justifyContent: "center" },
  picture: { width: "100%", height: "100%" },
  plate: {
    width: "92%",
    aspectRatio: 1,
    alignItems: "center",
    justifyContent: "center",
    paddingBottom: "4%",
    borderRadius: Radius.circle,
    backgroundColor: "rgba(11,14,26,0.5)",
    boxShadow: "inset 0 2px 3px rgba(213,223,250,0.16), inset 0 -18px 36px rgba(120,140,220,0.12)",
  },
  plateSeed: { flexShrink: 1, width: "70%", height: "70%" },
  plateName: { ...Typography.styles.secondaryAction },
  ink: {
    position: "absolute",
    top: "36%",
    right: 0,
    bottom: "12%",
    left: 0,
    alignItems: "center",
    justifyContent: "center",
  },
  inkColumns: { flexDirection: "row-reverse", gap: 6 },
  inkColumn: { fontSize: 15, lineHeight: 18, fontWeight: "700", color: "#F1E4C8" },
  laid: { position: "absolute", right: "18%", left: "18%", alignItems: "center" },
  sheet: {
    minWidth: 128,
    maxWidth: 168,
    gap: 2,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: 6,
    backgroundColor: "#E4D9C3",
    transform: [{ rotate: "-2deg" }],
  },
  sheetKicker: { fontSize: 11, lineHeight: 14, color: "#8A6F4E" },
  sheetTitle: { fontSize: 15, lineHeight: 20, fontWeight: "700", color: Colors.bg.deep },
  stamp: { position: "absolute" },
  onCork: { top: "6%", alignSelf: "center", width: 56, height: 56 },
  onLetter: { top: -20, right: -20, width: 48, height: 48 },
});
