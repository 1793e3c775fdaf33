import { findClauses, plainText } from "@/core/plainText";
import { asWritten, toSimplified } from "@/core/simplified";
import { MINUTE_MS } from "@/core/time";
import { findMemoriesToForget, lastForgotten } from "@/features/mind/memory/memoryOperations";
import {
  AS_BEFORE,
  compareLikes,
  hasPlaceFor,
  namesOther,
  TOLD_BESIDE,
  TOLD_LATER,
  tellsOfSlip,
} from "@/features/mind/memory/rewordMemory";
import { A_WORD, aboutTheSame, findNearest } from "@/features/mind/memory/sameMatter";
import { isMixOn } from "@/features/sound/sound";
import type { GoesOn, LastAnswer } from "../agentTypes";
import { readNumber } from "../requests/numbers";
import { hearSound } from "../sound/hearSound";
import { asksAfterTold } from "./askedAfter";
import { hearAfterKept, readAddition, wantsOther } from "./hearAfter";
import { asksToKeep } from "./hearKeeping";
import { hearNext } from "./hearNext";
import { asksToKeepThat, readKeptFact } from "./keptWords";
import { findChanged, ownMemories, tellsAnew } from "./laterChange";
import { findNamed, readMatterToForget } from "./namedMemories";

/** "The second one", of a list. */
const NTH = /第([一二三四五六七八九十\d]+)[条个件]/;
const CHANGE =
  /^(?:(?:那就?|不对|错了|改了|改一下|改改|[记说]错了|删了)[\s，,。]*)?(?:改[成为到]|(?<=错了[\s，,。]*)(?:应该|其实)?是|重新?记)[\s，,：:]*(.+?)[了吧啦啊\s。！!]*$/;
/** How long something lasts. */
const LASTS = /分钟|小时|钟头/;

/** "You noted that wrong", said a little later, is still about what was kept. */
const NAMES_KEEPING = /[记存]/;

/** What needs no answer before it to be understood. */
const IN_FULL_WORDS = /^(?:忘掉|(?:要不要)?把)「/;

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

/** So long somebody may notice that the wrong memory went. */
const MISTAKE_MS = 10 * MINUTE_MS;

/** The least that a message shares with a memory which it is about. */
const SHARED = 0.15;
const isAbout = (message: string, text: string): boolean => findNearest(message, [{ text }], SHARED).length > 0;

/** "He works nights now" changes nothing that speaks of nobody else. */
const OF_SOMEBODY = /^[他她]/;
const SOMEBODY = /[他她爸妈爷奶公婆伴哥姐弟妹儿女孩娃友]/;

/** Changes the memory, or keeps what is to be another one: "no, I meant you to note my wife's name". */
function changed(message: string, memory: string, isLatest = false): string | null {
  const change = TOLD_LATER + message.trim();
  const words = `把「${memory}」改成${change}`;
  if (hasPlaceFor(memory, change) || tellsAnew(message, memory)) return words;
  if (!isAbout(message, memory) && asksToKeep(message)) return askedToKeep(readKeptFact(message));
  const isOfAnother = OF_SOMEBODY.test(message) && !SOMEBODY.test(toSimplified(memory));
  // "Mum eats no meat now" sounds like a change, but has nothing to do with her appointment.
  const changesNothing = compareLikes(memory, message) === "same";
  if (!isLatest || isOfAnother || changesNothing || !hearAfterKept(message, false)) return null;
  return `要不要${words}`;
}

/** "That one", "what you've just noted": said later, only such words still point at the last memory. */
const POINTS_AT_KEPT = /[这那]条|刚[才刚]?[^，,。]{0,4}[记存]/;
const NOT_THAT_ONE = /^(?:不是|不对|唔系)/;

/** What is to be forgotten: what somebody names, or else the last memory, if he names nothing. */
function findToForget(message: string, kept: string | undefined, isLatest: boolean): string | undefined {
  const [named] = findNamed(message, ownMemories());
  if (named) return named.text;
  const { does, sureness } = hearNext(kept ?? "", message);
  if (isLatest && does === "forget" && sureness >= LIKELY_FORGOTTEN) return kept;
  const isOfLast = isLatest || POINTS_AT_KEPT.test(toSimplified(message));
  return isOfLast && !readMatterToForget(message) ? kept : undefined;
}

/** What is said to the question whether a memory is to go. Only a plain yes deletes it, and that is none of these. */
function answersQuestion(message: string, said: string): string | null {
  const [other] = NOT_THAT_ONE.test(toSimplified(message)) ? findNamed(message, ownMemories()) : [];
  if (other && !said.includes(other.text)) return `忘掉「${other.text}」`;
  return hearAfterKept(message, false) === "restore" ? "留着" : null;
}

const IS_RIGHT = /没[写说记看弄]?错|(?:不用|不要|别)改/;
/** "Wrong, it's Thursday", said at once: two signs of three are enough, since what was said before stays beside the new words. */
function correctsAtOnce(message: string, note: string): boolean {
  if (IS_RIGHT.test(toSimplified(message))) return false;
  const hasPlace = hasPlaceFor(note, TOLD_LATER + message) || namesOther(note, message);
  const signs = [tellsOfSlip(message), hasPlace, hearAfterKept(message) === "correct"];
  return signs.filter(Boolean).length > 1;
}

/** So likely half a sentence must be about the note: of what is only talk four in a hundred are taken for it. */
const LIKELY = 0.4;
/** What speaks at length of something else, or names the day of the note again, must be likelier to change it. */
const LIKELY_APART = 0.7;
const LENGTH_OF_SHORT = 8;
/** "Minus three, I pressed the wrong button": what takes its like's place in the note needs few other signs. */
const LIKELY_IN_PLACE = 0.04;
/** Velmo asks before she forgets, but "mm" is soon said: "I've deleted that game" must raise no question. */
const LIKELY_FORGOTTEN = 0.45;
/** So surely about the note, half a sentence asks for nothing else: "four is too early, half past". */
const SURE = 0.9;

/** Less likely than this, a clause is only talk: "oh dear, it won't open, it must be 1409". */
const MAYBE = 0.3;
const joined = (clauses: readonly string[]): string => clauses.join("，");
/** "I found the contract 2400": here a blank ends a clause before a figure, too. */
const BLANK = /(?<=\p{Script=Han})\s+|\s+(?=\p{Script=Han})/u;
const wordsOf = (message: string): string[] => findClauses(message).flatMap(({ words }) => words.split(BLANK));

/** What of a message takes the place of something in the note; "" where nothing does. Of several the last word counts. */
function findInPlace(message: string, note: string): string {
  const hasPlace = (words: string) => hasPlaceFor(note, TOLD_LATER + words);
  const told = joined(wordsOf(message).filter((words) => hearNext(note, words).sureness >= MAYBE));
  if (hasPlace(told)) return told;
  const last = wordsOf(message).findLast((words) => compareLikes(note, words)) ?? "";
  return hasPlace(last) ? last : "";
}

/** What somebody says twice, or softens. */
const ECHO = /^(.{2,}?)\1+$/;
const SOFTENED = /^(?:就?是|对)+|[啊呀哦哈呢吧嘛啦咯的了]+$/g;
/** "Wednesday, let's hope": the note says so already. */
function repeats(message: string, note: string): boolean {
  const isSaid = (words: string) => {
    const bare = plainText(words).replace(SOFTENED, "").replace(ECHO, "$1");
    return bare.length > 1 && plainText(note).includes(bare);
  };
  const clauses = wordsOf(message);
  const others = clauses.filter((words) => !isSaid(words));
  const isAll = !others.length || hearNext(note, joined(others)).sureness < LIKELY || IS_RIGHT.test(plainText(message));
  return others.length < clauses.length && isAll && !namesOther(note, message);
}

/** "Four o'clock, I misread that", "on an empty stomach": what changes the note that was just made, or belongs to it. */
function putRight(message: string, note: string, mayAsk: boolean): string | null {
  const { does, sureness } = hearNext(note, message);
  if (does === "forget") return sureness >= LIKELY_FORGOTTEN ? `忘掉「${note}」` : null;
  const isAlso = readAddition(message) !== message.trim();
  const inPlace = isAlso ? "" : findInPlace(message, note);
  const isPlain = (sureness >= MAYBE || tellsOfSlip(message)) && correctsAtOnce(message, note);
  const isOfOther = mayAsk && message.length > LENGTH_OF_SHORT && !isAbout(message, note);
  const isApart = isOfOther || (does === "change" && compareLikes(note, message) === "same");
  const least = inPlace ? LIKELY_IN_PLACE : isApart ? LIKELY_APART : LIKELY;
  const wants = sureness < SURE && wantsOther(message);
  if (!isPlain && (sureness < least || wants || asksAfterTold(message))) return null;
  if (repeats(message, note)) return `把「${note}」改成${AS_BEFORE}${note}`;
  const isAdded = isAlso || (does === "add" && !isPlain && !inPlace);
  const words = isAdded ? TOLD_BESIDE + readAddition(message) : TOLD_LATER + (inPlace || message.trim());
  return `把「${note}」改成${words}`;
}

/** After other talk half a sentence must be this surely about the note. */
const SURE_LATER = 0.8;
/** After more of it a bare word is about something else. */
const SOON = 2;
/** "No, Thursday", after other talk. A mere "three o'clock" may answer what Velmo has asked. */
function putRightLater(message: string, note: string, { since = [], hasAsked }: LastAnswer): string | null {
  const inPlace = findInPlace(message, note);
  if (!inPlace) return null;
  const { does, sureness } = hearNext(note, message);
  const isOfOther = hasAsked || since.length > SOON ? wordsOf(message).length < 2 : wantsOther(message);
  const isSure = does === "change" && sureness >= SURE_LATER && !isOfOther;
  return isSure || tellsOfSlip(message) ? `把「${note}」改成${TOLD_LATER}${inPlace}` : null;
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
  const wish = OF_DREAM.test(toSimplified(message)) ? null : hearAfterKept(message, isLatest);
  const wasKept = KEPT.test(asked);
  const isInstead = isLatest && wasKept && NOT_THAT_ONE.test(toSimplified(message)) && asksToKeep(message);
  const isOfNote = wasKept && kept && !asksToKeep(message) && (!wish || wish === "add" || wish === "correct");
  // "My sister comes on Saturday. No, Sunday" is about her; "I'm tired today" names no day that could be wrong.
  const told = since.map((text) => text.replace(/今天/g, ""));
  if (!isLatest && told.some((text) => hasPlaceFor(text, TOLD_LATER + message.trim()))) return null;
  const right =
    isOfNote && (isLatest ? putRight(message, kept, wish === "correct") : putRightLater(message, kept, last));
  if (right) return right;
  if (!wish) return isInstead ? askedToKeep(readKeptFact(message)) : null;
  if (wish === "add") return null;
  const was = noteBefore(kept, last);
  // "Never mind" takes back what was only added.
  if (was && (wish === "restore" || (wish === "forget" && kept?.startsWith(`${was}，`))))
    return `把「${kept}」改成${AS_BEFORE}${was}`;
  if (wish === "restore") {
    const forgotten = lastForgotten.get();
    return forgotten && Date.now() - forgotten.at <= MISTAKE_MS ? askedToKeep(forgotten.text) : null;
  }
  if (wish === "forget") {
    const meant = findToForget(message, kept, isLatest === true);
    return meant && findMemoriesToForget(meant).length ? `忘掉「${meant}」` : null;
  }
  const isOfLast = isLatest || isAbout(message, kept ?? "");
  if (wish === "tell") return isOfLast && kept ? (wasKept ? LAST_KEPT : asked) : null;
  const named = findChanged(message)?.memory ?? aboutTheSame(message, ownMemories(), A_WORD)[0];
  const meant = named?.text ?? (isOfLast ? kept : undefined);
  if (meant && findMemoriesToForget(meant).length) return changed(message, meant, isLatest);
  return asksToKeep(message) ? askedToKeep(readKeptFact(message)) : null;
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
  if (IN_FULL_WORDS.test(text)) return null;
  if (isLatest && said === TELL_ME) return readAnnounced(message.trim(), asked);
  const [, place] = NTH.exec(text) ?? [];
  if (place && payload?.kind === "table") {
    const row = hearAfterKept(message, false) === "forget" && payload.rows[readNumber(place) - 1]?.[1];
    return row ? `忘掉「${row.replace(/…$/, "")}」` : null;
  }
  const kept = lastOf(message, last);
  // "Make it forty minutes", while a sound plays, is about the sound; "no, it's 139…" about the number that was just kept.
  const corrects = isLatest && kept && !LASTS.test(text) && hasPlaceFor(kept, TOLD_LATER + message.trim());
  const isOfKept = (kept && LASTS.test(kept)) || (corrects && hearAfterKept(message, false) === "correct");
  if (isMixOn() && !isOfKept && hearSound(text) !== null) return null;
  const [, change] = (kept && (isLatest || NAMES_KEEPING.test(text)) && CHANGE.exec(text)) || [];
  return change ? `把「${kept}」改成${asWritten(message, change)}` : hearWish(message, kept, last);
};
