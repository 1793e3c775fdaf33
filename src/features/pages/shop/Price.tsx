/*
 * Draws a product's price in energy, in money, or both, one above the other. A struck-through
 * original price may stand beside the money price, if shopStrikePrice gives one.
 */
import { StyleSheet, View } from "react-native";
import { formatShopRmb, shopStrikePrice } from "@/features/play/shop/catalogue";
import type { ShopProduct } from "@/features/play/shop/types";
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";
import { AppText, Colors, EnergyAmount, Spacing, Typography } from "@/ui";

interface Props {
  product: Pick<ShopProduct, "energyPrice" | "rmbPrice" | "originalRmbPrice">;
  /**
   * Sizes the energy amount alone; the money texts keep their own styles.
   */
  size?: number;
}

/** A product's prices; one that can't be paid one way has no price of that kind. */
export function Price({ product: { energyPrice, rmbPrice, originalRmbPrice }, size = 16 }: Props) {
  // Shown only inside the money branch, so it can't stand without a current price.
  const struck = shopStrikePrice(rmbPrice, originalRmbPrice);
  // Zero means not sold that way: an energyPrice of 0 with an rmbPrice of 99 draws just the money
  // row, and two zeros leave an empty View.
  return (
    <View style={styles.prices}>
      {energyPrice > 0 ? <EnergyAmount amount={formatEnergyFull(energyPrice)} size={size} /> : null}
      {rmbPrice > 0 ? (
        <View style={styles.money}>
          <AppText style={styles.rmb}>{formatShopRmb(rmbPrice)}</AppText>
          {struck ? (
            <AppText aria-label={`原价 ${struck}`} style={styles.struck}>
              {struck}
            </AppText>
          ) : null}
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  prices: { gap: 2 },
  money: { flexDirection: "row", flexWrap: "wrap", alignItems: "baseline", columnGap: Spacing.sm },
  rmb: { ...Typography.styles.secondary, color: Colors.text.secondary },
  struck: { ...Typography.styles.caption, color: Colors.text.muted, textDecorationLine: "line-through" },
});
