import { File, Paths } from "expo-file-system";
import type { ComponentRef, RefObject } from "react";
import type { View } from "react-native";
import { captureRef } from "react-native-view-shot";

/** Captures the view into the cache directory; answers the file's address. */
export async function savePicture(view: RefObject<ComponentRef<typeof View> | null>, name: string): Promise<string> {
  const picture = await captureRef(view, { format: "png", quality: 1, result: "tmpfile" });
  const file = new File(Paths.cache, name);
  await new File(picture).move(file, { overwrite: true });
  return file.uri;
}
