/*
 * Plays readings of a ring, the phone, a pillow, a diary, the user's hand and the cloud into the
 * sleep modules and checks which night each ends up in and whose minutes win. A test moves the
 * clock with `wake`, tells its readings in order and mostly compares `minutes()`, the stored
 * duration by night date. Before each test the disk is emptied and the clock set to 08:00 on 8
 * June 2026 in Shanghai. `restart` loads the modules again over the same disk, so what follows it
 * rests on what was written there.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { SensorData } from "@/features/nights/devices/types";
import type { NightUpdate, StoredNight } from "./types";

vi.spyOn(console, "warn").mockImplementation(() => {});

/** The app's sleep data, started on the disk that stands in the phone. */
async function start() {
  // Gives new module instances with empty memory, while `phoneDisk` on `globalThis` stays; that is
  // what makes a second `start` act like a restart of the app.
  vi.resetModules();
  const parts = await Promise.all([
    import("./nightStore"),
    import("./observationStore"),
    import("./ringNightEntry"),
    import("./ingest/nights"),
    import("./ingest/bedReports"),
    import("./nightSynthesizer"),
    import("./historyClear"),
    import("./morningCheckIn"),
    import("@simulator/phone"),
  ]);
  // The names follow the order of the imports above, so a module added there needs its place here
  // as well.
  const [nights, observations, ring, ingest, beds, synthesis, clear, answers, hardware] = parts;
  return {
    ...nights,
    ...observations,
    ...ring,
    ...ingest,
    ...beds,
    ...synthesis,
    ...clear,
    ...answers,
    ...hardware,
  };
}

/**
 * Reads the text as Shanghai time whatever zone the phone is in: "2026-06-08T08:00" is midnight
 * UTC of that day.
 */
const at = (text: string) => Date.parse(`${text}+08:00`);
const wake = (text: string) => vi.setSystemTime(at(text));
const RING = { adapterId: "crp-smart-ring", deviceId: "A1:B2:C3:D4:E5:F6" };
/**
 * `start` and `end` are Shanghai wall clock, `minutes` the time asleep between them, which may be
 * far less. The timestamp is the clock's at the call, so `wake` belongs before it.
 */
const ringSleep = (start: string, end: string, minutes: number): SensorData => ({
  ...RING,
  timestamp: Date.now(),
  sleep: { totalMinutes: minutes },
  extra: { sleepStartTimeMs: at(start), sleepEndTimeMs: at(end) },
});
/**
 * A session without stages or score. Its id is the start text, so two sessions that begin at
 * different times have different ids.
 */
const phoneSleep = (start: string, end: string, minutes: number) => ({
  sessionId: start,
  startTime: new Date(at(start)).toISOString(),
  endTime: new Date(at(end)).toISOString(),
  durationMinutes: minutes,
  deepSleepMinutes: 0,
  lightSleepMinutes: 0,
  remMinutes: 0,
  awakeMinutes: 0,
  score: 0,
});
/**
 * A record as the manual form gives it: a date without a year and the duration in hours, so 7
 * becomes 420 minutes. The fixed start of the note is not the user's wording; what is passed as
 * `note` is.
 */
const typed = (hours: number, note = "") => ({
  date: "6-8",
  score: 60,
  duration: hours,
  deepRatio: 0.2,
  remRatio: 0.2,
  note: `手动录入（睡眠阶段为估算）${note}`,
});

let app: Awaited<ReturnType<typeof start>>;
const minutes = () =>
  Object.fromEntries(app.getSleepNightsSync().map((night) => [night.nightDate, night.durationMinutes]));
/**
 * Replaces `app`, so helpers have to read that variable when they are called and not hold on to
 * functions of an earlier start.
 */
const restart = async () => {
  app = await start();
  await app.loadSleepNights();
};

beforeEach(async () => {
  // The disk has to be new before `start`, or the modules would find the nights of the previous
  // test.
  Object.assign(globalThis, { phoneDisk: new Map() });
  wake("2026-06-08T08:00");
  app = await start();
});
afterEach(() => {
  // Some tests move the phone to Los Angeles; the next one must not begin there.
  process.env.TZ = "Asia/Shanghai";
});

describe("a ring that tells of a night again", () => {
  // Each night is told on the morning it ended, which files 410 minutes under 7 June and 440 under
  // 8 June before each case below.
  beforeEach(async () => {
    wake("2026-06-07T08:00");
    await app.upsertRingSleepRecord(ringSleep("2026-06-06T23:00", "2026-06-07T06:30", 410));
    wake("2026-06-08T08:00");
    await app.upsertRingSleepRecord(ringSleep("2026-06-07T23:10", "2026-06-08T06:40", 440));
  });

  // Each row gives the phone's zone, the Shanghai time of the telling, the reading and the nights
  // expected afterwards. After the flight, the sleep that ended at 06:40 on 8 June in Shanghai
  // ended at 15:40 on 7 June in Los Angeles. Filed by the phone's calendar it would overwrite the
  // 410 minutes of the night before, so it has to be recognised as the night already stored.
  it.each<[string, string, string, SensorData, object]>([
    [
      "after a flight",
      "America/Los_Angeles",
      "2026-06-09T01:00",
      ringSleep("2026-06-07T23:10", "2026-06-08T06:40", 440),
      { "2026-06-07": 410, "2026-06-08": 440 },
    ],
    [
      "days later, corrected",
      "Asia/Shanghai",
      "2026-06-09T12:00",
      ringSleep("2026-06-06T23:05", "2026-06-07T06:30", 415),
      { "2026-06-07": 415, "2026-06-08": 440 },
    ],
    [
      "of long ago, which nobody knows",
      "Asia/Shanghai",
      "2026-06-08T12:00",
      ringSleep("2026-06-01T23:00", "2026-06-02T07:00", 460),
      { "2026-06-02": 460, "2026-06-07": 410, "2026-06-08": 440 },
    ],
    [
      "and begins the next one before midnight",
      "Asia/Shanghai",
      "2026-06-08T23:50",
      ringSleep("2026-06-08T22:40", "2026-06-08T23:45", 60),
      { "2026-06-07": 410, "2026-06-08": 440 },
    ],
  ])("%s", async (_name, zone, time, reading, expected) => {
    wake(time);
    // Node applies the new zone to dates at once. The moments made by `at` don't move with it,
    // just the calendar the phone reads them on.
    process.env.TZ = zone;
    await app.upsertRingSleepRecord(reading);
    expect(minutes()).toEqual(expected);
    // The minutes alone wouldn't show a night that took over the times of its neighbour. The
    // corrected reading starts five minutes later but ends at 06:30 too, so this holds in each
    // row.
    expect(app.getSleepNight("2026-06-07")?.sleepEndTimeMs).toBe(at("2026-06-07T06:30"));
  });
});

it("takes the first hours of a night for no other one, while the ring doesn't tell their times", async () => {
  await app.ingestPhoneSleepBundle(phoneSleep("2026-06-07T23:00", "2026-06-08T06:30", 420), null);
  const tell = (time: string, totalMinutes: number) => {
    wake(time);
    return app.upsertRingSleepRecord({ ...RING, timestamp: Date.now(), sleep: { totalMinutes } });
  };
  // A bare total told at 23:40 or 03:10 may belong to the night in progress. It must neither
  // replace the 420 minutes of 8 June nor open 9 June with a part of the night.
  await tell("2026-06-08T23:40", 46);
  await tell("2026-06-09T03:10", 139);
  expect(minutes()).toEqual({ "2026-06-08": 420 });
  // By 07:00 the same kind of total stands for a finished night and gets a date of its own.
  await tell("2026-06-09T07:00", 378);
  expect(minutes()).toEqual({ "2026-06-08": 420, "2026-06-09": 378 });
});

it("keeps the whole of a night that the ring tells without its times: not its first hours, nor the nap after it", async () => {
  const tell = (time: string, totalMinutes: number) => {
    wake(time);
    return app.upsertRingSleepRecord({ ...RING, timestamp: Date.now(), sleep: { totalMinutes } });
  };
  wake("2026-06-08T02:05");
  await app.upsertRingSleepRecord(ringSleep("2026-06-08T00:20", "2026-06-08T01:53", 88));
  // The total of 483 has no times, yet it replaces the 88 minutes read at 02:05, since it covers
  // the same night further on.
  await tell("2026-06-08T08:00", 483);
  // In the early afternoon the ring tells 58 minutes, less than the night has; it neither replaces
  // the 483 nor is added to them.
  await tell("2026-06-08T13:30", 58);
  await tell("2026-06-09T08:00", 499);
  await tell("2026-06-09T13:30", 57);
  expect(minutes()).toEqual({ "2026-06-08": 483, "2026-06-09": 499 });
});

it("counts sleep until the ring was taken off before midnight to the night that began", async () => {
  // This sleep ended on 7 June by the calendar. It still counts to 8 June, because a night bears
  // the date of the morning it leads to.
  await app.upsertRingSleepRecord(ringSleep("2026-06-07T22:40", "2026-06-07T23:50", 66));
  expect(minutes()).toEqual({ "2026-06-08": 66 });
});

it("files last night though the ring tells it only after midnight", async () => {
  wake("2026-06-09T00:30");
  // The calendar already says 9 June, but half an hour after midnight 405 minutes can't be sleep
  // of the new day. Unlike in the test with 46 and 139 minutes, 8 June has no night yet, so the
  // total goes there.
  await app.upsertRingSleepRecord({ ...RING, timestamp: Date.now(), sleep: { totalMinutes: 405 } });
  expect(minutes()).toEqual({ "2026-06-08": 405 });
});

it("makes no second night of one that went on, which the ring repeats without its times after a night in a drawer", async () => {
  await app.upsertRingSleepRecord(ringSleep("2026-06-07T23:10", "2026-06-08T06:40", 440));
  // The total has grown from 440 to 452, so comparing the numbers for equality is not enough to
  // recognise the old night.
  const repeat = () => app.upsertRingSleepRecord({ ...RING, timestamp: Date.now(), sleep: { totalMinutes: 452 } });
  await repeat();
  // The restart forgets what is in memory, so the observations have to be on the disk before it;
  // they let the next day's repeat be recognised.
  await app.drainSleepObservationPersistence();
  await restart();
  wake("2026-06-09T09:00");
  await repeat();
  expect(minutes()).toEqual({ "2026-06-08": 440 });
});

it("takes no nap for the night, whichever device saw it and however long ago the night was read", async () => {
  await app.ingestPhoneSleepSession(phoneSleep("2026-06-07T23:00", "2026-06-08T07:00", 420));
  await app.ingestPhoneSleepSession(phoneSleep("2026-06-08T13:00", "2026-06-08T13:30", 25));
  wake("2026-06-08T16:00");
  // A ring's reading normally wins over the phone's, but not when it is a nap: 45 minutes in the
  // afternoon leave the 420 alone.
  await app.upsertRingSleepRecord(ringSleep("2026-06-08T15:00", "2026-06-08T15:50", 45));
  expect(minutes()).toEqual({ "2026-06-08": 420 });
  // Without the stored observations just the night itself can tell that 8 June is taken, and the
  // next nap must still not replace it.
  await app.phone.storage.store.removeItem(app.SLEEP_OBSERVATIONS_KEY);
  await restart();
  await app.ingestPhoneSleepSession(phoneSleep("2026-06-08T17:00", "2026-06-08T17:30", 25));
  expect(minutes()).toEqual({ "2026-06-08": 420 });
});

it("makes no night of naps with a ring that lay on its charger, nor of what it repeats of them later", async () => {
  await app.upsertRingSleepRecord(ringSleep("2026-06-07T23:10", "2026-06-08T06:40", 440));
  wake("2026-06-09T16:00");
  // 7.5 hours typed in give 9 June its 450 minutes, as the ring saw nothing of that night but two
  // naps after it.
  await app.ingestManualSleepRecord({ ...typed(7.5), date: "6-9" });
  await app.upsertRingSleepRecord(ringSleep("2026-06-09T12:20", "2026-06-09T12:50", 28));
  await app.upsertRingSleepRecord(ringSleep("2026-06-09T14:00", "2026-06-09T15:15", 70));
  await app.drainSleepObservationPersistence();
  await restart();
  wake("2026-06-10T09:00");
  // The ring repeats both naps and its last real night as bare totals. On the morning of 10 June
  // each could pass for the night just ended, even the 440 minutes that belong to 8 June.
  for (const totalMinutes of [28, 70, 440]) {
    await app.upsertRingSleepRecord({ ...RING, timestamp: Date.now(), sleep: { totalMinutes } });
  }
  expect(minutes()).toEqual({ "2026-06-08": 440, "2026-06-09": 450 });
  wake("2026-06-10T14:00");
  // Five hours from 08:30 are no nap: with no other sleep for 10 June, this becomes its night
  // although it lies in the day.
  await app.upsertRingSleepRecord(ringSleep("2026-06-10T08:30", "2026-06-10T13:30", 290));
  expect(minutes()).toMatchObject({ "2026-06-10": 290 });
});

it("keeps the day of who works at night, also one that he slept in pieces", async () => {
  wake("2026-06-08T16:30");
  // One long sleep by day comes first and shows the habit; the shorter pieces of the following
  // days are judged after it.
  await app.upsertRingSleepRecord(ringSleep("2026-06-08T08:30", "2026-06-08T15:00", 370));
  for (const day of ["09", "10", "11", "12"]) {
    wake(`2026-06-${day}T16:30`);
    await app.upsertRingSleepRecord(ringSleep(`2026-06-${day}T08:30`, `2026-06-${day}T12:10`, 210));
    // The second piece is neither added nor put in place of the first: the day stays at 210
    // minutes, not 350 or 140.
    await app.upsertRingSleepRecord(ringSleep(`2026-06-${day}T13:30`, `2026-06-${day}T16:00`, 140));
  }
  const pieces = { "2026-06-09": 210, "2026-06-10": 210, "2026-06-11": 210, "2026-06-12": 210 };
  expect(minutes()).toEqual({ "2026-06-08": 370, ...pieces });
});

it("takes naps for naps also in the week in which somebody slept long by day once", async () => {
  const tell = async (start: string, end: string, asleep: number) => {
    wake(`2026-06-${end}`);
    await app.upsertRingSleepRecord(ringSleep(`2026-06-${start}`, `2026-06-${end}`, asleep));
  };
  await tell("07T23:00", "08T06:30", 410);
  await tell("08T23:00", "09T06:30", 410);
  // One long sleep by day among ordinary nights is filed as 10 June, but it is no habit. The 80
  // minutes of the next afternoon therefore remain a nap and 11 June gets no night.
  await tell("10T09:00", "10T15:00", 330);
  await tell("11T14:00", "11T15:30", 80);
  expect(minutes()).toEqual({ "2026-06-08": 410, "2026-06-09": 410, "2026-06-10": 330 });
});

it("takes a short night for one, though it was day where the ring tells it again", async () => {
  await app.upsertRingSleepRecord(ringSleep("2026-06-08T02:00", "2026-06-08T05:00", 170));
  wake("2026-06-09T08:00");
  // In Los Angeles the sleep from 02:00 to 05:20 ran from 11:00 to 14:20 on 7 June. Judged by the
  // phone's clock now, it would be a nap of another day; it has to extend the stored night from
  // 170 to 190 minutes.
  process.env.TZ = "America/Los_Angeles";
  await app.upsertRingSleepRecord(ringSleep("2026-06-08T02:00", "2026-06-08T05:20", 190));
  expect(minutes()).toEqual({ "2026-06-08": 190 });
});

describe("of one night chooses, in whatever order it hears of them,", () => {
  type Telling = () => Promise<unknown>;
  // Tellings are functions, so a reading is made and filed when the test gets to it, with the
  // `app` of that moment, and can be told again in the other order.
  const ring = (start: string, end: string, asleep: number) => () =>
    app.upsertRingSleepRecord(ringSleep(`2026-06-${start}`, `2026-06-${end}`, asleep));
  const phone = (start: string, end: string, asleep: number, isCutOff = false) => {
    return () => app.ingestPhoneSleepSession({ ...phoneSleep(`2026-06-${start}`, `2026-06-${end}`, asleep), isCutOff });
  };
  const allNight = phone("07T23:00", "08T07:00", 420);

  // The ring wins by how much of the night it covered, not by the sleep it found. Worn from 23:00
  // to 06:50 it keeps its 130 minutes against the phone's 420, but taken off at 01:30 it loses
  // with 115. Two sessions of the phone are not added up: 130 and 310 give 310.
  it.each<[string, Telling, Telling, number]>([
    ["the ring's, not the phone's", ring("07T23:10", "08T06:40", 390), allNight, 390],
    ["the phone's, when the ring was taken off at half past one", ring("07T23:35", "08T01:30", 115), allNight, 420],
    ["the ring's, of who lay awake with it", ring("07T23:00", "08T06:50", 130), allNight, 130],
    [
      "the user's word, when the app was ended",
      () => app.ingestManualSleepRecord(typed(7)),
      phone("07T23:00", "08T04:30", 300, true),
      420,
    ],
    [
      "the longer of two that the phone saw",
      phone("07T22:00", "08T00:30", 130),
      phone("08T02:00", "08T07:30", 310),
      310,
    ],
  ])("%s", async (_name, one, other, expected) => {
    for (const tellings of [
      [one, other],
      [other, one],
    ]) {
      // Both orders run within one test, so the second needs an empty disk of its own, and the
      // restart drops what the modules still hold of the first.
      Object.assign(globalThis, { phoneDisk: new Map() });
      await restart();
      for (const tell of tellings) await tell();
      expect(minutes()).toEqual({ "2026-06-08": expected });
    }
  });
});

describe("a night typed in by hand", () => {
  it("gives way to a ring's, before and after, and keeps the user's words", async () => {
    expect(await app.ingestManualSleepRecord(typed(6, " · 喝了咖啡"))).toMatchObject({ durationMinutes: 360 });
    await app.upsertRingSleepRecord(ringSleep("2026-06-07T23:10", "2026-06-08T06:40", 440));
    // The answer is the night as stored, not as typed: 440 minutes stay instead of 300. This entry
    // has no words of its own, so the earlier ones are kept.
    expect(await app.ingestManualSleepRecord(typed(5))).toMatchObject({ durationMinutes: 440, userNote: "喝了咖啡" });
  });

  it("is taken although the ring's night came from the cloud", async () => {
    // This night names no observation behind its sleep, unlike one read from the ring here. What
    // was typed in must still leave its 450 minutes and add the note.
    const cloud = { nightDate: "2026-06-08", durationMinutes: 450, primarySource: "device_sleep" };
    await app.applySleepNightsFromSync([cloud]);
    expect(await app.ingestManualSleepRecord(typed(5, " · 做了梦"))).toMatchObject({
      durationMinutes: 450,
      userNote: "做了梦",
    });
  });
});

describe("two phones' copies of a night", () => {
  // In Shanghai these are 07:00 and 17:00 on 8 June, one before and one after the 08:00 at which
  // the tests start.
  const early = "2026-06-07T23:00:00.000Z";
  const late = "2026-06-08T09:00:00.000Z";
  const slept = { nightDate: "2026-06-08", durationMinutes: 440, primarySource: "device_sleep" } as const;
  // Zero minutes mean that no sleep is known, so a later copy like this must not wipe out the 440
  // of the other.
  const answered = { nightDate: "2026-06-08", durationMinutes: 0, subjectiveMood: 3 } as const;

  it.each<[string, NightUpdate, NightUpdate]>([
    [
      "a later one without sleep from the cloud",
      { ...slept, synthesizedAt: early },
      { ...answered, synthesizedAt: late },
    ],
    [
      "an earlier one with sleep from the cloud",
      { ...answered, synthesizedAt: late },
      { ...slept, synthesizedAt: early },
    ],
  ])("lose neither the sleep nor the answers: %s", async (_name, local, incoming) => {
    await app.upsertSleepNight(local);
    await app.applySleepNightsFromSync([incoming]);
    expect(app.getSleepNight("2026-06-08")).toMatchObject({ ...slept, subjectiveMood: 3 });
  });

  it("stay with the fuller reading of the other phone when the device list changes here", async () => {
    await app.upsertRingSleepRecord(ringSleep("2026-06-07T23:10", "2026-06-08T05:00", 340));
    const stored = app.getSleepNight("2026-06-08");
    await app.applySleepNightsFromSync([{ ...stored, durationMinutes: 440, synthesizedAt: late }]);
    // Building the nights again from this phone's observations would give 340 minutes; the 440 of
    // the other phone must outlast that.
    await app.resynthesizeObservationNights();
    expect(minutes()).toEqual({ "2026-06-08": 440 });
  });

  it("keep what was told last, though the other phone's clock ran ahead", async () => {
    // This is 33 hours ahead of the clock here, so whatever is told on this phone afterwards looks
    // older by plain time.
    const ahead = "2026-06-09T09:00:00.000Z";
    const theirs = { ...slept, ...answered, durationMinutes: 400, checkInAt: ahead, synthesizedAt: ahead };
    await app.applySleepNightsFromSync([theirs]);
    await app.upsertRingSleepRecord(ringSleep("2026-06-07T23:10", "2026-06-08T06:40", 440));
    // The check-in takes its moment from the stored `checkInAt` through `momentAfter`, not from
    // the clock alone. So mood 5 stays the later answer when the same copy with mood 3 comes
    // again.
    await app.upsertSubjectiveCheckIn({ nightDate: "2026-06-08", mood: 5, bedtimeBucket: "23_01", tags: [] });
    await app.applySleepNightsFromSync([theirs]);
    expect(app.getSleepNight("2026-06-08")).toMatchObject({ durationMinutes: 440, subjectiveMood: 5 });
  });

  it("keep what the ring told last, though this phone's own clock ran ahead before", async () => {
    // The first reading is stored with a clock that is nearly a day ahead. After the step back to
    // 8 June, later readings must still count as newer than it.
    wake("2026-06-09T06:00");
    await app.upsertRingSleepRecord(ringSleep("2026-06-07T23:10", "2026-06-08T05:00", 340));
    wake("2026-06-08T10:00");
    await app.ingestManualSleepRecord(typed(7));
    await app.upsertRingSleepRecord(ringSleep("2026-06-07T23:10", "2026-06-08T06:00", 400));
    const older = app.getSleepNight("2026-06-08");
    await app.upsertRingSleepRecord(ringSleep("2026-06-07T23:10", "2026-06-08T06:40", 440));
    // The copy was taken before the last reading. Its higher `version` must not bring the older
    // minutes back.
    await app.applySleepNightsFromSync([{ ...older, version: 9 }]);
    expect(minutes()).toEqual({ "2026-06-08": 440 });
  });

  it.each<[string, Partial<StoredNight>]>([
    ["names one more device", { contributingDevices: ["radar:1", `${RING.adapterId}:${RING.deviceId}`] }],
    ["has another device's sleep", { durationMinutes: 430, fieldSources: { sleepStages: { observationId: "radar" } } }],
    ["has other times of the same sleep", { sleepStartTimeMs: at("2026-06-07T23:20") }],
  ])("come to rest when the newer one %s", async (_name, theirs) => {
    await app.upsertRingSleepRecord(ringSleep("2026-06-07T23:10", "2026-06-08T06:40", 440));
    // Stamped 09:00 in Shanghai, an hour after the ring's reading here, so theirs is the newer
    // copy.
    const cloud = { ...app.getSleepNight("2026-06-08"), ...theirs, synthesizedAt: "2026-06-08T01:00:00.000Z" };
    wake("2026-06-08T10:00");
    await app.applySleepNightsFromSync([cloud]);
    await app.synthesizeNightForDate("2026-06-08");
    // False says that nothing changed. Were the same copy to change the night again after it was
    // rebuilt here, two phones could go on correcting each other without end.
    expect(await app.applySleepNightsFromSync([cloud])).toBe(false);
  });

  // Both rows touch the night here at 17:59, later than the 09:00 of the other phone's entry, but
  // the sleep here dates from 07:30. A check-in or a snore count must not make that sleep look
  // newer, so the 300 minutes win.
  it.each<[string, () => Promise<unknown>]>([
    [
      "a diary of before became a night here only after a check-in",
      async () => {
        await app.upsertSubjectiveCheckIn({ nightDate: "2026-06-08", mood: 3, bedtimeBucket: "23_01", tags: [] });
        await app.ingestDiaryNight("2026-06-08", {
          minutes: 430,
          diaryAt: new Date(at("2026-06-08T07:30")).toISOString(),
        });
      },
    ],
    [
      "snoring was heard here since",
      async () => {
        wake("2026-06-08T07:30");
        await app.ingestManualSleepRecord(typed(7));
        wake("2026-06-08T17:59");
        const pillow = { adapterId: "snore-pillow", deviceId: "1", timestamp: Date.now() };
        await app.ingestPillowSnoreReport({ ...pillow, extra: { snoreTimes: 9 } });
      },
    ],
  ])("have what was typed in last, though %s", async (_name, tellHere) => {
    wake("2026-06-08T17:59");
    await tellHere();
    const theirs = { nightDate: "2026-06-08", durationMinutes: 300, synthesizedAt: "2026-06-08T01:00:00.000Z" };
    await app.applySleepNightsFromSync([{ ...theirs, primarySource: "user_self_report" }]);
    expect(minutes()).toEqual({ "2026-06-08": 300 });
  });

  it("have a diary's later entry, though the clock that wrote both ran ahead", async () => {
    // One millisecond later than the other entry, and both 26 hours ahead of the clock here. The
    // two stamps have to be compared with each other; putting the present time in place of the
    // diary's would make it lose.
    await app.ingestDiaryNight("2026-06-08", { minutes: 430, diaryAt: "2026-06-09T02:00:00.001Z" });
    const theirs = { nightDate: "2026-06-08", durationMinutes: 300, synthesizedAt: "2026-06-09T02:00:00.000Z" };
    await app.applySleepNightsFromSync([{ ...theirs, primarySource: "user_self_report" }]);
    expect(minutes()).toEqual({ "2026-06-08": 430 });
  });

  it("have the sleep that was typed in last, though it is less and the other phone was asked how it was since", async () => {
    const typedHere = await app.ingestManualSleepRecord(typed(7));
    wake("2026-06-08T18:00");
    // The check-in at 18:00 leaves the typed-in night its `synthesizedAt` of 08:00. With the time
    // of the check-in instead, the 420 minutes here would beat the 300 typed in at 17:00 on the
    // other phone.
    await app.upsertSubjectiveCheckIn({ nightDate: "2026-06-08", mood: 3, bedtimeBucket: "23_01", tags: [] });
    await app.applySleepNightsFromSync([{ ...typedHere, durationMinutes: 300, synthesizedAt: late }]);
    await app.resynthesizeObservationNights();
    expect(app.getSleepNight("2026-06-08")).toMatchObject({ durationMinutes: 300, subjectiveMood: 3 });
  });
});

it("loses no history to a day with a wrong clock", async () => {
  await app.upsertRingSleepRecord(ringSleep("2026-06-07T23:10", "2026-06-08T06:40", 440));
  // On the first date the stored night lies in the future, on the second it is 266 days old,
  // beyond the 123 that `isPlausibleNightDate` allows.
  for (const wrong of ["2020-01-01T08:00", "2027-03-01T08:00"]) {
    wake(wrong);
    await restart();
    expect(app.getSleepNightsSync()).toEqual([]);
    // Storing a night while the list looks empty is the dangerous moment: writing just what is
    // visible would erase 8 June from the disk.
    await app.upsertSleepNight({ nightDate: wrong.slice(0, 10), subjectiveMood: 2 });
  }
  wake("2026-06-08T20:00");
  await restart();
  expect(minutes()).toEqual({ "2026-06-08": 440 });
});

it("keeps the newest 120 of 1,100 stored nights and reads damaged ones as far as they go", async () => {
  // Noon in Shanghai is 04:00 UTC, so cutting the ISO text gives the same date in both zones. Age
  // 0 is 8 June with 400 minutes.
  const list = Array.from({ length: 1100 }, (_, age) => ({
    nightDate: new Date(at("2026-06-08T12:00") - age * 86_400_000).toISOString().slice(0, 10),
    durationMinutes: 400 + (age % 60),
    sleepStartTimeMs: null,
    attributionTags: "broken",
  }));
  const texts = app.phone.storage.store;
  // The first three entries have no usable date and are passed over. The others lose just their
  // two damaged fields and keep date and minutes.
  await texts.setItem(app.SLEEP_NIGHTS_KEY, JSON.stringify([null, 7, { nightDate: 8 }, ...list]));
  await restart();
  // Storing one more answer writes the list back; the second restart then shows that the shortened
  // list can be read again.
  await app.upsertSleepNight({ nightDate: "2026-06-08", subjectiveMood: 4 });
  await restart();
  expect(app.getSleepNightsSync()).toHaveLength(120);
  const last = app.getLastSleepNight();
  expect(last).toMatchObject({ durationMinutes: 400, subjectiveMood: 4 });
  expect([last?.sleepStartTimeMs, last?.attributionTags]).toEqual([undefined, undefined]);
});

it("sets a list aside of which no night can be read, so that it doesn't pass for an empty one", async () => {
  const texts = app.phone.storage.store;
  const damaged = JSON.stringify([{ date: "6-8" }, null]);
  await texts.setItem(app.SLEEP_NIGHTS_KEY, damaged);
  await restart();
  // The text is kept unchanged under a second key, so later writes to the empty list don't destroy
  // what might still be recovered.
  expect([app.getSleepNightsSync(), await texts.getItem(`${app.SLEEP_NIGHTS_KEY}.unreadable`)]).toEqual([[], damaged]);
});

it.each([0, 1, 3, 10, 30])("clears the history although a night arrives meanwhile (%i steps apart)", async (steps) => {
  await app.upsertRingSleepRecord(ringSleep("2026-06-06T23:00", "2026-06-07T06:30", 410));
  // Not awaited, so that the clearing starts while this night is still on its way to the disk.
  const arriving = app.upsertRingSleepRecord(ringSleep("2026-06-07T23:10", "2026-06-08T06:40", 440));
  // Each turn lets waiting promise callbacks run once, so the clearing meets the arriving night at
  // a different stage for each count; with 0 it starts at once.
  for (let step = 0; step < steps; step++) await Promise.resolve();
  await Promise.all([app.clearLocalSleepHistory(), arriving]);
  // Reading the disk afresh shows that neither a night nor an observation was written after the
  // clearing; empty memory alone would not prove it.
  await restart();
  expect([app.getSleepNightsSync(), await app.loadObservations()]).toEqual([[], []]);
});
