/*
 * Shows the photos chosen for a draft as square tiles, each with a button to remove it, and a last
 * tile that adds more. It keeps no list itself: photos come in as a prop, and presses go to the
 * functions that change the draft. Both kinds of button are disabled during sending.
 */
import { StyleSheet, View } from "react-native";
import { DreamPanelImage } from "@/features/talk/dreams/DreamPanelImage";
import { AppText, Colors, h5Styles, Layout, Pressable, Spacing, useReadingWindow } from "@/ui";
import { Plus, X } from "@/ui/lineIcons";
import type { DraftPhoto } from "./drafts";
import { MOST_PHOTOS, PHOTO_GAP } from "./options";
import { pickPhotos, removePhoto } from "./photos";
import { publishStyles } from "./publishChoices";

const PER_ROW = 3;

/** What goes with the post, three in a row. */
export function PublishPhotos({ photos, isSending }: { photos: readonly DraftPhoto[]; isSending: boolean }) {
  // The width is worked out from the window, not measured, so the tiles have their size at the
  // first drawing. The column's limit applies on wide screens, and the margin is taken off on both
  // sides.
  const width = Math.min(useReadingWindow().width, Layout.column.maxWidth) - 2 * Spacing.lg;
  // Three tiles have two gaps between them: with a width of 340 and a gap of 8, (340 - 16) / 3
  // gives 108. Rounding down matters, as tiles even slightly too wide would push the third into
  // the next row.
  const side = Math.floor((width - (PER_ROW - 1) * PHOTO_GAP) / PER_ROW);
  // A photo is removed by its place, because the same address may stand there twice. The adding
  // tile vanishes once MOST_PHOTOS is reached.
  return (
    <View style={publishStyles.part}>
      <AppText style={publishStyles.label}>{`选择图片（${photos.length}/9）`}</AppText>
      <View style={styles.grid}>
        {photos.map(({ uri }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same photo may have been chosen twice
          <View key={`${index} ${uri}`} role="group" aria-label={`图片 ${index + 1}`}>
            <DreamPanelImage uri={uri} width={side} height={side} />
            <Pressable
              role="button"
              aria-label="移除图片"
              disabled={isSending}
              onPress={() => removePhoto(index)}
              style={styles.removeArea}
            >
              <View style={styles.remove}>
                <X size={12} color="#FFFFFF" />
              </View>
            </Pressable>
          </View>
        ))}
        {photos.length < MOST_PHOTOS ? (
          <Pressable
            role="button"
            aria-label="添加图片"
            disabled={isSending}
            onPress={() => void pickPhotos()}
            style={({ pressed }) => [styles.add, { width: side, height: side }, pressed && h5Styles.pressed]}
          >
            <Plus size={24} color={Colors.text.muted} />
          </Pressable>
        ) : null}
      </View>
    </View>
  );
}

/**
 * The dark circle is only 20 wide, but the area that takes the touch is 44, laid over the photo's
 * upper right corner.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: "row", flexWrap: "wrap", gap: PHOTO_GAP },
  removeArea: { position: "absolute", top: 0, right: 0, width: 44, height: 44, alignItems: "flex-end", padding: 4 },
  remove: {
    width: 20,
    height: 20,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 10,
    backgroundColor: "rgba(0,0,0,0.6)",
  },
  add: {
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1,
    borderStyle: "dashed",
    borderColor: "rgba(255,255,255,0.2)",
    borderRadius: 8,
  },
});
