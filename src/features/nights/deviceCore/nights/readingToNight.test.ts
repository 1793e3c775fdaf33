/*
 * Plays scripted nights and live readings of ring, necklace and pillow into a freshly started app,
 * then checks which nights it stores and shows. Nights come in through a pull, or by the device
 * sending them itself, while live readings go straight to updateFromSensorData. Storing goes on in
 * the background, so the tests settle the app before they read anything back. The clock and
 * process.env.TZ decide what counts as local date, and both are shared state that a test has to
 * set before it builds its times.
 */
import { scriptedNight } from "@tests/devices";
import { NECKLACE, PILLOW, RING, startPhone, wake } from "@tests/kits/devicePhone";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { SensorData } from "../contract/types";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

let app: Awaited<ReturnType<typeof startPhone>>;

/** What a ring says all day: its values of now, and its last night without any time. */
const live = (device: typeof RING, heartRate: number, totalMinutes: number): SensorData => ({
  ...device,
  timestamp: Date.now(),
  vitals: { heartRate },
  sleep: { ...scriptedNight("2000-01-01", totalMinutes), totalMinutes },
});

beforeEach(async () => {
  wake("2026-06-08T07:30");
  app = await startPhone();
});
afterEach(() => {
  // The time zone belongs to the whole process, so a test that moved to Berlin or Los Angeles
  // would otherwise hand its calendar to the next one.
  process.env.TZ = "Asia/Shanghai";
});

describe("last night", () => {
  it("keeps its date, start and end through an hour of live readings, and is written once", async () => {
    await app.updatePrivacyConsent({ deviceHealthData: true });
    await app.link(RING);
    const night = scriptedNight("2026-06-08");
    app.ring.nights = [night];
    await app.pullSleepData();
    await app.settle();
    const stored = app.getSleepNight("2026-06-08");
    expect(stored).toMatchObject({
      durationMinutes: 440,
      sleepStartTimeMs: night.startTimeMs,
      sleepEndTimeMs: night.endTimeMs,
    });
    // An hour in steps of five seconds makes 720 readings. The heart rate varies between 60 and
    // 66, and the sleep total flips between 440 and 441, so a reading that was allowed to touch
    // the stored night would show as a changed record below.
    for (let second = 0; second < 3600; second += 5) {
      vi.setSystemTime(Date.parse("2026-06-08T07:31+08:00") + second * 1000);
      app.updateFromSensorData(live(RING, 60 + (second % 7), 440 + (second % 2)));
      // Gives pending promise callbacks a turn between two readings, without waiting for all the
      // work to finish as settle does.
      await Promise.resolve();
    }
    await app.settle();
    expect(app.getSleepNightsSync()).toEqual([stored]);
    expect(app.getObservationsByType("sleep_summary")).toHaveLength(1);
    const { lastNight, tier, homeNightKind } = app.buildConsumptionSleepState();
    expect([lastNight?.sleepStartTimeMs, lastNight?.sleepEndTimeMs]).toEqual([night.startTimeMs, night.endTimeMs]);
    expect([tier, homeNightKind]).toEqual(["objective_fresh", "last_night"]);
  });

  it("grows when the user fell asleep again, and is not invented from the night before", async () => {
    wake("2026-06-07T08:00");
    await app.link(RING);
    app.ring.nights = [scriptedNight("2026-06-07", 400)];
    await app.pullSleepData();
    await app.settle();
    // Before dawn the ring still repeats the 400 minutes of the night before, without a time.
    // Filing that total by today's clock would create a false night of 06-08, so the list must
    // still hold 06-07 alone.
    for (const time of ["2026-06-08T04:30", "2026-06-08T05:10"]) {
      wake(time);
      app.updateFromSensorData(live(RING, 55, 400));
      await app.settle();
      expect(app.minutes()).toEqual({ "2026-06-07": 400 });
    }
    for (const [time, total] of [
      ["05:05", 330],
      ["08:00", 470],
    ] as const) {
      wake(`2026-06-08T${time}`);
      const endTimeMs = Date.now();
      const tonight = { ...scriptedNight("2026-06-08", total), startTimeMs: Date.parse("2026-06-07T23:30+08:00") };
      // The slice keeps the last entry, which is the night of 06-07, and so drops what the
      // previous round told of tonight. The ring thus tells one longer night instead of two: 330
      // minutes ending at 05:05, then 470 ending at 08:00, both from the same start at 23:30.
      app.ring.nights = [{ ...tonight, endTimeMs, sleepDayMs: endTimeMs }, ...app.ring.nights.slice(-1)];
      await app.pullSleepData();
      await app.settle();
      expect(app.minutes()).toEqual({ "2026-06-07": 400, "2026-06-08": total });
    }
  });
});

it.each([RING, NECKLACE])(
  "files five nights of $adapterId, told newest first and twice, each under its own date",
  async (device) => {
    await app.link(device);
    const dates = ["2026-06-06", "2026-06-05", "2026-06-04", "2026-06-03", "2026-06-02"];
    const scripted = device === RING ? app.ring : app.necklace;
    // Each date appears twice in a row, so the ring tells ten entries for five nights. The minutes
    // grow with age, from 400 for 06-06 to 404 for 06-02, which makes a night filed under a wrong
    // date visible.
    scripted.nights = dates.flatMap((date, age) => [scriptedNight(date, 400 + age), scriptedNight(date, 400 + age)]);
    const expected = Object.fromEntries(dates.map((date, age) => [date, 400 + age]));
    const written = vi.spyOn(app.kv, "setItem");
    for (const round of [1, 2]) {
      // Forgets the writes of the round before, so that after the loop the spy holds those of the
      // second round alone.
      written.mockClear();
      await app.pullSleepData();
      scripted.sendNights();
      await app.settle();
      expect([round, app.minutes()]).toEqual([round, expected]);
    }
    // Version 1 everywhere means that hearing a night again, pulled or sent, did not revise it.
    // The second round, which brought nothing new, must not write the observations key either.
    expect(app.getSleepNightsSync().map(({ version }) => version)).toEqual([1, 1, 1, 1, 1]);
    expect(written.mock.calls.map(([key]) => key)).not.toContain(app.SLEEP_OBSERVATIONS_KEY);
  },
);

describe.each(["Asia/Shanghai", "Europe/Berlin"])("ring and pillow of one user in %s", (zone) => {
  it("give each night its sleep and its snoring, also when looked at before midnight", async () => {
    process.env.TZ = zone;
    // A text without an offset is read in the zone of the process, so the zone must be set before
    // this is called.
    const at = (text: string) => new Date(text).getTime();
    const snoring = (until: string, snoreTimes: number): SensorData => ({
      ...PILLOW,
      timestamp: Date.now(),
      extra: { snoreTimes, stopTimes: 3, reports: [{ startTime: 1, endTime: at(until) / 1000 }] },
    });
    const sleepOf = (start: string, end: string, totalMinutes: number) => ({
      ...scriptedNight("2026-06-08", totalMinutes),
      startTimeMs: at(start),
      endTimeMs: at(end),
      sleepDayMs: at(end),
    });
    await app.updatePrivacyConsent({ deviceHealthData: true });
    vi.setSystemTime(at("2026-06-08T07:30"));
    await app.link(RING);
    app.ring.nights = [sleepOf("2026-06-07T23:00", "2026-06-08T06:40", 440)];
    await app.pullSleepData();
    await app.link(PILLOW);
    app.updateFromSensorData(snoring("2026-06-08T06:30", 40));
    await app.settle();
    // This report of 5 snores ends at 23:38, in the evening after the stored night. It carries the
    // same calendar date as that night's end, yet it must not replace the 40 snores already filed
    // there.
    vi.setSystemTime(at("2026-06-08T23:40"));
    app.updateFromSensorData(snoring("2026-06-08T23:38", 5));
    await app.settle();
    expect(app.getSleepNight("2026-06-08")).toMatchObject({ durationMinutes: 440, snoreEvents: 40 });
    vi.setSystemTime(at("2026-06-09T07:30"));
    app.updateFromSensorData(snoring("2026-06-09T06:50", 60));
    await app.link(RING);
    app.ring.nights = [sleepOf("2026-06-08T23:30", "2026-06-09T07:00", 430), ...app.ring.nights];
    await app.pullSleepData();
    await app.settle();
    const told = app.getSleepNightsSync().map((night) => [night.nightDate, night.durationMinutes, night.snoreEvents]);
    expect(told).toEqual([
      ["2026-06-08", 440, 40],
      ["2026-06-09", 430, 60],
    ]);
  });
});

it("has no stages where the ring fills one with its highest number", async () => {
  await app.link(RING);
  // 65,535 is the highest number that sixteen bits can hold. Taken as minutes it would be more
  // than 45 days of deep sleep, so the stage and the score fall to 0 while the total of 440 stays.
  app.ring.nights = [{ ...scriptedNight("2026-06-08"), deepMinutes: 65_535 }];
  await app.pullSleepData();
  await app.settle();
  expect(app.getStoredNight("2026-06-08")).toMatchObject({ durationMinutes: 440, deepMinutes: 0, score: 0 });
  expect(app.getSensorData()).toMatchObject({ sleepTotalMinutes: 440, sleepDeepMinutes: 0 });
});

it("stays one night after a flight, though the ring tells of it again under another calendar", async () => {
  process.env.TZ = "America/Los_Angeles";
  vi.setSystemTime(new Date("2026-06-08T10:30").getTime());
  await app.link(RING);
  const endTimeMs = new Date("2026-06-08T10:00").getTime();
  app.ring.nights = [{ ...scriptedNight("2026-06-08"), startTimeMs: endTimeMs - 450 * 60_000, endTimeMs }];
  // The sleep ends at 10:00 on 06-08 in Los Angeles, which is 01:00 on 06-09 in Shanghai. Dating
  // it anew by the second calendar would add a second night, so both rounds expect the same single
  // one.
  for (const zone of ["America/Los_Angeles", "Asia/Shanghai"]) {
    process.env.TZ = zone;
    await app.pullSleepData();
    await app.settle();
    const shown = app.buildConsumptionSleepState().allNights.map(({ nightDate }) => nightDate);
    expect([shown, app.minutes()]).toEqual([["2026-06-08"], { "2026-06-08": 440 }]);
  }
});
