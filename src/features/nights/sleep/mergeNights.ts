import { asRecord } from "@/core/read";
import { compareSleeps, sleepOfNight } from "./sleepSpan";
import type { NightField, StoredNight } from "./types";

type Part = "sleep" | "answers" | "snoring" | "sounds";

/**
 * What belongs together comes from one copy: an answer that was taken back there must not return from the other. A list
 * of its own has no part.
 */
const PARTS: Record<NightField, Part | null> = {
  id: null,
  nightDate: null,
  timezone: "sleep",
  score: "sleep",
  durationMinutes: "sleep",
  deepMinutes: "sleep",
  lightMinutes: "sleep",
  remMinutes: "sleep",
  awakeMinutes: "sleep",
  sleepStartTimeMs: "sleep",
  sleepEndTimeMs: "sleep",
  sleepStages: "sleep",
  latencyMinutes: "sleep",
  awakenings: "sleep",
  avgHeartRate: "sleep",
  avgBreathRate: "sleep",
  snoreMinutes: "snoring",
  snoreEvents: "snoring",
  pillowStopEvents: "snoring",
  pillowMoveEvents: "snoring",
  suspectedBreathEvents: "sleep",
  primarySource: "sleep",
  confidence: "sleep",
  fieldSources: null,
  contributingDevices: null,
  userNote: null,
  attributionTags: null,
  subjectiveMood: "answers",
  bedtimeBucket: "answers",
  morningTags: "answers",
  napMinutes: "answers",
  caffeineAfter14: "answers",
  checkInAt: "answers",
  soundSummary: "sounds",
  synthesizedAt: "sleep",
  version: null,
};
const fieldsOf = (part: Part) => (Object.keys(PARTS) as NightField[]).filter((field) => PARTS[field] === part);
const SLEEP = fieldsOf("sleep");
const ANSWERS = fieldsOf("answers");
const SNORING = fieldsOf("snoring");
const SOUNDS = fieldsOf("sounds");

/** Opens the note that a check-in writes by itself. */
export const CHECK_IN_NOTE = "晨间打卡";
const isOwnNote = (note: string | undefined) => note !== undefined && !note.startsWith(CHECK_IN_NOTE);
export const isOfSounds = (tag: string) => tag.startsWith("sound:");

const timeOf = (text: string | undefined) => Date.parse(text ?? "") || 0;
const knows = (night: StoredNight, fields: readonly NightField[]) => fields.some((field) => night[field] !== undefined);
const pick = (night: StoredNight, fields: readonly NightField[]): Partial<StoredNight> =>
  Object.fromEntries(fields.map((field) => [field, night[field]]));

/** The same text for the same night, in whatever order its fields were written. */
const textOf = (night: StoredNight): string =>
  JSON.stringify(night, (_, value) => {
    const record = asRecord(value);
    return record ? Object.fromEntries(Object.entries(record).sort(([a], [b]) => (a < b ? -1 : 1))) : value;
  });

/** Positive when `a` was written later. Two phones must agree, or each would keep its own copy. */
const compareAge = (a: StoredNight, b: StoredNight): number =>
  timeOf(a.synthesizedAt) - timeOf(b.synthesizedAt) ||
  a.version - b.version ||
  (textOf(a) === textOf(b) ? 0 : textOf(a) > textOf(b) ? 1 : -1);

/** The snore pillow knows best, and who has heard more was there for longer. */
export const weighSnoring = (night: Partial<StoredNight>): number => {
  if (SNORING.every((field) => night[field] === undefined)) return 0;
  return 1 + (night.snoreEvents ?? 0) + (night.fieldSources?.snore?.source === "pillow_ble" ? 1_000_000 : 0);
};

/** Answers of older versions without a time count less than any with one. */
const answeredAt = (night: StoredNight) => timeOf(night.checkInAt) || Number(knows(night, ANSWERS));

/**
 * Brings two copies of a night together: nothing that only one of them knows is lost, of two check-ins the later one
 * counts, for the rest the newer copy. Answers the copy itself where it already holds everything.
 */
export function mergeNight(local: StoredNight, incoming: StoredNight): StoredNight {
  const [newer, older] = compareAge(incoming, local) > 0 ? [incoming, local] : [local, incoming];
  const choose = (weigh: (night: StoredNight) => number) => (weigh(older) > weigh(newer) ? older : newer);
  const sleep = compareSleeps(sleepOfNight(older), sleepOfNight(newer)) > 0 ? older : newer;
  const answers = choose(answeredAt);
  const snoring = choose(weighSnoring);
  const sounds = choose((night) => Number(knows(night, SOUNDS)));

  const notes = [answers, newer, older].map(({ userNote }) => userNote);
  const tags = [
    ...(answers.attributionTags ?? []).filter((tag) => !isOfSounds(tag)),
    ...(sounds.attributionTags ?? []).filter(isOfSounds),
  ];
  const { snore: _, ...sleepSources } = sleep.fieldSources;
  const bedPresence = [sleep, newer, older].map(({ fieldSources }) => fieldSources.bedPresence).find(Boolean);
  const merged: StoredNight = {
    ...older,
    ...newer,
    ...pick(sleep, SLEEP),
    ...pick(answers, ANSWERS),
    ...pick(snoring, SNORING),
    ...pick(sounds, SOUNDS),
    userNote: notes.find(isOwnNote) ?? notes.find(Boolean),
    attributionTags: tags.length ? tags : answers.attributionTags,
    // Each phone knows of its own devices: were one list chosen, they would add theirs again and again.
    contributingDevices: [...new Set([sleep, newer, older].flatMap((night) => night.contributingDevices))],
    fieldSources: {
      ...(snoring.fieldSources.snore && { snore: snoring.fieldSources.snore }),
      ...(bedPresence && { bedPresence }),
      ...sleepSources,
    },
  };
  const isAsIn = (copy: StoredNight) => textOf({ ...merged, version: copy.version }) === textOf(copy);
  return [newer, older].find(isAsIn) ?? { ...merged, version: Math.max(newer.version, older.version) + 1 };
}

/** The newest nights of both, oldest first, and whether either side then lacks something of them. */
export function mergeNights(local: readonly StoredNight[], incoming: readonly StoredNight[], most: number) {
  const [mine, theirs] = [local, incoming].map((list) => new Map(list.map((night) => [night.nightDate, night])));
  const dates = [...new Set([...local, ...incoming].map(({ nightDate }) => nightDate))].sort();
  const nights = dates.slice(-most).flatMap((date) => {
    const [here, there] = [mine?.get(date), theirs?.get(date)];
    return here && there ? mergeNight(here, there) : (here ?? there ?? []);
  });
  const lacks = (copies: Map<string, StoredNight> | undefined) =>
    nights.some((night) => {
      const copy = copies?.get(night.nightDate);
      return copy !== night && !(copy && textOf(copy) === textOf(night));
    });
  return { nights, isChanged: lacks(mine), isAhead: lacks(theirs) };
}
