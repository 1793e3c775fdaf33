import { StyleSheet, View } from "react-native";
import { useScreenShown } from "./screenShown";
import { useSettled } from "./secondTap";

interface Props {
  color: string;
  onPress: () => void;
}

/** What lies around a sheet, and puts it away. No button: it must never take the focus. */
export function Shade({ color, onPress }: Props) {
  const isSettled = useSettled(useScreenShown());
  return (
    <View
      aria-hidden
      onStartShouldSetResponder={() => true}
      onResponderRelease={isSettled ? onPress : undefined}
      style={[StyleSheet.absoluteFill, { backgroundColor: color }]}
    />
  );
}
