/*
 * Checks the measurement and ECG stores on one simulated phone: what is stored, which records give
 * way, what an export holds and what survives failing storage. Before each test the phone's disk
 * is emptied and start() loads the modules anew; the shared app variable holds the result, and
 * helpers such as measure() and takeEcg() work on it. A test restarts the app by assigning start()
 * again, after drain() where stored state has to be written first. The clock stands still unless a
 * test sets it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { DAY_MS, HOUR_MS, MINUTE_MS } from "@/core/time";
import type { NewMeasureSession } from "@/features/nights/deviceCore/live/receivers";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const BAND = { adapterId: "healthwear-band", deviceId: "E2:0B:9C:44:7A:10" };
const NOW = Date.parse("2026-06-08T08:00:00+08:00");

type Disk = Map<string, Map<string, string>>;

/** The health store on what the phone holds, as after a start of the app. */
async function start() {
  // Drops what the modules hold in memory, so that the imports below see only what was stored.
  vi.resetModules();
  const modules = await Promise.all([
    import("./measureStore"),
    import("./ecgStore"),
    import("./healthData"),
    import("./healthLines"),
    import("./shareExport"),
    import("@/features/user/consent/consentStore"),
    import("@simulator/phone"),
    import("@simulator/storage"),
    import("@/core/storeRegistry"),
  ]);
  const [measures, ecgs, data, lines, exports, consent, { phone }, { secureStore, keyValueStore }, stores] = modules;
  // Without this consent persistMeasureSession stores nothing and answers null.
  await consent.updatePrivacyConsent({ deviceHealthData: true });
  phone.disk.mount();
  const drain = () => Promise.all(stores.registeredStores().map((store) => store.drain()));
  return { ...measures, ...ecgs, ...data, ...lines, ...exports, ...consent, phone, secureStore, keyValueStore, drain };
}
let app: Awaited<ReturnType<typeof start>>;

beforeEach(async () => {
  // Only Date is faked, and it stands still at NOW; real timers go on, so that awaited work can
  // finish.
  vi.useFakeTimers({ now: NOW, toFake: ["Date"] });
  (globalThis as { phoneDisk?: Disk }).phoneDisk = new Map();
  app = await start();
});
afterEach(() => vi.useRealTimers());

/**
 * The time counts from NOW and not from the set clock, so a measurement can lie ahead of the clock
 * or behind it.
 */
const measure = (vitals: object, afterMs = 0, more: Partial<NewMeasureSession> = {}) =>
  app.persistMeasureSession({ ...BAND, vitals, measuredAt: NOW + afterMs, ...more });

describe("measurements", () => {
  it("are stored once, and only what was measured", async () => {
    const first = await measure({ heartRate: 70, spo2: undefined, stress: 0 });
    expect(first).toMatchObject({ kind: "heart_rate", vitals: { heartRate: 70 }, source: "measure" });
    // After one minute the same value is a repeat and gives back the first session; after 130
    // seconds the two minutes are over. Another value or another device is stored anew, and zero,
    // empty text and NaN leave nothing to store.
    const told = [
      await measure({ heartRate: 70 }, MINUTE_MS),
      await measure({ heartRate: 70 }, 130_000),
      await measure({ heartRate: 71 }, MINUTE_MS),
      await measure({ heartRate: 70 }, MINUTE_MS, { deviceId: "another" }),
      await measure({ heartRate: 0, spo2: "", hrv: Number.NaN }),
    ];
    expect(told.map((session) => session && session.id === first?.id)).toEqual([true, false, false, false, null]);
    expect(await app.getMeasureHistory({ deviceId: BAND.deviceId.toLowerCase(), limit: 2 })).toMatchObject([
      { measuredAt: NOW + 130_000 },
      { vitals: { heartRate: 71 } },
    ]);
    // The clock has run three hours ahead, and is right again.
    const ahead = [await measure({ spo2: 97 }, 4 * HOUR_MS), await measure({ spo2: 97 }, HOUR_MS)];
    // Three hours lie between them whichever comes first, since isRepeated takes the distance
    // without its sign. A signed one would be -3 hours, which is under two minutes, and the second
    // would be lost.
    expect(ahead[0]?.id).not.toBe(ahead[1]?.id);
    await app.updatePrivacyConsent({ deviceHealthData: false });
    expect(await measure({ heartRate: 90 }, HOUR_MS)).toBeNull();
  });

  // One value gives its own kind, two make it "multi", even the two of a blood pressure.
  it.each([
    [{ breathRate: 15 }, "other"],
    [{ sbp: 120 }, "blood_pressure"],
    [{ sbp: 120, dbp: 80 }, "multi"],
    [{ heartRate: 58, spo2: 97 }, "multi"],
    [{ temperature: 36.5 }, "temperature"],
  ])("of %j are of the kind %s", async (vitals, kind) => expect(await measure(vitals)).toMatchObject({ kind }));

  it("call for help over a low oxygen while it is news, and not a week later", async () => {
    await measure({ spo2: 84 });
    const told = async () => (await app.tellHealthSessions(14)).join();
    expect(await told()).toContain("马上打急救电话");
    // Seven days later the reading still lies within the 14 asked for, so the line stays and only
    // its advice changes.
    vi.setSystemTime(NOW + 7 * DAY_MS);
    expect(await told()).toMatch(/那次血氧 84% 偏低(?!.*急救)/);
  });

  it("cost the same after years, and a night in a bed that streams displaces none", async () => {
    const { store } = app.keyValueStore;
    let written = 0;
    const { multiSet } = store;
    store.setItem = (key, text) => store.multiSet([[key, text]]);
    store.multiSet = (pairs) => {
      for (const [key, text] of pairs) if (key.startsWith("@velmo_health")) written += text.length;
      return multiSet(pairs);
    };
    const costOf = async (count: number, from: number) => {
      written = 0;
      // Three minutes apart, beyond the two in which an equal value would be a repeat.
      for (let index = 0; index < count; index += 1) await measure({ heartRate: 60 }, from + index * 3 * MINUTE_MS);
      return written;
    };
    const first = await costOf(100, 0);
    const old = Array.from({ length: 1790 }, (_, index) => ({
      ...{ ...BAND, id: `old${index}`, vitals: { heartRate: 60 }, source: "measure" },
      measuredAt: NOW - 177 * DAY_MS + index * HOUR_MS,
    }));
    await app.applyMeasureSummariesFromSync([...old, { id: "expired", measuredAt: NOW - 181 * DAY_MS }, { id: "bad" }]);
    expect(await app.getMeasureHistory()).toHaveLength(1790);
    // The imported list fills 35 parts and 41 places of the next. The 100 then take places 42 to
    // 50, 1 to 50 and 1 to 41, the same part sizes as 100 in an empty store, so the cost stays
    // level.
    expect(await costOf(100, 0)).toBeLessThan(first * 1.02);

    const bed = { adapterId: "qel-ib", deviceId: "SN-1", source: "sync" } as const;
    vi.setSystemTime(NOW + 2 * DAY_MS);
    for (let minute = 0; minute < 480; minute += 1) {
      await measure({ heartRate: 50 + (minute % 20), breathRate: 14 }, DAY_MS + minute * MINUTE_MS, bed);
    }
    const counts = async () => {
      const history = await app.getMeasureHistory();
      return [history.length, history.filter(({ source }) => source === "sync").length];
    };
    // 480 minutes at one value per ten give 48, on top of 1790 imported and 100 of the user's own.
    expect(await counts()).toEqual([1938, 48]);
    await costOf(100, 2 * DAY_MS);
    await app.drain();
    app = await start();
    // With the expired one there are 2039, 39 too many: the expired one goes first, then 38 of the
    // bed's 48, and none of the user's that are still shown.
    expect(await counts()).toEqual([2000, 10]);

    // What is too old is no longer told, and leaves first when there is no room.
    vi.setSystemTime(NOW + 190 * DAY_MS);
    expect(await counts()).toEqual([0, 0]);
    const younger = old.map((session, index) => ({ ...session, id: `new${index}`, measuredAt: Date.now() - index }));
    // Of 3790 joined, 1790 must go, and they all come from the 2000 that are too old to be shown.
    await app.applyMeasureSummariesFromSync(younger, (local, remote) => [...local, ...remote]);
    expect(await counts()).toEqual([1790, 0]);
  });

  it("outlast a day on which the phone's clock is a year ahead, in the cloud too", async () => {
    const pressure = await measure({ sbp: 122, dbp: 81 });
    const ecg = await takeEcg();
    const bandTells = async (from: number, minutes: number) => {
      for (let minute = 0; minute < minutes; minute += 1) {
        vi.setSystemTime(from + minute * MINUTE_MS);
        // Date.now() - NOW cancels the NOW that measure() adds, so the band measures at the set
        // clock.
        await measure({ heartRate: 55 + (minute % 20) }, Date.now() - NOW, { source: "sync" });
      }
    };
    await bandTells(NOW, 2 * 1440);
    await bandTells(NOW + 365 * DAY_MS, 1440);
    await takeEcg();
    expect((await app.getMeasureHistory()).map(({ id }) => id)).not.toContain(pressure?.id);
    await app.drain();
    app = await start();
    vi.setSystemTime(NOW + 2 * DAY_MS);
    const shown = await app.getMeasureHistory();
    // Two days at one value per ten minutes make 288, and the pressure makes 289. The 144 from the
    // year ahead are still stored but not shown.
    expect([shown.length, shown.at(-1)?.id]).toEqual([289, pressure?.id]);
    expect(await app.getMeasureSummariesForSync()).toContainEqual(pressure);
    expect((await app.getEcgHistory()).map(({ id }) => id)).toEqual([ecg?.id]);
    expect(await samplesOf(ecg?.id)).toEqual([1, 2, 3]);
    // What the wrong clock left behind doesn't count as told.
    expect(await measure({ heartRate: 71 }, 2 * DAY_MS, { source: "sync" })).toMatchObject({ measuredAt: Date.now() });
    // The same value at the same moment, yet kept: what the user measures isn't swallowed by what
    // was told unasked.
    const [own] = [await measure({ heartRate: 71 }, 2 * DAY_MS)];
    expect(own).toMatchObject({ source: "measure" });
    // The slice skips the heading. The user's two come first, though nearly all of the band's
    // values are newer than the pressure.
    expect((await app.tellHealthSessions(14)).slice(1, 4).join()).toMatch(/=71.*sbp=122, dbp=81.*heartRate/);
  });
});

const takeEcg = (startedAt = Date.now(), samples = [1, 2, 3]) =>
  app.persistEcgSession({ ...BAND, startedAt, sampleCount: 3600, samples, ai: { heartRate: 64, qrstype: 1 } });
const waves = () => app.phone.disk.list(`${app.phone.disk.folder("documents")}health/waves/`);
const samplesOf = async (id = "") => (await app.getEcgSession(id))?.samples;

describe("ECGs", () => {
  it("keep their waves in files that nobody else reads, and the oldest of 51 goes with its own", async () => {
    const first = await takeEcg();
    expect(first).toMatchObject({ status: "ready", hasWaveform: true, endedAt: NOW, handSide: 0 });
    for (let count = 1; count <= 50; count += 1) {
      vi.setSystemTime(NOW + count * HOUR_MS);
      await takeEcg(Date.now(), [count]);
    }
    const history = await app.getEcgHistory();
    expect(await Promise.all([history[0]?.id, history[49]?.id].map(samplesOf))).toEqual([[50], [1]]);
    expect(waves().sort()).toEqual(history.map(({ id }) => `${id}.wave`).sort());
    expect(JSON.stringify(await app.getEcgSummariesForSync())).not.toMatch(/wave"|"ready"|"hasWaveform":true/);
    const { ecgWaves, ecgSummaries } = await app.buildHealthExportBundle(true);
    expect([Object.keys(ecgWaves ?? {}).length, ecgSummaries.length]).toEqual([50, 50]);
    expect(await app.buildHealthExportBundle(false)).not.toHaveProperty("ecgWaves");

    expect(await app.clearAllLocalHealthData()).toBe(true);
    expect([await app.getEcgHistory(), waves()]).toEqual([[], []]);
  });

  it("leave the phone as one file, which goes with the next one and with the records", async () => {
    for (const samples of [[1, 2], [], [3]]) await takeEcg(Date.now(), samples);
    await measure({ heartRate: 61 });
    const bundle = await app.buildHealthExportBundle(true);
    expect(await app.writeBundle(bundle)).toBe(JSON.stringify(bundle, null, 2));
    expect(await app.writeBundle({ ...bundle, ecgWaves: {} })).toBe(
      JSON.stringify({ ...bundle, ecgWaves: {} }, null, 2),
    );

    const cache = "file:///phone/cache/";
    const files = () => app.phone.disk.list(cache).filter((name) => name.endsWith(".json"));
    await expect(app.exportHealthData(true)).rejects.toThrow("当前设备无法分享文件");
    app.phone.hasShareSheet = true;
    // Another millisecond gives another file name, so a file left by the refused export would show
    // in the list.
    vi.setSystemTime(NOW + 1);
    await app.exportHealthData(true);
    expect([files(), app.phone.shares]).toEqual([
      [`velmo-health-${NOW + 1}.json`],
      [`${cache}velmo-health-${NOW + 1}.json`],
    ]);
    expect(await app.countHealthRecords()).toEqual({ measurements: 1, ecgs: 3 });
    expect([await app.clearAllLocalHealthData(), files()]).toEqual([true, []]);
  });

  it("lose no wave while the phone can't give the key, old or new", async () => {
    const old = await takeEcg(NOW, [7]);
    // After the restart the key has to be read again, which the fault prevents.
    app = await start();
    app.secureStore.faults.reads = true;
    const during = await takeEcg(NOW, [8]);
    expect([during?.hasWaveform, waves().length, await samplesOf(old?.id), await samplesOf(during?.id)]).toEqual([
      ...[true, 1],
      ...[[], [8]],
    ]);
    app.secureStore.faults.reads = false;
    // The next ECG brings the held-back wave into a file too, so there are three.
    await takeEcg(NOW, [9]);
    expect([waves().length, await samplesOf(old?.id), await samplesOf(during?.id)]).toEqual([3, [7], [8]]);
  });

  it("say that their wave is gone, so that the band brings it again", async () => {
    const session = await takeEcg();
    // Two stray bytes in place of the wave: it reads as no samples, and the session no longer
    // claims to have one.
    await app.phone.disk.write(`file:///phone/documents/health/waves/${session?.id}.wave`, new Uint8Array([48, 48]));
    expect(await app.getEcgSession(session?.id ?? "")).toMatchObject({ samples: [], hasWaveform: false });
    expect(await app.attachWaveToEcgSession(session?.id ?? "", [5])).toMatchObject({ status: "ready" });
    // When files can't be written the conclusion is still kept; only when the key-value store
    // fails as well is nothing stored.
    app.phone.disk.faults.writes = true;
    expect(await takeEcg()).toMatchObject({ status: "summary_only", hasWaveform: false });
    app.keyValueStore.faults.writes = true;
    expect(await takeEcg()).toBeNull();
  });
});
