import { asFlag, asListOf, asRecord, type JsonRecord } from "@/core/read";
import { type Asker, callServerFor, holdAsker } from "@/features/user/account/asker";
import { callServer, type ServerAnswer, type ServerRequest } from "@/features/user/account/serverCall";
import { applyServerEnergyAccount, inTurn } from "@/features/user/energy/serverLedger";
import { setEnergyProducts } from "./products";
import { readOrder, readProduct } from "./shopRecords";
import type { AlipayPayment, DeliveryAddress, OrderLine, PurchaseResult, ShopOrder, ShopProduct } from "./types";

/** No result, whatever the reason, is null: the caller goes on with what the phone knows. */
type Result<T> = Promise<T | null>;
type ShopCall = Omit<ServerRequest, "access" | "session">;

/** The call went out, and nobody knows what came of it. */
export const UNHEARD = "unheard";
/** Errors of a call that never went out. */
const UNSENT = ["api_disabled", "no_session", "user_banned"];

/** Who was refused so was told nothing of a payment that is under way: it may have been paid. */
const UNTOLD = [401, 408, 429];

/** The shop's refusals say why in their body. What a failing server or a network on the way there says is no answer. */
function shopBody(answer: ServerAnswer): JsonRecord | null {
  if (!answer.ok && UNSENT.includes(answer.error)) return null;
  const body = asRecord(answer.data);
  const isAnswer = body && (answer.status < 500 || asFlag(body.success) !== undefined);
  return isAnswer ? body : { success: false, error: UNHEARD };
}

const send = async (call: ShopCall, asker?: Asker): Promise<ServerAnswer> =>
  callServerFor(asker ?? (await holdAsker()), call);
const shopCall = async <T>(call: ShopCall, asker?: Asker): Result<T> => shopBody(await send(call, asker)) as T | null;

/** The shop window is open to everybody, also to a phone that gets no session. */
export async function fetchShopProducts(): Result<ShopProduct[]> {
  const path = "/shop/products";
  let answer = await callServer({ path, access: "any" });
  if (!answer.ok && answer.error === "no_session") answer = await callServer({ path, access: "none" });
  const products = answer.ok && asListOf(asRecord(answer.data)?.products, readProduct);
  if (!products) return null;
  setEnergyProducts(products);
  return products;
}

type PaymentMethod = "energy" | "alipay";

/** An order's own key: the server books it once, however often the request arrives. */
const keyOf = (key?: string) => (key ? { "Idempotency-Key": key } : undefined);

export const apiPurchaseEnergy = (
  items: readonly OrderLine[],
  address?: DeliveryAddress,
  paymentMethod: PaymentMethod = "energy",
  key?: string,
  asker?: Asker,
): Result<PurchaseResult> =>
  inTurn(async () => {
    const body = { items, paymentMethod, address };
    const call = { path: "/shop/purchase", method: "POST", body, headers: keyOf(key) } as const;
    const result = await shopCall<PurchaseResult>(call, asker);
    if (asRecord(result?.account)) await applyServerEnergyAccount(result?.account);
    return result;
  });

export const apiPurchaseProduct = (
  productId: string,
  paymentMethod: PaymentMethod = "energy",
  quantity = 1,
  address?: DeliveryAddress,
) => apiPurchaseEnergy([{ productId, quantity }], address, paymentMethod);

/** A step of a payment that is under way; null when nobody could say anything of it. */
async function alipayStep<T>(step: string, outTradeNo: string, asker?: Asker, timeoutMs?: number): Result<T> {
  const answer = await send({ path: `/shop/alipay/${step}`, method: "POST", body: { outTradeNo }, timeoutMs }, asker);
  return UNTOLD.includes(answer.status) ? null : (shopBody(answer) as T | null);
}

export const apiCreateAlipayPayment = (
  items: readonly OrderLine[],
  address?: DeliveryAddress,
  key?: string,
  asker?: Asker,
) => {
  const call = { path: "/shop/alipay/create", method: "POST", body: { items, address }, headers: keyOf(key) } as const;
  return shopCall<AlipayPayment>(call, asker);
};
export const apiConfirmAlipayPayment = (outTradeNo: string, asker?: Asker, timeoutMs?: number) =>
  alipayStep<{ status?: string; error?: string }>("confirm", outTradeNo, asker, timeoutMs);
export const apiCancelAlipayPayment = (outTradeNo: string, asker?: Asker) =>
  alipayStep<{ success?: boolean; error?: string }>("cancel", outTradeNo, asker);
export async function apiListShopOrders(asker?: Asker, timeoutMs?: number): Result<{ orders: ShopOrder[] }> {
  const answer = await shopCall<JsonRecord>({ path: "/shop/orders?limit=100", timeoutMs }, asker);
  const orders = asListOf(answer?.orders, readOrder);
  return orders ? { orders } : null;
}
