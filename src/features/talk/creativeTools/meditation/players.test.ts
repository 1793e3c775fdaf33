import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { MeditationConfig, MeditationOutcome } from "./types";

const said = vi.hoisted(() => ({ lines: [] as string[], stops: 0 }));
vi.mock("@/features/sound/voice/speak/speechOrchestrator", () => ({
  speakText: async (text: string, { cacheKey }: { cacheKey: string }) => void said.lines.push(`${cacheKey} ${text}`),
  stopSpeaking: () => {
    said.stops += 1;
  },
  cacheKeyForChatMessage: (id: string) => id,
}));

const FRAME_MS = 16;
const LAMP: MeditationConfig = { play: "lamp", durationMinutes: 3, voice: true, haptic: true };
const SCAN: MeditationConfig = { ...LAMP, play: "scan" };
const BOX = { width: 300, height: 450 };

let phone: typeof import("@simulator/phone")["phone"];
let sound: typeof import("@/features/sound/sound");
let players: typeof import("./lampSession") & typeof import("./scanSession");
let ambience: typeof import("./ambience");
let outcomes: MeditationOutcome[];
let view: Record<string, unknown>;
const place = { x: 0, y: 0 };
let lights: [scale: number, glow: number][];

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const seconds = (ms: number) => Math.round(ms / 1000);
const report = (outcome: MeditationOutcome) => void outcomes.push(outcome);
const show = (change: object) => void Object.assign(view, change);
const startLamp = (config = LAMP) =>
  players.startLampSession(
    config,
    { show, light: (scale, glow) => void lights.push([scale, glow]), putOut: () => show({ isOut: true }) },
    report,
  );
const startScan = (config = SCAN) =>
  players.startScanSession(
    config,
    () => BOX,
    { show, moveLight: ({ x, y }) => void Object.assign(place, { x, y }) },
    report,
  );

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date("2026-03-01T22:00:00+08:00") });
  vi.stubGlobal("requestAnimationFrame", (run: () => void) => setTimeout(run, FRAME_MS));
  vi.stubGlobal("cancelAnimationFrame", clearTimeout);
  vi.resetModules();
  ({ phone } = await import("@simulator/phone"));
  sound = await import("@/features/sound/sound");
  ambience = await import("./ambience");
  players = { ...(await import("./lampSession")), ...(await import("./scanSession")) };
  Object.assign(said, { lines: [], stops: 0 });
  outcomes = [];
  lights = [];
  view = {};
});
afterEach(() => {
  sound.stopPlayback();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const expectQuiet = async () => {
  await pass(10_000);
  expect(phone.audio.players()).toEqual([]);
  expect([phone.screen.brightness(), phone.screen.isKeptOn()]).toEqual([null, false]);
  const count = said.lines.length;
  await pass(60_000);
  expect(said.lines).toHaveLength(count);
};

describe("the lamp", () => {
  it("runs its whole course and reports once", async () => {
    const session = startLamp();
    await pass(0);
    expect([phone.screen.brightness(), phone.screen.isKeptOn()]).toEqual([0.12, true]);
    expect(view).toMatchObject({ stage: "intro", countdown: 3, remainingMs: 180_000 });
    await pass(3000 + 5000);
    expect(view).toMatchObject({ stage: "guiding", phase: "hold" });
    expect(phone.pulses).toEqual([16, 8]);
    await pass(175_100);
    expect(view).toMatchObject({ stage: "outro", isOut: true });
    expect(outcomes).toEqual([]);
    await pass(2800);
    session.close();
    expect(outcomes).toEqual([{ elapsedMs: expect.any(Number), completed: true, play: "lamp" }]);
    expect(seconds(outcomes[0]!.elapsedMs)).toBe(180);
    expect(said.lines).toEqual([
      "meditation_lamp_intro 找个舒服的姿势。跟着灯，跟我一起呼吸。",
      "meditation_lamp_outro 今晚到这里。",
    ]);
    await expectQuiet();
  });

  it("never flashes", async () => {
    startLamp();
    await pass(3000 + 40_000);
    const steps = lights.slice(1).map(([scale, glow], index) => [scale - lights[index]![0], glow - lights[index]![1]]);
    expect(Math.max(...steps.flat().map(Math.abs))).toBeLessThan(0.02);
  });

  it("is over at once when it is closed in the intro, and gives the screen back", async () => {
    startLamp().close();
    expect(outcomes).toEqual([{ elapsedMs: 0, completed: false, play: "lamp" }]);
    await expectQuiet();
  });

  it("stands still while the app is left", async () => {
    const session = startLamp();
    await pass(3000 + 50_000);
    const { remainingMs } = view;
    phone.appState.set("background");
    await pass(60_000);
    phone.appState.set("active");
    await pass(FRAME_MS * 2);
    expect(seconds(view.remainingMs as number)).toBe(seconds(remainingMs as number));
    await pass(50_000);
    session.close();
    expect(seconds(outcomes[0]!.elapsedMs)).toBe(100);
    expect(outcomes[0]!.completed).toBe(false);
  });

  it("gives sound and light back while the app is left, and takes them again", async () => {
    startLamp();
    const room = () => [phone.audio.sounding().length, phone.screen.brightness(), phone.screen.isKeptOn()];
    await pass(20_000);
    expect(room()).toEqual([1, 0.12, true]);
    phone.appState.set("background");
    await pass(60_000);
    expect(room()).toEqual([0, null, false]);
    phone.appState.set("active");
    await pass(100);
    expect(room()).toEqual([1, 0.12, true]);
  });

  it("lets no late reply speak over it", async () => {
    const { readAloud } = await import("@/features/talk/companion/chat/readingAloud");
    const session = startLamp({ ...LAMP, voice: false });
    expect(said.stops).toBe(1);
    readAloud("太晚的回答", "late");
    session.close();
    readAloud("下一句", "next");
    expect(said.lines).toEqual(["next 下一句"]);
  });

  it("begins to count when the user comes back, if the intro ended without them", async () => {
    const session = startLamp({ ...LAMP, voice: false, haptic: false });
    phone.appState.set("background");
    await pass(30_000);
    phone.appState.set("active");
    await pass(10_000);
    session.close();
    expect(seconds(outcomes[0]!.elapsedMs)).toBe(10);
    expect([said.lines, phone.pulses]).toEqual([[], []]);
  });

  it("says nothing of its end when its screen is taken away", async () => {
    const session = startLamp();
    await pass(20_000);
    session.stop();
    session.close();
    expect(outcomes).toEqual([]);
    await expectQuiet();
  });
});

describe("the scan", () => {
  it("ends at once when danger is heard, and is no deed to be praised", async () => {
    const { raiseToAll } = await import("@/core/quiet");
    startScan();
    await pass(3000 + 100_000);
    raiseToAll("rules");
    expect(outcomes).toEqual([{ elapsedMs: 0, completed: false, play: "scan" }]);
    await expectQuiet();
  });

  it("walks by itself from the toes to the chest", async () => {
    startScan();
    await pass(3000 + 180_100 + 2800);
    expect(seconds(outcomes[0]!.elapsedMs)).toBe(180);
    expect(outcomes[0]).toMatchObject({ completed: true, play: "scan" });
    expect(said.lines.map((line) => line.split(" ")[0]!.replace("meditation_scan_", ""))).toEqual(
      "intro toes-l soles calves knees thighs belly shoulders chest crown jaw rest outro".split(" "),
    );
    expect(phone.pulses).toEqual(Array(10).fill(8));
    await expectQuiet();
  });

  it("waits for a finger that let go, and goes on where it stood", async () => {
    const session = startScan();
    await pass(3000 + 40_000);
    const touch = (dx: number) => session.applyTouch(place.x * 3 + dx, place.y * 3, true);
    touch(70);
    session.applyTouch(0, 0, false);
    const before = { ...place };
    await pass(1000);
    expect(place).not.toEqual(before);

    touch(50);
    session.applyTouch(0, 0, false);
    await pass(100);
    const stood = { ...place };
    await pass(3800);
    expect(view.waitsLong).toBe(false);
    await pass(6100);
    expect(view.waitsLong).toBe(true);
    expect(place).toEqual(stood);
    touch(70);
    await pass(FRAME_MS * 3);
    expect(view.waitsLong).toBe(false);
    expect(place).not.toEqual(stood);
    await pass(180_000 - 41_000 + 2900);
    expect(seconds(outcomes[0]!.elapsedMs)).toBe(190);
  });

  it("counts the waiting but not the time away", async () => {
    const session = startScan();
    await pass(3000 + 80_000);
    session.applyTouch(place.x * 3, place.y * 3, true);
    session.applyTouch(0, 0, false);
    await pass(40_000);
    phone.appState.set("background");
    await pass(60_000);
    session.close();
    expect(seconds(outcomes[0]!.elapsedMs)).toBe(120);
    expect(outcomes[0]!.completed).toBe(false);
    phone.appState.set("active");
  });
});

describe("the sound behind it", () => {
  const volumes = () => phone.audio.sounding().map(({ volume }) => Number(volume.toFixed(3)));

  it("is a quiet brook that ends with the session, also while it loads", async () => {
    void ambience.startMeditationAmbience();
    ambience.stopMeditationAmbience();
    await pass(10_000);
    expect(phone.audio.players()).toEqual([]);
    await ambience.startMeditationAmbience();
    expect(phone.audio.sounding()).toMatchObject([{ volume: 0.12, loop: true }]);
    ambience.stopMeditationAmbience();
    expect(phone.audio.players()).toEqual([]);
  });

  it.each([
    [0.5, 0.12],
    [0.13, 0.13],
  ])("lowers the user's mix of %f to %f without storing that", async (volume, lowered) => {
    await sound.playScene("noise_brown");
    sound.setVolume(volume);
    await ambience.startMeditationAmbience();
    await ambience.startMeditationAmbience();
    expect(volumes()).toEqual([lowered]);
    expect(sound.getPlayerState().volume).toBe(volume);
    ambience.stopMeditationAmbience();
    const heard = volumes();
    for (let second = 0; second < 20; second++) {
      await pass(1000);
      heard.push(...volumes());
    }
    expect([heard[0], heard.at(-1)]).toEqual([lowered, volume]);
    expect(Math.max(...heard.slice(1).map((now, index) => now - (heard[index] ?? 0)))).toBeLessThan(0.03);
  });

  it("is the user's own mix too when that still waited for Velmo's last words, or begins later", async () => {
    const session = await import("@/features/sound/voice/audioSession");
    await sound.playScene("noise_brown");
    const speech = await session.acquireAudioSession("tts");
    await ambience.startMeditationAmbience();
    expect(volumes()).toEqual([]);
    if (speech.ok) await speech.lease.release();
    expect(volumes()).toEqual([0.12]);
    sound.stopPlayback();
    await ambience.startMeditationAmbience();
    expect(phone.audio.sounding()).toMatchObject([{ src: expect.stringContaining("0864") }]);
    await sound.playScene("noise_brown");
    expect(phone.audio.sounding()).toMatchObject([{ volume: 0.12, src: expect.stringContaining("noise") }]);
  });

  it("leaves speech as it was when no sound can be had", async () => {
    const session = await import("@/features/sound/voice/audioSession");
    const duck = vi.spyOn(session, "setTtsShouldDuckOthers");
    vi.spyOn(console, "warn").mockImplementation(() => undefined);
    phone.audio.lengthOf = () => undefined;
    const start = ambience.startMeditationAmbience();
    await pass(8000);
    await start;
    ambience.stopMeditationAmbience();
    expect(duck.mock.calls).toEqual([[true], [false]]);
    expect(phone.audio.players()).toEqual([]);
  });
});
