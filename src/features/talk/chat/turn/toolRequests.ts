import { wait } from "@/core/async";
import { getPlayerState, playScene } from "@/features/sound/sound";
import { handleAgentAction } from "@/features/talk/agent/agentActions";
import { splitReadAndExplainRequest } from "@/features/talk/agent/requests/requestClauses";
import { createAgentContext, resolveAgentTool, runAgentTool } from "@/features/talk/agent/runTool";
import { detectToolTrigger } from "@/features/talk/creativeTools/creativeTools";
import { isToolAvailable } from "@/features/talk/creativeTools/toolTiers";
import { appendChatMessages } from "../model/chatStore";
import { newToolCard, toolGuideLine } from "../model/toolCards";
import { getPendingNotes } from "../text/companionContent";
import type { ChatSession } from "./chatSession";
import { addReply, logTurn, speakReply } from "./replies";
import type { Turn, TurnResult } from "./turnTypes";

const READABLE = ["sleep.summary", "sleep.last_night", "sleep.report"];

/** The mix may already play: to start it again would bring back its own loudness. */
function startSound(id: string): void {
  const { activeRecipeId, currentSceneId, isPlaying, isStarting } = getPlayerState();
  const isOn = (isPlaying || isStarting) && (activeRecipeId === id || currentSceneId === id);
  if (!isOn) void playScene(id);
}

/** Undefined when the tool had nothing to say: Velmo then answers in words. */
async function runTool(session: ChatSession, turn: Turn, text: string, explains: boolean) {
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
  const { summary, payload, followUpChips } = result;
  const id = addReply(session, { text: summary, agentResult: payload, agentFollowUpChips: followUpChips });
  if (payload.kind === "action") handleAgentAction(payload.action, screen, payload.toolId);
  if (payload.kind === "sounds" && payload.autoPlayId) startSound(payload.autoPlayId);
  logTurn(turn, "tool");
  if (!explains) speakReply(session, turn, summary, id);
  return summary;
}

async function openCreativeTool(session: ChatSession, turn: Turn, toolId: string): Promise<TurnResult> {
  const { screen } = session;
  const opensRecorder = toolId === "dream_recorder" && screen.onOpenDreamRecorder;
  await wait(opensRecorder ? 400 : 600);
  if (!turn.isReplyCurrent()) return null;
  const text = opensRecorder ? "好，打开记梦面板了。写下梦后可以生成插画，还能发朋友圈～" : toolGuideLine(toolId);
  const id = addReply(session, { text }, !opensRecorder);
  if (opensRecorder) opensRecorder();
  else void appendChatMessages(newToolCard(toolId));
  speakReply(session, turn, text, id);
  return text;
}

/** Explicit requests that the app itself can answer; undefined for everything else. */
export async function answerWithTool(session: ChatSession, turn: Turn): Promise<TurnResult | undefined> {
  const options = { requireExplicitIntent: true, canExecute: turn.isReplyCurrent };
  const split = splitReadAndExplainRequest(turn.text);
  const reading = split && resolveAgentTool(split.read, options);
  if (split && reading && READABLE.includes(reading.tool.id)) {
    const summary = await runTool(session, turn, split.read, true);
    if (summary === null) return null;
    if (summary !== undefined) turn.question = split.question;
    return undefined;
  }
  if (resolveAgentTool(turn.text, options)) return runTool(session, turn, turn.text, false);
  const toolId = detectToolTrigger(turn.text);
  return toolId && isToolAvailable(toolId) ? openCreativeTool(session, turn, toolId) : undefined;
}
