import { isMixOn } from "@/features/sound/sound";
import { resolveAgentTool, toolForHeard } from "@/features/talk/agent/registry";
import { readSoundWord } from "@/features/talk/agent/requests/soundWords";
import { carryOut } from "@/features/talk/agent/tools/playingMix";
import { soundPlayTool } from "@/features/talk/agent/tools/sound";
import { detectToolTrigger } from "@/features/talk/creativeTools/creativeTools";
import { hearsRequest } from "./heardRequests";

function asksForElse(text: string): boolean {
  const heard = hearsRequest(text);
  const asked =
    resolveAgentTool(text, { requireExplicitIntent: true })?.tool ?? (heard && toolForHeard(heard, text)?.tool);
  if (asked) return asked !== soundPlayTool;
  return detectToolTrigger(text) !== null || (heard !== null && heard.label !== "leave");
}

const CLAUSE = /[^，,。！!；;\s]+/g;

/**
 * "Off with it, tell me a story": ends the sound, and answers what else is asked for; all of it in every other case. In a tale
 * only what stands before it is said to the sound, and the rest stays as it is.
 */
export async function endSoundFirst(text: string, isTale = false): Promise<string> {
  const clauses = [...text.matchAll(CLAUSE)];
  const others = clauses.filter(([clause]) => readSoundWord(clause) !== "stop");
  if (isTale && others[0] === clauses[0]) return text;
  const rest = isTale ? text.slice(others[0]?.index) : others.map(([clause]) => clause).join("，");
  if (!isMixOn() || !rest || others.length === clauses.length || !asksForElse(rest)) return text;
  await carryOut([{ do: "stop" }]);
  return rest;
}
