import type { StyleProp, TextStyle } from "react-native";
import { AppText } from "./reading/AppText";
import { Colors, Typography } from "./theme";

const { bodySemibold: fontFamily } = Typography.fontFamily;
const { secondary: color } = Colors.brand;

export const EnergyGlyph = ({ size = 14, style }: { size?: number; style?: StyleProp<TextStyle> }) => (
  <AppText aria-label="能量" style={[{ fontSize: size, fontWeight: "700", color }, style]}>
    ✨
  </AppText>
);

interface AmountProps {
  /** Shown as it is: callers format it. */
  amount: string | number;
  size?: number;
  style?: StyleProp<TextStyle>;
}

export const EnergyAmount = ({ amount, size = Typography.size.bodySm, style }: AmountProps) => (
  <AppText style={[{ fontSize: size, fontFamily, fontWeight: "600", color }, style]}>
    <EnergyGlyph size={size} /> {amount}
  </AppText>
);
