import { useState } from "react";
import { Image, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { getProductSlides, getSlideStyle, isProductSlideUrl } from "@/features/play/shop/catalogue";
import type { ShopProduct } from "@/features/user/energy/types";
import { AppText, Colors, resolveMediaUrl, Typography } from "@/ui";

interface Props {
  product: ShopProduct;
  /** The product's first one when it isn't named. */
  slideKey?: string;
  height?: number;
  style?: StyleProp<ViewStyle>;
  onUnavailable?: () => void;
}

/** A new address gets a new chance by its key. */
function Slide({ product, slideKey = "", height = 180, style, onUnavailable }: Props) {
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
  const isSmall = height < 100;
  return (
    <View aria-hidden style={[styles.tile, getSlideStyle(slideKey), { height }, style]}>
      <AppText style={isSmall ? styles.smallIcon : styles.icon}>{product.icon || "🌙"}</AppText>
      {product.shopName && !isSmall ? <AppText style={styles.mark}>{product.shopName}</AppText> : null}
    </View>
  );
}

/** A photo of the product, or its emoji on a quiet tile. */
export function ProductImageSlide(props: Props) {
  const slideKey = props.slideKey ?? getProductSlides(props.product.imageSlides)[0];
  return <Slide key={slideKey} {...props} slideKey={slideKey} />;
}

const styles = StyleSheet.create({
  photo: { overflow: "hidden", backgroundColor: Colors.bg.deep },
  fill: { width: "100%", height: "100%" },
  tile: { alignItems: "center", justifyContent: "center", borderWidth: 1, overflow: "hidden" },
  icon: { fontSize: 56, lineHeight: 72, color: Colors.text.primary },
  smallIcon: { fontSize: 36, lineHeight: 46, color: Colors.text.primary },
  mark: {
    ...Typography.styles.caption,
    position: "absolute",
    right: 10,
    bottom: 8,
    color: "rgba(255,255,255,0.35)",
  },
});
