import { openPhone, outcome, pass } from "@tests/kits/wearablePhone";
import { expect, it, vi } from "vitest";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const NECKLACE = { adapterId: "coolwear-ring", deviceId: "C0:5E:A1:00:12:34" };
const PILLOW = { adapterId: "snore-pillow", deviceId: "F8346DEE858A" };
const BAND = { adapterId: "healthwear-band", deviceId: "E2:0B:9C:44:7A:10" };
const at = (time: string) => Date.parse(`2026-06-${time}+08:00`);

async function openApp() {
  const app = await openPhone(({ necklace, pillow, band }) => {
    for (const device of [necklace, pillow, band]) device.isInReach = true;
  });
  const [{ pillowFamily }, { persistEcgSession }, context] = await Promise.all([
    import("@/features/nights/beds/snorePillow/family"),
    import("@/features/nights/health/ecgStore"),
    import("./healthContext"),
    import("@/features/nights/health/join"),
  ]);
  app.registerDeviceFamilies([pillowFamily]);
  return { ...app, ...context, persistEcgSession };
}

it.each<[string, (app: Awaited<ReturnType<typeof openApp>>) => Promise<unknown>, string[]]>([
  ["nothing", async () => {}, []],
  [
    "a pillow's nights",
    async (app) => {
      for (const day of ["06", "07", "08"]) app.phone.pillow.sleep(at(`${day}T06:40`));
      await outcome(app.connectDevice(PILLOW), 25_000);
      expect(app.getSleepNightsSync().at(-1)).toMatchObject({ nightDate: "2026-06-08", durationMinutes: 0 });
    },
    [],
  ],
  [
    "a necklace's nights",
    async (app) => {
      app.phone.necklace.sleep();
      await outcome(app.connectDevice(NECKLACE));
      await outcome(app.pullSleepData());
    },
    [
      "趋势：1 晚平均总睡约 440 分钟",
      "- 2026-06-08（昨夜）: 总 440 分",
      "测量会话（最近 1 条）：",
      "- 2026-06-08 08:00 [coolwear-ring] heartRate=59",
    ],
  ],
  [
    "a short night",
    async (app) => {
      app.phone.necklace.sleep(undefined, 330);
      await outcome(app.connectDevice(NECKLACE));
      await outcome(app.pullSleepData());
    },
    ["趋势：1 晚平均总睡约 330 分钟", "趋势提示：近几天总睡时偏短，与疲劳、头痛等不适可能相关。"],
  ],
  [
    "a band's measurement and two ECGs",
    async (app) => {
      await outcome(app.connectDevice(BAND), 20_000);
      await outcome(app.runDeviceMeasure("spo2"));
      const run = { ...BAND, startedAt: Date.now(), sampleCount: 3600, samples: [1] };
      await app.persistEcgSession({ ...run, ai: { heart: 64, hrv: 0, atrialFibrillation: true } });
      await app.persistEcgSession({ ...run, ai: {} });
    },
    ["睡眠：暂无睡眠夜数据", "spo2=9", "心电图结论（最近 1 条，不含原始波形）：", ": HR 64 疑似房颤 · 有本机波形"],
  ],
])("tells the companion after %s what was measured, and no more", async (_name, live, told) => {
  const app = await openApp();
  await live(app);
  await pass(1000);
  const text = await app.buildVelmoHealthContext();
  expect(text === "").toBe(told.length === 0);
  for (const line of told) expect(text).toContain(line);
  expect(text).not.toMatch(/[ =约]0(?!\d)|undefined|NaN|null/);
});
