/*
 * Checks which night the app means at a given clock time and zone, and how a night typed in by
 * hand is read, stored and shown. A test starts the app afresh through startAt, which fixes the
 * clock, loads new copies of the modules and merges their exports into one object. Tests then move
 * the clock or store nights and ask several modules the same question, since these have to agree
 * on the date.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";

vi.spyOn(console, "warn").mockImplementation(() => {});

/**
 * Zone and clock are set before the imports, so that code which runs on loading sees them too. The
 * module reset drops the state of the test before, and the modules imported afterwards share one
 * new night store.
 */
async function startAt(time: string, zone = "Asia/Shanghai") {
  process.env.TZ = zone;
  // Without fake timers this changes only the date; real timers go on, so awaited work still
  // finishes.
  vi.setSystemTime(new Date(time));
  vi.resetModules();
  const [nights, last, state, checkIn, form, ingest, clear] = await Promise.all([
    import("./nightStore"),
    import("./lastNight"),
    import("./consumptionState"),
    import("./morningCheckIn"),
    import("./manualEntry"),
    import("./ingest/nights"),
    import("./historyClear"),
  ]);
  const app = { ...nights, ...last, ...state, ...checkIn, ...form, ...ingest, ...clear };
  await app.loadSleepNights();
  return app;
}
const answers = { mood: 3, bedtimeBucket: "23_01" as const, tags: [] };
const slept = (nightDate: string) => ({ nightDate, durationMinutes: 400, primarySource: "device_sleep" as const });

// A new map for each test, so no stored night reaches the next one.
beforeEach(() => void Object.assign(globalThis, { phoneDisk: new Map() }));
afterEach(() => {
  process.env.TZ = "Asia/Shanghai";
  vi.useRealTimers();
});

// The day turns at four in the morning: 03:59 on the 9th still means the night of the 8th, 04:00
// that of the 9th.
it.each([
  ["before midnight", "2026-06-08T23:50:00+08:00", undefined, "2026-06-08"],
  ["after it", "2026-06-09T00:20:00+08:00", undefined, "2026-06-08"],
  ["in the small hours", "2026-06-09T03:59:00+08:00", undefined, "2026-06-08"],
  ["from four on, though nothing is known of it", "2026-06-09T04:00:00+08:00", undefined, "2026-06-09"],
  ["after lunch in America", "2026-06-08T13:00:00-04:00", "America/New_York", "2026-06-08"],
])("means the same night in the companion's talk, the check-in and the form: %s", async (_name, time, zone, night) => {
  const app = await startAt(time, zone);
  // Only an older night is stored, so the date asked for can't simply come from the newest record.
  await app.upsertSleepNight(slept("2026-06-07"));
  expect(app.buildConsumptionSleepState().targetNightDate).toBe(night);
  expect(app.openEntryForm().date).toBe(`6月${Number(night.slice(8))}日`);
  expect(app.hasMorningCheckInToday()).toBe(false);
  await app.upsertSubjectiveCheckIn({ nightDate: app.getLastNightDate(), ...answers });
  expect(app.hasMorningCheckInToday()).toBe(true);
  expect(app.buildConsumptionSleepState().homeNightKind).toBe("last_night");
});

// Four hours are enough: with 239 minutes the night of the 9th is neither last night nor among the
// records, with 240 it takes over, though it is still half past two.
it("is tonight's before four once somebody has slept enough, and nobody judges the first hours of it", async () => {
  const app = await startAt("2026-06-09T02:30:00+08:00");
  await app.upsertSleepNight(slept("2026-06-08"));
  await app.upsertSleepNight({ ...slept("2026-06-09"), durationMinutes: 239 });
  const { lastNight, allRecords, homeNightKind } = app.buildConsumptionSleepState();
  expect([app.getLastNightDate(), lastNight?.nightDate, homeNightKind]).toEqual([
    "2026-06-08",
    "2026-06-08",
    "last_night",
  ]);
  expect(allRecords.map(({ nightDate }) => nightDate)).toEqual(["2026-06-08"]);
  await app.upsertSleepNight({ ...slept("2026-06-09"), durationMinutes: 240 });
  expect(app.buildConsumptionSleepState().lastNight?.nightDate).toBe("2026-06-09");
});

// Sounds and radar look ahead to the coming night, so their date turns at noon: 11:59 belongs to
// the 8th, 12:00 to the 9th, and 03:00 after that evening still to the 9th.
it.each([
  ["2026-06-08T11:59:00-07:00", "2026-06-08"],
  ["2026-06-08T12:00:00-07:00", "2026-06-09"],
  ["2026-06-08T23:00:00-07:00", "2026-06-09"],
  ["2026-06-09T03:00:00-07:00", "2026-06-09"],
])("files what is heard and watched in America at %s under the night of %s", async (time, night) => {
  const app = await startAt(time, "America/Los_Angeles");
  // Imported after startAt has reset the modules, so they run by the same clock and zone as the
  // rest of the app.
  const [sounds, radar] = await Promise.all([
    import("@/features/sound/bridge/nightSounds"),
    import("@/features/nights/radar/watch/session"),
  ]);
  await sounds.recordNightSoundActivity({ recipeId: "rain", durationSeconds: 600 });
  expect(await sounds.getNightSoundSummary(night)).toMatchObject({ usedSound: true });
  expect([app.getTonightDate(), radar.currentRadarNightDate()]).toEqual([night, night]);
});

describe("a night typed in by hand", () => {
  // Full-width digits and a Chinese full stop for the decimal point are understood, and 6:40 is a
  // length of 6 + 40/60 hours, not a time of day. Rows with undefined must end in a fault on the
  // hours.
  it.each([
    ["7", 7],
    ["７。5", 7.5],
    ["7小时", 7],
    ["7 个半小时", 7.5],
    ["6小时40分", 6 + 40 / 60],
    ["6:40", 6 + 40 / 60],
    ["45分钟", undefined],
    ["13", undefined],
    ["", undefined],
  ])("reads %j as %s hours", async (hours, duration) => {
    const app = await startAt("2026-06-09T07:20:00+08:00");
    const read = app.readEntryForm({ ...app.openEntryForm(), hours });
    const told = { record: { duration, score: undefined, deepRatio: undefined } };
    expect(read).toMatchObject(duration ? told : { faults: { hours: expect.stringContaining("小时") } });
  });

  // On 4 January 2027 a December date without a year would lie months ahead, so it is filed under
  // 2026; a date with its year is kept as written.
  it.each(["12月20日", "12月20号", "2026年12月20日", "２０２６年１２月２０号", "2026-12-20", "12-20", " 12 月 20 日"])(
    "is that of %j",
    async (date) => {
      const app = await startAt("2027-01-04T09:00:00+08:00");
      const read = app.readEntryForm({ ...app.openEntryForm(), hours: "7", date });
      // Faults in the form give null here, so a date that can't be read fails the check below.
      const night = "record" in read ? await app.ingestManualSleepRecord(read.record) : null;
      expect(night?.nightDate).toBe("2026-12-20");
    },
  );

  it("names each field that stands in its way", async () => {
    const app = await startAt("2027-01-01T09:00:00+08:00");
    const form = { ...app.openEntryForm(), hours: "7.5" };
    // The form leaves the year out; it is settled only when the record is ingested.
    expect(app.readEntryForm({ ...form, date: "12月31日" })).toMatchObject({ record: { date: "12-31" } });
    const wrong = { date: "6月31日", score: "101", deep: "120", heartRate: "五十", latency: "23:30", awakenings: "-1" };
    const read = app.readEntryForm({ ...form, ...wrong });
    // Arrays compare in order, so the faults have to come in the order of the fields above.
    expect("faults" in read && Object.keys(read.faults)).toEqual(Object.keys(wrong));
  });

  it("has no score and no stages that nobody told", async () => {
    const app = await startAt("2026-06-09T07:20:00+08:00");
    // From 00:10 to 06:50 are 6 hours 40 minutes, the 400 minutes expected below. No deep share is
    // told, so no stages are estimated.
    const read = app.readEntryForm(app.openEntryForm({ bedtime: "00:10", wakeTime: "06:50" }));
    const night = "record" in read ? await app.ingestManualSleepRecord(read.record) : null;
    expect(night).toMatchObject({
      nightDate: "2026-06-09",
      durationMinutes: 400,
      userNote: "00:10 睡，06:50 醒",
      fieldSources: { sleepStages: { recordedMetrics: [] } },
    });
    const { lastRecord } = app.buildConsumptionSleepState();
    expect(lastRecord?.metricAvailability).toEqual({ duration: true, score: false, deepRatio: false });
  });

  // With nothing stored neither length asks. Against a stored night of 7 hours, 1.5 hours do and 5
  // don't.
  it("asks before a nap takes the place of a whole night", async () => {
    const app = await startAt("2026-06-09T16:20:00+08:00");
    const typed = (duration: number) => ({ date: "06-09", duration, remRatio: 0.22 });
    const isAsked = () => [1.5, 5].map((duration) => app.replacesNight(typed(duration)));
    expect(isAsked()).toEqual([false, false]);
    await app.ingestManualSleepRecord(typed(7));
    expect(isAsked()).toEqual([true, false]);
  });

  it("shows what was told as the user's own estimate", async () => {
    const app = await startAt("2026-06-09T07:20:00+08:00");
    const read = app.readEntryForm({ ...app.openEntryForm(), hours: "7", score: "85", deep: "25%", latency: "20分钟" });
    if ("record" in read) await app.ingestManualSleepRecord(read.record);
    // Imported only now, yet after the reset in startAt, so the summary reads the store that was
    // just written.
    const { buildLastNightSummary } = await import("@/features/nights/sleepWording/sleepSummary");
    expect(buildLastNightSummary().tableRows).toEqual([["06-09", "约85", "7h", "约25%", "20分钟", "—"]]);
  });

  it("keeps its draft, but not for another night", async () => {
    const app = await startAt("2026-06-08T22:00:00+08:00");
    const opened = app.newDraft();
    const draft = { ...opened, form: { ...opened.form, hours: "5" } };
    vi.setSystemTime(new Date("2026-06-09T03:00:00+08:00"));
    // Three o'clock still belongs to the night of the 8th, so the very same draft object comes
    // back.
    expect(app.reopenDraft(draft, {})).toBe(draft);
    // Times handed in win over what was typed: 23:00 to 06:00 makes 7 hours in place of the 5.
    expect(app.reopenDraft(draft, { bedtime: "23:00", wakeTime: "06:00" }).form).toMatchObject({ hours: "7" });
    // Past four another night is meant, so the form starts over with the 9th and no hours.
    vi.setSystemTime(new Date("2026-06-09T07:20:00+08:00"));
    expect(app.reopenDraft(draft, {}).form).toMatchObject({ date: "6月9日", hours: "" });
  });

  it.each(["2026-06-09T02:00:00+08:00", "2026-06-09T08:00:00+08:00"])(
    "is taken for last night right after the history was cleared at %s, and stays",
    async (time) => {
      const app = await startAt(time);
      const date = app.getLastNightDate();
      const record = { date, duration: 7, remRatio: 0.22 };
      await app.ingestManualSleepRecord(record);
      await app.clearLocalSleepHistory();
      // A minute later the same record is told again, now after the clear, and has to be accepted.
      vi.setSystemTime(Date.now() + 60_000);
      expect(await app.ingestManualSleepRecord(record)).toMatchObject({ durationMinutes: 420 });
      // Forgetting the memory makes the next load read what was stored, which shows that the night
      // outlives a restart.
      app.resetSleepNightsMemory();
      expect(await app.loadSleepNights()).toHaveLength(1);
      // A night well before the clear is refused, with a fault that names the clearing.
      const form = { ...app.openEntryForm(), hours: "7", date: "6月1日" };
      expect(app.readEntryForm(form)).toMatchObject({ faults: { date: expect.stringContaining("清空") } });
    },
  );
});
