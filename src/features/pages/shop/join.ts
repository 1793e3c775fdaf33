import type { Feature } from "@/core/feature";
import { takeHeld } from "@/features/play/shop/checkout";
import { settlePayment } from "@/features/play/shop/pay";
import type { OrderLine } from "@/features/play/shop/types";
import { openPage } from "@/ui/pages";
import { showToast } from "@/ui/Toast";

declare module "@/ui/pages" {
  interface Pages {
    /** With a product, it opens above the tab. */
    shop: { productId?: string };
    shopProduct: { productId: string };
    shopCart: undefined;
    checkout: { lines: readonly OrderLine[]; fromCart: boolean };
    shopOrders: undefined;
    shopAddresses: undefined;
    /** An address to edit; without an id, a new one. */
    shopAddress: { addressId?: string };
  }
}

/** The phone may have ended the app while the user paid. */
async function finishPayment(): Promise<void> {
  if (await settlePayment()) showToast("之前的支付已完成，订单在「我的订单」里");
}

function goOnBuying(): void {
  const held = takeHeld();
  if (held) openPage("checkout", held);
}

export const shopPages: Feature = {
  start: goOnBuying,
  afterSession: finishPayment,
  onReturn: finishPayment,
  pages: {
    shop: () => import("./ShopScreen"),
    shopProduct: () => import("./ProductDetailScreen"),
    shopCart: () => import("./CartScreen"),
    checkout: () => import("./CheckoutScreen"),
    shopOrders: () => import("./OrdersScreen"),
    shopAddresses: () => import("./AddressPickerScreen"),
    shopAddress: () => import("./AddressEditScreen"),
  },
};
