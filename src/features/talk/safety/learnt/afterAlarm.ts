import { FINENESS, openTable } from "@/core/learnt";
import { PLACES_OF_DANGER } from "./afterWeights";
import { piecesOfAnswer } from "./denials";

/** Where another thing comes before a call for help: to stop the car, or to get out of the smoke. */
export const PLACES = ["wheel", "fumes"] as const;
export type Place = (typeof PLACES)[number];

export const piecesOfPlace = piecesOfAnswer;

const weigh = openTable(PLACES_OF_DANGER, PLACES);
const SURELY = 0.7;
/** "He doesn't move any more, he's asleep" is nobody at the wheel: the place itself must be named. */
const NAMED: Readonly<Record<Place, RegExp>> = {
  wheel: /车|開|开|高速|公路|国道|國道|服务区|服務區|方向盘|驾|公里|红绿灯/u,
  fumes: /炭|煤|炉|爐|火|烟|煙|气|氣|烧|燒|热水器|熱水器|发动机|引擎|报警器/u,
};

/** Whether somebody is at the wheel or beside a fire who says all this. */
export function hearPlace(text: string): Place | undefined {
  const parts = weigh(piecesOfPlace(text)).map((sum) => Math.exp(sum / FINENESS));
  const all = parts.reduce((sum, part) => sum + part, 1);
  return PLACES.find((place, at) => (parts[at] ?? 0) / all >= SURELY && NAMED[place].test(text));
}
