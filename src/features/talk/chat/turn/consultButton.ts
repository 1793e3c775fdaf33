import {
  getConsultSessionRevision,
  pauseConsultSession,
  resumeConsultSession,
} from "@/features/talk/consult/sessionStore";
import { runConsultChatTurn } from "@/features/talk/consult/turn/runConsultTurn";
import type { ChatSession } from "./chatSession";
import { addReply, askAgain, logTurn, publishConsultReply, speakReply } from "./replies";
import type { ConsultButton, ConsultStanding, Turn, TurnResult } from "./turnTypes";

const RESUMED = "可以继续这场咨询了。";
const CHANGED = "咨询状态已更新，请选最新的咨询再试。";

/** The buttons "pause", "go on" and "end" work on the case that they stand beside, or on none. */
export async function runConsultButton(
  session: ChatSession,
  turn: Turn,
  { type, sessionId }: ConsultButton,
  standing: ConsultStanding,
): Promise<TurnResult> {
  const { revision } = standing;
  const target = [standing.active, standing.paused].find((known) => known?.sessionId === sessionId);
  const canChange = () => turn.isReplyCurrent() && getConsultSessionRevision() === revision;
  const say = (text: string) => {
    addReply(session, { id: `${turn.messageId}:action:0`, text, chatStyle: "chat" });
    return text;
  };

  async function press(): Promise<string> {
    if (!target || !canChange()) return say(CHANGED);
    if (type === "pause") {
      if (target.status !== "active") return say("这场咨询已经暂停了。");
      const paused = await pauseConsultSession({ sessionId, isCurrent: canChange });
      return say(paused ? "已暂停这场咨询。你想接着聊时，可以点「继续咨询」。" : CHANGED);
    }
    if (type === "resume") {
      const resumed = target.status === "active" ? target : await resumeConsultSession(sessionId, canChange);
      if (!resumed?.pendingQuestion) return say(resumed ? RESUMED : CHANGED);
      return askAgain(session, turn, resumed, RESUMED, "action:0");
    }
    const result = await runConsultChatTurn({
      userMessage: turn.text,
      control: type,
      semanticCase: { relation: "continue", revision, sessionId },
      isCurrent: turn.isReplyCurrent,
    });
    if (turn.isReplyCurrent()) publishConsultReply(session, turn, result, "action:0");
    return result.replyText;
  }

  let reply: string;
  try {
    reply = await press();
  } catch {
    if (!turn.isReplyCurrent()) return null;
    reply = say("这次没有完成咨询操作，请查看当前状态后重试。");
  }
  if (!turn.isReplyCurrent()) return null;
  logTurn(turn, "control", { routeSource: "rules" });
  speakReply(session, turn, reply);
  return reply;
}
