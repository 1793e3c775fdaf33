import { requireOptionalNativeModule } from "expo";
import type { AlipayModule } from "./alipay.types";

const module = requireOptionalNativeModule<AlipayModule>("SleepAlipay");

/** Alipay's SDK; null on iPhones and in builds without it. */
export const alipayModule = (): AlipayModule | null => module;
