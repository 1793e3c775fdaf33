import { useState } from "react";

/** A key that changes each time the page opens, so that it forgets what it remembers of the last time. */
export function useOpening(visible: boolean): number {
  const [opening, setOpening] = useState({ visible, count: 0 });
  if (opening.visible !== visible) setOpening({ visible, count: opening.count + (visible ? 1 : 0) });
  return opening.count;
}
