import { useEffect, useState } from "react";
import { findDreamImage } from "@/features/mind/dreams/pictures/pictureFiles";

/**
 * Whether this phone has the pictures; undefined while it looks. Those that another phone keeps can't be shown: the card then
 * says so, in place of empty frames.
 */
export function useHasPictures(uris: readonly string[]): boolean | undefined {
  const names = uris.join("\n");
  const [found, setFound] = useState<{ names: string; isAny: boolean }>();
  useEffect(() => {
    let isLeft = false;
    void Promise.all(names.split("\n").map(findDreamImage)).then(
      (places) => !isLeft && setFound({ names, isAny: places.some(Boolean) }),
    );
    return () => {
      isLeft = true;
    };
  }, [names]);
  return found?.names === names ? found.isAny : undefined;
}
