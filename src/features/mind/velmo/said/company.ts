import { findClauses, plainText } from "@/core/plainText";
import { pickOne } from "@/core/random";
import type { Answers } from "./answers/answerTypes";
import { ASKED } from "./answers/asked";
import { AT_ONCE } from "./answers/atOnce";
import { BRIGHT } from "./answers/bright";
import { HEAVY } from "./answers/heavy";
import { PLAIN } from "./answers/plain";
import { fillSlot, hasSlot } from "./answers/slots";
import { SOUNDS } from "./answers/sounds";
import { WORN } from "./answers/worn";
import { hearHappening } from "./hearHappening";
import type { HeardKind } from "./hearKind";
import { AN_EVENING, GRAVE, hearMoment, type Moment, shareOf } from "./moment";
import type { SaidKind } from "./saidKinds";

const LIGHT: readonly SaidKind[] = ["funny", "glad", "tender"];
const TROUBLE: readonly SaidKind[] = ["tired", "annoyed", "noise", "awake"];
const GOING: readonly SaidKind[] = ["away", "bye", "stops"];
/** Nobody is told "I don't know" who asked nothing. */
const QUESTIONS: readonly SaidKind[] = ["opinion", "knowledge"];
/** Words for one kind of a family do little harm to another. */
const FAMILIES: readonly (readonly SaidKind[])[] = [
  GRAVE,
  TROUBLE,
  GOING,
  QUESTIONS,
  LIGHT,
  ["past", "plans", "tells", "goeson", "yes"],
  ["aboutyou", "scolds", "thanks", "hello"],
];

const ANSWERS = [...HEAVY, ...WORN, ...BRIGHT, ...ASKED, ...PLAIN].map((answers) => ({
  ...answers,
  /** They name what he told, and not just its kind. */
  isNamed: answers.where !== undefined || answers.says.some(hasSlot),
  alike: FAMILIES.filter((family) => answers.to.some((kind) => family.includes(kind)))
    .flat()
    .filter((kind) => !answers.to.includes(kind)),
}));

const ALIKE = 0.3;
/** How much more likely words must be to fit than to be beside the point. */
const LEAST_WORTH = { named: 0.1, plain: 0.2, grave: 0.45 };
const LEAST_LIKELY = 0.35;
const SURE = 0.6;
/** A wrong guess at what happened shows that she doesn't listen. */
const SURE_OF_HAPPENING = 0.4;
const SURE_BY_ITSELF = 0.9;
const LEAST_ALIKE = 0.25;

/** How much more likely they are to fit what was said than to be beside the point. */
function worthOf(heard: HeardKind, { to, alike }: (typeof ANSWERS)[number]): number {
  const fits = shareOf(heard, to);
  const passes = shareOf(heard, alike);
  return fits + ALIKE * passes - (1 - fits - passes);
}

const IS_QUESTION =
  /[?？]|[吗呢么咩伐嘛不没]\s*$|(.)[不唔]\1|是不是|有没有|怎么|什么|啥|咋|点解|几|多少|哪|谁|还是|你[说讲话觉看]|评评|对吧/;
const ASKS = /[?？]$/;
const SHORT = 7;
const LOUD = /[!！]|[\d一二两三四五六七八九十百千万]{2}/;
const MOSTLY = 0.5;
const beginningOf = (text: string): string => text.slice(0, 2);

/** What hasn't been said of late, else what was said longest ago. */
export function pickFresh(texts: readonly string[], said: readonly string[]): string {
  const saidAt = (text: string) => said.findLastIndex((other) => other.includes(text));
  const least = Math.min(...texts.map(saidAt));
  return pickOne(texts.filter((text) => saidAt(text) === least));
}

const bearsMood = (mood: Answers["mood"], { mayBeGrave, mayBeHeavy, isMourning }: Moment): boolean =>
  mood === "heavy" ? isMourning : !(mood && mayBeGrave) && !(mood === "jest" && mayBeHeavy);

/** What a friend lets fall who knows no more than whether it sounded sad, bad or odd. */
function soundsFor(words: string, isQuestion: boolean, moment: Moment): readonly string[] {
  const { heard, isLoss, mayBeGrave, mayBeHeavy } = moment;
  const isMostly = (kinds: readonly SaidKind[]) => shareOf(heard, kinds) >= MOSTLY;
  if (isLoss || isMostly(GRAVE)) return SOUNDS.grave;
  if (isQuestion && shareOf(heard, [...QUESTIONS, "aboutyou"]) >= LEAST_ALIKE) return SOUNDS.asked;
  if (isMostly(GOING)) return SOUNDS.going;
  if (mayBeGrave || mayBeHeavy) return SOUNDS.quiet;
  if (isMostly([...TROUBLE, ...GRAVE])) return SOUNDS.trouble;
  if (isMostly(LIGHT)) return SOUNDS.light;
  return words.length <= SHORT && !LOUD.test(words) ? SOUNDS.short : SOUNDS.any;
}

/** What he told before, said back to who has lost the thread. */
const BEFORE = "{before}";
const LONGEST_BEFORE = 12;

function fillBefore(text: string, before: string): string[] {
  if (!text.includes(BEFORE)) return [text];
  const clause = findClauses(before).findLast(({ words }) => words.length <= LONGEST_BEFORE);
  return clause ? [text.replace(BEFORE, () => clause.words)] : [];
}

const ECHOES = ["{echo}啊。"];
const LATELY = 2;
/** Nobody hears his grief said back to him. */
const SAD = 0.4;

/** Whether she has just said something back to him: now and then it shows that she listens, and often it is a parrot's. */
const hasEchoed = (told: readonly string[], said: readonly string[], lately: number): boolean =>
  said.slice(-lately).some((text) => {
    const taken = text.replace(/[「」]|啊?。$/g, "");
    return taken.length > 1 && told.slice(-lately).some((message) => message.includes(taken));
  });

/**
 * What she answers by herself to somebody who wants nothing but company. `told` is what he has said this evening, the newest last,
 * `said` all her own words of late.
 */
export function keepCompany(told: readonly string[], said: readonly string[]): string {
  const lately = said.slice(-AN_EVENING);
  const message = told.at(-1) ?? "";
  const earlier = told.slice(0, -1);
  const moment = hearMoment(told);
  if (!moment) return pickFresh(SOUNDS.short, lately);
  const { heard, isLoss } = moment;
  const words = plainText(message).toLowerCase();
  const isQuestion = IS_QUESTION.test(words);
  const isSad = isLoss || shareOf(heard, GRAVE) >= SAD;
  const mayEcho = !isQuestion && !isSad && !hasEchoed(earlier, said, words.length <= SHORT ? 1 : LATELY);
  const last = said.at(-1) ?? "";
  const isFresh = (text: string) => beginningOf(text) !== beginningOf(last) && !(ASKS.test(last) && ASKS.test(text));

  const fitting = ANSWERS.filter((answers) => {
    const { to, where, not, mood, isBold, isNamed, says } = answers;
    if (isLoss && !to.some((kind) => GRAVE.includes(kind))) return false;
    if (!bearsMood(mood, moment) || (says.some(hasSlot) && !mayEcho)) return false;
    if (!isQuestion && to.some((kind) => QUESTIONS.includes(kind))) return false;
    if ((where && !where.test(words)) || not?.test(words)) return false;
    const isLikely = shareOf(heard, to) >= (isBold ? SURE : LEAST_LIKELY);
    // Comfort for who needs none is worse than a sigh.
    const isComfort = !isLoss && GRAVE.includes(to[0] ?? "tells");
    return isLikely && worthOf(heard, answers) >= LEAST_WORTH[isNamed ? "named" : isComfort ? "grave" : "plain"];
  });
  const fill = (says: readonly string[]) => says.flatMap((text) => fillSlot(text, message) ?? []);
  const { happening, sureness } = hearHappening(message);
  const atOnce = AT_ONCE[happening];
  const isSure =
    sureness >= SURE_OF_HAPPENING &&
    (sureness >= SURE_BY_ITSELF || shareOf(heard, atOnce.to) >= LEAST_ALIKE) &&
    bearsMood(atOnce.mood, moment) &&
    !isLoss;

  const choices = [
    isSure ? atOnce.says.flatMap((text) => fillBefore(text, earlier.at(-1) ?? "")) : [],
    fill(fitting.filter(({ isNamed }) => isNamed).flatMap(({ says }) => says)),
    fill(fitting.filter(({ isNamed }) => !isNamed).flatMap(({ says }) => says)),
    mayEcho ? fill(ECHOES) : [],
  ];
  for (const choice of choices) {
    const texts = choice.filter((text) => isFresh(text) && !lately.includes(text));
    if (texts.length) return pickOne(texts);
  }
  return pickFresh(soundsFor(words, isQuestion, moment).filter(isFresh), lately);
}
