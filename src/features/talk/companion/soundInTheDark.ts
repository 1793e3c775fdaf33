import type { AgentToolArgs } from "@/features/talk/agent/agentTypes";
import { resolveAgentTool, toolForHeard } from "@/features/talk/agent/registry";
import { soundPlayTool } from "@/features/talk/agent/sound/sound";
import { GOODNIGHT } from "@/features/talk/agent/sound/soundRequest";
import { startOffered } from "@/features/talk/agent/sound/soundStart";
import { hearsForSound } from "@/features/talk/chat/turn/heardRequests";
import { requestToSound } from "@/features/talk/chat/turn/soundWords";
import { isTiredDriver } from "@/features/talk/safety/classifySafety";

/** Whoever goes to sleep now takes leave of the night, and asks for no sound. */
const TAKES_LEAVE = new RegExp(`(?:${GOODNIGHT})[吧啊哦呀]?$`);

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
 * "A little rain", "quieter": done at once, and answered without a bright screen. Null for all other talk, and for whoever is
 * tired at the wheel.
 */
export function carryOut(text: string): Promise<string> | null {
  if (isTiredDriver(text)) return null;
  const request = requestToSound(text);
  if (request) return playInTheDark({ text: request });
  const asked = resolveAgentTool(text, { requireExplicitIntent: true });
  if (asked?.tool === soundPlayTool && !TAKES_LEAVE.test(text)) return playInTheDark(asked.args);
  const heard = asked ? null : hearsForSound(text);
  const match = heard && toolForHeard(heard, text);
  return match ? playInTheDark(match.args) : null;
}
