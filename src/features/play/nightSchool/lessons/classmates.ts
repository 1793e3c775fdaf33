/*
 * Draws a classmate for the user and decides what he says and whether he comes, without storing
 * anything. Each draw turns a seed text into a hash and the hash into a place in a list, so equal
 * seeds give equal results. The dots of the last nights are kept by copying: callers get a new
 * array or object and must store it themselves.
 */
import { hash31 as hashString31 } from "@/core/hash";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import type { MainConcern } from "@/features/user/profile/types";
import type { Classmate } from "../classTypes";

export { hashString31 };

/** Every choice hangs on a hash alone: whoever was drawn stays himself. */
export const CLASSMATE_POOL = [
  { alias: "月下行者", avatar: "🌙" },
  { alias: "云朵来信", avatar: "☁️" },
  { alias: "星尘候补", avatar: "✨" },
  { alias: "夜航员", avatar: "🛸" },
  { alias: "潮汐同路人", avatar: "🌊" },
  { alias: "收信人", avatar: "✉️" },
] as const;

/** What is passed under the desk: what somebody did, never how he slept. */
export const CLASSMATE_NOTES = [
  "手机放客厅了，空着手来练呼吸。",
  "Velmo教的我试了，动作不太标准。",
  "一起打个卡吧，我坐你后面那排。",
  "本来要刷短视频，顺手点成上课了。",
  "困归困，作业写完了，字有点飘。",
  "点名的时候，顺便也帮我答声到。",
  "Velmo那句我抄了，抄在手背上。",
] as const;

const NIGHTS = 7;
const EARLY_EPISODES = 2;
const EARLY_CHANCE = 77;
const LATER_CHANCE = 62;

/**
 * The list must not be empty, and the hash must not be negative, or the index would miss. Adding,
 * removing or moving an entry changes what existing seeds draw.
 */
const pick = <T>(list: readonly T[], seed: string): T => list[hashString31(seed) % list.length] as T;

export const pickWallDisplay = (seed: string): (typeof CLASSMATE_POOL)[number] => pick(CLASSMATE_POOL, seed);

export const createClassmate = (mainConcern: MainConcern, at = Date.now()): Classmate => ({
  id: `classmate_${at}`,
  ...pickWallDisplay(`${mainConcern}:${at}`),
  mainConcern,
  attendanceDots: Array.from({ length: NIGHTS }, () => false),
});

/** The classmate who is known, or a new one. */
export const coalesceClassmate = (
  classmate: Classmate | null | undefined,
  mainConcern: MainConcern = "onset",
): Classmate => (classmate?.mainConcern ? classmate : createClassmate(mainConcern));

/**
 * The seed has the classmate and the night but not the episode, so asking again the same night
 * gives the same answer. A remainder of 70 brings him in episode 2 (70 < 77) but not in episode 3
 * (70 ≥ 62). A user who finished always finds him there.
 */
export function simulateClassmateAttendedToday(
  { id }: Pick<Classmate, "id">,
  userCompleted: boolean,
  episodeIndex: number,
  nightDate: string,
): boolean {
  const chance = episodeIndex <= EARLY_EPISODES ? EARLY_CHANCE : LATER_CHANCE;
  return userCompleted || hashString31(`${id}:${nightDate}`) % 100 < chance;
}

export const todayDotIndex = (): number => NIGHTS - 1;

export const shiftAttendanceDots = (
  dots: readonly boolean[],
  index: number,
  userAttended: boolean,
  classmateAttended: boolean,
): boolean[] => dots.map((dot, place) => (place === index ? userAttended || classmateAttended : dot));

/** Moves on by one night, however long the user was away. */
export function rollClassmateDotsIfNeeded(classmate: Classmate, date = getNightDateFromDate()): Classmate {
  const { lastRollDate, attendanceDots } = classmate;
  if (lastRollDate === date) return classmate;
  // The first roll has no earlier date, so it stamps the date and leaves the dots in place.
  const dots = lastRollDate ? [...attendanceDots.slice(1), false] : attendanceDots;
  return { ...classmate, attendanceDots: dots, lastRollDate: date };
}

export const generateClassmateNote = (alias: string, episodeIndex: number, seed: string): string =>
  pick(CLASSMATE_NOTES, `${alias}:${seed}:${episodeIndex}`);
