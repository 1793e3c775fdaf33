/*
 * Shows a dream's pictures in order below their captions, with their number and, where allowed, a
 * link to have them painted again.
 */
import { StyleSheet, View } from "react-native";
import { DreamPanelImage } from "@/features/talk/dreams/DreamPanelImage";
import { AppText, Colors, Figure, Spacing, TextLink, Typography } from "@/ui";

interface Props {
  pictures: readonly string[];
  /**
   * Belongs to the pictures by position: the second caption goes with the second picture.
   */
  captions: readonly string[];
  /**
   * Left out when painting is not possible; the link then disappears instead of standing there
   * disabled.
   */
  onRepaint?: () => void;
}

export function Pictures({ pictures, captions, onRepaint }: Props) {
  return (
    <View style={styles.list}>
      <View style={styles.heading}>
        <AppText style={styles.label}>{`梦境插画 · 共 ${pictures.length} 幅`}</AppText>
        {onRepaint ? <TextLink label="重新生成插画" onPress={onRepaint} /> : null}
      </View>
      {pictures.map((uri, index) => {
        // Counts from 1 for the reader. A missing caption leaves just the number, as in "第 2 幅 ·
        // ". The line is both shown and used as the figure's label, so both say the same.
        const line = `第 ${index + 1} 幅 · ${captions[index] ?? ""}`;
        // The uri is the key, so the pictures of one dream must have different uris.
        return (
          <Figure key={uri} label={line} style={styles.picture}>
            <AppText style={styles.caption}>{line}</AppText>
            <DreamPanelImage uri={uri} width={280} height={180} borderRadius={12} />
          </Figure>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  list: { marginTop: Spacing.xl, gap: Spacing.md },
  heading: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", gap: Spacing.sm },
  label: { ...Typography.styles.secondary, color: Colors.text.secondary },
  picture: { alignItems: "center", gap: Spacing.xs },
  caption: { ...Typography.styles.caption, color: Colors.text.muted },
});
