import { wait } from "@/core/async";
import { pickOne } from "@/core/random";
import { createAgentContext } from "@/features/talk/agent/agentContext";
import { resolveAgentTool } from "@/features/talk/agent/registry";
import { readSoundWord, SOUND_REQUESTS } from "@/features/talk/agent/requests/soundWords";
import { runAgentTool } from "@/features/talk/agent/runTool";
import { startOffered } from "@/features/talk/agent/tools/soundStart";
import { detectToolTrigger, getCreativeTool } from "@/features/talk/creativeTools/creativeTools";
import type { CreativeTool } from "@/features/talk/creativeTools/toolTypes";
import { loadToolView } from "@/features/talk/creativeTools/toolViews";
import { appendChatMessages } from "../model/chatStore";
import { newToolCard } from "../model/toolCards";
import { getPendingNotes } from "../text/companionContent";
import type { ChatSession } from "./chatSession";
import { answerId, listenBeside } from "./listenBeside";
import { addReply, logTurn, speakReply } from "./replies";
import { requestToSound } from "./soundWords";
import { splitRequest } from "./splitRequest";
import type { Turn, TurnResult } from "./turnTypes";

/** Undefined when the tool had nothing to say: Velmo then answers in words. */
async function runTool(session: ChatSession, turn: Turn, text: string, isSilent: boolean) {
  const { screen } = session;
  const options = { requireExplicitIntent: true, canExecute: turn.isReplyCurrent };
  const context = createAgentContext(screen.circadian().phase, turn.snapshot, {
    sleepPersona: screen.persona(),
    pendingNotes: getPendingNotes(),
  });
  const result = await runAgentTool(text, context, options);
  if (!turn.isReplyCurrent()) return null;
  if (!result) return undefined;
  await wait(400);
  if (!turn.isReplyCurrent()) return null;
  const summary = await startOffered(result);
  if (!turn.isReplyCurrent()) return null;
  const { payload: agentResult, followUpChips: agentFollowUpChips } = result;
  const id = addReply(session, { id: answerId(turn, "tool"), text: summary, agentResult, agentFollowUpChips });
  result.open?.();
  logTurn(turn, "tool");
  if (!isSilent) speakReply(session, turn, summary, id);
  return summary;
}

async function openCreativeTool(session: ChatSession, turn: Turn, tool: CreativeTool): Promise<TurnResult> {
  const { page, guides } = tool;
  await Promise.all([wait(page ? 400 : 600), loadToolView(tool)]);
  if (!turn.isReplyCurrent()) return null;
  const text = page ? page.asked : pickOne(guides);
  const id = addReply(session, { id: answerId(turn, "tool"), text }, !page);
  if (page) page.open(turn.text);
  else {
    const card = newToolCard(tool.id, tool.readRequest?.(turn.text));
    void appendChatMessages({ ...card, id: answerId(turn, "card") });
  }
  speakReply(session, turn, text, id);
  return text;
}

/** "Stop", said to a sound that plays; undefined for everything else. The sound itself answers: nothing is read aloud. */
export async function answerSoundWord(session: ChatSession, turn: Turn): Promise<TurnResult | undefined> {
  const request = requestToSound(turn.text);
  if (!request) return undefined;
  if (request === SOUND_REQUESTS.pause || request === SOUND_REQUESTS.stop) session.screen.stopSpeaking();
  return runTool(session, turn, request, true);
}

/** Explicit requests that the app itself can answer; undefined for everything else. */
export async function answerWithTool(session: ChatSession, turn: Turn): Promise<TurnResult | undefined> {
  const options = { requireExplicitIntent: true, canExecute: turn.isReplyCurrent };
  const split = splitRequest(turn.text);
  const reading = split && resolveAgentTool(split.read, options);
  if (split && reading?.tool.isReadable) {
    void listenBeside(turn);
    const summary = await runTool(session, turn, split.read, true);
    if (summary === null) return null;
    if (summary !== undefined) turn.question = split.question;
    return undefined;
  }
  const asked = resolveAgentTool(turn.text, options);
  const tool = getCreativeTool(detectToolTrigger(turn.text) ?? "");
  // "I'm off to bed" starts the night's sound, but not for somebody who wants a story, or silence.
  const isForAgent = asked !== null && !(asked.isInPassing && (tool || readSoundWord(turn.text) === "stop"));
  if (!isForAgent && !tool) return undefined;
  void listenBeside(turn);
  return isForAgent ? runTool(session, turn, turn.text, false) : tool && openCreativeTool(session, turn, tool);
}
