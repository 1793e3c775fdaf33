import { FINENESS, openTable } from "@/core/learnt";
import { clausesOf, plainText } from "@/core/plainText";
import { hearRequest } from "../requests/learnt/hearRequest";
import type { RequestLabel } from "../requests/learnt/requestLabels";
import { asksAfterTold } from "./askedAfter";
import { asksToKeep } from "./hearKeeping";
import { asksToKeepThat } from "./keptWords";
import { AFTER } from "./learnt/afterWeights";
import { piecesOf, signsOf } from "./learnt/keepingPieces";
import { AFTER_KEPT, type AfterKept } from "./learnt/matters";

const weigh = openTable(AFTER);

/** How sure the words must be. Before anything is forgotten Velmo asks, and reading out harms nobody; a change is made at once. */
const LEAST_SURE: Record<AfterKept, number> = { forget: 0.35, correct: 0.3, restore: 0.3, tell: 0.3, add: 0.5 };

/** All of a message must at least sound like a wish, when its end surely is one. */
const LEANS = 0.2;
/** Who said something else in between must say it more plainly. */
const SURE_LATER = 0.5;
/** What asks for something else altogether, however alike the words are. */
const AKIN: readonly (RequestLabel | undefined)[] = [
  "forget",
  "recall",
  "remember",
  "dream_keep",
  "dream_read",
  "dream_diary",
  undefined,
];

/** Whether a message asks for something that has nothing to do with what was kept. */
export const wantsOther = (message: string): boolean => !AKIN.includes(hearRequest(message)?.label);

function weighWish(message: string): { wish: AfterKept; sureness: number } | null {
  const shares = weigh(piecesOf(signsOf(message))).map((sum) => Math.exp(sum / FINENESS));
  const greatest = Math.max(...shares);
  const wish = AFTER_KEPT[shares.indexOf(greatest)];
  return wish ? { wish, sureness: greatest / shares.reduce((sum, share) => sum + share, 1) } : null;
}

/** "I'm not afraid of the dark any more, that one can go": what is to be done stands at the end. */
const endsInForgetting = (message: string): boolean => {
  const { wish, sureness = 0 } = weighWish(clausesOf(message).at(-1) ?? "") ?? {};
  return wish === "forget" && sureness >= SURE_LATER;
};

/** "No, don't delete it": the word alone would say the contrary. */
const DONT =
  /(?:别|不(?=[删抹扔忘])|不要|不用|不想(?!忘)|甭|莫|勿要?|唔好|没(?:让|叫|想)你?|不是(?:让|叫|要)你?)(?:给我|把它|再|真|去)*(?:[删扔丢抹]|忘)(?:[掉除了]|[它这那][条个]?)*(?=[\s，,。！!吧啊呀]|$)/;

const IF_KEPT =
  /^(?!.*(?:[别甭莫勿他她]|不[用要必]|唔好)).*(?:你|^)[^，,。我]{0,4}(?:记(?:[着住低到]|下来?)(?:了吧|了?(?:吗|么|没有?))|没忘[记掉了]?(?:吧|吗))[啊呀呢]*$/;
/** "周四那事你记着了吧？": he only makes sure, and the ears take it for a wish to have it forgotten. */
export const asksIfKept = (message: string): boolean => clausesOf(message).some((clause) => IF_KEPT.test(clause));

/** What somebody wants of the memory or dream that was just kept or told, or just deleted; null for talk. */
export function hearAfterKept(message: string, isLatest = true): AfterKept | null {
  if (DONT.test(plainText(message))) return "restore";
  const heard = asksIfKept(message) ? null : weighWish(message);
  if (!heard) return null;
  const forgets = endsInForgetting(message);
  const leastNow = forgets ? LEANS : LEAST_SURE[heard.wish];
  if (heard.sureness < (isLatest ? leastNow : SURE_LATER)) return null;
  const wish = forgets ? "forget" : heard.wish;
  if (wantsOther(message)) return null;
  if (wish === "correct" || wish === "add") return wish;
  // Who asks to keep something new, or after something else that he told, means that.
  const isOfOther = hearRequest(message)?.label === "dream_keep" || (asksToKeep(message) && !asksToKeepThat(message));
  return isOfOther || (wish === "tell" && asksAfterTold(message)) ? null : wish;
}

/** What only says that something is to be added. */
const ONLY_ADDS =
  /^(?:(?:哦|对了?|还有|仲有|補充一下|补充一下|忘说了|漏了一点|(?:[把给在]?[这那]个?梦里?的?)?[再也还]?[加补添写]+(?:上|进去|[一多]?[句条点个])?)[\s，,：:]+)+|[\s，,]+(?:[这那也都再把它句个段帮给我顺便别]|一起)*(?:[加补添写放记存接][上进去着在后面梦里头来]*|要|漏了)[吧呗啊]*$/g;
/** What is to be added to what was kept, or kept beside it. */
export const readAddition = (message: string): string => message.trim().replace(ONLY_ADDS, "");
