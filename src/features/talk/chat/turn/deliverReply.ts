import { isConsultSessionExpired } from "@/features/talk/consult/session";
import {
  getConsultSessionRevision,
  getPausedConsultSessionSync,
  loadConsultSession,
} from "@/features/talk/consult/sessionStore";
import { isTiredDriver } from "@/features/talk/safety/classifySafety";
import { loadCompanionChatStyleMode } from "../routing/styleModeStore";
import type { ChatSession } from "./chatSession";
import { runConsultButton } from "./consultButton";
import { handleControlWord } from "./controlWords";
import { isForTheCase, isJustAsked } from "./forTheCase";
import { listenBeside } from "./listenBeside";
import { answerDenial } from "./replies";
import { answerInStyle } from "./styledReply";
import { answerSoundWord, answerWithTool } from "./toolRequests";
import type { ConsultStanding, Turn, TurnResult } from "./turnTypes";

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
  const { consultAnswer, consultControl, isDenial } = turn.options;
  if (isDenial) return answerDenial(session, turn);
  if (consultControl) return runConsultButton(session, turn, consultControl, standing);
  if (consultAnswer) return answerInStyle(session, turn, { standing, continues: true });
  const ofSound = await answerSoundWord(session, turn);
  if (ofSound !== undefined) return ofSound;

  const handled = await handleControlWord(session, turn, standing);
  if (!handled.goesOn) {
    void listenBeside(turn);
    return handled.result;
  }
  const { control, standing: now } = handled;
  const wasJustAsked = isJustAsked(turn.history);
  const continues =
    now.active !== null && (control === "resume" || isForTheCase(now.active, turn.request, wasJustAsked));
  // "Stop asking, play some rain" asks for the rain. Nobody who is tired at the wheel gets sounds to fall asleep by.
  if ((!control || control === "pause") && !continues && !isTiredDriver(turn.text)) {
    const result = await answerWithTool(session, turn, now.active !== null);
    if (result !== undefined) return result;
  }
  return answerInStyle(session, turn, { standing: now, control, continues, wasJustAsked });
}
