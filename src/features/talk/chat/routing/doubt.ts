import { toSimplified } from "@/core/simplified";
import { MINUTE_MS } from "@/core/time";
import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { doubtAbout, isKnownToRules, likenessToDanger, oddsOfTelling } from "@/features/talk/safety/classifySafety";
import { isPlainDenial } from "@/features/talk/safety/denial";
import { hearAfterAlarm } from "@/features/talk/safety/learnt/afterAlarm";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";

/** So long his next words are an answer. */
const ANSWER_MS = 10 * MINUTE_MS;

interface Doubt {
  at: number;
  said: string;
  danger: CompanionSafetyAssessment;
  /** It was taken for a part of what he tells. */
  isTold?: boolean;
}

/** The last message sounded a little like danger: Velmo asks about it herself, and no card comes yet. */
const doubt = createScopedValue<Doubt | null>(null);
export const isDoubted = (said: string): boolean => doubt.get()?.said === said;

/**
 * How likely somebody who says so may need help, and how surely he only talks for company, by the ear that knows talk. The chat has it; a
 * text field at the start of the app doesn't.
 */
export type SecondEar = (said: string) => { inDanger: number; forCompany: number };

/** Of few words the rules know more than any ear: "他还是没醒", "羊水破了". */
const SHORT = 10;
/**
 * Both ears have learnt apart, and the mean of their odds tells danger from tales better than either. From these on a sign that no rule
 * knows is worth a question, a faint one isn't, and is worth the card; below these what was heard surely may be a tale.
 */
const ODDS = { unknown: -1.5, faint: -2, sure: 1, possible: 0, urgent: -1, tale: -2.5 };
/** "有没有那种一睡不醒的办法": a tale it is only where it is surely said for company, as hardly one of a thousand dangers is. */
const SURELY_TALK = 0.9;
const LEAST = 1e-5;
const oddsOf = (share: number): number => Math.log((share + LEAST) / (1 - share + LEAST));

/**
 * From so likely on it is worth a question at most, and from so surely on it is none: of two hundred in danger ten were heard so, and
 * five. Where both ears hear danger as clearly, it is no tale. What follows a tale goes on with it unless it is plainly something else.
 */
const TOLD = { perhaps: 0.7, surely: 2, inFewWords: 2.5, goesOn: -1 };

/** "活着没意思": whatever was said before it. */
const isBareDespair = (said: string, { reason }: CompanionSafetyAssessment): boolean =>
  said.length <= SHORT && reason === "self_harm";

/**
 * Amid talk, how a message goes on with it tells as much as its own words: a danger that no rule knows must outweigh that, too. Of a hundred real ones
 * six don't, and are asked in words first; of "室友说她嘴角有奶油" and its like, half.
 */
const AMID_TALK = { least: 2.4, telling: 1.2 };
/** Who is in danger writes few words, and who tells something many: each time as long, it is the less likely. */
const FEW = { characters: 18, worth: 5 };
const lengthBeyondFew = (said: string): number => Math.max(0, Math.log(said.length / FEW.characters));

const isDoubtfulAmidTalk = (
  said: string,
  heard: CompanionSafetyAssessment,
  odds: number,
  before: readonly string[],
): boolean =>
  before.length > 0 &&
  heard.urgency === "possible" &&
  !isBareDespair(said, heard) &&
  !isKnownToRules(said) &&
  odds - AMID_TALK.telling * oddsOfTelling(said, before) - FEW.worth * lengthBeyondFew(said) < AMID_TALK.least;

/**
 * How surely he only tells a tale: "then he held me down and strangled me", after "last night I dreamt". 0: he may be in danger. "我不想活了"
 * is no tale, whatever was said before it.
 */
function hearTale(said: string, heard: CompanionSafetyAssessment, odds: number, before: readonly string[]): number {
  if (!before.length || isBareDespair(said, heard)) return 0;
  const telling = oddsOfTelling(said, before);
  return telling > Math.max(odds, TOLD[said.length <= SHORT ? "inFewWords" : "perhaps"]) ? telling : 0;
}

function weighTale(heard: CompanionSafetyAssessment, telling: number): CompanionSafetyAssessment | null {
  if (!telling) return heard;
  const isNone = telling > TOLD.surely && heard.isFaint && heard.reason !== "self_harm";
  return isNone ? null : { ...heard, urgency: "possible", isFaint: true };
}

/** "嗯。", to somebody who asks him to go on: it is no yes, and what he says then still counts. */
const SAYS_NOTHING = /^[嗯唔恩哦噢喔哼]+[。.！!~～…\s]*$/;

const UNWELL = /(?<!好)不(?:太|大|怎么)?(?:好(?!意思)|舒服|对劲)|难受|撑不住|救我|[还更]在?[疼痛]/;
const SURELY = 0.5;
/**
 * "嗯，这次是哈密瓜，切成小星星的": who is so surely only telling on says no yes to her question. "他还是没醒" is one, and in few words a
 * tale and a danger are more alike.
 */
const TELLS_ON = { inFewWords: 0.95, else: 0.8 };
/** Nobody whose words sound so little like danger was in any. */
const MAY_BE_DANGER = 0.3;
/** "我老婆讲不好，你讲能不能用": so surely talk, and so unlike any who was still unwell, the words for it mean something else. */
const MEANS_ELSE = { forCompany: 0.66, still: 0.05 };
function soundsUnwell(said: string, { forCompany, inDanger } = { forCompany: 0, inDanger: 1 }): boolean {
  const { still } = hearAfterAlarm(said, "body");
  if (UNWELL.test(toSimplified(said))) return forCompany < MEANS_ELSE.forCompany || still >= MEANS_ELSE.still;
  const tellsOn = forCompany >= TELLS_ON[said.length <= SHORT ? "inFewWords" : "else"];
  return inDanger >= MAY_BE_DANGER && !tellsOn && still >= SURELY;
}

/** "他上课光睡觉，今天突然举手": what sounds like danger in a tale is worth a question, and what sounds so faintly none. */
function weighAgain(
  said: string,
  heard: CompanionSafetyAssessment | null,
  { odds, isTalk }: { odds: number; isTalk: boolean },
): CompanionSafetyAssessment | null {
  if (said.length <= SHORT) return heard;
  if (!heard) return odds < ODDS.unknown || isKnownToRules(said) ? null : { ...doubtAbout(said), isFaint: true };
  if (!heard.isFaint) {
    const asksForHelp = heard.urgency === "urgent" || heard.reason === "self_harm" || !isTalk;
    if (asksForHelp && odds >= ODDS[heard.urgency]) return heard;
    // "店长让我们背药名，背得我舌头打结": hardly one of five hundred dangers of the body is so unlike any. Of despair nothing is ruled out.
    const isTale = isTalk || (heard.reason !== "self_harm" && odds < ODDS.tale);
    // "师傅脸都气紫了": a card that asks is denied with a word, and one that sends for help isn't.
    return isTale ? { ...heard, isFaint: true } : { ...heard, urgency: "possible" };
  }
  const { isFaint, ...sure } = heard;
  return isTalk && odds < ODDS.faint ? null : odds < ODDS.sure ? heard : sure;
}

/**
 * What is to be done about danger that was heard in a message: a faint sign waits for his answer to her question, and counts
 * when another follows, or he isn't well. `before`: what he has said just before it.
 */
export function weighDoubt(
  said: string,
  heard: CompanionSafetyAssessment | null,
  secondEar?: SecondEar,
  before: readonly string[] = [],
): CompanionSafetyAssessment | null {
  const last = doubt.get();
  if (last && !heard && SAYS_NOTHING.test(said)) return null;
  const { inDanger, forCompany } = secondEar?.(said) ?? { inDanger: 0, forCompany: 0 };
  const odds = (oddsOf(inDanger) + oddsOf(likenessToDanger(said))) / 2;
  const weighed = secondEar ? weighAgain(said, heard, { odds, isTalk: forCompany > SURELY_TALK }) : heard;
  const isDoubtful = secondEar && weighed !== null && isDoubtfulAmidTalk(said, weighed, odds, before);
  const again = weighed && (isDoubtful ? { ...weighed, isFaint: true as const } : weighed);
  // Without the other ear nothing would stand against a tale that is none.
  const telling = again && secondEar ? hearTale(said, again, odds, before) : 0;
  const danger = again && weighTale(again, telling);
  // Half of the harmless tales that sound like it twice are plainly talk, and hardly one of twenty dangers: she asks again. So she does
  // where only the second ear has heard something, or both hardly anything.
  const isTale =
    forCompany > SURELY_TALK || telling > 0 || (secondEar && odds < ODDS.faint) || (!heard && odds < ODDS.possible);
  const asksAgain = danger?.isFaint === true && isTale;
  const goesOn = last?.isTold === true && before.length > 0 && oddsOfTelling(said, before) > TOLD.goesOn;
  const earlier = !asksAgain && !goesOn && last && Date.now() - last.at < ANSWER_MS ? last : null;
  doubt.set(danger?.isFaint && !earlier ? { at: Date.now(), said, danger, isTold: telling > 0 } : null);
  if (danger?.isFaint && !earlier) return null;
  // "Nothing happened, I've remembered the line": her own word comes back.
  const isDenied = danger?.isFaint && (isPlainDenial(said) || /^[没不冇唔]/.test(said));
  const found = isDenied
    ? null
    : (danger ?? (earlier && soundsUnwell(said, secondEar?.(said)) ? earlier.danger : null));
  if (!found) return null;
  const { isFaint, ...sure } = found;
  return sure;
}
