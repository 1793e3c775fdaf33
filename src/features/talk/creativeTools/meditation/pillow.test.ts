import { beforeEach, expect, it, vi } from "vitest";
import type { BreathPhase } from "./breathTimeline";
import type { MeditationConfig, PillowTarget } from "./types";

const cloud = vi.hoisted(() => ({ sent: [] as string[], refuses: (_command: string): boolean => false, answerMs: 50 }));
vi.mock("@/features/nights/beds/qel/iotApi", () => ({
  async invokeIotCommand(sn: string, { service, params }: { service: string; params: Record<string, number> }) {
    const command = service === "setPressure" ? `${params.num}:${params.pressure}` : `${service} ${params.duration}`;
    cloud.sent.push(sn === "IP-1" ? command : `${sn} ${command}`);
    await new Promise((resolve) => setTimeout(resolve, cloud.answerMs));
    return { ok: !cloud.refuses(command) };
  },
}));
const alert = vi.hoisted(() => vi.fn());
vi.mock("@/platform/alert", () => ({ alert }));
vi.mock("@/features/sound/voice/speak/speechOrchestrator", () => ({ speakText: async () => {}, stopSpeaking() {} }));

const PILLOW: PillowTarget = { sn: "IP-1", productKey: "qel_ip", deviceName: "智能枕" };
const LAMP: MeditationConfig = { play: "lamp", durationMinutes: 3, voice: false, haptic: false };
const LEVEL = ["setAiSleep 0", "0:1500", "1:1500"];
const UP = ["0:3200", "1:3200"];
const DOWN = ["0:1500", "1:1500"];

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const sent = () => cloud.sent.splice(0);

let breath: typeof import("./pillowBreath");
beforeEach(async () => {
  vi.useFakeTimers({ now: new Date("2026-03-01T22:00:00+08:00") });
  vi.stubGlobal("requestAnimationFrame", (run: () => void) => setTimeout(run, 16));
  vi.stubGlobal("cancelAnimationFrame", clearTimeout);
  vi.resetModules();
  alert.mockClear();
  Object.assign(cloud, { sent: [], refuses: () => false, answerMs: 50 });
  breath = await import("./pillowBreath");
});

it("sends each pressure once, to both cells, in the order of the calls", async () => {
  const phases: BreathPhase[] = ["exhale", "inhale", "hold", "exhale", "inhale"];
  const done = Promise.all([
    breath.settlePillowBreath(PILLOW),
    ...phases.map((p) => breath.followPillowBreath(PILLOW, p)),
  ]);
  await pass(2000);
  expect([await done, sent()]).toEqual([Array(6).fill(true), [...LEVEL, ...UP, ...DOWN, ...UP]]);
  void breath.stopPillowBreath();
  void breath.stopPillowBreath();
  await pass(2000);
  expect(sent()).toEqual(LEVEL);
});

it("levels both sides when one was pumped up alone", async () => {
  void breath.settlePillowBreath(PILLOW);
  await pass(1000);
  sent();
  cloud.refuses = (command) => command.startsWith("1:");
  for (const phase of ["inhale", "exhale"] as const) void breath.followPillowBreath(PILLOW, phase);
  await pass(1000);
  expect(sent()).toEqual([...UP, ...DOWN]);
});

it("tries a refused pressure again, and leaves the second cell alone meanwhile", async () => {
  cloud.refuses = (command) => command.endsWith("3200") || command.startsWith("setAiSleep");
  const done = Promise.all([breath.settlePillowBreath(PILLOW), breath.followPillowBreath(PILLOW, "inhale")]);
  await pass(1000);
  expect([await done, sent()]).toEqual([
    [false, false],
    [...LEVEL, "0:3200"],
  ]);
  cloud.refuses = () => false;
  void breath.followPillowBreath(PILLOW, "hold");
  await pass(1000);
  expect(sent()).toEqual(UP);
});

async function startLamp() {
  const [{ startLampSession }, { phone }] = await Promise.all([import("./lampSession"), import("@simulator/phone")]);
  const view: Record<string, unknown> = {};
  const screen = { show: (change: object) => void Object.assign(view, change), light() {}, putOut() {} };
  const session = startLampSession({ ...LAMP, pillow: true, pillowTarget: PILLOW }, screen, () => {});
  return { session, phone, view };
}

it("breathes with the lamp, and lies level whenever nobody is there", async () => {
  const { session, phone, view } = await startLamp();
  expect(view).toMatchObject({ stage: "intro", countdown: 8, pillow: "settling" });
  await pass(7900);
  expect([sent(), view.pillow]).toEqual([LEVEL, "follows"]);
  await pass(20_000);
  expect(sent()).toEqual([...UP, ...DOWN, ...UP]);
  phone.appState.set("background");
  await pass(60_000);
  expect(sent()).toEqual(LEVEL);
  phone.appState.set("active");
  await pass(9_000);
  expect(sent()).toEqual([...LEVEL, ...UP]);
  session.close();
  await pass(60_000);
  expect(sent()).toEqual(LEVEL);
});

it("goes on without a pillow that can't be settled, and says so", async () => {
  cloud.refuses = () => true;
  const { session, view } = await startLamp();
  await pass(40_000);
  session.close();
  await pass(1000);
  expect([view.stage, view.pillow, sent()]).toEqual(["guiding", "lost", LEVEL]);
});

it.each([
  [5, 0],
  [50, 1],
])("lies level at last after %i seconds without a network at the practice's end", async (seconds, told) => {
  const { session } = await startLamp();
  await pass(9000);
  expect(sent()).toEqual([...LEVEL, ...UP]);
  cloud.refuses = () => true;
  session.close();
  await pass(seconds * 1000);
  cloud.refuses = () => false;
  sent();
  await pass(60_000);
  expect([sent(), alert.mock.calls.length]).toEqual([LEVEL, told]);
});

it("doesn't fall behind over a slow network", async () => {
  cloud.answerMs = 6000;
  const { session } = await startLamp();
  await pass(8000 + 120_000);
  session.close();
  sent();
  await pass(15_000);
  expect(sent()[0]).toBe("setAiSleep 0");
});
