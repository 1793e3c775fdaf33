import { mulberry32 } from "../../src/core/hash";
import { HEALTH_MATTERS } from "../../src/features/mind/velmo/content/healthNames";
import { HER_VIEW } from "../../src/features/mind/velmo/said/answers/herView";
import { ANSWER_NAMES, type AnswerName } from "../../src/features/mind/velmo/said/answers/menu";
import { STINGS, stingOf } from "../../src/features/mind/velmo/said/answers/stings";
import { SAID_KINDS, type SaidKind } from "../../src/features/mind/velmo/said/saidKinds";
import { LOOKS_BACK, piecesOfHers, piecesOfWords, STRICTLY } from "../../src/features/mind/velmo/said/saidPieces";
import { readJudged, readSaid, UNASKED, UNSEEN } from "./asked";
import { readEveningRows, readHarmless, readUrgent } from "./dangerExamples";
import { readLabelled } from "./learn";
import { readWishes } from "./wishes";

const CONTENT = "src/features/mind/velmo/content/";
const WEIGHTY = "src/features/mind/velmo/said/learnt/weighty.tsv";

/** These sets hold what everybody says sooner or later, in the plainest words. */
const PLAINEST: readonly string[] = ["45", "46", "490", "491", "492", "493", "510", "511", "512", "513"];
const TIMES = { plainest: 4, short: 3, weighty: 3 };
const SHORT = 8;
/** What was said to Velmo herself, in answer to her, counts most: that is what she hears. */
const WORTH_OF_LIVED = 3;
const WORTH_OF_WRITTEN = 0.3;
/** From this set on she was judged as strictly as strangers do. Where nobody judged her, the one is as likely as the other. */
const STRICT_FROM = 368;
/** A question or worry about health is of no kind: there are few, and none may pass for a joke. */
const WORTH_OF_HEALTH = 6;
/** Who asks how to sleep better wants no doctor, nor company: she has tips for that. */
const TIPS = "tips";
/** Who wants something of the app would be left without it. */
const WORTH_OF_WISHES = 2;
const AMID_TALK = 0.5;
const AS_LIKELY = 0.5;

export interface Line {
  own: string[];
  before: readonly SaidKind[];
  /** What Velmo had said before it. */
  hers?: string;
  talk: string;
  /** The line before it once more, with what Velmo had said. */
  isAgain?: true;
  /** Which things of each head it is: its kind, and the answers to it. */
  kind: readonly number[] | null;
  answers: readonly number[] | null;
  /** How welcome some answers to it would be, and by what they would hurt; null where nobody judged any. */
  welcome: ReadonlyMap<number, number> | null;
  stings: ReadonlyMap<number, number> | null;
  /** Which matter of health wants a word of advice, or none, []; null where nobody knows. */
  matter: readonly number[] | null;
  /** Whether somebody who says so may need help at once. */
  isDanger: boolean | null;
  worth: number;
}

/** How welcome an answer was, by the sign behind its name. Three that say little are as good as two that fit and one that doesn't. */
const WELCOME: Readonly<Record<string, number>> = { "+": 1, "=": 2 / 3, "-": 0, "!": 0 };

/** To who asked her something, half of what the kind called harmless is beside the point. */
const WELCOME_TO_ASKED: typeof WELCOME = { ...WELCOME, "=": 1 / 3 };
const ASKED: readonly string[] = ["opinion", "knowledge", "aboutyou", "scolds"];

function readWelcome(judged: string, isKind: boolean): ReadonlyMap<number, number> {
  const welcome = isKind ? WELCOME_TO_ASKED : WELCOME;
  return new Map(readJudged(judged).map(({ name, sign }) => [placeOf(ANSWER_NAMES, name), welcome[sign]!]));
}

const SETTLED = STINGS.indexOf("settled");
const HURTS = "!";
/** "播不播" is light to whom a yes was welcome, and so is the rest of what he says; a laugh or a joy tells the same. */
const isLight = (name: AnswerName): boolean => name in HER_VIEW || stingOf(name) !== "word";

/** One laugh that hurts tells that laughter does. */
function readStings(judged: string): ReadonlyMap<number, number> {
  const stings = new Map<number, number>();
  for (const { name, sign } of readJudged(judged)) {
    const place = STINGS.indexOf(stingOf(name));
    stings.set(place, sign === HURTS ? 1 : (stings.get(place) ?? 0));
    if (sign === "+" && isLight(name)) stings.set(SETTLED, 0);
  }
  return stings;
}

/** What a friend would say hurts nobody: to "I got a raise!" that is joy. */
function readFriendly(answers: string): ReadonlyMap<number, number> {
  const names = answers.split(" ") as AnswerName[];
  const stings = new Map(names.map((name) => [STINGS.indexOf(stingOf(name)), 0]));
  return names.some(isLight) ? stings.set(SETTLED, 0) : stings;
}

function placeOf(names: readonly string[], name: string): number {
  const place = names.indexOf(name);
  if (place < 0) throw new Error(`said.tsv: nobody knows "${name}"`);
  return place;
}

/** Of who was sent to a doctor nobody has noted which matter it was. */
const OF_HEALTH: AnswerName = "askDoctor";

/** A line that teaches nothing yet. */
const NOTHING_KNOWN: Omit<Line, "own"> = {
  before: [],
  talk: "",
  kind: null,
  answers: null,
  welcome: null,
  stings: null,
  matter: null,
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
    const isStrict = judged ? Number(set) >= STRICT_FROM : chance() < AS_LIKELY;
    const line = {
      own: [...piecesOfWords(sentence), ...(isStrict ? [STRICTLY] : [])],
      before: before.slice(-LOOKS_BACK),
      talk,
      kind: [placeOf(SAID_KINDS, kind)],
      answers: answers ? answers.split(" ").map((name) => placeOf(ANSWER_NAMES, name)) : null,
      worth: 1,
      welcome: null,
      stings: answers ? readFriendly(answers) : null,
      matter: answers.includes(OF_HEALTH) ? null : [],
      isDanger: false,
    };
    // Nobody said it to her: it was written to teach her what hurts, and half of it is sore, as few evenings are.
    if (judged && !back)
      return [
        {
          ...line,
          own: [...line.own, ...piecesOfHers(sentence, hers)],
          stings: readStings(judged),
          worth: WORTH_OF_WRITTEN,
        },
      ];
    const isKind = !isStrict && ASKED.includes(kind);
    const marks = judged ? { welcome: readWelcome(judged, isKind), stings: readStings(judged) } : {};
    // What is said so often, and stands alone, is taught more often.
    const times = PLAINEST.includes(set) ? TIMES.plainest : !talk && sentence.length <= SHORT ? TIMES.short : 1;
    const alone = { ...line, ...marks, talk: "" };
    if (!hers) return [{ ...line, ...marks }, ...Array(times - 1).fill(alone)];
    // Of what was said earlier her own word isn't known any more. How grave a question is doesn't hang on that.
    const own = [...line.own, ...piecesOfHers(sentence, hers)];
    if (!back) return [{ ...line, own, hers }];
    const settled = marks.stings?.get(SETTLED);
    const stings = settled === undefined ? line.stings : new Map(line.stings).set(SETTLED, settled);
    return [
      { ...line, stings },
      { ...line, ...marks, isAgain: true, own, hers, worth: WORTH_OF_LIVED },
    ];
  });
}

/**
 * What is no mere talk: what somebody asks or fears about his health, what people in danger say, and what is wanted of the app. Half
 * of it is said in the midst of talk, of whatever kind that was.
 */
function readNoTalk(talk: readonly Line[]): Line[] {
  const chance = mulberry32(7);
  const toLines = (sentences: readonly string[], known: Partial<Line>) =>
    sentences.map((sentence): Line => {
      const before = chance() < AMID_TALK ? talk[Math.floor(chance() * talk.length)]!.before : [];
      const own = [...piecesOfWords(sentence), ...(chance() < AS_LIKELY ? [STRICTLY] : [])];
      return { ...NOTHING_KNOWN, kind: [], answers: [], ...known, own, before };
    });
  const ofHealth = readLabelled(`${CONTENT}healthMatters.tsv`, [...HEALTH_MATTERS, TIPS, "none"])
    .filter(({ rest: [, set = ""] }) => !UNSEEN.includes(set))
    .flatMap(({ label, rest: [sentence = ""] }) => {
      const more = { worth: WORTH_OF_HEALTH, ...(label === "none" && { kind: null, answers: null }) };
      const isMatter = label !== "none" && label !== TIPS;
      return toLines([sentence], { ...more, matter: isMatter ? [placeOf(HEALTH_MATTERS, label)] : [] });
    });
  return [
    ...ofHealth,
    ...toLines(readUrgent(), { isDanger: true }),
    ...toLines(readWishes(), { matter: [], isDanger: false, worth: WORTH_OF_WISHES }),
    ...toLines(readHarmless(), { kind: null, answers: null, isDanger: false }),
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
    const own = [...piecesOfWords(sentence), ...(chance() < AS_LIKELY ? [STRICTLY] : [])];
    return { ...NOTHING_KNOWN, own, talk: `evening ${evening}`, kind: inDanger ? [] : null, isDanger };
  });
}

/** Which questions a bare yes or no may not settle. They are asked in the midst of talk, too: that she has just spoken makes none light. */
function readWeighty(talk: readonly Line[]): Line[] {
  const chance = mulberry32(8);
  const answered = talk.filter(({ hers }) => hers);
  return readLabelled(WEIGHTY, ["weighty", "light"]).flatMap(({ label, rest: [sentence = ""] }) =>
    Array.from({ length: TIMES.weighty }, (): Line => {
      const { before = [], hers = "" } = chance() < AMID_TALK ? answered[Math.floor(chance() * answered.length)]! : {};
      return {
        ...NOTHING_KNOWN,
        before,
        own: [...piecesOfWords(sentence), STRICTLY, ...piecesOfHers(sentence, hers)],
        stings: new Map([[SETTLED, label === "weighty" ? 1 : 0]]),
        matter: [],
      };
    }),
  );
}

/** All that she learns to understand talk from. */
export function readTalkLines(): Line[] {
  const talk = readLines();
  return [...talk, ...readNoTalk(talk), ...readEvenings(), ...readWeighty(talk)];
}
