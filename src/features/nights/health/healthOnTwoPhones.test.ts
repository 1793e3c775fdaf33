/*
 * Runs simulated phones against a sync server to check what becomes of health data between phones,
 * accounts and the band. Each test gets a fresh server; start() brings up an app with its stores,
 * puts records on the band, logs a user in and gives consent. linkUp() then plays a connection to
 * the band and answers three counts, restored, imported and downloaded, which the tests compare
 * along with shown(). Handing start() a former phone's disk continues that phone.
 */
import { type RunningServer, startServer } from "@server/app";
import { CODE, copiesOf, type Disk, startApp } from "@tests/phones";
import { until } from "@tests/talk";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { HOUR_MS, MINUTE_MS } from "@/core/time";

for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const ANNA = "13800138000";
const BEN = "13900139000";
const BAND = { adapterId: "healthwear-band", deviceId: "E2:0B:9C:44:7A:10" };
const NOW = Date.now();
/**
 * The heart rate tells records apart: record(3, 60) has 63 and started an hour before NOW.
 */
const record = (collectSN: number, minutesAgo: number) => ({
  ...{ collectSN, samples: 3600, heartRate: 60 + collectSN },
  startTimeMs: NOW - minutesAgo * MINUTE_MS,
});

let server: RunningServer;
beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
});
afterEach(() => server.close());

/** A phone with the band linked, which holds these records. */
async function start(user: string, records: ReturnType<typeof record>[], disk?: Disk) {
  // A copy of the disk, so that the new app's writes don't reach the one it came from.
  const app = await startApp(server, structuredClone(disk));
  const [session, measures, ecgs, data, restore, { healthwearNative }, extended] = await Promise.all([
    import("@/features/nights/deviceCore/session"),
    import("./measureStore"),
    import("./ecgStore"),
    import("./healthData"),
    import("./ecgRestore"),
    import("@/features/nights/wearables/healthwear/healthwearNative"),
    import("@/features/nights/wearables/healthwear/healthwearExtendedNative"),
  ]);
  const { band, disk: files } = app.hardware;
  files.mount();
  Object.assign(band, { isInReach: true, answerMs: 1, ecgRecords: records });
  await app.logIn(user);
  await app.updatePrivacyConsent({ deviceHealthData: true, cloudHealthSync: true });
  const { listEcgRecords } = healthwearNative;
  const { downloadEcgRecord } = extended.healthwearExtendedNative;
  const source = { listEcgRecords, downloadEcgRecord };
  return {
    ...{ ...app, ...measures, ...ecgs, ...data, band, downloadEcgRecord },
    /** What a link-up brings, and what it costs the band. */
    async linkUp(signal?: AbortSignal) {
      if (!band.isLinked()) await healthwearNative.connect(BAND.deviceId);
      session.setActiveSessionKey(session.sensorDeviceKey(BAND));
      // The call log runs on over several link-ups, so only calls after this point count for this
      // one.
      const before = band.calls().length;
      const counts = await restore.tryRestoreEcgWavesFromBand(source, { ...BAND, signal });
      const downloads = band
        .calls()
        .slice(before)
        .filter((call) => call.startsWith("downloadEcg"));
      return [counts.restored, counts.imported, downloads.length];
    },
    async shown() {
      const list = await ecgs.getEcgHistory();
      // Gives "1 wave" for an ECG with code and wave, and a bare "-" for one with neither.
      return list.map(({ ai, hasWaveform }) => `${ai.qrstype ?? "-"} ${hasWaveform ? "wave" : ""}`.trim());
    },
  };
}

it("brings conclusions from the cloud and waves from the band, and nothing back that was deleted", async () => {
  // Two runs shortly after each other, one without the app, and one of which the band doesn't know when it was.
  const records = [record(3, 60), record(2, 62), record(1, 600), { ...record(9, 0), startTimeMs: 0 }];
  const first = await start(ANNA, records);
  const run = { ...BAND, sampleCount: 3600, samples: [1, 2], endedAt: NOW };
  // Both runs start 900 ms before the band's own times and must still be matched to records 2 and
  // 3. Only record 1 is left to import, hence [0, 1, 1]; record 9, which has no time, is skipped.
  await first.persistEcgSession({ ...run, startedAt: NOW - 62 * MINUTE_MS - 900, ai: { qrstype: 5 } });
  await first.persistEcgSession({ ...run, startedAt: NOW - 60 * MINUTE_MS - 900, ai: { qrstype: 1 } });
  await first.persistMeasureSession({ ...BAND, vitals: { heartRate: 61 } });
  expect([await first.linkUp(), await first.linkUp()]).toEqual([
    [0, 1, 1],
    [0, 0, 0],
  ]);
  await first.pushAllDomains();
  expect(JSON.stringify(copiesOf(server, "ecg_summaries"))).not.toMatch(/wave"|Inline|"ready"/);

  const second = await start(ANNA, records);
  expect(await second.shown()).toEqual(["1", "5", "-"].map((name) => expect.stringContaining(name)));
  expect((await second.shown()).join()).not.toContain("wave");
  expect(await second.getMeasureHistory()).toMatchObject([{ vitals: { heartRate: 61 }, source: "measure" }]);
  const stop = new AbortController();
  stop.abort();
  // An aborted link-up downloads nothing and leaves the work for the next one, which restores
  // three waves without importing a session twice.
  expect([await second.linkUp(stop.signal), await second.linkUp()]).toEqual([
    [0, 0, 0],
    [3, 0, 3],
  ]);
  expect((await second.shown()).join()).toBe("1 wave,5 wave,- wave");
  // History and band both list the newest first, so a place in one is the same place in the other.
  // Comparing samples shows that the runs two minutes apart didn't swap waves.
  for (const [place, { id }] of (await second.getEcgHistory()).entries()) {
    const { samples } = await second.downloadEcgRecord(place);
    expect((await second.getEcgSession(id))?.samples.join()).toBe(samples.join());
  }

  // The first phone is offline meanwhile, and has something of its own to say.
  await second.clearAllLocalHealthData();
  await second.pushUnsent();
  await first.persistMeasureSession({ ...BAND, vitals: { heartRate: 99 } });
  // Starts from the first phone's disk, which still holds the deleted records: the sync has to
  // remove them there and keep the 99 measured since.
  const again = await start(ANNA, records, first.disk);
  await again.bootstrapSync();
  expect([await again.shown(), (await again.getMeasureHistory()).map(({ vitals }) => vitals.heartRate)]).toEqual([
    [],
    [99],
  ]);
  expect([await again.linkUp(), await second.linkUp()]).toEqual([
    [0, 0, 0],
    [0, 0, 0],
  ]);
  // The deletion covers the old records only: record 4, dated an hour ahead, is still imported.
  second.band.ecgRecords = [{ ...record(4, 0), startTimeMs: Date.now() + HOUR_MS }, ...records];
  expect(await second.linkUp()).toEqual([0, 1, 1]);
});

it("gives the phone's next user nothing of the former one, neither from the phone nor from the band", async () => {
  const anna = await start(ANNA, [record(1, 60)]);
  expect(await anna.linkUp()).toEqual([0, 1, 1]);
  await anna.persistMeasureSession({ ...BAND, vitals: { heartRate: 61 } });
  const { disk } = anna.hardware;
  expect(disk.list("file:///phone/documents/health/waves/")).toHaveLength(1);
  await anna.logIn(BEN);
  // Consent is given for Ben too, so a refused consent can't be the reason for the empty results.
  await anna.updatePrivacyConsent({ deviceHealthData: true });
  expect([await anna.shown(), await anna.getMeasureHistory(), await anna.linkUp()]).toEqual([[], [], [0, 0, 0]]);
  expect(disk.list("file:///phone/documents/health/waves/")).toEqual([]);
});

it("sends what a band measures every minute only now and then", async () => {
  const app = await start(ANNA, []);
  const pushes = () => server.faults.log.filter(({ path }) => path === "/sync/health_measure_summaries").length;
  const before = pushes();
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] });
  // Rates run from 60 to 104, so no measurement repeats the one before and all 45 are stored.
  for (let minute = 0; minute < 45; minute += 1) {
    await app.persistMeasureSession({ ...BAND, vitals: { heartRate: 60 + minute } });
    const next = Date.now() + MINUTE_MS;
    await until(() => Date.now() >= next, 200);
  }
  const held = () => (copiesOf(server, "health_measure_summaries")[0] as unknown[] | undefined)?.length ?? 0;
  // waitFor moves the faked clock on with its checks, which lets a delayed push go out.
  await vi.waitFor(() => expect(held()).toBeGreaterThan(35));
  vi.useRealTimers();
  expect(pushes() - before).toBeLessThanOrEqual(5);
});
