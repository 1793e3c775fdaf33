/*
 * Labels order and payment codes in Chinese, loads the user's orders and cancels a pending one.
 * Cancelling asks the server first and touches the kept payment only after the answer, so an order
 * that turns out to be paid goes to settlement.
 */
import { settlePayment } from "./pay";
import { dropPayment } from "./payment";
import { apiCancelAlipayPayment, apiListShopOrders } from "./shopClient";
import type { ShopOrder } from "./types";

const STATUSES: Readonly<Record<string, string>> = {
  pending: "待支付",
  completed: "已支付",
  cancelled: "已取消",
  refunded: "已退款",
};
export const orderStatusLabel = (status: string): string => STATUSES[status] ?? status;

const METHODS: Readonly<Record<string, string>> = { energy: "能量支付", alipay: "支付宝" };
export const paymentMethodLabel = (method: string): string => METHODS[method] ?? "其他支付";

/** Null when the server can't tell them. */
export const fetchOrders = async (): Promise<ShopOrder[] | null> => (await apiListShopOrders())?.orders ?? null;

/** Answers what to tell the user. */
export async function cancelOrder(outTradeNo: string): Promise<string> {
  const answer = await apiCancelAlipayPayment(outTradeNo);
  if (answer?.success) {
    // Changes nothing unless this order is the payment under way, so cancelling an older one
    // leaves that alone.
    await dropPayment({ id: outTradeNo });
    return "待支付订单已取消";
  }
  if (answer?.error !== "already_paid") return "暂时无法取消，请稍后再看订单";
  // Not awaited, because settling queues behind running payments.
  void settlePayment();
  return "这笔订单已支付";
}
