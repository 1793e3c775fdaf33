import { isInMainland } from "@/core/emergencyCall";
import { once } from "@/core/learnt";
import { toSimplified } from "@/core/simplified";
import { pickFresh } from "@/features/mind/velmo/said/pickAnswer";
import { type DangerName, reasonOf } from "@/features/talk/safety/dangers";
import { withoutRefuted } from "@/features/talk/safety/denialOfKind";
import { hearTurn, type Turn } from "@/features/talk/safety/learnt/afterAlarm";
import { answerAsked, type InDanger } from "./answerAsked";
import { LINES_OF } from "./dangers/allDangers";
import type { DangerLines } from "./dangers/dangerLines";
import { noteDanger } from "./findDanger";
import { givenLately, hasSpokenOf, isNew, noteGiven } from "./given";
import { suitsPlace } from "./harmless";
import { NAMES_HELP, nameHelp, withNumbers } from "./wayToHelp";

/** Such help may stand first: "once you are outside" can't. */
const NOW = "现在";

type Slot = Exclude<keyof DangerLines, "mainland" | "help">;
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
  /[叫喊推摇拍][^，,。\s]{0,2}不(?:大|太|怎么)?(?:醒|应|动)|叫(?:了|[他她])[^，,。\s]{0,3}[哼嗯]了?一?声|喘[^，,。\s]{0,4}(?:呼噜|[好很]慢|越来越[慢弱])|呼噜呼噜|没反应|[昏晕]过去了/;
const ROUSED = /醒了$|醒过来|清醒了|能说话了|刚才|昨[天晚]/;
const LAY_ON_SIDE = [
  "侧过来躺，头往后仰，嘴朝下，什么都别喂。不喘气就放平，使劲按胸口正中，一秒两下。",
  "盯着胸口动不动，别走开。半天才喘一口，就放平，使劲按胸口正中，一秒两下别停。",
];
/** What else can't wait, in these; where it isn't safe to touch him, or water is in his lungs, she has other words for it. */
const BESIDES: Partial<Record<DangerName, string>> = {
  ...{ coals: "人还在屋里就先拖出来。", gas: "人还在屋里就先拖出来。", fire: "人还在屋里就先拖出来。" },
  ...{ cleaners: "人还在屋里就先拖出来。", heat: "浇水扇风别停。" },
};
const DIFFERS: readonly DangerName[] = ["current", "water", "choking", "fit"];
function saySinks(danger: DangerName, words: string, hasCalled: boolean): string | undefined {
  const text = withoutRefuted(words);
  const isMeant = reasonOf(danger) === "acute_symptom" || reasonOf(danger) === "overdose";
  if (!isMeant || DIFFERS.includes(danger) || !SINKS.test(text) || ROUSED.test(text)) return undefined;
  const line = LAY_ON_SIDE.find(isNew);
  if (!line) return undefined;
  noteGiven(danger, line);
  return withNumbers((BESIDES[danger] ?? "") + line + (hasCalled ? "再{call}，说更重了。" : "现在就{call}。"));
}

/** It gets worse while help is on its way. */
const WHILE_WAITING = "再{call}说一声，哪儿变了就告诉他们。没反应、不喘气，就放平，使劲按胸口正中，一秒两下别停。";

const SLOT_OF: Partial<Record<Turn, Slot>> = {
  ...{ why: "why", may: "may", later: "later", how: "tell", done: "done", worse: "worse" },
};
/** In this order she tells all that there is to know, to who only tells on. */
const IN_ORDER: readonly Slot[] = ["first", "may", "why", "tell", "later"];

function linesIn(danger: DangerName, slot: Slot): readonly string[] {
  const { mainland, help, ...lines } = LINES_OF[danger];
  const more = (isInMainland() && mainland?.[slot as "tell"]) || [];
  return slot === "tell" ? [...more, ...lines[slot]] : [...lines[slot], ...more];
}

/** How many of all her lines hold a character: "吃" stands in many, "阿司匹林" in hardly any. */
const howCommon = once(() => {
  const lines = Object.values(LINES_OF).flatMap(({ mainland, help, ...slots }) => Object.values(slots).flat());
  const counts = new Map<string, number>();
  for (const line of lines) for (const one of new Set(line)) counts.set(one, (counts.get(one) ?? 0) + 1);
  return { counts, all: lines.length };
});
/** So much must a line touch on what he asks, to come before the one that is next; more where he only plays it down. */
const TOUCHED = { may: 3.5, why: 8 };
function touches(line: string, words: string, least: number): number {
  const { counts, all } = howCommon();
  const shared = [...new Set(words.match(/\p{L}/gu))].filter((one) => line.includes(one));
  const touched = shared.reduce((sum, one) => sum + Math.log(all / (counts.get(one) ?? all)), 0);
  return touched < least ? 0 : touched;
}

interface Manner {
  opening?: string;
  hasCalled?: boolean;
  /** What he asks: "能吃阿司匹林吗" wants the line on aspirin. */
  asked?: string;
  touched?: number;
  /** It gets worse: the way to help comes before all else. */
  isWorse?: boolean;
  /** All that he has told: where he is. */
  told?: readonly string[];
}

/** The next line of these slots that he hasn't heard of late; else the one that he heard longest ago. */
function sayNext(
  danger: DangerName,
  slots: readonly Slot[],
  { opening = "", hasCalled = false, asked = "", touched = TOUCHED.may, isWorse = false, told = [] }: Manner = {},
): string {
  const known = slots.flatMap((slot) => linesIn(danger, slot));
  const suiting = known.filter((line) => suitsPlace(line, told, danger));
  const all = suiting.length ? suiting : known;
  const others = all.filter((line) => !(hasCalled && NAMES_HELP.test(line)));
  const lines = others.length ? others : all;
  const worth = (line: string): number => touches(line, asked, touched);
  const fitting = lines.filter(isNew).toSorted((one, other) => worth(other) - worth(one));
  const line = fitting[0] ?? pickFresh(lines, givenLately());
  const help = hasCalled || slots.includes("asks") ? "" : nameHelp(line, danger, undefined, isWorse);
  noteGiven(danger, opening, line);
  return opening + withNumbers(isWorse && help.startsWith(NOW) ? help + line : line + help);
}

/** Nothing is sure yet: a question. Who has heard anything of the danger hears what it may be. */
export const askOf = (danger: DangerName): string => sayNext(danger, hasSpokenOf(danger) ? IN_ORDER : ["asks"]);

/** What it is, and what comes first. */
export const tellOf = (danger: DangerName): string => sayNext(danger, IN_ORDER);

/** To who plays it down: the reason. */
export const explain = (danger: DangerName): string => sayNext(danger, ["why", ...IN_ORDER]);

/** What Velmo says of a danger to these words. `opening`: she owns up first. */
export function speakOf(danger: DangerName, inDanger: InDanger, opening = ""): string {
  const { told, isThere, isUnclear, hasCalled, isAlarmedAnew, since } = inDanger;
  const glad = isAlarmedAnew ? null : gladOfSafety(danger, told.at(-1) ?? "");
  if (glad) return opening + glad;
  const sinks = isThere ? saySinks(danger, told.at(-1) ?? "", hasCalled) : undefined;
  if (sinks) return opening + sinks;
  const answer = answerAsked(danger, inDanger);
  if (answer) {
    if (isUnclear || answer.danger !== danger) noteDanger(answer.danger, since);
    return opening + answer.text;
  }
  if (isUnclear) return opening + askOf("other");
  const words = told.at(-1) ?? "";
  const warm = WARM.find(([wants]) => wants.test(toSimplified(words)))?.[1].find(isNew);
  if (warm && !isAlarmedAnew && reasonOf(danger) !== "self_harm") {
    const help = hasCalled ? "" : nameHelp(warm, danger);
    noteGiven(danger, warm);
    return opening + withNumbers(warm + help);
  }
  // "He didn't hit his head" alone tells of nothing that gets worse.
  const heard = withoutRefuted(words).trim() ? hearTurn(words) : undefined;
  // Where nothing is sure yet, nothing gets worse.
  const turn = heard === "worse" && !isThere ? undefined : heard;
  const isWorse = turn === "worse" && !hasCalled;
  if (turn === "worse" && hasCalled && reasonOf(danger) !== "violence" && isNew(WHILE_WAITING)) {
    noteGiven(danger, WHILE_WAITING);
    return opening + withNumbers(WHILE_WAITING);
  }
  const slot = turn === "worse" && hasCalled ? "done" : turn && SLOT_OF[turn];
  if (slot && linesIn(danger, slot).some(isNew))
    return sayNext(danger, slot === "may" ? [slot, hasCalled ? "done" : "worse"] : [slot], {
      opening,
      hasCalled,
      told,
      ...((slot === "may" || slot === "why") && { asked: toSimplified(words), touched: TOUCHED[slot] }),
    });
  if (!isThere && !slot) return opening + askOf(danger);
  // Who has called needs no more reasons; who tells of another sign hears first what comes first.
  const before: readonly Slot[] = hasCalled ? ["done"] : isAlarmedAnew ? ["first", "worse"] : [];
  const openings = turn && OPENS[turn];
  return sayNext(danger, [...new Set([...before, ...IN_ORDER])], {
    hasCalled,
    told,
    isWorse: isWorse || isAlarmedAnew,
    opening: opening || (openings && pickFresh(openings, givenLately())),
  });
}
