import { wait } from "@/core/async";
import {
  buildForgetAck,
  buildRememberAck,
  describeForgetCandidates,
  parseExplicitRemember,
  parseForgetRequest,
  saveExplicitRemember,
  tryForgetMemory,
} from "@/features/mind/memory/rememberForget";
import type { ChatSession } from "./chatSession";
import { addReply, speakReply } from "./replies";
import type { Turn, TurnResult } from "./turnTypes";

export const isMemoryCommand = (text: string): boolean =>
  parseExplicitRemember(text) !== null || parseForgetRequest(text) !== null;

async function carryOut({ text, messageId }: Turn): Promise<string> {
  const remember = parseExplicitRemember(text);
  if (remember) {
    await saveExplicitRemember(remember, messageId);
    await wait(320);
    return buildRememberAck(remember.text);
  }
  const forgotten = await tryForgetMemory(text);
  await wait(280);
  const candidates = forgotten ? null : describeForgetCandidates(parseForgetRequest(text) ?? "last");
  return candidates ?? buildForgetAck(forgotten);
}

/** "Remember that …", "forget that …": done and acknowledged on the phone alone. */
export async function runMemoryCommand(session: ChatSession, turn: Turn): Promise<TurnResult> {
  try {
    const text = await carryOut(turn);
    if (!turn.isTurnCurrent()) return null;
    speakReply(session, turn, text, addReply(session, { text, memoryControl: true }));
    return text;
  } catch {
    if (turn.isTurnCurrent()) session.screen.toast("记忆操作暂时无法保存，请重试");
    return null;
  }
}
