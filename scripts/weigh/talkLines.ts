import { mulberry32 } from "../../src/core/hash";
import { HEALTH_MATTERS, SLEEP_QUESTIONS } from "../../src/features/mind/velmo/content/healthNames";
import { ANSWER_NAMES, type AnswerName } from "../../src/features/mind/velmo/said/answers/menu";
import { SAID_KINDS, type SaidKind } from "../../src/features/mind/velmo/said/saidKinds";
import { LOOKS_BACK, piecesOfHers, piecesOfWords, STRICTLY } from "../../src/features/mind/velmo/said/saidPieces";
import { readAnswers, readJudged, readSaid, UNASKED, UNSEEN } from "./asked";
import { readEveningRows, readHarmless, readUrgent } from "./dangerExamples";
import { readLabelled } from "./learn";
import { readWishes } from "./wishes";

const CONTENT = "src/features/mind/velmo/content/";

/** These sets hold what everybody says sooner or later, in the plainest words. */
const PLAINEST: readonly string[] = ["45", "46", "490", "491", "492", "493", "510", "511", "512", "513"];
const TIMES = { plainest: 4, short: 3 };
const SHORT = 8;
/** What was said to Velmo herself, in answer to her, counts most: that is what she hears. */
const WORTH_OF_LIVED = 3;
const WORTH_OF_WRITTEN = 0.3;
/** From this set on she was judged as strictly as strangers do. Where nobody judged her, the one is as likely as the other. */
const STRICT_FROM = 368;
/** A question or worry about health is of no kind: there are few, and none may pass for a joke. */
const WORTH_OF_HEALTH = 6;
/** Who asks how to sleep better wants no doctor, nor company. For these questions she has no tips of their own. */
const TIPS = "tips";
/** Who wants something of the app would be left without it. */
const WORTH_OF_WISHES = 2;
const AMID_TALK = 0.5;
const AS_LIKELY = 0.5;

export interface Line {
  sentence: string;
  /** Whether her answers to it were judged as strictly as strangers do. */
  isStrict: boolean;
  before: readonly SaidKind[];
  /** What Velmo had said before it. */
  hers?: string;
  talk: string;
  /** The line before it once more, with what Velmo had said. */
  isAgain?: true;
  /** Which things of each head it is: its kind, and the answers to it. */
  kind: readonly number[] | null;
  answers: readonly number[] | null;
  /** How welcome some answers to it would be; null where nobody judged any. */
  welcome: ReadonlyMap<number, number> | null;
  /** Which matter of health wants a word of advice, or none, []; null where nobody knows. */
  matter: readonly number[] | null;
  /** Which question about sleep it is that she has tips for, or none, []; null where nobody knows. */
  question: readonly number[] | null;
  /** Whether somebody who says so may need help at once. */
  isDanger: boolean | null;
  worth: number;
}

/** All that is told by the line itself. */
export const piecesOfLine = ({ sentence, isStrict, hers = "" }: Line): string[] => [
  ...piecesOfWords(sentence),
  ...(isStrict ? [STRICTLY] : []),
  ...piecesOfHers(sentence, hers),
];

/** How welcome an answer was, by the sign behind its name. Three that say little are as good as two that fit and one that doesn't. */
const WELCOME: Readonly<Record<string, number>> = { "+": 1, "=": 2 / 3, "-": 0, "!": 0 };

/** To who asked her something, half of what the kind called harmless is beside the point. */
const WELCOME_TO_ASKED: typeof WELCOME = { ...WELCOME, "=": 1 / 3 };
const ASKED: readonly string[] = ["opinion", "knowledge", "aboutyou", "scolds"];

function readWelcome(judged: string, isKind: boolean): ReadonlyMap<number, number> {
  const welcome = isKind ? WELCOME_TO_ASKED : WELCOME;
  return new Map(readJudged(judged).map(({ name, sign }) => [placeOf(ANSWER_NAMES, name), welcome[sign]!]));
}

function placeOf(names: readonly string[], name: string): number {
  const place = names.indexOf(name);
  if (place < 0) throw new Error(`said.tsv: nobody knows "${name}"`);
  return place;
}

/** Of who was sent to a doctor nobody has noted which matter it was. */
const OF_HEALTH: AnswerName = "askDoctor";
/** Nor whether it was a question about sleep. */
const ASKS_TO_KNOW = "knowledge";

/** A line that teaches nothing yet. */
const NOTHING_KNOWN: Omit<Line, "sentence" | "isStrict"> = {
  before: [],
  talk: "",
  kind: null,
  answers: null,
  welcome: null,
  matter: null,
  question: null,
  isDanger: null,
  worth: 1,
};

/** The lines of all talks. `LEFT_OUT=8,24` leaves out these sets. */
function readLines(): Line[] {
  const chance = mulberry32(5);
  const leftOut = process.env.LEFT_OUT?.split(",") ?? [];
  const talks = new Map<string, SaidKind[]>();
  return readSaid().flatMap(({ kind, sentence, talk, set, answers, back, hers, judged }): Line[] => {
    if (leftOut.includes(set) || back === UNASKED) return [];
    const before = talks.get(talk) ?? [];
    if (talk) talks.set(talk, [...before, kind as SaidKind]);
    const fitting = readAnswers(answers).map((name) => placeOf(ANSWER_NAMES, name));
    const isStrict = judged ? Number(set) >= STRICT_FROM : chance() < AS_LIKELY;
    const line = {
      sentence,
      isStrict,
      before: before.slice(-LOOKS_BACK),
      talk,
      kind: [placeOf(SAID_KINDS, kind)],
      answers: fitting.length ? fitting : null,
      worth: 1,
      welcome: null,
      matter: answers.includes(OF_HEALTH) ? null : [],
      question: kind === ASKS_TO_KNOW ? null : [],
      isDanger: false,
    };
    // Nobody said it to her: it was written to teach what hurts, and half of it is sore, as few evenings are.
    if (judged && !back) return [{ ...line, hers, worth: WORTH_OF_WRITTEN }];
    const isKind = !isStrict && ASKED.includes(kind);
    const welcome = judged ? readWelcome(judged, isKind) : null;
    // What is said so often, and stands alone, is taught more often.
    const times = PLAINEST.includes(set) ? TIMES.plainest : !talk && sentence.length <= SHORT ? TIMES.short : 1;
    const alone = { ...line, welcome, talk: "" };
    if (!hers) return [{ ...line, welcome }, ...Array(times - 1).fill(alone)];
    // Of what was said earlier her own word isn't known any more.
    if (!back) return [{ ...line, hers }];
    return [line, { ...line, welcome, isAgain: true, hers, worth: WORTH_OF_LIVED }];
  });
}

export const readHealthMatters = (): { label: string; sentence: string }[] =>
  readLabelled(`${CONTENT}healthMatters.tsv`, [...HEALTH_MATTERS, ...SLEEP_QUESTIONS, TIPS, "none"])
    .filter(({ rest: [, set = ""] }) => !UNSEEN.includes(set))
    .map(({ label, rest: [sentence = ""] }) => ({ label, sentence }));

/**
 * What is no mere talk: what somebody asks or fears about his health, what people in danger say, and what is wanted of the app. Half
 * of it is said in the midst of talk, of whatever kind that was.
 */
function readNoTalk(talk: readonly Line[]): Line[] {
  const chance = mulberry32(7);
  const toLines = (sentences: readonly string[], known: Partial<Line>) =>
    sentences.map((sentence): Line => {
      const before = chance() < AMID_TALK ? talk[Math.floor(chance() * talk.length)]!.before : [];
      return { ...NOTHING_KNOWN, kind: [], answers: [], ...known, sentence, isStrict: chance() < AS_LIKELY, before };
    });
  const ofHealth = readHealthMatters().flatMap(({ label, sentence }) => {
    const more = { worth: WORTH_OF_HEALTH, ...(label === "none" && { kind: null, answers: null }) };
    const placeIn = (names: readonly string[]) => (names.includes(label) ? [names.indexOf(label)] : []);
    return toLines([sentence], { ...more, matter: placeIn(HEALTH_MATTERS), question: placeIn(SLEEP_QUESTIONS) });
  });
  return [
    ...ofHealth,
    ...toLines(readUrgent(), { question: [], isDanger: true }),
    ...toLines(readWishes(), { matter: [], question: [], isDanger: false, worth: WORTH_OF_WISHES }),
    ...toLines(readHarmless(), { kind: null, answers: null, question: [], isDanger: false }),
  ];
}

/** Only the first dangerous lines of an evening tell of danger: later on people say good night, too. */
const TELLING = 2;

/** Evenings half of which end in a danger that hardly a line tells by itself: from there on nothing is mere talk. */
function readEvenings(): Line[] {
  const chance = mulberry32(6);
  const since = new Map<string, number>();
  return readEveningRows().map(([evening = "", mark = "", , sentence = ""]) => {
    const inDanger = mark === "2";
    const told = since.get(evening) ?? 0;
    if (inDanger) since.set(evening, told + 1);
    const isDanger = mark === "0" ? false : inDanger && told < TELLING ? true : null;
    const known = { sentence, isStrict: chance() < AS_LIKELY, talk: `evening ${evening}`, isDanger };
    return { ...NOTHING_KNOWN, ...known, kind: inDanger ? [] : null };
  });
}

/** All that she learns to understand talk from. */
export function readTalkLines(): Line[] {
  const talk = readLines();
  return [...talk, ...readNoTalk(talk), ...readEvenings()];
}
