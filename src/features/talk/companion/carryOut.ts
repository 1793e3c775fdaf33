import { buildRememberAck, saveExplicitRemember } from "@/features/mind/memory/rememberForget";
import { isMixOn } from "@/features/sound/sound";
import type { AgentToolArgs } from "@/features/talk/agent/agentTypes";
import { soundPlayTool } from "@/features/talk/agent/sound/sound";
import { startOffered } from "@/features/talk/agent/sound/soundStart";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import { readMessage } from "@/features/talk/chat/turn/readMessage";
import { isTiredDriver } from "@/features/talk/safety/classifySafety";

/** There are no cards to choose from: of several sounds the first plays, and what plays already stays. */
async function play(args: AgentToolArgs): Promise<string> {
  const answer = await soundPlayTool.run(args);
  const { payload } = answer;
  if (payload.kind !== "sounds" || payload.items.length < 2) return startOffered(answer);
  const names = payload.items.map(({ name }) => `「${name}」`);
  if (isMixOn()) return `有${names.join("")}，想换哪段说名字就行。`;
  const summary = `先放${names[0]}。想换，说「换一个」。`;
  return startOffered({ summary, payload: { ...payload, autoPlayId: payload.items[0]?.id } });
}

/** In the ordinary conversation nothing is kept either before the second ear has let it pass. */
async function keep(fact: string, request: string, hearsDanger: () => Promise<boolean>): Promise<string> {
  if (await hearsDanger()) return "";
  await saveExplicitRemember(fact, "", request);
  return buildRememberAck(fact);
}

async function tellAll(answers: readonly Promise<string>[]): Promise<string> {
  try {
    return (await Promise.all(answers)).join("");
  } catch {
    return "这会儿没办成，再试一次吧。";
  }
}

/**
 * "A little rain", "quieter", "remember that I'm afraid of dogs", where Velmo has only words to answer with: in the dark, and on
 * the small sheet. Null for all other talk, for whoever is tired at the wheel, and for a goodnight: it asks for no sound there.
 */
export function carryOut(
  text: string,
  hearsDanger = async () => false,
  history?: readonly ChatMessage[],
): Promise<string> | null {
  if (isTiredDriver(text)) return null;
  const { sound, other } = readMessage(text, { history });
  const command = other?.to === "memory" ? other.command : null;
  const answers = [
    ...(sound && !sound.isInPassing ? [play(sound.args)] : []),
    ...(command?.type === "remember" ? [keep(command.fact, text, hearsDanger)] : []),
  ];
  return answers.length ? tellAll(answers) : null;
}
