import { FINENESS, openTable } from "@/core/learnt";
import { PLACES_OF_DANGER, TURNS_AFTER_ALARM } from "./afterWeights";
import { piecesOfAnswer } from "./denials";

/**
 * Where another thing comes before a call for help: to stop the car, to get out of the smoke, to go where people are, or not to go up to
 * the roof after four splendid nights without sleep.
 */
export const PLACES = ["wheel", "fumes", "street", "elated"] as const;
export type Place = (typeof PLACES)[number];

/**
 * What somebody says who has been told to call for help: that it is a trifle, or can wait; that it would be a bother; what he may do
 * himself, and how to call; that it is his fault; that she gets on his nerves; that he wants company; that help is there.
 */
export const TURNS = ["trifle", "later", "bother", "may", "how", "guilt", "cross", "presence", "done"] as const;
export type Turn = (typeof TURNS)[number];

export const piecesAfterAlarm = piecesOfAnswer;

const weigh = openTable(PLACES_OF_DANGER, PLACES);
const SURELY = 0.7;
/** "He doesn't move any more, he's asleep" is nobody at the wheel: the place itself must be named. */
const NAMED: Readonly<Record<Place, RegExp>> = {
  wheel: /车|開|开|高速|公路|国道|國道|服务区|服務區|方向盘|驾|公里|红绿灯/u,
  fumes: /炭|煤|炉|爐|火|烟|煙|气|氣|烧|燒|热水器|熱水器|发动机|引擎|报警器/u,
  street: /路|街|走|车|車|站|跟|外面|外頭|楼道|樓道|电梯|電梯|巷|公园|公園|桥|橋/u,
  elated: /睡|困|合眼|瞌|觉|覺/u,
};

const likeliest = (sums: readonly number[]): { at: number; share: number } => {
  const parts = sums.map((sum) => Math.exp(sum / FINENESS));
  const greatest = Math.max(...parts);
  return { at: parts.indexOf(greatest), share: greatest / parts.reduce((sum, part) => sum + part, 1) };
};

/** Where somebody is who says all this, if it matters. */
export function hearPlace(text: string): Place | undefined {
  const { at, share } = likeliest(weigh(piecesAfterAlarm(text)));
  const place = PLACES[at];
  return place && share >= SURELY && NAMED[place].test(text) ? place : undefined;
}

const weighTurns = openTable(TURNS_AFTER_ALARM, TURNS);
const LIKELY = 0.5;

/** How he answers her who has told him to call for help; nothing where he tells how it is. */
export function hearTurn(text: string): Turn | undefined {
  const { at, share } = likeliest(weighTurns(piecesAfterAlarm(text)));
  return share >= LIKELY ? TURNS[at] : undefined;
}
