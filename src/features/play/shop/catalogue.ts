import type { ShopProduct } from "./types";

/** In the order of their tabs, with what each says while it is empty. */
export const SHOP_CATEGORIES = [
  { id: "recommend", label: "推荐", emptyHint: "暂无匹配的商品或店铺" },
  { id: "sleep", label: "助眠好物", emptyHint: "暂无匹配的助眠好物" },
  { id: "wellness", label: "食疗养生", emptyHint: "暂无匹配的养生好物" },
  { id: "beauty", label: "医美", emptyHint: "医美专区筹备中，敬请期待" },
  { id: "energy", label: "能量值专区", emptyHint: "暂无能量值兑换商品" },
] as const;

const categoryOf = (id: string) => SHOP_CATEGORIES.find((category) => category.id === id) ?? SHOP_CATEGORIES[0];
export const getCategoryEmptyHint = (id: string): string => categoryOf(id).emptyHint;
export const getCategoryLabel = (id: string): string => categoryOf(id).label;

/** A search goes through all categories. */
export function filterShopProducts(products: readonly ShopProduct[], category: string, query: string): ShopProduct[] {
  const wanted = query.trim().toLowerCase();
  if (!wanted) return products.filter((product) => (product.category || "recommend") === category);
  return products.filter(
    ({ id, name, summary, description, shopName }) =>
      id.toLowerCase() === wanted ||
      [name, summary, description, shopName].some((text) => text?.toLowerCase().includes(wanted)),
  );
}

/** A slide is a photo's address or the name of a look. */
const SLIDE_STYLES = {
  moonlight: { backgroundColor: "#1e2640", borderColor: "#6C7BFF55" },
  deepsleep: { backgroundColor: "#152238", borderColor: "#3b5bdb55" },
  aurora: { backgroundColor: "#1a2848", borderColor: "#7c6cf055" },
};
export const PLAIN_SLIDE = "moonlight";

export const getSlideStyle = (key: string) =>
  key in SLIDE_STYLES ? SLIDE_STYLES[key as keyof typeof SLIDE_STYLES] : SLIDE_STYLES[PLAIN_SLIDE];
export const getProductSlides = (slides: readonly string[]): readonly string[] =>
  slides.length ? slides : [PLAIN_SLIDE];
export const isProductSlideUrl = (key: string): boolean => /^\s*(?:https?:\/\/|\/\/|\/?uploads\/)/.test(key);

/** Halves of a cent go up, whatever binary fractions make of them. */
export const toCents = (yuan: number): number => Math.round(Number((yuan * 100).toFixed(6))) / 100;

/**
 * What so many of a product cost, by the way of paying: energy, or yuan through Alipay. One that isn't above zero is no
 * price, and nothing is sold for it.
 */
export const priceOf = (
  { energyPrice, rmbPrice }: Pick<ShopProduct, "energyPrice" | "rmbPrice">,
  quantity: number,
): { energy: number | undefined; alipay: number | undefined } => ({
  energy: energyPrice > 0 ? energyPrice * quantity : undefined,
  alipay: rmbPrice > 0 ? toCents(rmbPrice * quantity) : undefined,
});
export const formatShopRmb = (amount: number | string): string => `¥${toCents(Number(amount)).toFixed(2)}`;

/** The former price, when it was a higher one. */
export const shopStrikePrice = (price: number, listPrice: number | undefined): string | null =>
  listPrice !== undefined && Number(listPrice) > Number(price) ? formatShopRmb(listPrice) : null;
