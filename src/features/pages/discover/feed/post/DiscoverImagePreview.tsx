/*
 * Shows the photos of a post full screen, one page to a photo, and counts them in the header. The
 * list's scroll position sets the page number, and the measured room below the header sets the
 * height of the photos.
 */
import { useState } from "react";
import { FlatList, type NativeScrollEvent, type NativeSyntheticEvent, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useOpening } from "@/features/pages/dreams/useOpening";
import { AppModal, AppText, IconButton, type PageProps, Typography, useReadingWindow } from "@/ui";
import { DiscoverFeedImage } from "./DiscoverFeedImage";

type Props = PageProps<"postPhotos">;

/**
 * The list can open at a later photo without drawing those before it, because getItemLayout works
 * out each offset: with a width of 400, photo 3 starts at 1200.
 */
function Photos({ images, index, onClose }: Props) {
  const { top, bottom } = useSafeAreaInsets();
  const { width } = useReadingWindow();
  const [page, setPage] = useState(index);
  // Stays 0 until the pager has been laid out; the photos get their real height with the next
  // drawing.
  const [height, setHeight] = useState(0);
  // The number changes halfway between two photos: at a width of 400, an offset of 190 is still
  // page 0 and 210 is page 1. Pulling past either end gives offsets out of range, hence the
  // limits.
  const follow = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
    setPage(Math.min(images.length - 1, Math.max(0, Math.round(nativeEvent.contentOffset.x / width))));
  return (
    <View style={[styles.window, { paddingTop: top + 8, paddingBottom: bottom }]}>
      <View style={styles.header}>
        <IconButton icon="x" color="#FFFFFF" accessibilityLabel="关闭图片预览" onPress={onClose} />
        <AppText style={styles.count}>{images.length ? `${page + 1} / ${images.length}` : ""}</AppText>
        <View style={styles.balance} />
      </View>
      <View style={styles.pager} onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}>
        <FlatList
          horizontal
          pagingEnabled
          data={images}
          keyExtractor={(uri, at) => `${at} ${uri}`}
          renderItem={({ item, index: at }) => (
            <DiscoverFeedImage uri={item} index={at} resizeMode="contain" style={{ width, height }} />
          )}
          getItemLayout={(_, at) => ({ index: at, length: width, offset: at * width })}
          initialScrollIndex={index}
          initialNumToRender={1}
          windowSize={3}
          showsHorizontalScrollIndicator={false}
          scrollEventThrottle={16}
          onScroll={follow}
        />
      </View>
    </View>
  );
}

/** The photos of one post, a page each. */
export default function DiscoverImagePreview(props: Props) {
  // Photos takes its index only when it is mounted. A changed key mounts it anew, so page number
  // and list start at the photo that was asked for.
  const opening = useOpening(props.visible);
  return (
    <AppModal visible={props.visible} animationType="fade" onRequestClose={props.onClose} aria-label="图片预览">
      <Photos key={opening} {...props} />
    </AppModal>
  );
}

/**
 * The balance is an empty box opposite the close button, which keeps the count near the middle.
 */
const styles = StyleSheet.create({
  window: { flex: 1, backgroundColor: "#000000" },
  header: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", paddingHorizontal: 8 },
  count: { ...Typography.styles.input, fontSize: 15, fontWeight: "600", color: "#FFFFFF" },
  balance: { width: 44, height: 44 },
  pager: { flex: 1 },
});
