import { runsOf } from "@/core/learnt";
import { plainText } from "@/core/plainText";
import type { SaidKind } from "./saidKinds";

/** What was said longer ago tells nothing more of what is said now. */
export const LOOKS_BACK = 7;
const LONGEST_PIECE = 3;
/** How long a message is tells something: half a sentence is short, and what somebody remembers is long. */
const LENGTHS = [2, 4, 7, 11, 17, 26];

const toSigns = (message: string): string =>
  plainText(message)
    .toLowerCase()
    // A question mark says as much as a word, and so does a face.
    .replace(/\?/g, "吗吗")
    .replace(/[😂🤣😆😄😁]/gu, "哈哈")
    .replace(/[😭😢🥲💔]/gu, "哭哭")
    .replace(/[^\p{L}\p{N}]+/gu, ",")
    .replace(/^,|,$/g, "")
    .replace(/\d+/g, "数");

const LONGEST_OF_END = 2;

/** "考了91" is a joy, and "考了19" is none: how long a number is, and how it begins. */
const sizesOf = (message: string): string[] =>
  (message.match(/\d+/g) ?? []).map((digits) => `&${digits.length}${digits[0]}`);

/** What a message is made of. Its last clause counts once more: "没有啦说完啦，你会跳绳吗" wants an answer to that. */
export function piecesOfWords(message: string): string[] {
  const signs = toSigns(message);
  const end = signs.slice(signs.lastIndexOf(",") + 1);
  return [
    ...runsOf(signs, LONGEST_PIECE),
    ...runsOf(end, LONGEST_OF_END).map((run) => `$${run}`),
    ...sizesOf(message),
    `#${LENGTHS.filter((least) => signs.length > least).length}`,
  ];
}

/** What was said before it, the newest last. */
export function piecesOfBefore(before: readonly SaidKind[]): string[] {
  const [last = "", earlier = ""] = before.toReversed();
  return [`<1${last}`, `<2${earlier}`, `<3${last}${earlier}`, ...before.map((kind) => `<${kind}`)];
}

/**
 * Who judges her answers as strictly as a stranger does. Many marks in `said.tsv` are kinder than that: the net learns from them as
 * well, and always answers the strict.
 */
export const STRICTLY = "!";

const LONGEST_WORD = 16;

/** What Velmo had just said, and what of it comes back in his message: "真好。", "好什么好". */
export function piecesOfHers(message: string, hers: string): string[] {
  if (!hers) return [];
  if (hers.length > LONGEST_WORD) return ["~long"];
  const signs = toSigns(hers);
  const his = toSigns(message);
  const runs = runsOf(signs, 2).filter((run) => !/[\^$,]/.test(run));
  return [
    `~${signs}`,
    ...runs.map((run) => `~${run}`),
    ...runs.filter((run) => his.includes(run)).map((run) => `=${run.length}`),
  ];
}

/** All that tells what kind of thing a message says, and which answer a friend would give. */
export const piecesOfSaid = (message: string, before: readonly SaidKind[], hers = ""): string[] => [
  ...piecesOfWords(message),
  ...piecesOfBefore(before),
  ...piecesOfHers(message, hers),
  STRICTLY,
];
