import { TimeLimitError } from "@/core/async";
import { getAIReply } from "@/features/mind/velmo/content/offlineReplies";
import type { ChatStyle } from "@/features/mind/velmo/persona/chatStyleTypes";
import { getConsultFallbackReply, getExplainFallbackReply } from "@/features/mind/velmo/persona/offlineConsult";
import type { UserProfile } from "@/features/user/profile/types";
import { getDrowsyFallback } from "../text/drowsy";
import type { ChatSession } from "./chatSession";
import { addReply } from "./replies";
import type { Turn } from "./turnTypes";

/** What Velmo says by itself, when no server does. */
export function resolveChatFallback(
  style: ChatStyle,
  question: string,
  profile: UserProfile,
  isDrowsy = false,
  hasHealth = false,
): string {
  if (isDrowsy) return getDrowsyFallback();
  if (style === "consult") return getConsultFallbackReply(question, hasHealth);
  return style === "explain" ? getExplainFallbackReply(question, hasHealth) : getAIReply(question, profile);
}

/** The end of a turn that failed or took too long: an answer all the same, never spoken. */
export function answerLocally(session: ChatSession, turn: Turn, failure: unknown): string {
  if (failure instanceof TimeLimitError) session.screen.toast("Velmo回复超时了，请重试");
  const text = resolveChatFallback(turn.style, turn.question, session.screen.profile());
  addReply(session, { text, chatStyle: turn.style }, false);
  return text;
}
