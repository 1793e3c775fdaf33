import type { Feature } from "@/core/feature";
import { checkout } from "./checkout";
import { shopTools } from "./shopTools";

/** What helps to sleep can be bought, with energy or with money. */
export const shop: Feature = { tools: shopTools, reset: { forget: checkout.forget } };
