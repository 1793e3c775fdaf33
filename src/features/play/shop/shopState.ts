import { asFlag, asListOf, asNumber, asRecord, asText } from "@/core/read";
import { changeOrTakeBack, createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import type { LocalShopOrder, OrderLine, ShopAddress, ShopState } from "./types";

/** Cart and payment are written together: what is paid leaves the cart, and that once. */
export const WRITTEN_TOGETHER = "shop";

export function readLine(value: unknown): OrderLine | undefined {
  const line = asRecord(value);
  const [productId, quantity] = [asText(line?.productId), asNumber(line?.quantity)];
  return productId !== undefined && quantity !== undefined && quantity > 0 ? { productId, quantity } : undefined;
}

function readAddress(value: unknown): ShopAddress | undefined {
  const address = asRecord(value);
  const id = asText(address?.id);
  if (!address || id === undefined) return undefined;
  const text = (key: string) => asText(address[key]) ?? "";
  return {
    id,
    receiverName: text("receiverName"),
    phone: text("phone"),
    region: text("region"),
    detail: text("detail"),
    isDefault: asFlag(address.isDefault) ?? false,
  };
}

function readOrder(value: unknown): LocalShopOrder | undefined {
  const order = asRecord(value);
  const isWhole = asText(order?.id) !== undefined && Array.isArray(order?.items) && asNumber(order.createdAt);
  return isWhole ? (value as LocalShopOrder) : undefined;
}

export const shop = createStoredState<ShopState>({
  key: "shop_mvp_v1",
  storage: kv,
  follows: "account",
  notesOn: WRITTEN_TOGETHER,
  empty: () => ({ cart: [], addresses: [], orders: [] }),
  decode(stored) {
    const state = asRecord(stored);
    return (
      state && {
        cart: asListOf(state.cart, readLine) ?? [],
        addresses: asListOf(state.addresses, readAddress) ?? [],
        orders: asListOf(state.orders, readOrder) ?? [],
      }
    );
  },
});

export const loadShopStore = async (): Promise<void> => void (await shop.load());
export const shopState = shop.get;

/** Changes what is stored, not an empty start. Throws when it could not be saved: another try then counts once. */
export async function changeShop(update: (state: ShopState) => Partial<ShopState>): Promise<void> {
  await shop.load();
  const isSaved = await changeOrTakeBack(shop, (state) => ({ ...state, ...update(state) }));
  if (!isSaved) throw new Error("shop_not_saved");
}
