import { openTable, runsOf } from "@/core/learnt";
import { GROANS } from "./groansWeights";

/** The words of despair in which people groan over anything, too, and those in which they take leave of the world for a blush. */
const DESPAIR = new RegExp(
  [
    "(?:我?[真好]?[想要]|不如|干脆|让我|给我)*(?:跳[楼河江海]|去?死(?:了?算了|掉|一死)?)|不想活了?|不活了|活不(?:下去|成)了?|杀了我",
    "(?:再见|永别|告别|拜拜)了?,?(?:这个?|全)?(?:世界|人间|地球)|(?:跟|和|对|向)[^,]{0,2}(?:世界|人间)[^,]{0,4}(?:再见|告别|道别|拜拜)|永别了?",
    "(?:来世|来生|下辈子)[^,]{0,2}(?:再见|见)|离开(?:这个?|人)?(?:世界?|地球|人间)|我?先走一步了?|人生[^,]{0,4}(?:结束|到头)了?",
    "遗书[^,]{0,3}写好?了?|写好?了?[^,]{0,2}遗书|埋了我|[给帮替]我收尸|(?:别|不用|不要)[来再]?(?:抢?救|捞)我",
  ].join("|"),
  "gu",
);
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
