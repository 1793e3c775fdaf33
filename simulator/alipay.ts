import type { AlipayAnswer, AlipayModule } from "@/platform/alipay.types";

const MEMOS: Readonly<Record<string, string>> = {
  "4000": "订单支付失败",
  "6001": "用户中途取消",
  "6002": "网络连接出错",
  "6004": "支付结果未知，请查询订单状态",
};
const LOOK_MS = 300;

/** Alipay on the phone, which asks nothing and does what it is told here. `show`: whether the app is in front. */
export function createAlipay(show: (isAppInFront: boolean) => void) {
  /** Tells the shop's server that the money has come; answers whether it took it. */
  async function transfer(orderString: string): Promise<boolean> {
    const order = new URLSearchParams(orderString);
    const body = JSON.stringify({ outTradeNo: order.get("out_trade_no") });
    const headers = { "Content-Type": "application/json" };
    const answer = await fetch(order.get("notify_url") ?? "", { method: "POST", headers, body });
    return answer.ok;
  }

  const alipay = {
    /** False in a build without Alipay's SDK. */
    isBuiltIn: true,
    /** What it answers the next payments; "" fails instead, and null says nothing at all. */
    code: "9000" as string | null,
    /** Whether the user pays, where the code doesn't say it. */
    pays: false,
    /** Each order that Alipay was opened with. */
    orders: [] as string[],
    module: (): AlipayModule | null => (alipay.isBuiltIn ? { pay } : null),
  };

  async function pay(orderString: string): Promise<AlipayAnswer> {
    const { code } = alipay;
    alipay.orders.push(orderString);
    show(false);
    const isTaken = code === "9000" || alipay.pays ? await transfer(orderString).catch(() => undefined) : true;
    await new Promise((resolve) => setTimeout(resolve, LOOK_MS));
    show(true);
    if (code === null) return new Promise(() => {});
    if (!code) throw new Error("ALIPAY_FAILED");
    const resultStatus = isTaken ? code : isTaken === undefined ? "6002" : "4000";
    return { resultStatus, memo: MEMOS[resultStatus] ?? "" };
  }
  return alipay;
}
