/*
 * Runs the bridge from bed reports to audible sound on a simulated phone with a fake clock. Most
 * tests play a scene, let somebody lie still or move for some minutes, and count what still
 * sounds. Modules keep their state in variables, so openApp loads them all anew, which also serves
 * as an app restart within a test. Fake time has to be advanced for polls and fades to move on.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";

let sound: typeof import("@/features/sound/sound");
let gate: typeof import("./epochGate");
let phone: typeof import("@simulator/phone")["phone"];

const SECOND = 1000;
/**
 * A voice faded down to 0.001 or less counts as silent, even if the player still holds it.
 */
const heard = () => phone.audio.sounding().filter(({ volume }) => volume > 0.001).length;

/** A bed that reports every so many seconds. */
async function lie(minutes: number, motion: number, { inBed = true, every = 30, sn = "bed" } = {}) {
  // Time moves after each offer, since the gate sorts epochs by Date.now(). Seven minutes are 420
  // offers at every second and 14 at every 30, yet the gate passes at most one per half minute.
  for (let second = 0; second < minutes * 60; second += every) {
    gate.offerSensorEpoch({ timestamp: Date.now(), inBed, motion, sn }, gate.TRUST.bed);
    await vi.advanceTimersByTimeAsync(every * SECOND);
  }
}

async function openApp() {
  // Everything imported before this belongs to the old app. The variables are set again here so
  // that tests and join.ts share the same module instances.
  vi.resetModules();
  ({ phone } = await import("@simulator/phone"));
  phone.lock.watchTimers();
  sound = await import("@/features/sound/sound");
  // Imported for its side effects: it connects the player's reports and the bed's epochs to the
  // bridge.
  await import("./join");
  gate = await import("./epochGate");
}

/** A smart pillow on the account; `fetchIotLatest` answers for its cloud. */
function mockBed(fetchIotLatest: () => Promise<unknown>) {
  const bed = { sn: "SNDEMO0001", productKey: "qel_ip", deviceName: "Velmo智能枕" };
  // doMock reaches only later imports, and beforeEach has already opened the app, so a test calls
  // openApp again after mockBed.
  vi.doMock("@/features/nights/beds/qel/iotApi", () => ({ fetchIotLatest }));
  vi.doMock("@/features/nights/beds/qel/hardware", () => ({ listQelHardwareCandidates: async () => [bed] }));
}

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date("2026-03-01T23:00:00+08:00") });
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  // A new disk for each test. openApp leaves it alone, so a second openApp finds what the first
  // one stored.
  Object.assign(globalThis, { phoneDisk: new Map() });
  await openApp();
});
afterEach(() => {
  vi.doUnmock("@/features/nights/beds/qel/iotApi");
  vi.doUnmock("@/features/nights/beds/qel/hardware");
  // Playback stops while the fake clock is still in place, before real timers return.
  sound.stopPlayback();
  vi.useRealTimers();
});

it.each([1, 30, 60])("takes the sound away from a sleeper whose bed reports every %i s", async (every) => {
  await sound.playScene("ocean");
  await lie(7, 0.02, { every });
  expect([heard(), sound.getPlayerState().isFadingOut]).toEqual([1, false]);
  // That makes 21 minutes of stillness in all: time enough at each pace, though a report each
  // minute gives half as many epochs as one each 30 seconds.
  await lie(14, 0.02, { every });
  expect(heard()).toBe(0);
});

it("brings it back quietly at a waking, and ends it with sleep or with the bed", async () => {
  await sound.playScene("ocean");
  await lie(15, 0.02);
  expect(heard()).toBe(0);
  await lie(4, 0.5);
  expect(heard()).toBeGreaterThan(0);
  await lie(10, 0.02);
  expect(heard()).toBe(0);
  await lie(4, 0.5);
  expect(heard()).toBeGreaterThan(0);
  // Leaving the bed passes the gate at once, without waiting for the next half minute.
  await lie(1, 0.5, { inBed: false });
  expect(heard()).toBe(0);
});

it("never sounds at night for somebody who played nothing", async () => {
  await lie(15, 0.02);
  await lie(10, 0.5);
  expect(heard()).toBe(0);
});

it("lets a sound rest that the user has stopped", async () => {
  await sound.playScene("ocean");
  await lie(9, 0.02);
  // The pause comes before the sleeper's fade has ended the sound, so the later waking finds a
  // sound that the user stopped himself and must not revive it.
  sound.pauseMix();
  await lie(10, 0.02);
  await lie(5, 0.5);
  expect(heard()).toBe(0);
});

it("ends the fade when the sleeper wakes within it", async () => {
  await sound.playScene("ocean");
  await lie(10, 0.02);
  expect(sound.getPlayerState().isFadingOut).toBe(true);
  await lie(3, 0.5);
  expect(sound.getPlayerState().isFadingOut).toBe(false);
  expect(heard()).toBeGreaterThan(0);
});

it("leaves the sound to who takes it back while it fades", async () => {
  const { updateSensorBridgeSettings } = await import("./bridgeSettings");
  await sound.playScene("ocean");
  const [before] = phone.audio.sounding();
  await lie(10, 0.02);
  expect(sound.getPlayerState().isFadingOut).toBe(true);
  // Switching the setting off in mid-fade has to restore the full volume at once, and the next ten
  // still minutes must not start another fade.
  await updateSensorBridgeSettings({ autoFadeOutOnSleep: false });
  expect(phone.audio.sounding()[0]?.volume).toBe(before?.volume);
  await lie(10, 0.02);
  expect([heard(), sound.getPlayerState().isFadingOut]).toEqual([1, false]);
});

it("doesn't mind an empty second bed", async () => {
  await sound.playScene("ocean");
  await lie(2, 0.3);
  // The first bed was heard 30 seconds ago and still leads, so the gate turns away an empty bed
  // with another sn.
  gate.offerSensorEpoch({ timestamp: Date.now(), inBed: false, motion: 0, sn: "other" }, gate.TRUST.bed);
  expect(heard()).toBe(1);
});

it("plays for who lies down, and not again when the app was ended meanwhile", async () => {
  const { updateSensorBridgeSettings } = await import("./bridgeSettings");
  await updateSensorBridgeSettings({ autoPlayOnBedPresence: true });
  await lie(3, 0.3);
  expect(heard()).toBe(3);
  await lie(2, 0.3);
  await openApp();
  // Loads the stored choice again, since autoplay is off by default and the silence below would
  // otherwise prove nothing.
  await (await import("./bridgeSettings")).loadSensorBridgeSettings();
  await lie(5, 0.3);
  expect(heard()).toBe(0);
});

it("asks the bed on a locked phone too, also after a lost answer, and takes the sound away from the sleeper", async () => {
  const still = { params: { deviceStatus: { person: 1, heart: 60, breathing: 14 } } };
  // Each answer carries the current time, so the bridge takes it for a new message although the
  // values stay the same.
  const fetchIotLatest = vi.fn(async () => ({ receivedAt: Date.now(), raw: still }));
  mockBed(fetchIotLatest);
  await openApp();
  const { startPillowBridgeWatcher } = await import("./pillowBridge");
  startPillowBridgeWatcher();
  await sound.playScene("ocean");
  phone.lock.close();
  // One request never settles. The watcher holds back further polls for half a minute, then asks
  // again at a later tick.
  fetchIotLatest.mockReturnValueOnce(new Promise(() => undefined));
  await vi.advanceTimersByTimeAsync(7 * 60 * SECOND);
  expect(heard()).toBe(1);
  await vi.advanceTimersByTimeAsync(9 * 60 * SECOND);
  expect(heard()).toBe(0);
});

it("believes a bed whose answer fails to come, until it has been silent for long", async () => {
  const message = {
    receivedAt: Date.now(),
    raw: { params: { deviceStatus: { person: 1, heart: 60, breathing: 14 } } },
  };
  // After the first answer each request yields null, and the poll falls back on the last message,
  // whose receivedAt stays fixed.
  const fetchIotLatest = vi.fn().mockResolvedValueOnce(message).mockResolvedValue(null);
  mockBed(fetchIotLatest);
  await openApp();
  const { pollPillowMqttOnce } = await import("./pillowBridge");
  const { getPillowStatus } = await import("./sensorBridge");
  const seen: unknown[] = [];
  // The waits add up: the polls run 0, 1 and 3 minutes after the message. At 1 minute it still
  // holds, at 3 the bed counts as gone and empty.
  for (const minutes of [0, 1, 2]) {
    await vi.advanceTimersByTimeAsync(minutes * 60 * SECOND);
    await pollPillowMqttOnce();
    seen.push([getPillowStatus()?.connected, getPillowStatus()?.inBed]);
  }
  expect(seen).toEqual([
    [true, true],
    [true, true],
    [false, false],
  ]);
});
