/*
 * Runs the sleep data end to end on a simulated phone: readings, a diary, typed records and cloud
 * nights go in through the ingest functions, and the tests read back the night that was stored.
 * Before each test the modules are loaded anew and the clock is put back to the same morning, so
 * nothing in module memory passes from one test to the next. Later steps move the clock, drop
 * readings or make the storage fail, to see what a stored night survives.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import type { SensorData } from "@/features/nights/devices/types";

vi.spyOn(console, "warn").mockImplementation(() => {});

/** The sleep data of a new phone, at eight in the morning. */
async function openPhone() {
  // Must come before the imports: a module that is already loaded would be handed back with the
  // nights and observations of the last test in its memory.
  vi.resetModules();
  // Without fake timers this sets Date alone; timers and promises go on as usual.
  vi.setSystemTime(new Date("2026-06-08T08:00:00+08:00"));
  const [store, observations, entry, ingest, bed, readings, synthesis, devices, clear, state, hardware] =
    await Promise.all([
      import("./nightStore"),
      import("./observationStore"),
      import("./ringNightEntry"),
      import("./ingest/nights"),
      import("./ingest/bedReports"),
      import("./ingest/readings"),
      import("./nightSynthesizer"),
      import("@/features/nights/devices/userDevices"),
      import("./historyClear"),
      import("./consumptionState"),
      import("@simulator/phone"),
    ]);
  return {
    ...store,
    ...observations,
    ...entry,
    ...ingest,
    ...bed,
    ...readings,
    ...synthesis,
    ...devices,
    ...clear,
    ...state,
    ...hardware,
  };
}

const RING = { adapterId: "crp-smart-ring", deviceId: "A1:B2:C3:D4:E5:F6" };
const at = (text: string) => Date.parse(`${text}+08:00`);
/**
 * The stages add up to the total: 440 leaves 250 light beside 90 deep and 100 REM, 400 leaves 210.
 * Start and end are divided by 1000 to hand them over in seconds.
 */
const ringNight = (minutes = 440): SensorData => ({
  ...RING,
  timestamp: Date.now(),
  sleep: { totalMinutes: minutes, deepMinutes: 90, lightMinutes: minutes - 190, remMinutes: 100, awakeMinutes: 0 },
  extra: { sleepStartTimeMs: at("2026-06-07T23:10") / 1000, sleepEndTimeMs: at("2026-06-08T06:40") / 1000 },
});

let phone: Awaited<ReturnType<typeof openPhone>>;
beforeEach(async () => {
  phone = await openPhone();
});
/**
 * Looks up the phone when called, so it reads the one that the current test was given.
 */
const last = () => phone.getStoredNight("2026-06-08");

describe("a stored night", () => {
  it("comes from a ring's reading, times in seconds included", async () => {
    await phone.upsertRingSleepRecord(ringNight());
    // The start went in as seconds and must be stored in milliseconds. No main device is chosen
    // here, hence the role "secondary".
    expect(last()).toMatchObject({
      durationMinutes: 440,
      primarySource: "device_sleep",
      confidence: "medium",
      sleepStartTimeMs: at("2026-06-07T23:10"),
      fieldSources: { sleepStages: { role: "secondary", recordedMetrics: expect.arrayContaining(["deepMinutes"]) } },
    });
    expect(phone.buildConsumptionSleepState()).toMatchObject({ tier: "objective_fresh", homeNightKind: "last_night" });
  });

  it("outlives its readings: live data, and a new device list without them, change nothing", async () => {
    await phone.upsertRingSleepRecord(ringNight());
    const before = last();
    const watch = (second: number, isBed: number) =>
      phone.ingestDeviceSensorSnapshot({
        adapterId: "radar-bio",
        deviceId: "R",
        timestamp: at("2026-06-08T07:00") + second * 1000,
        extra: { isBed },
      });
    // Forty reports of the same state leave one observation.
    for (let second = 0; second < 40; second++) await watch(second, 1);
    expect(phone.getObservationsByType("bed_presence")).toHaveLength(1);
    // The state now flips each second, 520 times, against a limit of 500 observations. The oldest
    // live reading makes room first, so the ring's summary must still be there.
    for (let second = 0; second < 520; second++) await watch(second, second % 2);
    expect(phone.getObservationsByType("sleep_summary")).toHaveLength(1);
    // As on a new phone, which has the night from the cloud.
    await phone.phone.storage.store.removeItem(phone.SLEEP_OBSERVATIONS_KEY);
    // Emptying the storage isn't enough: the list in memory has to go too, or the next load would
    // still find the ring's summary.
    phone.resetObservationsMemory();
    await watch(0, 1);
    await phone.addUserDevice({ adapterId: "radar-bio", deviceId: "R" });
    // No reading of the ring is left to build from, and the device list names only the radar. The
    // stored night must come out equal in every field.
    await phone.resynthesizeObservationNights();
    expect(last()).toEqual(before);
    await phone.ingestPillowSnoreReport({
      adapterId: "snore-pillow",
      deviceId: "P",
      timestamp: 0,
      extra: { snoreTimes: 30, stopTimes: 4 },
    });
    // The pillow adds its own counts; length and source stay the ring's, though its reading is
    // gone.
    expect(last()).toMatchObject({
      durationMinutes: 440,
      primarySource: "device_sleep",
      snoreEvents: 30,
      pillowStopEvents: 4,
    });
  });

  it("comes from the main sleep device, however quickly that changes", async () => {
    const band = { adapterId: "healthwear-band", deviceId: "B0:00:00:00:00:01" };
    await phone.upsertRingSleepRecord(ringNight());
    // Both devices tell of the same night, 440 minutes from the ring and 400 from the band, so the
    // length shows whose reading was used.
    await phone.upsertRingSleepRecord({ ...ringNight(400), ...band });
    const setMain = ({ adapterId, deviceId }: typeof RING) => phone.setPrimaryDevice(adapterId, deviceId);
    for (const [before, after, minutes] of [
      [RING, band, 400],
      [band, RING, 440],
    ] as const) {
      await setMain(before);
      // Not awaited on purpose: the main device changes while this rebuild may still be running.
      // The choice made last must win, whichever rebuild finishes first.
      const rebuilding = phone.resynthesizeObservationNights();
      await setMain(after);
      await Promise.all([rebuilding, phone.resynthesizeObservationNights()]);
      expect(last()?.durationMinutes).toBe(minutes);
    }
  });

  it("is not replaced by a weaker source on a phone that never saw its reading", async () => {
    // The night arrives finished, without the observation it was built from, so the typed record
    // is the only reading this phone holds.
    await phone.applySleepNightsFromSync([
      {
        nightDate: "2026-06-08",
        durationMinutes: 450,
        primarySource: "device_sleep",
        score: 88,
        synthesizedAt: "2026-06-08T00:00:00Z",
      },
    ]);
    await phone.ingestManualSleepRecord({ date: "6-8", score: 60, duration: 5, deepRatio: 0.2, remRatio: 0.2 });
    expect(last()).toMatchObject({ durationMinutes: 450, score: 88, primarySource: "device_sleep" });
  });

  it("keeps what was typed in of a night when a diary tells its length", async () => {
    await phone.ingestManualSleepRecord({ date: "6-8", score: 60, duration: 5, deepRatio: 0.2, remRatio: 0.2 });
    await phone.ingestDiaryNight("2026-06-08", { minutes: 400, latency: 15 });
    // The typed share of deep sleep is applied to the diary's length: 0.2 of 400 minutes is 80.
    // The score typed in stays.
    expect(last()).toMatchObject({ durationMinutes: 400, score: 60, deepMinutes: 80, latencyMinutes: 15 });
  });

  it("takes the chosen device's figures, whichever came last", async () => {
    await phone.setPrimaryDevice(RING.adapterId, RING.deviceId);
    await phone.upsertRingSleepRecord(ringNight());
    const start = new Date(at("2026-06-07T23:00")).toISOString();
    await phone.ingestPhoneSleepSession({
      sessionId: "s",
      startTime: start,
      endTime: new Date(at("2026-06-08T07:00")).toISOString(),
      durationMinutes: 300,
      deepSleepMinutes: 50,
      lightSleepMinutes: 200,
      remMinutes: 50,
      awakeMinutes: 10,
      score: 70,
    });
    // The phone's session came later and says 300 minutes, yet the ring's 440 stand. As the chosen
    // device, the ring now has the role "primary_sleep".
    expect(last()).toMatchObject({ durationMinutes: 440, fieldSources: { sleepStages: { role: "primary_sleep" } } });
  });

  it("keeps the check-in through a later reading", async () => {
    // The check-in comes first, so the reading meets a night that has answers but no sleep yet,
    // and must fill it in rather than replace it.
    await phone.upsertSleepNight({
      nightDate: "2026-06-08",
      subjectiveMood: 3,
      userNote: "做了梦",
      checkInAt: "2026-06-07T23:30:00Z",
    });
    await phone.upsertRingSleepRecord(ringNight());
    expect(last()).toMatchObject({ subjectiveMood: 3, userNote: "做了梦", durationMinutes: 440 });
  });

  it("takes no number from the cloud that no night can have", async () => {
    // One value of each kind: too large, negative, beyond what a date can hold, and a good one
    // that must survive its neighbours.
    const wild = { score: 1e308, deepMinutes: 1e308, awakenings: -1, sleepEndTimeMs: 1e308, snoreMinutes: 20 };
    await phone.applySleepNightsFromSync([{ nightDate: "2026-06-08", durationMinutes: 400, ...wild }]);
    expect(last()).toMatchObject({ durationMinutes: 400, score: 0, deepMinutes: 0, snoreMinutes: 20 });
    // Score and stages fall back to 0, because a night must have them; optional fields are left
    // out instead.
    expect([last()?.awakenings, last()?.sleepEndTimeMs]).toEqual([undefined, undefined]);
  });

  it("is merged from the cloud by the later writing, and never by less", async () => {
    await phone.upsertRingSleepRecord(ringNight());
    // The high version must not help: its time of synthesis lies before that of the night on the
    // phone.
    const older = { nightDate: "2026-06-08", durationMinutes: 10, synthesizedAt: "2026-06-07T00:00:00Z", version: 99 };
    // Neither a night with nothing but a date nor a plain text may add an entry.
    await phone.applySleepNightsFromSync([older, { nightDate: "2020-01-01" }, "broken"]);
    expect(phone.getSleepNightsSync()).toHaveLength(1);
    expect(last()?.durationMinutes).toBe(440);
  });
});

describe("a cleared history", () => {
  it("keeps older nights out, and lets newer ones in from every source", async () => {
    await phone.upsertRingSleepRecord(ringNight());
    await phone.clearLocalSleepHistory();
    // The same night again: it ended at 06:40, before the clear at eight, so it stays out.
    await phone.upsertRingSleepRecord(ringNight());
    expect(phone.getSleepNightsSync()).toEqual([]);
    // Has to precede the report, which takes its timestamp from this clock.
    vi.setSystemTime(at("2026-06-09T08:00"));
    const report = { adapterId: "radar-bio", deviceId: "R", timestamp: Date.now(), sleep: { totalMinutes: 400 } };
    await phone.ingestRadarSleepReport(report);
    expect(phone.getSleepNight("2026-06-09")?.durationMinutes).toBe(400);
  });

  it("stays as it was when the phone can't write", async () => {
    await phone.upsertRingSleepRecord(ringNight());
    // The clear must reject when it can't be written, instead of emptying the list in memory
    // alone.
    phone.phone.storage.faults.writes = true;
    await expect(phone.clearLocalSleepHistory()).rejects.toThrow();
    phone.phone.storage.faults.writes = false;
    await phone.loadSleepNights();
    expect(last()?.durationMinutes).toBe(440);
  });
});

it("counts the snoring of a day's sleep after a night's work to that sleep", async () => {
  vi.setSystemTime(at("2026-06-08T15:30"));
  // From 09:20 to 14:50 are 330 minutes. These times are in milliseconds, unlike those of
  // ringNight.
  await phone.upsertRingSleepRecord({
    ...ringNight(330),
    extra: { sleepStartTimeMs: at("2026-06-08T09:20"), sleepEndTimeMs: at("2026-06-08T14:50") },
  });
  const report = (start: string, end: string, snoreTimes: number) => ({
    ...{ startTime: at(start) / 1000, endTime: at(end) / 1000, snoreTimes },
    ...{ stopTimes: 0, moveTimes: 0, list: [] },
  });
  const reports = [
    report("2026-06-08T09:20", "2026-06-08T10:20", 8),
    report("2026-06-08T13:50", "2026-06-08T14:50", 4),
  ];
  await phone.ingestPillowSnoreReport({
    ...{ adapterId: "snore-pillow", deviceId: "P", timestamp: Date.now() },
    extra: { reports },
  });
  // The two reports, from the first and the last hour of the sleep, add up to 8 + 4 = 12. The list
  // must hold this one night, with no second one for the snoring.
  expect(phone.getSleepNightsSync()).toMatchObject([
    { nightDate: "2026-06-08", snoreEvents: 12, durationMinutes: 330 },
  ]);
});

it("doesn't write all readings anew for each heart rate", async () => {
  const { store } = phone.phone.storage;
  const writes = vi.spyOn(store, "setItem");
  const tell = (heartRate: number) =>
    phone.ingestDeviceSensorSnapshot({ ...RING, timestamp: Date.now(), vitals: { heartRate } });
  for (let heartRate = 50; heartRate < 60; heartRate += 1) await tell(heartRate);
  // Ten heart rates are in memory and none is written: a live vital waits for the next observation
  // that doesn't.
  expect([phone.getObservationsByType("vital").length, writes.mock.calls.length]).toEqual([10, 0]);
  await phone.upsertRingSleepRecord(ringNight());
  // The ring's night takes the waiting readings along: 10 + 1 = 11. Were nothing stored, parsing
  // the empty text would throw.
  expect(JSON.parse((await store.getItem(phone.SLEEP_OBSERVATIONS_KEY)) ?? "")).toHaveLength(11);
});

it("never writes over a history that it could not read", async () => {
  await phone.upsertRingSleepRecord(ringNight());
  // Makes the next call depend on the storage, which then fails to read.
  phone.resetSleepNightsMemory();
  phone.phone.storage.faults.reads = true;
  await phone.upsertSleepNight({ nightDate: "2026-06-07", durationMinutes: 300 });
  phone.phone.storage.faults.reads = false;
  await phone.loadSleepNights();
  // The night added meanwhile and the one already stored must both be there, the earlier date
  // first.
  expect(phone.getSleepNightsSync().map(({ durationMinutes }) => durationMinutes)).toEqual([300, 440]);
});
