import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import type { ShopOrder, ShopProduct } from "./types";

/** Some servers send amounts as text. */
const readAmount = (value: unknown): number | undefined =>
  asNumber(typeof value === "string" && value.trim() ? Number(value) : value);

/** Nothing is sold that can't be named. What has no price of a kind can't be paid that way: that price is 0. */
export function readProduct(value: unknown): ShopProduct | undefined {
  const record = asRecord(value) ?? {};
  const text = (key: keyof ShopProduct) => asText(record[key])?.trim() || undefined;
  const [id, name] = [text("id"), text("name")];
  if (!id || !name) return undefined;
  return {
    id,
    name,
    energyPrice: readAmount(record.energyPrice) ?? 0,
    rmbPrice: readAmount(record.rmbPrice) ?? 0,
    originalRmbPrice: readAmount(record.originalRmbPrice),
    summary: text("summary"),
    description: text("description"),
    shopName: text("shopName"),
    category: text("category"),
    aiReason: text("aiReason"),
    icon: text("icon"),
    details: asListOf(record.details, asText) ?? [],
    imageSlides: asListOf(record.imageSlides, asText) ?? [],
  };
}

export function readOrder(value: unknown): ShopOrder | undefined {
  const record = asRecord(value) ?? {};
  const text = (key: keyof ShopOrder) => asText(record[key]) || undefined;
  const id = text("id");
  if (!id) return undefined;
  return {
    id,
    status: text("status") ?? "",
    productName: text("productName") ?? "",
    quantity: readAmount(record.quantity) ?? 1,
    addressText: text("addressText"),
    energySpent: readAmount(record.energySpent),
    rmbAmount: readAmount(record.rmbAmount),
    paymentMethod: text("paymentMethod") ?? "",
    outTradeNo: text("outTradeNo"),
  };
}
