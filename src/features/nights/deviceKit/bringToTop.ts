import { type ComponentRef, createContext } from "react";
import type { View } from "react-native";

export type PagePart = ComponentRef<typeof View> | null;

/** Scrolls the device's page until this part of it stands at the top. */
export const BringToTopContext = createContext<(part: PagePart) => void>(() => {});
