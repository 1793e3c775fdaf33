import { TimeLimitError } from "@/core/async";
import { getAIReply } from "@/features/mind/velmo/content/offlineReplies";
import type { ChatStyle } from "@/features/mind/velmo/persona/chatStyleTypes";
import { getConsultFallbackReply, getExplainFallbackReply } from "@/features/mind/velmo/persona/offlineConsult";
import { isTiredDriver } from "@/features/talk/safety/classifySafety";
import type { UserProfile } from "@/features/user/profile/types";
import { hasRecentSleep } from "../context/healthContext";
import { wasAlarmedLately } from "../routing/dangerEar";
import { stayWithWords } from "../text/afterAlarm";
import { getDrowsyFallback } from "../text/drowsy";
import type { ChatSession } from "./chatSession";
import { answerId } from "./listenBeside";
import { addReply } from "./replies";
import type { Turn } from "./turnTypes";

const REST_FIRST = "先找个安全的地方停车，睡一会儿再开。";

/** Whoever is tired at the wheel is told to stop before anything else. */
export const restFirst = (said: string, answer: string): string =>
  isTiredDriver(said) ? `${REST_FIRST}\n\n${answer}` : answer;

/** What Velmo says by itself, when no server does. */
export function resolveChatFallback(
  style: ChatStyle,
  question: string,
  profile: UserProfile,
  isDrowsy = false,
  hasHealth = hasRecentSleep(),
): string {
  if (wasAlarmedLately()) return stayWithWords();
  if (isDrowsy) return getDrowsyFallback();
  if (style === "consult") return getConsultFallbackReply(question, hasHealth);
  return style === "explain" ? getExplainFallbackReply(question, hasHealth) : getAIReply(question, profile);
}

/** The end of a turn that failed or took too long: an answer all the same, never spoken. */
export function answerLocally(session: ChatSession, turn: Turn, failure: unknown): string {
  if (failure instanceof TimeLimitError) session.screen.toast("Velmo回复超时了，请重试");
  const text = restFirst(turn.text, resolveChatFallback(turn.style, turn.question, session.screen.profile()));
  addReply(session, { id: answerId(turn, "local"), text, chatStyle: turn.style }, false);
  return text;
}
