import { coalesced, createSerialQueue, wait } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { DAY_MS } from "@/core/time";
import { sendClaimsSoon } from "@/features/user/energy/claims";
import {
  apiCancelAlipayPayment,
  apiConfirmAlipayPayment,
  apiCreateAlipayPayment,
  apiListShopOrders,
  apiPurchaseEnergy,
  fetchEnergyAccount,
  fetchShopProducts,
  shouldUseServerLedger,
  UNHEARD,
} from "@/features/user/energy/energyClient";
import { energyProducts, getEnergyAccount, getProductById } from "@/features/user/energy/energyStore";
import type { DeliveryAddress, OrderLine, ShopOrder } from "@/features/user/energy/types";
import type { AlipayAnswer } from "@/platform/alipay.types";
import { isAlipayPayCancelled, isAlipayPaySuccess, payWithAlipay, unlessSilent } from "./alipay";
import { calcOrderTotals, withProducts } from "./cart";
import {
  completePayment,
  dropPayment,
  getPayment,
  isUnderWay,
  keepPayment,
  type Payment,
  type PaymentMethod,
} from "./payment";

export interface Order {
  method: PaymentMethod;
  lines: readonly OrderLine[];
  fromCart: boolean;
  address?: DeliveryAddress;
  /** What the user was told that it costs. */
  totals: { totalEnergy: number; totalRmb: number };
}

/** Paid, or why not: the server's own error code, or one of the phone's. */
export type Outcome = { isPaid: true } | { isPaid: false; error: string; memo?: string };

const PAID: Outcome = { isPaid: true };
const no = (error = "", memo = ""): Outcome => ({ isPaid: false, error, memo });

const TRIES = 8;
const PAUSE_MS = 1200;
/** Of many questions none may keep the others waiting for long. */
const ANSWER_MS = 5000;
/** So long after a lost answer the server has done what it was asked for, or never will. */
const DECIDED_MS = 30_000;
const ENDED = ["cancelled", "refunded"];

/** One after another: the next payment begins when nothing is open of the last. */
const steps = createSerialQueue();
const lateOutcomes = createEmitter<[Outcome]>();
/** What came of a payment after its `pay` had given it up. */
export const subscribeLateOutcomes = lateOutcomes.subscribe;

type State = "paid" | "over" | "open";

/** Whether each line has an order of its own among those that came since. */
function hasOrders({ lines, names, earlierOrders }: Payment, orders: readonly ShopOrder[]): boolean {
  const fresh = orders.filter(({ id, paymentMethod }) => paymentMethod === "energy" && !earlierOrders.includes(id));
  return lines.every(({ quantity }, index) =>
    fresh.some((order) => order.productName === names[index] && order.quantity === quantity),
  );
}

/** What the server knows of a payment. */
async function ask(payment: Payment): Promise<State> {
  // A clock that stood ahead must not keep the shop shut until its date.
  const age = Math.abs(Date.now() - payment.startedAt);
  if (payment.method === "alipay") {
    const answer = await apiConfirmAlipayPayment(payment.id, ANSWER_MS);
    // However long ago it was: only the server can say that no money came.
    if (!answer || answer.error === UNHEARD) return "open";
    const { status = "" } = answer;
    if (status === "completed") return "paid";
    return ENDED.includes(status) || age > DAY_MS ? "over" : "open";
  }
  const answer = await apiListShopOrders(ANSWER_MS);
  if (!answer) return "open";
  if (hasOrders(payment, answer.orders)) return "paid";
  return age > DECIDED_MS ? "over" : "open";
}

async function settle(payment: Payment): Promise<State> {
  const state = await ask(payment);
  if (state === "paid") await completePayment(payment);
  if (state === "over") await dropPayment(payment);
  return state;
}

/** Asks until it is known that the money has come. */
async function confirm(payment: Payment): Promise<Outcome> {
  for (let tries = 0; tries < TRIES; tries++) {
    const state = await settle(payment);
    if (state === "paid") return PAID;
    if (state === "over") return no("over");
    await wait(PAUSE_MS);
  }
  return no("unclear");
}

/** Ends an order that waits for its money. */
async function cancel(payment: Payment): Promise<State> {
  const answer = await apiCancelAlipayPayment(payment.id);
  if (answer?.error === "already_paid") return "paid";
  if (!answer || answer.error === UNHEARD) return "open";
  await dropPayment(payment);
  return "over";
}

async function takeAnswer(payment: Payment, { resultStatus, memo }: AlipayAnswer): Promise<Outcome> {
  if (isAlipayPaySuccess(resultStatus)) {
    if (isUnderWay(payment)) await keepPayment({ ...payment, isSentOff: true });
    return confirm(payment);
  }
  const state = await cancel(payment);
  if (state === "paid") return confirm(payment);
  const isCancelled = isAlipayPayCancelled(resultStatus);
  // Who left Alipay himself has paid nothing, even if the shop doesn't know it yet.
  if (state === "open") return no(isCancelled ? "left" : "unclear");
  return isCancelled ? no("cancelled") : no("alipay_failed", memo);
}

function begin(method: PaymentMethod, { lines, fromCart }: Order): Payment {
  const startedAt = Date.now();
  const names = lines.map(({ productId }) => getProductById(productId)?.name ?? productId);
  return { id: `${method}_${startedAt}`, method, lines, names, fromCart, startedAt, earlierOrders: [] };
}

async function payByAlipay(order: Order): Promise<Outcome> {
  const created = await apiCreateAlipayPayment(order.lines, order.address);
  const { orderString, outTradeNo: id, error } = created ?? {};
  if (!created?.success || !orderString || !id) return no(error);
  const payment: Payment = { ...begin("alipay", order), id };
  if (!(await keepPayment(payment))) {
    await cancel(payment);
    return no("not_kept");
  }
  const answer = payWithAlipay(orderString).catch(() => ({ resultStatus: "", memo: "" }));
  const heard = await unlessSilent(answer);
  if (heard) return takeAnswer(payment, heard);
  void answer.then((late) =>
    steps.run(async () => isUnderWay(payment) && lateOutcomes.emit(await takeAnswer(payment, late))),
  );
  return confirm(payment);
}

/** Only where the orders can be read: they alone tell what came of a payment whose answer is lost. */
async function payByEnergy(order: Order): Promise<Outcome> {
  // The server must know all that the balance shows.
  await sendClaimsSoon();
  const known = await apiListShopOrders();
  if (!known) return no("unreachable");
  const payment = { ...begin("energy", order), earlierOrders: known.orders.map(({ id }) => id) };
  if (!(await keepPayment(payment))) {
    await dropPayment(payment);
    return no("not_kept");
  }
  const answer = await apiPurchaseEnergy(order.lines, order.address);
  if (answer?.success) {
    await completePayment(payment);
    return PAID;
  }
  if (answer?.error !== UNHEARD) {
    await dropPayment(payment);
    return no(answer?.error);
  }
  const lost = { ...payment, startedAt: Date.now() };
  if (isUnderWay(payment)) await keepPayment(lost);
  const outcome = await confirm(lost);
  void fetchEnergyAccount();
  return outcome;
}

/** What is open of the last payment is settled first: nobody pays twice for one thing. */
async function clearWay(): Promise<Outcome | undefined> {
  const last = await getPayment();
  if (last === undefined) return no("not_kept");
  if (!last) return undefined;
  let state = await settle(last);
  if (state === "open" && last.method === "alipay" && !last.isSentOff) state = await cancel(last);
  if (state === "over") return undefined;
  if (state === "paid") await completePayment(last);
  return no(state === "paid" ? "paid_before" : "unclear");
}

/** A guest's energy lies on his phone, where no shop can take it. */
async function refuseEnergy({ totals }: Order): Promise<Outcome | undefined> {
  if (!(await shouldUseServerLedger())) return no("guest");
  return getEnergyAccount().balance < totals.totalEnergy ? no("low_energy") : undefined;
}

/** The user agreed to a price, which may have changed since. */
async function hasOtherPrice({ lines, totals }: Order): Promise<boolean> {
  await fetchShopProducts();
  const sold = withProducts(lines, energyProducts);
  if (sold.length < lines.length) return false;
  const { totalEnergy, totalRmb } = calcOrderTotals(sold);
  return totalEnergy !== totals.totalEnergy || totalRmb !== totals.totalRmb;
}

async function payInTurn(order: Order): Promise<Outcome> {
  const refusal = (await clearWay()) ?? (order.method === "energy" && (await refuseEnergy(order)));
  if (refusal) return refusal;
  if (await hasOtherPrice(order)) return no("price_changed");
  // Nobody was told a price, and the orders would not be known by their names.
  if (!energyProducts.length) return no("unreachable");
  return order.method === "energy" ? payByEnergy(order) : payByAlipay(order);
}

export const pay = (order: Order): Promise<Outcome> => steps.run(() => payInTurn(order));

/** Finishes what an earlier run of the app has begun. Answers whether it turned out to be paid. */
export const settlePayment = coalesced(() =>
  steps.run(async () => {
    const payment = await getPayment();
    const isPaid = payment ? (await settle(payment)) === "paid" : false;
    if (isPaid && payment?.method === "energy") void fetchEnergyAccount();
    return isPaid;
  }),
);
