import { alipayModule } from "@/platform/alipay";
import type { AlipayAnswer } from "@/platform/alipay.types";
import { isAppActive, subscribeAppState } from "@/platform/appState";

export const payWithAlipay = async (orderString: string): Promise<AlipayAnswer> =>
  (await alipayModule()?.pay(orderString)) ?? {
    resultStatus: "4000",
    memo: "请使用 Android 客户端完成支付宝支付",
  };

export const isAlipayPaySuccess = (code: string): boolean => code === "9000";
export const isAlipayPayCancelled = (code: string): boolean => code === "6001";

/** How long the app is in front again before Alipay, which has not said how it ended, counts as silent. */
const SILENCE_MS = 20_000;

/** Undefined when nothing is heard of Alipay any more; the answer itself may still come. */
export function unlessSilent(answer: Promise<AlipayAnswer>): Promise<AlipayAnswer | undefined> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let release = () => {};
  const silence = new Promise<undefined>((resolve) => {
    const follow = (isActive: boolean) => {
      clearTimeout(timer);
      if (isActive) timer = setTimeout(resolve, SILENCE_MS, undefined);
    };
    release = subscribeAppState(follow);
    follow(isAppActive());
  });
  return Promise.race([answer, silence]).finally(() => {
    clearTimeout(timer);
    release();
  });
}
