import { findClauses, plainText } from "@/core/plainText";
import { asksSomething, wantsYes } from "../content/whatIsMeant";
import { ANSWER_NAMES, answerOf } from "./answers/menu";

/** What stands around the word of hers that he takes up: "啥在心里呀", "别哎哟了", "你咋老陪我". */
const AROUND =
  /哈+|什么|啥子?|哪[里儿门]?|谁|干嘛|[别甭莫]|你|侬|我|又|[老总]是?|光|都|还|咋|怎么|就|会|个(?:头|屁|啥)?|毛线|意思|[了啊呀呢嘛吧哦哟诶的在叫说问讲]/g;
const COMPLAINS = /什么|啥|哪|谁|干嘛|[别甭莫老总光]|个[头屁]|毛线|等于没/;
/** What he says of any answer that wasn't one: "笑啥", "你认什么呀", "懂啥了". */
const OF_ANY_ANSWER = /^(?:笑|得意|认|懂|明白|猜|依|等于没)*$/;

/** "啥就这样", said after "好，就这样。": her words weren't what he needed. */
function takesUp(clause: string, hers: string): boolean {
  if (!COMPLAINS.test(clause)) return false;
  const rest = clause.replace(AROUND, "");
  return OF_ANY_ANSWER.test(rest) ? rest !== "" || clause.length < 5 : hers.includes(rest);
}

/** "我问你抖不抖", "我说的是塑料袋": what he had meant all along. */
const MEANT =
  /^(?:我|俺|侬)?(?:就|只|是|明明|刚才|可|在|都)*(?:问的?|说的?|讲的?)(?:是|你|您|侬)*(?=.{2})|^(?:那|所以|你)?(?:倒是|快|到底)(?:说|讲)?(?=.{2})/;
/** "问你呢", "你倒是说啊", "给句准话": he still waits for an answer. */
const WAITS =
  /^(?:哈+|那|所以|你|侬|就|倒是|快|到底|说|讲|选|回答?|给|我|一?[个句]|准话|痛快话|别(?:打岔|磨叽|闹|躲)|还没|问|话|想好了?|没|呢|啊|呀|嘛|呗|吧|了)+$/;
const isQuestion = (words: string): boolean => asksSomething(words) || wantsYes(words);
/** One of her answers to whatever it was; who asks on about a joke of hers wants more of that. */
const isPlain = (hers: string): boolean => ANSWER_NAMES.some((name) => answerOf(name).says.includes(hers));

/** "啥花 我说的是眼睛", "啊？我问凳子": he had said it before, and she took it for something else. */
const MEANT_THIS =
  /(?:^|[\s，,。？?！!])(?:我|俺|侬)?(?:就是|是|刚才|明明|在)?(?:说|问|讲)的?是?(?<thing>[^\s，,。？?！!你他她它]{1,8}?)[呢啊呀嘛哦]*$/;
function saysAgain(text: string, before: string): boolean {
  const thing = MEANT_THIS.exec(text)?.groups?.thing;
  return thing !== undefined && before.includes(thing);
}

/**
 * What he has said, without his complaint about her last answer: "笑啥，你说我去不去" asks whether to go, and who only complains still waits for
 * an answer to his question.
 */
export function restate(told: readonly string[], hers: string): readonly string[] {
  const message = told.at(-1) ?? "";
  const text = plainText(message);
  const before = told.slice(0, -1);
  const answered = plainText(hers);
  if (saysAgain(text, plainText(before.at(-1) ?? ""))) return before;
  const clauses = findClauses(text);
  const from = clauses.findIndex(({ words }) => !takesUp(words, answered));
  const asked = plainText(before.at(-1) ?? "");
  const isUnanswered = isQuestion(asked) && isPlain(hers);
  if (isUnanswered && (from < 0 || WAITS.test(clauses.map(({ words }) => words).join("")))) return before;
  const rest = from > 0 ? message.slice(clauses[from]!.at).replace(MEANT, "") : "";
  return rest ? [...before, rest] : told;
}
