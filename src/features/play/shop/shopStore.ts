export * from "./addresses";
export * from "./cart";
export { loadShopStore, subscribeShop } from "./shopState";
export type * from "./types";
