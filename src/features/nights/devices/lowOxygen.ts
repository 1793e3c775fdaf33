import { HOUR_MS } from "@/core/time";

/** The name of its curve. */
export const OXYGEN = "血氧";
/** Below it somebody may lack air, or only have cold hands: one reading tells neither. */
const LEAST_OXYGEN = 90;

const isLow = (value: number) => value > 0 && value < LEAST_OXYGEN;
const CALL = "马上打急救电话。";

/**
 * What is said wherever a single measured oxygen is shown or told; null for one that needs no word. Nobody is to sit up now for
 * a value of last week.
 */
export function adviseOnOxygen(value: number | null | undefined, measuredAt?: number | null): string | null {
  if (!value || !isLow(value)) return null;
  if (measuredAt && Date.now() - measuredAt > HOUR_MS) return `那次${OXYGEN} ${value}% 偏低，把手捂热，戴紧再测一次。`;
  return `${OXYGEN} ${value}% 偏低。先坐起来，把手捂热，戴紧再测一次。还是低于 ${LEAST_OXYGEN}%，或者喘不上气，${CALL}`;
}

/** Stands behind the newest value of a curve that is still closed. */
export const lowOxygenMark = (values: readonly number[]): string[] =>
  values.some(isLow) ? [`有低于 ${LEAST_OXYGEN}% 的`] : [];

/** The same of a whole night or day, whose lowest value may come from a hand that lay under a pillow. */
export function adviseOnOxygenCurve(values: readonly number[]): string | null {
  const low = values.filter(isLow);
  if (!low.length) return null;
  const times = low.length > 1 ? `有 ${low.length} 次` : "有一次";
  return `${times}低于 ${LEAST_OXYGEN}%，最低 ${Math.min(...low)}%。手压着、戴松了也会测低。常常这样，就带着记录去看医生；这会儿喘不上气，${CALL}`;
}
