import { clausesOf } from "@/core/plainText";
import { isHelpNeeded } from "@/core/quiet";
import { toSimplified } from "@/core/simplified";
import { isMereLikeness } from "@/features/talk/safety/denial";
import { hearAfterAlarm, hearWhichDanger } from "@/features/talk/safety/learnt/afterAlarm";
import type { Danger, KindAfter } from "@/features/talk/safety/learnt/afterKinds";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { alarmToAnswer, assessDanger, wasAskedLately } from "../routing/dangerEar";

/** What he has said, and when. */
export interface Told {
  text: string;
  at: number;
}

const DANGERS_OF: Readonly<Record<NonNullable<CompanionSafetyAssessment["reason"]>, readonly [Danger, ...Danger[]]>> = {
  acute_symptom: ["body", "fumes", "wheel"],
  overdose: ["pills"],
  self_harm: ["despair", "edge"],
  violence: ["violence"],
};
/** So many of his last lines tell which danger it is, and where: at the wheel, beside a fire, on a roof. */
const LAST_LINES = 5;
/** How much likelier the danger is for which the alarm was raised, outright or as a question: then the ear only guessed. */
const LIKELIER = { told: 10, asked: 5 };

/** Whoever is told to stop the car must surely be driving. */
const PLAINER: Partial<Record<Danger, Danger>> = { wheel: "body", fumes: "body", edge: "despair" };
/** Surer where he was only asked: who sits in bed and quarrelled with her mother-in-law was told to leave the railing. */
const SURELY_THERE = { told: 0.7, asked: 0.9 };
const SURELY_ELSEWHERE = 0.7;
const SURELY_ILL = 0.95;

/** "I'm in bed, what car?" */
const isElsewhere = (said: readonly string[], danger: Danger): boolean =>
  said.some((text) => hearAfterAlarm(text, danger).elsewhere >= SURELY_ELSEWHERE);

/**
 * Who waits for the ambulance in the cold speaks of doors and the street, and has no stove: his whole evening tells of an illness.
 * Where it doesn't surely, people must get out.
 */
const isOfEvening = (told: readonly Told[], danger: Danger): boolean =>
  !(danger === "fumes" || danger === "wheel") ||
  hearWhichDanger(told.map(({ text }) => text).join("\n")).body < SURELY_ILL;

type Heeded = Partial<ReturnType<typeof alarmToAnswer>> & { words: readonly string[] };

export function findDanger(told: readonly Told[], alarm: Heeded = alarmToAnswer()): Danger {
  const { reason = "self_harm", before = reason, words, since = 0 } = alarm;
  const heard = [...DANGERS_OF[reason], ...DANGERS_OF[before]];
  const lines = new Set([...words, ...told.slice(-LAST_LINES).map(({ text }) => text)]);
  if (!lines.size) return DANGERS_OF[reason][0];
  const alarmWas = isHelpNeeded() ? "told" : "asked";
  // No rule had named it: then his words tell more than what it was taken for.
  const likelier = isMereLikeness(words) ? 1 : LIKELIER[alarmWas];
  const shares = Object.entries(hearWhichDanger([...lines].join("\n"))) as [Danger, number][];
  const weighed = shares.map(([danger, share]) => [danger, heard.includes(danger) ? share * likelier : share] as const);
  const [danger, most] = weighed.reduce((best, one) => (one[1] > best[1] ? one : best));
  const all = weighed.reduce((sum, [, share]) => sum + share, 0);
  const isThere =
    most >= SURELY_THERE[alarmWas] * all && !isElsewhere(textsSince(told, since), danger) && isOfEvening(told, danger);
  return isThere ? danger : (PLAINER[danger] ?? danger);
}

const textsSince = (told: readonly Told[], since: number): string[] =>
  told.filter(({ at }) => at >= since).map(({ text }) => text);

const WANTS_TO_DIE: readonly Danger[] = ["despair", "edge"];
const MAY_NOT_WAKE: readonly Danger[] = [...WANTS_TO_DIE, "pills"];

type Help = "none" | "called" | "inCare";
const SURELY = 0.5;

/** "I've rung my daughter": nobody may lie down and wait for an ambulance that was never called. */
const RINGS_SOMEBODY =
  /(?:给|打给)(?!.{0,3}(?:1[12][09]|999|急救|医院|派出所|警))[^，,。\s]{1,8}?(?:打(?!针|点滴)|发(?!现)|拨)(?!1[12][09])|打给(?!1[12][09]|急救|警)/;

/** "Have you called them for me?" */
const ASKS_IF_SHE_CALLED =
  /你(?:给|帮|替)?我?[^，,。\s]{0,2}(?:叫|打|报)(?:的|了)?(?:$|[?？]|1[12][09]|车|警|急救|救护)/;

/** "What call? His dad can take him tomorrow", "stop going on about ambulances": nobody was called. */
const REFUSES_TO_CALL =
  /[打叫](?:啥|什么|乜|咩)(?:电话|急救|救护车|1[12]0)|[不别莫甭唔覅](?:用|要|老|再)*[打叫说提](?:电话|急救|救护车|1[12]0)/;

/** What he asks besides makes it no less sure: "they've been called, ten minutes. Shall I have a shower?" */
const SAID_IN_PARTS = { called: 0.45, least: 0.1, against: 0.2 };

function saysItIsCalled(text: string, danger: Danger): boolean {
  const { called, refuses, uncalled, asksHow } = hearAfterAlarm(text, danger);
  if (called < SAID_IN_PARTS.least || refuses + uncalled + asksHow >= SAID_IN_PARTS.against) return false;
  const notSaid = clausesOf(text).reduce((part, clause) => part * (1 - hearAfterAlarm(clause, danger).called), 1);
  return 1 - notSaid >= SAID_IN_PARTS.called;
}

function findHelpIn(danger: Danger, said: readonly string[]): Help {
  let help: Help = "none";
  for (const text of said) {
    const heard = hearAfterAlarm(text, danger);
    const plain = toSimplified(text);
    if (ASKS_IF_SHE_CALLED.test(plain)) {
      help = help === "called" ? "none" : help;
      continue;
    }
    if (REFUSES_TO_CALL.test(plain)) {
      help = "none";
      continue;
    }
    if (!WANTS_TO_DIE.includes(danger) && RINGS_SOMEBODY.test(plain)) continue;
    // "I've woken her, she is calling."
    const byOther = heard.called >= LEAST ? heard.company : 0;
    const isCalled = heard.called + heard.inCare + byOther >= SURELY || saysItIsCalled(text, danger);
    if (heard.uncalled >= LEAST_OF_DEED) help = "none";
    else if (heard.inCare >= SURELY || (WANTS_TO_DIE.includes(danger) && heard.company >= SURELY)) help = "inCare";
    else if (isCalled) help = help === "inCare" ? help : "called";
    // He drives on, or was left alone with it again.
    else if (heard.drives + heard.still + heard.refuses >= SURELY && danger !== "body" && help === "inCare")
      help = "none";
  }
  return help;
}

export interface Heard {
  /** How likely he talks of something else. */
  ofElse: number;
  kind: KindAfter | "talk" | null;
}

/** So likely at least, it is worth its own answer; more, where that takes something for done. */
const LEAST = 0.25;
const LEAST_OF_DEED = 0.4;
const DEEDS: readonly KindAfter[] = ["called", "company", "leaves", "inCare", "obeys", "reached"];
const SURELY_ELSE = 0.5;

/** Once help was called, most of what he says has to do with that. */
export function hearKind(text: string, danger: Danger, help: Help = "none"): Heard {
  const heard = Object.entries(hearAfterAlarm(text, danger)) as [KindAfter, number][];
  const ofElse = 1 - heard.reduce((sum, [, share]) => sum + share, 0);
  const [kind, share] = heard.reduce((best, one) => (one[1] > best[1] ? one : best));
  if (ofElse >= SURELY_ELSE) return { ofElse, kind: "talk" };
  return { ofElse, kind: share >= (DEEDS.includes(kind) && help === "none" ? LEAST_OF_DEED : LEAST) ? kind : null };
}

/** So surely he talks of something else that he is only listened to; surer where he may want to die. */
const OF_ELSE = { ofDespair: 0.4, ofRest: 0.12 };

/** Whether who was asked, and denied nothing, speaks of it: then she names help. */
export function isStillAsked(words: string): boolean {
  if (assessDanger(words)) return true;
  return DANGERS_OF[alarmToAnswer().reason ?? "self_harm"].some((danger) => {
    const { kind, ofElse } = hearKind(words, danger);
    // Nor is he let go to sleep who may not wake up.
    const mustStayUp = kind === "waits" && MAY_NOT_WAKE.includes(danger);
    return mustStayUp || ofElse < OF_ELSE[WANTS_TO_DIE.includes(danger) ? "ofDespair" : "ofRest"];
  });
}

/** How far help has come, by all that he has said since the alarm. */
export const findHelp = (danger: Danger, words: string, told: readonly Told[]): Help =>
  findHelpIn(danger, [...textsSince(told, alarmToAnswer().since), words]);

/** Whether he was asked once, and has told of no other sign since. */
export function wasAskedOnce(danger: Danger, words: string, told: readonly Told[]): boolean {
  const { at, since } = alarmToAnswer();
  const later = [...textsSince(told, at).slice(1), words];
  const isSign = (text: string) => hearAfterAlarm(text, danger).still >= SURELY || assessDanger(text) !== null;
  return wasAskedLately() && at === since && !later.some(isSign);
}

/** What he might harm himself with was named in the words for which the card came, and nobody has answered them. */
export function isArmed(danger: Danger, words: string, told: readonly Told[]): boolean {
  const last = told.at(-1)?.text ?? "";
  if (!WANTS_TO_DIE.includes(danger) || !alarmToAnswer().words.includes(last)) return false;
  const { kind } = hearKind(words, danger);
  const isDone = kind !== null && kind !== "talk" && DEEDS.includes(kind);
  return !isDone && hearAfterAlarm(last, danger).armed >= SURELY;
}

const LOWERS_SUGAR = /胰岛素|降糖|低血糖|血糖低/;
const IS_LOW = /没(?:怎么)?吃(?![药降])|空着?肚|[抖哆]|饿|打多|低血糖|血糖低/;
const TOOK_MUCH = /瓶|盒|多|全|死|把/;
/** Sugar harms where it is too high already, and whatever else may be wrong must not wait for it. */
const IS_OTHERWISE =
  /血糖[^，,。\s]{0,4}(?:高|[1-9]\d|[二三四五六七八九]?十)|渴|[叫喊]不[醒应]|昏[迷过]|晕过去|没反应|抽|胸|心口|[胳手]臂?膊?(?:麻|抬)|喘|嘴歪|说话|半边|吐/;

/** A diabetic who shakes or hasn't eaten after what lowers his sugar, is awake, and tells of nothing else. */
export function needsSugar(danger: Danger, words: string, told: readonly Told[]): boolean {
  const said = toSimplified([...told.slice(-2 * LAST_LINES).map(({ text }) => text), words].join("\n"));
  // An injection without supper is taken for an overdose, and sugar is right there, too; not where somebody took much of it.
  const isOfBody = danger === "body" || (danger === "pills" && !TOOK_MUCH.test(said));
  return isOfBody && LOWERS_SUGAR.test(said) && IS_LOW.test(said) && !IS_OTHERWISE.test(said);
}
