/*
 * Holds the small pieces the shop's pages are built from: count badge, category tabs, search bar
 * and shortcut row. They keep no state of their own; the chosen tab, the search text and the
 * counts come in as props, and taps and typing go back through callbacks. The search bar does one
 * thing more and hands its text to hearDanger when the field loses focus.
 */
import { ScrollView, StyleSheet, View } from "react-native";
import { SHOP_CATEGORIES } from "@/features/play/shop/catalogue";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { AppText, AppTextInput, Colors, H5IconTile, h5Styles, type KitIcon, Pressable, Radius, Spacing } from "@/ui";
import { Bell, Package, Search, ShoppingCart, Sparkles } from "@/ui/lineIcons";

/**
 * Zero draws nothing, 99 is printed as it is, and 100 becomes "99+". The badge is hidden from
 * screen readers, so a count that should be heard belongs in the label of the button around it.
 */
export const Badge = ({ count }: { count: number }) =>
  count > 0 ? (
    <View aria-hidden style={styles.badge}>
      <AppText style={styles.badgeText}>{count > 99 ? "99+" : count}</AppText>
    </View>
  ) : null;

/**
 * Taps are "handled", so a category can be chosen while the keyboard is up; by default the first
 * tap would only close it.
 */
export const ShopCategoryTabs = ({ activeId, onChange }: { activeId: string; onChange: (id: string) => void }) => (
  <ScrollView
    horizontal
    nestedScrollEnabled
    role="tablist"
    keyboardShouldPersistTaps="handled"
    showsHorizontalScrollIndicator={false}
    contentContainerStyle={styles.tabs}
  >
    {SHOP_CATEGORIES.map(({ id, label }) => {
      // One comparison drives the spoken state, the chip and its label, so they can't disagree. An
      // activeId that matches no category leaves every tab unselected.
      const isActive = id === activeId;
      return (
        <Pressable
          key={id}
          role="tab"
          aria-selected={isActive}
          aria-label={label}
          onPress={() => onChange(id)}
          style={[h5Styles.chip, isActive && h5Styles.chipSelected]}
        >
          <AppText style={[h5Styles.chipLabel, isActive && h5Styles.chipLabelSelected]}>{label}</AppText>
        </Pressable>
      );
    })}
  </ScrollView>
);

interface SearchProps {
  value: string;
  onChangeText: (text: string) => void;
}

/**
 * The bar takes focus as soon as it is mounted, so opening the search brings up the keyboard. The
 * caller filters with each letter through onChangeText, but hearDanger gets the text only on blur,
 * when it is likely whole and not a half-typed word. Its result isn't awaited.
 */
export const ShopSearchBar = ({ value, onChangeText }: SearchProps) => (
  <View style={styles.search}>
    <Search size={18} color={Colors.text.muted} />
    <AppTextInput
      aria-label="搜索商品或店铺"
      value={value}
      onChangeText={onChangeText}
      onBlur={() => void hearDanger(value)}
      placeholder="搜索商品、店铺"
      placeholderTextColor={Colors.text.muted}
      returnKeyType="search"
      clearButtonMode="while-editing"
      autoFocus
      style={[h5Styles.field, styles.searchField]}
    />
  </View>
);

/**
 * Says that something is unread without saying how much, since only a yes or no is known here.
 */
const Dot = () => <View style={styles.dot} />;

/**
 * The caller must have a page for each of these keys. A new one needs an entry in SHORTCUTS and in
 * the caller's table, where the type check will ask for it.
 */
type ShortcutKey = "orders" | "cart" | "energy" | "messages";
/**
 * The order here is the order on screen.
 */
const SHORTCUTS: { key: ShortcutKey; label: string; Icon: KitIcon }[] = [
  { key: "orders", label: "订单", Icon: Package },
  { key: "cart", label: "购物车", Icon: ShoppingCart },
  { key: "energy", label: "能量", Icon: Sparkles },
  { key: "messages", label: "消息", Icon: Bell },
];

interface ShortcutProps {
  cartCount: number;
  messageUnread: boolean;
  onPress: (key: ShortcutKey) => void;
}

/**
 * Only two tiles can carry a mark: the cart its count, and messages a dot while something is
 * unread. Orders and energy get null.
 */
export const ShopUserShortcuts = ({ cartCount, messageUnread, onPress }: ShortcutProps) => (
  <View style={styles.shortcuts}>
    {SHORTCUTS.map(({ key, label, Icon }) => (
      <H5IconTile
        plain
        key={key}
        Icon={Icon}
        title={label}
        badge={key === "cart" ? <Badge count={cartCount} /> : key === "messages" && messageUnread ? <Dot /> : null}
        onPress={() => onPress(key)}
        style={styles.shortcut}
      />
    ))}
  </View>
);

/**
 * Badge and dot are placed absolutely, so they lie over a corner of their parent and take no room
 * in its layout. The badge has a minimum width but no fixed one, which lets "99+" widen it.
 */
const styles = StyleSheet.create({
  badge: {
    position: "absolute",
    top: -7,
    right: -7,
    minWidth: 18,
    alignItems: "center",
    paddingHorizontal: 4,
    borderRadius: Radius.pill,
    backgroundColor: "#C93B45",
  },
  badgeText: { fontSize: 11, lineHeight: 17, fontWeight: "600", color: Colors.text.onPrimary },
  dot: {
    position: "absolute",
    top: 2,
    right: 2,
    width: 8,
    height: 8,
    borderRadius: 4,
    backgroundColor: Colors.semantic.error,
  },
  tabs: { gap: Spacing.sm },
  search: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  searchField: { flex: 1 },
  shortcuts: { flexDirection: "row", gap: Spacing.sm },
  shortcut: { flex: 1, minWidth: 0 },
});
