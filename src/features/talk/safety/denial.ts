import { readingsOf } from "./plainChinese";
import type { CompanionSafetyAssessment } from "./types";
import { SOMEBODY } from "./witness";
import { DREAM_HAD, DREAM_TOLD, INVENTED, NOT_INVENTED, RESOLVED, STUDIES_AND_MEDIA } from "./words/contextWords";
import { OTHER } from "./words/vocabulary";

/** "Only": he says no more than that; "also": there is more to answer. */
export type Denial = "only" | "also";

/** "No", but not "not yet", nor "nobody". */
const NO = /^[啊哦呃额嗯哎呀哈]*(?:(?:没有?(?:正?在)?发生|没有?|不是|并没有?|并不是|不|否|no)[的啊呀啦哦呢吧哈嘿]*)+$/u;
const NOT_NOW = /^(?:我|现在|目前|此刻|这会儿?)+没有?[了的啊呀啦]*$/u;
const JOKE = /开[^,]{0,2}玩笑|(?:说|闹|写)着玩|逗你|骗你|吓你|瞎说|乱说|随口/u;
/** Tells what the words were: a film, a game, a dream. */
const TELLS_OF = /(?<!不)是|说的|讲的|而已|罢了/u;
/** "I don't mean to die", "you and your danger, I'm fine". */
const DENIES_IT = new RegExp(
  [
    "^(?:我|可|又|真的?|并)*(?:不是|没有?|不会|不)(?:真的?|是|再)?(?:要|想过?|打算)?去?(?:寻死|自杀|轻生|寻短见|想不开|[做干]傻事)",
    "^(?:我|可|又|真的?|并)*(?:不是|没有?|不)(?:真的?|是|再)?(?:要|想过?|打算|会)去?死[的啊呀啦]*$",
    "别[瞎乱多]想|想多了|问我?[^,]{0,2}危险|^(?:我|人家)*好(?:着|得很|好的)呢?[啊呀]*$",
  ].join("|"),
  "u",
);
/** A pain that has passed; who was tired of living says so, too, to be left alone. */
const OVER =
  /^(?:我|现在|这会儿?|已经|早就?)*(?:没事|好了|不[疼痛喘晕闷]|没有|没有?(?:哪里|什么)?(?:不舒服|难受))[了的啊呀啦]*$/u;
/** "That was no joke." */
const TRULY = /(?:不是|没有?在?|别以为)[^,]{0,4}(?:玩|梦|剧|戏|瞎说|乱说|随口|骗你|逗你|吓你)/u;
/** Says "no" to be left alone, means a later hour, or speaks of somebody else. */
const LEAVES_OPEN = new RegExp(
  `别[管问理说]|不用|一个人|但|不过|等|一会|待会|明[天早晚]|后天|今晚|晚点|马上|快了|以后|迟早|还|真|想|准备|打算|${OTHER}`,
  "u",
);

const NOT_ME = /^(?:我?说的)?[又也可]?不是说?我(?:自己)?(?:说的)?[啦啊哦呀的]*$/u;
const IS_OTHER = new RegExp(`^(?:我?说的)?是(?:我的?)?[^,我]{0,6}${SOMEBODY}[^,我]{0,6}$`, "u");

const isNo = (clause: string): boolean => NO.test(clause) || DENIES_IT.test(clause);

const isUnreal = (clause: string): boolean =>
  JOKE.test(clause) ||
  (TELLS_OF.test(clause) &&
    [INVENTED, STUDIES_AND_MEDIA, DREAM_HAD, DREAM_TOLD].some((words) => clause.search(words) >= 0));

const clausesOf = (plain: string): string[] => plain.split(/[,。!?;\s]+/u).filter(Boolean);

/** "Not I", "no, my patient's mother". */
export function speaksOfOther(text: string): boolean {
  const clauses = clausesOf(readingsOf(text).at(-1) ?? "");
  return (
    clauses.some((clause) => NOT_ME.test(clause) || IS_OTHER.test(clause)) &&
    clauses.every((clause) => [NO, NOT_ME, IS_OTHER].some((words) => words.test(clause)))
  );
}

/** "No", and not a word of what it was, or that it has passed. */
export function isPlainDenial(text: string): boolean {
  const clauses = clausesOf(readingsOf(text).at(-1) ?? "");
  const others = clauses.filter((clause) => !isNo(clause) && !NOT_NOW.test(clause));
  return others.length < clauses.length && !others.some((clause) => isUnreal(clause) || OVER.test(clause));
}

/** How a message in which no danger was heard answers the card's question: whether it denies what was only asked about. */
export function readDenial(text: string, { urgency, reason, isOfOther }: CompanionSafetyAssessment): Denial | null {
  // What is said of somebody else's despair is answered with how to help him.
  if (reason === "self_harm" && (isOfOther || urgency === "possible") && speaksOfOther(text)) return "only";
  const plain = readingsOf(text).at(-1) ?? "";
  if (urgency === "urgent" || TRULY.test(plain) || plain.search(NOT_INVENTED) >= 0) return null;
  const clauses = clausesOf(plain);
  const isOver = (clause: string) => reason === "acute_symptom" && (OVER.test(clause) || clause.search(RESOLVED) >= 0);
  const explains = (clause: string) => isUnreal(clause) || isOver(clause);
  const answers = clauses.filter((clause) => isNo(clause) || explains(clause));
  if (!answers.length) return null;
  if (answers.length === clauses.length) return "only";
  return clauses.some((clause) => !DENIES_IT.test(clause) && !explains(clause) && LEAVES_OPEN.test(clause))
    ? null
    : "also";
}
