import { endsOf, findClauses, plainText } from "@/core/plainText";
import { isCareful } from "@/core/quiet";
import { adviseOnHealth } from "@/features/mind/velmo/content/healthAdvice";
import { asksSomething, tellsOfLoss } from "@/features/mind/velmo/content/whatIsMeant";
import { isSurelyTalk, scoldsHer, soundsHurt } from "@/features/mind/velmo/said/moment";
import { asksAfterTold } from "@/features/talk/agent/memory/askedAfter";
import { asksForKept, isRecalledByAi } from "@/features/talk/agent/memory/memoryRecall";
import { asksOfNight, mayAskOfNight, SURE_OF_NIGHTS } from "@/features/talk/agent/nights/nightQuestion";
import { type AgentToolMatch, resolveAgentTool, toolForHeard } from "@/features/talk/agent/registry";
import type { HeardRequest, RequestLabel } from "@/features/talk/agent/requests/learnt/requestLabels";
import { NUMBER } from "@/features/talk/agent/requests/numbers";
import { splitReadAndExplainRequest, withoutTakenBack } from "@/features/talk/agent/requests/requestClauses";
import { beginsNight, SAYS_GOODNIGHT } from "@/features/talk/agent/sound/goodnight";
import { soundPlayTool } from "@/features/talk/agent/sound/sound";
import type { ConsultSession } from "@/features/talk/consult/consultTypes";
import { matchesPendingOption } from "@/features/talk/consult/continuation";
import { type ConsultControl, classifyConsultControl } from "@/features/talk/consult/controls";
import { creativeTools, detectToolTrigger, getCreativeTool } from "@/features/talk/creativeTools/creativeTools";
import type { ChatMessage } from "../model/chatTypes";
import { namesComplaint } from "../routing/intentClassifier";
import { findRequest, findRequestAtEnd, findWish, SURE } from "./heardRequests";
import { holdsTale } from "./holdsTale";
import { asksToKeepElsewhere, readHeardCommand, readMemoryCommand } from "./memoryCommands";
import { tellsWeather } from "./onlyTells";
import { hearInTalk, isSaidToSound, isSoundThere, tellsOfSleeper, wantsHerSofter } from "./saidToSound";
import { goesOnTelling } from "./toldLately";
import type { Wants, Wish } from "./wantsTypes";
import { wayToSleep } from "./wayToSleep";

const PLAINLY = { requireExplicitIntent: true };

/** "店里今天不忙", "下雨": what the weather is like there, unless he lies awake. */
const tellsOfWeather = (words: string, told: readonly string[]): boolean =>
  told.length > 0 && tellsWeather(words) && findRequest(told.at(-1) ?? "") === null;

/** In silence "下雨，手机屏幕失灵" begins no rain. */
const isMeantForSound = (words: string, text: string, { told }: Standing): boolean =>
  isSoundThere() || (!tellsOfWeather(words, told) && (hearInTalk(words)?.sureness ?? 0) > goesOnTelling(text, told));

/** How the consultation stands when a message is read, and what was said before it. */
export interface Standing {
  active: ConsultSession | null;
  hasCase: boolean;
  history: readonly ChatMessage[];
  /** What he has told this evening; nothing where the message was put in words that are surely a wish. */
  told: readonly string[];
}

const asHeard = (words: string): AgentToolMatch => ({
  tool: soundPlayTool,
  args: { text: words, message: words, heardAs: "sound_change" },
  isInPassing: false,
});

function forSound(words: string): AgentToolMatch {
  const plain = resolveAgentTool(words, PLAINLY);
  return plain?.tool === soundPlayTool ? plain : asHeard(words);
}

/** What the learnt ear takes a message for. */
function heardWish(words: string, asked: HeardRequest): Wish | null {
  const label = asked.label === "sleep_help" ? wayToSleep(words) : asked.label;
  if (!label) return null;
  const heard = { ...asked, label };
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

/**
 * "Let's stop here", and in an active case "I'm off to bed, good night", unless it is one of the answers that the case offers; and who
 * wonders what on earth she is asking wants no further question.
 */
function readControl(words: string, { active, hasCase }: Standing): ConsultControl | null {
  const control = classifyConsultControl(words, hasCase);
  if (control || !active || matchesPendingOption(active, words)) return control;
  if (scoldsHer(words)) return "pause";
  const heard = findRequest(words);
  return heard?.label === "leave" && heard.sureness >= SURE ? "pause" : null;
}

/** Whoever asks outright to keep a dream means it, in an open consultation, too. */
function keptElsewhere(words: string, label: RequestLabel): Wish | null {
  const wish = heardWish(words, { label, sureness: 1 });
  return wish && { ...wish, isPlain: true };
}

/** What the nights tell themselves: "I kept waking on Sunday, for how long altogether?" asks for no advice. */
const TOLD_BY_NIGHTS = /睡不[着好深沉]|醒|呼噜|打呼|[打扯]?鼾/g;

/** "How did I sleep? My chest feels tight": the nights are shown, and the complaint is answered, asked or only told. */
function splitAtHealthQuestion(text: string, asked: AgentToolMatch | null): { read: string; question: string } | null {
  const asks = (words: string) => resolveAgentTool(words, PLAINLY)?.tool.isReadable;
  // "When I fell asleep I'd rather not know, my heart races" only sounds like a question in its parts.
  const found = asked?.tool.isReadable && findClauses(text).find(({ words }) => asks(words));
  if (!found) return null;
  const { words: read, at } = found;
  const question = (text.slice(0, at) + text.slice(at).replace(read, "")).replace(/^[\s，,。；;！!？?]+/, "");
  const complaint = question.replace(TOLD_BY_NIGHTS, "");
  const isAnswered = namesComplaint(complaint) || (adviseOnHealth(complaint) !== null && !mayAskOfNight(question));
  return isAnswered ? { read, question } : null;
}

/** What a tool is to show first, and what Velmo answers then. */
const splitRequest = (text: string, asked: AgentToolMatch | null): { read: string; question: string } | null =>
  splitReadAndExplainRequest(text) ?? splitAtHealthQuestion(text, asked);

/** What a text asks for in words that rules know: of the memory, the consultation, a tool (`asked`) or a card, in this order. */
function askedPlainly(
  words: string,
  standing: Standing,
  asked: AgentToolMatch | null = resolveAgentTool(words, PLAINLY),
): Wish | null {
  const isPlain = true;
  const command = readMemoryCommand(words, standing.history, standing.told);
  if (command) return { to: "memory", words, isPlain, command };
  const control = readControl(words, standing);
  if (control) return { to: "case", words, isPlain, control };
  const split = splitRequest(words, asked);
  const reading = split && resolveAgentTool(split.read, PLAINLY);
  if (reading?.tool.isReadable) return { to: "tool", words, isPlain, match: reading, question: split?.question };
  if (asked && asked.tool !== soundPlayTool) return { to: "tool", words, isPlain, match: asked };
  const tool = getCreativeTool(detectToolTrigger(words) ?? "");
  if (tool) return { to: "card", words, isPlain, tool };
  // "Don't forget to wake me" is no memory.
  const toKeep = asksToKeepElsewhere(words, standing.told);
  return toKeep && keptElsewhere(words, toKeep);
}

/** What the learnt ears take a text for: after what was kept, after nights, or for any other request. */
function heardOf(words: string, { told }: Standing): Wish | null {
  // "When is my mother's birthday" asks for no night, where that was kept.
  if (asksForKept(words)) return heardWish(words, { label: "recall", sureness: 1 });
  const asksNight = asksOfNight(words);
  if (asksNight >= SURE_OF_NIGHTS && asksNight > goesOnTelling(words, told) && !asksAfterTold(words))
    return heardWish(words, { label: "nights", sureness: 1 });
  const heard = findWish(words, told);
  return heard && heardWish(words, heard);
}

/** "哈哈你还挺会逗。给我讲个故事吧": what the end of a message wants, whatever stands before it. */
function heardAtEnd(text: string, { told }: Standing): Wish | null {
  const found = findRequestAtEnd(text, told);
  return found && heardWish(found.words, found.heard);
}

/** The end of what one tells sounds like a word to the rain now and then. */
const SURE_OF_SOUND = 0.9;
/** "我去睡了，雨声一小时后停": what of a message is for the sound that plays. */
const forSoundAtEnd = (text: string): string | undefined =>
  isSoundThere() ? endsOf(text).find((end) => (hearInTalk(end)?.sureness ?? 0) >= SURE_OF_SOUND) : undefined;

/** What a text wants beside the sound. */
const readOther = (words: string, standing: Standing): Wish | null =>
  askedPlainly(words, standing) ?? heardOf(words, standing);

/** "没啥，就是高兴" asks nothing. */
const NOTHING = /(?<!有)没(?:啥|什么)/g;
/** Whoever tells of a loss or how he feels, or asks something, is answered, whatever else he wants. */
const wantsWords = (words: string): boolean =>
  asksSomething(words.replace(NOTHING, "")) || tellsOfLoss(words) || soundsHurt(words);

/** What is said to the sound, and what to Velmo. */
interface Parts {
  sound: string;
  rest: string;
}

/** "Breathe with me, two minutes": how long is said of what stands before it. */
const MERE_LENGTH = new RegExp(
  `^(?:就|只|先|大概)?(?:半个?|${NUMBER}个?半?)(?:分钟?|小时|钟头?)(?:就[行好够]|左右|吧)?$`,
);

/** "早上浇浇花，听听戏", "下雨嘛，没人出来": in silence, what only goes on with his day begins no sound. */
const tellsOfDay = (words: string, before: string | undefined, next: string | undefined): boolean => {
  if (isSoundThere()) return false;
  if (before !== undefined) return findRequest(before) === null && hearInTalk(`${before}，${words}`) === null;
  return tellsWeather(words) && next !== undefined && findRequest(next) === null;
};

/** "Off with it, tell me a story": each clause for itself. */
function partClauses(text: string): Parts | null {
  const clauses = findClauses(text);
  const forSound: typeof clauses = [];
  for (const [index, clause] of clauses.entries()) {
    const before = clauses[index - 1];
    const isOfBefore = before !== undefined && MERE_LENGTH.test(plainText(clause.words));
    const isSaid = isSaidToSound(clause.words) && !tellsOfDay(clause.words, before?.words, clauses[index + 1]?.words);
    if (isOfBefore ? forSound.includes(before) : isSaid) forSound.push(clause);
  }
  const others = clauses.filter((clause) => !forSound.includes(clause));
  const join = (parts: typeof clauses) => parts.map(({ words }) => words).join("，");
  return forSound.length && others.length ? { sound: join(forSound), rest: join(others) } : null;
}

/** "My mother's birthday is on the eighth, note that": what follows is no part of it. */
const ENDS_TALE = /\S{2}.*记(?:住|着|得|下来?|一?下)[吧啊呀哈哦呢了]*$/;

/** A tale stays as it was told: what stands before it may be said to the sound, and what follows its end. */
function partTale(text: string): Parts | null {
  const clauses = findClauses(text);
  const first = clauses.find(({ words }) => !isSaidToSound(words));
  if (first && first !== clauses[0]) return { sound: text.slice(0, first.at), rest: text.slice(first.at).trim() };
  const last = clauses.at(-1);
  const tale = text.slice(0, last?.at).replace(/[\s，,。；;！!]+$/, "");
  if (!last || !ENDS_TALE.test(plainText(tale))) return null;
  const isForSound = (hearInTalk(last.words)?.isForSound ?? 0) >= SURE;
  return isForSound ? { sound: last.words, rest: tale } : null;
}

/** What is said to both in one breath. Null where all is one matter: "leave the rain on, I'm getting his bottle". */
function readBoth(text: string, isTale: boolean, standing: Standing): Wants | null {
  const parts = isTale ? partTale(text) : partClauses(text);
  if (!parts) return null;
  const { sound, rest } = parts;
  // "兄弟，有火吗", in a tale, asks for no fire.
  if (!isMeantForSound(sound, text, standing) || (!isSoundThere() && isSurelyTalk(text))) return null;
  const other = readOther(rest, standing);
  const isTold = !other && wantsWords(plainText(rest)) && hearInTalk(rest) === null;
  return other || isTold ? { request: rest, sound: forSound(sound), other, ...(isTold && { told: rest }) } : null;
}

/**
 * What a message in full words wants. What is said to the sound and to Velmo in one breath is both done; else the first of these
 * has it: words that rules know, the sound, what the learnt ears hear, and a good night, which starts the sound of the night.
 */
export function readWants(request: string, standing: Standing): Wants {
  const isTale = holdsTale(request);
  const text = isTale ? request : withoutTakenBack(request);
  const both = readBoth(text, isTale, standing);
  if (both) return both;
  const alone = (other: Wish | null, sound: AgentToolMatch | null = null): Wants => ({ request: text, sound, other });
  if (isTale) return alone(readOther(text, standing));
  // Nobody in danger is wished a good night: he is answered, whatever else he wants of the sound.
  if ((beginsNight(text) || SAYS_GOODNIGHT.test(text)) && isCareful())
    return { ...alone(null, isSaidToSound(text) ? asHeard(text) : null), told: text };
  const asked = resolveAgentTool(text, PLAINLY);
  const plain = askedPlainly(text, standing, asked);
  // "Pause" is said to the rain, though a consultation is open, too.
  if (plain && !(plain.to === "case" && isSaidToSound(text))) return alone(plain);
  const isGoodnight = beginsNight(text) && !tellsOfSleeper(text);
  const isForSound = asked?.tool === soundPlayTool && !wantsHerSofter(asked);
  const forNight = isForSound && (!asked.isInPassing || isGoodnight) ? asked : null;
  if ((forNight && !forNight.isInPassing) || (isSaidToSound(text) && isMeantForSound(text, text, standing))) {
    const isLoss = tellsOfLoss(plainText(text));
    return { ...alone(null, forSound(text)), ...(isLoss && { told: text }) };
  }
  const end = forSoundAtEnd(text);
  if (end) return alone(null, forSound(end));
  // "I'm off to bed" gives no sound to somebody who wants a story.
  const heard = heardOf(text, standing) ?? heardAtEnd(text, standing);
  return heard ? alone(heard) : alone(null, forNight);
}
