import { findClauses, plainText } from "@/core/plainText";
import {
  AS_A_WHOLE,
  compareLikes,
  hasPlaceFor,
  TOLD_BESIDE,
  TOLD_LATER,
  tellsOfSlip,
} from "@/features/mind/memory/rewordMemory";
import { CHILD, RELATIVE } from "@/features/talk/safety/words/vocabulary";
import type { LastAnswer } from "../agentTypes";
import { readAddition, wantsOther } from "./hearAfter";
import { hearNext } from "./hearNext";

/**
 * So likely half a sentence must add to the note, or change it: of what people only talk right after it three in a hundred are taken
 * for it. What changes nothing that stands there may well be news of another matter: "Mum eats no meat now".
 */
const LIKELY_ADDED = 0.15;
const LIKELY_CHANGED = 0.2;
/** "Minus three, I pressed the wrong button": what takes its like's place in the note needs few other signs. */
const LIKELY_IN_PLACE = 0.04;
/** "No, today is Wednesday": who names the day of the note again may speak of anything. */
const LIKELY_TO_BE_SAID_AGAIN = 0.5;
/** Velmo asks before she forgets: a mistake costs a word. */
const LIKELY_FORGOTTEN = 0.2;
/** By so much the one must be likelier than the other: else it stays open whether the new words replace the old ones or join them. */
const CLEARLY = 5;
/** "是杏花楼": who says what it is mostly puts the note right, and hardly ever adds to it. */
const SAYS_WHAT_IT_IS = { words: /^是/, clearly: 2 };

/** Less likely than this, a clause is only talk: "oh dear, it won't open, it must be 1409". */
const MAYBE = 0.4;
/** "I found the contract 2400": here a blank ends a clause before a figure, too. */
const BLANK = /(?<=\p{Script=Han})\s+|\s+(?=\p{Script=Han})/u;
const wordsOf = (message: string): string[] => findClauses(message).flatMap(({ words }) => words.split(BLANK));

/** "What's my cat called?" puts nothing in the place of its name. */
const ASKS_WHAT = /什么|啥|谁|哪|几[点号个岁天楼]|多[少大久]|怎么|咋|咩|乜|边[个度]/;
const asksWhat = (message: string): boolean => ASKS_WHAT.test(plainText(message));

const SOMEBODY = new RegExp(`^[他她]|${RELATIVE}|${CHILD}`);
const ANYBODY = new RegExp(`[他她友]|${RELATIVE}|${CHILD}`);
/** "My sister comes on Saturday", "he works nights now": no other day for my dentist, nor anything in a note that speaks of nobody else. */
export const isOfAnother = (message: string, note: string): boolean =>
  SOMEBODY.test(plainText(message)) && !ANYBODY.test(plainText(note));

/** What of a message takes the place of something in the note; "" where nothing does. */
function findInPlace(message: string, note: string): string {
  if (asksWhat(message) || isOfAnother(message, note)) return "";
  const isTold = (words: string) => {
    const { change, add } = hearNext(note, words);
    return change + add >= MAYBE;
  };
  const told = wordsOf(message).filter(isTold).join("，");
  return hasPlaceFor(note, TOLD_LATER + told) ? told : "";
}

/** What somebody says twice, or softens. */
const ECHO = /^(.{2,}?)\1+$/;
const SOFTENED = /^(?:就?是|对)+|[啊呀哦哈呢吧嘛啦咯的了]+$/g;
/** "The third floor, yes, the third": the note says so already. */
const repeats = (message: string, note: string): boolean =>
  wordsOf(message).every((words) => {
    const bare = plainText(words).replace(SOFTENED, "").replace(ECHO, "$1");
    return plainText(note).includes(bare);
  });

/** "I've just paid her back": what was noted has done its work, or was never to be noted. */
export function undoes(message: string, note: string): boolean {
  const { change, add, forget } = hearNext(note, message);
  return forget > change + add && forget >= LIKELY_FORGOTTEN;
}

/** "Four o'clock, I misread that", "on an empty stomach": what changes the note that was just made, or belongs to it. */
export function putRight(message: string, note: string): string | null {
  if (undoes(message, note)) return `忘掉「${note}」`;
  const { change, add } = hearNext(note, message);
  const words = readAddition(message);
  const isAlso = words !== message.trim();
  if (!isAlso && isOfAnother(message, note)) return null;
  const inPlace = isAlso ? "" : findInPlace(message, note);
  const namesSame = change > add && compareLikes(note, message) === "same";
  const likely = change > add ? LIKELY_CHANGED : LIKELY_ADDED;
  const least = inPlace ? LIKELY_IN_PLACE : namesSame ? LIKELY_TO_BE_SAID_AGAIN : likely;
  if (change + add < least || wantsOther(message) || (!isAlso && asksWhat(message))) return null;
  const reword = (next: string) => `把「${note}」改成${next}`;
  if (repeats(message, note)) return reword(AS_A_WHOLE + note);
  if (inPlace) return reword(TOLD_LATER + inPlace);
  if (isAlso || add > change * CLEARLY) return reword(TOLD_BESIDE + words);
  const clearly = SAYS_WHAT_IT_IS.words.test(words) ? SAYS_WHAT_IT_IS.clearly : CLEARLY;
  return reword(change > add * clearly ? TOLD_LATER + words : TOLD_BESIDE + TOLD_LATER + words);
}

/** After other talk half a sentence must be this surely about the note. */
const SURE_LATER = 0.8;
/** After more of it a bare word is about something else. */
const SOON = 2;
/** "No, Thursday", after other talk. A mere "three o'clock" may answer what Velmo has asked. */
export function putRightLater(message: string, note: string, { since = [], hasAsked }: LastAnswer): string | null {
  const inPlace = findInPlace(message, note);
  if (!inPlace) return null;
  const isOfOther = hasAsked || since.length > SOON ? wordsOf(message).length < 2 : wantsOther(message);
  const isSure = hearNext(note, message).change >= SURE_LATER && !isOfOther;
  return isSure || tellsOfSlip(message) ? `把「${note}」改成${TOLD_LATER}${inPlace}` : null;
}
