import { Switch } from "react-native";
import { Colors } from "./theme";

/** Browsers only: their switch turns its thumb green otherwise. */
const BROWSER_COLORS = { activeThumbColor: Colors.text.primary };

interface Props {
  label: string;
  value: boolean;
  onChange: (value: boolean) => void;
  disabled?: boolean;
}

/** The app's switch; `label` is for screen readers. */
export const AppSwitch = ({ label, value, onChange, disabled }: Props) => (
  <Switch
    {...BROWSER_COLORS}
    aria-label={label}
    value={value}
    disabled={disabled}
    onValueChange={onChange}
    trackColor={{ false: Colors.bg.card3, true: Colors.brand.primary }}
    thumbColor={Colors.text.primary}
  />
);
