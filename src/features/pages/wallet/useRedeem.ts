/*
 * Takes a product from the tap to the paid order. The steps run in a fixed order: account,
 * address, consent, payment; each can end the attempt before anything is paid. The outcome is kept
 * as a text for the result sheet until it is dismissed, and a paid order also refreshes the
 * entries.
 */
import { useState } from "react";
import { deliveryOf, getDefaultAddress, isMainlandMobile } from "@/features/play/shop/addresses";
import { calcOrderTotals } from "@/features/play/shop/cart";
import { type Told, tellRedeemed } from "@/features/play/shop/outcomeTexts";
import { pay } from "@/features/play/shop/pay";
import { no } from "@/features/play/shop/settle";
import { loadShopStore } from "@/features/play/shop/shopState";
import type { ShopAddress, ShopProduct } from "@/features/play/shop/types";
import { shouldUseServerLedger } from "@/features/user/energy/energyClient";
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";
import { alert } from "@/platform/alert";
import { openPage, showToast } from "@/ui";
import { refreshEntries } from "./useWallet";

/** True from the first tap to the answer: nobody redeems twice by tapping twice. */
let isAsked = false;
/**
 * The flag belongs to the module and not to React state, so it holds from the tap itself, before
 * any new render.
 */
const release = () => {
  isAsked = false;
};

/** Asks whether to redeem the product and send it to this address; answers whether the user agrees. */
const agree = ({ name, energyPrice }: ShopProduct, { receiverName, phone, region, detail }: ShopAddress) =>
  new Promise<boolean>((resolve) => {
    // Changing the address answers no: this attempt ends, and the user taps the product again
    // afterwards.
    const change = () => {
      resolve(false);
      openPage("shopAddresses");
    };
    // Each button settles the promise. One that didn't would leave isAsked set, and no later tap
    // would get through.
    alert(
      `兑换「${name}」？`,
      `会从余额里扣除 ${formatEnergyFull(energyPrice)} 能量，寄到：\n${receiverName} ${phone}\n${region} ${detail}`,
      [
        { text: "取消", style: "cancel", onPress: () => resolve(false) },
        { text: "更换地址", onPress: change },
        { text: "兑换", onPress: () => resolve(true) },
      ],
    );
  });

export function useRedeem() {
  const [isRedeeming, setRedeeming] = useState(false);
  const [told, setTold] = useState<Told | null>(null);

  async function ask(product: ShopProduct) {
    // Comes before the address, so a guest isn't sent to fill in a form for nothing.
    if (!(await shouldUseServerLedger())) return setTold(tellRedeemed(no("guest"), product.name));
    await loadShopStore();
    const address = getDefaultAddress();
    // Without an address the form opens with no id; with an unfit phone number it opens on that
    // address.
    if (!address || !isMainlandMobile(address.phone)) {
      openPage("shopAddress", { addressId: address?.id });
      return showToast(address ? "请填写 11 位手机号" : "请先填写收货地址");
    }
    if (!(await agree(product, address))) return;
    setRedeeming(true);
    // A payment that throws becomes an outcome too, so the busy line goes away and the user is
    // told something.
    const outcome = await pay({
      method: "energy",
      lines: [{ productId: product.id, quantity: 1 }],
      fromCart: false,
      address: deliveryOf(address),
      totals: calcOrderTotals([{ product, quantity: 1 }]),
    }).catch(() => no("unclear"));
    setRedeeming(false);
    setTold(tellRedeemed(outcome, product.name));
    if (outcome.isPaid) void refreshEntries();
  }

  function redeem(product: ShopProduct) {
    if (isAsked) return;
    isAsked = true;
    void ask(product).finally(release);
  }
  return { redeem, isRedeeming, told, dismiss: () => setTold(null) };
}
