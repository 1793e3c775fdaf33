/*
 * Keeps the cart and the locally stored orders in the shop state, and works out what cart lines
 * cost. Cart lines hold just a product id and a quantity; names and prices are joined in from the
 * product list when needed. The helpers on Cart return new arrays, and changeShop puts the result
 * into the state. Making an order leaves the cart alone, so the ordered pieces have to be taken
 * out separately.
 */
import { priceOf, toCents } from "./catalogue";
import { energyProducts } from "./products";
import { changeShop, loadShopStore, shopState } from "./shopState";
import type { CartProductLine, LocalShopOrder, OrderLine, ShopAddress, ShopProduct } from "./types";

/** The most pieces of one product. */
export const MOST_OF_ONE = 99;

type Cart = readonly OrderLine[];
/**
 * A product that isn't in the cart counts as 0, which addToCart relies on to tell a new line from
 * a known one.
 */
const quantityOf = (cart: Cart, id: string) => cart.find(({ productId }) => productId === id)?.quantity ?? 0;

/** Changes only a line that is there; a quantity of 0 takes it out. */
const withQuantity = (cart: Cart, id: string, quantity: number): Cart =>
  cart.flatMap((line) => {
    if (line.productId !== id) return [line];
    // Too many are cut down to the limit, so 120 becomes 99; a negative quantity removes the line
    // just as 0 does.
    return quantity > 0 ? [{ ...line, quantity: Math.min(MOST_OF_ONE, quantity) }] : [];
  });

export const countPieces = (cart: Cart): number => cart.reduce((sum, { quantity }) => sum + quantity, 0);
export const getCartCount = (): number => countPieces(shopState().cart);
export const getCartItems = (): OrderLine[] => shopState().cart.map((line) => ({ ...line }));

/** The lines with their products, without what is no longer sold. */
export const withProducts = (lines: Cart, products: readonly ShopProduct[]): CartProductLine[] =>
  lines.flatMap(({ productId, quantity }) => {
    const product = products.find(({ id }) => id === productId);
    return product ? [{ product, quantity }] : [];
  });

export const resolveCartProducts = (): CartProductLine[] => withProducts(shopState().cart, energyProducts);

export async function addToCart(productId: string, quantity = 1): Promise<"ok" | "limit"> {
  // The limit below is checked against the cart, so the stored one must be loaded first.
  await loadShopStore();
  // Refuses the whole addition instead of filling up: 98 in the cart and 2 more give "limit", and
  // the 98 stay.
  if (quantityOf(shopState().cart, productId) + quantity > MOST_OF_ONE) return "limit";
  await changeShop(({ cart }) => {
    // Counted again from the state being changed, since the cart may have moved on after the check
    // above.
    const known = quantityOf(cart, productId);
    return { cart: known ? withQuantity(cart, productId, known + quantity) : [...cart, { productId, quantity }] };
  });
  return "ok";
}

export const updateCartQuantity = (productId: string, quantity: number): Promise<void> =>
  changeShop(({ cart }) => ({ cart: withQuantity(cart, productId, quantity) }));
export const removeFromCart = (productId: string): Promise<void> => updateCartQuantity(productId, 0);
export const clearCart = (): Promise<void> => changeShop(() => ({ cart: [] }));

/** Takes what was ordered out of a cart, which may have changed since. */
export const withoutOrdered = (cart: Cart, items: Cart): Cart =>
  items.reduce(
    (rest, { productId, quantity }) => withQuantity(rest, productId, quantityOf(rest, productId) - quantity),
    cart,
  );

export const removeOrderedItemsFromCart = (items: Cart): Promise<void> =>
  changeShop(({ cart }) => ({ cart: withoutOrdered(cart, items) }));

/**
 * A product without a price in one currency adds 0 to that total. Yuan are rounded after each
 * addition, so 0.1 and 0.2 make 0.3 and no binary remainder builds up.
 */
export const calcOrderTotals = (lines: readonly CartProductLine[]): { totalEnergy: number; totalRmb: number } => ({
  totalEnergy: lines.reduce((sum, { product, quantity }) => sum + (priceOf(product, quantity).energy ?? 0), 0),
  totalRmb: lines.reduce((sum, { product, quantity }) => toCents(sum + (priceOf(product, quantity).alipay ?? 0)), 0),
});

export async function createOrder(request: {
  items: readonly OrderLine[];
  address: ShopAddress;
  payMode: string;
}): Promise<LocalShopOrder> {
  const { address, payMode } = request;
  // Items whose product is no longer in the list drop out here, and so count neither in the order
  // nor in its totals.
  const lines = withProducts(request.items, energyProducts);
  const createdAt = Date.now();
  // Name and prices are copied into the order, so it keeps them when the product list changes
  // later.
  const order: LocalShopOrder = {
    id: `ord_${createdAt}`,
    items: lines.map(({ product, quantity }) => ({
      productId: product.id,
      productName: product.name,
      quantity,
      energyPrice: product.energyPrice,
      rmbPrice: product.rmbPrice,
    })),
    address: { ...address },
    payMode,
    ...calcOrderTotals(lines),
    status: "paid",
    createdAt,
  };
  await changeShop(({ orders }) => ({ orders: [order, ...orders] }));
  return order;
}

/**
 * toSorted gives a new array, so the order of the state's own list is untouched.
 */
export const getOrders = (): LocalShopOrder[] =>
  shopState().orders.toSorted((one, other) => other.createdAt - one.createdAt);
