import { fnv1a32, mulberry32 } from "@/core/hash";

/** Numbers from 0 up to 1. */
export type Dice = () => number;

/** The dice of one dream fall alike each time: a letter that is written again, or on two phones, brings the same along. */
export const diceOf = (missionId: string): Dice => mulberry32(fnv1a32(missionId));

export const pickBy = <T>(dice: Dice, list: readonly T[]): T => list[Math.floor(dice() * list.length)] as T;

/** Some of them, in any order. */
export function drawBy<T>(dice: Dice, list: readonly T[], count: number): T[] {
  const left = [...list];
  return Array.from({ length: Math.min(count, left.length) }, () => {
    const [drawn] = left.splice(Math.floor(dice() * left.length), 1);
    return drawn as T;
  });
}
