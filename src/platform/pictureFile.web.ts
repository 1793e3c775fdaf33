import type { ComponentRef, RefObject } from "react";
import type { View } from "react-native";
import { captureRef } from "react-native-view-shot";

/** A browser keeps no files: the picture itself is its address. */
export const savePicture = (view: RefObject<ComponentRef<typeof View> | null>, _name: string): Promise<string> =>
  captureRef(view, { format: "png", quality: 1, result: "data-uri" });
