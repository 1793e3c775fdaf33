/*
 * Rolls for an invented detail to add, and stores the user's later yes or no on the report that
 * carries one.
 */
import { type Dice, pickBy } from "./dice";
import { changeReport, findReport } from "./standinStore";

/**
 * The comparison is strict: a roll of 0.05 adds a detail, 0.06 doesn't.
 */
const CHANCE = 0.06;
const DETAILS = [
  "梦里多了一盏没熄的小灯，你好像没吩咐过。",
  "台阶比记忆里多了一级，我踩上去时没有响。",
  "空气里有一种旧明信片的香味。",
  "远处有人哼你小时候听过的歌，旋律对不上词。",
  "墙上多了一幅你没见过的画，画的是今天的你。",
  "路面下传来很轻的震动，像有人在敲门。",
];

/** Now and then Velmo adds something that nobody asked for. */
export const rollFabrication = (dice: Dice = Math.random): string | undefined =>
  dice() < CHANCE ? pickBy(dice, DETAILS) : undefined;

async function answerFabrication(letterId: string, accepted: boolean): Promise<void> {
  const fabrication = findReport(letterId)?.fabrication;
  // The spread keeps the fabrication's other fields beside the answer. A letter that isn't found,
  // or has no fabrication, changes nothing.
  if (fabrication) await changeReport(letterId, { fabrication: { ...fabrication, accepted } });
}
export const acceptFabrication = (letterId: string): Promise<void> => answerFabrication(letterId, true);
export const rejectFabrication = (letterId: string): Promise<void> => answerFabrication(letterId, false);
