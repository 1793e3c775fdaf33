/*
 * Turns the outcome of a payment into a title and subtitle, in one wording for the checkout and
 * another for redeeming a product with energy. Failures are looked up by error code, with a
 * general text for codes that have no entry. Redeeming borrows the checkout's words for the codes
 * in `SAME_WORDS` and has its own for the rest.
 */
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";
import { formatShopRmb } from "./catalogue";
import type { PaymentMethod } from "./payment";
import type { Outcome } from "./settle";

export interface Told {
  isGood: boolean;
  title: string;
  subtitle: string;
}

type Copy = [title: string, subtitle: string];

/** By the server's error codes, and by those of the phone's own steps. */
const COPIES: Readonly<Record<string, Copy>> = {
  insufficient_balance: ["能量不足", "余额在支付期间发生变化，请切换支付方式或补充能量。"],
  insufficient_stock: ["库存不足", "有商品库存不够，请减少数量后再试。"],
  product_not_found: ["商品已下架", "请返回商城刷新后再试。"],
  invalid_amount: ["无法结算", "该商品暂不支持这种支付方式。"],
  alipay_not_configured: ["无法发起支付宝", "支付宝尚未配置完成，请稍后重试。"],
  alipay_failed: ["支付宝未完成", "请确认已安装支付宝后重试。"],
  cancelled: ["已取消支付", "订单已取消，未扣款，可重新结算。"],
  left: ["已取消支付", "未扣款。待支付的订单可以在「我的订单」里取消。"],
  unclear: ["支付结果确认中", "若已扣款，订单会显示在「我的订单」。未扣款的待支付订单也可以在那里取消。"],
  low_energy: ["能量不足", "当前余额无法完成支付，请切换支付宝或先去赚取能量。"],
  guest: ["登录后才能用能量支付", "还没有扣除能量。登录时，现在的能量会一起带过去。"],
  paid_before: ["上一笔已经支付", "之前没等到结果的那笔订单已支付成功，可在「我的订单」中查看。这次没有再扣款。"],
  price_changed: ["价格有变化", "这里已经换成最新的价格，看过后可以再支付。还没有扣款。"],
  unopened: ["没有打开支付宝", "商城没有回应，还没有扣款。请检查网络后再试。"],
  gone: ["已停止支付", "账号换了，没有下单，也没有扣款。"],
  unreachable: ["没有连上商城", "还没有下单，也没有扣款。请检查网络后再试。"],
  not_kept: ["手机存储空间不足", "这笔订单暂时记不下来，所以没有支付，也没有扣款。请清理空间后再试。"],
};
/**
 * The code "over", which `confirm` gives for an order that ended unpaid, has no entry above and
 * gets this text.
 */
const FAILED: Copy = ["支付失败", "订单未完成，请稍后重试。"];

/**
 * A memo replaces the subtitle but leaves the title; an empty one falls back to the table's
 * subtitle.
 */
export function tellFailure(error: string, memo?: string): Told {
  const [title, subtitle] = COPIES[error] ?? FAILED;
  // When it was paid before, the checkout has done its work, too.
  return { isGood: error === "paid_before", title, subtitle: memo || subtitle };
}

/** Names only what the server says that it took. */
export function tellOutcome(outcome: Outcome, method: PaymentMethod): Told {
  if (!outcome.isPaid) return tellFailure(outcome.error, outcome.memo);
  // Undefined when the orders couldn't be read or didn't add up to an amount above zero; the text
  // then names the method alone. With Alipay and 59.7 taken it begins "已完成支付宝支付 ¥59.70".
  const { taken } = outcome;
  const paid =
    method === "energy"
      ? taken === undefined
        ? "已用能量支付"
        : `已消耗 ${formatEnergyFull(taken)} 能量`
      : `已完成支付宝支付${taken === undefined ? "" : ` ${formatShopRmb(taken)}`}`;
  return { isGood: true, title: "下单成功", subtitle: `${paid}，订单可在“我的订单”中查看。` };
}

const TOO_LITTLE: Copy = ["能量不足", "当前余额不足以兑换该商品，完成任务后再来看看。"];
/**
 * Looked up instead of `COPIES`, whose texts for the first two suggest another way to pay, which
 * redeeming with energy doesn't offer.
 */
const REDEEMING: Readonly<Record<string, Copy>> = {
  insufficient_balance: TOO_LITTLE,
  low_energy: TOO_LITTLE,
  guest: ["登录后才能兑换", "还没有扣除能量。登录时，现在的能量会一起带过去。"],
};
const NOT_REDEEMED: Copy = ["兑换失败", "本次兑换未完成，请稍后重试。"];
/** Errors of which the shop's own words say more than that it failed. */
const SAME_WORDS = ["unclear", "paid_before", "price_changed", "gone", "unreachable", "not_kept"];

export function tellRedeemed(outcome: Outcome, name: string): Told {
  if (outcome.isPaid) {
    const { taken } = outcome;
    const subtitle = `已兑换「${name}」${taken === undefined ? "" : `，消耗 ${formatEnergyFull(taken)} 能量`}。`;
    return { isGood: true, title: "兑换成功", subtitle };
  }
  // Goes through `tellFailure` so that "paid_before" counts as good here too; the return below
  // marks its errors as not good.
  if (SAME_WORDS.includes(outcome.error)) return tellFailure(outcome.error);
  const [title, subtitle] = REDEEMING[outcome.error] ?? NOT_REDEEMED;
  return { isGood: false, title, subtitle };
}
