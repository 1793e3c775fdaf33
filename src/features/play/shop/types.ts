import type { EnergyAccount } from "@/features/user/energy/types";

export interface ShopProduct {
  id: string;
  name: string;
  summary?: string;
  description?: string;
  details: string[];
  shopName?: string;
  /** "recommend" without one. */
  category?: string;
  energyPrice: number;
  rmbPrice: number;
  originalRmbPrice?: number;
  aiReason?: string;
  imageSlides: string[];
  icon?: string;
}

export interface OrderLine {
  productId: string;
  quantity: number;
}

export interface DeliveryAddress {
  receiverName: string;
  phone: string;
  region: string;
  detail: string;
}

export interface PurchaseResult {
  success: boolean;
  orderIds?: string[];
  error?: string;
  account?: EnergyAccount;
}

export interface AlipayPayment {
  success: boolean;
  orderString?: string;
  outTradeNo?: string;
  error?: string;
}

export interface ShopOrder {
  id: string;
  /** "pending", "completed", "cancelled" or "refunded"; the server may know more. */
  status: string;
  productName: string;
  quantity: number;
  addressText?: string;
  energySpent?: number;
  rmbAmount?: number;
  paymentMethod: string;
  outTradeNo?: string;
}

export interface ShopAddress extends DeliveryAddress {
  id: string;
  /** At most one address is the default; an only one always is. */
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
