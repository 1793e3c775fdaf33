import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";

type Sound = typeof import("./index");
let sound: Sound;
let phone: typeof import("@simulator/phone")["phone"];
let session: typeof import("@/features/sound/voice/audioSession");
let playClock: typeof import("./playClock");

const MINUTE = 60_000;
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/** What sounds, sorted by name: which layer is ready first is up to the phone. */
const layers = () =>
  phone.audio
    .sounding()
    .map(({ src, volume }) => ({ name: src.replace(/.*\/|\.\w+$/g, ""), volume: Number(volume.toFixed(3)) }))
    .sort((a, b) => a.name.localeCompare(b.name));
const names = () => layers().map(({ name }) => name);
const volumes = () => layers().map(({ volume }) => volume);

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date("2026-03-01T22:00:00+08:00") });
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  vi.resetModules();
  ({ phone } = await import("@simulator/phone"));
  session = await import("@/features/sound/voice/audioSession");
  playClock = await import("./playClock");
  sound = await import("./index");
});
afterEach(() => {
  sound.stopPlayback();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

describe("what sounds", () => {
  it("plays a recipe's three layers at slot times master volume", async () => {
    expect(await sound.playScene("deep_rain_night")).toBe(true);
    expect(names()).toEqual(["1019", "1020", "noise-pink"]);
    expect(volumes()).toEqual([0.56, 0.08, 0.24]);
    sound.setSnoreMaskingBoost(0.4);
    expect(sound.getSnoreMaskingBoost()).toBe(0.25);
    expect(volumes()).toEqual([0.7, 0.1, 0.3]);
    sound.setSlotMuted("slotC", true);
    expect(volumes()).toEqual([0.7, 0, 0.3]);
  });

  it.each([
    ["noise_brown", "slotB", 1],
    ["stream", "slotA", 0.85],
  ] as const)("plays %s alone in %s", async (id, key, volume) => {
    await sound.playRecipe("warm_hearth");
    expect(await sound.playScene(id)).toBe(true);
    const state = sound.getPlayerState();
    expect(state).toMatchObject({ currentSceneId: id, activeRecipeId: null, volume: 0.75 });
    expect(state.slots[key]).toEqual({ sceneId: id, volume, muted: false });
    expect(phone.audio.players()).toHaveLength(1);
    expect(await sound.playScene("no_such_scene")).toBe(false);
    expect(sound.getPlayerState()).toBe(state);
  });

  it("leaves only the newest of overlapping starts", async () => {
    const answers = await Promise.all([
      sound.playScene("ocean"),
      sound.playRecipe("warm_hearth"),
      sound.playScene("wind"),
    ]);
    expect(answers).toEqual([false, false, true]);
    expect(names()).toEqual(["0595"]);
    const start = sound.playScene("ocean");
    sound.stopPlayback();
    expect(await start).toBe(false);
    expect(phone.audio.players()).toEqual([]);
    expect(sound.getPlayerState()).toMatchObject({ isPlaying: false, isStarting: false });
  });

  it("lifts a layer that was just chosen so that it is heard, and ends with the last layer", async () => {
    await sound.setSlotScene("slotB", "noise_pink");
    expect(sound.getPlayerState().slots.slotB.volume).toBe(0.85);
    sound.setSlotVolume("slotC", 0.05);
    await sound.setSlotScene("slotC", "crickets");
    expect(sound.getPlayerState().slots.slotC.volume).toBe(0.45);
    expect(names()).toEqual(["1020", "noise-pink"]);
    await sound.setSlotScene("slotB", null);
    expect(sound.getPlayerState().isPlaying).toBe(true);
    await sound.setSlotScene("slotC", null);
    expect(sound.getPlayerState().isPlaying).toBe(false);
  });

  it("goes on with the layers that open, and fails when none does", async () => {
    phone.audio.onOpen = (address) => {
      if (address.includes("noise")) throw new Error("broken");
    };
    expect(await sound.playRecipe("ocean_breeze")).toBe(true);
    expect(names()).toEqual(["0266", "0267"]);
    phone.audio.onOpen = () => undefined;
    await pass(5000);
    expect(names()).toEqual(["0266", "0267", "noise-pink"]);
    phone.audio.onOpen = () => {
      throw new Error("broken");
    };
    sound.stopPlayback();
    expect(await sound.playRecipe("warm_hearth")).toBe(false);
    expect(sound.getPlayerState()).toMatchObject({ isPlaying: false, isStarting: false });
  });

  it("never takes for sound what doesn't open, and brings it in once it does", async () => {
    phone.audio.lengthOf = (address) => (address.includes("noise") ? 8 : undefined);
    expect(await sound.playScene("ocean")).toBe(false);
    expect(sound.getPlayerState()).toMatchObject({ isPlaying: false, slots: { slotA: { silence: "missing" } } });
    expect(await sound.playRecipe("warm_hearth")).toBe(true);
    const silences = () => Object.values(sound.getPlayerState().slots).map(({ silence }) => silence);
    expect(silences()).toEqual(["missing", undefined, "missing"]);
    await pass(10 * MINUTE);
    expect(phone.audio.players()).toHaveLength(3);
    phone.audio.lengthOf = () => 60;
    await pass(40_000);
    expect(silences()).toEqual([undefined, undefined, undefined]);
    expect(names()).toEqual(["0595", "2857", "noise-brown"]);
  });

  it("plays on what played before when nothing of what was asked for opens", async () => {
    sound.setTimer(30);
    await sound.playScene("noise_brown");
    sound.setVolume(0.3);
    const before = [names(), volumes(), sound.getPlayerState().timerEndsAt];
    phone.audio.lengthOf = (address) => (address.includes("noise") ? 8 : undefined);
    await pass(10 * MINUTE);
    const overlapping = [sound.playScene("ocean"), sound.playScene("rain_thunder")];
    expect(names()).toEqual([]);
    expect(await Promise.all(overlapping)).toEqual([false, false]);
    expect([names(), volumes(), sound.getPlayerState().timerEndsAt]).toEqual(before);
    expect(sound.unopenedScenes()).toEqual(["rain_thunder"]);
    expect(phone.audio.players()).toHaveLength(1);

    const start = sound.playScene("ocean");
    sound.stopPlayback();
    expect([await start, names(), phone.audio.players()]).toEqual([false, [], []]);
    expect(sound.unopenedScenes()).toEqual([]);
  });

  it("gives up a sound that stays silent for too long", async () => {
    const never = { isLoaded: false, error: null };
    const open = phone.audio.open;
    phone.audio.open = (address) =>
      ({ ...open(address), subscribe: () => () => undefined, status: () => never }) as never;
    const start = sound.playScene("ocean");
    await pass(19_000);
    expect(sound.getPlayerState()).toMatchObject({ isStarting: true, slots: { slotA: { silence: "loading" } } });
    await pass(1000);
    expect(await start).toBe(false);
    expect(phone.audio.players()).toEqual([]);
  });

  it("plays what was chosen during a pause, and a layer whose muting ends", async () => {
    await sound.playRecipe("warm_hearth");
    sound.togglePlayback();
    await sound.setSlotScene("slotB", null);
    await sound.setSlotScene("slotA", "ocean");
    expect(names()).toEqual(["0266", "0595"]);
    sound.setSlotMuted("slotC", true);
    sound.stopPlayback();
    await sound.restoreLastMixState();
    sound.togglePlayback();
    await pass(0);
    expect(names()).toEqual(["0266"]);
    sound.setSlotMuted("slotC", false);
    await pass(0);
    expect(names()).toEqual(["0266", "0595"]);
  });

  it("starts a layer again whose track ended all the same", async () => {
    await sound.playScene("ocean");
    const [media] = phone.audio.players();
    await pass(59_900);
    Object.assign(media ?? {}, { loop: false });
    await pass(200);
    expect([names(), media?.loop]).toEqual([["0266"], true]);
  });
});

describe("the last mix", () => {
  it("is written now and then while a finger moves a fader, and ends as the finger left it", async () => {
    await sound.playScene("ocean");
    await pass(1000);
    const { kv } = await import("@/platform/kv");
    const write = vi.spyOn(kv, "setItem");
    for (let step = 1; step <= 120; step++) {
      sound.setVolume(step / 120);
      await pass(16);
    }
    await pass(500);
    expect(write.mock.calls.length).toBeLessThan(6);
    expect(write.mock.lastCall?.[1]).toContain('"masterVolume":1');
  });

  it("comes back silent after a stop, and never touches a mix that plays", async () => {
    await sound.playRecipe("warm_hearth");
    sound.setVolume(0.5);
    await pass(0);
    sound.stopPlayback();
    expect(await sound.restoreLastMixState()).toBe(true);
    expect(sound.getPlayerState()).toMatchObject({ volume: 0.5, activeRecipeId: "warm_hearth", isPlaying: false });
    expect(names()).toEqual([]);
    expect(sound.togglePlayback()).toBe(false);
    await pass(0);
    expect(names()).toHaveLength(3);
    const playing = sound.playScene("stream");
    await sound.restoreLastMixState();
    await playing;
    expect(sound.getPlayerState().currentSceneId).toBe("stream");
  });
});

describe("timer and fades", () => {
  it("fades over the last half minute and then stops", async () => {
    sound.setTimer(30);
    expect(sound.getPlayerState().timerEndsAt).toBe(0);
    await sound.playScene("ocean");
    expect(sound.getPlayerState().timerEndsAt).toBe(Date.now() + 30 * MINUTE);
    await pass(29.5 * MINUTE);
    expect(sound.getPlayerState().isFadingOut).toBe(true);
    await pass(15_000);
    expect(volumes()).toEqual([0.297]);
    await pass(15_000);
    expect(phone.audio.players()).toEqual([]);
    expect(sound.getPlayerState()).toMatchObject({ currentSceneId: null, timerMinutes: 30, timerEndsAt: 0 });
  });

  it("sounds in full again for who wants it longer while it fades", async () => {
    sound.setTimer(30);
    await sound.playScene("ocean");
    await pass(30 * MINUTE - 10_000);
    sound.setTimer(60);
    expect(volumes()).toEqual([0.595]);
    await pass(MINUTE);
    expect(sound.getPlayerState()).toMatchObject({ isPlaying: true, isFadingOut: false });
  });

  it("ends the sound on a locked phone that holds the app's timers", async () => {
    vi.stubGlobal("setTimeout", () => 0);
    sound.setTimer(30);
    await sound.playScene("ocean");
    await pass(29 * MINUTE);
    expect([volumes(), sound.getTodaySoundPlaySeconds()]).toEqual([[0.595], 29 * 60]);
    await pass(MINUTE);
    expect(phone.audio.players()).toEqual([]);
  });

  it.each([
    ["goes on playing", {}],
    ["has lost its sound", { error: { code: 2 }, ended: true }],
  ])("is silent in the morning on a phone that froze the app all night and %s", async (_what, change) => {
    sound.setTimer(30);
    await sound.playScene("ocean");
    phone.appState.set("background");
    vi.setSystemTime(Date.now() + 8 * 60 * MINUTE);
    for (const media of phone.audio.players()) Object.assign(media, change);
    phone.appState.set("active");
    expect([names(), sound.isMixOn()]).toEqual([[], false]);
  });

  it("takes a timer for one start alone, and the user's own before it", async () => {
    await sound.playRecipe("warm_hearth", 60);
    expect(sound.getPlayerState().timerEndsAt).toBe(Date.now() + 60 * MINUTE);
    await sound.playRecipe("warm_hearth");
    expect(sound.getPlayerState()).toMatchObject({ timerMinutes: 0, timerEndsAt: 0 });
    sound.setTimer(15);
    await sound.playRecipe("warm_hearth", 60);
    expect(sound.getPlayerState().timerMinutes).toBe(15);
  });

  it("ends another sound when the one before it would have", async () => {
    sound.setTimer(30);
    await sound.playScene("noise_brown");
    const { timerEndsAt } = sound.getPlayerState();
    await pass(20 * MINUTE);
    await sound.playScene("ocean", 10);
    expect(sound.getPlayerState().timerEndsAt).toBe(timerEndsAt);
    await pass(10 * MINUTE);
    await sound.playScene("ocean", 0);
    expect(sound.getPlayerState().timerMinutes).toBe(30);
  });

  it.each([10, 29.8])("ends when it was to end, though Velmo spoke after %s minutes", async (minutes) => {
    sound.setTimer(30);
    await sound.playScene("ocean");
    const { timerEndsAt } = sound.getPlayerState();
    await pass(minutes * MINUTE);
    sound.pauseBgmForCoordinator();
    await pass(5000);
    sound.resumeBgmAfterCoordinator();
    expect(sound.getPlayerState()).toMatchObject({ timerMinutes: 30, timerEndsAt });
    await pass(timerEndsAt + MINUTE - Date.now());
    expect(sound.getPlayerState().currentSceneId).toBeNull();
  });

  it("empties a paused mix at the timer's end, and counts anew from a resume", async () => {
    sound.setTimer(30);
    await sound.playScene("ocean");
    await pass(10 * MINUTE);
    sound.togglePlayback();
    sound.togglePlayback();
    expect(sound.getPlayerState().timerEndsAt).toBe(Date.now() + 30 * MINUTE);
    sound.togglePlayback();
    await pass(29.5 * MINUTE);
    expect(sound.getPlayerState().currentSceneId).toBeNull();
  });

  it("leaves for the sleeper, and a deep noise returns at night", async () => {
    await sound.playScene("ocean");
    sound.triggerSensorSleepFadeOut();
    await pass(150_000);
    expect(volumes()).toEqual([0.297]);
    await pass(150_000);
    expect(names()).toEqual([]);
    expect(sound.getPlaybackPausedReason()).toBe("sensor_sleep");
    expect(await sound.triggerSensorNightRescueFadeIn()).toBe(true);
    await pass(30_000);
    expect(sound.getPlayerState().slots.slotB).toMatchObject({ sceneId: "noise_brown", volume: 0.1 });
    await pass(30_000);
    expect(sound.getPlayerState().slots.slotB.volume).toBe(0.2);
    sound.triggerBedExitMute();
    expect(names()).toEqual([]);
  });

  it.each<[string, (set: Sound) => unknown, number]>([
    ["a volume", (set) => set.setSlotVolume("slotB", 0.05), 0.05],
    ["another noise", (set) => set.setSlotScene("slotB", "noise_pink"), 1],
  ])("rises at night only until the user sets %s", async (_what, choose, volume) => {
    await sound.playScene("noise_brown");
    sound.triggerBedExitMute();
    await sound.triggerSensorNightRescueFadeIn();
    await pass(30_000);
    await choose(sound);
    await pass(30_000);
    expect(sound.getPlayerState().slots.slotB.volume).toBe(volume);
  });

  it("plays as loud the next evening as the user had it, after a night that was rescued twice", async () => {
    await sound.playScene("noise_brown");
    const evening = volumes();
    for (let waking = 0; waking < 2; waking++) {
      sound.triggerSensorSleepFadeOut();
      await pass(5 * MINUTE);
      await sound.triggerSensorNightRescueFadeIn();
      await pass(2 * MINUTE);
    }
    expect(volumes()).toEqual([0.14]);
    sound.triggerBedExitMute();
    await sound.resumeMix();
    expect(volumes()).toEqual(evening);
  });

  it("keeps the rest of the mix asleep at night, until the user wants sound again", async () => {
    const loudest = () => Math.max(0, ...volumes());
    await sound.playRecipe("deep_rain_night");
    const evening = loudest();
    sound.triggerSensorSleepFadeOut();
    await pass(5 * MINUTE);
    await sound.triggerSensorNightRescueFadeIn();
    await pass(MINUTE);
    const quiet = loudest();
    sound.pauseBgmForCoordinator();
    sound.resumeBgmAfterCoordinator();
    await pass(1000);
    expect(loudest()).toBe(quiet);
    sound.triggerSensorSleepFadeOut();
    await pass(2000);
    expect(loudest()).toBeLessThan(quiet);
    sound.pauseMix();
    await sound.resumeMix();
    expect(loudest()).toBe(evening);
  });

  it.each([
    ["a second one", () => sound.triggerSensorSleepFadeOut(60_000)],
    ["the timer's", () => undefined],
    ["a clock put back", () => vi.setSystemTime(Date.now() - 60 * MINUTE)],
  ])("never makes a fade-out louder: %s", async (_case, interfere) => {
    sound.setTimer(1);
    await sound.playScene("noise_brown");
    sound.triggerSensorSleepFadeOut(60_000);
    const heard: number[] = [];
    for (let second = 0; second < 62; second++) {
      if (second === 20) interfere();
      await pass(1000);
      heard.push(volumes()[0] ?? 0);
    }
    expect(heard).toEqual([...heard].sort((a, b) => b - a));
    expect(heard.at(-1)).toBe(0);
  });

  it("sounds in full again after a bed that was left in the middle of a fade", async () => {
    await sound.playScene("noise_brown");
    sound.triggerSensorSleepFadeOut();
    await pass(290_000);
    sound.triggerBedExitMute();
    sound.togglePlayback();
    expect(volumes()).toEqual([0.7]);
    expect(sound.getPlayerState().isFadingOut).toBe(false);
  });
});

describe("the phone around it", () => {
  const borrowSession = async (owner: "tts" | "voice_input") => {
    const result = await session.acquireAudioSession(owner);
    if (!result.ok) throw new Error(result.blockedBy);
    return async () => {
      await result.lease.release();
      await pass(0);
    };
  };

  it.each<[string, pressed: number]>([
    ["pulled headphones", 3],
    ["the lock screen, which reaches one layer", 1],
  ])("stays silent after %s, and comes back whole", async (_what, reached) => {
    await sound.playRecipe("deep_rain_night");
    await pass(10_000);
    const layers = phone.audio.players().slice(-reached);
    for (const layer of layers) layer.pause();
    phone.appState.set("background");
    await pass(MINUTE);
    phone.appState.set("active");
    await pass(MINUTE);
    expect([names(), sound.getPlaybackPausedReason()]).toEqual([[], "user"]);
    void layers[0]?.play();
    await pass(10_000);
    expect([names().length, sound.getPlayerState().isPlaying]).toEqual([3, true]);
  });

  it.each(["tts", "voice_input"] as const)("makes room for %s and comes back by itself", async (owner) => {
    await sound.playScene("ocean");
    const giveBack = await borrowSession(owner);
    expect(names()).toEqual([]);
    await giveBack();
    expect(names()).toEqual(["0266"]);
  });

  it.each<[string, () => unknown, string]>([
    ["a scene", () => sound.playScene("wind"), "0595"],
    ["a press on play", () => sound.togglePlayback(), "0266"],
    ["another scene of a paused mix", () => sound.setSlotScene("slotA", "stream"), "0823"],
  ])("begins with %s that was asked for meanwhile", async (_what, ask, name) => {
    await sound.playScene("ocean");
    sound.pauseMix();
    const giveBack = await borrowSession("tts");
    await ask();
    expect([names(), sound.isMixOn(), sound.getPlaybackPausedReason()]).toEqual([[], true, "session"]);
    await sound.restoreLastMixState();
    await giveBack();
    expect([names(), sound.getPlaybackPausedReason()]).toEqual([[name], null]);
  });

  it.each<[string, () => unknown]>([
    ["a second press", () => sound.togglePlayback()],
    ["a stop", () => sound.stopPlayback()],
    ["its last layer", () => sound.setSlotScene("slotA", null)],
    ["the sleeper's bed", () => sound.triggerSensorSleepFadeOut()],
  ])("no longer waits after %s", async (_what, end) => {
    const giveBack = await borrowSession("tts");
    await sound.playScene("wind");
    end();
    await giveBack();
    expect([names(), sound.isMixOn()]).toEqual([[], false]);
  });

  it("plays nothing under the night's recording, nor in the morning after it", async () => {
    await sound.playScene("ocean");
    const recording = await session.acquireAudioSession("sleep_monitor");
    expect([names(), await sound.playScene("wind"), sound.isMixOn()]).toEqual([[], false, false]);
    if (recording.ok) await recording.lease.release();
    await pass(5000);
    expect(names()).toEqual([]);
  });

  it("holds back a layer that still loads when somebody begins to speak", async () => {
    await sound.playScene("ocean");
    const layer = sound.setSlotScene("slotC", "wind");
    const speech = await session.acquireAudioSession("tts");
    expect([await layer, names()]).toEqual([false, []]);
    if (speech.ok) await speech.lease.release();
    await pass(0);
    expect(names()).toEqual(["0266", "0595"]);
  });

  it("waits with a mix that still loads while somebody speaks", async () => {
    const start = sound.playRecipe("warm_hearth");
    const speech = await session.acquireAudioSession("tts");
    expect(await start).toBe(false);
    await pass(5000);
    expect(names()).toEqual([]);
    if (speech.ok) await speech.lease.release();
    await pass(0);
    expect(names()).toHaveLength(3);
  });

  it("plays through the night with the players and timers of its first minute", async () => {
    await sound.playRecipe("deep_rain_night");
    await pass(MINUTE);
    const players = phone.audio.players();
    const timers = vi.getTimerCount();
    const texts = phone.audio.lockScreen();
    await pass(8 * 60 * MINUTE);
    expect(phone.audio.players()).toEqual(players);
    expect(vi.getTimerCount()).toBe(timers);
    expect(phone.audio.lockScreen()).toBe(texts);
    expect(names()).toHaveLength(3);
    sound.stopPlayback();
    expect(vi.getTimerCount()).toBe(0);
  });

  it("shows itself on the lock screen after eight seconds, or at once when the app is left", async () => {
    await sound.playScene("noise_mask");
    await pass(7000);
    expect(phone.audio.lockScreen()).toBeNull();
    await pass(1000);
    expect(phone.audio.lockScreen()).toEqual({
      title: "静音掩蔽 · 助眠混音",
      artist: "Velmo · 预设配方",
      albumTitle: "助眠音律",
    });
    await sound.playScene("ocean");
    phone.appState.set("background");
    expect(phone.audio.lockScreen()?.title).toBe("海浪");
    phone.appState.set("active");
    sound.pauseMix();
    expect(phone.audio.lockScreen()).toBeNull();
    const giveBack = await borrowSession("tts");
    await sound.playScene("wind");
    phone.appState.set("background");
    await giveBack();
    expect(phone.audio.lockScreen()?.title).toBe("远风");
  });

  it("ends where no screen could stop it, but wakes no sleeper", async () => {
    await sound.playScene("ocean");
    phone.appState.set("background");
    sound.stopPlaybackWhenSeen();
    await pass(60 * MINUTE);
    expect(names()).toEqual(["0266"]);
    phone.appState.set("active");
    expect(names()).toEqual([]);
    await sound.playScene("ocean");
    sound.stopPlaybackWhenSeen();
    expect(names()).toEqual([]);
  });

  it("counts the seconds of sound and reports them every fifteen and at the end", async () => {
    const heard: number[] = [];
    playClock.registerSoundPlaySink(({ durationSeconds }) => heard.push(durationSeconds));
    await sound.playScene("ocean");
    await pass(31_000);
    sound.togglePlayback();
    await pass(10_000);
    expect(heard).toEqual([15, 30, 31]);
    expect(sound.getTodaySoundPlaySeconds()).toBe(31);
    await pass(24 * 60 * MINUTE);
    expect(sound.getTodaySoundPlaySeconds()).toBe(0);
  });
});
