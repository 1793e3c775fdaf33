import { Children, type ReactElement, type ReactNode, type Ref } from "react";
import { FlatList, RefreshControl, type StyleProp, View, type ViewStyle } from "react-native";
import { Colors } from "./theme";

export type PageListHandle = FlatList<ReactElement>;

interface Props {
  ref?: Ref<PageListHandle>;
  /** Lists within the list are rows of it too; those of a `map` need keys, as always. */
  rows: readonly ReactNode[];
  contentContainerStyle?: StyleProp<ViewStyle>;
  /** False while a finger drags something on the page. */
  scrollEnabled?: boolean;
  /** The user pulls the page down for what is new. */
  onRefresh?: () => void;
  isRefreshing?: boolean;
  /** What stands above the rows; always drawn. */
  children?: ReactNode;
}

/** About a screen of cards. */
const FIRST_ROWS = 6;
/** The screen itself, and two in each direction. */
const DRAWN_SCREENS = 5;

/** Scrolls many rows, or such that grow with time: only those near the screen are drawn. */
export function PageList(props: Props) {
  const { ref, rows, contentContainerStyle, scrollEnabled = true, onRefresh, isRefreshing = false, children } = props;
  const { primaryLight } = Colors.brand;
  return (
    <FlatList
      ref={ref}
      data={Children.toArray(rows) as ReactElement[]}
      renderItem={({ item }) => item}
      keyExtractor={({ key }) => `${key}`}
      ListHeaderComponent={<View>{children}</View>}
      initialNumToRender={FIRST_ROWS}
      maxToRenderPerBatch={FIRST_ROWS}
      windowSize={DRAWN_SCREENS}
      showsVerticalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      automaticallyAdjustKeyboardInsets
      contentContainerStyle={contentContainerStyle}
      scrollEnabled={scrollEnabled}
      refreshControl={
        onRefresh && (
          <RefreshControl
            refreshing={isRefreshing}
            onRefresh={onRefresh}
            tintColor={primaryLight}
            colors={[primaryLight]}
            progressBackgroundColor={Colors.bg.card2}
          />
        )
      }
    />
  );
}
