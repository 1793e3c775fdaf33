/*
 * Takes the payment module from the simulated phone at each call.
 */
import { phone } from "@simulator/phone";
import type { AlipayModule } from "./alipay.types";

export const alipayModule = (): AlipayModule | null => phone.alipay.module();
