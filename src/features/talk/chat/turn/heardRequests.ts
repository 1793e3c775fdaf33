import { plainText } from "@/core/plainText";
import { asksWhatSheCan } from "@/features/mind/velmo/content/moods";
import { onlyTells } from "@/features/talk/agent/nights/whoseNight";
import { hearRequest } from "@/features/talk/agent/requests/learnt/hearRequest";
import type { HeardRequest, RequestLabel } from "@/features/talk/agent/requests/learnt/requestLabels";

/**
 * The further a mistake reaches, the surer the ear must be. What is only asked about or shown needs no more than it asks of
 * itself.
 */
const LEAST_SURE: Partial<Record<RequestLabel, number>> = { device_connect: 0.7, tasks: 0.7 };
/** How sure the ear must be with a question open, or for a memory that stays. */
export const SURE = 0.7;
/** Words that ask outright to keep something, or to be called so. */
const KEEPS = /[记忘]|[叫喊]我|备注|心里/;
/** Who tells when he slept may only be telling. */
const NOTES_HOURS = /^(?=.*(?:[睡醒躺起觉夜晚]|[\d点半]|小时|钟头)).*(?:[记录填补登写存加添改标算输划]|几进去)/;
/** "I'll tell you a story": then she listens. */
const TELLS_HIMSELF = /我(?:来|先|今[天晚]|想|也|就|再)*(?:给|跟|和|同)你[^，,。\s]{0,2}[讲说念]|换我(?:来)?[讲说念]/;
/** "I dreamt of a big fish" only tells, and asks for no meaning. */
const ASKS_MEANING = /[解析讲说看聊问断圆破算兆吉凶好坏怎咋么啥咩嘛吗何谁你您恁侬帮给睇请是要伐不？?]|意思/;

/** "Don't measure" names what it doesn't want; after a comma something else may be wanted. */
const DENIES = /^(?:我|今晚|先|你)*(?:别|甭|不要|不用|不想|不(?=[测量连看听讲做练买]))[^，,。\s]+$/;
/** "The sleep report, I won't look at it." */
const DECLINES =
  /^(?!.*(?:怎|咋|为[什啥何]|干嘛))[^\s，,。]{2,8}?(?<![看做听测买连逛])(?:不|懒得|没空|没心情)(?:想|要|用)?(?:再)?(?:[看做听测买连逛])了?[吧啊呀]?$/;
const DENIABLE: readonly RequestLabel[] = ["measure", "device_connect", "story", "practice", "tasks", "shop", "report"];
/** "Let's leave the story here." */
const ENDS = /[讲听说做练]到(?:这[里儿]?|此)(?:为止|就[好行]|[了吧啊])*$/;
/** "I can't get my tasks done" is said of work; tonight's are asked for. */
const OF_WORK =
  /(?:领导|老板|主任|经理|组长|公司|单位|上[头面]|客户|老师)[^，,。]{0,8}(?:任务|安排)|任务[^，,。]{0,6}(?:[做写干弄搞]不?完|太[多重难]|[好很]多|堆|压)|[做写干弄搞]不完的任务/;
const OF_TONIGHT = /今[晚夜]|睡前|能量|打卡|小任务|[吗么没嘛冇不呢？?]$|哪|几|什么|啥|多少|怎|咋/;

const denies = (label: RequestLabel, words: string): boolean =>
  DENIABLE.includes(label) && [DENIES, DECLINES, ENDS].some((denial) => denial.test(words));

let last: { text: string; heard: HeardRequest | null } | undefined;

function isPlain({ label, sureness }: HeardRequest, text: string): boolean {
  const words = plainText(text);
  if (denies(label, words) || (DENIABLE.includes(label) && asksWhatSheCan(words))) return false;
  if (label === "tasks" && OF_WORK.test(words) && !OF_TONIGHT.test(words)) return false;
  if ((label === "last_night" || label === "nights") && onlyTells(words)) return false;
  if (label === "remember") return sureness >= SURE || KEEPS.test(words);
  if (label === "story") return !TELLS_HIMSELF.test(words);
  if (label === "dream_read") return ASKS_MEANING.test(words);
  if (label === "enter_sleep") return NOTES_HOURS.test(words);
  return true;
}

/** What the learnt ear takes a message for. On its way to the answer a message is asked about several times, and heard once. */
export function hearsRequest(text: string): HeardRequest | null {
  if (last?.text !== text) last = { text, heard: hearRequest(text) };
  const { heard } = last;
  const isHeard = heard !== null && heard.sureness >= (LEAST_SURE[heard.label] ?? 0) && isPlain(heard, text);
  return isHeard ? heard : null;
}

/** From here on the ear is right nine times of ten, and what it hears in ordinary talk is still rare. */
const HALF_SURE = 0.45;

/** What the ear may have heard, but isn't sure of. */
export function halfHearsRequest(text: string): HeardRequest | null {
  const heard = hearRequest(text, HALF_SURE);
  return heard && isPlain(heard, text) ? heard : null;
}
