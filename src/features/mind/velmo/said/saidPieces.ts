import { runsOf } from "@/core/learnt";
import { plainText } from "@/core/plainText";
import type { SaidKind } from "./saidKinds";

/** What was said longer ago tells nothing more of what is said now. */
export const LOOKS_BACK = 7;
const LONGEST_PIECE = 3;
/** How long a message is tells something: half a sentence is short, and what somebody remembers is long. */
const LENGTHS = [2, 4, 7, 11, 17, 26];

/** What a message is made of, to who tells its kind, and what was said before it, the newest last. */
export function piecesOfSaid(message: string, before: readonly SaidKind[]): string[] {
  const plain = plainText(message)
    .toLowerCase()
    // A question mark says as much as a word, and so does a face.
    .replace(/\?/g, "吗吗")
    .replace(/[😂🤣😆😄😁]/gu, "哈哈")
    .replace(/[😭😢🥲💔]/gu, "哭哭")
    .replace(/[^\p{L}\p{N}]+/gu, ",")
    .replace(/^,|,$/g, "")
    .replace(/\d+/g, "数");
  const length = LENGTHS.filter((least) => plain.length > least).length;
  const [last = "", earlier = ""] = before.toReversed();
  const around = [`<1${last}`, `<2${earlier}`, `<3${last}${earlier}`, ...before.map((kind) => `<${kind}`)];
  return [...runsOf(plain, LONGEST_PIECE), `#${length}`, ...around];
}
