/*
 * Sells products for energy in one step or through Alipay in two, and keeps the stock and each
 * user's list of orders in the store. Both ways pass checkItems, which writes nothing, before
 * placeOrders takes the stock and files the orders. An energy order is completed at once. An
 * Alipay order waits as pending under a payment number until settle, called by the cancel route or
 * by the payment notice, moves it on.
 */
import { priceOf } from "@/features/play/shop/catalogue";
import type { OrderLine, ShopOrder } from "@/features/play/shop/types";
import { debit } from "@/features/user/energy/energyRules";
import { moveEnergy, once, readEnergy, userOf } from "./energy";
import { type Answer, type Call, refuse, route, textOf } from "./http";
import { PRODUCTS } from "./products";
import type { Store } from "./store";

/** Which product it is for; the phone knows it by its name. */
type PlacedOrder = ShopOrder & { productId: string };
/**
 * What the orders of one call have in common; placeOrders copies it into each of them.
 */
type Payment = Pick<ShopOrder, "status" | "paymentMethod" | "outTradeNo">;

/** How many of each product there are, until a record says otherwise. */
const FULL_STOCK = 200;

const productOf = (id: string) => PRODUCTS.find((product) => product.id === id);
const failed = (error: string): Answer => ({ status: 400, json: { success: false, error } });
/**
 * A recorded 0 stays 0, since ?? falls back to the full stock only when there is no record.
 */
const stockOf = (store: Store, id: string) => store.get<number>("stock", id) ?? FULL_STOCK;
const ordersOf = (store: Store, user: string) => store.get<PlacedOrder[]>("orders", user) ?? [];

/**
 * Null for anything but a non-empty list whose quantities are whole numbers from 1 to 99; one bad
 * line rejects the whole list. A quantity of "3" passes as 3, while a missing one becomes NaN and
 * fails.
 */
function readItems(value: unknown): OrderLine[] | null {
  if (!Array.isArray(value) || value.length === 0) return null;
  const items = value.map((line) => ({ productId: textOf(line?.productId), quantity: Number(line?.quantity) }));
  return items.every(({ quantity }) => Number.isInteger(quantity) && quantity > 0 && quantity < 100) ? items : null;
}

const NO_PRICE = { energy: undefined, alipay: undefined };
function priceOfLine({ productId, quantity }: OrderLine) {
  const product = productOf(productId);
  return product ? priceOf(product, quantity) : NO_PRICE;
}

/** The lines when all of them can be sold this way, else why not. */
function checkItems({ store, body }: Call, method: "energy" | "alipay"): OrderLine[] | string {
  const items = readItems(body.items);
  if (!items) return "invalid_amount";
  // This comes before the price check because an unknown product has no price either and would be
  // reported as invalid_amount.
  if (items.some(({ productId }) => !productOf(productId))) return "product_not_found";
  if (items.some((line) => priceOfLine(line)[method] === undefined)) return "invalid_amount";
  return items.some(({ productId, quantity }) => stockOf(store, productId) < quantity) ? "insufficient_stock" : items;
}

/**
 * Expects lines that checkItems has passed, makes one order of each and answers the new ids in the
 * order of the lines.
 */
function placeOrders(call: Call, items: OrderLine[], payment: Payment) {
  const { store, body } = call;
  const address = (body.address ?? {}) as Record<string, unknown>;
  const addressText = ["region", "detail", "receiverName", "phone"]
    .map((key) => textOf(address[key]))
    .join(" ")
    .trim();
  const orders = items.map((line): PlacedOrder => {
    const { productId, quantity } = line;
    const { name = productId } = productOf(productId) ?? {};
    const { energy, alipay } = priceOfLine(line);
    // The stock is read afresh for each line, so two lines for one product both come off: 200 with
    // quantities 2 and 3 goes to 198, then to 195.
    store.set("stock", productId, stockOf(store, productId) - quantity);
    const price = payment.paymentMethod === "energy" ? { energySpent: energy } : { rmbAmount: alipay };
    return { id: crypto.randomUUID(), productId, productName: name, quantity, addressText, ...price, ...payment };
  });
  store.set("orders", userOf(call), [...orders, ...ordersOf(store, userOf(call))]);
  return orders.map(({ id }) => id);
}

function purchase(call: Call): Answer {
  const { store } = call;
  const items = checkItems(call, "energy");
  if (typeof items === "string") return failed(items);
  const amount = items.reduce((sum, line) => sum + (priceOfLine(line).energy ?? 0), 0);
  // Too little energy ends the purchase here, before any stock, order or energy is written.
  const account = debit(readEnergy(store, userOf(call)), amount);
  if (!account) return failed("insufficient_balance");
  const orderIds = placeOrders(call, items, { status: "completed", paymentMethod: "energy" });
  moveEnergy(store, userOf(call), account, { type: "spend", amount, description: "商城兑换" });
  return { json: { success: true, orderIds, account } };
}

function createPayment(call: Call): Answer {
  const items = checkItems(call, "alipay");
  if (typeof items === "string") return failed(items);
  const outTradeNo = `VL${Date.now()}${Math.floor(Math.random() * 1e6)}`;
  // The goods leave the stock now, while the payment is still open; cancelling puts them back.
  placeOrders(call, items, { status: "pending", paymentMethod: "alipay", outTradeNo });
  const order = { out_trade_no: outTradeNo, notify_url: `http://${call.headers.host}/_alipay/paid` };
  return { json: { success: true, orderString: `${new URLSearchParams(order)}`, outTradeNo } };
}

/** Moves the pending orders of one payment on; answers the state they are in afterwards. */
function settle(store: Store, user: string, outTradeNo: unknown, next: ShopOrder["status"]): string | undefined {
  const isMeant = (order: PlacedOrder) => order.outTradeNo === outTradeNo;
  const orders = ordersOf(store, user).map((order) => {
    // Only pending orders move, so a repeated call changes nothing: an order of 3 takes the stock
    // from 200 to 197, cancelling restores 200, and a second cancel leaves it there.
    if (!isMeant(order) || order.status !== "pending") return order;
    if (next === "cancelled") store.set("stock", order.productId, stockOf(store, order.productId) + order.quantity);
    return { ...order, status: next };
  });
  store.set("orders", user, orders);
  // The orders of one payment move together, so the state of the first speaks for the rest.
  return orders.find(isMeant)?.status;
}

function cancelPayment(call: Call): Answer {
  // Cancelling twice succeeds twice, because settle reports the state reached and not whether this
  // call changed it.
  const status = settle(call.store, userOf(call), call.body.outTradeNo, "cancelled");
  if (status === "cancelled") return { json: { success: true } };
  return { json: { success: false, error: status ? "already_paid" : "order_not_found" } };
}

/** Alipay's own word that the money has come. What was cancelled before it no longer takes any. */
function takePayment({ store, body }: Call): Answer {
  // The notice is not tied to a logged-in user, so the owner is found by the payment number; the
  // key of the list that holds it is the user's id.
  const owner = store
    .list<PlacedOrder[]>("orders")
    .find(({ value }) => value.some(({ outTradeNo }) => outTradeNo === body.outTradeNo));
  // A repeated notice finds the orders completed already and is answered with ok again.
  const isPaid = owner && settle(store, owner.key, body.outTradeNo, "completed") === "completed";
  return isPaid ? { json: { ok: true } } : refuse(409, "trade_closed");
}

/** Whoever logs in takes along what he ordered as a guest, or under another account of his. */
export function moveOrders(store: Store, from: string, userId: string): void {
  // The joined list is written before the old one goes. The two ids have to differ, since the next
  // step removes whatever lies under the first.
  store.set("orders", userId, [...ordersOf(store, from), ...ordersOf(store, userId)]);
  store.remove("orders", from);
}

export const shopRoutes = [
  route("GET", "/shop/products", "none", () => ({ json: { products: PRODUCTS } })),
  route("POST", "/shop/purchase", "any", once(purchase)),
  route("POST", "/shop/alipay/create", "any", once(createPayment)),
  route("POST", "/shop/alipay/confirm", "any", (call) => {
    // Confirming only reads the state; it never moves an order on.
    const order = ordersOf(call.store, userOf(call)).find(({ outTradeNo }) => outTradeNo === call.body.outTradeNo);
    return { json: { status: order?.status ?? "unknown" } };
  }),
  route("POST", "/shop/alipay/cancel", "any", cancelPayment),
  route("GET", "/shop/orders", "any", (call) => ({ json: { orders: ordersOf(call.store, userOf(call)) } })),
  route("POST", "/_alipay/paid", "none", takePayment),
];
