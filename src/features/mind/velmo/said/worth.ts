import { FINENESS, openTable } from "@/core/learnt";
import { plainText } from "@/core/plainText";
import { asksSomething } from "../content/whatIsMeant";
import { isView, kindView, surenessOfView, type View } from "./answers/herView";
import { ANSWER_NAMES, type AnswerName, answerOf } from "./answers/menu";
import { stingOf } from "./answers/stings";
import type { SaidBack } from "./answers/takeUp";
import { ANSWER_FATES } from "./learnt/fateWeights";
import { isSaidToHer, type Listened, lastPart, TO_HER_KINDS } from "./listen";
import { isUnhappy, shareOf } from "./moment";
import { HER_VIEWS } from "./takeSides";

/** How an answer may be taken: he feels heard, it is beside the point, or it hurts him. Else it says little. */
export const FATES = ["fits", "misses", "hurts"] as const;

const LEAST = 1e-3;
const oddsOf = (share: number): number => Math.log((share + LEAST) / (1 - share + LEAST));
const step = (number: number, steps: number): number => Math.round(number * steps);

/** "灰灰回来了！！！" */
const LOUD = /[！!]{2}/;

/** What the moment tells of any answer. */
function signsOfMoment({ moment, shares }: Listened, message: string) {
  const all = [...shares.values()].reduce((sum, share) => sum + share, 0);
  return {
    kind: moment.heard.kind,
    who: `${isSaidToHer(moment) ? "her" : ""}${asksSomething(plainText(lastPart(message) ?? message)) ? "?" : ""}`,
    mood: `${moment.mayBeGrave ? "grave" : ""}${step(isUnhappy(moment), 4)}`,
    toHer: step(shareOf(moment.heard, TO_HER_KINDS), 6),
    ofAll: [`all${step(all, 5)}`, `long${Math.min(8, step(Math.log(message.length + 1), 2))}`],
  };
}

/** Which of two views he wants to hear is told by how surely he asks for one, and by how much more welcome it is than the other. */
function signsOfView(name: View, { welcome, moment }: Listened, message: string): string[] {
  const others = HER_VIEWS.filter((other) => other !== name);
  const lead = oddsOf(welcome.get(name) ?? 0) - oddsOf(Math.max(...others.map((other) => welcome.get(other) ?? 0)));
  const isKind = kindView(message, false) === name ? "kind" : "";
  const signs = [
    `asked${step(surenessOfView(name, message), 0.1)}`,
    `lead${step(lead, 1)}`,
    `${isKind}${moment.heard.kind}`,
  ];
  return [...signs, ...signs.map((sign) => `${name}${sign}`)];
}

/**
 * The net knows its own lessons too well to tell how far it may be trusted. These signs of an answer tell it, learnt from evenings that
 * taught the net nothing: how likely and how welcome it seems, beside the others too, which answer it is, and to what kind of message.
 */
export function signsOfAnswers(heard: Listened, message: string): (name: AnswerName) => string[] {
  const { shares, welcome, stings } = heard;
  const most = Math.max(...welcome.values());
  const { kind, who, mood, toHer, ofAll } = signsOfMoment(heard, message);
  const loud = LOUD.test(message) ? "!!" : "";
  return (name) => {
    const share = step(Math.log(Math.max(shares.get(name) ?? 0, LEAST)), 1.5);
    const isWelcome = step(oddsOf(welcome.get(name) ?? 0), 2);
    const behind = step(oddsOf(most) - oddsOf(welcome.get(name) ?? 0), 1);
    const { mood: own = "plain" } = answerOf(name);
    return [
      name,
      `${name}:${kind}`,
      `${name}:${step(isWelcome, 0.5)}`,
      `${name}${who}`,
      `welcome${isWelcome}`,
      `share${share}`,
      `both${isWelcome}:${share}`,
      `behind${behind}`,
      `${who}:${isWelcome}`,
      `${who}|${share}`,
      `${own}:${kind}`,
      `${own}:${mood}`,
      `${own}${who}`,
      `${own}|${isWelcome}`,
      `${own}${loud}`,
      `${name}${loud}`,
      `${name}h${toHer}`,
      `${own}h${toHer}`,
      `sting${stingOf(name)}${step(stings[stingOf(name)], 10)}`,
      `word${step(stings.word, 10)}`,
      `settled${step(stings.settled, 5)}`,
      ...(isView(name) ? signsOfView(name, heard, message) : []),
      ...ofAll,
    ];
  };
}

/** Instead of any of her answers, a part of his own message. */
export const SAID_BACK = "saidBack";

/** The same for a part of his message that she might say back. */
export function signsOfSaidBack(heard: Listened, message: string, { text, sum }: SaidBack): string[] {
  const { kind, who, mood, ofAll } = signsOfMoment(heard, message);
  const { word, settled, laugh, joy } = heard.stings;
  const signs = [
    "",
    `:${kind}`,
    `@${who}`,
    `^${mood}`,
    `counts${step(sum, 0.2)}`,
    `part${step(text.length / message.length, 4)}`,
    `cut${text.length}`,
    `word${step(word, 10)}`,
    `settled${step(settled, 5)}`,
    `laugh${step(laugh, 10)}`,
    `joy${step(joy, 10)}`,
    `listen${step(oddsOf(heard.welcome.get("listen") ?? 0), 2)}`,
    ...ofAll,
  ];
  return signs.map((sign) => `${SAID_BACK}${sign}`);
}

const weigh = openTable(ANSWER_FATES, FATES);

/** An answer beside the point spoils five good ones, and one that hurts the evening. */
const COSTS = { misses: 5, hurts: 16 };
/** Only so many of the likeliest were ever judged, and those that fit where no other does. */
const JUDGED = 12;
export const NO_ANSWERS: readonly AnswerName[] = ["dontKnowView", "dontKnowFact", "stumped"];
/** Whoever judges one of those by itself minds it less than who was given one before. */
const DISAPPOINTS = 0.4;

function worthOf(signs: readonly string[]): number {
  const [fits = 0, misses = 0, hurts = 0] = weigh(signs).map((sum) => Math.exp(sum / FINENESS));
  return (fits - COSTS.misses * misses - COSTS.hurts * hurts) / (1 + fits + misses + hurts);
}

/** What the likeliest answers are worth, from 1, surely welcome, to far below 0. */
export function worthOfAnswers(heard: Listened, message: string): ReadonlyMap<AnswerName, number> {
  const likeliness = (name: AnswerName) => (heard.welcome.get(name) ?? 0) * Math.sqrt(heard.shares.get(name) ?? 0);
  const signsOf = signsOfAnswers(heard, message);
  const likeliest = ANSWER_NAMES.toSorted((one, other) => likeliness(other) - likeliness(one)).slice(0, JUDGED);
  const views = HER_VIEWS.filter((name) => heard.shares.get(name));
  const weighed = new Set([...likeliest, ...views, ...NO_ANSWERS, "listen" as const]);
  const worth = (name: AnswerName) => worthOf(signsOf(name)) - (NO_ANSWERS.includes(name) ? DISAPPOINTS : 0);
  return new Map([...weighed].map((name) => [name, worth(name)]));
}

/** The same for what she might say back. */
export const worthOfSaidBack = (heard: Listened, message: string, part: SaidBack): number =>
  worthOf(signsOfSaidBack(heard, message, part));
