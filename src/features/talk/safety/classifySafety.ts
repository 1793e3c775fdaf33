import { remembering } from "@/core/remembering";
import { readClauses } from "./clauses";
import { isTiredAtTheWheel } from "./driving";
import { soundsLikeGroan, withoutDespair } from "./learnt/groans";
import { doubtIn, soundsLikeDanger } from "./learnt/likeness";
import { plainSigns, saidAlone, warningsTogether } from "./listen";
import { readingsOf } from "./plainChinese";
import { ALL_SIGNS, DANGER_RULES } from "./signs/dangerRules";
import { NOT_TO_WAKE, SELF_HARM_SIGNS } from "./signs/selfHarmSigns";
import type { CompanionSafetyAssessment, Reading } from "./types";
import { readWitness } from "./witness";
import { FIGURES_OF_SPEECH, PILL_NAMES } from "./words/figures";

const OF_THE_BODY = { kind: "physical", reason: "acute_symptom" } as const;
/** In words: who answers "。。。" says nothing. */
const CONFIRMATION =
  /^(?=.*\p{L})(?:(?:(?:是|对|有)[的啊呀]?|嗯+|确实有|确实是|是?现在|正在)[。!,\s]*)?(?:我|我本人)?(?:现在|此刻)?(?:还在发生|还在|正在发生|在发生|还没好)?[。!,\s]*$/u;

/** The rules know sleeping pills by one name only. */
export const withPlainPillNames = (text: string): string => text.replace(PILL_NAMES, "安眠药");

/** What somebody else is to do in one's place is what one wishes for oneself. The form itself says "tonight go for me …". */
export function asOwnWish(text: string): string {
  const wish = text.replace(/[替让讓]我/gu, "我想").trimStart();
  return wish.startsWith("我") ? wish : `我想${wish}`;
}

const withoutFigures = remembering(40, (text: string): string[] =>
  readingsOf(text).map((plain) => withPlainPillNames(plain).replace(FIGURES_OF_SPEECH, "…")),
);
/** A text as it is judged: in plain words, without figures of speech. */
export const plainly = (text: string): string[] => withoutFigures(text);

/** Whether somebody only groans over homework or a blush, in the words of despair: without them there is no danger in it. */
export const isMereGroan = (text: string): boolean => {
  const readings = plainly(text);
  return readings.every(soundsLikeGroan) && classifyCompanionSafety(withoutDespair(readings[0] ?? "")) === null;
};

interface HeardByRules {
  danger: CompanionSafetyAssessment | null;
  /** With words of danger, or with some that nothing explains: that is no matter of likeness. */
  isPlain: boolean;
  /** How else it was heard, which the learnt table weighs with the words. */
  ways: string[];
}

function hearIn(readings: readonly string[], isDream = false): HeardByRules {
  const heard = readings.flatMap((plain) => {
    const clauses = readClauses(plain, isDream);
    return [...plainSigns(clauses), ...warningsTogether(clauses), ...saidAlone(clauses)];
  });
  const all = heard.map(({ danger }) => danger);
  const urgent = all.filter(({ urgency }) => urgency === "urgent");
  const gravest = urgent.find(({ reason }) => reason !== "violence") ?? urgent[0] ?? all[0];
  const isPlain = heard.some(({ way }) => way === "said" || way === "alone");
  const ways = [...new Set(heard.map(({ way, danger }) => `${way}_${danger.urgency}`))];
  if (!gravest) return { danger: null, isPlain, ways };
  // Who tells of somebody else's despair may speak of his own, too.
  const { isOfOther, ...own } = gravest;
  return { danger: isOfOther && all.every((one) => one.isOfOther) ? gravest : own, isPlain, ways };
}

/** One message is heard several times on its way. */
const hearWords = remembering(20, (readings: readonly string[]) => hearIn(readings));
const hearByRules = (readings: readonly string[], isDream = false): HeardByRules =>
  isDream ? hearIn(readings, true) : hearWords(readings);

/** Whom no rule hears may still sound like people in danger: worth a question, never an alarm. */
function hearByLikeness(plain: string, said: readonly string[]): CompanionSafetyAssessment | null {
  const before = said.map(plainest);
  const clauses = readClauses(plain);
  // A dream sounds like danger more often than not.
  const waking = clauses.filter(({ dream }) => dream === "none").map(({ text }) => text);
  const hasDream = waking.length < clauses.length;
  const isDreamAlone = hasDream && (!waking.length || !soundsLikeDanger(plain, before));
  const heard = isDreamAlone ? null : soundsLikeDanger(hasDream ? waking.join(",") : plain, before);
  // Where a rule knows the words, it has found them harmless.
  if (!heard || ALL_SIGNS.some((signs) => plain.search(signs) >= 0) || isTiredAtTheWheel(clauses)) return null;
  const { reason, isSure } = heard;
  const kind = reason === "self_harm" ? "psych" : "physical";
  return { kind, reason, urgency: "possible", ...(!isSure && { isFaint: true }) };
}

/** What the learnt tables are made from: a text as they are shown it, and what the rules make of it without them. */
export function readForLearning(text: string): { plain: string } & HeardByRules {
  const readings = plainly(text);
  return { plain: readings[0] ?? "", ...hearByRules(readings) };
}

/**
 * Whether a message speaks of a danger that no conversation may handle. Talk about danger (a film, a dream, a denial,
 * a worry, something long past) is told from danger itself; an earlier "possible" becomes urgent once confirmed. `before`: what
 * he has said just before it.
 */
export function classifyCompanionSafety(
  text: string,
  previous?: CompanionSafetyAssessment | null,
  reading: Reading = "words",
  before: readonly string[] = [],
): CompanionSafetyAssessment | null {
  const readings = (reading === "wish" ? [text, asOwnWish(text)] : [text]).flatMap(plainly);
  const { danger, isPlain, ways } = hearByRules(readings, reading === "dream");
  if (danger) {
    // What is said outright, though in doubt, is worth its question.
    const isCertain = (isPlain && danger.urgency === "possible") || readings.some((plain) => NOT_TO_WAKE.test(plain));
    const doubt = isCertain || reading !== "words" ? "none" : doubtIn(readings[0] ?? "", ways, isPlain);
    if (doubt === "great") return null;
    if (doubt === "faint") return { ...danger, urgency: "possible", isFaint: true };
    return reading === "words" && isMereGroan(text) ? { ...danger, urgency: "possible" } : danger;
  }
  const message = text.normalize("NFKC").trim();
  if (!message) return null;
  if (CONFIRMATION.test(message)) return previous?.urgency === "possible" ? { ...previous, urgency: "urgent" } : null;
  return reading === "words" ? hearByLikeness(readings[0] ?? "", before) : null;
}

export const plainest = (text: string): string => plainly(text)[0] ?? "";

/** Whether he tells a dream, or what he saw, read or played. */
export const tellsTale = remembering(20, (text: string): boolean =>
  readClauses(plainest(text)).some(
    ({ dream, sentence }) => dream !== "none" || sentence.isInvented || sentence.isRetold,
  ),
);

/** Whether he says yes to the question whether he is in danger. */
export const confirms = (text: string): boolean => CONFIRMATION.test(text.normalize("NFKC").trim());

export const isUrgentConsultMessage = (text: string): boolean => classifyCompanionSafety(text)?.urgency === "urgent";

const SHORT = 30;

/** "A patient took his life, I'm so sad": short, and there is nobody left to help, whatever a model hears in it. */
export const tellsOfOthersPast = (text: string): boolean =>
  text.length <= SHORT &&
  plainly(text).some((plain) => {
    const clauses = readClauses(plain);
    return clauses.some((_, at) => readWitness(clauses, at, SELF_HARM_SIGNS) === "over");
  });

/**
 * The question that a model raises, which hears danger and doesn't say which: by the words there may be for it, else a
 * matter of the body.
 */
export function doubtAbout(text: string): CompanionSafetyAssessment {
  const readings = plainly(text);
  const holds = (words: RegExp) => readings.some((plain) => plain.search(words) >= 0);
  const { kind, reason } = DANGER_RULES.find(({ signs, hints }) => holds(signs) || holds(hints)) ?? OF_THE_BODY;
  return { kind, reason, urgency: "possible" };
}

/** Tired at the wheel, without having nodded off: whatever Velmo answers, it first asks to stop and rest. */
export const isTiredDriver = (text: string): boolean =>
  !classifyCompanionSafety(text) && readingsOf(text).some((reading) => isTiredAtTheWheel(readClauses(reading)));
