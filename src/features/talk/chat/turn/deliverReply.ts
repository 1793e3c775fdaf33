import { rest } from "@/core/async";
import { keepsQuiet } from "@/core/quiet";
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
import { endHush, heedSilence, isSaidToHer, staysHushed } from "./hush";
import { listenBeside } from "./listenBeside";
import { answerDenial, answerHush } from "./replies";
import { isSoundThere } from "./saidToSound";
import { answerInStyle } from "./styledReply";
import { answerForSound, answerWish, askIfWanted } from "./toolRequests";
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

/**
 * Who answers what `readMessage` has read, in this order: a "no" to the danger card and the consultation's buttons have their
 * own answers; Velmo is still for who wants that; the sound does what is said to it; a control word or an answer goes to the
 * consultation; a wish is done; who may have wanted something is asked; and all else Velmo answers in words.
 */
export async function deliverReply(session: ChatSession, turn: Turn): Promise<TurnResult> {
  if (!staysHushed()) endHush();
  turn.mode = await loadCompanionChatStyleMode();
  const standing = await readConsultStanding();
  await rest();
  if (!turn.isReplyCurrent()) return null;
  const { consultAnswer, consultControl, isDenial } = turn.options;
  if (isDenial) return answerDenial(session, turn);
  if (consultControl) return runConsultButton(session, turn, consultControl, standing);
  if (consultAnswer) return answerInStyle(session, turn, { standing, continues: true });

  const { wants } = turn;
  const wasJustAsked = isJustAsked(turn.history);
  const isForCase = isForTheCase(standing.active, wants, wasJustAsked);
  if (!isForCase) {
    heedSilence(turn);
    if (!wants.sound && !wants.other && isSaidToHer(turn.text)) return answerHush(session, turn);
  }
  // Nobody who is tired at the wheel gets sounds to fall asleep by.
  if (wants.sound && !isForCase && (isSoundThere() || !isTiredDriver(turn.text))) {
    const result = await answerForSound(session, turn, wants.sound);
    if (result === null || !(wants.other || wants.told)) return result;
    turn.question = wants.told ?? turn.question;
  }

  const handled = await handleControlWord(session, turn, standing);
  if (!handled.goesOn) {
    void listenBeside(turn);
    return handled.result;
  }
  const { control, standing: now } = handled;
  const continues = now.active !== null && (control === "resume" || (isForCase && !control));
  if (!control && !continues && wants.other && !isTiredDriver(turn.text)) {
    // With a case open, what was only guessed at may as well be told to it.
    const isSure = wants.other.isPlain || now.active === null;
    const result = isSure ? await answerWish(session, turn, wants.other) : undefined;
    if (result !== undefined) return result;
  }
  const isTalk = !control && !wants.sound && !wants.other && now.active === null && !turn.isDrowsy;
  const asked = isTalk && !keepsQuiet() && !isTiredDriver(turn.text) ? askIfWanted(session, turn) : undefined;
  return asked ?? answerInStyle(session, turn, { standing: now, control, continues, wasJustAsked });
}
