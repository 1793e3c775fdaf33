/*
 * Plays whole nights on a simulated phone with a faked clock, and compares the session that comes
 * back, the nights in the sleep data and the sounds kept with what was played. Before each test
 * the disk is empty, the app is loaded anew and both consents are given. A night then runs in a
 * fixed order: set the clock, start the monitor, hand the scenes to the simulator, let time pass,
 * stop. The variable `app` is shared by tests and helpers, and loading it again over the same disk
 * stands for a restart.
 */
import type { NightScene } from "@simulator/night";
import type { Disk } from "@tests/phones";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";

vi.spyOn(console, "warn").mockImplementation(() => {});

/**
 * Both are in seconds. A step is as long as the half minute in which the monitor writes one
 * letter, so a night advances letter by letter.
 */
const MINUTE = 60;
const STEP = 30;
/**
 * The offset is written out, so a time means the same moment whatever zone the machine is in.
 */
const at = (text: string) => Date.parse(`${text}:00+08:00`);
/**
 * The Swedish locale writes hours from 00 to 23, so twelve minutes past five gives "05:12". Null
 * and undefined pass through, which lets a night without sleep be compared as well.
 */
const clock = (iso: string | null | undefined) =>
  iso && new Date(iso).toLocaleTimeString("sv", { timeZone: "Asia/Shanghai", hour: "2-digit", minute: "2-digit" });

/** How much the phone moves beside somebody who … */
const DEEP = 0.01;
/**
 * The levels rise from deep sleep over light sleep and dreaming to waking, and each must stay
 * within its stage's range in the classifier: the minutes per stage expected below rest on that.
 * Some tests go below DEEP, with 0.003 or 0.002, for a phone that nobody moves.
 */
const LIGHT = 0.05;
const DREAM = 0.12;
const AWAKE = 0.5;

/**
 * A motion of null plays a phone that gives no readings, which leaves a gap in the night; 0 would
 * be a phone that lies still.
 */
const scene = (minutes: number, motion: number | null, room?: NightScene["room"]): NightScene => ({
  minutes,
  motion,
  room,
});
/**
 * Ninety minutes: 45 deep, 30 light, 15 dreaming. Four of them make the 180, 120 and 60 minutes
 * that the first test expects.
 */
const cycle = (room?: NightScene["room"]) => [scene(45, DEEP, room), scene(30, LIGHT, room), scene(15, DREAM, room)];

type App = Awaited<ReturnType<typeof start>>;
/**
 * A restart within a test assigns a new app here. The helpers read the variable at each call,
 * since functions kept from before the restart would still work on the old modules' state.
 */
let app: App;
let disk: Disk;

/** The app on the phone's disk, its process begun anew. */
async function start() {
  // The old process must fall silent first. Its interval would otherwise go on ticking and write
  // its own night to the disk that the new process reads.
  vi.clearAllTimers();
  // The running night lives in a module variable, so only modules loaded afresh begin without one.
  // That is also why the app is imported here and not at the top, where only types are.
  vi.resetModules();
  const [monitor, inner, records, clips, { sleepMonitor }, nights, seen, consent, session, { phone }] =
    await Promise.all([
      import("./index"),
      import("./phoneMonitor"),
      import("./nightRecords"),
      import("./clipStore"),
      import("./join"),
      import("@/features/nights/sleep/nightStore"),
      import("@/features/nights/sleep/observationStore"),
      import("@/features/user/consent/consentStore"),
      import("@/features/sound/voice/audioSession"),
      import("@simulator/phone"),
    ]);
  phone.disk.mount();
  phone.lock.watchTimers();
  // The start may be missing, one function or a list of them. All three become a list, whose steps
  // run one after the other, each awaited.
  for (const step of [sleepMonitor.start ?? []].flat()) await step();
  return {
    ...monitor,
    ...inner,
    ...records,
    ...clips,
    ...nights,
    ...seen,
    ...consent,
    ...session,
    sleepMonitor,
    phone,
  };
}

/**
 * setImmediate is not among the faked timers, so this really waits, and the promises that a tick
 * has set going get their turn.
 */
const settle = () => new Promise((resolve) => setImmediate(resolve));

/**
 * Time moves in half minutes with a pause after each. In one big jump the timers would all fire
 * before any saving or listening they began could finish. Twelve minutes make 24 steps.
 */
async function pass(minutes: number) {
  for (let seconds = 0; seconds < minutes * MINUTE; seconds += STEP) {
    vi.advanceTimersByTime(STEP * 1000);
    await settle();
  }
}

/** Lies down at a time of the clock, and lets the night pass. */
async function lieDown(time: string, scenes: NightScene[]) {
  // The clock must be right before the start: the monitor takes the night's id and beginning from
  // it, and decides by it whether the last night goes on.
  vi.setSystemTime(at(time));
  expect(await app.startSleepMonitoring()).toBe(true);
  await play(scenes);
}
async function play(scenes: NightScene[]) {
  app.phone.night.play(scenes);
  await pass(scenes.reduce((sum, { minutes }) => sum + minutes, 0));
}

/**
 * Pairs of date and minutes. A night from a phone that lay still has no sleep duration in the
 * sleep data, so the minutes lain take its place.
 */
const stored = () =>
  app
    .getSleepNightsSync()
    .map(({ nightDate, durationMinutes, lainMinutes }) => [nightDate, durationMinutes ?? lainMinutes]);

beforeEach(async () => {
  // Whatever is not listed here stays real. Were setImmediate faked, too, `settle` would wait for
  // ever.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval", "Date"] });
  process.env.TZ = "Asia/Shanghai";
  vi.setSystemTime(at("2026-06-07T20:00"));
  disk = new Map();
  // The disk hangs on the global object, outside the modules, so it outlasts their reset and a
  // restarted app finds what the last one wrote.
  (globalThis as { phoneDisk?: Disk }).phoneDisk = disk;
  app = await start();
  await app.updatePrivacyConsent({ sleepMonitoring: true, microphoneSnore: true });
});
// A test must end its night by some way, be it a stop, a reset or a withdrawn consent: a
// microphone left open fails here.
afterEach(() => {
  vi.useRealTimers();
  expect(app.phone.microphone.isOpen()).toBe(false);
});

it("measures a good night as it was played", async () => {
  await lieDown("2026-06-07T23:00", [
    scene(12, AWAKE),
    ...cycle(),
    ...cycle(),
    ...cycle(),
    ...cycle(),
    scene(2, AWAKE),
  ]);
  expect(app.getMonitoringState()).toMatchObject({ isMonitoring: true, elapsedMinutes: 374, currentStage: "awake" });
  const session = await app.stopSleepMonitoring();
  // 12 + 4 × 90 + 2 = 374 minutes lain, of which 14 awake. The sleep data below gets the 360
  // asleep, and the last sleep ends 372 minutes after eleven, at 05:12.
  expect(session).toMatchObject({
    kind: "night",
    durationMinutes: 374,
    deepSleepMinutes: 180,
    lightSleepMinutes: 120,
    remMinutes: 60,
    awakeMinutes: 14,
    latencyMinutes: 12,
    awakenings: 0,
    awakeAtEndMinutes: 2,
    coverageRatio: 1,
    score: 77,
  });
  expect([clock(session?.startTime), clock(session?.lastAsleepAt)]).toEqual(["23:00", "05:12"]);
  expect(app.getSleepNight("2026-06-08")).toMatchObject({ durationMinutes: 360, latencyMinutes: 12, score: 77 });
});

it("finds no sleep in a sleepless night, and tells the sleep data of none", async () => {
  await lieDown("2026-06-07T23:00", [scene(420, AWAKE)]);
  // Without sleep there is no moment at which it began, so the latency is null and not 420, and
  // the whole night counts as lying awake at its end.
  expect(await app.stopSleepMonitoring()).toMatchObject({
    kind: "night",
    durationMinutes: 420,
    awakeMinutes: 420,
    latencyMinutes: null,
    lastAsleepAt: null,
    awakenings: 0,
    awakeAtEndMinutes: 420,
  });
  expect(stored()).toEqual([]);
});

it("ends the sleep at three for who lay awake from then on", async () => {
  await lieDown("2026-06-07T23:00", [scene(30, AWAKE), ...cycle(), ...cycle(), scene(30, LIGHT), scene(240, AWAKE)]);
  const session = await app.stopSleepMonitoring();
  // 30 + 90 + 90 + 30 minutes lead to three o'clock. Waking for good is no awakening in the
  // session, while the sleep data counts it as one.
  expect(session).toMatchObject({ latencyMinutes: 30, awakenings: 0, awakeAtEndMinutes: 240, awakeMinutes: 270 });
  expect(clock(session?.lastAsleepAt)).toBe("03:00");
  expect(stored()).toEqual([["2026-06-08", 210]]);
  expect(app.getSleepNight("2026-06-08")?.awakenings).toBe(1);
});

describe("takes whoever uses the app for awake,", () => {
  const use = async (minutes: number, motion: number) => {
    // Imported at the time of use, to get the same module instance that the app loaded last has
    // subscribed to.
    const { noteTouch } = await import("@/ui/touches");
    noteTouch();
    await play([scene(minutes, motion)]);
  };

  it("however still the phone lies: not asleep yet in the first hour, awake once at three", async () => {
    await lieDown("2026-06-07T23:00", [scene(30, DEEP)]);
    await use(210, DEEP);
    await use(4, LIGHT);
    await use(236, DEEP);
    // The numbers fit a touch that keeps somebody awake for five more minutes: 30 + 5 until the
    // first sleep, then 4 + 5 around three o'clock, together 44. Of 480 minutes 436 are left, told
    // as lain and not as slept.
    expect(await app.stopSleepMonitoring()).toMatchObject({
      ...{ kind: "night", isStill: true, latencyMinutes: 35, awakenings: 1, awakeMinutes: 44 },
    });
    const { durationMinutes, lainMinutes, awakenings, score, latencyMinutes } = app.getSleepNight("2026-06-08") ?? {};
    expect([lainMinutes, awakenings]).toEqual([436, 1]);
    expect([durationMinutes, score, latencyMinutes]).toEqual([undefined, undefined, undefined]);
  });

  it("and no phone for moved", async () => {
    await lieDown("2026-06-07T23:00", [scene(1, AWAKE), scene(240, 0.003)]);
    await use(238, 0.003);
    expect(await app.stopSleepMonitoring()).toMatchObject({ kind: "unmoved" });
    expect(stored()).toEqual([]);
  });
});

it("has the whole day of who works at night and sleeps it in two pieces, and naps after a night's sleep stay naps", async () => {
  const sleepTwice = async (date: string, from = "08:40") => {
    await lieDown(`${date}T${from}`, [...cycle(), ...cycle(), scene(20, LIGHT)]);
    await app.stopSleepMonitoring();
    await lieDown(`${date}T13:30`, [...cycle(), ...cycle(), scene(15, LIGHT)]);
    return (await app.stopSleepMonitoring())?.kind;
  };
  // 200 + 195 minutes make 395, the pause between them not counted. On the ninth the night before
  // already holds 360, and the two pieces add nothing to it.
  expect([await sleepTwice("2026-06-08"), stored()]).toEqual(["night", [["2026-06-08", 395]]]);
  await lieDown("2026-06-08T23:00", [...cycle(), ...cycle(), ...cycle(), ...cycle()]);
  await app.stopSleepMonitoring();
  expect([await sleepTwice("2026-06-09"), stored()[1]]).toEqual(["nap", ["2026-06-09", 360]]);
  expect([await sleepTwice("2026-06-11", "07:40"), stored()[2]]).toEqual(["night", ["2026-06-11", 395]]);
});

it("goes on with the night of who was up at four and came back", async () => {
  await lieDown("2026-06-07T23:00", [...cycle(), ...cycle(), ...cycle(), scene(30, LIGHT)]);
  const first = await app.stopSleepMonitoring();
  expect(stored()).toEqual([["2026-06-08", 300]]);
  await lieDown("2026-06-08T04:30", [scene(10, AWAKE), ...cycle()]);
  const whole = await app.stopSleepMonitoring();
  // 300 minutes, half an hour's pause and 100 minutes more make 430. The pause counts as awake
  // along with the ten minutes after it, so 390 are slept, and the longer night replaces the
  // stored 300 under the same date.
  expect(whole).toMatchObject({ id: first?.id, durationMinutes: 430, awakeMinutes: 40, awakenings: 1, kind: "night" });
  expect(clock(whole?.lastAsleepAt)).toBe("06:10");
  expect(stored()).toEqual([["2026-06-08", 390]]);
});

it("takes a try before midnight for no night, but for the beginning of one that goes on within the hour", async () => {
  await lieDown("2026-06-07T21:30", [scene(45, LIGHT)]);
  const first = await app.stopSleepMonitoring();
  expect([first?.kind, stored()]).toEqual(["nap", []]);
  await lieDown("2026-06-07T22:45", [...cycle(), ...cycle(), ...cycle(), ...cycle()]);
  expect(await app.stopSleepMonitoring()).toMatchObject({ id: first?.id, kind: "night" });
  expect(stored()).toEqual([["2026-06-08", 405]]);
});

it("goes on with the night of who lay awake around midnight, but not after a doze", async () => {
  // The first evening ends at 22:55 and is joined to the night: 130 + 300 = 430. The second ends
  // at 22:15 and is left out, so its night has 300.
  for (const [day, next, doze, minutes] of [
    ["07", "08", 130, 430],
    ["08", "09", 90, 300],
  ] as const) {
    await lieDown(`2026-06-${day}T20:45`, [scene(doze, LIGHT)]);
    await app.stopSleepMonitoring();
    await lieDown(`2026-06-${next}T00:30`, [...cycle(), ...cycle(), ...cycle(), scene(30, LIGHT)]);
    await app.stopSleepMonitoring();
    expect(stored().at(-1)).toEqual([`2026-06-${next}`, minutes]);
  }
});

it.each(["07T23:30", "08T00:30", "08T04:10", "08T06:40"])(
  "lets who tried it at %s type in how he slept",
  async (time) => {
    await lieDown(`2026-06-${time}`, [scene(5, AWAKE), scene(40, LIGHT), scene(1, AWAKE)]);
    expect(await app.stopSleepMonitoring()).toMatchObject({ kind: "night", score: 0, isUnfinished: true });
    const { ingestManualSleepRecord } = await import("@/features/nights/sleep/ingest/nights");
    // The latest of the four tries ends at 07:26, so at eight all of them are over when the seven
    // hours are typed in.
    vi.setSystemTime(at("2026-06-08T08:00"));
    await ingestManualSleepRecord({ date: "6-8", duration: 7, remRatio: 0 });
    expect(stored()).toEqual([["2026-06-08", 420]]);
  },
);

describe("tells nobody of a night that was none:", () => {
  it.each([
    ["a try in the evening", [scene(1, AWAKE)], { kind: "short", score: 0 }],
    ["a nap", [...cycle()], { kind: "nap", score: 0 }, "13:00"],
    ["a phone on the table", [scene(1, AWAKE), scene(478, 0.003), scene(1, AWAKE)], { kind: "unmoved", score: 0 }],
  ])("%s", async (_name, scenes, expected, time = "21:00") => {
    await lieDown(`2026-06-07T${time}`, scenes);
    expect(await app.stopSleepMonitoring()).toMatchObject(expected);
    expect(stored()).toEqual([]);
  });
});

it("gives a night with gaps no score, and hands it over as a fragment", async () => {
  await lieDown("2026-06-07T23:00", [...cycle(), scene(60, null), ...cycle()]);
  expect(await app.stopSleepMonitoring()).toMatchObject({ kind: "gaps", score: 0, durationMinutes: 180 });
  const night = app.getSleepNight("2026-06-08");
  // 180 of 240 minutes were measured, which is 0.75. The hour without readings is missing from the
  // duration, too.
  expect(night?.fieldSources.sleepStages?.observationWindow?.coverage).toBeCloseTo(0.75);
});

describe("hears", () => {
  it.each([
    ["nothing in a silent room", "silence", 0, []],
    ["no snoring in a fan's hum", "fan", 0, []],
    ["no snoring in a door", "door", 0, ["noise"]],
    ["an hour's snoring", "snoring", 60, ["snore"]],
  ] as const)("%s", async (_name, room, minutes, types) => {
    // The fan hums from beginning to end, as fans do; the other sounds fill just the hour in the
    // middle.
    const around = room === "fan" ? room : undefined;
    await lieDown("2026-06-07T23:00", [scene(20, LIGHT, around), scene(60, DEEP, room), scene(20, LIGHT, around)]);
    expect(app.getMonitoringState().isRecording).toBe(true);
    const session = await app.stopSleepMonitoring();
    const sounds = app.getRecordingsForSession(session?.id ?? "");
    expect([...new Set(sounds.map(({ type }) => type))]).toEqual(types);
    expect(Math.abs((app.getSleepNight("2026-06-08")?.snoreMinutes ?? 0) - minutes)).toBeLessThan(1);
    // Nothing lies on the phone that nobody can find.
    expect(app.phone.disk.list("file:///phone/cache/")).toHaveLength(sounds.length);
  });
});

describe("keeps the night", () => {
  const slept = [...cycle("snoring"), ...cycle(), ...cycle(), scene(30, LIGHT)];

  it("when the phone ends the app at four, once", async () => {
    await lieDown("2026-06-07T23:00", slept);
    vi.setSystemTime(at("2026-06-08T07:00"));
    // Nobody stopped the night: the new process finds it on the disk as still running, and reckons
    // its end from the half minutes written down. 600 of them after eleven is four o'clock, though
    // it is seven by now.
    app = await start();
    expect(app.getMonitoringState().isMonitoring).toBe(false);
    expect(app.getLastSession()).toMatchObject({ kind: "night", durationMinutes: 300 });
    expect(clock(app.getLastSession()?.endTime)).toBe("04:00");
    expect(stored()).toEqual([["2026-06-08", 300]]);
    expect(app.getSleepNight("2026-06-08")?.fieldSources.sleepStages?.sessionClosed).toBe(false);
    expect(app.getSleepNight("2026-06-08")?.snoreMinutes).toBeGreaterThan(80);
    app = await start();
    // A second restart must not hand the same night over again.
    expect(await app.loadObservations()).toHaveLength(2);
    expect(app.getRecordings().length).toBeGreaterThan(160);
  });

  it("on a full phone, and stores it and the next one when there is room again", async () => {
    await lieDown("2026-06-07T23:00", [scene(60, DEEP)]);
    // The phone fills up after an hour, so the night has begun normally and must be carried on in
    // memory.
    app.phone.storage.faults.writes = true;
    app.phone.disk.faults.writes = true;
    await play([...cycle("snoring"), ...cycle()]);
    expect(app.getMonitoringState()).toMatchObject({ isMonitoring: true, isSaved: false });
    expect(await app.stopSleepMonitoring()).toMatchObject({ kind: "night", durationMinutes: 240 });
    expect([await app.isNightSaved(), app.getActiveAudioSessionOwner(), stored()]).toEqual([false, null, []]);
    await lieDown("2026-06-08T23:00", [...cycle(), ...cycle()]);
    await app.stopSleepMonitoring();
    app.phone.storage.faults.writes = false;
    // The next night has pushed the unstored one among the waiting, so both reach the sleep data
    // once writing works again.
    await app.sleepMonitor.onReturn?.();
    expect(stored().sort()).toEqual([
      ["2026-06-08", 240],
      ["2026-06-09", 180],
    ]);
    expect(app.getSleepNight("2026-06-08")?.snoreMinutes).toBeGreaterThan(80);
  });

  it.each([
    ["in the bed", scene(400, 0.002, "talking")],
    ["in a pocket", scene(400, AWAKE, "talking")],
  ])("without the day, when the phone is forgotten %s", async (_name, day) => {
    // Nobody stops this one. It would last 823 minutes, so the monitor ends it by itself after
    // twelve hours, and the day after six o'clock must be cut away with its talking.
    await lieDown("2026-06-07T23:00", [...slept, ...cycle(), scene(30, LIGHT), scene(3, AWAKE), day]);
    expect([app.getMonitoringState().isMonitoring, app.getActiveAudioSessionOwner()]).toEqual([false, null]);
    const session = app.getLastSession();
    expect(clock(session?.lastAsleepAt)).toBe("06:00");
    expect(Date.parse(session?.endTime ?? "")).toBeLessThanOrEqual(at("2026-06-08T06:30"));
    expect(stored()).toEqual([["2026-06-08", 420]]);
    expect([...new Set(app.getRecordings().map(({ type }) => type))]).toEqual(["snore"]);
  });

  it.each([
    ["in the bed", scene(290, 0.002, "talking")],
    ["in a pocket", scene(290, AWAKE, "talking")],
  ])("without the day, when it is ended at noon by hand, the phone having lain %s", async (_name, day) => {
    // These 654 minutes stay below the twelve hours, so here the stop by hand has to find the
    // forgotten day.
    await lieDown("2026-06-08T01:00", [...slept, scene(60, LIGHT), scene(3, AWAKE), day, scene(1, AWAKE)]);
    const session = await app.stopSleepMonitoring();
    expect(clock(session?.lastAsleepAt)).toBe("07:00");
    expect(Date.parse(session?.endTime ?? "")).toBeLessThanOrEqual(at("2026-06-08T07:30"));
    expect([...new Set(app.getRecordings().map(({ type }) => type))]).toEqual(["snore"]);
  });

  it("of who slept late on a Sunday", async () => {
    await lieDown("2026-06-08T02:00", [...slept, ...cycle(), ...cycle(), scene(2, AWAKE)]);
    expect(clock((await app.stopSleepMonitoring())?.endTime)).toBe("10:02");
  });

  it("from two taps on each button", async () => {
    vi.setSystemTime(at("2026-06-07T23:00"));
    expect(await Promise.all([app.startSleepMonitoring(), app.startSleepMonitoring()])).toEqual([true, true]);
    await play(slept);
    const [one, two] = await Promise.all([app.stopSleepMonitoring(), app.stopSleepMonitoring()]);
    expect(one?.durationMinutes).toBe(300);
    // The very same object: the second tap joins the ending under way and starts none of its own.
    // A third, after it, finds no night and gets null.
    expect(two).toBe(one);
    expect([await app.stopSleepMonitoring(), stored()]).toEqual([null, [["2026-06-08", 300]]]);
  });

  it("with its sounds, for who ended it at once and began anew", async () => {
    vi.setSystemTime(at("2026-06-07T23:00"));
    // A phone takes a moment to hand over its sound.
    let handOver = () => {};
    const handedOver = new Promise<void>((resolve) => {
      handOver = resolve;
    });
    // Just the first switch of the audio mode hangs. The first night is stopped while its
    // microphone is still opening, and its late answer must not disturb the night begun after it.
    vi.spyOn(app.phone.audio, "setMode").mockReturnValueOnce(handedOver as never);
    await app.startSleepMonitoring();
    await settle();
    const ended = app.stopSleepMonitoring();
    await settle();
    const begun = ended.then(app.startSleepMonitoring);
    await settle();
    handOver();
    expect(await begun).toBe(true);
    await play([scene(30, DEEP, "snoring")]);
    expect(app.getMonitoringState()).toMatchObject({ isMonitoring: true, isRecording: true });
    expect((await app.stopSleepMonitoring())?.snoreMinutes).toBeGreaterThan(25);
  });

  it("from the phone's next user, with all that was heard", async () => {
    const { resetLocalAccountData, setResetSteps } = await import("@/features/user/account/accountReset");
    const { voice } = await import("@/features/sound/voice/join");
    // Turns each feature's resets, keyed by phase, into the flat list that the account reset
    // takes; a feature without any adds nothing.
    const steps = [app.sleepMonitor, voice].flatMap(({ reset = {} }) =>
      Object.entries(reset).map(([phase, run]) => ({ name: "sound", phase, run })),
    );
    setResetSteps(steps as Parameters<typeof setResetSteps>[0], (task) => task());
    await lieDown("2026-06-07T23:00", slept);
    expect(await resetLocalAccountData()).toBe(true);
    expect([app.getMonitoringState().isMonitoring, app.getLastSession(), stored()]).toEqual([false, null, []]);
    expect([app.getRecordings(), app.phone.disk.list("file:///phone/cache/")]).toEqual([[], []]);
  });

  it("but not the sounds, when the user takes back what he allowed", async () => {
    await lieDown("2026-06-07T23:00", slept);
    await app.updatePrivacyConsent({ microphoneSnore: false });
    expect(app.getMonitoringState()).toMatchObject({ isMonitoring: true, isRecording: false });
    await play(cycle("snoring"));
    await app.updatePrivacyConsent({ sleepMonitoring: false });
    expect([app.getMonitoringState().isMonitoring, stored()]).toEqual([false, [["2026-06-08", 390]]]);
    // The snoring is undefined and not 0: with the microphone taken back nobody listened, which is
    // not the same as a silent night.
    expect([app.getRecordings(), app.getSleepNight("2026-06-08")?.snoreMinutes]).toEqual([[], undefined]);
    expect(await app.startSleepMonitoring()).toBe(false);
  });
});

it("measures and hears nothing on a locked phone, and goes on when it is opened", async () => {
  await lieDown("2026-06-07T23:00", [...cycle("snoring")]);
  app.phone.lock.close();
  await play([scene(60, DEEP, "snoring")]);
  app.phone.lock.open();
  await play([scene(60, DEEP, "snoring"), scene(150, DEEP)]);
  const session = await app.stopSleepMonitoring();
  // The locked hour is missing: 90 + 60 + 150 = 300 minutes, 45 + 60 + 150 of them deep. The
  // snoring is that of the two scenes heard, 90 + 60, give or take five.
  expect(session).toMatchObject({ durationMinutes: 300, deepSleepMinutes: 255 });
  expect(session?.snoreMinutes).toBeCloseTo(150, -1);
});

it("holds the screen on while it measures, since a locked phone would stop", async () => {
  await lieDown("2026-06-07T23:00", [scene(1, LIGHT)]);
  expect(app.getMonitoringState().isRecording).toBe(true);
  expect([app.phone.screen.isKeptOn(), app.phone.screen.brightness()]).toEqual([true, expect.any(Number)]);

  const [{ noteTouch }, { lendScreen, showNightPage }] = await Promise.all([
    import("@/ui/touches"),
    import("./heldScreen"),
  ]);
  const lights: (number | null)[] = [];
  const look = async () => {
    await settle();
    lights.push(app.phone.screen.brightness());
  };
  noteTouch();
  await look();
  const leave = showNightPage();
  await look();
  leave();
  await look();
  await pass(1);
  await look();
  const giveBack = lendScreen(0.12);
  await pass(1);
  await look();
  giveBack();
  await look();
  // An iPhone's light is that of all apps.
  app.phone.appState.set("background");
  await look();
  await pass(1);
  await look();
  app.phone.appState.set("active");
  await pass(1);
  await look();
  // Null leaves the light to the phone. In order: touched, night page shown, page left, a minute
  // untouched, lent at 0.12, given back, in the background, still there a minute later, and a
  // minute after the return.
  expect(lights).toEqual([null, 0.06, null, 0.06, 0.12, 0.06, null, null, 0.06]);
  await app.stopSleepMonitoring();
  await settle();
  expect([app.phone.screen.isKeptOn(), app.phone.screen.brightness()]).toEqual([false, null]);
});

it("asks nothing of storage and cloud while somebody sleeps, but every five minutes", async () => {
  const { watchStores } = await import("@/core/storeRegistry");
  const sent: string[] = [];
  watchStores({ willStore: async () => true, stored: (domain) => sent.push(domain), lost: async () => undefined });
  const write = vi.spyOn(app.phone.storage.store, "setItem");
  await lieDown("2026-06-07T23:00", [scene(270, LIGHT, "snoring"), scene(30, LIGHT, "door")]);
  // 300 minutes saved every five make 60 savings, each writing the night and its clips: about 120
  // writes. Nothing is sent before the night ends.
  expect([sent, write.mock.calls.length]).toEqual([[], expect.closeTo(120, -1)]);
  await app.stopSleepMonitoring();
  expect(sent.sort()).toEqual(["sleep_audio_clips", "sleep_nights"]);
  expect(app.getRecordings()).toHaveLength(200);
  expect(app.phone.disk.list("file:///phone/cache/")).toHaveLength(200);
  watchStores(undefined);
});
