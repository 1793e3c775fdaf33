export * from "./addresses";
export * from "./cart";
export { loadShopStore } from "./shopState";
export type * from "./types";
