import { FINENESS, openTable, runsOf } from "@/core/learnt";
import { clausesOf, plainText } from "@/core/plainText";
import { IS_HEALTH, MATTERS } from "./healthWeights";

/** What people worry about at night and only a doctor may judge, or what helps everybody. */
export const HEALTH_MATTERS = [
  "baby",
  "mother",
  "alcoholWithMedicine",
  "driving",
  "medicine",
  "breath",
  "alcohol",
  "old",
  "sleepless",
  "body",
  "child",
  "breathingDevice",
  "heart",
  "shift",
  "jetLag",
  "legs",
  "sweat",
  "stomach",
  "strange",
  "howMuch",
] as const;
export type HealthMatter = (typeof HEALTH_MATTERS)[number];

/** How sure the ear must be of who only tells, of who asks, and of whom the rules have heard already. */
const SURE = { told: 0.5, asked: 0.3, known: 0.1 } as const;
/** What sounds like many matters is none: advice on the wrong one would puzzle, or worse. */
const LEAST_CLEAR = 0.7;
const LONGEST_PIECE = 3;

/** What a message is made of, to the ear. One number is as good as another. */
export const piecesOfHealth = (message: string): string[] =>
  runsOf(
    plainText(message)
      .toLowerCase()
      .replace(/[^\p{L}\p{N}]+/gu, ",")
      .replace(/^,|,$/g, "")
      .replace(/[\d一两二三四五六七八九十百几]+/g, "数"),
    LONGEST_PIECE,
  );

const weighHealth = openTable(IS_HEALTH);
const weighMatters = openTable(MATTERS);

/** How sure it is, from 0 to 1, that somebody asks after his health or another's, or tells what worries him. */
function sureOfHealth(pieces: readonly string[]): number {
  const [sum = 0] = weighHealth(pieces);
  return 1 / (1 + Math.exp(-sum / FINENESS));
}

// Who is half asleep sets a blank or a comma anywhere: "腿老想动 睡不着".
const toPieces = (message: string): string[] => piecesOfHealth(clausesOf(message).join(""));

/** Whether words that name a complaint may mean one. */
export const mayBeHealth = (message: string): boolean => sureOfHealth(toPieces(message)) >= SURE.known;

/** Which matter of health a message is about, as learnt from sentences; null for other talk. */
export function hearHealthMatter(message: string, as: keyof typeof SURE): HealthMatter | null {
  const pieces = toPieces(message);
  if (sureOfHealth(pieces) < SURE[as]) return null;
  const sums = weighMatters(pieces);
  const highest = Math.max(...sums);
  const all = sums.reduce((sum, weight) => sum + Math.exp((weight - highest) / FINENESS), 0);
  return 1 / all < LEAST_CLEAR ? null : (HEALTH_MATTERS[sums.indexOf(highest)] ?? null);
}
