import { restAfterEach, TimeLimitError } from "@/core/async";
import { plainText } from "@/core/plainText";
import { isCareful, keepsQuiet } from "@/core/quiet";
import { MINUTE_MS } from "@/core/time";
import { adviseOnHealth, careFor } from "@/features/mind/velmo/content/healthAdvice";
import { readHealthMatter } from "@/features/mind/velmo/content/healthEar";
import { answerTrifle, getAIReply, getSleepTips, isSuggested } from "@/features/mind/velmo/content/offlineReplies";
import { asksAny, asksSomething, tellsOfLoss } from "@/features/mind/velmo/content/whatIsMeant";
import { findKnown } from "@/features/mind/velmo/known/findKnown";
import type { ChatStyle } from "@/features/mind/velmo/persona/chatStyleTypes";
import {
  EXPLAINS_NOTHING,
  getConsultFallbackReply,
  getExplainFallbackReply,
} from "@/features/mind/velmo/persona/offlineConsult";
import { listenAhead } from "@/features/mind/velmo/said/listen";
import { isMereTalk, likenessToTalk } from "@/features/mind/velmo/said/moment";
import { isApology, pickFresh } from "@/features/mind/velmo/said/pickAnswer";
import { restate } from "@/features/mind/velmo/said/restate";
import { isAnsweredByKept, tellWithoutNetwork } from "@/features/talk/agent/memory/memoryRecall";
import { classifyCompanionSafety, isMereGroan, isTiredDriver } from "@/features/talk/safety/classifySafety";
import type { UserProfile } from "@/features/user/profile/types";
import { hasRecentSleep } from "../context/healthContext";
import { chatMessageTimestamp } from "../model/chatMessage";
import { currentChatMessages } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";
import { currentDanger } from "../routing/alarmCard";
import { CARE_MS } from "../routing/dangerEarMemory";
import { howThingsStand, wasAlarmedLately } from "../routing/howThingsStand";
import { asksForConsultation, namesComplaint } from "../routing/intentClassifier";
import { takenBackBy } from "../routing/pastDangers";
import { speaksOfElse } from "../routing/speaksOfElse";
import { isSurelyDanger, worryOver } from "../routing/worry";
import { answerIfGrave, GO_ON, ownUp, stayWithWords, type Told, tellWhatItIs } from "../text/afterAlarm";
import { careForStake } from "../text/atStake";
import { getDrowsyFallback } from "../text/drowsy";
import { askOf } from "../text/ofDanger";
import { answerOfPhone } from "../text/phoneAnswers";
import { onlyStandsBy } from "../text/standBy";
import { warn } from "../text/warn";
import type { ChatSession } from "./chatSession";
import { findRequest, findWish } from "./heardRequests";
import { answerId } from "./listenBeside";
import { onlyAddsUp } from "./mereWorry";
import { addReply } from "./replies";
import { isAllForSound } from "./saidToSound";
import { toldLately } from "./toldLately";
import type { Turn } from "./turnTypes";

/** So long a complaint stands that he has told of. */
const COMPLAINT_MS = 30 * MINUTE_MS;
const REST_FIRST = "先找个安全的地方停车，睡一会儿再开。";
const TELLS_TO_STOP = /停.*熄火/;

/** Whoever is tired at the wheel is told to stop before anything else, and Velmo owns up to a false alarm, once. */
export function sayFirst(said: string, answer: string): string {
  if (isTiredDriver(said) && !TELLS_TO_STOP.test(answer)) return `${REST_FIRST}\n\n${answer}`;
  const owned = ownUp(said);
  // "Stop and sleep a while. Don't sleep yet": what she asks him there says enough.
  if (owned && worryOver(said).is === "worried") return owned;
  return owned + (owned && isApology(answer) ? GO_ON : answer);
}

interface Circumstances {
  isDrowsy?: boolean;
  hasHealth?: boolean;
  /** The conversation before the question: nothing is said twice, and what was told before counts. */
  history?: readonly ChatMessage[];
}

/** An explanation where the phone has one, else its tips on the matter, or nothing; these answer what she offers herself. */
function explain(question: string, hasHealth: boolean, last: string | undefined): string | null {
  const explanation = getExplainFallbackReply(question, hasHealth);
  const known = explanation !== EXPLAINS_NOTHING && explanation !== last ? explanation : null;
  return known && !isSuggested(question) ? known : (getSleepTips(question, last) ?? known);
}

/**
 * To who sounds a little like somebody in danger: it finds out, and suits whoever isn't. "怎么了？" puzzled two of three who only told
 * a tale, and "嗯？" before it two of five; these do one of six.
 */
const ASKS_WHAT_IS = [
  "多跟我说说，我听着。",
  "后来呢？我听着。",
  "再跟我讲讲，我想听。",
  "你接着说，我没走开。",
  "你多跟我说两句，我听着。",
  "嗯，再往下说说。",
];

/** "放个雨声吧，我闭眼了": a mere suspicion doesn't keep him awake. */
const SHUTS_EYES = /[闭閉合][^，,。不]{0,2}眼/;

/**
 * "Play the waves, I've settled everything": what he wants is done, and she says all the same what must be said. Who only wants to know
 * something isn't asked how he is.
 */
export function sayBesides(session: ChatSession, question: string, isForSound: boolean): void {
  const worry = worryOver(question);
  const isAtEase = SHUTS_EYES.test(question) || isAllForSound(question);
  const askWhatIs = () => (worry.needs === "help" && !isAtEase ? ASKS_WHAT_IS[0]! : null);
  // Beside a question whether something is to be kept, a warning would take its "yes".
  const besidesSound = () => (isForSound ? (warn(question) ?? askWhatIs()) : null);
  const text = worry.is === "worried" ? careForStake(worry, []) : besidesSound();
  if (text) addReply(session, { text });
}

/** Who asks hears all that she may say of it, and who tells of it a word. */
const adviseOrCare = (question: string, said: readonly string[]): string | null =>
  asksAny(question) ? adviseOnHealth(question, said.at(-1)) : careFor(question, said);

/** Who may be in danger and wants to be helped to sleep: he hears that he was understood, and one word more begins it. */
const ASKS_BEFORE_SLEEP = "我在。想跟着呼吸，说「带我做呼吸」；还有别的事，先跟我说说。";

/**
 * Under a card that stands already, or just stood, his question would stay unanswered; and in the fumes, or at the wheel, another thing
 * comes before the call that it speaks of. These words go to no AI.
 */
export function answerBesideCard(session: ChatSession, said: string, isFirst: boolean): void {
  const told = toldSince(currentChatMessages(), CARE_MS);
  const lines = [...howThingsStand(said).lines, said];
  // Who says outright that he wants to die hears all of it from the card.
  const isSaid = currentDanger()?.urgency === "urgent" && currentDanger()?.reason === "self_harm";
  const text = isFirst ? (isSaid ? null : tellWhatItIs(lines)) : stayWithWords(said, told);
  if (text) addReply(session, { text, memoryControl: true });
}

/** To who asks a plain question, where nothing may be at stake: what the phone can tell, or what she knows. */
function answerPlainly(question: string, wantsLesson: boolean, before: readonly string[], hers: readonly string[]) {
  const hasLesson = wantsLesson && getExplainFallbackReply(question) !== EXPLAINS_NOTHING;
  if (isCareful() || hasLesson || isSuggested(question)) return null;
  return answerOfPhone(question) ?? findKnown(restate([...before, question], hers.at(-1) ?? ""), hers);
}

/** In whatever mood, who says this wants to know. */
const WANTS_EXPLAINED = /(?:了解|知道|科普).*(?:原理|机制|知识|睡)|^(?:再.{0,3}(?:具体|详细)|说说第)/;

/** Of so many answers so many may do no more than send him to the phone. */
const LATELY = 4;
const ENOUGH = 2;
const SURELY_TALK = 0.9;

const CANNOT_SLEEP = "睡不着怎么办";

const OF_SLEEP = /睡|醒|眠|困|觉|躺|夜|熬/;

/** What Velmo says by itself, when no server does. */
export function resolveChatFallback(
  style: ChatStyle,
  question: string,
  profile: UserProfile,
  { isDrowsy = false, hasHealth = hasRecentSleep(), history = [] }: Circumstances = {},
): string {
  const last = lastSaid(history);
  const said = toldSince(history, CARE_MS);
  const stands = howThingsStand(question);
  const before = toldLately(history);
  const takenBack = takenBackBy(question);
  const isWorried = stands.is === "worried" && !onlyAddsUp(stands, question, before);
  const warning = takenBack ? null : warn(question, isWorried ? stands.needs : undefined);
  if (warning) return warning;
  const request = findRequest(question);
  // A sound that he wants after a card's question doesn't start, and he hears why. Nor does she let go of who goes on about it: "I'll lie
  // down, it'll be gone tomorrow, won't it?"
  const isStillAsked = stands.is === "asked" && (request !== null || stands.needs === "help");
  if (stands.is === "alarm" || isStillAsked) {
    const text = stayWithWords(question, said);
    // Who talks of his breakfast meanwhile isn't told to call at each word.
    const heard = saidLately(history).slice(-LATELY).filter(onlyStandsBy);
    const isOther = speaksOfElse(question) && likenessToTalk([question]) > SURELY_TALK;
    // Where no card stood, she isn't sure either: who gets no answer isn't told to call for it.
    const mayBeNone = !wasAlarmedLately() && !isSurelyDanger();
    if (!onlyStandsBy(text) || !(mayBeNone || (heard.length >= ENOUGH && isOther))) return text;
  }
  if (takenBack?.hasPassed) return GO_ON;
  const isTalk = isMereTalk([...before, question]);
  const grave = takenBack || isTalk ? null : answerIfGrave(question, toldSince(history, COMPLAINT_MS));
  if (grave) return grave;
  const held = takenBack?.isInsisted ? undefined : takenBack?.held.at(-1);
  // It was no complaint: his body wants no advice.
  if (held) return getAIReply(held, profile, saidLately(history), toldLately(history));
  const hers = saidLately(history);
  // What he had noted of his own medicine comes first, and the advice stands all the same.
  const told = tellWithoutNetwork(question);
  const wantsNone = told && isAnsweredByKept(question);
  // "想死 ppt没保存" is a groan, and he may mean it all the same.
  if (isMereGroan(question) && classifyCompanionSafety(question, null)?.reason === "self_harm") return askOf("die");
  const known = told || style === "consult" ? null : answerPlainly(question, style === "explain", before, hers);
  if (known) return known;
  const advice = wantsNone ? null : isWorried ? careForStake(stands, hers) : adviseOrCare(question, hers);
  const kept = [told, advice].filter((text) => text !== null);
  if (kept.length) return kept.join("\n\n");
  const trifle = answerTrifle(question, last);
  if (trifle) return trifle;
  // "Is there a better way?", of his goat's cough: only who has spoken of his sleep means that.
  const isOfSleep = [...before.slice(-2), question].some((text) => OF_SLEEP.test(plainText(text)));
  const wantsToSleep = isOfSleep && findWish(question, before)?.label === "sleep_help";
  if (stands.needs === "help") return wantsToSleep ? ASKS_BEFORE_SLEEP : pickFresh(ASKS_WHAT_IS, saidLately(history));
  const tips = wantsToSleep ? getSleepTips(CANNOT_SLEEP, last) : null;
  if (tips) return tips;
  if (isDrowsy) return getDrowsyFallback(last);
  if (style === "consult") return getConsultFallbackReply(question, hasHealth);
  const ofPhone = answerOfPhone(question);
  if (ofPhone) return ofPhone;
  const isAsked = WANTS_EXPLAINED.test(question);
  const wantsToKnow = style === "explain" && !tellsOfLoss(plainText(question)) && (isAsked || !isTalk);
  const explanation = wantsToKnow ? (explain(question, hasHealth, last) ?? (isAsked ? EXPLAINS_NOTHING : null)) : null;
  return explanation ?? getAIReply(question, profile, saidLately(history), before);
}

/** The same, worked out a little at a time. */
export async function answerAlone(...asked: Parameters<typeof resolveChatFallback>): Promise<string> {
  const [, question, , { history = [] } = {}] = asked;
  await restAfterEach(listenAhead([...toldLately(history), question], lastSaid(history)));
  return resolveChatFallback(...asked);
}

/** Whether an AI answers these words as well as the phone: they want neither advice nor care, nor what he had noted. */
export const wantsOnlyCompany = (question: string, history: readonly ChatMessage[]): boolean =>
  !isCareful() && isMereTalk([...toldLately(history), question]) && tellWithoutNetwork(question) === null;

/** The words before the user's last ones. */
export const lastSaid = (messages: readonly Pick<ChatMessage, "role" | "text">[]): string | undefined =>
  messages.findLast(({ role }) => role === "ai")?.text;

/** All that he has said within that time, also what was kept from the AI. */
const toldSince = (messages: readonly ChatMessage[], ms: number): Told[] =>
  messages.flatMap((message) => {
    const at = chatMessageTimestamp(message) ?? Date.now();
    return message.role === "user" && at >= Date.now() - ms ? [{ text: message.text, at }] : [];
  });

const MAY_BE_TALK = 0.3;
/**
 * Whether nobody opens a case about these words: something may be wrong, they may need an ambulance, are a mere tale ("he woke and took me for a saint"), or
 * name no complaint: "twenty-three days" is no length of one where none was told, and "I drink from my child's medicine cup" tells of none.
 */
export function wantsNoCase(words: string, history: readonly ChatMessage[]): boolean {
  if (keepsQuiet()) return true;
  if (asksForConsultation(words)) return false;
  const namesAny =
    readHealthMatter(words) !== null ||
    toldSince(history, COMPLAINT_MS).some(({ text }) => namesComplaint(text)) ||
    namesComplaint(words);
  const told = [...toldLately(history), words];
  if (!namesAny || isMereTalk(told)) return true;
  // "I still wake at 5:50, nine days after the army" asks for nothing, nor does a sore nose among the news of the day.
  return !asksSomething(words) && likenessToTalk(told) > MAY_BE_TALK;
}

/** All that she has said of late, the newest last. */
const saidLately = (messages: readonly ChatMessage[]): string[] =>
  messages.flatMap(({ role, text }) => (role === "ai" ? [text] : []));

/** The end of a turn that failed or took too long: an answer all the same, never spoken. */
export function answerLocally(session: ChatSession, turn: Turn, failure: unknown): string {
  if (failure instanceof TimeLimitError) session.screen.toast("Velmo回复超时了，请重试");
  const { question, history } = turn;
  // Who told what troubles him had asked for no case.
  const style = turn.style === "consult" && !asksForConsultation(question) ? "chat" : turn.style;
  const text = sayFirst(turn.text, resolveChatFallback(style, question, session.screen.profile(), { history }));
  addReply(session, { id: answerId(turn, "local"), text, chatStyle: turn.style }, false);
  return text;
}
