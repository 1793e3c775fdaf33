import { useEffect, useEffectEvent } from "react";
import type { StandinReport } from "@/features/mind/dreams/proxy/types";

interface Props {
  letter: StandinReport | null;
  onComplete: () => void;
}

/** How a letter arrives. */
// TODO(dreams): in an envelope, which the user opens; until then it comes into the conversation as it is
export function LetterArrival({ letter, onComplete }: Props) {
  const complete = useEffectEvent(onComplete);
  useEffect(() => {
    if (letter) complete();
  }, [letter]);
  return null;
}
