import { useEffect, useState, useSyncExternalStore } from "react";
import { PixelRatio, StyleSheet, View } from "react-native";
import { type Svg, SvgXml } from "react-native-svg";
import { getDrawing, subscribeDrawing } from "./drawnPictures";

const WIDTH_PX = 1152;
/** The shape of all pictures that the phone draws. */
const RATIO = 3 / 2;

/** Stands unseen where posts are published, and turns what the phone drew into pictures. Draws nothing until one is wanted. */
export function PictureEasel() {
  const drawing = useSyncExternalStore(subscribeDrawing, getDrawing, getDrawing);
  const [svg, setSvg] = useState<Svg | null>(null);
  useEffect(() => {
    if (drawing) svg?.toDataURL(drawing.done);
  }, [drawing, svg]);
  if (!drawing) return null;
  const width = WIDTH_PX / PixelRatio.get();
  const size = { width, height: width / RATIO };
  return (
    <View aria-hidden style={styles.unseen}>
      <View style={[styles.sheet, size]}>
        <SvgXml xml={drawing.xml} override={{ ref: setSvg, ...size }} />
      </View>
    </View>
  );
}

// Phones leave out what can't be seen at all: one point of the picture shows, and hardly.
const styles = StyleSheet.create({
  unseen: {
    position: "absolute",
    top: 0,
    left: 0,
    width: 1,
    height: 1,
    overflow: "hidden",
    opacity: 0.01,
    pointerEvents: "none",
  },
  sheet: { flexShrink: 0 },
});
