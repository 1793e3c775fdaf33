import type { DeliveryAddress, OrderLine, ShopProduct } from "@/features/user/energy/types";

export interface ShopAddress extends DeliveryAddress {
  id: string;
  /** Of at most one; the only address always is. */
  isDefault: boolean;
}

export type AddressInput = Omit<ShopAddress, "id"> & { id?: string };

export interface CartProductLine {
  product: ShopProduct;
  quantity: number;
}

/** Names and prices are those of the moment of ordering. */
export interface LocalShopOrder {
  id: string;
  items: (OrderLine & { productName: string; energyPrice: number; rmbPrice: number })[];
  address: ShopAddress;
  payMode: string;
  totalEnergy: number;
  totalRmb: number;
  status: "paid";
  /** Epoch milliseconds. */
  createdAt: number;
}

export interface ShopState {
  /** One line a product, in the order in which they were first added. */
  cart: readonly OrderLine[];
  addresses: readonly ShopAddress[];
  /** Newest first. */
  orders: readonly LocalShopOrder[];
}
