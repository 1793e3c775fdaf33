/*
 * Draws one product of the shop list: a pressable upper part with photo and texts, and below it
 * the prices with two buttons. The card keeps no state and does no shopping itself; each tap goes
 * to a callback of the caller. The fullWidth flag changes both how much text shows and how the
 * buttons lie.
 */
import { StyleSheet, View } from "react-native";
import type { ShopProduct } from "@/features/play/shop/types";
import { AppText, Button, Colors, h5Styles, Pressable, Spacing, Typography } from "@/ui";
import { Price } from "./Price";
import { ProductImageSlide } from "./ProductImageSlide";

interface Props {
  product: ShopProduct;
  /** Whether the card stands alone in its row. */
  fullWidth: boolean;
  /**
   * Covers the photo and texts only. The two buttons lie outside that Pressable, so a tap on them
   * doesn't open the product as well.
   */
  onPress: () => void;
  onAddToCart: () => void;
  onBuyNow: () => void;
}

export function ProductCard({ product, fullWidth, onPress, onAddToCart, onBuyNow }: Props) {
  const { name, shopName, summary } = product;
  // The spoken label joins name and summary and drops an empty summary, so no stray comma is read.
  // A card that shares its row cuts the summary at two lines, while a full one shows it whole.
  // Both buttons carry the product's name in their label, as "加购" alone would sound the same on
  // every card.
  return (
    <View style={styles.card}>
      <Pressable
        role="button"
        aria-label={[name, summary].filter(Boolean).join("，")}
        onPress={onPress}
        style={({ pressed }) => [styles.top, pressed && h5Styles.pressed]}
      >
        <ProductImageSlide product={product} height={125} style={styles.slide} />
        <View style={styles.texts}>
          {shopName ? (
            <AppText numberOfLines={1} style={styles.quiet}>
              {shopName}
            </AppText>
          ) : null}
          <AppText style={styles.name}>{name}</AppText>
          {summary ? (
            <AppText numberOfLines={fullWidth ? undefined : 2} style={styles.quiet}>
              {summary}
            </AppText>
          ) : null}
        </View>
      </Pressable>
      <View style={styles.bottom}>
        <Price product={product} />
        <View style={fullWidth ? styles.stack : styles.buttons}>
          <Button
            size="sm"
            variant="ghost"
            label="加购"
            accessibilityLabel={`加购：${name}`}
            onPress={onAddToCart}
            style={[h5Styles.quietButton, !fullWidth && styles.half]}
          />
          <Button
            size="sm"
            variant="secondary"
            label="购买"
            accessibilityLabel={`购买：${name}`}
            onPress={onBuyNow}
            style={[h5Styles.quietButton, !fullWidth && styles.half]}
          />
        </View>
      </View>
    </View>
  );
}

/**
 * In a shared row, flex 1 on the card gives equal widths, and flexGrow on the upper part pushes
 * prices and buttons to the bottom, so they line up beside a taller neighbour.
 */
const styles = StyleSheet.create({
  card: { flex: 1, gap: Spacing.sm },
  top: { flexGrow: 1, gap: Spacing.md },
  slide: { borderWidth: 0, borderRadius: 20 },
  texts: { gap: 2 },
  name: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  quiet: { ...Typography.styles.caption, color: Colors.text.muted },
  bottom: { gap: Spacing.md },
  buttons: { flexDirection: "row", gap: Spacing.sm },
  stack: { gap: Spacing.sm },
  half: { flex: 1, paddingHorizontal: 4 },
});
