/*
 * Draws the shop tab: header tools, search, shortcuts, one featured product, categories and the
 * product list. The catalogue comes from useCatalogue, while category and query are kept here and
 * narrow it on each render. The filtered list feeds everything below: the featured card, the rows,
 * the count and the choice of an empty text. Taps end in openPage calls or in addOne, so this
 * screen changes no order itself. A productId passed in is turned into a product page opened above
 * the tab.
 */
import { type ReactNode, useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useStored } from "@/core/useStored";
import { countPieces } from "@/features/play/shop/cart";
import { filterShopProducts, getCategoryEmptyHint, getCategoryLabel } from "@/features/play/shop/catalogue";
import { shop } from "@/features/play/shop/shopState";
import type { ShopProduct } from "@/features/play/shop/types";
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";
import { useInboxUnread } from "@/features/user/notifications/useInbox";
import { hasCompletedQuestionnaire, sleepPersona } from "@/features/user/profile/personaStore";
import { defaultProfile, userProfile } from "@/features/user/profile/profileStore";
import {
  AppText,
  BusyRow,
  Colors,
  choiceState,
  EmptyState,
  EnergyGlyph,
  H5SectionHeader,
  H5TabHeader,
  H5VisualCard,
  h5Styles,
  Layout,
  openPage,
  PageList,
  type PageProps,
  Pressable,
  Spacing,
  Typography,
  useStackedLayout,
} from "@/ui";
import { Search, Shield, ShoppingBag, ShoppingCart } from "@/ui/lineIcons";
import { ProductCard } from "./ProductCard";
import { Badge, ShopCategoryTabs, ShopSearchBar, ShopUserShortcuts } from "./shopParts";
import { addOne, useBalance, useCatalogue } from "./useCatalogue";

/**
 * The keys match those of the shortcuts in shopParts, whose tap is looked up here as WAYS[key].
 * The header tools use the same entries, so both ways lead to one page.
 */
const WAYS = {
  orders: () => openPage("shopOrders"),
  cart: () => openPage("shopCart"),
  energy: () => openPage("energyWallet"),
  messages: () => openPage("inbox"),
};
const openProduct = (productId: string) => openPage("shopProduct", { productId });
/**
 * Goes to checkout with one piece and leaves the cart as it is.
 */
const buy = (productId: string) => openPage("checkout", { lines: [{ productId, quantity: 1 }], fromCart: false });

interface ToolProps {
  label: string;
  /**
   * Left undefined for a plain button. False still counts as a choice: the tool is then announced
   * as one that is off.
   */
  isOn?: boolean;
  onPress: () => void;
  children: ReactNode;
}

/**
 * The children are icons or bare numbers, so the label has to say what the button does.
 */
const Tool = ({ label, isOn, onPress, children }: ToolProps) => (
  <Pressable
    role="button"
    aria-label={label}
    {...(isOn !== undefined && choiceState(isOn))}
    onPress={onPress}
    style={({ pressed }) => [h5Styles.chip, isOn && h5Styles.chipSelected, pressed && h5Styles.pressed]}
  >
    {children}
  </Pressable>
);

function Tools({
  cartCount,
  isSearching,
  onSearch,
}: {
  cartCount: number;
  isSearching: boolean;
  onSearch: () => void;
}) {
  // Formatted once, so the spoken label and the printed number agree.
  const balance = formatEnergyFull(useBalance());
  return (
    <>
      <Tool label={`能量余额 ${balance}`} onPress={WAYS.energy}>
        <EnergyGlyph size={15} />
        <AppText style={styles.balance}>{balance}</AppText>
      </Tool>
      <Tool label={isSearching ? "收起搜索" : "搜索商品"} isOn={isSearching} onPress={onSearch}>
        <Search size={18} color={Colors.text.primary} />
      </Tool>
      <Tool label={`购物车，${cartCount} 件商品`} onPress={WAYS.cart}>
        <View>
          <ShoppingCart size={18} color={Colors.text.primary} />
          <Badge count={cartCount} />
        </View>
      </Tool>
    </>
  );
}

/**
 * Ties a card to its product's id. The key is needed because the cards come out of a map in
 * toRows.
 */
const toCard = (product: ShopProduct, fullWidth: boolean) => (
  <ProductCard
    key={product.id}
    product={product}
    fullWidth={fullWidth}
    onPress={() => openProduct(product.id)}
    onAddToCart={() => void addOne(product.id)}
    onBuyNow={() => buy(product.id)}
  />
);

/** Products two in a row, or one where letters are large. */
function toRows(products: readonly ShopProduct[], perRow: number): ReactNode[] {
  // Each product either starts a row or yields an empty array, which flatMap removes. Five
  // products at two a row start rows at index 0, 2 and 4.
  return products.flatMap((first, index) => {
    if (index % perRow) return [];
    // The slice stops at the end of the list, so the last of five products stands alone. An empty
    // flexible View then fills the other half, or the card would stretch over the whole row.
    const row = products.slice(index, index + perRow);
    return (
      <View key={first.id} style={styles.row}>
        {row.map((product) => toCard(product, perRow === 1))}
        {row.length < perRow ? <View style={styles.gap} /> : null}
      </View>
    );
  });
}

/** What the user needs. Who was never asked has no type of his own. */
function useNeed(): string {
  const { sleepType } = useStored(userProfile);
  const hasAnswered = useStored(sleepPersona, hasCompletedQuestionnaire);
  // A sleepType equal to the default proves nothing, as it may never have been chosen. It is named
  // only if the questionnaire is done or the type differs from the default; otherwise the general
  // wording is used.
  return hasAnswered || sleepType !== defaultProfile.sleepType ? `「${sleepType}」真实需求` : "睡眠需求";
}

/** What helps to sleep, from the server's catalogue. Nothing is drawn before the first visit. */
export default function ShopScreen(props: PageProps<"shop">) {
  const [isVisited, setVisited] = useState(props.visible);
  // Set during render, so the first visit draws without an empty frame. It is never set back:
  // after the visit Shop stays mounted while hidden and keeps its category and query.
  if (props.visible && !isVisited) setVisited(true);
  return isVisited ? <Shop {...props} /> : null;
}

function Shop({ visible, productId }: PageProps<"shop">) {
  const insets = useSafeAreaInsets();
  const { products, state, reload } = useCatalogue(visible);
  const need = useNeed();
  const cartCount = useStored(shop, ({ cart }) => countPieces(cart));
  const hasUnread = useInboxUnread();
  // Large letters leave no room for two cards side by side. The same number later tells each card
  // whether it has the row to itself.
  const perRow = useStackedLayout() ? 1 : 2;
  // The id of a category, which must be one that filterShopProducts knows. This one also allows a
  // featured product.
  const [category, setCategory] = useState("recommend");
  const [query, setQuery] = useState("");
  // Only decides whether the search bar is drawn; the filter looks at query.
  const [isSearching, setSearching] = useState(false);

  useEffect(() => {
    // Opening the plain tab clears productId, which runs this effect again, and that second run
    // ends here.
    if (!productId) return;
    // The wish is taken back at once, or the product would open again with the next visit.
    openPage("shop");
    // Comes after the tab is opened, so the product page lies on top of it.
    openProduct(productId);
  }, [productId]);

  // Spaces alone don't count as a search, so the featured card and the category's title stay.
  const hasQuery = query.trim() !== "";
  const listed = filterShopProducts(products, category, query);
  // The first listed product, and only in the untouched recommend view. It is not taken out of
  // listed, so it appears in the rows too. An empty list gives undefined and no card.
  const featured = category === "recommend" && !hasQuery ? listed[0] : undefined;
  // True while there is nothing to show and no answer yet. Products already at hand stay listed
  // even if a later load fails.
  const isUnread = !products.length && state !== "ready";

  // The single row shown when listed is empty. The order matters: without the isUnread tests, a
  // catalogue still on its way would be reported as having no products. Each result has a key
  // because it is passed inside an array.
  function empty() {
    if (isUnread && state === "loading") return <BusyRow key="busy" text="正在打开商城…" />;
    if (isUnread) {
      const subtitle = "请检查网络后再试";
      return (
        <EmptyState
          key="failed"
          icon="shop"
          title="没有连上商城"
          subtitle={subtitle}
          actionLabel="重新加载"
          onAction={reload}
        />
      );
    }
    // Here the catalogue has been read, or has products that the filter left out. A search that
    // finds nothing gets its own title, while the hint below follows the category in both cases.
    const title = hasQuery ? "未找到相关商品" : "暂无商品";
    return <EmptyState key="empty" icon="shop" title={title} subtitle={getCategoryEmptyHint(category)} />;
  }

  return (
    <PageList
      rows={listed.length ? toRows(listed, perRow) : [empty()]}
      contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + 148 }]}
    >
      <View style={styles.head}>
        <H5TabHeader
          eyebrow="Velmo严选"
          title="推荐"
          trailing={
            <Tools cartCount={cartCount} isSearching={isSearching} onSearch={() => setSearching(!isSearching)} />
          }
        />
        {isSearching ? <ShopSearchBar value={query} onChangeText={setQuery} /> : null}
        <ShopUserShortcuts cartCount={cartCount} messageUnread={hasUnread} onPress={(key) => WAYS[key]()} />
        {featured ? (
          <H5VisualCard
            Icon={ShoppingBag}
            kicker="本周严选"
            title={featured.name}
            caption={featured.aiReason || featured.summary || ""}
            action="查看详情"
            onPress={() => openProduct(featured.id)}
          />
        ) : null}
        <ShopCategoryTabs activeId={category} onChange={setCategory} />
        <View style={styles.note}>
          <Shield size={16} strokeWidth={1.7} color={Colors.semantic.success} />
          <View style={h5Styles.hubTexts}>
            <AppText style={styles.noteTitle}>推荐依据透明</AppText>
            <AppText style={styles.noteText}>{`结合${need}与设备兼容性，不根据单晚低分制造焦虑。`}</AppText>
          </View>
        </View>
      </View>
      <View style={styles.section}>
        <View style={styles.gap}>
          <H5SectionHeader title={hasQuery ? "搜索结果" : getCategoryLabel(category)} />
        </View>
        {listed.length ? <AppText style={styles.noteText}>{`${listed.length} 件`}</AppText> : null}
      </View>
    </PageList>
  );
}

/**
 * The gap style serves twice, as the filler of a half-empty row and as the stretch that pushes the
 * product count to the right edge.
 */
const styles = StyleSheet.create({
  content: { padding: Spacing.lg, ...Layout.column },
  head: { gap: Spacing.lg },
  balance: { ...Typography.styles.secondaryAction, color: Colors.text.primary },
  note: { flexDirection: "row", gap: Spacing.sm },
  noteTitle: { ...Typography.styles.secondaryAction, color: Colors.text.secondary },
  noteText: { ...Typography.styles.caption, color: Colors.text.muted },
  section: { flexDirection: "row", alignItems: "center" },
  row: { flexDirection: "row", gap: Spacing.lg, marginBottom: Spacing["3xl"] },
  gap: { flex: 1 },
});
