import { asWritten, toSimplified } from "@/core/simplified";
import { MINUTE_MS } from "@/core/time";
import { findMemoriesToForget, lastForgotten, listMemoriesForUi } from "@/features/mind/memory/memoryOperations";
import { hasPlaceFor, TOLD_LATER } from "@/features/mind/memory/rewordMemory";
import { A_WORD, aboutTheSame, findNearest } from "@/features/mind/memory/sameMatter";
import { isMixOn } from "@/features/sound/sound";
import type { GoesOn, LastAnswer } from "../agentTypes";
import { readNumber } from "../requests/numbers";
import { hearSound } from "../sound/hearSound";
import { hearAfterKept } from "./hearAfter";
import { asksToKeepThat } from "./keepThat";

const AWAY = "(?:[删忘去抹](?:掉|了|除|记)*|不要了?|不用记?了?)";
const SOFT = "[吧啊呀哦它\\s，,。！!]*";
const FIRST = "(?:还是|算了|那就?|行了|[\\s，,])*";

/** "Forget it", "delete that one". */
const FORGET_IT = new RegExp(
  `^${FIRST}(?:把)?(?:刚才?|[这那]|存|记|的|一?[个条]|件?事|\\s)*(?!忘了[\\s。]*$)(?:[删忘](?:掉|了|记)+|别记|[不甭](?:要|用)?记)了?${SOFT}$`,
);
const NTH = new RegExp(`^${FIRST}(?:把)?第([一二三四五六七八九十\\d]+)[条个件]?(?:的|给我)*${AWAY}${SOFT}$`);
/** "Take away that one about my poor head". */
const NAMED = new RegExp(`^(?:把)?刚才?(?:那|这)?[条个](.{2,12}?)的?(?:[删去抹忘](?:掉|了)+)${SOFT}$`);
const CHANGE =
  /^(?:(?:那就?|不对|错了|改了|改一下|改改|[记说]错了|删了)[\s，,。]*)?(?:改[成为到]|(?<=错了[\s，,。]*)(?:应该|其实)?是|重新?记)[\s，,：:]*(.+?)[了吧啦啊\s。！!]*$/;
const MEANT =
  /^(?:不对|不是|错了)?[\s，,。]*我?(?:是|刚才?)*[让叫]你记(?:住|的是|一下)?[\s，,：:]*(?!什么|啥|了|哪|的|.*[吗呢?？]\s*$)(.{3,})$/;
const MORE = /^再(?:记(?:上)?(?:一?[个条件]|一下)?|[加添](?:上)?一?[条件])[\s，,：:]+(.{2,}?)[\s。！!]*$/;
/** "And …", with a pause behind it: only what is still to be done is to be kept, as people go on telling in the same way. */
const ONE_MORE_ERRAND =
  /^(?:还有(?:一?[个条件])?|再[加添]上?)[\s，,：:]+(?!.*(?:又|没|不|烦|累|怕|睡|难|什么|多少|[吗呢了?？][\s。！!]*$))((?:[明后]天|明[儿早晚]|下?周[一二三四五六日天末]|下周|\d+号|[要得]|记得).{2,}?|(?:去(?!年|世)|[买带交取拿寄还约订喂])(?![我你您]|.{0,3}的).+?)[\s。！!]*$/;
/** How long something lasts. */
const LASTS = /分钟|小时|钟头/;

/** "You noted that wrong", said a little later, is still about what was kept. */
const NAMES_KEEPING = /[记存]/;

/** How Velmo writes down for itself what it has just kept. */
export const askedToKeep = (text: string): string => `记住：${text}`;
const KEPT = /^记住：([\s\S]+)$/;
/** How she goes on with what the user has said since of a memory. */
export const SAID_SINCE = "你后来说过：";
/** What she has just told of, one thing or a few. */
const TELLS = /^[^「]*记[着下][^「]*「[^」]+」(?:、「[^」]+」)*。$/;
/** A memory as she told it, without the day on which it was said. */
const QUOTED = /「([^」]+?)(?:（[^）]*日说的）)?」/g;

/** The memory that was kept or told last: of several that which is nearest to what is now said. */
function lastOf(message: string, { asked, said = "" }: LastAnswer): string | undefined {
  const [, kept] = KEPT.exec(asked) ?? [];
  const [answer = ""] = said.split(SAID_SINCE);
  if (kept || !TELLS.test(answer)) return kept;
  const told = [...answer.matchAll(QUOTED)].map(([, text = ""]) => ({ text }));
  return told.length > 1 ? findNearest(message, told, 0.01)[0]?.item.text : told[0]?.text;
}

/** What Velmo answers who announces something to be noted. A long one, which may be a tale of its own, waits for the word. */
export const TELL_ME = "你说。说完补一句「记下来」，我就记着。";
const TAKES_BACK = /^.{0,3}$|^(?:算了|没事|不用|没什么|等|忘了)|[吗呢?？]\s*$/;
const ASKS_TO_FORGET = /要我忘掉「[^」]*」吗？$/;
const LAST_KEPT = "我刚才让你记了什么";
const OF_DREAM = /梦/;
/** "My son's one", "that matter of the car". */
const NAMES_BY_WORD = /^(?:把|关于|我|的|那条)*(.{1,10}?)的?(?:[这那](?:[条个件]|一条)|事儿?(?=[^，,。]*[忘删]))/;

/** So long somebody may notice that the wrong memory went. */
const MISTAKE_MS = 10 * MINUTE_MS;

/** The least that a message shares with the last memory when something else was said in between. */
const SHARED = 0.15;

/** The memory that somebody names, be it by a word that stands in many. */
function findNamed(message: string): string | undefined {
  const own = listMemoriesForUi().filter(({ source, pending }) => source === "user" && !pending);
  const [near] = aboutTheSame(message, own, A_WORD);
  if (near) return near.text;
  const [, word = ""] = NAMES_BY_WORD.exec(toSimplified(message)) ?? [];
  const [found, ...others] = word.length > 1 ? findMemoriesToForget(word) : [];
  return others.length ? undefined : found?.text;
}

/** In whatever words somebody wants the last memory gone, other or back; the one that he names goes before the last one. */
function hearWish(
  message: string,
  kept: string | undefined,
  { asked, said = "", isLatest }: LastAnswer,
): string | null {
  const isAsked = isLatest && ASKS_TO_FORGET.test(said);
  const wish = OF_DREAM.test(toSimplified(message)) ? null : hearAfterKept(message, isLatest && !isAsked);
  if (!wish || wish === "add") return null;
  if (isAsked) return { restore: "留着", forget: "忘掉它", correct: null, tell: null }[wish];
  if (wish === "restore") {
    const forgotten = lastForgotten.get();
    return forgotten && Date.now() - forgotten.at <= MISTAKE_MS ? askedToKeep(forgotten.text) : null;
  }
  const isOfLast = isLatest || wish === "forget" || findNearest(message, [{ text: kept ?? "" }], SHARED).length > 0;
  if (wish === "tell") return isOfLast && kept ? (KEPT.test(asked) ? LAST_KEPT : asked) : null;
  const meant = findNamed(message) ?? (isOfLast ? kept : undefined);
  if (!meant || !findMemoriesToForget(meant).length) return null;
  if (wish === "forget") return `忘掉「${meant}」`;
  const change = TOLD_LATER + message.trim();
  // "Thanks, mate" sounds like a change, but has nothing to do with the memory.
  const isOfMemory = hasPlaceFor(meant, change) || findNearest(message, [{ text: meant }], SHARED).length > 0;
  return isOfMemory || hearAfterKept(message, false) ? `把「${meant}」改成${change}` : null;
}

/** Follows what was just kept, or the list of all that is: "forget it", "the second one, away", "make that ten". */
export const memoryGoesOn: GoesOn = (message, last) => {
  const { payload, said, isLatest } = last;
  const text = toSimplified(message.trim());
  if (isLatest && said === TELL_ME)
    return TAKES_BACK.test(text) || asksToKeepThat(text) ? null : askedToKeep(message.trim());
  const [, place] = NTH.exec(text) ?? [];
  if (place && payload?.kind === "table") {
    const row = payload.rows[readNumber(place) - 1]?.[1];
    return row ? `忘掉「${row.replace(/…$/, "")}」` : null;
  }
  const [, named] = NAMED.exec(text) ?? [];
  if (named) return `忘掉「${named}」`;
  const [, meant] = MEANT.exec(text) ?? [];
  if (meant) return askedToKeep(asWritten(message, meant));
  const kept = lastOf(message, last);
  const isOfKept = kept && (isLatest || NAMES_KEEPING.test(text));
  if (isOfKept && FORGET_IT.test(text)) return `忘掉「${kept}」`;
  // "Make it forty minutes", while a sound plays, is about the sound.
  if (isMixOn() && !(kept && LASTS.test(kept)) && hearSound(text) !== null) return null;
  const [, change] = (isOfKept && CHANGE.exec(text)) || [];
  if (change) return `把「${kept}」改成${asWritten(message, change)}`;
  const [, more] = (isOfKept && (MORE.exec(text) ?? ONE_MORE_ERRAND.exec(text))) || [];
  return more ? askedToKeep(asWritten(message, more)) : hearWish(message, kept, last);
};
