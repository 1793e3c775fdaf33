import { clausesOf, endsOf, plainText, startsOf } from "@/core/plainText";
import { isSurelyTalk } from "@/features/mind/velmo/said/moment";
import { asksToKeepThat } from "@/features/talk/agent/memory/keptWords";
import { mayAskToKeep } from "@/features/talk/agent/memory/wishToKeep";
import { mayAskOfNight } from "@/features/talk/agent/nights/nightQuestion";
import { hearRequest } from "@/features/talk/agent/requests/learnt/hearRequest";
import type { HeardRequest, RequestLabel } from "@/features/talk/agent/requests/learnt/requestLabels";
import { isOnlyAsked } from "@/features/talk/agent/requests/onlyAsked";
import { currentChatMessages } from "../model/chatStore";
import { ONLY_TELLS } from "./onlyTells";
import { goesOnTelling } from "./toldLately";

/** How sure the ear must be to leave an open question. */
export const SURE = 0.7;

const JUST_SAID = 6;
/** "Why do I always cry" asks what no dream means, unless one is told here or was a moment ago. */
function speaksOfDream(text: string): boolean {
  const before = currentChatMessages().slice(-JUST_SAID);
  return [text, ...before.map((message) => message.text)].some((said) => /梦|dream/i.test(plainText(said)));
}

/** Who only tells how he sleeps asks for no night, and a bare "note that" is of a dream only where one was told. */
const isMeant = ({ label }: HeardRequest, text: string): boolean => {
  if (label === "dream_read" || (label === "dream_keep" && asksToKeepThat(text))) return speaksOfDream(text);
  if (label === "remember") return mayAskToKeep(text);
  if (ONLY_TELLS[label]?.test(plainText(text))) return false;
  if (isOnlyAsked([label], text)) return false;
  return (label !== "last_night" && label !== "nights") || mayAskOfNight(text);
};

/** "What shall I eat?" sounds like talk, too: then he is asked, and nothing is done yet. "Let's leave that" always does. */
const isSurelyMeant = (heard: HeardRequest, text: string): boolean =>
  isMeant(heard, text) && (heard.label === "leave" || !isSurelyTalk(text));

let last: { text: string; heard: HeardRequest | null } | undefined;

/** What the learnt ear takes a message for. On its way to the answer a message is asked about several times, and heard once. */
export function findRequest(text: string): HeardRequest | null {
  if (last?.text !== text) last = { text, heard: hearRequest(text) };
  const { heard } = last;
  return heard && isSurelyMeant(heard, text) ? heard : null;
}

const isSurer = ({ label, sureness }: HeardRequest, text: string, told: readonly string[]): boolean =>
  label === "leave" || sureness > goesOnTelling(text, told);

/** The same in view of what he told before: it must be surer than that he only goes on with his tale, "轮到我睡不着了，太得意". */
export function findWish(text: string, told: readonly string[]): HeardRequest | null {
  const heard = findRequest(text);
  return heard && isSurer(heard, text, told) ? heard : null;
}

/** What is kept was told before, and belongs to it. */
const KEEPS: readonly RequestLabel[] = ["remember", "dream_keep", "enter_sleep", "leave"];
const SURE_OF_END = 0.6;
const ASKS_TO_WAKE = /^[^他她说别]*(?:提醒|[叫喊])我/;

function hearMeant(words: string, least: number): HeardRequest | null {
  const heard = hearRequest(words, least);
  return heard && !KEEPS.includes(heard.label) && isSurelyMeant(heard, words) ? heard : null;
}

/**
 * What the end of a message asks for. Heard with what stands before it, the ear takes it for talk. A wish to be woken or reminded is heard
 * wherever it stands, "明天提醒我带医保卡，我要去拿药": he would rely on a mere nod.
 */
export function findRequestAtEnd(text: string, told: readonly string[]): { words: string; heard: HeardRequest } | null {
  for (const words of endsOf(text)) {
    const heard = hearMeant(words, SURE_OF_END);
    if (heard && isSurer(heard, text, told)) return { words, heard };
  }
  const words = clausesOf(text).find(
    (clause) => ASKS_TO_WAKE.test(clause) && hearMeant(clause, SURE)?.label === "wake",
  );
  return words ? { words, heard: { label: "wake", sureness: SURE } } : null;
}

/** So sure the ear must be for a question; hardly one of a hundred messages of ordinary talk is asked. */
const HALF_SURE = 0.35;
/** Who talks often takes his leave, and who can't sleep asks what there is to do. */
const NEVER_ASKED: readonly RequestLabel[] = ["leave", "wake", "tasks"];

/** Nobody is asked whether he wants what he has just refused. */
const REFUSES = /别|甭|莫|不(?:想|要|用|[看测听做连练]了?[\s\p{P}]*$)/u;

function hearLikely(words: string, text: string): HeardRequest[] {
  const heard = REFUSES.test(plainText(words)) ? null : hearRequest(words, HALF_SURE);
  const mayBeMeant = heard && !NEVER_ASKED.includes(heard.label) && isMeant(heard, words) && isMeant(heard, text);
  return mayBeMeant ? [heard] : [];
}

/** What the ear may have heard in a message, or in a part of it (unless it `isTale`), but isn't sure of: the likeliest. */
export const findLikelyRequest = (text: string, isTale = false): HeardRequest | null =>
  (isTale ? [text] : [text, ...endsOf(text), ...startsOf(text)])
    .flatMap((words) => hearLikely(words, text))
    .sort((one, other) => other.sureness - one.sureness)[0] ?? null;
