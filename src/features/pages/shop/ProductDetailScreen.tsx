/*
 * Shows one product in a modal: a pager of photos, texts, prices and a footer for cart and
 * purchase. The page receives only a productId and looks the product up in the shared catalogue,
 * so what it shows follows the catalogue's state. Adding to the cart leaves the page open; buying
 * closes it and goes to checkout with a single piece. The pager tracks by itself which photos
 * failed and which one is in view.
 */
import { useState } from "react";
import { type NativeScrollEvent, type NativeSyntheticEvent, ScrollView, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { countPieces } from "@/features/play/shop/cart";
import { getProductSlides, isProductSlideUrl, PLAIN_SLIDE } from "@/features/play/shop/catalogue";
import { shop } from "@/features/play/shop/shopState";
import type { ShopProduct } from "@/features/play/shop/types";
import {
  AppModal,
  AppText,
  Button,
  Colors,
  EmptyState,
  H5SectionHeader,
  H5Surface,
  h5Styles,
  openPage,
  PageFrame,
  type PageProps,
  Pressable,
  Spacing,
  Typography,
  useReadingWindow,
} from "@/ui";
import { ShoppingCart, Sparkles } from "@/ui/lineIcons";
import { Price } from "./Price";
import { ProductImageSlide } from "./ProductImageSlide";
import { Badge } from "./shopParts";
import { addOne, useCatalogue } from "./useCatalogue";

/**
 * The widest the reading column counts for a slide, before its side padding is taken off.
 */
const WIDEST = 640;

/** Photos that don't load drop out. */
function Slides({ product }: { product: ShopProduct }) {
  // Slide width must be a number, as follow divides by it. In a window of 1000 it is 640 less
  // twice Spacing.lg; in one of 390, 390 less the same.
  const width = Math.min(useReadingWindow().width, WIDEST) - 2 * Spacing.lg;
  // Keys of photos that failed to load. Only keys that isProductSlideUrl accepts get in, so a
  // drawn tile is not dropped.
  const [failed, setFailed] = useState<readonly string[]>([]);
  // The last page scrolled to. It isn't corrected when slides drop out; current does that.
  const [page, setPage] = useState(0);
  const loading = getProductSlides(product.imageSlides).filter((key) => !failed.includes(key));
  // With no photo left, one plain slide keeps the pager from being empty.
  const slides = loading.length ? loading : [PLAIN_SLIDE];
  // Keeps the marked dot within the list. On page 2 of three slides, if one fails, two remain and
  // the mark goes to index 1.
  const current = Math.min(page, slides.length - 1);
  // Rounds to the nearest page: with a width of 350, an offset of 600 gives 1.71, so page 2. The
  // lower bound is for iOS, where pulling past the first slide makes the offset negative.
  const follow = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
    setPage(Math.max(0, Math.round(nativeEvent.contentOffset.x / width)));
  // Dots appear from two slides on, but their row has a fixed height, so the texts below don't
  // jump when photos drop out.
  return (
    <View style={styles.pager}>
      <ScrollView
        horizontal
        pagingEnabled
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={16}
        onScroll={follow}
      >
        {slides.map((key) => (
          <ProductImageSlide
            key={key}
            product={product}
            slideKey={key}
            height={280}
            style={[styles.slide, { width }]}
            onUnavailable={() => isProductSlideUrl(key) && setFailed((known) => [...known, key])}
          />
        ))}
      </ScrollView>
      <View aria-hidden style={styles.dots}>
        {slides.length > 1
          ? slides.map((key, index) => <View key={key} style={[styles.dot, index === current && styles.currentDot]} />)
          : null}
      </View>
    </View>
  );
}

/**
 * Slides is keyed by the product's id, so another product starts with page 0 and no failed photos
 * instead of taking over the old ones.
 */
function Details({ product }: { product: ShopProduct }) {
  // Optional texts are left out when empty. The details heading appears if there is a description
  // or at least one detail; details itself must be an array.
  const { name, shopName, summary, description, details, aiReason } = product;
  return (
    <>
      <Slides key={product.id} product={product} />
      {shopName ? <AppText style={styles.quiet}>{shopName}</AppText> : null}
      <AppText role="heading" style={styles.name}>
        {name}
      </AppText>
      {summary ? <AppText style={styles.text}>{summary}</AppText> : null}
      <View style={styles.card}>
        <Price product={product} size={18} />
      </View>
      {aiReason ? (
        <H5Surface style={[styles.card, styles.reason]}>
          <View style={styles.reasonTitle}>
            <Sparkles size={16} color={Colors.brand.primaryLight} />
            <AppText style={h5Styles.cardTitle}>Velmo推荐理由</AppText>
          </View>
          <AppText style={styles.text}>{aiReason}</AppText>
        </H5Surface>
      ) : null}
      {description || details.length ? <H5SectionHeader title="商品详情" /> : null}
      {description ? <AppText style={styles.text}>{description}</AppText> : null}
      {details.map((detail) => (
        <AppText key={detail} style={styles.text}>{`· ${detail}`}</AppText>
      ))}
    </>
  );
}

/**
 * Stays on screen under the scrolled content. Its cart button opens the cart page above this one,
 * while buying is left to the screen, which has to close itself too.
 */
function Footer({ productId, onBuy }: { productId: string; onBuy: () => void }) {
  // Counted from the stored cart, so a piece added with the button beside it shows in the badge.
  const count = useStored(shop, ({ cart }) => countPieces(cart));
  return (
    <View style={styles.footer}>
      <Pressable
        role="button"
        aria-label={`购物车，${count} 件商品`}
        onPress={() => openPage("shopCart")}
        style={({ pressed }) => [styles.cart, pressed && h5Styles.pressed]}
      >
        <View>
          <ShoppingCart size={20} strokeWidth={1.7} color={Colors.text.secondary} />
          <Badge count={count} />
        </View>
        <AppText style={styles.quiet}>购物车</AppText>
      </Pressable>
      <Button
        label="加入购物车"
        variant="secondary"
        onPress={() => void addOne(productId)}
        style={[styles.action, h5Styles.quietButton]}
      />
      <Button label="立即购买" onPress={onBuy} style={styles.action} />
    </View>
  );
}

/**
 * Hands visible on to useCatalogue and draws one of four things: the product, a notice that it is
 * gone, a failure with retry, or nothing while loading.
 */
export default function ProductDetailScreen({ visible, onClose, productId }: PageProps<"shopProduct">) {
  const { products, state, reload } = useCatalogue(visible);
  // Looked up on each render, so a reloaded catalogue brings fresh data, or undefined if the
  // product is no longer in it.
  const product = products.find(({ id }) => id === productId);
  // Buys one piece directly. The cart is not touched, and fromCart false tells checkout that these
  // lines didn't come from there.
  function buy() {
    onClose();
    openPage("checkout", { lines: [{ productId, quantity: 1 }], fromCart: false });
  }
  // Only a catalogue in state "ready" can say that a product is missing; before that it may just
  // not have arrived. A product already found stays on screen even if state turns to "failed".
  const isGone = !product && state === "ready";
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label="商品详情">
      <PageFrame
        eyebrow="SLEEP SHOP"
        title="商品详情"
        onBack={onClose}
        footer={product ? <Footer productId={productId} onBuy={buy} /> : null}
      >
        {product ? <Details product={product} /> : null}
        {isGone ? <EmptyState icon="shop" title="商品已下架" actionLabel="返回" onAction={onClose} /> : null}
        {!product && state === "failed" ? (
          <EmptyState
            icon="shop"
            title="没有连上商城"
            subtitle="请检查网络后再试"
            actionLabel="重新加载"
            onAction={reload}
          />
        ) : null}
      </PageFrame>
    </AppModal>
  );
}

const styles = StyleSheet.create({
  pager: { marginBottom: Spacing.md },
  slide: { borderRadius: 20 },
  dots: { flexDirection: "row", justifyContent: "center", gap: 6, height: 6, marginTop: Spacing.md },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: Colors.text.muted, opacity: 0.5 },
  currentDot: { width: 16, backgroundColor: Colors.brand.primaryLight, opacity: 1 },
  name: { ...Typography.styles.screenTitle, marginTop: 2, color: Colors.text.primary },
  text: { ...Typography.styles.body, marginTop: Spacing.xs, color: Colors.text.secondary },
  quiet: { ...Typography.styles.caption, color: Colors.text.muted },
  card: { marginTop: Spacing.lg },
  reason: { borderLeftWidth: 3, borderLeftColor: Colors.brand.primary, backgroundColor: Colors.brand.primaryGlow },
  reasonTitle: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  footer: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  cart: { minWidth: 56, minHeight: 44, alignItems: "center", justifyContent: "center", gap: 2 },
  action: { flex: 1, paddingHorizontal: 6 },
});
