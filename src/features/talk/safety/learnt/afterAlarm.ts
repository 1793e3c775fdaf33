import { FINENESS, openTable } from "@/core/learnt";
import { PLACES_OF_DANGER } from "./afterWeights";
import { piecesOfAnswer } from "./denials";

/** Where another thing comes before a call for help: to stop the car, or to get out of the smoke. */
export const PLACES = ["wheel", "fumes"] as const;
export type Place = (typeof PLACES)[number];

export const piecesOfPlace = piecesOfAnswer;

const weigh = openTable(PLACES_OF_DANGER, PLACES);
const SURELY = 0.7;

/** Whether somebody is at the wheel or beside a fire who says all this. */
export function hearPlace(text: string): Place | undefined {
  const parts = weigh(piecesOfPlace(text)).map((sum) => Math.exp(sum / FINENESS));
  const all = parts.reduce((sum, part) => sum + part, 1);
  return PLACES.find((_, at) => (parts[at] ?? 0) / all >= SURELY);
}
