import { debit } from "@/features/user/energy/energyRules";
import type { OrderLine, ShopOrder } from "@/features/user/energy/types";
import { moveEnergy, readEnergy, userOf } from "./energy";
import { type Answer, type Call, route, textOf } from "./http";
import { PRODUCTS } from "./products";

const productOf = (id: string) => PRODUCTS.find((product) => product.id === id);
const failed = (error: string): Answer => ({ status: 400, json: { success: false, error } });

function readItems(value: unknown): OrderLine[] | null {
  if (!Array.isArray(value) || value.length === 0) return null;
  const items = value.map((line) => ({ productId: textOf(line?.productId), quantity: Number(line?.quantity) }));
  return items.every(({ quantity }) => Number.isInteger(quantity) && quantity > 0 && quantity < 100) ? items : null;
}

function placeOrders(call: Call, items: OrderLine[], paid: Pick<ShopOrder, "status" | "paymentMethod" | "outTradeNo">) {
  const address = (call.body.address ?? {}) as Record<string, unknown>;
  const addressText = ["region", "detail", "receiverName", "phone"]
    .map((key) => textOf(address[key]))
    .join(" ")
    .trim();
  const orders = items.map(({ productId, quantity }): ShopOrder => {
    const product = productOf(productId);
    const isEnergy = paid.paymentMethod === "energy";
    return {
      id: crypto.randomUUID(),
      productName: product?.name ?? productId,
      quantity,
      addressText,
      energySpent: isEnergy ? (product?.energyPrice ?? 0) * quantity : 0,
      rmbAmount: isEnergy ? 0 : (product?.rmbPrice ?? 0) * quantity,
      ...paid,
    };
  });
  const known = call.store.get<ShopOrder[]>("orders", userOf(call)) ?? [];
  call.store.set("orders", userOf(call), [...orders, ...known]);
  return orders.map(({ id }) => id);
}

function purchase(call: Call): Answer {
  const { store, body } = call;
  const items = readItems(body.items);
  if (!items) return failed("invalid_amount");
  if (items.some(({ productId }) => !productOf(productId))) return failed("product_not_found");
  const amount = items.reduce((sum, line) => sum + (productOf(line.productId)?.energyPrice ?? 0) * line.quantity, 0);
  const account = debit(readEnergy(store, userOf(call)), amount);
  if (!account) return failed("insufficient_balance");
  const orderIds = placeOrders(call, items, { status: "completed", paymentMethod: "energy" });
  moveEnergy(store, userOf(call), account, { type: "spend", amount, description: "商城兑换" });
  return { json: { success: true, orderIds, account } };
}

function createPayment(call: Call): Answer {
  const items = readItems(call.body.items);
  if (!items?.every(({ productId }) => productOf(productId))) return failed("product_not_found");
  const outTradeNo = `VL${Date.now()}${Math.floor(Math.random() * 1e6)}`;
  placeOrders(call, items, { status: "pending", paymentMethod: "alipay", outTradeNo });
  return { json: { success: true, orderString: `out_trade_no=${outTradeNo}`, outTradeNo } };
}

/** Moves the pending orders of one payment on; answers the state they are in afterwards. */
function settle(call: Call, next: ShopOrder["status"]): ShopOrder["status"] | undefined {
  const orders = call.store.get<ShopOrder[]>("orders", userOf(call)) ?? [];
  const isMeant = (order: ShopOrder) => order.outTradeNo === call.body.outTradeNo;
  const moved = orders.map((order) =>
    isMeant(order) && order.status === "pending" ? { ...order, status: next } : order,
  );
  call.store.set("orders", userOf(call), moved);
  return moved.find(isMeant)?.status;
}

export const shopRoutes = [
  route("GET", "/shop/products", "none", () => ({ json: { products: PRODUCTS } })),
  route("POST", "/shop/purchase", "any", purchase),
  route("POST", "/shop/alipay/create", "any", createPayment),
  route("POST", "/shop/alipay/confirm", "any", (call) => ({
    json: { status: settle(call, "completed") ?? "unknown" },
  })),
  route("POST", "/shop/alipay/cancel", "any", (call) => {
    const success = settle(call, "cancelled") === "cancelled";
    return { json: success ? { success } : { success, error: "already_paid" } };
  }),
  route("GET", "/shop/orders", "any", (call) => ({ json: { orders: call.store.get("orders", userOf(call)) ?? [] } })),
];
