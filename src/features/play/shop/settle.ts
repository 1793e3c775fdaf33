import { wait } from "@/core/async";
import { DAY_MS } from "@/core/time";
import type { Asker } from "@/features/user/account/asker";
import { toCents } from "./catalogue";
import { completePayment, dropPayment, hasNumber, type Payment } from "./payment";
import { apiCancelAlipayPayment, apiConfirmAlipayPayment, apiListShopOrders, UNHEARD } from "./shopClient";
import type { ShopOrder } from "./types";

/** Paid, or why not: the server's own error code, or one of the phone's. */
export type Outcome =
  /** `taken`: what the server took, energy or yuan, when it could be asked. */
  { isPaid: true; taken?: number } | { isPaid: false; error: string; memo?: string };

export const no = (error = "", memo = ""): Outcome => ({ isPaid: false, error, memo });

export type State = "paid" | "over" | "open";

const TRIES = 8;
const PAUSE_MS = 1200;
/** Of many questions none may keep the others waiting for long. */
const ANSWER_MS = 5000;
/** So long after a lost answer the server has done what it was asked for, or never will. */
const DECIDED_MS = 30_000;
const ENDED = ["cancelled", "refunded"];

/** What was ordered with a payment. Without a number each line has an order of its own among those that came since. */
function ordersOf(payment: Payment, orders: readonly ShopOrder[]): readonly ShopOrder[] {
  const { id, method, lines, names, earlierOrders } = payment;
  if (hasNumber(payment)) return orders.filter(({ outTradeNo }) => outTradeNo === id);
  const fresh = orders.filter((order) => order.paymentMethod === method && !earlierOrders.includes(order.id));
  const found = lines.flatMap(
    ({ quantity }, index) =>
      fresh.find((order) => order.productName === names[index] && order.quantity === quantity) ?? [],
  );
  return found.length === lines.length ? found : [];
}

/** The end of a payment that went well. */
export async function tellPaid(payment: Payment, asker: Asker): Promise<Outcome> {
  const known = await apiListShopOrders(asker, ANSWER_MS);
  const amounts = ordersOf(payment, known?.orders ?? []).map(({ energySpent, rmbAmount }) =>
    payment.method === "energy" ? energySpent : rmbAmount,
  );
  const taken = amounts.reduce<number>((sum, amount) => toCents(sum + (amount ?? Number.NaN)), 0);
  return { isPaid: true, ...(taken > 0 && { taken }) };
}

async function endOrder(outTradeNo: string, asker: Asker): Promise<State> {
  const answer = await apiCancelAlipayPayment(outTradeNo, asker);
  if (answer?.error === "already_paid") return "paid";
  return !answer || answer.error === UNHEARD ? "open" : "over";
}

/** Ends an order that waits for its money. */
export async function cancel(payment: Payment, asker: Asker): Promise<State> {
  const state = await endOrder(payment.id, asker);
  if (state === "over") await dropPayment(payment);
  return state;
}

/** Ends orders for which Alipay was never opened: nobody pays them any more. */
async function endUnopened(orders: readonly ShopOrder[], asker: Asker): Promise<State> {
  const numbers = orders.flatMap(({ status, outTradeNo }) => (status === "pending" && outTradeNo) || []);
  for (const number of new Set(numbers)) if ((await endOrder(number, asker)) === "open") return "open";
  return "over";
}

/** What the server knows of a payment. */
async function ask(payment: Payment, asker: Asker): Promise<State> {
  // A clock that stood ahead must not keep the shop shut until its date.
  const age = Math.abs(Date.now() - payment.startedAt);
  if (hasNumber(payment)) {
    const answer = await apiConfirmAlipayPayment(payment.id, asker, ANSWER_MS);
    // Without an answer the payment stays open, however old it is: only the server can say that no money came.
    if (!answer || answer.error === UNHEARD) return "open";
    const { status = "" } = answer;
    if (status === "completed") return "paid";
    return ENDED.includes(status) || age > DAY_MS ? "over" : "open";
  }
  const answer = await apiListShopOrders(asker, ANSWER_MS);
  if (!answer) return "open";
  const orders = ordersOf(payment, answer.orders);
  if (payment.method === "alipay") return endUnopened(orders, asker);
  if (orders.length) return "paid";
  return age > DECIDED_MS ? "over" : "open";
}

export async function settle(payment: Payment, asker: Asker): Promise<State> {
  const state = await ask(payment, asker);
  if (state === "paid") await completePayment(payment);
  if (state === "over") await dropPayment(payment);
  return state;
}

/** Asks until it is known that the money has come. */
export async function confirm(payment: Payment, asker: Asker): Promise<Outcome> {
  for (let tries = 0; tries < TRIES; tries++) {
    const state = await settle(payment, asker);
    if (state === "paid") return tellPaid(payment, asker);
    if (state === "over") return no("over");
    await wait(PAUSE_MS);
  }
  return no("unclear");
}
