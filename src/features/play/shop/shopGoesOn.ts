import type { AgentPayload, ProductItem } from "@/features/talk/agent/agentTypes";
import { readNumber } from "@/features/talk/agent/requests/numbers";
import { bare, goesOnWith } from "@/features/talk/agent/requests/phrases";
import { isOfKind, readShopWish } from "./shopWords";

const CHEAPER =
  /^(?:这个|都|也)*(?:太|有点)?贵?了?(?:有没有|还有|有|来|换)*(?:一?个)?(?:更|再)?便宜(?:一?点儿?|些)?的?(?:有没有|[吗么没]|有吗)?$/;
const OTHERS = /^(?:还有没有|有没有|还有|换|来)(?:一?个|点)?(?:别的|其他的?|其它的?|别的款)(?:[吗么]|有吗)?$/;
const PRICE = /(?:要)?(?:多少钱|什么价|啥价|几块钱|怎么卖)(?:一?个)?$/;
const BUYS = /(?:怎么买|在哪[儿里]?买|咋买|下单)$|^(?:就)?(?:买|要)(?=第|这个|那个|头)|^用能量换$/;
const ADJECTIVE = /^(?:有没有|有)?([^有没换来太]{2,6})的(?:有没有|有[吗么]|[吗么])?$/;
const NTH = /(?:第([一二两三四五]|\d)|头一)[个款样件]/;

const goodsIn = (text: string): string => {
  const wish = readShopWish(text);
  return ("goods" in wish && wish.goods) || "";
};

type Products = Extract<AgentPayload, { kind: "products" }>;

/** The one that is meant: by its place, by what it is, or the first. */
function pick({ items }: Products, words: string): ProductItem | undefined {
  const nth = NTH.exec(words);
  if (nth) return items.length === 1 ? items[0] : items[readNumber(nth[1] ?? "一") - 1];
  const goods = goodsIn(words);
  return goods ? items.find(({ name }) => isOfKind(name, goods)) : items[0];
}

const NAMES_TRADE = { test: (text: string) => /[钱贵买卖价]|便宜|下单|能量/.test(text) || goodsIn(text) !== "" };

/** What is said to goods that were just shown. */
export const goesOnFromShop = goesOnWith(NAMES_TRADE, (message, { asked, payload }) => {
  if (payload?.kind !== "products") return null;
  const words = bare(message);
  const goods = goodsIn(asked);
  const names = payload.items.map(({ name }) => name).join("、");
  if (words.includes("便宜") && CHEAPER.test(words)) {
    const least = Math.min(...payload.items.map(({ rmbPrice }) => rmbPrice));
    return `找比${least}元便宜的${goods}`;
  }
  if (OTHERS.test(words)) return `找除了${names}以外的${goods}`;
  const isBought = BUYS.test(words);
  if (isBought || PRICE.test(words)) {
    const item = pick(payload, words);
    return item ? `找${item.name}${isBought ? "怎么买" : "多少钱"}` : null;
  }
  const [, adjective] = (goods && /有没有|有?[吗么]$/.test(words) && ADJECTIVE.exec(words)) || [];
  return adjective ? `找${adjective}那种${goods}` : null;
});
