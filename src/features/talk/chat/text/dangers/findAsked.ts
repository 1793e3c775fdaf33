import { once } from "@/core/learnt";
import { clausesOf, plainText } from "@/core/plainText";
import { remembering } from "@/core/remembering";
import { asksAny } from "@/features/mind/velmo/content/whatIsMeant";
import { findWhen, named, readWhen, type When } from "@/features/mind/velmo/said/when";
import { whichDanger } from "@/features/talk/safety/atStake";
import { type DangerName, type Reason, reasonOf } from "@/features/talk/safety/dangers";
import { readCorrection, withoutRefuted } from "@/features/talk/safety/denialOfKind";
import { offerAnswers } from "../../routing/knownAnswers";
import { ASKED } from "./asked/all";

interface Answer {
  of: readonly string[];
  when: When;
  says: readonly string[];
}

/** There are thousands: each is read once its danger is spoken of. */
const openAnswers = once(() => {
  const lines = ASKED.flatMap((some) => some.trim().split("\n")).map((line) => line.split("\t"));
  const all = lines.map(([who = "", when = "", says = ""]) => ({
    of: who.split("|"),
    read: once((): Answer => ({ of: who.split("|"), when: readWhen(when), says: says.split(" / ") })),
  }));
  return (names: readonly string[]): Answer[] =>
    all.flatMap(({ of, read }) => (of.some((name) => names.includes(name)) ? [read()] : []));
});

/** The ways to ask tell nothing of what is asked about. */
const WAYS_TO_ASK = new Set(named("@what|@how|@when|@much|@why|@shall|@say").split("|"));
const ASKS_WHAT_NOW = /^(?:怎么|咋)[办整弄搞]$|^(?:我?该|现在|干点|做点|还能)[^，]{0,2}(?:啥|嘛|什么|怎么办|咋办)/;
const isWay = (word: string): boolean => WAYS_TO_ASK.has(word) || ASKS_WHAT_NOW.test(word);
const NEGATED = /^[没不别]/;
/** "嗓子不紧", "也没烧": what he doesn't feel wants no answer. */
const FEELS = /^(?:发?[紧肿喘晕麻烧吐抽僵冷烫]|[疼痛])$/;
const isDenied = (said: string, word: string): boolean =>
  FEELS.test(word) && [`不${word}`, `没${word}`, `没有${word}`].some((denied) => said.includes(denied));

export interface Asked {
  danger: DangerName;
  says: readonly string[];
  fit: number;
  /** So much of it stands in his last words that he can mean nothing else. */
  isSure: boolean;
  /** It stands in his question. */
  isWanted: boolean;
}

const SURELY = { words: 2, letters: 3 };
/** Nobody is thought to want to die, or not to, for a word or two. */
const IS_HEARD_WELL: readonly Reason[] = ["self_harm", "overdose"];
const mayBeMisheard = (danger: DangerName): boolean => !IS_HEARD_WELL.includes(reasonOf(danger));
/** What he asks counts for more than what he tells beside it, and what was written for this danger for more than what suits many. */
const WORTH = { wanted: 2, own: 2, other: 3 };

/** What answers him in this danger, the best first; or in another one, where his words leave no doubt that this was misheard. */
function weighAnswers(
  danger: DangerName,
  reason: Reason,
  text: string,
  earlier: string,
  hers: string,
  spokenOf: readonly DangerName[],
): Asked[] {
  // "I said the leak": it is the line before that he wants an answer to.
  const words = readCorrection(text).is.length ? `${earlier}，${text}` : text;
  // "What snake? It was a dog" speaks of no snake afterwards.
  const [said, before, answered] = [words, withoutRefuted(earlier), hers].map(plainText) as [string, string, string];
  const kept = withoutRefuted(said);
  const questions = clausesOf(said).filter((clause) => asksAny(clause));
  const own: readonly string[] = ["any", danger, reasonOf(danger), reason];
  // Two words may stand in any danger: it is another one where the learnt ear hears that in them, too.
  const others = [[said], [before, said]]
    .flatMap((lines) => whichDanger(lines).name ?? [])
    .filter((name) => own.includes(reasonOf(name)) && mayBeMisheard(name));

  const answers = openAnswers()([...own, ...others, ...spokenOf]).flatMap(({ of, when, says }) => {
    const found = findWhen(when, said, before, answered);
    if (!found) return [];
    const { now, fit } = found;
    // "Who's had a tooth out?" asks nothing about teeth, and "I'm not dizzy" tells of no dizziness.
    if (!now.every((word) => kept.includes(word)) && !now.some((word) => NEGATED.test(word))) return [];
    if (now.some((word) => isDenied(said, word))) return [];
    const ways = now.filter(isWay);
    const telling = now.filter((word) => !isWay(word));
    const isSure = telling.length >= SURELY.words && telling.join("").length >= SURELY.letters;
    const isIn = (question = "") => now.some((word) => question.includes(word));
    const isWanted = questions.some(isIn);
    const isOwn = of.some((name) => own.includes(name));
    // She has spoken of the fit before the fever: a question about it is meant so.
    const known = isWanted ? spokenOf.find((name) => of.includes(name)) : undefined;
    const other = isOwn ? undefined : (others.find((name) => of.includes(name)) ?? known);
    if (!isOwn && !(other && (isSure || known))) return [];
    const worth =
      (isIn(questions.at(-1)) && telling.length ? WORTH.wanted : 0) +
      (of.includes(danger) ? WORTH.own : 0) -
      (other ? WORTH.other : 0);
    return [{ danger: other ?? danger, says, fit: fit - ways.join("").length + worth, isSure, isWanted }];
  });
  return answers.toSorted((one, another) => another.fit - one.fit);
}
/** One message is looked up several times on its way. */
export const findAsked = remembering(10, weighAnswers);

/**
 * What answers the last of these lines, which may tell of a danger. `isTold`: she has spoken of it, and whatever he asks, or tells of it, is of that; else only
 * what he surely means. `known`: which one it is.
 */
export function findAskedIn(lines: readonly string[], isTold: boolean, known?: DangerName): Asked[] {
  const heard = whichDanger(lines);
  const name = known ?? heard.name;
  if (!name) return [];
  const [earlier = "", text = ""] = ["", ...lines].slice(-2);
  const alone = whichDanger([text]);
  const isOfIt = alone.isPlain && alone.reason === reasonOf(name) && mayBeMisheard(name);
  return findAsked(name, known ? reasonOf(known) : heard.reason, text, earlier, "", []).filter(
    ({ isSure, isWanted }) => isSure || (isTold && (isWanted || isOfIt)),
  );
}

offerAnswers(findAskedIn);
