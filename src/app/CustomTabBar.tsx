/*
 * Draws the row of tabs at the bottom and reports taps, without keeping the chosen tab itself:
 * `activeTab` comes from the parent, and `onPress` hands the tapped tab back. Window width and
 * reading scale decide the spacing, while `isDark` swaps the colours of the bar and its items.
 */
import { StyleSheet, View } from "react-native";
import type { EdgeInsets } from "react-native-safe-area-context";
import { NightColors } from "@/features/talk/cbti/nightLook";
import { AppText, Colors, Pressable, Typography, useReadingWindow } from "@/ui";
import { Compass, House, MessageCircle, ShoppingBag, Watch } from "@/ui/lineIcons";
import type { TabName } from "./tabs";

interface Item {
  tab: TabName;
  label: string;
  Icon: typeof House;
}

/**
 * The order here is the order on the screen. Each `tab` also serves as the React key, so none may
 * appear twice.
 */
const ITEMS: Item[] = [
  { tab: "home", label: "首页", Icon: House },
  { tab: "devices", label: "设备", Icon: Watch },
  { tab: "companion", label: "Velmo", Icon: MessageCircle },
  { tab: "discover", label: "发现", Icon: Compass },
  { tab: "shop", label: "推荐", Icon: ShoppingBag },
];

interface ItemProps extends Item {
  selected: boolean;
  isDark: boolean;
  /**
   * Takes the tab as its argument, so that one and the same function can be passed to every item;
   * a closure made for each would be a new prop at each drawing.
   */
  onPress: (tab: TabName) => void;
}

/** One tab, drawn by itself so that a tap draws only the two that change. */
function TabItem({ tab, label, Icon, selected, isDark, onPress }: ItemProps) {
  const dayColor = selected ? Colors.brand.primaryLight : Colors.text.secondary;
  // In the dark the selected tab is told apart by colour, stroke and font alone, as the glowing
  // background belongs to the day look.
  const color = isDark ? (selected ? NightColors.ember : NightColors.text) : dayColor;
  return (
    <Pressable
      role="tab"
      aria-selected={selected}
      aria-label={label}
      onPress={() => onPress(tab)}
      style={({ pressed }) => [styles.item, selected && !isDark && styles.selected, pressed && styles.pressed]}
    >
      <View style={styles.icon}>
        <Icon size={19} color={color} strokeWidth={selected ? 2 : 1.7} />
      </View>
      <AppText numberOfLines={1} style={[styles.label, selected && styles.selectedLabel, { color }]}>
        {label}
      </AppText>
    </Pressable>
  );
}

interface Props {
  activeTab: TabName;
  onPress: (tab: TabName) => void;
  insets: EdgeInsets;
  /** Whether the bar is dark, as the tab above it is. */
  isDark: boolean;
}

export function CustomTabBar({ activeTab, onPress, insets, isDark }: Props) {
  const { width, readingScale } = useReadingWindow();
  // Large text needs the room as much as a small window does: 390 wide at a scale of 1.5 counts as
  // narrow, 361 at 1.4 doesn't.
  const narrow = width <= 360 || readingScale >= 1.5;
  // At a width of 360 the margins take 12 and the padding 4, which leaves 344, or nearly 69 for
  // each of the five tabs; the wide spacing would leave under 66.
  const edge = narrow ? 6 : 10;
  return (
    <View
      role="tablist"
      style={[
        styles.bar,
        isDark && styles.dark,
        { marginHorizontal: edge, paddingHorizontal: narrow ? 2 : 6, paddingBottom: insets.bottom + 6 },
      ]}
    >
      {ITEMS.map((item) => (
        <TabItem key={item.tab} {...item} selected={item.tab === activeTab} isDark={isDark} onPress={onPress} />
      ))}
    </View>
  );
}

/**
 * Heights are minimums, so the bar can grow with large text. The bottom padding is missing here
 * because it depends on the device: an inset of 34 gives 40.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: "row",
    minHeight: 72,
    marginBottom: 10,
    paddingTop: 6,
    borderRadius: 24,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: "rgba(255,255,255,0.10)",
    backgroundColor: Colors.bg.card,
  },
  dark: { borderColor: NightColors.border, backgroundColor: NightColors.background },
  item: {
    flex: 1,
    minHeight: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 15,
    paddingVertical: 4,
  },
  selected: { backgroundColor: Colors.brand.primaryGlow },
  pressed: { opacity: 0.7 },
  icon: { width: 32, height: 32, alignItems: "center", justifyContent: "center" },
  label: { ...Typography.styles.caption, fontFamily: Typography.fontFamily.bodyMedium },
  selectedLabel: { fontFamily: Typography.fontFamily.bodySemibold },
});
