import { StyleSheet, View } from "react-native";
import { useTakesPress } from "./pressing";
import { useScreenShown } from "./screenShown";
import { useSettled } from "./useSettled";

interface Props {
  color: string;
  onPress: () => void;
}

/** What lies around a sheet, and puts it away. No button: it must never take the focus. */
export function Shade({ color, onPress }: Props) {
  const isSettled = useSettled(useScreenShown());
  const takesPress = useTakesPress();
  return (
    <View
      aria-hidden
      onStartShouldSetResponder={() => true}
      onResponderRelease={(event) => {
        if (isSettled && takesPress(event)) onPress();
      }}
      style={[StyleSheet.absoluteFill, { backgroundColor: color }]}
    />
  );
}
