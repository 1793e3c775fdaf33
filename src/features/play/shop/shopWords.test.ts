import { expect, it } from "vitest";
import { isOfKind, readShopWish } from "./shopWords";

const PRODUCTS = [
  "真丝遮光眼罩",
  "荞麦安睡枕",
  "薰衣草枕边喷雾",
  "暖光小夜灯",
  "艾草足浴包",
  "慢回弹静音耳塞",
  "抱抱玩偶",
];

it.each([
  ["白天补觉太亮 有啥好眼罩给我挑一个", "眼罩", ["真丝遮光眼罩"]],
  ["有推薦的枕頭嗎 我脖子好痛", "枕头", ["荞麦安睡枕"]],
  ["船上机器太响，买副耳朵塞", "耳朵塞", ["慢回弹静音耳塞"]],
  ["有遮光窗帘卖吗", "窗帘", []],
  ["有啥治落枕的枕头", "枕头", ["荞麦安睡枕"]],
  ["想买个玩偶", "玩偶", ["抱抱玩偶"]],
  ["我想买个按摩椅", "按摩椅", []],
])("finds what is asked for: %s", (text, goods, found) => {
  expect(readShopWish(text)).toEqual({ goods });
  expect(PRODUCTS.filter((name) => isOfKind(name, goods))).toEqual(found);
});

it("tells a visit from a wish for anything good", () => {
  expect(["带我去商城逛逛", "有什么助眠的好东西推荐"].map(readShopWish)).toEqual([{ open: true }, {}]);
});
