import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import type { AgentTool, ProductItem, ToolAnswer } from "@/features/talk/agent/agentTypes";
import { said, whole } from "@/features/talk/agent/requests/phrases";
import { openPage } from "@/ui/pages";
import { withoutAllergens } from "./allergies";
import { energyProducts } from "./products";
import { fetchShopProducts } from "./shopClient";
import { goesOnFromShop } from "./shopGoesOn";
import { isOfKind, readShopWish } from "./shopWords";
import type { ShopProduct } from "./types";

const GOODS = "眼罩|茶|白噪音|会员|监测|好物|商品";
const RECOMMENDED = 3;
const MOST_FOUND = 5;
/** The shop's tools are asked before the tasks', which take this place after them, as the words of both may fit. */
const before = "sound.play";

/** What is looked for, when it can be goods. */
function queryOf(text: string): string | undefined {
  const query = /[搜找查](?:一下|一?[个些点]|搜)?(.+)/.exec(text.toLowerCase())?.[1]?.trim() ?? "";
  return new RegExp(GOODS).test(query) ? query : undefined;
}

const textOf = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(" ").toLowerCase();

export const productToAgentItem = (product: ShopProduct): ProductItem => ({
  id: product.id,
  icon: product.icon ?? "🌙",
  name: product.name,
  summary: product.summary ?? "",
  aiReason: product.aiReason ?? "",
  energyPrice: product.energyPrice,
  rmbPrice: product.rmbPrice,
});

const problem = (summary: string, message: string, suggest: string): ToolAnswer => ({
  summary,
  payload: { kind: "error", message, suggest },
});

/** What the latest night lacked, as far as it was measured. */
function readShortfalls() {
  const { lastRecord, isSubjectiveEstimated } = buildConsumptionSleepState();
  const { metricAvailability: has, score = 0, deepRatio = 0, latency = 0 } = lastRecord ?? {};
  return {
    scoreText: has?.score ? `（${Math.round(score)} 分${isSubjectiveEstimated ? "，主观估算" : ""}）` : "",
    isShallow: has?.deepRatio === true && deepRatio < 0.25,
    isLateOnset: latency > 30,
    isPoor: has?.score === true && score < 75,
  };
}
type Shortfalls = ReturnType<typeof readShortfalls>;

export function fitOf(
  { name, summary, aiReason }: ShopProduct,
  { isShallow, isLateOnset, isPoor }: Omit<Shortfalls, "scoreText">,
): number {
  const text = textOf(name, summary, aiReason);
  const holds = (words: RegExp) => words.test(text);
  return (
    (isShallow && holds(/深睡|监测/) ? 4 : 1) +
    (isLateOnset && holds(/眼罩|茶|音|放松/) ? 3 : 0) +
    (isPoor && holds(/会员|音律|助眠/) ? 2 : 0) +
    (holds(/助眠|睡眠|眼罩|茶|白噪音|监测/) ? 1 : 0)
  );
}

function tellFound(query: string, found: readonly ShopProduct[]): ToolAnswer {
  const items = withoutAllergens(found).slice(0, MOST_FOUND).map(productToAgentItem);
  if (found.length && !items.length) {
    const summary = `「${query}」有，可里面有你说过会过敏的东西，我就不推荐了。`;
    return problem(summary, "有你会过敏的成分", "想自己看看，说「打开商城」");
  }
  if (!items.length) {
    const summary = `没找到和「${query}」相关的商品，换个关键词试试？`;
    return problem(summary, `未找到「${query}」`, "试试「眼罩」「茶」「白噪音」");
  }
  return {
    summary: `找到 ${items.length} 个相关好物`,
    payload: { kind: "products", title: `搜索「${query}」`, items, source: "商品库搜索" },
    followUpChips: ["有什么助眠好物", "打开商城"],
  };
}

const CHEAPER = /^找比([\d.]+)元便宜的(.*)$/;
const OTHERS = /^找除了(.+)以外的(.*)$/;
const KIND = /^找(.+)那种(.+)$/;
const PRICE = /^找(.+)多少钱$/;
const BUYS = /^找(.+)怎么买$/;
/** "How do I get that pillow?", with nothing shown before. */
const ASKS_AFTER = /^(?:那个?|这个|你们?|的)*(枕头|眼罩|耳塞|夜灯|喷雾|足浴包|玩偶)(?:怎么买|多少钱|在哪[儿里]?买)$/;

const priced = (products: readonly ShopProduct[], price: number) =>
  products.filter(({ rmbPrice }) => rmbPrice === price);
const show = (summary: string, title: string, products: readonly ShopProduct[]): ToolAnswer => ({
  summary,
  payload: {
    kind: "products",
    title,
    items: products.slice(0, MOST_FOUND).map(productToAgentItem),
    source: "商品库",
  },
  followUpChips: ["打开商城"],
});

/** Asks more closely for goods: cheaper ones, others, what one costs and how it is bought. */
const shopNarrowTool: AgentTool = {
  id: "shop.narrow",
  before,
  request: {
    finds: (text) => /^找|买|多少钱/.test(text),
    plainly: new RegExp([CHEAPER, OTHERS, KIND, PRICE, BUYS, ASKS_AFTER].map(({ source }) => source).join("|")),
  },
  wording: "exact",
  goesOn: goesOnFromShop,
  async run({ text = "" }) {
    await fetchShopProducts();
    const [, asked] = ASKS_AFTER.exec(text) ?? [];
    if (asked)
      return tellFound(
        asked,
        energyProducts.filter(({ name }) => isOfKind(name, asked)),
      );
    const offered = withoutAllergens(energyProducts);
    const ofKind = (goods = "") => offered.filter(({ name }) => !goods || isOfKind(name, goods));
    const [, limit, cheapGoods] = CHEAPER.exec(text) ?? [];
    if (limit) {
      const cheaper = ofKind(cheapGoods)
        .filter(({ rmbPrice }) => rmbPrice < Number(limit))
        .toSorted((one, other) => one.rmbPrice - other.rmbPrice);
      if (cheaper.length) return show("这几样便宜些。", "便宜些的", cheaper);
      return show(`没有更便宜的了，最低就是 ${limit} 元。`, "最便宜的", priced(ofKind(cheapGoods), Number(limit)));
    }
    const [, shown, otherGoods] = OTHERS.exec(text) ?? [];
    if (shown) {
      const others = ofKind(otherGoods).filter(({ name }) => !shown.includes(name));
      if (others.length) return show("还有这几样。", "还有这些", others);
      return show("别的没有了，就这些。", "就这些", ofKind(otherGoods));
    }
    const [, kind = "", kindGoods] = KIND.exec(text) ?? [];
    if (kind) {
      const all = ofKind(kindGoods);
      const alike = all.filter(({ name, summary, description }) =>
        textOf(name, summary, description).includes(kind.slice(0, 2)),
      );
      if (alike.length) return show("有。", `${kind}的`, alike);
      return show(`${kind}的没有，有的是这些。`, "有的是这些", all);
    }
    const product = energyProducts.find(({ name }) => text.includes(name));
    if (!product) return problem("这样东西商城里现在没有了。", "商城里没有了", "打开商城看看别的");
    const { id, name, rmbPrice, energyPrice } = product;
    const price = `${rmbPrice} 元，或者用 ${Math.round(energyPrice)} 能量换`;
    if (!BUYS.test(text)) return show(`「${name}」${price}。`, name, [product]);
    return {
      ...show(`「${name}」打开了，${price}。想好了再按购买。`, name, [product]),
      open: () => openPage("shop", { productId: id }),
    };
  },
};

const shopRecommendTool: AgentTool = {
  id: "shop.recommend",
  before,
  request: {
    finds: said("好物", "推荐 … 买", "有什么 … 助眠|睡眠", "推荐|挑|有什么|有哪些 … 眼罩|耳塞|助眠商品", "逛 … 商城"),
    plainly: whole(
      "(?:(?:推荐|挑)(?:一些|一个|几样|一下)?.*|(?:今天|今晚)?有(?:哪些|什么)|推荐什么)的?(?:助眠好物|眼罩|耳塞|助眠商品)\\s*[吗呢]?",
    ),
  },
  wording: "rewritten",
  goesOn: goesOnFromShop,
  async run({ text = "" }) {
    const isHeard = await fetchShopProducts();
    const wish = readShopWish(text);
    const goods = ("goods" in wish && wish.goods) || "";
    const named = goods ? energyProducts.filter(({ name }) => isOfKind(name, goods)) : [];
    if (named.length) return tellFound(goods, named);
    if (!energyProducts.length) {
      return isHeard
        ? problem("当前商城暂无已发布商品", "当前商城暂无已发布商品", "稍后再来看看，或等待运营上架商品")
        : problem("现在连不上商城，没法帮你挑。", "没有连上商城", "检查网络后再问我一次");
    }
    const shortfalls = readShortfalls();
    const { scoreText } = shortfalls;
    const knowsNight = Object.values(shortfalls).some(Boolean);
    const items = withoutAllergens(energyProducts)
      .toSorted((one, other) => fitOf(other, shortfalls) - fitOf(one, shortfalls))
      .slice(0, RECOMMENDED)
      .map(productToAgentItem);
    const summary = knowsNight
      ? `根据你最近一晚睡眠${scoreText}，挑了这几样可能帮得上忙：`
      : "挑了几样口碑不错的助眠好物：";
    const source = knowsNight ? "最近一晚的睡眠 + 商品库" : "商品库";
    return {
      summary,
      payload: { kind: "products", title: "今夜助眠好物", intro: summary, items, source },
      followUpChips: ["搜眼罩", "搜白噪音", "今晚帮我安排"],
    };
  },
};

const shopSearchTool: AgentTool = {
  id: "shop.search",
  before,
  request: {
    labels: ["shop"],
    finds: (text) => queryOf(text) !== undefined,
    plainly: whole(`(?:搜索|搜|找|查)(?:一下|一找|一搜)?.*(?:${GOODS})`),
    read: (text) => ({ query: queryOf(text) }),
  },
  wording: "rewritten",
  goesOn: goesOnFromShop,
  async run(args, assertActive) {
    const wish = args.heardAs ? readShopWish(args.text ?? "") : { goods: args.query ?? "" };
    if ("open" in wish) return shopOpenTool.run(args, assertActive);
    const { goods: query } = wish;
    if (query === undefined) return shopRecommendTool.run(args, assertActive);
    const isHeard = await fetchShopProducts();
    if (!isHeard && !energyProducts.length) {
      return problem("现在连不上商城，没法帮你找。", "没有连上商城", "检查网络后再问我一次");
    }
    const find = (words: string) =>
      energyProducts.filter(({ name, summary, description, aiReason }) =>
        args.heardAs
          ? isOfKind(name, words)
          : textOf(name, summary, description, aiReason).includes(words.toLowerCase()),
      );
    // "A mask to sleep with" stands on no shelf under these words, but masks do.
    const [goods = query] = new RegExp(GOODS).exec(query) ?? [];
    const found = [find(query), find(goods)].find(({ length }) => length > 0) ?? [];
    return tellFound(query, found);
  },
};

const shopOpenTool: AgentTool = {
  id: "shop.open",
  before,
  request: {
    finds: (text) => /(?:打开|去|进入)(?:睡眠)?商城/.test(text) && !/好物|推荐/.test(text),
    plainly: whole("(?:打开|去|进入)(?:睡眠)?商城(?:看看|逛逛)?"),
  },
  wording: "exact",
  async run() {
    return {
      summary: "好，带你去商城看看。",
      payload: { kind: "action", action: "open_shop", message: "打开商城" },
      open: () => openPage("shop"),
    };
  },
};

export const shopTools: readonly AgentTool[] = [shopNarrowTool, shopSearchTool, shopOpenTool, shopRecommendTool];
