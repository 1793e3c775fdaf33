/*
 * Joins the shop's shared product list with a local loading phase, and offers the energy balance
 * and an add-to-cart action that answers by toast. The products reach the screen through the
 * store's subscription; the result of the fetch only settles whether the phase ends as ready or
 * failed.
 */
import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import { useStored } from "@/core/useStored";
import { energyProducts, subscribeProducts } from "@/features/play/shop/products";
import { fetchShopProducts } from "@/features/play/shop/shopClient";
import { addToCart } from "@/features/play/shop/shopStore";
import { energyAccount } from "@/features/user/energy/energyStore";
import { showToast } from "@/ui";

/** What the shop sells, asked for anew at each opening: prices change. */
export function useCatalogue(visible: boolean) {
  const products = useSyncExternalStore(subscribeProducts, () => energyProducts);
  const [state, setState] = useState<"loading" | "ready" | "failed">("loading");
  async function load() {
    setState("loading");
    setState((await fetchShopProducts()) ? "ready" : "failed");
  }
  // The effect event keeps load out of the dependencies, so a fetch starts when visible turns true
  // and not after each render.
  const open = useEffectEvent(() => void load());
  useEffect(() => {
    if (visible) open();
  }, [visible]);
  return { products, state, reload: () => void load() };
}

export const useBalance = (): number => useStored(energyAccount, ({ balance }) => balance);

export async function addOne(productId: string): Promise<void> {
  // A rejected call is turned into "failed", so it ends in the same retry toast as an unknown
  // answer.
  const answer = await addToCart(productId).catch(() => "failed");
  if (answer === "ok") showToast("已加入购物车");
  else showToast(answer === "limit" ? "单件商品最多 99 件" : "没有存下来，请再试一次");
}
