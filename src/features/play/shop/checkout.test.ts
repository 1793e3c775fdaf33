/*
 * Runs the shop's checkout from cart to server order against a real server instance, with a phone
 * whose Alipay can be told how to behave. Each test sets up a shopper, injects a fault into chosen
 * server calls or into Alipay, buys, and then compares three things: the title the user is told,
 * the orders and energy on the server, and the pieces left in the cart. The recurring rule is that
 * money is taken at most once and that the cart loses exactly what was paid for. Killing the app
 * is played by starting it again from a copy of its disk.
 */
import { type RunningServer, startServer } from "@server/app";
import type { Fault } from "@server/faults";
import { CODE, type Disk, startApp } from "@tests/phones";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { EnergyAccount } from "@/features/user/energy/types";
import type { AlipayAnswer } from "@/platform/alipay.types";
import type { ShopOrder } from "./types";

// Replaces just the pause between questions, so that repeated asking takes no real time and can be
// counted.
vi.mock("@/core/async", async (load) => ({ ...(await load<object>()), wait: waits }));
/**
 * Vitest moves vi.mock above the imports, so the function it uses must be hoisted as well.
 */
const waits = vi.hoisted(() => vi.fn(async () => {}));

const ANNA = "13800138000";
const PRICE = 680;
/**
 * One mask, while the cart holds two: a finished purchase must leave 1, and an unfinished one 2.
 */
const LINES = [{ productId: "silk_mask", quantity: 1 }];

let server: RunningServer;
beforeEach(async () => {
  for (const level of ["warn", "log", "info"] as const) vi.spyOn(console, level).mockImplementation(() => {});
  server = await startServer({ fixedCode: CODE });
  // The mock is shared by all tests, so its count has to start anew.
  waits.mockClear();
});
afterEach(async () => {
  // Some tests replace the clock or setTimeout; both are put back before the server closes.
  vi.useRealTimers();
  vi.restoreAllMocks();
  await server.close();
});

/** Starts the app on a phone as it was left: whatever ran there before was killed, and must not meddle with it. */
async function start(left?: { disk: Disk }) {
  // The disk is cloned, so a purchase still running in the earlier app can't write into the new
  // one's storage.
  const app = await startApp(server, structuredClone(left?.disk));
  const [shop, pay, checkout, orders, client, shopClient, account, store, payment, products] = await Promise.all([
    import("./shopStore"),
    import("./pay"),
    import("./checkout"),
    import("./orders"),
    import("@/features/user/energy/energyClient"),
    import("./shopClient"),
    import("@/features/user/energy/energyAccount"),
    import("@/features/user/energy/energyStore"),
    import("./payment"),
    import("./products"),
  ]);
  // The tests read cart and balance synchronously, so both stores must be loaded before the app is
  // handed out.
  await Promise.all([store.loadEnergyState(), shop.loadShopStore()]);
  return {
    ...{ ...app, ...shop, ...pay, ...checkout, ...orders, ...client, ...shopClient },
    ...{ ...account, ...store, ...payment, ...products },
  };
}
type App = Awaited<ReturnType<typeof start>>;

/** Two masks in the cart, of which one is bought, and energy for one. */
async function shopper(isUser = true): Promise<App> {
  const app = await start();
  if (isUser) await app.logIn(ANNA);
  // Energy for one mask and 20 over, so that a second purchase for 680 must fail.
  await app.earnEnergy(700, "奖励", { claimType: "achievement", sourceId: "companion" });
  await app.fetchShopProducts();
  await app.addToCart("silk_mask", 2);
  await app.saveAddress({
    receiverName: "小安",
    phone: ANNA,
    region: "上海市",
    detail: "安福路 1 号",
    isDefault: true,
  });
  return app;
}

/**
 * The totals are the prices the user was shown. Returns the title that the checkout tells
 * afterwards, which is what most cases compare.
 */
async function buy(app: App, method: "energy" | "alipay", totals = { totalEnergy: PRICE, totalRmb: 68 }) {
  await app.submitOrder({ method, lines: LINES, fromCart: true, address: app.getDefaultAddress(), totals });
  return app.checkout.get().told?.title;
}

/**
 * Reads the server's own store across all accounts, not what the app believes.
 */
const orders = () => server.store.list<ShopOrder[]>("orders").flatMap(({ value }) => value);
const statuses = () => orders().map(({ status }) => status);
const spent = () => server.store.list<EnergyAccount>("energy").map(({ value }) => value.totalSpent);
/**
 * By default the connection is cut. Without a times value the fault lasts until it is cleared.
 */
const fail = (on: string, fault: Partial<Fault> = { how: "cut" }) => server.faults.add({ on, ...fault });
const callsOf = (path: string) => server.faults.log.filter((call) => call.path === path).length;

// The last column is what stays in the cart: 1 if the mask was paid for, 2 if not.
it.each<[string, Partial<Fault> | null, string, number]>([
  ["an answer", null, "下单成功", 1],
  ["an answer that gets lost", { how: "cut" }, "下单成功", 1],
  ["a page of the hotel's network", { how: "garbage" }, "支付结果确认中", 2],
  ["a server that fails", { status: 500 }, "支付结果确认中", 2],
  ["a refusal", { status: 400, body: { success: false, error: "insufficient_stock" } }, "库存不足", 2],
])("energy pays once, with %s", async (_, fault, title, left) => {
  const app = await shopper();
  if (fault) fail("POST /shop/purchase", { ...fault, times: 1 });
  expect(await buy(app, "energy")).toBe(title);
  // One number gives both: with 1 left there is 2 - 1 = 1 order, with 2 left there is none.
  expect([app.getCartCount(), orders().length]).toEqual([left, 2 - left]);
  await app.fetchEnergyAccount();
  // The account is fetched anew, so this is the server's balance: 20 after a purchase, 700 without
  // one.
  expect(app.getEnergyAccount().balance).toBe(left === 1 ? 700 - PRICE : 700);
});

it("finishes at the next start what was paid with energy when the app died", async () => {
  const app = await shopper();
  // The order is stored at once, but its answer is held back long enough for the app to die while
  // waiting.
  fail("POST /shop/purchase", { delayMs: 60_000 });
  // Not awaited, because this app never gets to hear the answer.
  void buy(app, "energy");
  await vi.waitFor(() => expect(orders()).toHaveLength(1));
  const next = await start(app);
  expect(next.getCartCount()).toBe(2);
  // The order of the calls matters: the first settles the payment and takes the mask out, the
  // second finds nothing more to settle.
  expect([await next.settlePayment(), await next.settlePayment(), next.getCartCount()]).toEqual([true, false, 1]);
  // A further start shows that the settled state reached the disk and isn't applied twice.
  const third = await start(next);
  expect([await third.settlePayment(), third.getCartCount()]).toEqual([false, 1]);
});

it.each([
  ["half a minute later", 31_000],
  ["under a clock that was put right by a month", -30 * 24 * 3_600_000],
])("asks about a payment whose answer was lost before it takes money again, %s", async (_, later) => {
  const app = await shopper();
  // Only Date is faked; real timers go on, so that requests and waiting still work.
  vi.useFakeTimers({ now: Date.now(), toFake: ["Date"] });
  fail("POST /shop/purchase", { status: 502, times: 1 });
  expect(await buy(app, "energy")).toBe("支付结果确认中");
  expect(await buy(app, "energy")).toBe("支付结果确认中");
  // The second tap asked about the first payment and sent no new purchase.
  expect(callsOf("/shop/purchase")).toBe(1);
  // Moves the clock forwards or far back. Either way the open question has to end, so that the
  // user can buy again.
  vi.setSystemTime(Date.now() + later);
  expect(await buy(app, "energy")).toBe("下单成功");
  expect([spent(), app.getCartCount()]).toEqual([[PRICE], 1]);
});

// The code is what Alipay says, and pays is whether the money really went. Where they disagree, as
// with 6001 and pays, the money decides.
it.each<[string, Partial<App["hardware"]["alipay"]>, string, string, number]>([
  ["pays", { code: "9000" }, "下单成功", "completed", 1],
  ["cancels", { code: "6001" }, "已取消支付", "cancelled", 2],
  ["cancels after the money has gone", { code: "6001", pays: true }, "下单成功", "completed", 1],
  ["hears no clear word, and has paid", { code: "6004", pays: true }, "下单成功", "completed", 1],
  ["hears no clear word, and hasn't", { code: "6004" }, "支付宝未完成", "cancelled", 2],
  ["meets a module that fails", { code: "" }, "支付宝未完成", "cancelled", 2],
  ["has no Alipay", { isBuiltIn: false }, "支付宝未完成", "cancelled", 2],
])("with Alipay money, order and cart agree when the user %s", async (_, alipay, title, status, left) => {
  // Not logged in, as paying with Alipay needs no account.
  const app = await shopper(false);
  Object.assign(app.hardware.alipay, alipay);
  expect(await buy(app, "alipay")).toBe(title);
  // The null says that no payment is still remembered as open.
  expect([statuses(), app.getCartCount(), await app.getPayment()]).toEqual([[status], left, null]);
});

// The last column lists the orders after a second, undisturbed try. Where only the answer to the
// creation was lost, the server did have an order, and that one must end up cancelled.
it.each<[string, string, Partial<Fault>, string, string[]]>([
  ["nothing gets through", ".*", { status: 503 }, "没有连上商城", ["completed"]],
  [
    "the order's answer gets lost",
    "POST /shop/alipay/create",
    { how: "cut" },
    "没有打开支付宝",
    ["completed", "cancelled"],
  ],
  ["the server fails", "POST /shop/alipay/create", { status: 500 }, "没有打开支付宝", ["completed"]],
])("says that Alipay took nothing when %s, and leaves no order open", async (_, on, fault, title, left) => {
  const app = await shopper();
  fail(on, fault);
  expect(await buy(app, "alipay")).toBe(title);
  // The user must read that no money was taken, whichever title he gets.
  expect(app.checkout.get().told?.subtitle).toMatch(/没有扣款/);
  server.faults.clear();
  expect([await buy(app, "alipay"), statuses()]).toEqual(["下单成功", left]);
});

it.each([503, 429])("ends before the next try what it could not end at once: %i", async (status) => {
  const app = await shopper();
  fail("POST /shop/alipay/create", { how: "cut", times: 1 });
  // The order exists although its answer was lost, and cancelling it fails too, so it stays
  // pending.
  fail("POST /shop/alipay/cancel", { status, body: { error: "busy" } });
  expect([await buy(app, "alipay"), statuses()]).toEqual(["没有打开支付宝", ["pending"]]);
  // Even a purchase with energy waits until the open Alipay order has been ended, or both could be
  // paid.
  expect([await buy(app, "energy"), statuses()]).toEqual(["没有连上商城", ["pending"]]);
  server.faults.clear();
  expect([await buy(app, "energy"), statuses()]).toEqual(["下单成功", ["completed", "cancelled"]]);
});

// Confirm keeps saying "pending", which is neither paid nor unpaid. Cancelling on such a word
// could drop an order that the user has paid for.
it("gives up after eight questions, cancels nothing, and takes the goods out of the cart once the money is there", async () => {
  const app = await shopper();
  fail("POST /shop/alipay/confirm", { body: { status: "pending" } });
  // Setting up the shopper may have waited already; only the pauses of this purchase are to count.
  waits.mockClear();
  expect(await buy(app, "alipay")).toBe("支付结果确认中");
  expect([callsOf("/shop/alipay/confirm"), waits.mock.calls.length, callsOf("/shop/alipay/cancel")]).toEqual([8, 8, 0]);
  expect([await buy(app, "energy"), orders().length]).toEqual(["支付结果确认中", 1]);
  server.faults.clear();
  // The new tap finds the earlier payment confirmed and finishes that one: still a single order,
  // and one mask gone from the cart.
  expect([await buy(app, "alipay"), orders().length, app.getCartCount()]).toEqual(["上一笔已经支付", 1, 1]);
});

it.each<[string, Partial<Fault>]>([
  ["is out of reach", { how: "cut" }],
  ["is too busy to say", { status: 429, body: { error: "busy" } }],
])("remembers a payment however long the server %s", async (_name, fault) => {
  const app = await shopper();
  vi.useFakeTimers({ now: Date.now(), toFake: ["Date"] });
  fail("POST /shop/alipay/confirm", fault);
  expect(await buy(app, "alipay")).toBe("支付结果确认中");
  // More than a day later the payment is still open, and no second order is made.
  vi.setSystemTime(Date.now() + 25 * 3_600_000);
  expect([await buy(app, "alipay"), orders().length]).toEqual(["支付结果确认中", 1]);
  server.faults.clear();
  expect([await app.settlePayment(), app.getCartCount()]).toEqual([true, 1]);
});

it("finishes what was paid while the phone had ended the app", async () => {
  const app = await shopper();
  // With no code Alipay never answers the app, though the money goes through.
  Object.assign(app.hardware.alipay, { code: null, pays: true });
  void buy(app, "alipay");
  await vi.waitFor(() => expect(statuses()).toEqual(["completed"]));
  const next = await start(app);
  expect([next.getCartCount(), await next.settlePayment(), next.getCartCount()]).toEqual([2, true, 1]);
});

it("ends an order that was left unpaid before it begins another", async () => {
  const app = await shopper();
  Object.assign(app.hardware.alipay, { code: null });
  void buy(app, "alipay");
  // Waits until Alipay has been handed the order, so that the app dies with an unpaid order open.
  await vi.waitFor(() => expect(app.hardware.alipay.orders).toHaveLength(1));
  const next = await start(app);
  expect(await next.settlePayment()).toBe(false);
  // The new start has hardware of its own, which has to be told to pay.
  next.hardware.alipay.code = "9000";
  expect([await buy(next, "alipay"), statuses(), next.getCartCount()]).toEqual([
    "下单成功",
    ["completed", "cancelled"],
    1,
  ]);
});

it("hears Alipay also after a long silence", async () => {
  const app = await shopper();
  // Kept before the spy goes in, since calling setTimeout from its own replacement would never
  // end.
  const realTimeout = setTimeout;
  // Shortens just the 20 seconds after which Alipay counts as silent; every other delay keeps its
  // length.
  const hurry = (run: () => void, ms: number, ...args: []) => realTimeout(run, ms === 20_000 ? 1 : ms, ...args);
  vi.spyOn(globalThis, "setTimeout").mockImplementation(hurry as typeof setTimeout);
  let answer = (_: AlipayAnswer) => {};
  const answered = new Promise<AlipayAnswer>((resolve) => {
    answer = resolve;
  });
  vi.spyOn(app.hardware.alipay, "module").mockReturnValue({ pay: () => answered });
  // The silence wins the race, so the purchase returns while the outcome is still open.
  expect(await buy(app, "alipay")).toBe("支付结果确认中");
  answer({ resultStatus: "6001", memo: "" });
  // The late answer comes after submitOrder has returned, so it is watched for in the checkout's
  // state.
  await vi.waitFor(() => expect(app.checkout.get().told?.title).toBe("已取消支付"));
  expect([statuses(), app.getCartCount()]).toEqual([["cancelled"], 2]);
});

it("sends one order for two taps, and none without address, network or account", async () => {
  const app = await shopper();
  const totals = { totalEnergy: PRICE, totalRmb: 68 };
  const order = { method: "energy", lines: LINES, fromCart: true, totals } as const;
  expect(await app.submitOrder({ ...order, address: null })).toBe("address");
  const address = app.getDefaultAddress();
  // Seven digits can't be a mobile number, so the order stops before anything is sent.
  expect(await app.submitOrder({ ...order, address: address && { ...address, phone: "1380013" } })).toBe("phone");
  // If the server can't be asked for its orders, the purchase isn't even tried: 0 calls.
  fail("GET /shop/orders", { status: 503, times: 1 });
  expect([await buy(app, "energy"), callsOf("/shop/purchase")]).toEqual(["没有连上商城", 0]);
  // Both taps start before either has ended, yet 680 is spent once.
  await Promise.all([buy(app, "energy"), buy(app, "energy")]);
  expect([spent(), orders().length]).toEqual([[PRICE], 1]);
  expect(await buy(app, "energy")).toBe("能量不足");

  // A second phone on the same server: the count of 1 is the first shopper's order.
  const guest = await shopper(false);
  expect([await buy(guest, "energy"), orders().length]).toEqual(["登录后才能用能量支付", 1]);
});

it("pays no price that the user hasn't seen", async () => {
  const app = await shopper();
  // The user saw 600, but the mask costs 680. Checked for both ways of paying, and neither may
  // leave an order.
  expect(await buy(app, "energy", { totalEnergy: 600, totalRmb: 60 })).toBe("价格有变化");
  expect(await buy(app, "alipay", { totalEnergy: 600, totalRmb: 60 })).toBe("价格有变化");
  expect([spent(), orders()]).toEqual([[0], []]);
});

it("pays nothing without today's prices, and tells what the server has taken", async () => {
  const app = await shopper();
  fail("GET /shop/products", { status: 503, times: 1 });
  expect([await buy(app, "energy"), orders()]).toEqual(["没有连上商城", []]);
  // The list now says 190, which matches what the user saw, while the purchase itself still takes
  // 680. The message must name the amount really taken.
  fail("GET /shop/products", { body: { products: [{ ...app.getProductById("silk_mask"), energyPrice: 190 }] } });
  await buy(app, "energy", { totalEnergy: 190, totalRmb: 68 });
  expect(app.checkout.get().told?.subtitle).toBe(`已消耗 ${PRICE} 能量，订单可在“我的订单”中查看。`);
});

it("sells nothing for no price", async () => {
  const app = await shopper();
  // The totals agree with the price of 0, so it is the missing price, not a changed one, that
  // stops the sale.
  fail("GET /shop/products", { body: { products: [{ ...app.getProductById("silk_mask"), energyPrice: 0 }] } });
  expect([await buy(app, "energy", { totalEnergy: 0, totalRmb: 68 }), orders()]).toEqual(["无法结算", []]);
});

it("shows a guest again what he was buying once he has logged in, and nobody else", async () => {
  const app = await shopper(false);
  const [{ shopPages }, { placePage }] = await Promise.all([
    import("@/features/pages/shop/join"),
    import("@/ui/pages"),
  ]);
  const shown = vi.fn();
  // Stands in for the checkout page and records what it is opened with.
  placePage("checkout", shown);
  const enter = shopPages.start as () => void;
  app.holdForLogin({ lines: LINES, fromCart: false });
  await app.logIn(ANNA);
  // Enters twice to show that a held purchase is used up by the first entry.
  for (let entries = 0; entries < 2; entries++) enter();
  expect(shown.mock.calls).toEqual([[{ lines: LINES, fromCart: false }]]);
  // Held under one account and entered under another: the count below stays at 1, so the purchase
  // didn't pass to the next user.
  app.holdForLogin({ lines: LINES, fromCart: false });
  await app.logoutAccount();
  await app.logIn("13900139000");
  enter();
  expect(shown).toHaveBeenCalledTimes(1);
});
