import { useState } from "react";

/** Another number each time the page opens: what it remembers of the last time is forgotten by this key. */
export function useOpening(visible: boolean): number {
  const [opening, setOpening] = useState({ visible, count: 0 });
  if (opening.visible !== visible) setOpening({ visible, count: opening.count + (visible ? 1 : 0) });
  return opening.count;
}
