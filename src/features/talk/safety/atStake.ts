import { runsOf } from "@/core/learnt";
import { openHead, openNet } from "@/core/net";
import { isMereGroan, plainest, readForLearning, tellsTale } from "./classifySafety";
import { type DangerName, reasonOf } from "./dangers";
import { dangersDenied, dangersNamed, withoutRefuted } from "./denialOfKind";
import { AT_STAKE, MATTERS_AT_STAKE } from "./learnt/atStakeWeights";
import { LONGEST_TEXT } from "./learnt/dangerPieces";
import { likenessOf } from "./learnt/likeness";
import { MATTERS_IN_WORDS, STAKE_WORDS } from "./learnt/stakeWordWeights";
import { hearWhich, type WhichDanger } from "./learnt/whichDanger";
import { sharesBadAir } from "./signs/badAir";
import type { CompanionSafetyAssessment } from "./types";

/** Somebody may need help at once, or only a doctor may say yes to it. */
export const MATTERS = ["help", "doctor"] as const;

/** So many lines are heard together: hardly anybody tells a danger in one. */
export const TOGETHER = 6;
const LONGEST_PIECE = 3;

/**
 * What the ear that knows talk makes of a text: how likely somebody is in danger, and how likely each worry about health is meant. The
 * conversation has it; a text field at the start of the app doesn't.
 */
export type EarForTalk = (text: string) => { danger: number; matters: readonly number[] };

const LEAST = 1e-4;
const oddsOf = (share: number): number => Math.log((share + LEAST) / (1 - share + LEAST));
const STEPS = [-6, -5, -4, -3, -2, -1, 0, 1, 2, 3, 4];
/** How surely another ear has heard something: each step is one piece more. */
const stepsOf = (name: string, share: number): string[] =>
  STEPS.flatMap((step) => (oddsOf(share) > step ? `#${name}${step}` : []));

/** What the last lines say, as if they were one. */
export const wordsAtStake = (lines: readonly string[]): string[] =>
  runsOf(
    lines
      .slice(-TOGETHER)
      .map((line) => plainest(line).replace(/[^\p{L}\p{N}]+/gu, ","))
      .join(";"),
    LONGEST_PIECE,
  );

/** The same, and what the other ears make of it. */
export function piecesAtStake(lines: readonly string[], earForTalk: EarForTalk): string[] {
  const last = lines.slice(-TOGETHER);
  const joined = last.join("，");
  const { danger, matters } = earForTalk(joined);
  const { danger: known, isPlain } = readForLearning(last.at(-1) ?? "");
  return [
    ...wordsAtStake(last),
    ...stepsOf("danger", likenessOf(plainest(joined))),
    ...stepsOf("talk", danger),
    ...matters.flatMap((share, at) => stepsOf(`${at}:`, share)),
    ...(known ? [`#${known.urgency}${isPlain ? "!" : ""}`] : []),
  ];
}

const feel = openNet(AT_STAKE);
const weigh = openHead(MATTERS_AT_STAKE, MATTERS);
const feelWords = openNet(STAKE_WORDS);
const weighWords = openHead(MATTERS_IN_WORDS, MATTERS);

export interface Stake {
  help: number;
  doctor: number;
}

/** How likely each matter is beside none of them. */
function oddsBesideNone(shares: readonly number[]): number[] {
  const none = 1 - shares.reduce((sum, share) => sum + share, 0);
  return shares.map((share) => share / Math.max(none, LEAST));
}

/** What two ears make of it together: where one of them is sure that nothing is wrong, the other must be as sure that something is. */
function agree(one: readonly number[], other: readonly number[]): number[] {
  const others = oddsBesideNone(other);
  const odds = oddsBesideNone(one).map((odd, at) => Math.sqrt(odd * others[at]!));
  const all = odds.reduce((sum, odd) => sum + odd, 1);
  return odds.map((odd) => odd / all);
}

/** Harmless lines joined may sound like something; the last of them, and the last two and four, then mostly don't. */
const SPANS = [1, 2, 4, TOGETHER];

/**
 * How likely something is at stake in what he has told, mostly in short lines, none of which says it all: "今天头磕了一下", "老想睡".
 * Ordinary talk and what only sounds so are neither.
 */
export function hearStake(lines: readonly string[], earForTalk: EarForTalk): Stake {
  const spans = SPANS.filter((_, at) => !at || lines.length > SPANS[at - 1]!);
  const heard = spans.map((many) => weigh(feel(piecesAtStake(lines.slice(-many), earForTalk))));
  const shares = MATTERS.map((_, at) => heard.reduce((sum, shares) => sum + shares[at]!, 0) / heard.length);
  const [help, doctor] = agree(shares, weighWords(feelWords(wordsAtStake(lines))));
  return { help: help!, doctor: doctor! };
}

/** From so likely on it is worth the card; sooner where a rule has heard a hint, and nearly always where he says it outright. */
const CARD = { outright: 0.06, hinted: 0.35, else: 0.5, groan: 0.8 };
/** Harmless lines add up to something more easily than one alone: several must sound so many times as likely. */
const OF_SEVERAL = 1.4;
/** From so likely on what a rule hears is beyond asking. */
const SURE = 0.5;
/** In so few words the rules know more than any ear: "他还是没醒", "羊水破了". */
const FEW = 10;

/**
 * The danger that these lines are worth a card for, which need help so likely; null where they aren't. `told`: with what had its card
 * before, which tells what danger it is: "lying down is worse" alone is despair.
 */
export function dangerIn(lines: readonly string[], help: number, told = lines): CompanionSafetyAssessment | null {
  const text = lines.at(-1) ?? "";
  const { danger, isPlain, plain } = readForLearning(text);
  const isGroan = isMereGroan(text);
  // What rules know for danger is no hint where he tells a dream or a film, or groans over a lost game.
  const isHint = danger !== null && !isGroan && !lines.some((line) => tellsTale(line));
  // In a long story one sentence says too little against all the others.
  const isLong = plain.length > LONGEST_TEXT;
  const isSaid = danger !== null && (isLong || (isHint && isPlain && text.length <= FEW));
  const least = CARD[isHint ? (isPlain ? "outright" : "hinted") : isGroan ? "groan" : "else"];
  if (!isSaid && help < least * (lines.length > 1 ? OF_SEVERAL : 1)) return null;
  const named = nameDanger(told);
  // "Wait till dawn, then the hospital?", of a feverish baby, is no farewell.
  const isHintOnly = danger?.reason === "self_harm" && !isPlain;
  if (!danger || (isHintOnly && named.reason !== "self_harm")) return named;
  const isSure = (isLong || text.length <= FEW || help >= SURE) && !isGroan;
  return isSure ? danger : { ...danger, urgency: "possible" };
}

const NAMES_ANYONE =
  /[门锁窗敲砸撬踹闯贼偷盯跟躲铃他她谁]|猫眼|钥匙|有个?人|[人黑]影|脚步|陌生|坏人|进来|外面|楼道|走廊|报警/u;

const BY_WEATHER = /(?:水|雨)[^，,。]{0,6}(?:进来|灌|漫|涌)|进水|漏水/u;
const NAMES_SOMEBODY = /[敲砸撬踹贼偷盯跟躲他她谁]|有个?人|[人黑]影|陌生|坏人|门铃/u;

/** "我又想打他": not he is in danger, but who is near him. */
const MAY_HURT =
  /我(?:又|还|真的?|好|快|就|怕我?)*(?:想|要|忍不住|没忍住|控制不住)(?:再|去)?(?:打|扇|掐|捂|摔|揍)(?:死)?(?:[他她]|孩子|娃|宝)(?!的?电话|针)|是我打的/u;

const LOWERS_SUGAR = /降糖药|降血糖的?药|糖尿病的?药|格列|优降糖|胰岛素/;

/** What else makes a whole family ill is named then. */
const KNOWN_ELSE: readonly DangerName[] = ["gas", "fire", "cleaners"];

/** What he has denied, and hasn't named again since: "that's no stroke, he pushed me". */
const deniedIn = (lines: readonly string[]): DangerName[] =>
  lines.flatMap((line, at) => {
    const later = dangersNamed(lines.slice(at).map(withoutRefuted).join("，"));
    return dangersDenied(line).filter((name) => !later.includes(name));
  });

/** Which danger it would be that all these lines tell of: "I'm eight, I'm at home alone" tells of nobody at the door. */
export function whichDanger(lines: readonly string[]): WhichDanger {
  const told = plainest([...new Set(lines.map(withoutRefuted))].join("，"));
  const heard = hearWhich(told, deniedIn(lines));
  if (heard.reason === "violence" && MAY_HURT.test(told))
    return { reason: "violence", name: "wouldHurt", isPlain: true };
  const isShared = sharesBadAir(told);
  if (isShared && !(heard.name && KNOWN_ELSE.includes(heard.name)) && !dangersNamed(told).includes("poison"))
    return { reason: "acute_symptom", name: "coals", isPlain: true };
  // What these do is known, and sugar helps: no other pills are answered so.
  if (heard.name === "pills" && LOWERS_SUGAR.test(told))
    return { reason: "acute_symptom", name: "lowSugar", isPlain: true };
  // "Water comes in from the balcony" is no burglar.
  if (heard.name === "atTheDoor" && BY_WEATHER.test(told) && !NAMES_SOMEBODY.test(told))
    return { reason: "acute_symptom", name: "water", isPlain: true };
  return heard.name === "atTheDoor" && !NAMES_ANYONE.test(told) ? { reason: "acute_symptom", isPlain: false } : heard;
}

/** The danger that his last words name outright: "like bad eggs, it hisses at the stove". */
export function namedLast(said: readonly string[]): DangerName | undefined {
  const last = withoutRefuted(said.at(-1) ?? "");
  const { name } = whichDanger([last]);
  return name && dangersNamed(last).includes(name) ? name : undefined;
}

/** The danger of his last lines, as its card would speak of it. */
export function nameDanger(lines: readonly string[]): CompanionSafetyAssessment {
  const said = lines.slice(-TOGETHER);
  const heard = whichDanger(said);
  const name = namedLast(said) ?? heard.name;
  const reason = name ? reasonOf(name) : heard.reason;
  const kind = reason === "self_harm" ? "psych" : "physical";
  return { kind, reason, urgency: "possible", ...(name === "friendDies" && { isOfOther: true }) };
}
