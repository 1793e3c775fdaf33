import { plainText } from "@/core/plainText";

/** What people sleep by, and the many names that it goes by. The first that a wish names is meant. */
const GOODS: readonly RegExp[] = [
  /眼罩/,
  /耳朵?[塞赛]子?/,
  /抱枕/,
  /枕套/,
  /(?<!落)枕头?/,
  /床帘/,
  /窗帘|遮光帘|帘子?|[遮挡]光(?!\S{0,3}帘)/,
  /床垫|[垫褥]子?/,
  /凉席|席子?/,
  /睡袋/,
  /毯子?/,
  /睡衣/,
  /袜子?/,
  /蚊帐/,
  /被[子头窝褥]|[丝绒凉薄厚棉]被/,
  /喷雾/,
  /香薰机?|香氛|精油/,
  /夜灯|台灯|灯/,
  /泡脚[桶盆包]?|足浴/,
  /热水袋|暖水袋|暖[脚手]|热敷/,
  /褪黑素/,
  /帽子?/,
  /茶/,
  /打呼噜?|打鼾|止鼾|呼噜/,
];
/** Whatever else somebody names: "a massage chair". */
const NAMED =
  /(?:[买搜找挑卖]|推荐|下单|入手|购置|有没有|想要)(?:[一几]?[下个条张床副只双套款点些盒瓶盆件台]|哈)*([^，,。！!？?\s]{2,6}?)(?=有没有|[吗呢吧呗]|哪|多少|[，,。！!？?\s]|$)/;
const ANYTHING = /哪|好物|好东西|东西|什么|啥|助眠|睡觉|睡眠|好用|推荐|商品|看看|[我你他她]/;
const OPENS = /(?:打开|进|去|逛|带我)\S{0,4}(?:商城|商店|店|铺子)|(?:商城|商店|店)\S{0,3}(?:在哪|打开|怎么进)/;

export type ShopWish = { open: true } | { goods?: string };

/** What somebody wants of the shop: to go there, a certain thing, or anything good. */
export function readShopWish(message: string): ShopWish {
  const text = plainText(message);
  const known = GOODS.map((words) => words.exec(text)?.[0]).find(Boolean);
  if (known) return { goods: known };
  if (OPENS.test(text)) return { open: true };
  const named = NAMED.exec(text)?.[1] ?? "";
  return named && !ANYTHING.test(named) ? { goods: named } : {};
}

/** A product is what its name ends on: a spray for the pillow is no pillow. */
const kindOf = (name: string): number =>
  GOODS.map((words, kind) => {
    const found = [...name.matchAll(new RegExp(words, "g"))].at(-1);
    return { kind, end: found ? found.index + found[0].length : -1 };
  }).reduce((best, other) => (other.end > best.end ? other : best), { kind: -1, end: 0 }).kind;

/** Whether a product is of the kind that somebody asked for. */
export const isOfKind = (name: string, goods: string): boolean => {
  const kind = GOODS.findIndex((words) => words.exec(goods)?.[0] === goods);
  return kind < 0 ? name.includes(goods) : kindOf(plainText(name)) === kind;
};
