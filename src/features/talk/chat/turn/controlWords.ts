import { findClauses, plainText } from "@/core/plainText";
import { type ConsultControl, classifyConsultControl } from "@/features/talk/consult/controls";
import { getConsultSessionRevision, resumeConsultSession } from "@/features/talk/consult/sessionStore";
import type { ChatSession } from "./chatSession";
import { askAgain, logTurn, markAsControl, replyToControl, speakReply } from "./replies";
import type { ConsultStanding, Turn, TurnResult } from "./turnTypes";

type Handled =
  { goesOn: false; result: TurnResult } | { goesOn: true; control: ConsultControl | null; standing: ConsultStanding };

const ENDING = "[。！!\\s]*$";
const PAUSE_ONLY = new RegExp(`^先?(?:暂停|停)(?:一?下|一停)?(?:这[次场])?(?:咨询|问诊)?吧?${ENDING}`);
const RESUME_ONLY = new RegExp(`^继续${ENDING}`);
/** Wants to go on, and says nothing more yet. */
const MERE_RESUME = /^(?:好的?[，,。 ]*|我们|那|还是|请|现在\s*)*(?:继续|接着|回到)[^，,。！!？?]{0,10}[。！!\s]*$/;

async function resumed(turn: Turn, standing: ConsultStanding): Promise<ConsultStanding> {
  if (standing.active || !standing.paused) return standing;
  const active = await resumeConsultSession(standing.paused.sessionId, turn.isReplyCurrent);
  return { session: active ?? standing.session, active, paused: null, revision: getConsultSessionRevision() };
}

/** "Let's stop here", "go on", "sum it up": typed commands to the consultation. */
export async function handleControlWord(session: ChatSession, turn: Turn, standing: ConsultStanding): Promise<Handled> {
  const { other } = turn.wants;
  const control = other?.to === "case" ? other.control : null;
  const words = other?.words ?? turn.text;
  const text = plainText(words);
  const hasNothingToPause = control === "pause" && !standing.active && !PAUSE_ONLY.test(text);
  if (!control || hasNothingToPause) return { goesOn: true, control: null, standing };
  markAsControl(turn);
  const end = (reply: string): Handled => ({ goesOn: false, result: replyToControl(session, turn, reply) });
  const stale: Handled = { goesOn: false, result: null };

  if (control === "pause") {
    const paused = await session.pauseConsult();
    if (!turn.isReplyCurrent()) return stale;
    if (PAUSE_ONLY.test(text)) {
      return end(
        paused ? "好，我们先停一下。你想接着聊这件事时，可以点「继续咨询」。" : "好，我们先停一下。等你想聊了，我在。",
      );
    }
    // "Let's stop here, I got promoted": what follows is answered, and takes no leave.
    const [first, next] = findClauses(words);
    if (next && classifyConsultControl(first?.words ?? "")) turn.question = words.slice(next.at);
    const away = { session: null, active: null, paused, revision: getConsultSessionRevision() };
    return { goesOn: true, control, standing: away };
  }

  const now = await resumed(turn, standing);
  if (!turn.isReplyCurrent()) return stale;
  if (control === "resume" && !now.active) {
    if (RESUME_ONLY.test(text)) return { goesOn: true, control: null, standing: now };
    return end("目前没有可以继续的咨询。你可以告诉我想聊的问题。");
  }
  if (control === "resume" && now.active?.pendingQuestion && MERE_RESUME.test(text)) {
    logTurn(turn, "control");
    const result = askAgain(session, turn, now.active, "好，我们接着说。", "control");
    speakReply(session, turn, result, `${turn.messageId}:control`);
    return { goesOn: false, result };
  }
  if (!now.active) return end("目前没有进行中的咨询。你可以在咨询历史回看之前的小结。");
  return { goesOn: true, control, standing: now };
}
