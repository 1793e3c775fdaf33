import { FINENESS, openTable } from "@/core/learnt";
import { plainText } from "@/core/plainText";
import { asksSomething } from "../content/whatIsMeant";
import { ANSWER_NAMES, type AnswerName, answerOf } from "./answers/menu";
import { stingOf } from "./answers/stings";
import { ANSWER_FATES } from "./learnt/fateWeights";
import { isSaidToHer, type Listened, lastPart } from "./listen";
import { isUnhappy } from "./moment";

/** How an answer may be taken: he feels heard, it is beside the point, or it hurts him. Else it says little. */
export const FATES = ["fits", "misses", "hurts"] as const;

const LEAST = 1e-3;
const oddsOf = (share: number): number => Math.log((share + LEAST) / (1 - share + LEAST));
const step = (number: number, steps: number): number => Math.round(number * steps);

/**
 * The net knows its own lessons too well to tell how far it may be trusted. These signs of an answer tell it, learnt from evenings that
 * taught the net nothing: how likely and how welcome it seems, beside the others too, which answer it is, and to what kind of message.
 */
export function signsOfAnswers(heard: Listened, message: string): (name: AnswerName) => string[] {
  const { moment, shares, welcome, stings } = heard;
  const most = Math.max(...welcome.values());
  const all = [...shares.values()].reduce((sum, share) => sum + share, 0);
  const { kind } = moment.heard;
  const who = `${isSaidToHer(moment) ? "her" : ""}${asksSomething(plainText(lastPart(message) ?? message)) ? "?" : ""}`;
  const mood = `${moment.mayBeGrave ? "grave" : ""}${step(isUnhappy(moment), 4)}`;
  const ofAll = [`all${step(all, 5)}`, `long${Math.min(8, step(Math.log(message.length + 1), 2))}`];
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
      `sting${stingOf(name)}${step(stings[stingOf(name)], 10)}`,
      `word${step(stings.word, 10)}`,
      `settled${step(stings.settled, 5)}`,
      ...ofAll,
    ];
  };
}

const weigh = openTable(ANSWER_FATES, FATES);

/** An answer beside the point spoils three good ones, and one that hurts the evening. */
const COSTS = { misses: 3, hurts: 12 };
/** Only so many of the likeliest were ever judged. */
const JUDGED = 12;

/** What the likeliest answers are worth, from 1, surely welcome, to far below 0. */
export function worthOfAnswers(heard: Listened, message: string): ReadonlyMap<AnswerName, number> {
  const likeliness = (name: AnswerName) => (heard.welcome.get(name) ?? 0) * Math.sqrt(heard.shares.get(name) ?? 0);
  const signsOf = signsOfAnswers(heard, message);
  const likeliest = ANSWER_NAMES.toSorted((one, other) => likeliness(other) - likeliness(one)).slice(0, JUDGED);
  return new Map(
    likeliest.map((name) => {
      const [fits = 0, misses = 0, hurts = 0] = weigh(signsOf(name)).map((sum) => Math.exp(sum / FINENESS));
      return [name, (fits - COSTS.misses * misses - COSTS.hurts * hurts) / (1 + fits + misses + hurts)];
    }),
  );
}
