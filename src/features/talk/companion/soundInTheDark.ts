import type { AgentToolArgs } from "@/features/talk/agent/agentTypes";
import { soundPlayTool } from "@/features/talk/agent/sound/sound";
import { startOffered } from "@/features/talk/agent/sound/soundStart";
import { readNow } from "@/features/talk/chat/turn/readNow";
import { isTiredDriver } from "@/features/talk/safety/classifySafety";

/** The dark has no cards to choose from: of several sounds the first plays. */
async function playInTheDark(args: AgentToolArgs): Promise<string> {
  const answer = await soundPlayTool.run(args);
  const { payload } = answer;
  const first = payload.kind === "sounds" && payload.items.length > 1 && payload.items[0];
  if (!first) return startOffered(answer);
  const summary = `先放「${first.name}」。想换，说「换一个」。`;
  return startOffered({ summary, payload: { ...payload, autoPlayId: first.id } });
}

/**
 * "A little rain", "quieter": done at once, and answered without a bright screen. Null for all other talk, for whoever is tired
 * at the wheel, and for a goodnight: in the dark it takes leave, and asks for no sound.
 */
export function carryOut(text: string): Promise<string> | null {
  const { sound } = readNow(text);
  return !sound || sound.isInPassing || isTiredDriver(text) ? null : playInTheDark(sound.args);
}
