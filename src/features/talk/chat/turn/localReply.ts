import { TimeLimitError } from "@/core/async";
import { plainText } from "@/core/plainText";
import { adviseOnHealth } from "@/features/mind/velmo/content/healthAdvice";
import { STILL_UNKNOWN } from "@/features/mind/velmo/content/knowledgeReplies";
import { getAIReply, getSleepTips, isSuggested } from "@/features/mind/velmo/content/offlineReplies";
import { tellsOfLoss } from "@/features/mind/velmo/content/whatIsMeant";
import type { ChatStyle } from "@/features/mind/velmo/persona/chatStyleTypes";
import {
  EXPLAINS_NOTHING,
  getConsultFallbackReply,
  getExplainFallbackReply,
} from "@/features/mind/velmo/persona/offlineConsult";
import { isAnsweredByKept, tellWithoutNetwork } from "@/features/talk/agent/memory/memoryRecall";
import { isTiredDriver } from "@/features/talk/safety/classifySafety";
import type { UserProfile } from "@/features/user/profile/types";
import { hasRecentSleep } from "../context/healthContext";
import type { ChatMessage } from "../model/chatTypes";
import { staysWith, stayWithWords, warnOfChest } from "../text/afterAlarm";
import { getDrowsyFallback } from "../text/drowsy";
import { answerOfPhone } from "../text/phoneAnswers";
import type { ChatSession } from "./chatSession";
import { answerId } from "./listenBeside";
import { addReply } from "./replies";
import type { Turn } from "./turnTypes";

const REST_FIRST = "先找个安全的地方停车，睡一会儿再开。";

/** Whoever is tired at the wheel is told to stop before anything else. */
export const restFirst = (said: string, answer: string): string =>
  isTiredDriver(said) ? `${REST_FIRST}\n\n${answer}` : answer;

interface Circumstances {
  isDrowsy?: boolean;
  hasHealth?: boolean;
  /** What Velmo said before: she doesn't say it twice running. */
  last?: string;
  /** All that she has said of late. */
  said?: readonly string[];
}

/** An explanation where the phone has one, else its tips on the matter; these answer what she offers herself. */
function explain(question: string, hasHealth: boolean, last: string | undefined): string {
  const explanation = getExplainFallbackReply(question, hasHealth);
  const isKnown = explanation !== EXPLAINS_NOTHING && explanation !== last;
  if (isKnown && !isSuggested(question)) return explanation;
  return getSleepTips(question, last) ?? (explanation === last ? STILL_UNKNOWN : explanation);
}

/** What Velmo says by itself, when no server does. */
export function resolveChatFallback(
  style: ChatStyle,
  question: string,
  profile: UserProfile,
  { isDrowsy = false, hasHealth = hasRecentSleep(), last, said }: Circumstances = {},
): string {
  if (staysWith(question)) return stayWithWords();
  const warning = warnOfChest(question);
  if (warning && warning !== last) return warning;
  // What he had noted of his own medicine comes first, and the advice stands all the same.
  const told = tellWithoutNetwork(question);
  const advice = told && isAnsweredByKept(question) ? null : adviseOnHealth(question, last);
  const kept = [told, advice].filter((text) => text !== null);
  if (kept.length) return kept.join("\n\n");
  if (isDrowsy) return getDrowsyFallback(last);
  if (style === "consult") return getConsultFallbackReply(question, hasHealth);
  const known = answerOfPhone(question);
  if (known) return known;
  const wantsToKnow = style === "explain" && !tellsOfLoss(plainText(question));
  return wantsToKnow ? explain(question, hasHealth, last) : getAIReply(question, profile, last, said);
}

/** The words before the user's last ones. */
export const lastSaid = (messages: readonly Pick<ChatMessage, "role" | "text">[]): string | undefined =>
  messages.findLast(({ role }) => role === "ai")?.text;

const EVENING = 60;
/** What she has said this evening, the newest last. */
export const saidLately = (messages: readonly Pick<ChatMessage, "role" | "text">[]): string[] =>
  messages.slice(-EVENING).flatMap(({ role, text }) => (role === "ai" ? [text] : []));

/** The end of a turn that failed or took too long: an answer all the same, never spoken. */
export function answerLocally(session: ChatSession, turn: Turn, failure: unknown): string {
  if (failure instanceof TimeLimitError) session.screen.toast("Velmo回复超时了，请重试");
  const known = { last: lastSaid(turn.history), said: saidLately(turn.history) };
  const text = restFirst(turn.text, resolveChatFallback(turn.style, turn.question, session.screen.profile(), known));
  addReply(session, { id: answerId(turn, "local"), text, chatStyle: turn.style }, false);
  return text;
}
