import { wait } from "@/core/async";
import { plainText } from "@/core/plainText";
import { pickOther } from "@/core/random";
import { DAY_MS } from "@/core/time";
import { wantsWayOut } from "@/features/mind/velmo/content/whatIsMeant";
import { wantsKindWord } from "@/features/mind/velmo/said/company";
import { createAgentContext } from "@/features/talk/agent/agentContext";
import type { AgentToolMatch } from "@/features/talk/agent/registry";
import { runAgentTool } from "@/features/talk/agent/runTool";
import { showHeard } from "@/features/talk/agent/sound/soundCards";
import { startOffered } from "@/features/talk/agent/sound/soundStart";
import type { CreativeTool } from "@/features/talk/creativeTools/toolTypes";
import { loadToolView } from "@/features/talk/creativeTools/toolViews";
import { chatMessageTimestamp } from "../model/chatMessage";
import { appendChatMessages, isChatMessageAvailableForContext } from "../model/chatStore";
import { newToolCard } from "../model/toolCards";
import { getPendingNotes } from "../text/companionContent";
import { isAskedForWords } from "./askedForWords";
import type { ChatSession } from "./chatSession";
import { rememberAnswer } from "./goingOn";
import { halfHeard } from "./halfHeard";
import { answerId, listenBeside } from "./listenBeside";
import { lastSaid } from "./localReply";
import { runMemoryCommand } from "./memoryCommands";
import { addReply, logTurn, markAsControl, speakReply } from "./replies";
import { isSoundThere } from "./saidToSound";
import { toldLately } from "./toldLately";
import type { Turn, TurnResult } from "./turnTypes";
import type { Wish } from "./wantsTypes";

/** What was shown or done has its own name in the turn's answers: one message may bring two. */
async function runTool(session: ChatSession, turn: Turn, match: AgentToolMatch, isSilent: boolean, name = "tool") {
  const { screen } = session;
  const context = createAgentContext(screen.circadian().phase, turn.snapshot, {
    sleepPersona: screen.persona(),
    pendingNotes: getPendingNotes(),
  });
  const result = await runAgentTool(match, context, turn.isReplyCurrent);
  if (!result || !turn.isReplyCurrent()) return null;
  await wait(400);
  if (!turn.isReplyCurrent()) return null;
  const summary = await startOffered(result);
  if (!turn.isReplyCurrent()) return null;
  const { payload: agentResult, followUpChips: agentFollowUpChips } = showHeard(result);
  const id = addReply(session, { id: answerId(turn, name), text: summary, agentResult, agentFollowUpChips });
  result.open?.();
  const answer = { toolId: match.tool.id, asked: turn.request, payload: agentResult, said: summary };
  rememberAnswer(session, answer, turn.request !== turn.text);
  logTurn(turn, "tool");
  if (!isSilent) speakReply(session, turn, summary, id);
  return summary;
}

const saidBefore = ({ history }: Turn, since = 0): string[] =>
  history
    .filter((message) => message.role === "user" && isChatMessageAvailableForContext(message))
    .filter((message) => (chatMessageTimestamp(message) ?? 0) >= since)
    .map(({ text }) => text)
    .reverse();

/** This evening. */
const saidLately = (turn: Turn): string[] => saidBefore(turn, Date.now() - DAY_MS / 2);

async function openCreativeTool(session: ChatSession, turn: Turn, tool: CreativeTool): Promise<TurnResult> {
  const told = saidLately(turn);
  const { page, guides } = tool;
  await Promise.all([wait(page ? 400 : 600), loadToolView(tool)]);
  if (!turn.isReplyCurrent()) return null;
  const refusal = tool.refusal?.();
  const [guide, asked] = refusal
    ? []
    : await Promise.all([tool.guideFor?.(turn.request, told), tool.readRequest?.(turn.request, told)]);
  if (!turn.isReplyCurrent()) return null;
  const text = refusal ?? guide ?? (page ? page.asked : pickOther(guides, lastSaid(turn.history)));
  const id = addReply(session, { id: answerId(turn, "tool"), text }, !page);
  if (!refusal && page) page.open(turn.request);
  else if (!refusal) {
    const card = newToolCard(tool.id, asked);
    void appendChatMessages({ ...card, id: answerId(turn, "card") });
  }
  rememberAnswer(session, { toolId: tool.id, asked: turn.request, said: text });
  speakReply(session, turn, text, id);
  return text;
}

/** Does what was said to the sound. The sound that plays answers by itself, and nothing is read aloud. */
export async function answerForSound(session: ChatSession, turn: Turn, match: AgentToolMatch): Promise<TurnResult> {
  const isThere = isSoundThere();
  if (!isThere) void listenBeside(turn);
  match.args.told = saidLately(turn);
  return runTool(session, turn, match, isThere, "sound");
}

const NO_ALARM = "到点叫人这事我做不来。用手机的闹钟吧，设好了再躺下。";
/** "Note that down", or a yes, then keeps what he wanted to be reminded of. */
const NO_REMINDER = "到点提醒这事我做不来，手机的闹钟或日历可以。要我替你记着，说「记下来」。";

function refuseToWake(session: ChatSession, turn: Turn): string {
  const text = /提醒/.test(turn.request) ? NO_REMINDER : NO_ALARM;
  const id = addReply(session, { id: answerId(turn, "tool"), text });
  logTurn(turn, "tool");
  speakReply(session, turn, text, id);
  return text;
}

/** Asks who may have wanted something; undefined where nothing was half heard. A yes does it. */
export function askIfWanted(session: ChatSession, turn: Turn): TurnResult | undefined {
  const { request: said } = turn;
  const wantsWords = isAskedForWords(said) || wantsKindWord(said) || wantsWayOut(plainText(said)) !== null;
  const half = wantsWords ? null : halfHeard(said, toldLately(turn.history));
  if (!half) return undefined;
  const { question: text, request } = half;
  void listenBeside(turn);
  const id = addReply(session, { id: answerId(turn, "asks"), text, offer: { yes: request } });
  logTurn(turn, "tool");
  speakReply(session, turn, text, id);
  return text;
}

/** Does what the app itself can do; undefined for what Velmo is to say in words, maybe below what a tool has shown. */
export async function answerWish(session: ChatSession, turn: Turn, wish: Wish): Promise<TurnResult | undefined> {
  if (wish.to === "case") return undefined;
  if (wish.to === "memory") {
    markAsControl(turn);
    return runMemoryCommand(session, turn, wish.command);
  }
  void listenBeside(turn);
  if (wish.to === "wake") return refuseToWake(session, turn);
  if (wish.to === "card") return openCreativeTool(session, turn, wish.tool);
  const { match, question, isPlain } = wish;
  if (!isPlain || match.args.heardAs) match.args.told = saidBefore(turn);
  const summary = await runTool(session, turn, match, question !== undefined);
  if (summary === null || question === undefined) return summary;
  turn.question = question;
  return undefined;
}
