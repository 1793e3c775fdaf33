import { type StyleProp, StyleSheet, type TextStyle, View } from "react-native";
import { AppText } from "@/ui";
import { DrawnEmoji, drawingOf } from "@/ui/DrawnEmoji";
import { Ink } from "./cards/paper";

interface Props {
  /** "🌊 涌梦": kept with the dream as it was, and the AI may have named it otherwise. */
  name: string;
  size?: number;
  style?: StyleProp<TextStyle>;
}

/** What the dreams of the coming night may be like. */
export function DreamWeatherName({ name, size = 16, style }: Props) {
  const [emoji = "", ...words] = name.split(" ");
  const isDrawn = drawingOf(emoji) !== undefined;
  return (
    <View style={styles.row}>
      {isDrawn ? <DrawnEmoji emoji={emoji} size={size} color={Ink.accent} /> : null}
      <AppText style={style}>{isDrawn ? words.join(" ") : name}</AppText>
    </View>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: "row", alignItems: "center", gap: 6 } });
