import { rest } from "@/core/async";
import { isCareful } from "@/core/quiet";
import { callAI } from "@/features/mind/ai/callAI";
import { extractMemoriesFromTurn } from "@/features/mind/memory/automaticMemory";
import { recallForReply } from "@/features/mind/memory/replyMemories";
import type { CompanionRouteDecision } from "@/features/mind/velmo/persona/chatStyleTypes";
import { assembleCompanionSystemPrompt, styleTemperature } from "@/features/mind/velmo/persona/companionPrompt";
import { mayAskOfNight } from "@/features/talk/agent/nights/nightQuestion";
import type { ConsultControl } from "@/features/talk/consult/controls";
import { readCompanionFacts } from "../context/companionFacts";
import { buildVelmoHealthContext, hasRecentSleep } from "../context/healthContext";
import type { ChatMessage } from "../model/chatTypes";
import { messagesToAiHistory, prepareStyledChatHistory } from "../routing/aiHistory";
import { wasAlarmedLately, wasTakenBackLately } from "../routing/howThingsStand";
import { EXPLAIN_RETRY_NUDGE, violatesExplainReply } from "../routing/replyChecks";
import { getPendingNotes } from "../text/companionContent";
import { buildDrowsyReply, type DrowsyReply } from "../text/drowsy";
import type { ChatSession } from "./chatSession";
import { tellWhyLocal } from "./failureNotices";
import { answerId } from "./listenBeside";
import { answerAlone, sayFirst, wantsOnlyCompany } from "./localReply";
import { addReply, logTurn, rememberStyle, speakReply } from "./replies";
import type { Turn, TurnResult } from "./turnTypes";

interface WordTurn {
  decision: CompanionRouteDecision;
  messages: readonly ChatMessage[];
  isClosed: boolean;
  control?: ConsultControl | null;
}

const MAX_TOKENS = 2000;
const SENDS_TO_SLEEP = /晚安|好梦|睡吧|明天见|拜拜|早抖/;
const FICTION = /虚构|小说|剧本|角色|台词|举例|假设/;

/** What Velmo remembers goes with every reply; the nights when the user asks about them; all else for an assessment. */
async function personalContext({ screen }: ChatSession, turn: Turn, { intent }: CompanionRouteDecision) {
  const memories = recallForReply(turn.text);
  const isPersonal = intent === "assessment";
  const health = isPersonal || mayAskOfNight(turn.text) ? buildVelmoHealthContext().catch(() => "") : undefined;
  if (!isPersonal) return { healthCtx: await health, memories, pendingNotes: [], isPersonal };
  const [userContextBlock, healthCtx] = await Promise.all([
    readCompanionFacts(screen.profile(), screen.persona()),
    health,
  ]);
  return { userContextBlock, healthCtx, memories, pendingNotes: getPendingNotes(), isPersonal };
}

/** Company or an explanation, written by the model; by the phone itself where there is none. */
export async function answerInWords(session: ChatSession, turn: Turn, worded: WordTurn): Promise<TurnResult> {
  const { decision, messages, isClosed, control } = worded;
  const { style, question, isDrowsy } = turn;
  const { continuation, reason, redFlag, source, intent } = decision;
  const { screen } = session;
  const { isPersonal, ...known } = await personalContext(session, turn, decision);
  if (!turn.isReplyCurrent()) return null;
  const persona = screen.persona();
  const systemPrompt = assembleCompanionSystemPrompt({
    style,
    styleMeta: { reason, redFlag, continuation, source: turn.mode === "auto" ? "auto" : "manual" },
    snapshot: turn.snapshot,
    scene: "companion_chat",
    persona: style === "chat" || isPersonal ? persona : null,
    ...known,
    userMessage: question,
    isAfterAlarm: wasAlarmedLately(),
    isAlarmTakenBack: wasTakenBackLately(),
  });
  const history = prepareStyledChatHistory(messagesToAiHistory(messages), style, isClosed ? style : session.lastStyle);
  const isChat = style === "chat";
  const hasHealth = Boolean(known.healthCtx) || hasRecentSleep();
  const inHerWords = () =>
    answerAlone(style, question, screen.profile(), {
      isDrowsy: isDrowsy && isChat,
      hasHealth,
      history: turn.history,
    });
  await rest();
  // What only the phone knows goes along, for a server whose model fails. For company it needs no words of the phone.
  const fallback = wantsOnlyCompany(question, turn.history) ? "" : await inHerWords();
  if (!turn.isReplyCurrent()) return null;
  const ask = (message: string, temperature: number) =>
    callAI(message, { temperature, maxTokens: MAX_TOKENS, fallback }, systemPrompt, history);

  let reply = await ask(question, styleTemperature(style));
  if (!turn.isReplyCurrent()) return null;
  const mustExplain = style === "explain" && !continuation;
  if (mustExplain && !reply.isFallback && violatesExplainReply(reply.text)) {
    const second = await ask(`${question}\n\n${EXPLAIN_RETRY_NUDGE}`, 0.5);
    if (!turn.isReplyCurrent()) return null;
    if (!second.isFallback && !violatesExplainReply(second.text)) reply = second;
  }
  const { isFallback } = reply;
  // Whatever a model says, nobody who may be in danger is wished a good night.
  const isUnfit = isCareful() && SENDS_TO_SLEEP.test(reply.text);
  const isAnswered = !isFallback && !isUnfit && !(mustExplain && violatesExplainReply(reply.text));
  const said = isAnswered ? reply.text : fallback || (await inHerWords());
  if (!turn.isReplyCurrent()) return null;
  rememberStyle(session, turn);
  logTurn(turn, style, { routeSource: source, usedFallback: isFallback });
  tellWhyLocal(session, turn, reply);

  const drowsy: DrowsyReply = isDrowsy && isChat ? buildDrowsyReply(said) : { text: said };
  const text = sayFirst(turn.text, drowsy.text.trim());
  const id = addReply(session, {
    id: answerId(turn, "words"),
    text,
    stageDirection: drowsy.stageDirection,
    chatStyle: style,
  });
  if (!isFallback && !control && intent !== "education" && !FICTION.test(turn.text)) {
    void extractMemoriesFromTurn(turn.text, turn.messageId, turn.scope);
  }
  speakReply(session, turn, text, id);
  return text;
}
