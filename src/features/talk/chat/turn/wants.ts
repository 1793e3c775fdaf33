import { findClauses, plainText } from "@/core/plainText";
import { asksAfterTold } from "@/features/talk/agent/memory/askedAfter";
import { asksForKept, isRecalledByAi } from "@/features/talk/agent/memory/memoryRecall";
import { tellsWhen } from "@/features/talk/agent/nights/askedNights";
import { asksOfNight, SURE_OF_NIGHTS } from "@/features/talk/agent/nights/nightQuestion";
import { type AgentToolMatch, resolveAgentTool, toolForHeard } from "@/features/talk/agent/registry";
import type { HeardRequest, RequestLabel } from "@/features/talk/agent/requests/learnt/requestLabels";
import { withoutTakenBack } from "@/features/talk/agent/requests/requestClauses";
import { soundPlayTool } from "@/features/talk/agent/sound/sound";
import type { ConsultSession } from "@/features/talk/consult/consultTypes";
import { matchesPendingOption } from "@/features/talk/consult/continuation";
import { type ConsultControl, classifyConsultControl } from "@/features/talk/consult/controls";
import { creativeTools, detectToolTrigger, getCreativeTool } from "@/features/talk/creativeTools/creativeTools";
import type { ChatMessage } from "../model/chatTypes";
import { hearsRequest, SURE } from "./heardRequests";
import { asksToKeepElsewhere, readHeardCommand, readMemoryCommand } from "./memoryCommands";
import { hearInTalk, isSaidToSound } from "./saidToSound";
import { splitRequest } from "./splitRequest";
import { holdsTale } from "./tales";
import type { Wants, Wish } from "./wantsTypes";

const PLAINLY = { requireExplicitIntent: true };

/** How the consultation stands when a message is read, and what was said before it. */
export interface Standing {
  active: ConsultSession | null;
  hasCase: boolean;
  history: readonly ChatMessage[];
}

function forSound(words: string): AgentToolMatch {
  const plain = resolveAgentTool(words, PLAINLY);
  if (plain?.tool === soundPlayTool) return plain;
  return { tool: soundPlayTool, args: { text: words, message: words, heardAs: "sound_change" }, isInPassing: false };
}

/** What the learnt ear takes a message for. */
function heardWish(words: string, heard: HeardRequest): Wish | null {
  const { label } = heard;
  const isPlain = false;
  if (label === "remember" || label === "forget") {
    const command = readHeardCommand(label, words);
    return command && { to: "memory", words, isPlain, command };
  }
  if (label === "leave" || (label === "recall" && isRecalledByAi(words))) return null;
  const match = toolForHeard(heard, words);
  if (match)
    return match.tool === soundPlayTool ? null : { to: "tool", words, isPlain, match, question: match.args.question };
  const tool = creativeTools().find(({ labels }) => labels?.includes(label));
  if (tool) return { to: "card", words, isPlain, tool };
  return label === "wake" ? { to: "wake", words, isPlain } : null;
}

/** "Let's stop here", and in an active case "I'm off to bed, good night", unless it is one of the answers that the case offers. */
function readControl(words: string, { active, hasCase }: Standing): ConsultControl | null {
  const control = classifyConsultControl(words, hasCase);
  if (control || !active || matchesPendingOption(active, words)) return control;
  const heard = hearsRequest(words);
  return heard?.label === "leave" && heard.sureness >= SURE ? "pause" : null;
}

/** Whoever asks outright to keep a dream means it, in an open consultation, too. */
function keptElsewhere(words: string, label: RequestLabel): Wish | null {
  const wish = heardWish(words, { label, sureness: 1 });
  return wish && { ...wish, isPlain: true };
}

/** What a text wants beside the sound. */
function readOther(words: string, standing: Standing): Wish | null {
  const isPlain = true;
  const command = readMemoryCommand(words);
  if (command) return { to: "memory", words, isPlain, command };
  // "Slept at one last night, note that" asks for no report, and "don't forget to wake me" is no memory.
  const toKeep = asksToKeepElsewhere(words);
  if (toKeep && toKeep !== "dream_keep") return keptElsewhere(words, toKeep);
  const control = readControl(words, standing);
  if (control) return { to: "case", words, isPlain, control };
  const split = splitRequest(words);
  const reading = split && resolveAgentTool(split.read, PLAINLY);
  if (reading?.tool.isReadable) return { to: "tool", words, isPlain, match: reading, question: split?.question };
  const asked = resolveAgentTool(words, PLAINLY);
  if (asked && asked.tool !== soundPlayTool) return { to: "tool", words, isPlain, match: asked };
  const tool = getCreativeTool(detectToolTrigger(words) ?? "");
  if (tool) return { to: "card", words, isPlain, tool };
  if (toKeep) return keptElsewhere(words, toKeep);
  // "When is my mother's birthday" asks for no night, where that was kept.
  if (asksForKept(words)) return heardWish(words, { label: "recall", sureness: 1 });
  if (asksOfNight(words) >= SURE_OF_NIGHTS && !asksAfterTold(words))
    return heardWish(words, { label: "nights", sureness: 1 });
  const heard = hearsRequest(words);
  if (heard) return heardWish(words, heard);
  const isDate = tellsWhen(words, standing.history.at(-1)?.agentResult);
  return isDate ? heardWish(words, { label: "nights", sureness: 1 }) : null;
}

/** Whoever says how he feels, or asks something, is answered, whatever else he wants. */
const WANTS_WORDS =
  /难[过受]|[想要]哭|哭了|[害好]怕|孤[单独零]|委屈|崩溃|撑不|几[点号个天岁]|多[少久大]|什么|为啥|怎么|哪[里儿个天]|谁|[吗呢?？]$/;

/**
 * "Off with it, tell me a story" is said to the sound and to Velmo. In a tale only what stands before it is said to the sound,
 * and the rest stays as it was told. Null where all is one matter: "leave the rain on, I'm getting his bottle".
 */
function readBoth(text: string, isTale: boolean, standing: Standing): Wants | null {
  const clauses = findClauses(text).map((clause) => ({ ...clause, isForSound: isSaidToSound(clause.words) }));
  const first = clauses.find(({ isForSound }) => !isForSound);
  if (!first || !clauses.some(({ isForSound }) => isForSound) || (isTale && first === clauses[0])) return null;
  const join = (isForSound: boolean) =>
    clauses
      .filter((clause) => clause.isForSound === isForSound)
      .map(({ words }) => words)
      .join("，");
  const rest = isTale ? text.slice(first.at).trim() : join(false);
  const other = readOther(rest, standing);
  const sound = isTale ? text.slice(0, first.at) : join(true);
  const isTold = !other && WANTS_WORDS.test(plainText(rest)) && hearInTalk(rest) === null;
  return other || isTold ? { request: rest, sound: forSound(sound), other, ...(isTold && { told: rest }) } : null;
}

export function readWants(request: string, standing: Standing): Wants {
  const isTale = holdsTale(request);
  const text = isTale ? request : withoutTakenBack(request);
  const both = readBoth(text, isTale, standing);
  if (both) return both;
  const other = readOther(text, standing);
  const alone = { request: text, sound: null, other };
  if (isTale || (other?.isPlain && !(other.to === "case" && isSaidToSound(text)))) return alone;
  const asked = resolveAgentTool(text, PLAINLY);
  // "I'm off to bed" starts the night's sound, but not for somebody who wants a story, or silence.
  const isAsked = asked?.tool === soundPlayTool && !asked.isInPassing;
  if (isAsked || isSaidToSound(text)) return { request: text, sound: forSound(text), other: null };
  return !other && asked?.tool === soundPlayTool ? { request: text, sound: asked, other: null } : alone;
}
