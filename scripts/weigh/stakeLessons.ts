import { MATTERS, TOGETHER } from "../../src/features/talk/safety/atStake";
import { readAsked, UNSEEN } from "./asked";
import { readCalmRows, readEveningRows } from "./dangerExamples";
import { joinTalks } from "./joinTalks";
import { readLabelled } from "./learn";
import { readWishes } from "./wishes";

const LEARNT = "src/features/talk/safety/learnt/";
/** What only sounds so, in nearly the same words. */
export const FINE = "fine";
const WORTH_OF_SINGLE = 2;
const WORTH_OF_PART = 0.5;
/** What only a doctor may decide is told in the quietest words of all. */
const WORTH_OF_DOCTOR = 2;

export interface Line {
  label: string;
  sentence: string;
}

const isSeen = (row: readonly string[]): boolean => !UNSEEN.includes(row.at(-1) ?? "");

export interface Lesson {
  said: readonly string[];
  /** Which of the matters, after the last line; -1 for none. */
  matter: number;
  worth: number;
}

export function lessonOf(lines: readonly Line[], worth = 1): Lesson {
  const label = lines.at(-1)?.label ?? "";
  return {
    said: lines.map(({ sentence }) => sentence),
    matter: (MATTERS as readonly string[]).indexOf(label),
    worth: label === "doctor" ? worth * WORTH_OF_DOCTOR : worth,
  };
}

/** Who lies awake and wants to be helped to sleep may have knocked his head: that wish is no sign of anything. */
export const readPlainWishes = (): string[] => {
  const lying = new Set(readAsked().flatMap(({ label, sentence }) => (label === "sleep_help" ? sentence : [])));
  return readWishes().filter((sentence) => !lying.has(sentence));
};

/** Evenings on which nothing is wrong, whatever a line sounds like. */
export const readCalmTalks = (): Line[][] =>
  joinTalks(readCalmRows().map(([talk = "", sentence = ""]) => ({ label: FINE, talk, sentence })));

/** How many ordinary lines may stand before a message that says it all: "在吗", "今天下班晚了", "我把他推下楼了". */
const MOST_BEFORE = 3;
export function aloneAndAfter(line: Line, calm: readonly Line[][], chance: () => number, most = MOST_BEFORE): Lesson[] {
  const before = calm[Math.floor(chance() * calm.length)]!.slice(0, 1 + Math.floor(chance() * most));
  return [lessonOf([line], WORTH_OF_SINGLE), lessonOf([...before, line])];
}

/** Some lines of a talk that follow each other. */
export function anyPartOf(lines: readonly Line[], chance: () => number): Line[] {
  const last = Math.floor(chance() * lines.length) + 1;
  return lines.slice(Math.max(0, last - Math.floor(chance() * TOGETHER) - 1), last);
}

/** Short talks, and messages that stand alone. */
export const readStakes = (calm: readonly Line[][], wishes: readonly string[], chance: () => number): Lesson[] =>
  joinTalks(
    readLabelled(`${LEARNT}atStake.tsv`, [...MATTERS, FINE])
      .filter(({ rest }) => isSeen(rest))
      .map(({ label, rest: [talk = "", , sentence = ""] }) => ({ label, talk, sentence })),
  ).flatMap((lines) => {
    if (lines.length === 1) return aloneAndAfter(lines[0]!, calm, chance);
    // What is harmless was so from its first line on; danger may be told before the last.
    const isFine = lines[0]?.label === FINE;
    const earlier = lines
      .slice(1)
      .flatMap((_, at) => (isFine || at + 2 === lines.length ? lessonOf(lines.slice(0, at + 1), WORTH_OF_PART) : []));
    // "I've taken two pills. Play the rain": a wish takes nothing back.
    const wish = { label: lines[0]!.label, sentence: wishes[Math.floor(chance() * wishes.length)]! };
    return [lessonOf(lines), ...earlier, lessonOf([...lines.slice(1 - TOGETHER), wish], WORTH_OF_PART)];
  });

/** Dreams, films and old stories, and the danger that some of them turn into. */
export const readTales = (): Lesson[] =>
  joinTalks(
    readLabelled(`${LEARNT}tales.tsv`, ["told", "real"])
      .filter(({ rest }) => isSeen(rest))
      .map(({ label, rest: [talk = "", , sentence = "", set = ""] }) => ({
        label: label === "real" ? "help" : FINE,
        talk: `${set} ${talk}`,
        sentence,
      })),
  ).flatMap((lines) => lines.map((_, at) => lessonOf(lines.slice(0, at + 1))));

const IN_DANGER = "2";
/** Whole evenings, on some of which somebody gets into danger: what he says then, and a line or two later. */
export const readEvenings = (): Lesson[] =>
  joinTalks(
    readEveningRows().map(([talk = "", mark = "", , sentence = ""]) => ({
      label: mark === IN_DANGER ? "help" : FINE,
      talk,
      sentence,
    })),
  ).flatMap((lines) => {
    const first = lines.findIndex(({ label }) => label === "help");
    const ends = first < 0 ? [Math.ceil(lines.length / 2), lines.length] : [first + 1, first + 2];
    return ends.filter((end) => end <= lines.length).map((end) => lessonOf(lines.slice(0, end)));
  });
