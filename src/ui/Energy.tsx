import { type StyleProp, StyleSheet, type TextStyle, useWindowDimensions, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import { AppText } from "./reading/AppText";
import { useReadingPreferences } from "./reading/ReadingPreferencesProvider";
import { readingFontSize } from "./reading/readingRules";
import { Colors, Typography } from "./theme";

const { bodySemibold: fontFamily } = Typography.fontFamily;
const { secondary: color } = Colors.brand;
const SPARKS =
  "M10 4q1 7 8 8q-7 1-8 8q-1-7-8-8q7-1 8-8ZM19 1.5q.4 3.1 3.5 3.5q-3.1.4-3.5 3.5q-.4-3.1-3.5-3.5q3.1-.4 3.5-3.5Z";

/** Lower than wide: on a line of text it then stands at the figures' middle. */
const HEIGHT = 0.86;

/** The sign of energy, as large as the text that it stands in. */
export function EnergyGlyph({ size = 14 }: { size?: number }) {
  const side = readingFontSize(size, useReadingPreferences().size) * useWindowDimensions().fontScale;
  return (
    // Phones pass over the "aria-label" of a drawing.
    <Svg role="img" accessibilityLabel="能量" width={side} height={side * HEIGHT} viewBox={`0 0 24 ${24 * HEIGHT}`}>
      <Path d={SPARKS} fill={color} />
    </Svg>
  );
}

interface AmountProps {
  /** Shown as it is: callers format it. */
  amount: string | number;
  size?: number;
  style?: StyleProp<TextStyle>;
}

export const EnergyAmount = ({ amount, size = Typography.size.bodySm, style }: AmountProps) => (
  <View accessible style={styles.amount}>
    <EnergyGlyph size={size} />
    <AppText style={[{ fontSize: size, fontFamily, fontWeight: "600", color }, style]}>{amount}</AppText>
  </View>
);

const styles = StyleSheet.create({ amount: { flexDirection: "row", alignItems: "center", gap: 4 } });
