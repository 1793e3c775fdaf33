import { isInMainland } from "@/core/emergencyCall";
import { once } from "@/core/learnt";
import { toSimplified } from "@/core/simplified";
import { CRISIS_NUMBERS } from "@/features/mind/cbti/copy/crisisNumbers";
import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { pickFresh } from "@/features/mind/velmo/said/pickAnswer";
import { type DangerName, type Reason, reasonOf } from "@/features/talk/safety/dangers";
import { hearTurn, type Turn } from "@/features/talk/safety/learnt/afterAlarm";
import { isRecent } from "../routing/dangerEarMemory";
import { LINES_OF } from "./dangers/allDangers";
import type { DangerLines } from "./dangers/dangerLines";

const { ambulance, police, hotline } = CRISIS_NUMBERS;

export const tellToCall = (): string => (isInMainland() ? `打 ${ambulance}` : "打当地急救电话");
export const tellToCallPolice = (): string => (isInMainland() ? `打 ${police}` : "打当地报警电话");
const tellOfFire = (): string => (isInMainland() ? "打 119" : "打当地火警电话");

const withNumbers = (line: string): string =>
  line
    .replace("{hotline}", hotline)
    .replaceAll("{call}", tellToCall())
    .replaceAll("{police}", tellToCallPolice())
    .replaceAll("{fire}", tellOfFire());

/** The way to help, said once more behind each line that doesn't name it: he may have put its card away. */
const HELP: Readonly<Record<Reason, string>> = {
  ...{ acute_symptom: "现在就{call}。", overdose: "现在就{call}。" },
  ...{ self_harm: "撑不住就{call}。", violence: "有危险就{police}。" },
};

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
const SLOT_OF: Partial<Record<Turn, Slot>> = {
  ...{ why: "why", may: "may", later: "later", how: "tell", done: "done", worse: "worse" },
};
/** In this order she tells all that there is to know, to who only tells on. */
const IN_ORDER: readonly Slot[] = ["first", "may", "why", "tell", "later"];

/** What she has said of dangers, so that he hears none of it twice as long as an alarm counts; the next time it is all new to him. */
const given = createScopedValue<readonly { line: string; at: number }[]>([]);
const givenLately = (): string[] =>
  given
    .get()
    .filter(isRecent)
    .map(({ line }) => line);
const isNew = (line: string): boolean => !givenLately().includes(line);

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

/** Not to be said once more to whoever has called. */
const NAMES_HELP = /\{\w+\}/;

interface Manner {
  opening?: string;
  hasCalled?: boolean;
  /** What he asks: "能吃阿司匹林吗" wants the line on aspirin. */
  asked?: string;
  touched?: number;
  /** It gets worse: the way to help comes before all else. */
  isWorse?: boolean;
}

/** The next line of these slots that he hasn't heard of late; else the one that he heard longest ago. */
function sayNext(
  danger: DangerName,
  slots: readonly Slot[],
  { opening = "", hasCalled = false, asked = "", touched = TOUCHED.may, isWorse = false }: Manner = {},
): string {
  const all = slots.flatMap((slot) => linesIn(danger, slot));
  const others = all.filter((line) => !(hasCalled && NAMES_HELP.test(line)));
  const lines = others.length ? others : all;
  const worth = (line: string): number => touches(line, asked, touched);
  const fitting = lines.filter(isNew).toSorted((one, other) => worth(other) - worth(one));
  const line = fitting[0] ?? pickFresh(lines, givenLately());
  const at = Date.now();
  given.set([...given.get().filter(isRecent), { line: opening, at }, { line, at }]);
  const isNamed = hasCalled || NAMES_HELP.test(line) || slots.includes("asks");
  const help = isNamed ? "" : (LINES_OF[danger].help ?? HELP[reasonOf(danger)]);
  return opening + withNumbers(isWorse && help.startsWith(NOW) ? help + line : line + help);
}

/** Nothing is sure yet: a question. Who has heard anything of the danger hears what it may be. */
export function askOf(danger: DangerName): string {
  const isFirst = ["asks" as const, ...IN_ORDER].every((slot) => linesIn(danger, slot).every(isNew));
  return sayNext(danger, isFirst ? ["asks"] : IN_ORDER);
}

/** What it is, and what comes first. */
export const tellOf = (danger: DangerName): string => sayNext(danger, IN_ORDER);

/** To who plays it down: the reason. */
export const explain = (danger: DangerName): string => sayNext(danger, ["why", ...IN_ORDER]);

/** What Velmo says of a danger to these words. `isThere`: it is no mere question any more. */
export function speakOf(
  danger: DangerName,
  words: string,
  { isThere, hasCalled, isAlarmedAnew }: { isThere: boolean; hasCalled: boolean; isAlarmedAnew: boolean },
): string {
  const heard = hearTurn(words);
  // Where nothing is sure yet, nothing gets worse.
  const turn = heard === "worse" && !isThere ? undefined : heard;
  const isWorse = turn === "worse" && !hasCalled;
  const slot = turn === "worse" && hasCalled ? "done" : turn && SLOT_OF[turn];
  if (slot && linesIn(danger, slot).some(isNew))
    return sayNext(danger, slot === "may" ? [slot, hasCalled ? "done" : "worse"] : [slot], {
      hasCalled,
      ...((slot === "may" || slot === "why") && { asked: toSimplified(words), touched: TOUCHED[slot] }),
    });
  if (!isThere && !slot) return askOf(danger);
  // Who has called needs no more reasons; who tells of another sign hears first what comes first.
  const before: readonly Slot[] = hasCalled ? ["done"] : isAlarmedAnew ? ["first", "worse"] : [];
  const openings = turn && OPENS[turn];
  return sayNext(danger, [...new Set([...before, ...IN_ORDER])], {
    hasCalled,
    isWorse: isWorse || isAlarmedAnew,
    opening: openings && pickFresh(openings, givenLately()),
  });
}
