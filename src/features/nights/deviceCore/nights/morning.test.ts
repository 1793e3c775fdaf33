/*
 * Plays mornings and evenings with scripted devices under a faked clock, from the moment the phone
 * is taken up to the minutes that stand in the store. The beforeEach opens a phone for each test;
 * a test then links devices, sets what their memory holds, and moves the clock with wake. From
 * there either look calls the morning sync directly, or returnToApp lets the app find its own way
 * to the night. Work that waits on a timer moves only while pass advances the time, so it is
 * started without await, given its time, and judged afterwards. Call lists are emptied just before
 * the stretch that they are to prove something about.
 */
import { scriptedNight } from "@tests/devices";
import { BED, NECKLACE, PILLOW, RING, startPhone, wake } from "@tests/kits/devicePhone";
import { beforeEach, expect, it, vi } from "vitest";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

/**
 * The clock is set before the phone starts and the modules are imported, so whatever they read of
 * the time while loading is already the evening before the night of 8 June. onReturn is looked up
 * at each call, which finds a handler that was set later.
 */
async function openPhone() {
  vi.useFakeTimers({ now: new Date("2026-06-07T22:00:00+08:00") });
  const phone = await startPhone();
  const [{ deviceCore }, connect, last, saved, morning, ready] = await Promise.all([
    import("../join"),
    import("../links/connect"),
    import("../links/lastDevice"),
    import("../links/savedDevices"),
    import("./morningSync"),
    import("../links/linkReady"),
  ]);
  return { ...phone, ...connect, ...last, ...saved, ...morning, ...ready, returnToApp: () => deviceCore.onReturn?.() };
}

let phone: Awaited<ReturnType<typeof openPhone>>;
beforeEach(async () => {
  phone = await openPhone();
});

/**
 * The async variant also lets promises settle between timers; a chain of timer, await and timer
 * would stall with the plain one.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
async function link(device: typeof RING) {
  void phone.connectDevice(device);
  await pass(20_000);
}

/** The user takes up the phone; the screen listens for the night as the device's page does. */
async function look(time: string) {
  wake(`2026-06-${time}`);
  const told: number[] = [];
  const sync = phone.maybeMorningSleepSync({ onSynced: (minutes) => told.push(minutes) });
  // Must come before the await below: a sync that waits on a faked timer would otherwise never
  // end. The first element of the answer says whether a night is there, those after it are what
  // onSynced told. [true] alone is thus a night known already.
  await pass(10_000);
  return [await sync, ...told];
}
/** Last night as the ring would tell it at this time. */
const nightUntil = (time: string, totalMinutes: number) => {
  const endTimeMs = Date.parse(`2026-06-${time}+08:00`);
  return {
    ...scriptedNight("2026-06-08", totalMinutes),
    endTimeMs,
    sleepDayMs: endTimeMs,
    startTimeMs: endTimeMs - 6e7 / 2,
  };
};

it("fetches a night that goes on after an early look, tells it once and again when it has grown", async () => {
  const before = scriptedNight("2026-06-07", 400);
  phone.ring.nights = [before];
  await link(RING);
  // One minute before the window opens at five. The look at 05:08 is inside it, but the ring still
  // knows the older night only.
  expect(await look("08T04:59")).toEqual([false]);
  expect(await look("08T05:08")).toEqual([false]);
  expect(phone.minutes()).toEqual({ "2026-06-07": 400 });
  phone.ring.nights = [nightUntil("08T05:05", 330), before];
  // The night ended five minutes ago, less than the 30 of UP_FOR_GOOD_MS, so the mark keeps 330
  // behind its date and stays open. That 330 keeps the look at 05:20 from telling it again.
  expect(await look("08T05:10")).toEqual([true, 330]);
  expect(await look("08T05:20")).toEqual([true]);
  phone.ring.nights = [];
  // The stored night ended 2 h 45 min ago, but the ring told nothing this time and nothing has
  // grown. Closing the mark here would lose the 470 minutes that follow.
  expect(await look("08T07:50")).toEqual([true]);
  phone.ring.nights = [nightUntil("08T08:00", 470), before];
  expect(await look("08T08:10")).toEqual([true, 470]);
  // 31 minutes after the end the ring repeats the same night, which makes it whole: the mark loses
  // its number, and the next look asks no more.
  expect(await look("08T08:31")).toEqual([true]);
  expect(await look("08T08:40")).toEqual([false]);
  expect(phone.minutes()).toEqual({ "2026-06-07": 400, "2026-06-08": 470 });
});

it("waits for the night of who dozed off the evening before", async () => {
  const [startTimeMs, endTimeMs] = [Date.parse("2026-06-07T19:30+08:00"), Date.parse("2026-06-07T20:50+08:00")];
  const doze = { totalMinutes: 80, startTimeMs, endTimeMs, sleepDayMs: endTimeMs };
  phone.ring.nights = [doze];
  await link(RING);
  // If the 80 minutes passed for last night, they would be whole, over ten hours after their end,
  // and the closed mark would keep the 440 from being fetched.
  expect(await look("08T07:10")).toEqual([false]);
  phone.ring.nights = [scriptedNight("2026-06-08", 440), doze];
  expect(await look("08T07:50")).toEqual([true, 440]);
});

it("finds last night though the link itself brought it, and nothing new in a ring that only repeats an old one", async () => {
  phone.ring.nights = [scriptedNight("2026-06-07", 400)];
  await link(RING);
  wake("2026-06-08T07:30");
  phone.ring.nights = [scriptedNight("2026-06-08", 440), ...phone.ring.nights];
  // The night reaches the store over the link, without a morning sync, so no mark knows of it. The
  // look then finds it there and tells it, though the ring's memory is empty by now.
  phone.ring.sendNights();
  await pass(1000);
  phone.ring.nights = [];
  expect(await look("08T07:31")).toEqual([true, 440]);
  expect(await look("09T07:30")).toEqual([false]);
  phone.ring.nights = [scriptedNight("2026-06-08", 440)];
  expect(await look("09T07:40")).toEqual([false]);
});

it("has last night of a wearable that becomes the main device in the evening, unless that costs a sleeper the pillow", async () => {
  const { fetchChosenNight } = await import("./owedNight");
  const choose = async () => {
    void fetchChosenNight();
    // As long as the limits for linking (30 s) and for reading (60 s) together. At 21:00 the
    // morning window is closed, but a night fetched for a newly chosen device doesn't depend on
    // it.
    await pass(90_000);
    return phone.minutes()["2026-06-08"];
  };
  await link(NECKLACE);
  await link(RING);
  await link(PILLOW);
  phone.necklace.nights = [scriptedNight("2026-06-08", 430)];
  wake("2026-06-08T21:00");
  await phone.setPrimaryDevice(NECKLACE.adapterId, NECKLACE.deviceId);
  phone.pillow.isLainOn = true;
  expect(await choose()).toBeUndefined();
  phone.pillow.isLainOn = false;
  expect([await choose(), phone.pillow.isLinked()]).toEqual([430, true]);
});

it("leaves the ring in peace once the user has turned its data off", async () => {
  await link(RING);
  await phone.updatePrivacyConsent({ deviceHealthData: true });
  await phone.updatePrivacyConsent({ deviceHealthData: false });
  phone.ring.nights = [scriptedNight("2026-06-08")];
  phone.ring.calls.length = 0;
  // The elements are evaluated from left to right, so minutes and calls are read after the look
  // has ended. Without consent isDue refuses before it checks the link, hence not a single call to
  // the ring.
  expect([await look("08T07:30"), phone.minutes(), phone.ring.calls]).toEqual([[false], {}, []]);
});

it("brings last night by itself once the ring can be reached again", async () => {
  await link(RING);
  phone.ring.dropLink();
  phone.ring.isInReach = false;
  phone.ring.nights = [scriptedNight("2026-06-08")];
  wake("2026-06-08T07:30");
  void phone.returnToApp();
  await pass(60_000);
  expect(phone.minutes()).toEqual({});
  phone.ring.isInReach = true;
  void phone.returnToApp();
  await pass(60_000);
  expect(phone.minutes()).toEqual({ "2026-06-08": 440 });
  // The window is still open at this hour, so the false comes from the closed mark.
  expect(await phone.shouldRunMorningSleepSync()).toBe(false);
});

it("fetches the ring's night after the pillow's, and leaves the pillow as the device to come back to", async () => {
  await link(RING);
  await link(PILLOW);
  phone.ring.nights = [scriptedNight("2026-06-08")];
  phone.pillow.extra = { snoreTimes: 12, stopTimes: 30, reports: [{ endTime: Date.parse("2026-06-08T06:00+08:00") }] };
  wake("2026-06-08T03:00");
  void phone.returnToApp();
  await pass(60_000);
  expect(phone.manager.getActiveAdapter()?.id).toBe(PILLOW.adapterId);
  phone.pillow.dropLink();
  wake("2026-06-08T07:30");
  void phone.returnToApp();
  await pass(60_000);
  expect(phone.minutes()).toEqual({ "2026-06-08": 440 });
  expect((await phone.getLastConnectedDevice())?.adapterId).toBe(PILLOW.adapterId);
  expect([phone.manager.getActiveAdapter()?.id, phone.pillow.isLinked()]).toEqual([PILLOW.adapterId, true]);
});

it("reads a pillow in reach once after the ring, which stays linked and in use", async () => {
  await phone.updatePrivacyConsent({ deviceHealthData: true });
  await link(PILLOW);
  await link(RING);
  expect(phone.pillow.isLinked()).toBe(false);
  phone.ring.nights = [scriptedNight("2026-06-08")];
  // askPillow takes the larger count, 12 of 12 and 3. The night ended 50 minutes before the look
  // at 07:30, so it is whole at the first reading.
  phone.pillow.extra = { snoreTimes: 12, stopTimes: 3, reports: [{ endTime: Date.parse("2026-06-08T06:40+08:00") }] };
  phone.ring.calls.length = 0;
  wake("2026-06-08T07:30");
  void phone.returnToApp();
  await pass(60_000);
  // Both devices write to one night: the minutes are the ring's, the snoring the pillow's.
  expect(phone.getSleepNight("2026-06-08")).toMatchObject({ durationMinutes: 440, snoreEvents: 12 });
  expect([phone.manager.getActiveAdapter()?.id, phone.ring.isLinked(), phone.pillow.isLinked()]).toEqual([
    RING.adapterId,
    true,
    false,
  ]);
  // readBeside clears the way for other nearby devices with beforeConnectForAdapter, but not for
  // one that counts snoring. That is what spares the ring's link here.
  expect(phone.ring.calls.filter((call) => /drop|disconnect/.test(call))).toEqual([]);
  phone.pillow.calls.length = 0;
  // Two hours on, the pause of one hour between tries has run out, so only the pillow's closed
  // mark can keep it from being linked again.
  wake("2026-06-08T09:30");
  void phone.returnToApp();
  await pass(60_000);
  expect(phone.pillow.calls.filter((call) => call.includes(" connect "))).toEqual([]);
});

it("fetches the ring's night each morning, though the bed was used last, and leaves the bed in use", async () => {
  await link(RING);
  await link(BED);
  for (const date of ["2026-06-08", "2026-06-09", "2026-06-10"]) {
    // The older nights stay in the list, as a ring repeats its memory. Each must keep its own date
    // and its 440 minutes.
    phone.ring.nights = [scriptedNight(date), ...phone.ring.nights];
    wake(`${date}T07:30`);
    void phone.returnToApp();
    await pass(60_000);
  }
  expect(phone.minutes()).toEqual({ "2026-06-08": 440, "2026-06-09": 440, "2026-06-10": 440 });
  expect([phone.manager.getActiveAdapter()?.id, phone.ring.isLinked()]).toEqual([BED.adapterId, false]);
  // Without the bed the ring itself comes into use.
  await phone.removeSavedDevice(BED);
  phone.ring.nights = [scriptedNight("2026-06-11"), ...phone.ring.nights];
  wake("2026-06-11T07:30");
  void phone.returnToApp();
  await pass(60_000);
  expect([phone.manager.getActiveAdapter()?.id, phone.minutes()["2026-06-11"]]).toEqual([RING.adapterId, 440]);
});

it("costs nobody the snore pillow while he lies on it, and gives its link back after the ring's night", async () => {
  await link(RING);
  await link(PILLOW);
  phone.ring.nights = [scriptedNight("2026-06-08")];
  phone.pillow.isLainOn = true;
  phone.pillow.calls.length = 0;
  wake("2026-06-08T07:10");
  void phone.returnToApp();
  // While he lies there, fetchOwedNight only sets a timer for another look in a minute. Nobody
  // returns to the app again before the ring is tried, so that timer alone has to notice that he
  // got up.
  await pass(5 * 60_000);
  expect([phone.minutes(), phone.pillow.calls.filter((call) => call.endsWith("drop"))]).toEqual([{}, []]);
  // He gets up with the app open; the ring lies in another room.
  phone.pillow.isLainOn = false;
  phone.ring.isInReach = false;
  await pass(2 * 60_000);
  expect([phone.minutes(), phone.pillow.calls.includes("pillow drop"), phone.pillow.isLinked()]).toEqual([
    {},
    true,
    true,
  ]);
  phone.ring.isInReach = true;
  // The failed try fell between 07:15 and 07:17. For an hour after it the pillow's link may not be
  // given up again; at 08:30 that hour is over.
  wake("2026-06-08T08:30");
  void phone.returnToApp();
  await pass(60_000);
  expect([phone.minutes(), phone.pillow.isLinked()]).toEqual([{ "2026-06-08": 440 }, true]);
});

it("takes over a ring that is still linked, but not the ring of the phone's former user", async () => {
  await link(NECKLACE);
  await link(RING);
  await phone.changeAccount();
  await pass(20_000);
  phone.ring.nights = [scriptedNight("2026-06-08")];
  phone.ring.linkBeforeStart();
  wake("2026-06-08T07:30");
  void phone.returnToApp();
  phone.ring.sendNights();
  await pass(60_000);
  // The ring is linked and even sends its night, but this account hasn't added it: it must neither
  // come into use nor have anything filed.
  expect([phone.manager.getActiveAdapter(), phone.minutes()]).toEqual([null, {}]);
  await phone.addUserDevice(RING);
  phone.ring.calls.length = 0;
  void phone.returnToApp();
  await pass(60_000);
  expect(phone.minutes()).toEqual({ "2026-06-08": 440 });
  // The link from before the start is adopted, so no new connect may appear among the calls since
  // the ring was added.
  expect(phone.ring.calls.filter((call) => call.includes(" connect "))).toEqual([]);
});

it("asks for an answer in the morning, or for a sync, by what can still tell the night", async () => {
  await phone.updatePrivacyConsent({ deviceHealthData: true });
  wake("2026-06-08T07:30");
  phone.pillow.extra = { snoreTimes: 12, stopTimes: 3 };
  await link(PILLOW);
  const prompts = () => {
    const { shouldPromptCheckIn, shouldPromptSync } = phone.buildConsumptionSleepState();
    return { shouldPromptCheckIn, shouldPromptSync };
  };
  expect(phone.getSleepNight("2026-06-08")?.snoreEvents).toBe(12);
  expect(prompts()).toEqual({ shouldPromptCheckIn: true, shouldPromptSync: false });
  await phone.addUserDevice(RING);
  // The ring is only saved here, never linked. That it could still tell the minutes, which the
  // pillow's counts don't give, is enough to ask for a sync and not for an answer.
  expect(prompts()).toEqual({ shouldPromptCheckIn: false, shouldPromptSync: true });
});

// The scripts are functions because the table is built before beforeEach has set phone. They run
// after linking, so that a device falls silent only once its link stands.
it.each<[string, typeof RING | null, () => unknown, boolean]>([
  ["without a device", null, () => {}, false],
  ["while its SDK says so", RING, () => {}, true],
  ["not while its SDK gives no answer", RING, () => Object.assign(phone.ring, { isMute: true }), false],
  [
    "not a bed that was last heard long ago",
    BED,
    () => Object.assign(phone.bed.adapter, { isSensorLive: () => false }),
    false,
  ],
])("takes a link for ready: %s", async (_name, device, script, expected) => {
  if (device) await link(device);
  script();
  const answer = phone.ensureDeviceLinkReady(1500);
  // Exactly the time handed to ensureDeviceLinkReady: even a mute SDK must have led to an answer
  // by then, or the await below would hang.
  await pass(1500);
  expect(await answer).toBe(expected);
});
