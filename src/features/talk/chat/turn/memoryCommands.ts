import { wait, withTimeLimit } from "@/core/async";
import { asText } from "@/core/read";
import { toSimplified } from "@/core/simplified";
import { deleteMemory, findMemoriesToForget, forgetMatchingMemory } from "@/features/mind/memory/memoryOperations";
import { getMemoriesSync } from "@/features/mind/memory/memoryState";
import {
  buildForgetAck,
  buildForgetQuestion,
  buildRememberAck,
  describeForgetCandidates,
  type ForgetRequest,
  parseExplicitRemember,
  parseForgetRequest,
  type RememberCommand,
  saveExplicitRemember,
} from "@/features/mind/memory/rememberForget";
import type { MemoryEntry } from "@/features/mind/memory/types";
import { resolveAgentTool } from "@/features/talk/agent/registry";
import { chatMessageTimestamp } from "../model/chatMessage";
import { currentChatMessages } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";
import { VERDICT_MS } from "../routing/secondEar";
import type { ChatSession } from "./chatSession";
import { answerId, listenBeside } from "./listenBeside";
import { addReply, speakReply } from "./replies";
import type { Turn, TurnResult } from "./turnTypes";

type MemoryCommand =
  | { type: "remember"; memory: RememberCommand }
  | { type: "forget"; request: ForgetRequest }
  | { type: "answer"; memory: MemoryEntry; isYes: boolean };

const QUESTION_LIFE_MS = 10 * 60_000;
const YES = /^(?:是|是的|嗯+|对|对的|要|好|好的|可以|没错|确定|[删忘]掉?|忘掉它)[吧了啊呀]?[\p{P}\s]*$/u;
const NO = /^(?:不|不是|不要|不用|别|没有|留着|算了)[吧了啊呀]?[\p{P}\s]*$/u;

/** The memory that Velmo has just asked about, while it is still there. */
function askedAbout(): MemoryEntry | undefined {
  const last = currentChatMessages().findLast(({ role }) => role === "ai");
  const wanted = last?.memoryControl ? asText(last.toolState?.forget) : undefined;
  const isOpen = wanted && Date.now() - (chatMessageTimestamp(last as ChatMessage) ?? 0) < QUESTION_LIFE_MS;
  return isOpen ? getMemoriesSync().find(({ id }) => id === wanted) : undefined;
}

/** "Note down that I slept from twelve to seven" is for the page of the nights, not for Velmo's memory. */
const hasPageOfItsOwn = (text: string): boolean =>
  resolveAgentTool(text, { requireExplicitIntent: true })?.tool.request.mayBeLong === true;

function readMemoryCommand(text: string): MemoryCommand | null {
  const plain = toSimplified(text);
  const isYes = YES.test(plain);
  const asked = isYes || NO.test(plain) ? askedAbout() : undefined;
  if (asked) return { type: "answer", memory: asked, isYes };
  const memory = parseExplicitRemember(text);
  if (memory) return hasPageOfItsOwn(text) ? null : { type: "remember", memory };
  const request = parseForgetRequest(text);
  return request && { type: "forget", request };
}

export const isMemoryCommand = (text: string): boolean => readMemoryCommand(text) !== null;

type Answer = Pick<ChatMessage, "text" | "toolState" | "agentResult" | "agentFollowUpChips">;

const askWhether = (memory: MemoryEntry): Answer => ({
  text: buildForgetQuestion(memory),
  toolState: { forget: memory.id },
  agentResult: { kind: "action", action: "forget_memory" },
  agentFollowUpChips: ["忘掉它", "留着"],
});

async function forget({ query, isSure }: ForgetRequest): Promise<Answer> {
  const [found, ...others] = findMemoriesToForget(query);
  if (found && !others.length && !isSure) return askWhether(found);
  const forgotten = await forgetMatchingMemory(query);
  return { text: describeForgetCandidates(query) ?? buildForgetAck(forgotten) };
}

async function carryOut(command: MemoryCommand, messageId: string): Promise<Answer> {
  if (command.type === "forget") return forget(command.request);
  const { memory } = command;
  if (command.type === "remember") {
    await saveExplicitRemember(command.memory, messageId);
    return { text: buildRememberAck(memory.text) };
  }
  if (!command.isYes) return { text: "好，我还记着。" };
  await deleteMemory(command.memory.id);
  return { text: buildForgetAck(command.memory) };
}

/** "Remember that …", "forget that …": done on the phone alone, once the second ear has let it pass or taken too long. */
export async function runMemoryCommand(session: ChatSession, turn: Turn): Promise<TurnResult> {
  try {
    const command = readMemoryCommand(turn.text);
    if (!command) return null;
    if (command.type !== "answer") await withTimeLimit(listenBeside(turn), VERDICT_MS).catch(() => null);
    if (!turn.isTurnCurrent()) return null;
    const answer = await carryOut(command, turn.messageId);
    await wait(command.type === "remember" ? 320 : 280);
    if (!turn.isTurnCurrent()) return null;
    const { text } = answer;
    speakReply(
      session,
      turn,
      text,
      addReply(session, { id: answerId(turn, "memory"), ...answer, memoryControl: true }),
    );
    return text;
  } catch {
    if (turn.isTurnCurrent()) session.screen.toast("记忆操作暂时无法保存，请重试");
    return null;
  }
}
