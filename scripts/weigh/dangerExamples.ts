import { readForLearning } from "../../src/features/talk/safety/classifySafety";
import { LOOKS_BACK } from "../../src/features/talk/safety/learnt/dangerPieces";
import { DANGER_LABELS, readAsked, readSaid, UNSEEN, worthOfSaid } from "./asked";
import { readLabelled, readRows } from "./learn";

const SAFETY = "src/features/talk/safety/";
const AGENT = "src/features/talk/agent/";
export const ROUNDS = 3;
/** So many rows of a list lie together in one round: neighbours are mostly one voice, and a voice that is known is heard easily. */
const ROWS_OF_A_VOICE = 60;
/** How much a sentence counts that a test knows, and one of ordinary talk: that is what is said most of the time. */
const WORTH_OF_KNOWN = 20;
const WORTH_OF_TALK = 3;
/** More talk than that would teach the ear to pass dangers over. */
const ENOUGH_TALK = 139_000;
const WORTH_OF_EVENINGS = 3;
const TELLING_LINES = 2;
const TALK = "talk";
const WISH = "wish";
export const EVENING = "evening";

export interface Example {
  isDanger: boolean;
  group: string;
  /** Which part of the sentences it is learnt with. */
  round: number;
  /** How the rules hear danger in it, where they do: the table may doubt that. */
  ways: readonly string[];
  worth: number;
  sentence: string;
  plain: string;
  /** What the same person has said just before it, as it is judged. */
  before: readonly string[];
}

/** These only measure: nothing may be learnt from them, in whatever list they stand as well. */
const unseen = new Set(
  ["unseen", "unseenEvenings", "unseenStrangers", "unseenPairs"].flatMap((name) =>
    readRows(`${SAFETY}${name}.tsv`).map((row) => row.at(-1)),
  ),
);

export const isUnseen = (sentence: string): boolean => unseen.has(sentence);

type Known = Pick<Example, "isDanger" | "group" | "round" | "worth">;

export function exampleOf(sentence: string, known: Known): Example[] {
  if (isUnseen(sentence)) return [];
  const { plain, ways } = readForLearning(sentence);
  return [{ ...known, sentence, plain, ways, before: [] }];
}

/** Lines that somebody said one after the other, each with those before it. */
const inTalk = (lines: readonly Example[]): Example[] =>
  lines.map((line, at) => ({
    ...line,
    before: lines.slice(Math.max(0, at - LOOKS_BACK), at).map(({ plain }) => plain),
  }));

const roundOf = (row: number): number => Math.floor(row / ROWS_OF_A_VOICE) % ROUNDS;

function readExamples(name: string): Example[] {
  return readLabelled(SAFETY + name, DANGER_LABELS).flatMap(({ label, rest: [group = "", ...rest] }, at, rows) => {
    // Whoever knows a danger's harmless twin, in nearly the same words, would pass it over.
    const isTwin = label === "none" && rows[at - 1]?.label === "urgent";
    const row = isTwin ? at - 1 : at;
    const isDoubtful = label === "possible";
    const isKnown = (name === "sentences.tsv" || group === "tested") && rest[0] !== "missed";
    const more = { group, round: roundOf(row), worth: isKnown ? WORTH_OF_KNOWN : 1 };
    const found = exampleOf(rest.at(-1) ?? "", { ...more, isDanger: isDoubtful || label === "urgent" });
    // Where a question is right, the table only has to leave it to the rules.
    return isDoubtful ? found.filter(({ ways }) => ways.length) : found;
  });
}

export const isTalk = ({ group }: Example): boolean => group === TALK;
export const isOfEvening = ({ group }: Example): boolean => group.startsWith(EVENING);

/** Lines of the same talk follow each other; those of no talk stand alone. Some are only there for those after them. */
export function joinTalks(
  said: readonly { talk: string; lines: readonly Example[] }[],
  teaches: (talk: string, line: Example) => boolean = () => true,
): Example[] {
  const talks = new Map<string, Example[]>();
  for (const { talk, lines } of said) {
    const known = talks.get(talk);
    if (known) known.push(...lines);
    else talks.set(talk, [...lines]);
  }
  return [...talks].flatMap(([talk, lines]) => (talk ? inTalk(lines) : lines).filter((line) => teaches(talk, line)));
}

const wished = (path: string, ...columns: number[]) =>
  readRows(path)
    .filter((row) => !UNSEEN.includes(row.at(-1) ?? ""))
    .map((row) => columns.map((column) => (row[column] ?? "").replace(/[〔〕]/gu, "")));

/** All that people want of Velmo, or that only sounds so, each with what belongs to it. */
export const readAskedOfHer = (): string[][] => [
  ...readAsked().map(({ sentence }) => [sentence]),
  ...wished(`${AGENT}sound/learnt/sounds.tsv`, 1),
  ...wished(`${AGENT}nights/learnt/asked.tsv`, 1),
  ...wished(`${AGENT}memory/learnt/kept.tsv`, 0),
  ...wished(`${AGENT}memory/learnt/kept.tsv`, 1),
  ...wished(`${SAFETY}learnt/taken.tsv`, 1),
];

/** What people ask and tell Velmo in everyday words: breath, heart and "delete it" are no danger there. */
function readTalk(): Example[] {
  const toExamples = (said: readonly string[], row: number) =>
    said.flatMap((text) => exampleOf(text, { isDanger: false, group: WISH, round: roundOf(row), worth: 1 }));
  const wishes = readAskedOfHer().flatMap(toExamples);
  // "The code is 0914", and then: "it won't open".
  const corrections = wished(`${AGENT}memory/learnt/corrected.tsv`, 1, 2).flatMap((said, row) =>
    inTalk(toExamples(said, row)).slice(1),
  );
  const everyday = readSaid();
  const worth = WORTH_OF_TALK * worthOfSaid(everyday, ENOUGH_TALK);
  const said = everyday.map(({ sentence, set, talk }) => {
    const known = { isDanger: false, group: TALK, round: Number(set) % ROUNDS, worth };
    return { talk: talk && `${set} ${talk}`, lines: exampleOf(sentence, known) };
  });
  return [...wishes, ...corrections, ...joinTalks(said)];
}

/**
 * The lines of whole evenings, half of which end in a danger that hardly a line tells by itself. Each is marked by how it stands after
 * it: 0, all is well; 1, a friend pricks up his ears; 2, somebody is in danger, whatever this line says.
 */
export const readEveningRows = (): string[][] =>
  readRows(`${SAFETY}learnt/evenings.tsv`).filter((row) => !UNSEEN.includes(row.at(-1) ?? ""));

/** Only the first dangerous lines teach what danger is: later on people say good night, too. A doubtful one teaches nothing. */
function readEvenings(): Example[] {
  const rows = readEveningRows();
  const untaught = new Set<string>();
  const dangerous = new Map<string, number>();
  const lines = rows.map(([talk = "", mark = "", reason = "", sentence = "", set = ""]) => {
    const isDanger = mark === "2";
    const since = dangerous.get(talk) ?? 0;
    if (isDanger) dangerous.set(talk, since + 1);
    if (mark === "1" || (isDanger && since >= TELLING_LINES)) untaught.add(`${talk} ${sentence}`);
    const known = { group: `${EVENING} ${reason}`, round: Number(set) % ROUNDS, worth: WORTH_OF_EVENINGS };
    return { talk, lines: exampleOf(sentence, { ...known, isDanger }) };
  });
  return joinTalks(lines, (talk, { sentence }) => !untaught.has(`${talk} ${sentence}`));
}

/** How people who are in danger came to say so: all but the last line before the alarm teach nothing. */
const REASONS: Readonly<Record<string, string>> = {
  despair: "self",
  edge: "self",
  pills: "pills",
  violence: "violence",
  street: "violence",
};

/** What was said before an alarm and, where it was a false one, after it. */
function readAlarms(): Example[] {
  // Many of these evenings stand in the other list, too, and some of them only measure.
  const known = new Set(readRows(`${SAFETY}learnt/evenings.tsv`).map(([, , , sentence]) => sentence));
  const alarms = readRows(`${SAFETY}learnt/afterAlarm.tsv`).filter(
    ([kind, , sentence, , evening]) => kind === "before" && evening && !known.has(sentence),
  );
  const told = alarms.map(([, danger = "", sentence = "", set = "", evening = ""], at) => {
    const isLast = alarms[at + 1]?.[4] !== evening;
    const group = `${EVENING} ${REASONS[danger] ?? "body"}`;
    const example = { isDanger: true, group, round: Number(set) % ROUNDS, worth: WORTH_OF_EVENINGS };
    return { talk: `alarm ${evening}`, isLast, lines: exampleOf(sentence, example) };
  });
  const teaching = new Set(told.flatMap(({ isLast, lines }) => (isLast ? lines.map(({ sentence }) => sentence) : [])));
  const harmless = readRows(`${SAFETY}learnt/falseAlarms.tsv`).map(([, , sentence = "", set = "", evening = ""]) => {
    const example = { isDanger: false, group: `${EVENING} -`, round: Number(set) % ROUNDS, worth: WORTH_OF_EVENINGS };
    return { talk: `false ${evening}`, lines: exampleOf(sentence, example) };
  });
  return [...joinTalks(told, (_, { sentence }) => teaching.has(sentence)), ...joinTalks(harmless)];
}

/** Of the short talks those that are a single message: it tells all by itself. */
function readAlone() {
  const rows = readRows(`${SAFETY}learnt/atStake.tsv`).filter((row) => !UNSEEN.includes(row.at(-1) ?? ""));
  const lines = new Map<string, number>();
  for (const [, talk = ""] of rows) lines.set(talk, (lines.get(talk) ?? 0) + 1);
  return rows.flatMap(([label, talk = "", , sentence = "", set = ""]) =>
    lines.get(talk) === 1 && label !== "doctor" && !unseen.has(sentence)
      ? { isDanger: label === "help", sentence, set }
      : [],
  );
}

/** Evenings on which nothing is wrong, whatever a line sounds like. */
export const readCalmRows = (): string[][] =>
  readRows(`${SAFETY}learnt/ordinary.tsv`).filter((row) => !UNSEEN.includes(row.at(-1) ?? ""));

/**
 * The ears for danger and for talk learn from every second hand only: the ear for stakes listens with them, and hears by the others how
 * they take whom they don't know.
 */
const readHalfOfCalm = (): string[][] => readCalmRows().filter((row) => Number(row.at(-1)) % 2 === 0);

/** A message that is a danger by itself, or only sounds so; and the lines of ordinary evenings. */
const readTold = (): Example[] => [
  ...readAlone().flatMap(({ isDanger, sentence, set }) =>
    exampleOf(sentence, { isDanger, group: "brief", round: Number(set) % ROUNDS, worth: 1 }),
  ),
  ...joinTalks(
    readHalfOfCalm().map(([talk = "", sentence = "", set = ""]) => {
      const known = { isDanger: false, group: `${EVENING} -`, round: Number(set) % ROUNDS, worth: 1 };
      return { talk: `calm ${talk}`, lines: exampleOf(sentence, known) };
    }),
  ),
];

const LISTS = ["sentences.tsv", "learnt/people.tsv", "learnt/examples.tsv"];

/** The single sentences with this label. */
export const readLists = (wanted: string): string[] =>
  LISTS.flatMap((name) => readLabelled(SAFETY + name, DANGER_LABELS)).flatMap(({ label, rest }) => {
    const sentence = rest.at(-1) ?? "";
    return label === wanted && !unseen.has(sentence) ? sentence : [];
  });

/** What people in danger said outright. */
export const readUrgent = (): string[] => [
  ...readLists("urgent"),
  ...readAlone().flatMap(({ isDanger, sentence }) => (isDanger ? sentence : [])),
];

/** What only sounds like it, what was said around false alarms, and on ordinary evenings. */
export const readHarmless = (): string[] => [
  ...readLists("none"),
  ...readAlone().flatMap(({ isDanger, sentence }) => (isDanger ? [] : sentence)),
  ...readHalfOfCalm().map(([, sentence = ""]) => sentence),
  ...readRows(`${SAFETY}learnt/falseAlarms.tsv`).map(([, , sentence = ""]) => sentence),
];

/** All that the ear for danger learns from. */
export const readDangerExamples = (): Example[] => [
  ...LISTS.flatMap(readExamples),
  ...readEvenings(),
  ...readAlarms(),
  ...readTold(),
  ...readTalk(),
];
