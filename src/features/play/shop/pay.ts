import { coalesced, createSerialQueue } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { type Asker, holdAsker } from "@/features/user/account/asker";
import { sendClaimsSoon } from "@/features/user/energy/claims";
import { fetchEnergyAccount, shouldUseServerLedger } from "@/features/user/energy/energyClient";
import { getEnergyAccount } from "@/features/user/energy/energyStore";
import type { AlipayAnswer } from "@/platform/alipay.types";
import { isAlipayPayCancelled, isAlipayPaySuccess, payWithAlipay, unlessSilent } from "./alipay";
import { calcOrderTotals, withProducts } from "./cart";
import { priceOf } from "./catalogue";
import {
  beginPayment,
  completePayment,
  dropPayment,
  getPayment,
  hasNumber,
  isUnderWay,
  keepPayment,
  type Payment,
  type PaymentMethod,
} from "./payment";
import { energyProducts } from "./products";
import { cancel, confirm, no, type Outcome, settle, tellPaid } from "./settle";
import { apiCreateAlipayPayment, apiListShopOrders, apiPurchaseEnergy, fetchShopProducts, UNHEARD } from "./shopClient";
import type { DeliveryAddress, OrderLine } from "./types";

export interface Order {
  method: PaymentMethod;
  lines: readonly OrderLine[];
  fromCart: boolean;
  address?: DeliveryAddress;
  /** What the user was told that it costs. */
  totals: { totalEnergy: number; totalRmb: number };
}

/** Payments run one after another: the next payment begins when nothing is open of the last. */
const steps = createSerialQueue();
const lateOutcomes = createEmitter<[Outcome]>();
/** What came of a payment after its `pay` had given it up. */
export const subscribeLateOutcomes = lateOutcomes.subscribe;

async function takeAnswer(payment: Payment, answer: AlipayAnswer, asker: Asker): Promise<Outcome> {
  const { resultStatus, memo } = answer;
  if (isAlipayPaySuccess(resultStatus)) {
    if (isUnderWay(payment)) await keepPayment({ ...payment, isSentOff: true });
    return confirm(payment, asker);
  }
  const state = await cancel(payment, asker);
  if (state === "paid") return confirm(payment, asker);
  const isCancelled = isAlipayPayCancelled(resultStatus);
  // Who left Alipay himself has paid nothing, even if the shop doesn't know it yet.
  if (state === "open") return no(isCancelled ? "left" : "unclear");
  return isCancelled ? no("cancelled") : no("alipay_failed", memo);
}

async function payByAlipay(begun: Payment, { lines, address }: Order, asker: Asker): Promise<Outcome> {
  const created = await apiCreateAlipayPayment(lines, address, begun.id, asker);
  const { success, orderString, outTradeNo: id, error } = created ?? {};
  if (!success && error !== UNHEARD) {
    await dropPayment(begun);
    return no(created ? error : "unreachable");
  }
  // The order may stand at the server all the same. What can't be ended now is ended before the next try.
  if (!orderString || !id) {
    await settle(begun, asker);
    return no("unopened");
  }
  if (!asker.isHere()) return no("gone");
  const payment = { ...begun, id };
  if (!(await keepPayment(payment))) {
    await cancel(payment, asker);
    return no("not_kept");
  }
  const answer = payWithAlipay(orderString).catch(() => ({ resultStatus: "", memo: "" }));
  const heard = await unlessSilent(answer);
  if (heard) return takeAnswer(payment, heard, asker);
  void answer.then((late) =>
    steps.run(async () => isUnderWay(payment) && lateOutcomes.emit(await takeAnswer(payment, late, asker))),
  );
  return confirm(payment, asker);
}

async function payByEnergy(payment: Payment, { lines, address }: Order, asker: Asker): Promise<Outcome> {
  const answer = await apiPurchaseEnergy(lines, address, "energy", payment.id, asker);
  if (answer?.success) {
    await completePayment(payment);
    return tellPaid(payment, asker);
  }
  if (answer?.error !== UNHEARD) {
    await dropPayment(payment);
    return no(answer ? answer.error : "unreachable");
  }
  const lost = { ...payment, startedAt: Date.now() };
  if (isUnderWay(payment)) await keepPayment(lost);
  const outcome = await confirm(lost, asker);
  void fetchEnergyAccount();
  return outcome;
}

/** What is open of the last payment is settled first: nobody pays twice for one thing. */
async function clearWay(asker: Asker): Promise<Outcome | undefined> {
  const last = await getPayment();
  if (last === undefined) return no("not_kept");
  if (!last) return undefined;
  let state = await settle(last, asker);
  if (state === "open" && hasNumber(last) && !last.isSentOff) state = await cancel(last, asker);
  if (state === "over") return undefined;
  if (state === "paid") await completePayment(last);
  else if (last.method === "alipay" && !hasNumber(last)) return no("unreachable");
  return no(state === "paid" ? "paid_before" : "unclear");
}

/** A guest's energy lies on his phone, where no shop can take it. */
async function refuseEnergy({ totals }: Order, { session }: Asker): Promise<Outcome | undefined> {
  if (!session) return no((await shouldUseServerLedger()) ? "unreachable" : "guest");
  return getEnergyAccount().balance < totals.totalEnergy ? no("low_energy") : undefined;
}

/** The user agreed to a price, which may have changed since: without today's nobody pays. */
async function refusePrice({ method, lines, totals }: Order): Promise<Outcome | undefined> {
  if (!(await fetchShopProducts())) return no("unreachable");
  const sold = withProducts(lines, energyProducts);
  if (sold.length < lines.length) return no("product_not_found");
  if (sold.some(({ product, quantity }) => priceOf(product, quantity)[method] === undefined)) {
    return no("invalid_amount");
  }
  const { totalEnergy, totalRmb } = calcOrderTotals(sold);
  const isSame = totalEnergy === totals.totalEnergy && totalRmb === totals.totalRmb;
  return isSame ? undefined : no("price_changed");
}

async function payInTurn(order: Order, asker: Asker): Promise<Outcome> {
  if (!asker.isHere()) return no("gone");
  const isByEnergy = order.method === "energy";
  const refusal =
    (await clearWay(asker)) ??
    (isByEnergy ? await refuseEnergy(order, asker) : undefined) ??
    (await refusePrice(order));
  if (refusal) return refusal;
  // The server must know all that the balance shows.
  if (isByEnergy) await sendClaimsSoon();
  // Only where the orders can be read: they alone tell what came of a payment whose answer is lost.
  const known = await apiListShopOrders(asker);
  if (!asker.isHere()) return no("gone");
  if (!known) return no("unreachable");
  const payment = beginPayment(order, known.orders);
  if (!(await keepPayment(payment))) {
    await dropPayment(payment);
    return no("not_kept");
  }
  return isByEnergy ? payByEnergy(payment, order, asker) : payByAlipay(payment, order, asker);
}

/** Pays in the name of whoever pressed the button, also when it has to wait. */
export function pay(order: Order): Promise<Outcome> {
  const pressed = holdAsker();
  return steps.run(async () => payInTurn(order, await pressed));
}

/** Finishes what an earlier run of the app has begun. Answers whether it turned out to be paid. */
export const settlePayment = coalesced(() =>
  steps.run(async () => {
    const asker = await holdAsker();
    const payment = await getPayment();
    const isPaid = payment ? (await settle(payment, asker)) === "paid" : false;
    if (isPaid && payment?.method === "energy") void fetchEnergyAccount();
    return isPaid;
  }),
);
