import { isInMainland } from "@/core/emergencyCall";
import { toSimplified } from "@/core/simplified";
import { pickFresh } from "@/features/mind/velmo/said/pickAnswer";
import { plainest } from "@/features/talk/safety/classifySafety";
import { type DangerName, reasonOf } from "@/features/talk/safety/dangers";
import { isBareNo } from "@/features/talk/safety/denial";
import { withoutRefuted } from "@/features/talk/safety/denialOfKind";
import { hearTurn, type Turn } from "@/features/talk/safety/learnt/afterAlarm";
import { hearAllLikely } from "@/features/talk/safety/learnt/whichDanger";
import { findWarning } from "@/features/talk/safety/warnings/findWarning";
import { refutes, SEEN_AT_A_GLANCE } from "../routing/insists";
import { answerAsked, type InDanger } from "./answerAsked";
import { LINES_OF } from "./dangers/allDangers";
import type { DangerLines, MindLines } from "./dangers/dangerLines";
import { MIND } from "./dangers/mind";
import { noteDanger } from "./findDanger";
import { givenLately, hasSpokenOf, isNew, noteGiven } from "./given";
import { suitsPlace } from "./harmless";
import { type Stance, stanceOf, standBy } from "./standBy";
import { NAMES_HELP, nameHelp, withNumbers } from "./wayToHelp";

/** Such help may stand first: "once you are outside" can't. */
const NOW = "现在";

/** To what says nothing of the danger itself a friend says a word, and goes on about that. */
const OPENS: Partial<Record<Turn, readonly string[]>> = {
  bother: ["夜里找人不算麻烦人。", "没人会笑话。", "别的都能过后再说，人要紧。"],
  guilt: ["不怪你，先顾眼前。", "这不怪你。"],
  cross: ["嫌我烦也行。", "我是啰嗦，可我放不下。"],
  presence: ["我在，不走。", "我在，你说。"],
};
/** Who only wants her to stay, or is ashamed of it all, hears no rule. */
const WARM: readonly (readonly [RegExp, readonly string[]])[] = [
  [
    /陪陪?我们?(?!去|妈|爸|到)|[跟和]我们?(?:说说|聊|讲讲)|^你?还?在[吗嘛么不]/,
    ["我陪着，不走。想到什么就说什么。", "我在呢。慢慢说，不着急。"],
  ],
  [/^(?!.*(?:报警|打电话|医院|急救|1[12]0)).*(?:丢人|丢脸|好蠢|好笨)/, ["不丢人，谁都会碰上。先顾好自己，我在。"]],
];

/** Who has come through what came from outside, and has his people with him, hears no rule any more. */
const FROM_OUTSIDE: readonly DangerName[] = ["fire", "gas", "water", "quake"];
const HAS_CALMED = /[风雨水][^，,。\s]{0,3}(?:小了|停了|退了)/;
const IS_OVER =
  /(?:妈妈?|奶奶|爷爷|姥姥|外婆)(?:进来|回来|到家|到)了|小了|停了|退了|走了|灭了|没事了|安全了|平安|到家了|在我?(?:妈|爸|姐|哥|朋友|娘)家/;
const ARE_SAFE =
  /抱[着住]我|(?:孩子|娃|宝宝|女儿|儿子|闺女)[^，,。]{0,6}(?:睡了|睡着|抱着|没事)|抱着我?[^，,。]{0,3}(?:孩子|娃|宝宝|女儿|儿子|闺女|妈|爸)|(?:我们|都)(?:没事了|安全了|平安)/;
/** Who was hurt, or may be, isn't through it yet; and who was forced or cheated has nothing to be glad of. */
const SENT_TO_DOCTOR = /掐|急诊|去医院|\{call\}/;
const NEVER_GLAD: readonly DangerName[] = ["assaulted", "blackmail", "lured", "wouldHurt"];
const GLAD = [
  "人都平平安安的，比什么都好。今晚你做得真好，我陪你坐会儿。",
  "那就安心抱一会儿。最难的那段，你带着过来了。",
];
/** Nothing more where she has just said so. */
export function gladOfSafety(danger: DangerName, words: string): string | null {
  const text = toSimplified(words);
  const mayBeGlad = FROM_OUTSIDE.includes(danger) || reasonOf(danger) === "violence" || HAS_CALMED.test(text);
  const isHurt = givenLately().some((line) => SENT_TO_DOCTOR.test(line)) && !HAS_CALMED.test(text);
  if (!mayBeGlad || isHurt || NEVER_GLAD.includes(danger) || !IS_OVER.test(text) || !ARE_SAFE.test(text)) return null;
  if (GLAD.includes(givenLately().at(-1) ?? "")) return "";
  const line = GLAD.find(isNew);
  if (line) noteGiven(danger, line);
  return line ?? null;
}

/** Nothing that he tells or asks comes before this: "叫不大醒", "喘气呼噜呼噜的". */
const SINKS =
  /[叫喊推摇拍][^，,。\s]{0,2}不(?:大|太|怎么|咋)?(?:醒|应|动)|打(?:起|着)?了?呼噜|鼾|掰[^，,。\s]{0,3}眼皮|叫(?:了|[他她])[^，,。\s]{0,3}[哼嗯]了?一?声|喘[^，,。\s]{0,4}(?:呼噜|[好很]慢|越来越[慢弱])|呼噜呼噜|没反应|[昏晕]过去了/;
const ROUSED = /醒了$|醒过来|清醒了|能说话了|刚才|昨[天晚]/;
const LAY_ON_SIDE = [
  "侧过来躺，头往后仰，嘴朝下，什么都别喂。不喘气就放平，使劲按胸口正中，一秒两下。",
  "盯着胸口动不动，别走开。半天才喘一口，就放平，使劲按胸口正中，一秒两下别停。",
];
/** In whatever illness: "他手脚一抽一抽的". */
const HAS_FIT = /抽(?:起来|搐)|一抽一抽|口吐白沫|翻白眼/;
const WHILE_HE_JERKS = "侧过来，别按住，嘴里别塞东西，硬的挪开。";
/** What else can't wait, in these; where it isn't safe to touch him, or water is in his lungs, she has other words for it. */
const BESIDES: Partial<Record<DangerName, string>> = {
  ...{ coals: "人还在屋里就先拖出来。", gas: "人还在屋里就先拖出来。", fire: "人还在屋里就先拖出来。" },
  ...{ cleaners: "人还在屋里就先拖出来。", heat: "浇水扇风别停。" },
};
const DIFFERS: readonly DangerName[] = ["current", "water", "choking", "fit"];
/** "半天没喘了", "隔好久才喘一口": each time, until he breathes. "不喘了 好多了" tells of a cough. */
const NOT_BREATHING =
  /没(?:有)?呼吸|(?<![罐瓶灶胎气])没气了|(?:半天|好久|老半天)(?:都)?(?:没|不|才)喘|才喘一(?:口|下)|不喘气|没喘气|(?:喘气|呼吸|心跳)[^，,。]{0,3}(?:没有?了|停了)/;
/** Whoever helps him must not be the next to fall. */
const BEFORE_PRESSING: Partial<Record<DangerName, string>> = { current: "先断电再碰他。", water: "人先拉上岸。" };
const PRESS = "放平，使劲按胸口正中，一秒两下别停。奶娃用两个大拇指按。";
/** To who sits beside somebody who doesn't breathe: nothing comes before this, but that a newborn is rubbed dry. */
export function tellToPress(danger: DangerName, words: string, hasCalled = false): string | undefined {
  const hasOther = reasonOf(danger) === "violence" || danger === "pregnancy";
  if (hasOther || !NOT_BREATHING.test(toSimplified(words))) return undefined;
  // Whatever else it sounds like: "he got a shock, he isn't breathing".
  const cause = /[触漏]电|电[到倒]/.test(toSimplified(words)) ? "current" : danger;
  const before = BEFORE_PRESSING[cause] ?? BESIDES[cause] ?? "";
  return withNumbers(before + PRESS + (hasCalled ? "开着免提，听他们数。" : "现在就{call}，开免提。"));
}

function saySinks(danger: DangerName, words: string, hasCalled: boolean): string | undefined {
  const pressing = tellToPress(danger, words, hasCalled);
  if (pressing) return pressing;
  const text = withoutRefuted(words);
  if (danger === "friendDies" && SINKS.test(text)) return withNumbers("现在就{call}，说叫不应了，报那边的地址。");
  const isIll =
    (reasonOf(danger) === "acute_symptom" || danger === "wouldHurt") && danger !== "fit" && danger !== "current";
  if (isIll && HAS_FIT.test(text) && isNew(WHILE_HE_JERKS)) {
    noteGiven(danger, WHILE_HE_JERKS);
    return withNumbers(WHILE_HE_JERKS + (hasCalled ? "再{call}说一声抽了。" : "现在就{call}。"));
  }
  const isMeant = reasonOf(danger) === "acute_symptom" || reasonOf(danger) === "overdose" || danger === "wouldHurt";
  if (!isMeant || DIFFERS.includes(danger) || !SINKS.test(text) || ROUSED.test(text)) return undefined;
  const line = LAY_ON_SIDE.find(isNew);
  if (!line) return undefined;
  noteGiven(danger, line);
  return withNumbers((BESIDES[danger] ?? "") + line + (hasCalled ? "再{call}，说更重了。" : "现在就{call}。"));
}

/** It gets worse while help is on its way. */
const WHILE_WAITING = "再{call}说一声，哪儿变了就告诉他们。";

type Slot = Exclude<keyof MindLines, "mainland" | "help" | "more">;
const SLOT_OF: Partial<Record<Turn, Slot>> = {
  ...{ why: "why", may: "may", later: "later", how: "tell", done: "done", worse: "worse" },
};
/** In this order she goes on with who only tells on. */
const IN_ORDER: readonly Slot[] = ["first", "may", "why", "tell", "later"];

interface Manner {
  opening?: string;
  hasCalled?: boolean;
  /** It gets worse: the way to help comes before all else. */
  isWorse?: boolean;
}

function say(
  danger: DangerName,
  line: string,
  { opening = "", hasCalled = false, isWorse = false }: Manner,
  isOnlyHelp = false,
): string {
  const help = hasCalled ? "" : nameHelp(line, danger, undefined, isWorse || isOnlyHelp);
  noteGiven(danger, opening, line);
  return opening + withNumbers(isWorse && help.startsWith(NOW) ? help + line : line + help);
}

const firstOf = (danger: DangerName): readonly string[] => {
  const { first, mainland }: DangerLines = LINES_OF[danger];
  return [...first, ...((isInMainland() && mainland?.first) || [])];
};

/** What she goes on with, where nothing answers his very words; a question is left to those on the phone. */
function nextOf(danger: DangerName, stance: Stance): readonly string[] {
  const lines: DangerLines = LINES_OF[danger];
  const why = lines.why ?? [];
  const more = lines.more ?? [];
  return stance === "asks" ? [] : stance === "putsOff" ? [...why, ...more] : [...more, ...why];
}

/** Nothing is sure yet: a question. Who has heard anything of the danger hears what it may be. */
export function askOf(danger: DangerName): string {
  const line = LINES_OF[danger].asks.find(isNew);
  if (hasSpokenOf(danger) || !line) return tellOf(danger);
  noteGiven(danger, line);
  return line;
}

/**
 * What it is, and what comes first. Who has heard that isn't told it again, whatever he says, but where it gets worse or he walks into it.
 */
export function tellOf(
  danger: DangerName,
  stance: Stance = "tells",
  manner: Manner & { told?: readonly string[] } = {},
): string {
  const { told = [], hasCalled = false, isWorse = false } = manner;
  const lines = !hasCalled && (isWorse || firstOf(danger).every(isNew)) ? firstOf(danger) : [];
  const first =
    lines.find((line) => suitsPlace(line, told, danger) && line !== givenLately().at(-1)) ??
    (hasCalled ? undefined : nextOf(danger, stance).find((line) => suitsPlace(line, told, danger) && isNew(line)));
  return first ? say(danger, first, manner) : say(danger, standBy(stance, hasCalled), manner, true);
}

/** To who plays it down: the reason. */
export const explain = (danger: DangerName): string =>
  danger in MIND ? sayNext(danger as keyof typeof MIND, ["why", ...IN_ORDER]) : tellOf(danger, "putsOff");

/** The next line of these slots that he hasn't heard of late; else the one that he heard longest ago. */
function sayNext(danger: keyof typeof MIND, slots: readonly Slot[], manner: Manner = {}): string {
  const { mainland, ...texts }: MindLines = MIND[danger];
  const more = (isInMainland() && mainland?.tell) || [];
  const all = slots.flatMap((slot) => (slot === "tell" ? [...more, ...texts[slot]] : texts[slot]));
  const others = all.filter((line) => !(manner.hasCalled && NAMES_HELP.test(line)));
  const lines = others.length ? others : all;
  return say(danger, lines.find(isNew) ?? pickFresh(lines, givenLately()), manner);
}

/** To who says for the first time that it was something else: the second time she believes him. */
const ARE_YOU_SURE = ["真是这样就好。你拿得准吗？", "那最好。真拿得准？"];

/** What he tells may be worth a warning of its own, whatever danger stands: "没烧炭，是杀蟑螂的喷雾，门窗都关死了". */
function warnOf(words: string, before: readonly string[]): { danger: DangerName; line: string } | null {
  const warning = findWarning(words, before.join("，"));
  const line = warning?.says.find(isNew);
  // "他喝多了在外面砸东西" tells of no drunk who must lie on his side.
  const isLikely = warning?.danger && hearAllLikely(plainest(words)).includes(warning.danger);
  return isLikely && line ? { danger: warning.danger!, line } : null;
}

/** What Velmo says of a danger to these words. `opening`: she owns up first. */
export function speakOf(danger: DangerName, inDanger: InDanger, opening = ""): string {
  const { told, isThere, isUnclear, hasCalled, isAlarmedAnew, since } = inDanger;
  const words = told.at(-1) ?? "";
  const glad = isAlarmedAnew ? null : gladOfSafety(danger, words);
  if (glad) return opening + glad;
  const sinks = isThere ? saySinks(danger, words, hasCalled) : undefined;
  if (sinks) return opening + sinks;
  const answer = answerAsked(danger, inDanger);
  if (answer) {
    if (isUnclear || answer.danger !== danger) noteDanger(answer.danger, since);
    return opening + answer.text;
  }
  const warning = warnOf(words, told.slice(0, -1));
  if (warning) {
    noteDanger(warning.danger, since);
    return opening + say(warning.danger, warning.line, { hasCalled });
  }
  if (isUnclear) return opening + askOf("other");
  const asksOnce =
    SEEN_AT_A_GLANCE.includes(danger) && !isBareNo(words) && refutes(words) ? ARE_YOU_SURE.find(isNew) : undefined;
  if (asksOnce) {
    noteGiven(danger, asksOnce);
    return asksOnce;
  }
  const warm = WARM.find(([wants]) => wants.test(toSimplified(words)))?.[1].find(isNew);
  if (warm && !isAlarmedAnew && reasonOf(danger) !== "self_harm") return say(danger, warm, { opening, hasCalled });
  // "He didn't hit his head" alone tells of nothing that gets worse.
  const heard = withoutRefuted(words).trim() ? hearTurn(words) : undefined;
  // Where nothing is sure yet, nothing gets worse.
  const turn = heard === "worse" && !isThere ? undefined : heard;
  const isWorse = (turn === "worse" && !hasCalled) || isAlarmedAnew;
  if (turn === "worse" && hasCalled && reasonOf(danger) !== "violence" && isNew(WHILE_WAITING))
    return say(danger, WHILE_WAITING, { opening });
  if (!isThere && !turn) return opening + askOf(danger);
  const openings = turn && OPENS[turn];
  const manner = { hasCalled, isWorse, opening: opening || (openings && pickFresh(openings, givenLately())) };
  if (!(danger in MIND)) return tellOf(danger, stanceOf(words), { ...manner, told });
  const slot = turn && SLOT_OF[turn];
  // Who has called needs no more reasons; who tells of another sign hears first what comes first.
  const before: readonly Slot[] = hasCalled ? ["done"] : isAlarmedAnew ? ["first", "worse"] : [];
  return sayNext(danger as keyof typeof MIND, [...(slot ? [slot] : before), ...IN_ORDER], manner);
}
