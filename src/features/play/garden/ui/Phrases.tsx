import { type StyleProp, StyleSheet, type TextStyle, View } from "react-native";
import { AppText } from "@/ui";

interface Props {
  text: string;
  style?: StyleProp<TextStyle>;
  isCentred?: boolean;
}

/** A line with " · " in it, which breaks only there when the user reads large letters. */
export function Phrases({ text, style, isCentred = false }: Props) {
  const phrases = text.split(" · ");
  return (
    <View style={[styles.line, isCentred && styles.centred]}>
      {phrases.map((phrase, index) => (
        <AppText key={phrase} style={style}>
          {index < phrases.length - 1 ? `${phrase} ·` : phrase}
        </AppText>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: "row", flexWrap: "wrap", columnGap: 4 },
  centred: { justifyContent: "center" },
});
