import { resolveAgentTool } from "@/features/talk/agent/runTool";
import { isConsultContinuation } from "@/features/talk/consult/continuation";
import { isConsultSessionExpired } from "@/features/talk/consult/session";
import {
  getConsultSessionRevision,
  getPausedConsultSessionSync,
  loadConsultSession,
} from "@/features/talk/consult/sessionStore";
import { loadCompanionChatStyleMode } from "../routing/styleModeStore";
import type { ChatSession } from "./chatSession";
import { runConsultButton } from "./consultButton";
import { handleControlWord } from "./controlWords";
import { answerInStyle } from "./styledReply";
import { answerWithTool } from "./toolRequests";
import type { ConsultStanding, Turn, TurnResult } from "./turnTypes";

const EXPLICIT = { requireExplicitIntent: true };

async function readConsultStanding(): Promise<ConsultStanding> {
  const stored = await loadConsultSession();
  const session = stored && !isConsultSessionExpired(stored) ? stored : null;
  return {
    session,
    active: session?.status === "active" ? session : null,
    paused: getPausedConsultSessionSync(),
    revision: getConsultSessionRevision(),
  };
}

/** Who answers: a control of the consultation, a tool, or Velmo's own words. */
export async function deliverReply(session: ChatSession, turn: Turn): Promise<TurnResult> {
  turn.mode = await loadCompanionChatStyleMode();
  const standing = await readConsultStanding();
  if (!turn.isReplyCurrent()) return null;
  const { consultAnswer, consultControl } = turn.options;
  if (consultControl) return runConsultButton(session, turn, consultControl, standing);
  if (consultAnswer) return answerInStyle(session, turn, { standing, continues: true });

  const handled = await handleControlWord(session, turn, standing);
  if (!handled.goesOn) return handled.result;
  const { control, standing: now } = handled;
  // "How was last night", a chip of the app's own, is a question to the app and no answer to the consultation.
  const lastSaid = turn.history.findLast(({ role, agentResult }) => role === "ai" && !agentResult);
  const isJustAsked = lastSaid?.consultPayload !== undefined;
  const isAnswer = () =>
    isConsultContinuation(now.active, turn.text, isJustAsked) && !resolveAgentTool(turn.text, EXPLICIT);
  const continues = now.active !== null && (control === "resume" || isAnswer());
  if (!control && !continues) {
    const result = await answerWithTool(session, turn);
    if (result !== undefined) return result;
  }
  return answerInStyle(session, turn, { standing: now, control, continues });
}
