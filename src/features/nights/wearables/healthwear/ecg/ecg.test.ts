/*
 * Runs the ECG logic without its view, against a simulated phone and band under a clock that the
 * tests move. openPanel links the band and returns the app, the store and the ecg functions as one
 * object. Each test starts a run, disturbs the band or the user's choices, and lets time pass. It
 * then compares the toasts, the state, the stored sessions and whether the band is still
 * measuring. Calls that wait for the band are started with void, since awaiting them would keep
 * the clock from moving.
 */
import { openPhone, outcome, pass } from "@tests/kits/wearablePhone";
import { afterEach, expect, it, vi } from "vitest";
import { MINUTE_MS } from "@/core/time";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});
const told: string[] = [];
// Unlike vi.mock, doMock isn't hoisted: it can use told, but affects only later imports. That is
// why openPanel imports the ECG modules dynamically.
vi.doMock("@/ui/Toast", () => ({ showToast: (text: string) => told.push(text) }));

const BAND = { adapterId: "healthwear-band", deviceId: "E2:0B:9C:44:7A:10" };
const TOO_SHORT = "测量时间过短，建议至少测量 60 秒后再查看报告（需约 2800 采样点）";

/** The band's panel, open over a linked band. */
async function openPanel() {
  const app = await openPhone(({ band }) => {
    band.isInReach = true;
  });
  const [{ createEcg }, store] = await Promise.all([import("./ecg"), import("@/features/nights/health/ecgStore")]);
  expect(await outcome(app.connectDevice(BAND), 20_000)).toBe("done");
  const ecg = createEcg();
  const close = ecg.open();
  // Drops the toasts of connecting. The array is emptied rather than replaced because the mock
  // pushes into this very one.
  told.length = 0;
  const { band, screen } = app.phone;
  return { ...app, ...store, ...ecg, band, screen, close };
}
type Panel = Awaited<ReturnType<typeof openPanel>>;

afterEach(() => vi.useRealTimers());

it("takes a whole ECG while the app asks the band for nothing else, and keeps it", async () => {
  const ecg = await openPanel();
  ecg.band.answerMs = 4000;
  void ecg.start(BAND);
  await pass(8000);
  // Setting the hand and starting take 4 s each, so measuring begins at 8 s. The seconds count
  // from there: 21 s later 39 are left, and after 30 more, 9.
  expect([ecg.get().stage, ecg.screen.isKeptOn()]).toEqual(["measuring", true]);
  // Counted while measuring and compared before the minute is over, as the stop is itself a call
  // to the band. pullLastData in between must add nothing.
  const calls = ecg.band.calls().length;
  void ecg.pullLastData();
  await pass(21_000);
  expect(ecg.get()).toMatchObject({ hasContact: false, secondsLeft: 39, heartRate: 59 });
  await pass(30_000);
  expect(ecg.get()).toMatchObject({ hasContact: true, secondsLeft: 9 });
  expect(ecg.band.calls().slice(calls)).toEqual([]);
  await pass(18_000);
  expect(ecg.get()).toMatchObject({
    ...{ stage: "idle", report: { sampleCount: 3828, qrstype: 1, heartRate: 59 } },
    sessions: [{ id: ecg.get().sessionId, hasWaveform: true, sampleCount: 3828 }],
    bandRecords: [{ collectSN: 1 }],
  });
  expect([ecg.screen.isKeptOn(), told]).toEqual([
    false,
    ["心电图测量中，请保持静止并接触电极", "心电图报告已生成，请下滑查看"],
  ]);
  // sampleCount is the band's own figure, 3828, while the stored samples are the 3000 points of
  // the wave on show.
  const { samples } = (await ecg.getEcgSession(ecg.get().sessionId ?? "")) ?? {};
  expect([samples?.length, samples]).toEqual([3000, ecg.wave.get().samples]);
});

// says is the last toast, report the error message in the report and stored the number of sessions
// kept. A field left out expects no toast, no message or no session.
it.each<[string, (ecg: Panel) => unknown, expected: { says?: string; report?: string; stored?: number }]>([
  ["is stopped too early", (ecg) => ecg.stop(), { says: TOO_SHORT, report: TOO_SHORT, stored: 1 }],
  ["loses its link", (ecg) => ecg.band.dropLink(), { says: "设备未连接", report: "设备未连接" }],
  [
    "loses its link before the band has concluded anything",
    (ecg) => {
      // The first reason counts, so this run is "done" and still asks for its conclusion. It is
      // that call which then fails for want of a link.
      ecg.stop();
      ecg.band.dropLink();
    },
    { says: "设备未连接", report: "设备未连接" },
  ],
  ["is left", (ecg) => ecg.close(), {}],
  [
    "is left while its report is made",
    (ecg) => {
      // Stopped before it is left, the run still concludes and stores its report. Only the toasts
      // are suppressed, because the panel is closed.
      ecg.stop();
      ecg.close();
    },
    { report: TOO_SHORT, stored: 1 },
  ],
  [
    "is never answered",
    (ecg) => {
      // stopEcg gets no answer and runs into its timeout, so there is no conclusion to store.
      ecg.band.isMute = true;
      ecg.stop();
    },
    { says: "停止测量超时，请确认手环仍已连接", report: "停止测量超时，请确认手环仍已连接" },
  ],
  [
    "may not be kept",
    async (ecg) => {
      // Consent is checked when the report is to be stored, so withdrawing it during the run is
      // enough. This toast follows the one about the short measurement and is therefore the last.
      await ecg.updatePrivacyConsent({ deviceHealthData: false });
      ecg.stop();
    },
    { says: "未开启「设备健康数据」本机授权，报告退出后不会保留", report: TOO_SHORT },
  ],
  [
    "finds no room on the phone",
    (ecg) => {
      ecg.phone.storage.faults.writes = true;
      ecg.stop();
    },
    // The ECG stands in the list until the app ends.
    { says: "本机保存失败，当前报告仍可查看，退出后可能丢失", report: TOO_SHORT, stored: 1 },
  ],
])("says how a run ended that %s", async (_name, end, { says, report, stored = 0 }) => {
  const ecg = await openPanel();
  void ecg.start(BAND);
  await pass(10_000);
  told.length = 0;
  void end(ecg);
  await pass(MINUTE_MS);
  expect([told.at(-1), ecg.get().stage, ecg.get().report?.errorMessage, (await ecg.getEcgHistory()).length]).toEqual([
    says,
    "idle",
    report,
    stored,
  ]);
  // Only the mute band goes on measuring, as the stop never reached it.
  expect([ecg.screen.isKeptOn(), ecg.band.isTakingEcg()]).toEqual([false, ecg.band.isMute]);
});

// Here the whole list of toasts must be the one message. The last row does get a report, but a run
// cancelled before measuring began is not stored.
it.each<[string, (ecg: Panel) => unknown, says: string]>([
  [
    "tells all that it has recorded",
    async ({ band }) => {
      band.syncMs = 40_000;
      const { healthwearNative } = await import("../healthwearNative");
      void healthwearNative.syncAllHealthData();
    },
    "数据同步中，请稍后再试",
  ],
  ["never answers", ({ band }) => Object.assign(band, { isMute: true }), "启动超时，请重试"],
  [
    "begins when nobody waits any more",
    ({ band }) => Object.assign(band, { missing: ["setEcgHandWear"], answerMs: 40_000 }),
    "启动超时，请重试",
  ],
  ["can't take any", ({ band }) => Object.assign(band, { missing: ["startEcg"] }), "ECG 不可用"],
  ["is out of reach by then", ({ band }) => void setTimeout(band.dropLink, 400), "设备未连接"],
  ["answers after the user has thought better of it", (ecg) => void setTimeout(ecg.stop, 600), TOO_SHORT],
])("leaves no run behind with a band that %s", async (_name, prepare, says) => {
  const ecg = await openPanel();
  await prepare(ecg);
  await pass(100);
  void ecg.start(BAND);
  // Long enough for the answers that take 40 s. A start that succeeds after its timeout must have
  // been stopped again by then.
  await pass(2 * MINUTE_MS);
  expect([told, ecg.get().stage, ecg.get().sessions, ecg.band.isTakingEcg()]).toEqual([[says], "idle", [], false]);
});

it.each([true, false])(
  "asks who never decided before his first run alone, and begins it (he agrees: %s)",
  async (agrees) => {
    const ecg = await openPanel();
    ecg.band.missing = ["setEcgHandWear"];
    // What it was not allowed to keep, the app then reads anew, and the band is busy.
    await import("@/features/nights/deviceCore/nights/afterConsent");
    await ecg.phone.secure.store.removeItem("@velmo_privacy_consent_v1");
    const { registeredStores } = await import("@/core/storeRegistry");
    // Removing the stored decision isn't enough: the consent stores also hold it in memory.
    for (const store of registeredStores()) if (store.key.includes("consent")) store.forget();
    const begin = async () => {
      void ecg.start(BAND);
      await pass(5000);
      return [ecg.get().isAsking, ecg.get().stage];
    };
    expect(await begin()).toEqual([true, "starting"]);
    if (agrees) await ecg.updatePrivacyConsent({ deviceHealthData: true });
    ecg.goOn();
    await pass(5000);
    // The run goes on whatever the answer, since consent decides only whether the report is kept.
    expect(ecg.get()).toMatchObject({ isAsking: false, stage: "measuring" });
    ecg.stop();
    await pass(5000);
    // No second question: either a decision exists now, or the stored note that the user was asked
    // prevents it.
    expect(await begin()).toEqual([false, "measuring"]);
  },
);
