import { useState } from "react";

/** Counts the openings of a sheet that stays mounted: as its key, each one begins anew. `wanted` is empty while it is hidden. */
export function useOpening(wanted: string): number {
  const [opening, setOpening] = useState({ wanted: "", count: 0 });
  if (opening.wanted !== wanted) setOpening({ wanted, count: opening.count + (wanted ? 1 : 0) });
  return opening.count;
}
