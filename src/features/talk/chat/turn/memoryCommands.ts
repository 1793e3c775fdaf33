import { wait, withTimeLimit } from "@/core/async";
import { cutText } from "@/core/cutText";
import { plainText } from "@/core/plainText";
import { asListOf, asText } from "@/core/read";
import {
  deleteMemory,
  findMemoriesToForget,
  forgetMatchingMemory,
  updateMemoryText,
} from "@/features/mind/memory/memoryOperations";
import { getMemoriesSync } from "@/features/mind/memory/memoryState";
import {
  buildForgetAck,
  buildForgetQuestion,
  buildRememberAck,
  describeForgetCandidates,
  type ForgetRequest,
  parseForgetRequest,
  saveExplicitRemember,
} from "@/features/mind/memory/rememberForget";
import { hasPlaceFor, parseRewording, type Rewording, reword, TOLD_LATER } from "@/features/mind/memory/rewordMemory";
import { aboutTheSame } from "@/features/mind/memory/sameMatter";
import type { MemoryEntry } from "@/features/mind/memory/types";
import { announcesMatter, asksToKeep, matterOf } from "@/features/talk/agent/memory/hearKeeping";
import { readKeptFact } from "@/features/talk/agent/memory/keptWords";
import { findLaterChange, findLaterForgotten } from "@/features/talk/agent/memory/laterChange";
import type { KeptElsewhere } from "@/features/talk/agent/memory/learnt/matters";
import { askedToKeep, TELL_ME } from "@/features/talk/agent/memory/memoryGoesOn";
import { memoryRecallTool } from "@/features/talk/agent/memory/memoryRecall";
import { findNamed } from "@/features/talk/agent/memory/namedMemories";
import { isAskedToKeep, readWishToKeep } from "@/features/talk/agent/memory/wishToKeep";
import { readConsent } from "@/features/talk/agent/requests/consent";
import { hearRequest } from "@/features/talk/agent/requests/learnt/hearRequest";
import { openPage } from "@/ui/pages";
import type { ChatMessage } from "../model/chatTypes";
import { VERDICT_MS } from "../routing/secondEar";
import type { ChatSession } from "./chatSession";
import { openWords, rememberAnswer } from "./goingOn";
import { answerId, listenBeside } from "./listenBeside";
import { addReply, speakReply } from "./replies";
import type { Turn, TurnResult } from "./turnTypes";
import type { MemoryCommand } from "./wantsTypes";

/** What agrees to forgetting, beside a yes. */
const FORGETS =
  "(?:不[用要必]|别)再?[记留][着得住]?|(?:帮我|给我)?(?:把?(?:它|[这那][条个件]))?(?:[删忘][掉除]?|去掉)(?:它|[这那][条个件])?";

/** The memories that Velmo has just asked about, and would ask about next, while they are still there. */
function askedAbout(history: readonly ChatMessage[]): MemoryEntry[] {
  const last = openWords(history);
  const { forget, others } = (last?.memoryControl && last.toolState) || {};
  const find = (wanted?: string) => getMemoriesSync().filter(({ id }) => id === wanted);
  const asked = find(asText(forget));
  return asked.length ? [...asked, ...(asListOf(others, asText) ?? []).flatMap(find)] : [];
}

/** What somebody asks to keep that has a place of its own, as the ear for requests calls it: a dream, hours slept, or a call. */
export function asksToKeepElsewhere(text: string, told: readonly string[] = []): KeptElsewhere | null {
  const matter = matterOf(text);
  if (matter === "remember" || matter === "announced") return null;
  // "Note that dream" tells no tale that might be taken for talk.
  return (asksToKeep(text) && isAskedToKeep(text, told)) || hearRequest(text)?.label === "dream_keep" ? matter : null;
}

/** What a message wants of Velmo's memory; null for everything else. */
export function readMemoryCommand(
  text: string,
  history: readonly ChatMessage[],
  told: readonly string[],
): MemoryCommand | null {
  const consent = readConsent(text, FORGETS);
  const [asked, ...others] = consent ? askedAbout(history) : [];
  if (asked) return { type: "answer", memory: asked, isYes: consent === "yes", others };
  const change = parseRewording(text);
  if (change) return { type: "reword", change };
  const request = parseForgetRequest(text);
  if (request) return { type: "forget", request };
  if (announcesMatter(text) && isAskedToKeep(text, told)) return { type: "listen" };
  const fact = readWishToKeep(text, told);
  if (fact) return { type: "remember", fact };
  const later = findLaterChange(text);
  if (later) return { type: "reword", change: later };
  const memories = findLaterForgotten(text);
  return memories.length ? { type: "maybeForget", memories, isAll: false } : null;
}

/** Words for "all that you know of me". */
const ALL =
  /清空|全[都部]?[清删忘抹]|(?=.*(?:全部|所有|一切|都)).*(?:关于我(?:的|[\s，,])|记忆|[记知道晓得存](?:着|的|得)*我|我的?那些)/;
const MOST_ASKED = 5;
const MOST_OFFERED = 3;
const LONGEST_NAME = 30;

const keptMemories = () => getMemoriesSync().filter(({ pending }) => !pending);
const likelyMeant = (words: string) => aboutTheSame(words, keptMemories()).slice(0, MOST_ASKED);

/** "Don't note that": nothing was. "No need to note that any more" is of what was. */
const NOT_TO_KEEP =
  /(?:[别甭莫覅勿]|不(?:要|用|许|必)?|唔(?:好|使))[^，,。]{0,3}[记存留](?![在着]|[^，,。]*[了啦喇咯])/;
const NOT_KEPT: Answer = { text: "好，不记。" };

/** "Forget it, it's over" is said to oneself; "forget that matter of the boat" is about what she was told. */
const SPEAKS_OF_KEPT = /[记存]|[这那][条件个]|的事/;

/** What a message means for Velmo's memory that only the learnt ear took for a wish of that kind; null when it names nothing. */
export function readHeardCommand(label: "remember" | "forget", message: string): MemoryCommand | null {
  const fact = readKeptFact(message);
  if (label === "remember") return fact ? { type: "remember", fact } : null;
  const isAll = keptMemories().length > 0 && ALL.test(plainText(message));
  const memories = findNamed(message, keptMemories()).slice(0, MOST_ASKED);
  const speaksOfKept = isAll || memories.length > 0 || SPEAKS_OF_KEPT.test(plainText(message));
  return speaksOfKept ? { type: "maybeForget", memories, isAll } : null;
}

interface Answer extends Pick<ChatMessage, "text" | "offer" | "toolState" | "agentResult" | "agentFollowUpChips"> {
  /** What Velmo now keeps: the next message may be about it. */
  kept?: string;
  open?: () => void;
}

const askWhether = (memory: MemoryEntry, others: readonly MemoryEntry[] = [], before = ""): Answer => ({
  text: before + buildForgetQuestion(memory),
  toolState: { forget: memory.id, others: others.map(({ id }) => id) },
  agentResult: { kind: "action", action: "forget_memory" },
  agentFollowUpChips: ["忘掉它", "留着"],
});

async function forget({ query, isSure }: ForgetRequest, message: string): Promise<Answer> {
  const [found, ...others] = findMemoriesToForget(query);
  if (found && !others.length && !isSure) return askWhether(found);
  // "My daughter's name" stands in no memory, "my daughter is called Tang" does.
  const [likeliest, ...next] = found || query === "last" ? [] : likelyMeant(query);
  if (likeliest) return askWhether(likeliest, next);
  if (!found && !isSure && NOT_TO_KEEP.test(plainText(message))) return NOT_KEPT;
  const forgotten = await forgetMatchingMemory(query);
  return { text: describeForgetCandidates(query) ?? buildForgetAck(forgotten) };
}

function maybeForget([likeliest, ...others]: readonly MemoryEntry[], isAll: boolean, message: string): Answer {
  if (likeliest) return askWhether(likeliest, others);
  if (isAll)
    return {
      text: "要全部清空，得你自己点。「Velmo记得」打开了，按「清空长期记忆」就行。",
      open: () => openPage("memory"),
    };
  if (NOT_TO_KEEP.test(plainText(message))) return NOT_KEPT;
  return { text: "我记着的事里没有这一件。想看我都记了什么，说「Velmo记得什么」。" };
}

const GONE = "没改成，这一条已经不在了。";

/** A yes makes the change. */
const askWhetherToChange = (text: string, change: string): Answer => {
  const words = change.replace(TOLD_LATER, "");
  const next = hasPlaceFor(text, change) ? reword(text, change) : words;
  return { text: `要我把「${text}」改成「${next}」吗？`, offer: { yes: `把「${text}」改成${change}` } };
};

async function changeMemory({ memories, change, isDoubtful }: Rewording): Promise<Answer> {
  const [memory, ...others] = memories;
  if (!memory) return { text: GONE };
  if (others.some(({ text }) => text !== memory.text)) {
    const names = memories.slice(0, MOST_OFFERED).map(({ text }) => `「${cutText(text, LONGEST_NAME)}」`);
    return {
      text: `要改哪一条：${names.join("、")}？`,
      agentFollowUpChips: names.map((name) => `把${name}改成${change}`),
    };
  }
  if (isDoubtful) return askWhetherToChange(memory.text, change);
  const text = reword(memory.text, change);
  if (text === memory.text) return { text: `我记着的就是「${text}」。`, kept: text };
  const isChanged = await updateMemoryText(memory.id, text);
  return isChanged ? { text: `改好了，我现在记着：「${text}」。`, kept: text } : { text: GONE };
}

async function carryOutCommand(command: MemoryCommand, { messageId, request }: Turn): Promise<Answer> {
  if (command.type === "forget") return forget(command.request, request);
  if (command.type === "maybeForget") return maybeForget(command.memories, command.isAll, request);
  if (command.type === "reword") return changeMemory(command.change);
  if (command.type === "listen") return { text: TELL_ME };
  if (command.type === "remember") {
    await saveExplicitRemember(command.fact, messageId, request);
    return { text: buildRememberAck(command.fact), kept: command.fact };
  }
  if (command.isYes) await deleteMemory(command.memory.id);
  const text = command.isYes ? buildForgetAck(command.memory) : "好，我还记着。";
  const [next, ...others] = command.others;
  return next ? askWhether(next, others, text) : { text };
}

/** "Remember that …", "forget that …": done on the phone alone, once the second ear has let it pass or taken too long. */
export async function runMemoryCommand(session: ChatSession, turn: Turn, command: MemoryCommand): Promise<TurnResult> {
  try {
    if (command.type !== "answer") await withTimeLimit(listenBeside(turn), VERDICT_MS).catch(() => null);
    if (!turn.isTurnCurrent()) return null;
    const { open, kept, ...answer } = await carryOutCommand(command, turn);
    const asked = kept ? askedToKeep(kept) : turn.request;
    rememberAnswer(session, { toolId: memoryRecallTool.id, asked, said: answer.text });
    await wait(command.type === "remember" ? 320 : 280);
    if (!turn.isTurnCurrent()) return null;
    const { text } = answer;
    speakReply(
      session,
      turn,
      text,
      addReply(session, { id: answerId(turn, "memory"), ...answer, memoryControl: true }),
    );
    open?.();
    return text;
  } catch {
    if (turn.isTurnCurrent()) session.screen.toast("记忆操作暂时无法保存，请重试");
    return null;
  }
}
