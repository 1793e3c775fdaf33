import type { StyleProp, TextStyle } from "react-native";
import { AppText } from "./reading/AppText";
import { Colors, Typography } from "./theme";

export const EnergyGlyph = ({ size = 14, style }: { size?: number; style?: StyleProp<TextStyle> }) => (
  <AppText aria-label="能量" style={[{ fontSize: size, fontWeight: "700", color: Colors.brand.secondary }, style]}>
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
  <AppText style={[{ fontSize: size, fontWeight: "600", color: Colors.brand.secondary }, style]}>
    <EnergyGlyph size={size} /> {amount}
  </AppText>
);
