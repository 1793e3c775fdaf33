/*
 * Looks up dream pictures on the phone and pairs those it finds with their captions.
 */
import { useEffect, useState } from "react";
import { findDreamImage } from "@/features/mind/dreams/pictures/pictureFiles";

export interface Picture {
  uri: string;
  caption: string;
}

/** The pictures that this phone has, with their captions; undefined until that is known. */
export function usePictures(uris: readonly string[], captions: readonly string[] = []): Picture[] | undefined {
  const [found, setFound] = useState<{ key: string; places: (string | null)[] }>();
  // Compared by content, so a new array with the same uris starts no new search.
  const key = uris.join("\n");
  useEffect(() => {
    let isWanted = true;
    const places = key.split("\n").map((uri) => findDreamImage(uri).catch(() => null));
    void Promise.all(places).then((places) => isWanted && setFound({ key, places }));
    return () => {
      isWanted = false;
    };
  }, [key]);
  if (found?.key !== key) return undefined;
  // The index counts missing pictures too: of [null, "b"], "b" gets captions[1].
  return found.places.flatMap((uri, index) => (uri ? { uri, caption: captions[index] ?? "" } : []));
}
