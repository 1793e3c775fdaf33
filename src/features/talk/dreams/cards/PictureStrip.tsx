import { ScrollView, StyleSheet, View } from "react-native";
import { AppText, Colors, Spacing, Typography, useReadingWindow } from "@/ui";
import { DreamPanelImage } from "../DreamPanelImage";
import type { Picture } from "./pictures";

const WIDTH = 120;
const HEIGHT = 88;

interface Props {
  pictures: readonly Picture[];
  /** The captions are the beginnings of what was just read: nobody hears them twice. */
  isRetold?: boolean;
}

/** Pictures side by side, each with the words below it. */
export function PictureStrip({ pictures, isRetold }: Props) {
  // Words that grow need a wider picture above them.
  const grown = Math.min(useReadingWindow().readingScale, 1.5);
  const width = Math.round(WIDTH * Math.max(1, grown));
  const height = Math.round((width * HEIGHT) / WIDTH);
  return (
    <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.strip}>
      {pictures.map(({ uri, caption }, index) => (
        <View key={uri} style={{ width }}>
          <DreamPanelImage uri={uri} width={width} height={height} />
          {caption ? (
            <AppText numberOfLines={1} aria-hidden={isRetold} style={styles.caption}>
              {`${index + 1}. ${caption}`}
            </AppText>
          ) : null}
        </View>
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  strip: { gap: Spacing.sm },
  caption: { ...Typography.styles.caption, marginTop: 6, color: Colors.text.secondary },
});
