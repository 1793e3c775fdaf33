import type { CompanionRouteDecision } from "@/features/mind/velmo/persona/chatStyleTypes";
import { isConsultReply } from "@/features/talk/consult/card";
import { isChatMessageAvailableForContext } from "../model/chatStore";
import { lastExchange, messagesToStyleRouteHistory } from "../routing/aiHistory";
import { asksForConsultation } from "../routing/intentClassifier";
import { resolveCompanionChatStyle } from "../routing/resolveStyle";
import { askIfInDanger } from "../routing/secondEar";
import type { ChatSession } from "./chatSession";
import { answerAsConsultation } from "./consultHandOff";
import { listenBeside } from "./listenBeside";
import { wantsNoCase } from "./localReply";
import { markAsControl } from "./replies";
import type { StyledTurn, Turn, TurnResult } from "./turnTypes";
import { answerInWords } from "./wordReply";

const TAPPED_ANSWER: CompanionRouteDecision = {
  style: "consult",
  intent: "assessment",
  risk: "personal_health",
  confidence: 1,
  continuation: true,
  reason: "",
  redFlag: false,
  isFallback: false,
  source: "rules",
};

/** The part of the conversation that a reply may build on. */
function historySource({ history }: Turn, { control, continues }: StyledTurn, styleSwitched: boolean) {
  const lastConsult = history.findLastIndex((message) => isConsultReply(message) || message.chatStyle === "consult");
  const afterConsultOnly = !continues && lastConsult >= 0;
  // Whoever wants to stop talking of a matter is not held to it.
  if (control === "pause") return { messages: [], afterConsultOnly };
  const messages = afterConsultOnly ? history.slice(lastConsult + 1) : history;
  const isCutOff = styleSwitched || (afterConsultOnly && !messages.some(({ role }) => role === "user"));
  return {
    messages: isCutOff ? lastExchange(history.filter(isChatMessageAvailableForContext)) : messages,
    afterConsultOnly,
  };
}

/** Finds the style of the reply and has it made. */
export async function answerInStyle(session: ChatSession, turn: Turn, styled: StyledTurn): Promise<TurnResult> {
  const { standing, control, continues } = styled;
  const { messages, afterConsultOnly } = historySource(turn, styled, session.styleSwitched);
  const isClosed = standing.session?.status === "closed";
  const previousStyle = afterConsultOnly && session.lastStyle === "consult" ? null : session.lastStyle;
  const decision = turn.options.consultAnswer
    ? TAPPED_ANSWER
    : await resolveCompanionChatStyle(
        {
          message: turn.question,
          mode: control === "pause" ? "chat" : turn.mode,
          history: messagesToStyleRouteHistory(messages, 3),
          previousStyle,
          closedConsultSession: isClosed,
          consultAnswer: continues || Boolean(control && control !== "pause"),
        },
        (request) => listenBeside(turn, request),
      );
  if (!turn.isReplyCurrent()) return null;
  if (decision.redFlag && decision.source !== "rules") {
    markAsControl(turn);
    askIfInDanger(decision.source, turn.text);
    return "";
  }
  // By the same rules the ear has heard these words, and knows what was answered to its question.
  const isDenied = decision.redFlag;
  const isNewCase = decision.style === "consult" && !turn.options.consultAnswer && !continues && !control;
  turn.style = isDenied || (isNewCase && wantsNoCase(turn.question, turn.history)) ? "chat" : decision.style;
  if (turn.style === "consult") {
    const isUnasked = isNewCase && !asksForConsultation(turn.question);
    const answer = await answerAsConsultation(session, turn, styled, decision, isUnasked);
    if (answer !== undefined) return answer;
    turn.style = "chat";
  }
  return answerInWords(session, turn, { decision: { ...decision, redFlag: false }, messages, isClosed, control });
}
