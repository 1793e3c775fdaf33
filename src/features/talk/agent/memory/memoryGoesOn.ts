import { clausesOf } from "@/core/plainText";
import { asWritten, toSimplified } from "@/core/simplified";
import { MINUTE_MS } from "@/core/time";
import { findMemoriesToForget, lastForgotten } from "@/features/mind/memory/memoryOperations";
import { AS_A_WHOLE, asksForPlace, hasPlaceFor, parseRewording, TOLD_LATER } from "@/features/mind/memory/rewordMemory";
import { findNearest } from "@/features/mind/memory/sameMatter";
import { isMixOn } from "@/features/sound/sound";
import type { GoesOn, LastAnswer } from "../agentTypes";
import { readNumber } from "../requests/numbers";
import { whole } from "../requests/phrases";
import { hearSound } from "../sound/hearSound";
import { asksIfKept, hearAfterKept } from "./hearAfter";
import { asksToKeep } from "./hearKeeping";
import { asksToKeepThat, readKeptFact } from "./keptWords";
import { findChanged, ownMemories } from "./laterChange";
import { findNamed, readMatterToForget } from "./namedMemories";
import { isOfAnother, putRight, putRightLater, undoes } from "./putRight";
import { SHOW_NOTES } from "./showNotes";

/** "The second one", of a list. */
const NTH = /第([一二三四五六七八九十\d]+)[条个件]/;
const CHANGE =
  /^(?:(?:那就?|不对|错了|改了|改一下|改改|[记说]错了|删了)[\s，,。]*)?(?:改[成为到]|(?<=错了[\s，,。]*)(?:应该|其实)?是|重新?记)[\s，,：:]*(.+?)[了吧啦啊\s。！!]*$/;
/** How long something lasts. */
const LASTS = /分钟|小时|钟头/;

/** "You noted that wrong", said a little later, is still about what was kept. */
const NAMES_KEEPING = /[记存]/;

const SHOWS_ALL = whole(SHOW_NOTES);
/** What needs no answer before it to be understood. */
const isInFullWords = (message: string): boolean =>
  /^(?:忘掉|(?:要不要)?把)「/.test(message) || SHOWS_ALL.test(message) || parseRewording(message) !== null;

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
const ALL_KEPT = "我今天让你记了什么";
const ASKS_FOR_ALL = /都|全/;
const OF_DREAM = /梦/;

/** So long somebody may notice that the wrong memory went. */
const MISTAKE_MS = 10 * MINUTE_MS;

/** The least that a message shares with a memory which it is about. */
const SHARED = 0.15;
const isAbout = (message: string, text: string): boolean => findNearest(message, [{ text }], SHARED).length > 0;

/** Changes the memory; where nothing in it gives way to the new words, only if the user says so. */
function changed(message: string, memory: string, isLatest = false): string | null {
  if (isOfAnother(message, memory)) return null;
  const change = TOLD_LATER + message.trim();
  const words = `把「${memory}」改成${change}`;
  if (hasPlaceFor(memory, change)) return words;
  return isLatest && hearAfterKept(message, false) ? `要不要${words}` : null;
}

/** "That one", "what you've just noted": said later, only such words still point at the last memory. */
const POINTS_AT_KEPT = /[这那]条|刚[才刚]?[^，,。]{0,4}[记存]/;
const NOT_THAT_ONE = /^(?:不是|不对|唔系)/;

/** What is to be forgotten: what somebody names, or else the last memory, if he names nothing. */
function findToForget(message: string, kept: string | undefined, isLatest: boolean): string | undefined {
  const [named] = findNamed(message, ownMemories());
  if (named) return named.text;
  if (kept && isLatest && undoes(message, kept)) return kept;
  const isOfLast = isLatest || POINTS_AT_KEPT.test(toSimplified(message));
  return isOfLast && !readMatterToForget(message) ? kept : undefined;
}

/** What is said to the question whether a memory is to go. Only a plain yes deletes it, and that is none of these. */
function answersQuestion(message: string, said: string): string | null {
  const [other] = NOT_THAT_ONE.test(toSimplified(message)) ? findNamed(message, ownMemories()) : [];
  if (other && !said.includes(other.text)) return `忘掉「${other.text}」`;
  return hearAfterKept(message, false) === "restore" ? "留着" : null;
}

/** The last note as it was before words were put into it or added to it. */
function noteBefore(kept: string | undefined, { isLatest, before }: LastAnswer): string | undefined {
  const [, was] = KEPT.exec(before?.asked ?? "") ?? [];
  return isLatest && was !== kept && !ownMemories().some(({ text }) => text === was) ? was : undefined;
}

/** In whatever words somebody wants the last memory gone, other, back or another one beside it; the one that he names goes before the last. */
function hearWish(message: string, kept: string | undefined, last: LastAnswer): string | null {
  const { asked, said = "", isLatest, since = [] } = last;
  if (isLatest && ASKS_TO_FORGET.test(said)) return answersQuestion(message, said);
  if (OF_DREAM.test(toSimplified(message))) return null;
  // "周四那事你记着了吧？" names one; "记住没" is about the last, unless he has just taught her something.
  if (asksIfKept(message)) {
    const isOfLast = isLatest && clausesOf(message).length === 1 && !readMatterToForget(message);
    return isOfLast && kept ? LAST_KEPT : null;
  }
  const wish = hearAfterKept(message, isLatest);
  const wasKept = KEPT.test(asked);
  const isInstead = isLatest && wasKept && NOT_THAT_ONE.test(toSimplified(message)) && asksToKeep(message);
  const isOfNote = wasKept && kept && !asksToKeep(message) && (!wish || wish === "add" || wish === "correct");
  // "My sister comes on Saturday. No, Sunday" is about her; "I'm tired today" names no day that could be wrong.
  const told = since.map((text) => text.replace(/今天/g, ""));
  if (!isLatest && told.some((text) => hasPlaceFor(text, TOLD_LATER + message.trim()))) return null;
  // "Have you got that? I'll forget it": what was told just before is kept already.
  const isThere = wasKept && (!wish || wish === "tell") && asksToKeepThat(message);
  if (isLatest && kept && (isThere || asksForPlace(kept, message))) return wasKept ? LAST_KEPT : asked;
  const right = isOfNote && (isLatest ? putRight(message, kept) : putRightLater(message, kept, last));
  if (right) return right;
  if (!wish) return isInstead ? askedToKeep(readKeptFact(message)) : null;
  if (wish === "add") return null;
  const was = noteBefore(kept, last);
  // "Never mind" takes back what was only added.
  if (was && (wish === "restore" || (wish === "forget" && kept?.startsWith(`${was}，`))))
    return `把「${kept}」改成${AS_A_WHOLE}${was}`;
  if (wish === "restore") {
    const forgotten = lastForgotten.get();
    return forgotten && Date.now() - forgotten.at <= MISTAKE_MS ? askedToKeep(forgotten.text) : null;
  }
  if (wish === "forget") {
    const meant = findToForget(message, kept, isLatest === true);
    return meant && findMemoriesToForget(meant).length ? `忘掉「${meant}」` : null;
  }
  const isOfLast = isLatest || isAbout(message, kept ?? "");
  if (wish === "tell") {
    const lately = ASKS_FOR_ALL.test(message) ? ALL_KEPT : LAST_KEPT;
    return isOfLast && kept ? (wasKept ? lately : asked) : null;
  }
  const meant = findChanged(message)?.memory.text ?? (isOfLast ? kept : undefined);
  return meant && findMemoriesToForget(meant).length ? changed(message, meant, isLatest) : null;
}

/** What was announced: "my husband's number", and then the number. */
function readAnnounced(message: string, asked: string): string | null {
  if (TAKES_BACK.test(toSimplified(message)) || asksToKeepThat(message)) return null;
  const named = readKeptFact(asked);
  return askedToKeep(isAbout(message, named) ? message : named + message);
}

/** Follows what was just kept, or the list of all that is: "forget it", "the second one, away", "make that ten". */
export const memoryGoesOn: GoesOn = (message, last) => {
  const { payload, said, isLatest, asked } = last;
  const text = toSimplified(message.trim());
  if (isInFullWords(text)) return null;
  if (isLatest && said === TELL_ME) return readAnnounced(message.trim(), asked);
  const [, place] = NTH.exec(text) ?? [];
  if (place && payload?.kind === "table") {
    const row = hearAfterKept(message, false) === "forget" && payload.rows[readNumber(place) - 1]?.[1];
    return row ? `忘掉「${row.replace(/…$/, "")}」` : null;
  }
  const kept = lastOf(message, last);
  // "Make it forty minutes", while a sound plays, is about the sound; "no, it's 139…" about the number that was just kept.
  const corrects = isLatest && kept && hasPlaceFor(kept, TOLD_LATER + message.trim());
  const isOfKept = (kept && LASTS.test(kept)) || (corrects && hearAfterKept(message, false) === "correct");
  if (isMixOn() && !isOfKept && hearSound(text) !== null) return null;
  const [, change] = (kept && (isLatest || NAMES_KEEPING.test(text)) && CHANGE.exec(text)) || [];
  return change ? `把「${kept}」改成${asWritten(message, change)}` : hearWish(message, kept, last);
};
