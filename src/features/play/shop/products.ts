import { createEmitter } from "@/core/emitter";
import type { ShopProduct } from "./types";

const productsChanged = createEmitter();
export const subscribeProducts = productsChanged.subscribe;

/** What the shop sells, as the server sent it; belongs to no account. Another list after each answer. */
export let energyProducts: readonly ShopProduct[] = [];

export function setEnergyProducts(products: readonly ShopProduct[]): void {
  energyProducts = products;
  productsChanged.emit();
}

export const getProductById = (id: string): ShopProduct | undefined =>
  energyProducts.find((product) => product.id === id);
