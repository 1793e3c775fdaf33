import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { AppText, Colors, Spacing, TextLink, Typography } from "@/ui";
import { DrawnText } from "@/ui/DrawnText";
import { askedFirst } from "./askedFirst";

const FIRST = 3;
const MORE = 10;

interface Props {
  empty: string;
  /** What the user said of the dream that he looks for: it comes first. */
  about?: string;
}

/** The diary in a card of the conversation: the newest dreams, and more of them by touch. */
export function DreamList({ empty, about = "" }: Props) {
  const all = useStored(dreamDiary);
  const diary = askedFirst(about, all);
  const [count, setCount] = useState(FIRST);
  if (!diary.length) return <AppText style={styles.note}>{empty}</AppText>;
  return (
    <View style={styles.list}>
      {diary.slice(0, count).map(({ id, date, text, tags }) => (
        <View key={id} accessible>
          <AppText style={styles.note}>{[date, ...tags].join(" · ")}</AppText>
          <DrawnText numberOfLines={2} style={styles.text}>
            {text}
          </DrawnText>
        </View>
      ))}
      {count < diary.length ? (
        <TextLink label={`更早的梦（${diary.length - count}）`} onPress={() => setCount(count + MORE)} />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: Spacing.md },
  note: { ...Typography.styles.caption, color: Colors.text.muted },
  text: { ...Typography.styles.secondary, color: Colors.text.secondary },
});
