import { toSimplified } from "@/core/simplified";
import { isMixOn } from "@/features/sound/sound";
import { resolveAgentTool, toolForHeard } from "@/features/talk/agent/registry";
import { carryOut } from "@/features/talk/agent/sound/playingMix";
import { soundPlayTool } from "@/features/talk/agent/sound/sound";
import { aboutSound, besideKept, soundClauses } from "@/features/talk/agent/sound/soundFollowUps";
import { readSoundWord } from "@/features/talk/agent/sound/soundWords";
import { detectToolTrigger } from "@/features/talk/creativeTools/creativeTools";
import { hearsRequest } from "./heardRequests";
import { isMemoryCommand } from "./memoryCommands";

function whatIsAsked(text: string): "sound" | "else" | null {
  if (isMemoryCommand(text)) return "else";
  const heard = hearsRequest(text);
  const asked =
    resolveAgentTool(text, { requireExplicitIntent: true })?.tool ?? (heard && toolForHeard(heard, text)?.tool);
  if (asked) return asked === soundPlayTool ? "sound" : "else";
  return detectToolTrigger(text) !== null || (heard !== null && heard.label !== "leave") ? "else" : null;
}

/** "停" alone pauses; with another wish behind it the sound is done with. */
const ENDS: readonly (string | null)[] = ["stop", "pause"];
const CLAUSE = /[^，,。！!；;\s]+/g;
/** Whoever says how he feels is answered in words. */
const FEELS = /难[过受]|[想要]哭|[害好]怕|孤|烦|累|[疼痛]|.{13}/;
/** "I'm getting his bottle", "he isn't fast asleep yet": no more than why the sound is to stay. */
const SAYS_WHY =
  /^(?:我(?:先|就|要|得|还|马上)*(?:去(?!世)|回来|睡(?!不)|听|喂)|(?:[他她]|宝宝|宝贝|孩子|娃)[^，]{0,4}(?:睡|醒|哭|闹))/;
const WAKES_NOBODY =
  /^(?:别|不要)(?:再)?[把让]?(?:我家|我)?(?:宝宝|宝贝|孩子|娃|[他她]|老[公婆])(?:给|又)?[吵弄惊]?醒了?$/;

/** "The rain, and don't wake the baby": how it is to play, and not another matter. */
function playsSoftly([first = "", ...others]: readonly string[]): string | null {
  const [clause] = soundClauses(first);
  const [sound] = clause?.sounds ?? [];
  const isMeant =
    sound && /^♪[吧呗]$/.test(clause?.words ?? "") && others.length && others.every((text) => WAKES_NOBODY.test(text));
  return isMeant ? `放${sound.words}，轻一点` : null;
}

/**
 * What is left to answer of a message that speaks of the sound and of something else: "off with it, tell me a story" ends the
 * sound first, and "leave the rain on, I'm getting his bottle" is only about the rain. In a tale only what stands before it is
 * said to the sound, and the rest stays as it is.
 */
export async function endSoundFirst(text: string, isTale = false): Promise<string> {
  const clauses = [...text.matchAll(CLAUSE)];
  const softly = isTale ? null : playsSoftly(clauses.map(([clause]) => clause));
  if (softly || !isMixOn()) return softly ?? text;
  const besideIt = isTale ? null : besideKept(text);
  if (besideIt && !FEELS.test(toSimplified(besideIt))) {
    const asked = whatIsAsked(besideIt);
    if (asked === "else") return besideIt;
    return !asked && SAYS_WHY.test(toSimplified(besideIt)) ? aboutSound("别停") : text;
  }
  const others = clauses.filter(([clause]) => !ENDS.includes(readSoundWord(clause)));
  if (isTale && others[0] === clauses[0]) return text;
  const rest = isTale ? text.slice(others[0]?.index) : others.map(([clause]) => clause).join("，");
  if (!rest || others.length === clauses.length || whatIsAsked(rest) !== "else") return text;
  await carryOut([{ do: "stop" }]);
  return rest;
}
