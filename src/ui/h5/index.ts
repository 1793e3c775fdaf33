export * from "./H5Lead";
export * from "./headers";
export * from "./metrics";
export * from "./rows";
export { h5Styles } from "./styles";
export * from "./VisualCard";
