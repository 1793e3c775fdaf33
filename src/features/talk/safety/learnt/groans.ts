import { openTable, runsOf } from "@/core/learnt";
import { GROANS } from "./groansWeights";

/** The words of despair in which people groan over anything, too. */
const DESPAIR =
  /(?:我?[真好]?[想要]|不如|干脆|让我|给我)*(?:跳[楼河江海]|去?死(?:了?算了|掉|一死)?)|不想活了?|不活了|活不(?:下去|成)了?|杀了我/gu;
const LONGEST_PIECE = 3;
/** How he laughs and calls out, however long. */
const AGAIN = /(.)\1{2,}/gu;

/** What a message in such words is made of; null where it has none. */
export function piecesOfGroan(plain: string): string[] | null {
  const general = plain
    .replace(DESPAIR, "†")
    .replace(AGAIN, "$1$1")
    .replace(/[^\p{L}\p{N}†]+/gu, ",");
  if (!general.includes("†")) return null;
  const words = plain.match(DESPAIR) ?? [];
  const besides = general.replace(/[†\s\p{P}]/gu, "");
  return [...runsOf(general, LONGEST_PIECE), ...words.map((word) => `W${word}`), besides ? "besides" : "alone"];
}

/** Without these words there must be no danger in it. */
export const withoutDespair = (text: string): string => text.replace(DESPAIR, "");

const weighGroan = openTable(GROANS);

/** Whether somebody only groans over his homework, a haircut or a blush: worth a question, which a "no" answers. */
export function soundsLikeGroan(plain: string): boolean {
  const pieces = piecesOfGroan(plain);
  return pieces !== null && weighGroan(pieces).some((sum) => sum > 0);
}
