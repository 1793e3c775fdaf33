import { wait } from "@/core/async";
import { pickOther } from "@/core/random";
import { toSimplified } from "@/core/simplified";
import { DAY_MS } from "@/core/time";
import { createAgentContext } from "@/features/talk/agent/agentContext";
import { asksForKept } from "@/features/talk/agent/memory/memoryRecall";
import { tellsWhen } from "@/features/talk/agent/nights/askedNights";
import { type AgentToolMatch, resolveAgentTool, toolForHeard } from "@/features/talk/agent/registry";
import type { HeardRequest } from "@/features/talk/agent/requests/learnt/requestLabels";
import { withoutTakenBack } from "@/features/talk/agent/requests/requestClauses";
import { runAgentTool } from "@/features/talk/agent/runTool";
import { startOffered } from "@/features/talk/agent/sound/soundStart";
import { readSoundWord, SOUND_REQUESTS } from "@/features/talk/agent/sound/soundWords";
import { creativeTools, detectToolTrigger, getCreativeTool } from "@/features/talk/creativeTools/creativeTools";
import type { CreativeTool } from "@/features/talk/creativeTools/toolTypes";
import { loadToolView } from "@/features/talk/creativeTools/toolViews";
import { chatMessageTimestamp } from "../model/chatMessage";
import { appendChatMessages, isChatMessageAvailableForContext } from "../model/chatStore";
import { newToolCard } from "../model/toolCards";
import { getPendingNotes } from "../text/companionContent";
import type { ChatSession } from "./chatSession";
import { rememberAnswer } from "./goingOn";
import { hearsForSound, hearsRequest } from "./heardRequests";
import { answerId, listenBeside } from "./listenBeside";
import { lastSaid } from "./localReply";
import { asksToKeepDream, isMemoryCommand, readHeardCommand, runMemoryCommand } from "./memoryCommands";
import { addReply, logTurn, markAsControl, speakReply } from "./replies";
import { endSoundFirst } from "./soundFirst";
import { requestToSound } from "./soundWords";
import { splitRequest } from "./splitRequest";
import type { Turn, TurnResult } from "./turnTypes";

const PLAINLY = { requireExplicitIntent: true };

async function runTool(session: ChatSession, turn: Turn, match: AgentToolMatch, isSilent: boolean) {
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
  const { payload: agentResult, followUpChips: agentFollowUpChips } = result;
  const id = addReply(session, { id: answerId(turn, "tool"), text: summary, agentResult, agentFollowUpChips });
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

async function openCreativeTool(session: ChatSession, turn: Turn, tool: CreativeTool): Promise<TurnResult> {
  const told = saidBefore(turn, Date.now() - DAY_MS / 2);
  const { page, guides } = tool;
  await Promise.all([wait(page ? 400 : 600), loadToolView(tool)]);
  if (!turn.isReplyCurrent()) return null;
  const refusal = tool.refusal?.();
  const text =
    refusal ?? tool.guideFor?.(turn.request, told) ?? (page ? page.asked : pickOther(guides, lastSaid(turn.history)));
  const id = addReply(session, { id: answerId(turn, "tool"), text }, !page);
  if (!refusal && page) page.open(turn.request);
  else if (!refusal) {
    const card = newToolCard(tool.id, tool.readRequest?.(turn.request, told));
    void appendChatMessages({ ...card, id: answerId(turn, "card") });
  }
  rememberAnswer(session, { toolId: tool.id, asked: turn.request, said: text });
  speakReply(session, turn, text, id);
  return text;
}

/** "Stop", said to a sound that plays; undefined for everything else. The sound itself answers: nothing is read aloud. */
export async function answerSoundWord(session: ChatSession, turn: Turn): Promise<TurnResult | undefined> {
  const request = requestToSound(turn.request);
  const match = request && resolveAgentTool(request, PLAINLY);
  if (!match) return undefined;
  if (request === SOUND_REQUESTS.pause || request === SOUND_REQUESTS.stop) session.screen.stopSpeaking();
  return runTool(session, turn, match, true);
}

const NO_ALARM = "到点叫人这事我做不来。用手机的闹钟吧，设好了再躺下。";
/** "Note that down" then keeps what he wanted to be reminded of. */
const NO_REMINDER = "到点提醒这事我做不来，手机的闹钟或日历可以。要我替你记着，说「记下来」。";

function refuseToWake(session: ChatSession, turn: Turn): string {
  const text = /提醒/.test(turn.request) ? NO_REMINDER : NO_ALARM;
  const id = addReply(session, { id: answerId(turn, "tool"), text });
  logTurn(turn, "tool");
  speakReply(session, turn, text, id);
  return text;
}

/** Whether something was heard that the night's sound doesn't answer. */
const hearsElse = (heard: HeardRequest | null): boolean =>
  heard !== null && !["sound_on", "leave"].includes(heard.label);

/** Answers what no rule knew, and the learnt ear took for a request. */
async function answerHeard(session: ChatSession, turn: Turn, heard: HeardRequest): Promise<TurnResult | undefined> {
  const { label } = heard;
  if (label === "remember" || label === "forget") {
    const command = readHeardCommand(label, turn.request);
    if (!command) return undefined;
    markAsControl(turn);
    return runMemoryCommand(session, turn, command);
  }
  const match = toolForHeard(heard, turn.request);
  if (match) match.args.told = saidBefore(turn);
  const tool = match ? undefined : creativeTools().find(({ labels }) => labels?.includes(label));
  if (!match && !tool && label !== "wake") return undefined;
  void listenBeside(turn);
  if (label === "sound_off") session.screen.stopSpeaking();
  if (match) {
    const { question } = match.args;
    const isSilent = label === "sound_off" || label === "sound_change" || question !== undefined;
    const summary = await runTool(session, turn, match, isSilent);
    if (summary === null || !question) return summary;
    turn.question = question;
    return undefined;
  }
  return tool ? openCreativeTool(session, turn, tool) : refuseToWake(session, turn);
}

const TELLS_DREAM =
  /梦(?:[到见着]|里|中)|[记梦][^，,。]{0,8}[：:]\s*(?!\d)\S|[做作发]了一?[个场][^，,。\s]{0,6}梦[，,\s]+(?!算了|[帮给替记存])/;

/** "Note that down, oh, never mind". */
const NOT_TO_KEEP =
  /(?:[记存写](?:一?下|住|上|着)来?)[吧啊呀]*[\s，,。.！!；;…]+(?:唉|哎|嗯|还是)*算了|算了[\s，,]*(?:不用|别|不|甭)(?:要|用|再)*(?:[记存写]|了[。\s]*$)/;

/** Whether a message holds what is to be kept or read as it was told: "off with it" and "never mind" are then part of the tale. */
function holdsTale(text: string): boolean {
  const plain = toSimplified(text);
  const label = hearsRequest(text)?.label;
  if (NOT_TO_KEEP.test(plain)) return false;
  if (label === "remember") return true;
  if (!TELLS_DREAM.test(plain)) return false;
  const isDream = label === "dream_keep" || label === "dream_read" || asksToKeepDream(text);
  return isDream || resolveAgentTool(text, PLAINLY)?.tool.request.mayBeLong === true;
}

/**
 * Requests that the app itself can answer; undefined for everything else. While a consultation is open, what only the learnt
 * ear understands counts for sounds alone.
 */
export async function answerWithTool(
  session: ChatSession,
  turn: Turn,
  hasOpenCase: boolean,
): Promise<TurnResult | undefined> {
  const isTale = holdsTale(turn.request);
  turn.request = await endSoundFirst(isTale ? turn.request : withoutTakenBack(turn.request), isTale);
  // "Off with it, and remember to pay the rent": what is left may be for the memory.
  if (isMemoryCommand(turn.request)) {
    markAsControl(turn);
    return runMemoryCommand(session, turn);
  }
  const split = splitRequest(turn.request);
  const reading = split && resolveAgentTool(split.read, PLAINLY);
  if (split && reading?.tool.isReadable) {
    void listenBeside(turn);
    const summary = await runTool(session, turn, reading, true);
    if (summary === null) return null;
    turn.question = split.question;
    return undefined;
  }
  const asked = resolveAgentTool(turn.request, PLAINLY);
  const tool = getCreativeTool(detectToolTrigger(turn.request) ?? "");
  const heard = hasOpenCase ? hearsForSound(turn.request) : hearsRequest(turn.request);
  // "I'm off to bed" starts the night's sound, but not for somebody who wants a story, or silence.
  const wantsElse = tool !== undefined || readSoundWord(turn.request) === "stop" || hearsElse(heard);
  if (asked && !(asked.isInPassing && wantsElse)) {
    void listenBeside(turn);
    return runTool(session, turn, asked, false);
  }
  if (tool) {
    void listenBeside(turn);
    return openCreativeTool(session, turn, tool);
  }
  if (asksToKeepDream(turn.request)) return answerHeard(session, turn, { label: "dream_keep", sureness: 1 });
  if (heard) return answerHeard(session, turn, heard);
  if (asksForKept(turn.request)) return answerHeard(session, turn, { label: "recall", sureness: 1 });
  const isDate = tellsWhen(turn.request, turn.history.at(-1)?.agentResult);
  return isDate ? answerHeard(session, turn, { label: "nights", sureness: 1 }) : undefined;
}
