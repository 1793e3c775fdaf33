import { type StyleProp, StyleSheet, type TextStyle } from "react-native";
import { AppText, Colors, Typography } from "@/ui";
import { useDrawings } from "@/ui/DrawnText";

interface Props {
  text: string;
  stageDirection?: string;
  style?: StyleProp<TextStyle>;
}

const EMPHASIS = /\*\*(.+?)\*\*/;

/** A reply with its aside, quieter, before the words; what stands between double asterisks is emphasised. */
export function ChatBubbleRichText({ text, stageDirection, style }: Props) {
  const draw = useDrawings();
  return (
    <AppText style={style}>
      {stageDirection ? <AppText style={styles.aside}>（{stageDirection}）</AppText> : null}
      {text.split(EMPHASIS).map((part, index) =>
        index % 2 ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one text never change places
          <AppText key={index} style={styles.emphasis}>
            {part}
          </AppText>
        ) : (
          draw(part)
        ),
      )}
    </AppText>
  );
}

const styles = StyleSheet.create({
  aside: { fontSize: Typography.size.caption, lineHeight: 18, color: Colors.text.muted },
  emphasis: { fontWeight: Typography.weight.semibold },
});
