/*
 * Checks how copies of one night are joined, and that the outcome depends neither on their order
 * nor on their route. The partial nights at the top, completed by `night`, serve a table of pairs
 * with the fields that must survive, random sleeps that are ranked and merged in all orders, and
 * random copies on three phones that share a cloud. The seeds are fixed, so each run meets the
 * same cases.
 */
import { expect, it } from "vitest";
import { mulberry32 } from "@/core/hash";
import { mergeNight, mergeNights } from "./mergeNights";
import { readNight } from "./readNight";
import { compareSleeps, sleepOfNight } from "./sleepSpan";
import type { StoredNight } from "./types";

const at = (hour: number) => `2026-06-08T${String(hour).padStart(2, "0")}:00:00.000Z`;
/**
 * Unless a source is named, the night counts as the user's own report: that is what makes `typed`
 * a typed entry.
 */
const night = (fields: Partial<StoredNight>) =>
  readNight({ nightDate: "2026-06-08", primarySource: "user_self_report", version: 1, ...fields }) as StoredNight;

const slept = {
  durationMinutes: 420,
  score: 80,
  primarySource: "device_sleep",
  synthesizedAt: at(1),
} satisfies Partial<StoredNight>;
const answered = {
  subjectiveMood: 3,
  morningTags: ["累"],
  checkInAt: at(2),
  synthesizedAt: at(2),
} satisfies Partial<StoredNight>;
const snored = {
  snoreMinutes: 12,
  fieldSources: { snore: { source: "phone_audio" } },
  synthesizedAt: at(3),
} satisfies Partial<StoredNight>;
const heard = {
  soundSummary: { primary: "rain" },
  attributionTags: ["sound:used"],
  synthesizedAt: at(4),
} satisfies Partial<StoredNight>;

const from = (hour: number, minutes: number): Partial<StoredNight> => ({
  sleepStartTimeMs: Date.parse(at(hour)),
  sleepEndTimeMs: Date.parse(at(hour)) + minutes * 60_000,
  durationMinutes: minutes,
});
/** The main ring's night, told by its own phone. */
const worn: Partial<StoredNight> = {
  ...from(0, 432),
  primarySource: "device_sleep",
  fieldSources: { sleepStages: { role: "primary_sleep", observationId: "ring" } },
  synthesizedAt: at(1),
};
/** What an old phone beside the pillow made of the same night, and wrote later. */
const felt: Partial<StoredNight> = {
  ...from(0, 330),
  primarySource: "phone_motion",
  fieldSources: { sleepStages: { role: "phone_motion", observationId: "phone", sessionClosed: true } },
  synthesizedAt: at(9),
};
const cutOff: Partial<StoredNight> = {
  ...felt,
  fieldSources: { sleepStages: { ...felt.fieldSources?.sleepStages, sessionClosed: false } },
};
/** The same phone, hardly moved. */
const still: Partial<StoredNight> = { ...felt, deepMinutes: 300, lightMinutes: 30 };
const typed: Partial<StoredNight> = { durationMinutes: 360, synthesizedAt: at(1) };

// Each row has the two copies and only the fields that matter to it; undefined means that the
// field must be gone. The later answers, for one, lie in the copy with the older synthesizedAt:
// the check-in at 5 beats the one at 2, and the nap of 30 minutes goes with the answers that lost.
it.each<[string, Partial<StoredNight>, Partial<StoredNight>, Partial<StoredNight>]>([
  ["the main ring's sleep, whoever wrote last", worn, felt, { durationMinutes: 432, fieldSources: worn.fieldSources }],
  ["the whole night, not the hours until the ring was taken off", { ...worn, ...from(0, 115) }, felt, from(0, 330)],
  ["what the user typed in where the phone ended the app", typed, cutOff, { durationMinutes: 360 }],
  ["what a whole night's phone measured against that", typed, felt, { durationMinutes: 330 }],
  ["but not what a phone says that hardly moved", typed, still, { durationMinutes: 360 }],
  [
    "the snoring of who heard more of it",
    { ...snored, snoreEvents: 33 },
    { ...snored, synthesizedAt: at(9) },
    { snoreEvents: 33 },
  ],
  [
    "every device that took part",
    { ...slept, contributingDevices: ["ring:1"] },
    { ...answered, contributingDevices: ["pillow:1"] },
    { contributingDevices: ["ring:1", "pillow:1"] },
  ],
  ["what only one knows", slept, answered, { ...slept, ...answered, synthesizedAt: at(1) }],
  ["snoring and sounds", { ...answered, ...snored }, heard, { ...snored, ...heard, attributionTags: ["sound:used"] }],
  [
    "the later answers, with what was taken back in them",
    { ...answered, napMinutes: 30 },
    { ...answered, subjectiveMood: 1, checkInAt: at(5), synthesizedAt: at(1) },
    { subjectiveMood: 1, napMinutes: undefined },
  ],
  [
    "the newer sleep",
    { ...slept, latencyMinutes: 20 },
    { ...slept, durationMinutes: 400, synthesizedAt: at(2) },
    { durationMinutes: 400, latencyMinutes: undefined },
  ],
  ["what was measured", slept, { durationMinutes: 300, synthesizedAt: at(9) }, slept],
  [
    "the user's own words",
    { userNote: "做了梦", synthesizedAt: at(1) },
    { ...answered, userNote: "晨间打卡 · 感受：还行" },
    { userNote: "做了梦", subjectiveMood: 3 },
  ],
])("keeps of two copies %s", (_name, one, other, expected) => {
  const fields = Object.keys(expected) as (keyof StoredNight)[];
  // Either copy may be the local one. If that made a difference, two phones would each hold on to
  // their own night.
  for (const [local, incoming] of [
    [one, other],
    [other, one],
  ] as const) {
    const merged = mergeNight(night(local), night(incoming));
    expect(Object.fromEntries(fields.map((field) => [field, merged[field]]))).toEqual(expected);
  }
});

it("ranks any sleeps alike, in whatever order their copies meet", () => {
  const random = mulberry32(3);
  const oneOf = <T>(...values: T[]) => values[Math.floor(random() * values.length)] as T;
  // Later spreads overwrite earlier ones, so a sleep may get another length or an open session
  // whatever its source. The index comes last and gives each of the three an hour of its own.
  const anySleep = (_: unknown, index: number) =>
    night({
      ...oneOf(worn, felt, still, typed, { ...worn, fieldSources: {} }),
      ...oneOf({}, from(0, oneOf(50, 115, 200, 330, 480)), { sleepStartTimeMs: Date.parse(at(0)) }),
      ...oneOf({}, { fieldSources: { sleepStages: { sessionClosed: false, observationId: oneOf("ring", "phone") } } }),
      synthesizedAt: at(index),
    });
  const compare = (a: StoredNight, b: StoredNight) => Math.sign(compareSleeps(sleepOfNight(a), sleepOfNight(b)));
  for (let round = 0; round < 2000; round++) {
    const [a, b, c] = [0, 1, 2].map(anySleep) as [StoredNight, StoredNight, StoredNight];
    expect(compare(a, b) + compare(b, a)).toBe(0);
    // Where a beats b and b ties with c, the signs 1 and 0 demand that a beats c; two ties demand
    // a third.
    if (compare(a, b) >= 0 && compare(b, c) >= 0) expect(compare(a, c)).toBe(Math.max(compare(a, b), compare(b, c)));
    const orders = [
      [a, b, c],
      [a, c, b],
      [b, a, c],
      [b, c, a],
      [c, a, b],
      [c, b, a],
    ];
    // synthesizedAt comes from the copy whose sleep was chosen, so one value from all six orders
    // means one winner.
    expect(new Set(orders.map((copies) => copies.reduce(mergeNight).synthesizedAt)).size).toBe(1);
  }
});

it("lets phones that send what the cloud lacks come to rest, whatever they hold", () => {
  const random = mulberry32(7);
  const hour = () => at(Math.floor(random() * 5));
  // Five hours and three versions are few enough for copies of equal age to meet, where the merge
  // must decide by their text.
  const anyNight = (): StoredNight => {
    const parts = [
      slept,
      { ...slept, durationMinutes: 300 },
      worn,
      felt,
      still,
      cutOff,
      { ...felt, ...from(0, 120) },
      answered,
      snored,
      heard,
      typed,
    ];
    const chosen = Object.assign({}, ...parts.filter(() => random() < 0.4));
    // Drawn apart from synthesizedAt, so that the later answers can lie in the older copy.
    if (chosen.checkInAt) chosen.checkInAt = hour();
    return night({ ...chosen, synthesizedAt: hour(), version: 1 + Math.floor(random() * 3) });
  };
  for (let round = 0; round < 300; round++) {
    const phones = [[anyNight()], [anyNight()], [anyNight()]];
    let cloud = [anyNight()];
    let pushes = 0;
    for (let turn = 0; turn < 9; turn++) {
      const { nights, isAhead } = mergeNights(phones[turn % 3] ?? [], cloud, 120);
      phones[turn % 3] = nights;
      if (!isAhead) continue;
      // As text the nights lose their undefined fields. The merge must not take that for a
      // difference, or a phone would seem ahead of its own copy.
      cloud = JSON.parse(JSON.stringify(nights));
      // The number of the last turn that pushed, not how many did: pushes in turns 0 and 4 give 5.
      pushes = turn + 1;
    }
    // Three turns bring each phone to the cloud once, and two more may still push; the last four
    // must send nothing.
    expect(pushes).toBeLessThanOrEqual(5);
    expect(JSON.parse(JSON.stringify(phones))).toEqual([cloud, cloud, cloud]);
  }
});
