/*
 * Tests the shop's cart, addresses, catalogue, allergy filter and sleep-based recommendations.
 * Before each test the shop's modules are loaded afresh and two products are put on sale, so state
 * held in those modules doesn't carry over. Catalogue functions and `fitOf` are imported once at
 * the top and are given their inputs directly.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { filterShopProducts, formatShopRmb, isProductSlideUrl, priceOf, shopStrikePrice } from "./catalogue";
import { fitOf } from "./shopTools";

/**
 * The reset must come before the imports: they then share one new set of modules, and the phone
 * whose storage a test makes fail is the one this shop writes to.
 */
async function openShop() {
  vi.resetModules();
  return {
    ...(await import("./shopStore")),
    ...(await import("./products")),
    phone: (await import("@simulator/phone")).phone,
  };
}
type Shop = Awaited<ReturnType<typeof openShop>>;

const product = (id: string, energyPrice: number, rmbPrice: number) => ({
  id,
  name: `${id}号`,
  details: [],
  imageSlides: [],
  energyPrice,
  rmbPrice,
});
/**
 * The spaces around name and number are deliberate: saving has to trim them.
 */
const home = {
  receiverName: " 小安 ",
  phone: " 13800138000 ",
  region: "上海市徐汇区",
  detail: "安福路 1 号",
  isDefault: false,
};

let shop: Shop;
beforeEach(async () => {
  shop = await openShop();
  // Must follow `openShop`, since the new products module starts with an empty list. Prices such
  // as 19.9 and 0.1 have no exact binary form, so sums that aren't rounded to cents can show up.
  shop.setEnergyProducts([product("mask", 100, 19.9), product("tea", 10, 0.1)]);
});

describe("the cart", () => {
  it("holds at most 99 of one product", async () => {
    expect(await shop.addToCart("mask", 50)).toBe("ok");
    // 50 + 50 would be 100, so the second call is refused, whereas setting 150 below is cut to 99.
    // Setting a quantity for tea, which isn't in the cart, adds nothing, and a negative quantity
    // removes the line.
    expect(await shop.addToCart("mask", 50)).toBe("limit");
    await shop.updateCartQuantity("mask", 150);
    await shop.updateCartQuantity("tea", 3);
    expect(shop.getCartItems()).toEqual([{ productId: "mask", quantity: 99 }]);
    await shop.updateCartQuantity("mask", -1);
    expect(shop.getCartCount()).toBe(0);
  });

  it("counts what is no longer sold, but doesn't let it be bought", async () => {
    await shop.addToCart("mask", 3);
    await shop.addToCart("gone", 2);
    await shop.addToCart("tea");
    expect(shop.getCartCount()).toBe(6);
    // The count is 3 + 2 + 1 = 6, but the totals leave out "gone": 3 × 100 + 10 = 310 energy and 3
    // × 19.9 + 0.1 = 59.8 yuan.
    expect(shop.calcOrderTotals(shop.resolveCartProducts())).toEqual({ totalEnergy: 310, totalRmb: 59.8 });
    await shop.removeOrderedItemsFromCart([
      { productId: "mask", quantity: 1 },
      { productId: "tea", quantity: 4 },
      { productId: "never", quantity: 1 },
    ]);
    // Mask goes from 3 to 2, "gone" keeps its 2, and tea, with 4 ordered of 1, leaves the cart
    // instead of going below zero.
    expect(shop.getCartItems().map(({ quantity }) => quantity)).toEqual([2, 2]);
  });

  it("outlives a restart, and says when it could not be saved", async () => {
    await shop.addToCart("mask");
    vi.spyOn(shop.phone.storage.store, "setItem").mockRejectedValueOnce(new Error("full"));
    await expect(shop.addToCart("tea")).rejects.toThrow("shop_not_saved");
    vi.restoreAllMocks();
    await shop.addToCart("tea");
    // One mask and one tea: had the failed attempt stayed in the cart, this would be 3.
    expect(shop.getCartCount()).toBe(2);
  });
});

describe("addresses", () => {
  // Only `Date` is faked, so real timers still run while the test awaits the store.
  beforeEach(() => void vi.useFakeTimers({ now: 1000, toFake: ["Date"] }));

  const save = (detail: string, isDefault = false) => {
    // Moves the clock on so that addresses saved one after another don't share a time.
    vi.setSystemTime(Date.now() + 1);
    return shop.saveAddress({ ...home, detail, isDefault });
  };
  const defaults = () => shop.getAddresses().map(({ detail, isDefault }) => (isDefault ? `*${detail}` : detail));

  it("takes only a mainland mobile number", async () => {
    // In turn: a country code, a wrong first digit, one digit too few, and spaces inside the
    // number.
    for (const phone of ["+8613800138000", "23800138000", "1380013800", "138 0013 8000"]) {
      expect(await shop.saveAddress({ ...home, phone })).toBeNull();
    }
    // `home` asks for no default, yet the only address becomes it.
    expect(await shop.saveAddress(home)).toMatchObject({ receiverName: "小安", phone: "13800138000", isDefault: true });
  });

  it("has one default, or the first when none is marked", async () => {
    const first = await save("一");
    const second = await save("二", true);
    expect(defaults()).toEqual(["一", "*二"]);
    // Saving under an existing id edits that address. Taking away its mark leaves none marked, so
    // the first one stands in as default.
    await shop.saveAddress({ ...home, id: second?.id, detail: "二", isDefault: false });
    expect([defaults(), shop.getDefaultAddress()?.detail]).toEqual([["一", "二"], "一"]);
    await shop.setDefaultAddress("unknown");
    await shop.setDefaultAddress(second?.id ?? "");
    await shop.deleteAddress(second?.id ?? "");
    // Deleting the marked address passes the mark to the one that remains.
    expect(defaults()).toEqual(["*一"]);
    await shop.deleteAddress(first?.id ?? "");
    expect(shop.getDefaultAddress()).toBeNull();
  });
});

describe("the catalogue", () => {
  const goods = [
    { ...product("mask", 100, 19.9), category: "sleep", shopName: "Velmo 好眠铺" },
    { ...product("tea", 10, 0.1), summary: "睡前一杯" },
    { ...product("lamp", 50, 5), name: "小夜灯", category: "unknown" },
  ];

  // A blank query filters by category, and tea, which has none, appears under "recommend". A query
  // searches across categories, ignoring case: "VELMO" finds mask by its shop name. "Lamp" finds
  // the lamp, but "la" doesn't, so part of an id isn't enough.
  it.each([
    ["sleep", " ", ["mask"]],
    ["recommend", "", ["tea"]],
    ["beauty", "VELMO", ["mask"]],
    ["beauty", "睡前", ["tea"]],
    ["sleep", "Lamp", ["lamp"]],
    ["sleep", "la", []],
  ])('in %s shows for "%s" %j', (category, query, ids) => {
    expect(filterShopProducts(goods, category, query).map(({ id }) => id)).toEqual(ids);
  });

  it("writes prices to the cent, and a former one only when it was higher", () => {
    // 1.005 lies slightly below its written value in binary, and a plain `toFixed(2)` would give
    // 1.00.
    expect([9.9, 19, 0, "29.9", 1.005].map(formatShopRmb)).toEqual(["¥9.90", "¥19.00", "¥0.00", "¥29.90", "¥1.01"]);
    expect([shopStrikePrice(99, 129), shopStrikePrice(99, 99), shopStrikePrice(99, undefined)]).toEqual([
      "¥129.00",
      null,
      null,
    ]);
    expect([" https://a.b/c.png", "uploads/c.png", "aurora"].map(isProductSlideUrl)).toEqual([true, true, false]);
  });

  // A price that is zero, negative or not a number gives undefined for that method alone;
  // `refusePrice` answers "invalid_amount" to such a method. 0.1 × 3 must come out as 0.3, without
  // the binary remainder.
  it.each([
    [100, 19.9, 3, 300, 59.7],
    [680, 68, 1, 680, 68],
    [0, 1.005, 1, undefined, 1.01],
    [-5, 0, 2, undefined, undefined],
    [Number.NaN, 0.1, 3, undefined, 0.3],
  ])("prices %s energy or %s yuan times %s", (energyPrice, rmbPrice, quantity, energy, alipay) => {
    expect(priceOf({ energyPrice, rmbPrice }, quantity)).toEqual({ energy, alipay });
  });

  it("recommends nothing that the user told Velmo to be allergic to", async () => {
    // Imported here, after the reset, so that the allergy filter reads the same memories that this
    // test writes.
    const [{ keptAllergies, withoutAllergens }, { addMemory, clearAllMemories }] = await Promise.all([
      import("./allergies"),
      import("@/features/mind/memory/memoryOperations"),
    ]);
    // An allergy without a named substance, a denied one, and sensitivity to light or sound give
    // nothing. Words of degree or time are stripped from the name, a daughter's allergy counts
    // like the user's own, and so does sneezing at a smell.
    for (const [text, allergies] of [
      ["我爱喝茶，皮肤过敏", []],
      ["我對薰衣草和花生都过敏", ["薰衣草", "花生"]],
      ["我薰衣草过敏", ["薰衣草"]],
      ["檀香我过敏，别推荐", ["檀香"]],
      ["本人从小海鲜严重过敏", ["海鲜"]],
      ["一闻到艾草就过敏", ["艾草"]],
      ["我对光特别敏感，有一点亮就醒，对声音也敏感", []],
      ["我对香精敏感，对花生不过敏，热带水果过敏", ["香精", "热带水果"]],
      ["我女儿薰衣草过敏", ["薰衣草"]],
      ["我闻不了檀香的味道，一闻艾草就打喷嚏", ["檀香", "艾草"]],
      ["我睡不着就头疼，受不了", []],
    ] as const) {
      // Without this the allergies of earlier rows would add to the expected list.
      await clearAllMemories();
      await addMemory({ text, kind: "fact", source: "user", salience: 0.8 });
      expect(keptAllergies(), text).toEqual(allergies);
    }
    await clearAllMemories();
    await addMemory({ text: "我生姜过敏", kind: "fact", source: "user", salience: 0.8 });
    // The allergen stands only in the details, second in a list, so matching the name alone would
    // let this product through.
    const soak = { ...product("soak", 1, 1), name: "足浴包", details: ["艾草、生姜"] };
    expect(withoutAllergens([soak, product("mask", 1, 1)]).map(({ id }) => id)).toEqual(["mask"]);
  });

  it("recommends by what the night lacked, and by nothing that wasn't measured", () => {
    // False means measured and fine; each case below overrides one finding.
    const wellMeasured = { isShallow: false, isLateOnset: false, isPoor: false };
    const fits = (night: object) =>
      ["睡眠监测带", "安神茶", "咖啡卡"].map((name) =>
        fitOf({ ...product("any", 1, 1), name }, { ...wellMeasured, ...night }),
      );
    expect(fits({})).toEqual([2, 2, 1]);
    // Shallow sleep lifts only the monitoring band, from 2 to 5, and late onset only the tea; the
    // coffee card stays at 1.
    expect(fits({ isShallow: true })).toEqual([5, 2, 1]);
    expect(fits({ isLateOnset: true })).toEqual([2, 5, 1]);
  });
});
