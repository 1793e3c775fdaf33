/*
 * Shows a product photo if its key is a loadable address, and otherwise a tile with the product's
 * icon. The outer component picks the key, the inner one remembers whether that photo failed. A
 * failure first switches to the tile here and then tells the caller, who may remove the slide
 * altogether.
 */
import { LinearGradient } from "expo-linear-gradient";
import { useState } from "react";
import { Image, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { getProductSlides, getSlideStyle, isProductSlideUrl } from "@/features/play/shop/catalogue";
import type { ShopProduct } from "@/features/play/shop/types";
import { AppText, Colors, h5Styles, resolveMediaUrl, Typography } from "@/ui";
import { DrawnEmoji } from "@/ui/DrawnEmoji";

/**
 * A faint light that fades to nothing across the tile, laid beneath the icon.
 */
const MOONLIGHT = ["rgba(213,223,250,0.08)", "rgba(213,223,250,0)"] as const;

interface Props {
  product: ShopProduct;
  /** The photo; the product's first one when it isn't named. */
  slideKey?: string;
  height?: number;
  style?: StyleProp<ViewStyle>;
  /**
   * Called when a photo fails to load. A slide that starts as a tile doesn't call it.
   */
  onUnavailable?: () => void;
}

/** One photo. Another address gets a new chance by its key. */
function Slide({ product, slideKey = "", height = 180, style, onUnavailable }: Props) {
  // Belongs to one key. Once set, this slide stays a tile until it is mounted anew.
  const [hasFailed, setFailed] = useState(false);
  if (isProductSlideUrl(slideKey) && !hasFailed) {
    const fail = () => {
      setFailed(true);
      onUnavailable?.();
    };
    return (
      <View style={[styles.photo, { height }, style]}>
        <Image source={{ uri: resolveMediaUrl(slideKey) }} onError={fail} style={styles.fill} resizeMode="cover" />
      </View>
    );
  }
  // Height alone decides the icon's size: 80 gives 36, 125 gives 56, 280 gives 96, and exactly 200
  // still gives 56. Tiles under 100 also leave out the shop's name.
  const isSmall = height < 100;
  return (
    <View aria-hidden style={[styles.tile, getSlideStyle(slideKey), { height }, style]}>
      <LinearGradient colors={MOONLIGHT} start={{ x: 0, y: 0 }} end={{ x: 0.8, y: 1 }} style={h5Styles.visualFill} />
      <DrawnEmoji emoji={product.icon || "🌙"} size={isSmall ? 36 : height > 200 ? 96 : 56} />
      {product.shopName && !isSmall ? <AppText style={styles.mark}>{product.shopName}</AppText> : null}
    </View>
  );
}

/** A photo of the product, or its icon on a quiet tile. */
export function ProductImageSlide(props: Props) {
  // A key given by the caller wins; only a missing one falls back to the first slide.
  const slideKey = props.slideKey ?? getProductSlides(props.product.imageSlides)[0];
  // The resolved slideKey comes after the spread, or an undefined one in props would overwrite it.
  return <Slide key={slideKey} {...props} slideKey={slideKey} />;
}

const styles = StyleSheet.create({
  photo: { overflow: "hidden", backgroundColor: Colors.bg.deep },
  fill: { width: "100%", height: "100%" },
  tile: { alignItems: "center", justifyContent: "center", borderWidth: 1, overflow: "hidden" },
  mark: {
    ...Typography.styles.caption,
    position: "absolute",
    right: 10,
    bottom: 8,
    color: "rgba(255,255,255,0.35)",
  },
});
