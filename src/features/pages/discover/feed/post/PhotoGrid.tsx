/*
 * Lays out a post's photos in rows of one, two or three, and opens the full-screen preview at the
 * photo that is touched.
 */
import { StyleSheet, View } from "react-native";
import type { DisplayedImage } from "@/features/play/social/posts/types";
import { Colors, openPage } from "@/ui";
import { PHOTO_GAP } from "../publish/options";
import { DiscoverFeedImage } from "./DiscoverFeedImage";

/** A row that isn't full is shared by the photos it has. */
function sizeOf(count: number) {
  // The widths leave room for the gaps, and flexGrow fills what remains. Four photos make two rows
  // of two; five make a row of three, and the last two share the second row.
  if (count === 1) return { height: 200, flexBasis: "100%" } as const;
  return count === 2 || count === 4
    ? ({ height: 160, flexBasis: "48%" } as const)
    : ({ height: 120, flexBasis: "31%" } as const);
}

export function PhotoGrid({ images }: { images: readonly DisplayedImage[] }) {
  const size = sizeOf(images.length);
  // The preview gets the whole list with the index, so one can page on from there.
  const uris = images.map(({ uri }) => uri);
  return (
    <View style={styles.grid}>
      {images.map(({ uri }, index) => (
        <DiscoverFeedImage
          // biome-ignore lint/suspicious/noArrayIndexKey: the same photo may stand there twice
          key={`${index} ${uri}`}
          uri={uri}
          index={index}
          style={[styles.photo, size]}
          onPreview={() => openPage("postPhotos", { images: uris, index })}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: "row", flexWrap: "wrap", gap: PHOTO_GAP },
  photo: { flexGrow: 1, borderRadius: 15, backgroundColor: Colors.bg.card3 },
});
