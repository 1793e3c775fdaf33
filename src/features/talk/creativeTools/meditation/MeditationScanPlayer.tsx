/*
 * Shows a body scan that startScanSession drives: a light moves over a picture of a body while the
 * user's finger follows. The session places the light in the coordinates of SCAN_VIEWBOX, and this
 * component maps them to the screen; touches go the other way, as positions within the picture's
 * view. Texts arrive as partial changes to the view state, the light's place as Animated values
 * that need no re-render. Closing the screen goes through the session, whose outcome is handed to
 * onClose.
 */
import bodyPicture from "@assets/meditation/meditation-body-mannequin.png";
import { useEffect, useEffectEvent, useState } from "react";
import {
  Animated,
  Easing,
  type GestureResponderEvent,
  Image,
  StyleSheet,
  useWindowDimensions,
  View,
} from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { AppText, Typography } from "@/ui";
import { SCAN_STATIONS } from "./bodyScanPath";
import { FIREFLY_SIZE, Firefly } from "./Firefly";
import { SessionScreen } from "./SessionScreen";
import { SoftText } from "./SoftText";
import { type ScanView, startScanSession } from "./scanSession";
import type { MeditationPlayerProps } from "./types";
import { usePractice } from "./usePractice";
import { containViewBoxLayout, type Point, SCAN_VIEWBOX } from "./viewBox";

/**
 * There must be at least one station: with an empty list, reading FIRST.label just below would
 * throw as the module loads.
 */
const FIRST = SCAN_STATIONS[0]!;
const AT_REST: ScanView = { stage: "intro", countdown: 3, label: FIRST.label, cue: null, waitsLong: false };
const TEXTS_HEIGHT = 108;
const MIN_HEIGHT = 320;
const LEAVING_MS = 900;

/**
 * During the guiding, a long wait replaces both the station's name and its cue; a station without
 * a cue gets the general line.
 */
function describe({ stage, countdown, label, cue, waitsLong }: ScanView): [label: string, hint: string] {
  if (stage === "intro") return ["准备", countdown > 0 ? String(countdown) : "开始"];
  if (stage === "outro") return ["今晚到这里", "光停在胸口"];
  return waitsLong ? ["等等你", "轻轻跟上就好"] : [label, cue ?? "走到哪儿，就把那儿松开"];
}

/** As wide as the window, unless that is too high for it. */
function usePictureSize() {
  const window = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const ratio = SCAN_VIEWBOX.height / SCAN_VIEWBOX.width;
  // A window 844 high with insets of 47 and 34 leaves 844 - 47 - 34 - 108 = 655. One 400 high
  // without insets would leave 292, so the minimum of 320 holds instead.
  const highest = Math.max(MIN_HEIGHT, window.height - insets.top - insets.bottom - TEXTS_HEIGHT);
  const height = Math.min(window.width * ratio, highest);
  // The width follows from the height, not from the window, so the picture keeps its proportions
  // when the height was capped.
  return { width: Math.round(height / ratio), height: Math.round(height) };
}

/** The picture steps back into the dark when the scan is over. */
function usePresence(isLeaving: boolean): Animated.Value {
  const [presence] = useState(() => new Animated.Value(1));
  useEffect(() => {
    // Only the leaving is a fade, to 0.22 in 900 ms. The way back has a duration of 0, so the
    // picture is fully there at once when a new practice begins.
    const step = Animated.timing(presence, {
      toValue: isLeaving ? 0.22 : 1,
      duration: isLeaving ? LEAVING_MS : 0,
      easing: Easing.inOut(Easing.quad),
      useNativeDriver: true,
    });
    step.start();
    return () => step.stop();
  }, [presence, isLeaving]);
  return presence;
}

/** A small light that walks up a sleeping body, and waits for the finger that follows it. */
export function MeditationScanPlayer({ visible, config, onClose }: MeditationPlayerProps) {
  const [view, setView] = useState(AT_REST);
  const [x] = useState(() => new Animated.Value(FIRST.x));
  const [y] = useState(() => new Animated.Value(FIRST.y));
  const size = usePictureSize();
  const presence = usePresence(view.stage === "outro");
  // The session asks for the size when it needs it, so a window that turns or is resized during
  // the practice is measured as it is now.
  const getSize = useEffectEvent(() => size);
  const report = useEffectEvent(onClose);

  const session = usePractice(visible ? config : null, (chosen) =>
    startScanSession(
      chosen,
      () => getSize(),
      {
        show: (change) => setView((last) => ({ ...last, ...change })),
        moveLight(place: Point) {
          x.setValue(place.x);
          y.setValue(place.y);
        },
      },
      (outcome) => report(outcome),
    ),
  );

  // locationX and locationY are relative to the element that was touched. The picture and the
  // light therefore take no pointer events: otherwise a finger on the light would report a place
  // within its small square. Before a session exists, a touch does nothing.
  const touch = ({ nativeEvent }: GestureResponderEvent, touching: boolean) =>
    session.current?.applyTouch(nativeEvent.locationX, nativeEvent.locationY, touching);
  const { scale, offsetX, offsetY } = containViewBoxLayout(size.width, size.height);
  // Half the light's size, 36, is taken off so that its centre and not its corner lies on the
  // point. With a scale of 2 and an offset of 10, a value of 50 gives 100 + 10 - 36 = 74, and the
  // centre falls at 110.
  const onScreen = (value: Animated.Value, offset: number) =>
    Animated.add(Animated.multiply(value, scale), offset - FIREFLY_SIZE / 2);
  const [label, hint] = describe(view);

  return (
    <SessionScreen visible={visible && config !== null} color="#000000" onClose={() => session.current?.close()}>
      <View style={styles.middle}>
        <View
          style={[size, view.stage !== "guiding" && styles.untouched]}
          onStartShouldSetResponder={() => true}
          onResponderTerminationRequest={() => false}
          onResponderGrant={(event) => touch(event, true)}
          onResponderMove={(event) => touch(event, true)}
          onResponderRelease={(event) => touch(event, false)}
          onResponderTerminate={(event) => touch(event, false)}
        >
          <Animated.View style={[styles.untouched, { opacity: presence }]}>
            <Image source={bodyPicture} resizeMode="contain" style={[size, styles.body]} />
            <Animated.View
              style={[
                styles.firefly,
                { transform: [{ translateX: onScreen(x, offsetX) }, { translateY: onScreen(y, offsetY) }] },
              ]}
            >
              <Firefly isAlive={visible} />
            </Animated.View>
          </Animated.View>
        </View>
      </View>
      <View style={styles.texts}>
        <SoftText style={styles.label}>{label}</SoftText>
        {view.stage === "intro" ? (
          <AppText style={styles.hint}>{hint}</AppText>
        ) : (
          <SoftText style={styles.hint}>{hint}</SoftText>
        )}
      </View>
    </SessionScreen>
  );
}

/**
 * The texts lie outside the layout flow, so the margin below the picture keeps their room free;
 * usePictureSize takes off the same TEXTS_HEIGHT, and the two must stay equal. The untouched style
 * also covers the whole picture outside the guiding stage, so no touch can begin there during the
 * countdown or the ending.
 */
const styles = StyleSheet.create({
  middle: { flex: 1, marginBottom: TEXTS_HEIGHT, alignItems: "center", justifyContent: "center" },
  untouched: { pointerEvents: "none" },
  body: { opacity: 0.22 },
  firefly: { position: "absolute", left: 0, top: 0 },
  texts: {
    position: "absolute",
    left: 24,
    right: 24,
    bottom: 36,
    alignItems: "center",
    gap: 6,
    pointerEvents: "none",
  },
  label: {
    ...Typography.styles.sectionTitle,
    fontWeight: "400",
    letterSpacing: 3,
    textAlign: "center",
    color: "rgba(226,228,244,0.82)",
  },
  hint: { ...Typography.styles.secondary, textAlign: "center", color: "rgba(190,196,222,0.72)" },
});
