import { useEffect, useState } from "react";
import { Animated, Easing, StyleSheet, View } from "react-native";
import { AppText, Colors, h5Styles, LiveText, Spacing } from "@/ui";
import { HeartPulse } from "@/ui/lineIcons";

/** Nearly every measurement ends before; the line then stands still short of its end. */
const LONGEST_MS = 60_000;

function Progress({ label }: { label: string }) {
  const [part] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const course = Animated.timing(part, {
      toValue: 0.96,
      duration: LONGEST_MS,
      easing: Easing.out(Easing.quad),
      useNativeDriver: true,
    });
    course.start();
    return () => course.stop();
  }, [part]);
  return (
    <View accessible role="progressbar" aria-label={`${label}进行中`} style={styles.track}>
      <Animated.View style={[styles.fill, { transform: [{ scaleX: part }] }]} />
    </View>
  );
}

interface Props {
  /** The label of the measurement that runs. */
  measuring: string | null;
  /** What the last measurement said. */
  result: string | null;
}

/** A measurement from its beginning until the next one: it takes up to a minute, and nobody looks at a phone that long. */
export function MeasureNote({ measuring, result }: Props) {
  const news = measuring ? `${measuring}进行中` : result;
  if (!news) return null;
  return (
    <View style={styles.card}>
      <View style={h5Styles.iconMark}>
        <HeartPulse size={18} strokeWidth={1.7} color={Colors.brand.primaryLight} />
      </View>
      <View style={[h5Styles.hubTexts, styles.texts]}>
        <LiveText style={h5Styles.hubTitle}>{news}</LiveText>
        {measuring ? (
          <>
            <AppText style={h5Styles.hubCaption}>请戴好设备、保持静止，约 10–60 秒出结果</AppText>
            <Progress key={measuring} label={measuring} />
          </>
        ) : null}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  texts: { gap: 2 },
  track: { height: 4, marginTop: Spacing.sm, borderRadius: 2, overflow: "hidden", backgroundColor: Colors.bg.card3 },
  fill: { height: "100%", borderRadius: 2, backgroundColor: Colors.brand.primary, transformOrigin: "left" },
});
