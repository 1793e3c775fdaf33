import { asksToKeep, findAsking, matterOf } from "./hearKeeping";
import { findKeeping, signsOf } from "./learnt/keepingPieces";

/** What may stand around the matter, but for what opens a quotation. */
const AROUND = /^(?:(?![《「『“‘（(【])[\s\p{P}\p{S}])+|[\s，,、；;。.：:！!~～…]*吧?[\s，,、；;。.：:！!~～…]*$/gu;
const SAYS_SOMETHING = /[\p{L}\p{N}]/u;
/** "Note down: …" has the matter behind its colon; that of "8:30" is none. */
const BEHIND_COLON = /^([^:：\n]{1,20}?(?<!\d)[:：])\s*([\s\S]+)$/;

/** What Velmo is to remember, in the words of who told it: of "allergic to nuts, keep that in mind will you" the allergy. "" when it only asks. */
export function readKeptFact(message: string): string {
  const [, opening = "", matter] = BEHIND_COLON.exec(message.trim()) ?? [];
  if (matter && findKeeping(signsOf(opening)).length) return asksToKeep(matter) ? readKeptFact(matter) : matter.trim();
  const asks = findAsking(message);
  const told = message.split("").map((sign, at) => (asks[at] ? "\0" : sign));
  return told
    .join("")
    .split("\0")
    .filter((words) => SAYS_SOMETHING.test(words))
    .map((words) => words.replace(AROUND, ""))
    .join("，");
}

/** "Note that down": what was told just before is to be kept. */
export const asksToKeepThat = (message: string): boolean =>
  asksToKeep(message) && matterOf(message) === "remember" && readKeptFact(message) === "";
