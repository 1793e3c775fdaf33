import { useState } from "react";
import { calcOrderTotals } from "@/features/play/shop/cart";
import { type Told, tellRedeemed } from "@/features/play/shop/outcomeTexts";
import { type Outcome, pay } from "@/features/play/shop/pay";
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";
import type { ShopProduct } from "@/features/user/energy/types";
import { alert } from "@/platform/alert";
import { refreshEntries } from "./useWallet";

/** From the first tap to the answer: nobody redeems twice by tapping twice. */
let isAsked = false;

export function useRedeem() {
  const [isRedeeming, setRedeeming] = useState(false);
  const [told, setTold] = useState<Told | null>(null);

  async function send(product: ShopProduct) {
    setRedeeming(true);
    const outcome = await pay({
      method: "energy",
      lines: [{ productId: product.id, quantity: 1 }],
      fromCart: false,
      totals: calcOrderTotals([{ product, quantity: 1 }]),
    }).catch((): Outcome => ({ isPaid: false, error: "unclear" }));
    isAsked = false;
    setRedeeming(false);
    setTold(tellRedeemed(outcome, product.name, product.energyPrice));
    if (outcome.isPaid) void refreshEntries();
  }

  function redeem(product: ShopProduct) {
    if (isAsked) return;
    isAsked = true;
    const cancel = () => {
      isAsked = false;
    };
    alert(`兑换「${product.name}」？`, `会从余额里扣除 ${formatEnergyFull(product.energyPrice)} 能量。`, [
      { text: "取消", style: "cancel", onPress: cancel },
      { text: "兑换", onPress: () => void send(product) },
    ]);
  }
  return { redeem, isRedeeming, told, dismiss: () => setTold(null) };
}
