import { RING_MAC, scriptDevice } from "@tests/devices";
import { beforeEach, expect, it, vi } from "vitest";
import { connectDevice } from "@/features/nights/deviceCore/links/connect";
import { registerDeviceFamilies } from "@/features/nights/deviceCore/registry";
import { upsertSleepNight } from "@/features/nights/sleep/nightStore";
import { resolveAgentTool } from "../registry";

const openPage = vi.hoisted(() => vi.fn());
vi.mock("@/ui/pages", async (original) => ({ ...(await original<object>()), openPage }));
for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const RING = { adapterId: "crp-smart-ring", deviceId: RING_MAC };
const BED = { adapterId: "qel-ib", deviceId: "SN-1" };
const ring = scriptDevice(RING.adapterId);
const measureNow = ring.adapter.requestMeasurement;
registerDeviceFamilies([ring.support, scriptDevice(BED.adapterId).support]);

const passing = async <T>(work: Promise<T>): Promise<T> => {
  await vi.advanceTimersByTimeAsync(120_000);
  return work;
};
/** What Velmo answers, with the page that it opens. */
async function ask(text: string) {
  const { tool, args } = resolveAgentTool(text, { requireExplicitIntent: true }) ?? {};
  const answer = await passing(tool!.run(args!));
  openPage.mockClear();
  answer.open?.();
  return { ...answer, page: openPage.mock.calls[0]?.[1]?.intent };
}

beforeEach(async () => {
  vi.useFakeTimers({ now: Date.parse("2026-06-08T21:00+08:00") });
  Object.assign(ring, { isInReach: true, connectMs: 0, found: [], vitals: { heartRate: 62, spo2: 97 } });
  ring.adapter.requestMeasurement = measureNow;
  await passing(connectDevice(RING));
  ring.calls.length = 0;
});

it("calls a ring connected only while it answers", async () => {
  expect((await ask("戒指连上了吗")).summary).toBe("已连接 crp-smart-ring name，电量约 —%。");
  ring.dropLink();
  expect((await ask("戒指连上了吗")).summary).toMatch("设备还没连上");
  expect(await ask("测一下心率")).toMatchObject({
    summary: expect.stringContaining("还没连设备"),
    page: { mode: "auto" },
  });
});

it("looks around only when the last device doesn't come back, and leaves the choice to the user", async () => {
  ring.dropLink();
  expect((await ask("帮我连接戒指")).summary).toBe("已连上 crp-smart-ring name。");
  expect(ring.calls).not.toContain("crp-smart-ring scan");
  Object.assign(ring, { isInReach: false, found: [{}] });
  ring.dropLink();
  ring.calls.length = 0;
  const { summary, page } = await ask("帮我连接戒指");
  expect(summary).toMatch("扫到 1 台，请在设备页点选连接。");
  expect(page).toMatchObject({ mode: "scan", found: [RING] });
  const steps = ring.calls.filter((call) => /(connect [A-F\d:]+|scan)$/.test(call));
  expect(steps).toEqual([`crp-smart-ring connect ${RING_MAC}`, "crp-smart-ring scan"]);
});

it("brings back the ring that is asked for, though a bed is in use", async () => {
  await passing(connectDevice(BED));
  expect((await ask("连接设备")).summary).toBe("qel-ib name 已经连上了。");
  expect((await ask("帮我连接戒指")).page).toMatchObject({ mode: "device", ...RING });
});

it("speaks of the device that is asked after, also when another is in use", async () => {
  await passing(connectDevice(BED));
  const { deviceConnectTool, deviceStatusTool } = await import("./devices");
  const summaryOf = async (tool: typeof deviceStatusTool, text: string) => (await passing(tool.run({ text }))).summary;
  expect(await summaryOf(deviceStatusTool, "戒指還有電嗎")).toBe(
    "现在用的是 qel-ib name。你问的那台，在「我的设备」里看。",
  );
  expect(await summaryOf(deviceStatusTool, "床垫昨晚的数据传过来没")).toMatch(
    /^昨晚的睡眠还没同步过来。已连接 qel-ib name/,
  );
  expect(await summaryOf(deviceConnectTool, "那个枕头咋跟你连")).toMatch("在设备页里添加");
});

it("says that last night has arrived once the ring has told its sleep, and not only a pulse", async () => {
  const ringRef = { sleepStages: RING };
  const night = {
    nightDate: "2026-06-08",
    durationMinutes: 420,
    contributingDevices: [`${RING.adapterId}:${RING_MAC}`],
  };
  const { deviceStatusTool } = await import("./devices");
  const arrived = async () => (await passing(deviceStatusTool.run({ text: "昨晚的数据同步过来了吗" }))).summary;
  await upsertSleepNight({ ...night, primarySource: "phone_motion", fieldSources: {} });
  expect(await arrived()).toMatch(/^昨晚的睡眠还没同步过来。/);
  await upsertSleepNight({ ...night, primarySource: "device_sleep", fieldSources: ringRef });
  expect(await arrived()).toMatch(/^昨晚的睡眠已经同步过来了。/);
});

it("leaves a link that takes long to the device's page: nobody can talk to Velmo meanwhile", async () => {
  ring.dropLink();
  ring.connectMs = 25_000;
  const asked = Date.now();
  let answered = 0;
  const { tool, args } = resolveAgentTool("帮我连接戒指") ?? {};
  void tool?.run(args ?? {}).then(() => {
    answered = Date.now() - asked;
  });
  await passing(Promise.resolve());
  expect(answered).toBeLessThan(20_000);
  expect(ring.isLinked()).toBe(true);
});

it("measures what was asked for once the ring is back and has told its nights", async () => {
  ring.dropLink();
  const { payload } = await ask("连接戒指测一下心率");
  expect(payload).toMatchObject({ markdown: expect.stringMatching(/^心率：\*\*62 bpm\*\*\n\n测量时间：21:\d\d$/) });
  expect(ring.calls).toContain("crp-smart-ring measure heart_rate");
});

it("says first what to do about too little oxygen, also where only the pulse was asked for", async () => {
  ring.vitals = { heartRate: 62, spo2: 84 };
  for (const [words, end] of [
    ["测一下血氧", "（本次血氧"],
    ["测一下心率", "心率：**62 bpm**。（本次心率"],
  ] as const) {
    const { summary, payload } = await ask(words);
    const [advice, rest] = summary.split("喘不上气，马上打急救电话。");
    expect(advice, words).toMatch(/^血氧 84% 偏低。先坐起来，把手捂热/);
    expect(rest?.startsWith(end), words).toBe(true);
    expect(payload, words).toMatchObject({ markdown: expect.stringMatching(/^血氧 84% 偏低/) });
  }
});

it.each([
  ["BUSY: already in progress", "戒指正忙（可能在同步睡眠），请稍后再试"],
  ["GATT error 133", "测量失败"],
  ["未收到测量数据，请确认戒指已佩戴并重试", "未收到测量数据，请确认戒指已佩戴并重试"],
])("says of the failure %j: %s", async (message, words) => {
  ring.adapter.requestMeasurement = () => Promise.reject(new Error(message));
  expect((await ask("测一下血氧")).summary).toBe(words);
});
