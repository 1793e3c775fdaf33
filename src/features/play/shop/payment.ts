import { createId } from "@/core/ids";
import { asFlag, asListOf, asNumber, asOneOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { withoutOrdered } from "./cart";
import { getProductById } from "./products";
import { loadShopStore, readLine, shop, WRITTEN_TOGETHER } from "./shopState";
import type { OrderLine, ShopOrder, ShopState } from "./types";

export const PAYMENT_METHODS = ["energy", "alipay"] as const;
export type PaymentMethod = (typeof PAYMENT_METHODS)[number];

/** A payment of which nobody knows yet how it ends. */
export interface Payment {
  /** Alipay's number, or until there is one the phone's own, which is the key of its order. */
  id: string;
  method: PaymentMethod;
  lines: readonly OrderLine[];
  /** The names of the lines' products, by which the orders know them. */
  names: readonly string[];
  fromCart: boolean;
  /** When the payment began or, once an answer was lost, when that was. In epoch milliseconds. */
  startedAt: number;
  /** The orders that stood at the server before the payment: without a number they alone can tell. */
  earlierOrders: readonly string[];
  /** Alipay says that the money has gone. */
  isSentOff?: boolean;
}

/** Whether Alipay was opened for it. */
export const hasNumber = ({ method, id }: Pick<Payment, "method" | "id">): boolean =>
  method === "alipay" && !id.startsWith("alipay_");

export function beginPayment(
  { method, lines, fromCart }: Pick<Payment, "method" | "lines" | "fromCart">,
  known: readonly Pick<ShopOrder, "id">[],
): Payment {
  const names = lines.map(({ productId }) => getProductById(productId)?.name ?? productId);
  return {
    id: createId(method),
    method,
    lines,
    names,
    fromCart,
    startedAt: Date.now(),
    earlierOrders: known.map((order) => order.id),
  };
}

function readPayment(stored: unknown): Payment | undefined {
  const record = asRecord(stored) ?? {};
  const [id, method] = [asText(record.id), asOneOf(record.method, PAYMENT_METHODS)];
  const lines = asListOf(record.lines, readLine);
  if (!id || !method || !lines) return undefined;
  return {
    ...{ id, method, lines },
    names: asListOf(record.names, asText) ?? [],
    fromCart: asFlag(record.fromCart) ?? false,
    startedAt: asNumber(record.startedAt) ?? 0,
    earlierOrders: asListOf(record.earlierOrders, asText) ?? [],
    isSentOff: asFlag(record.isSentOff),
  };
}

/** The payment under way. It outlives the app, which the phone may end while Alipay is in front. */
const underWay = createStoredState<Payment | null>({
  key: "@velmo_shop_payment_v1",
  storage: kv,
  follows: "account",
  notesOn: WRITTEN_TOGETHER,
  empty: () => null,
  decode: (stored) => (stored === null ? null : readPayment(stored)),
});

/** Undefined while the phone can't say whether there is one. */
export async function getPayment(): Promise<Payment | null | undefined> {
  const payment = await underWay.load();
  return underWay.isLoaded() ? payment : undefined;
}

/** False for a payment that has been settled, or whose user has gone. */
export const isUnderWay = ({ id }: Pick<Payment, "id">): boolean => underWay.get()?.id === id;

/** Keeps the payment before any money moves. False when the phone couldn't keep it. */
export const keepPayment = (payment: Payment): Promise<boolean> => underWay.change(() => payment);

export async function dropPayment(payment: Pick<Payment, "id">): Promise<void> {
  if (isUnderWay(payment)) await underWay.change(() => null);
}

/** What is paid leaves the cart, in one write with the payment: whatever dies, it leaves it once. */
export async function completePayment(payment: Payment): Promise<void> {
  await loadShopStore();
  if (!isUnderWay(payment) || !shop.isLoaded()) return;
  const takeOut = (state: ShopState) => ({ ...state, cart: withoutOrdered(state.cart, payment.lines) });
  if (payment.fromCart) void shop.change(takeOut, { waits: true });
  await underWay.change(() => null);
}
