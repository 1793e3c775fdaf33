/*
 * Runs the pillow's family within the app's shared device code, against a simulated phone with a
 * pillow and a ring. The tests fill the pillow's memory, drop its link or take SDK methods away,
 * and let simulated time pass. They then look at what the rest of the app would see: the live
 * snapshot through shown, the stored nights through snored, and the log of calls that reached the
 * pillow. The app is opened anew before each test.
 */
import { openPhone, outcome, pass } from "@tests/kits/wearablePhone";
import { beforeEach, describe, expect, it, vi } from "vitest";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const PILLOW = { adapterId: "snore-pillow", deviceId: "F8346DEE858A" };
/**
 * Stands for whatever else the user may wear: connecting it tests whether the pillow keeps its
 * link.
 */
const RING = { adapterId: "crp-smart-ring", deviceId: "A1:B2:C3:D4:E5:F6" };
const at = (time: string) => Date.parse(`2026-06-${time}+08:00`);

async function openApp() {
  const app = await openPhone(({ pillow, ring }) => {
    pillow.isInReach = true;
    ring.isInReach = true;
  });
  // Imported after the phone is set up, not at the top of the file, and then merged into one
  // object together with the phone's own helpers.
  const modules = await Promise.all([
    import("./family"),
    import("./pillowNative"),
    import("@/features/nights/deviceCore/links/reconnect"),
    import("@/features/nights/deviceCore/nights/morningSync"),
    import("@/features/nights/deviceCore/scan/scan"),
    import("@/features/nights/devices/userDevices"),
    import("@/features/nights/sleep/historyClear"),
    import("@/platform/kv"),
  ]);
  const [{ pillowFamily }, native, reconnect, morning, scan, devices, clear, { kv }] = modules;
  // The shared code knows the pillow only from here on; without this no connection to it could be
  // made.
  app.registerDeviceFamilies([pillowFamily]);
  return {
    ...app,
    ...native,
    ...reconnect,
    ...morning,
    ...scan,
    ...devices,
    ...clear,
    kv,
    pillow: app.phone.pillow,
    ring: app.phone.ring,
  };
}

let app: Awaited<ReturnType<typeof openApp>>;
beforeEach(async () => {
  app = await openApp();
});

/**
 * Checks its own success, so that a test can't go on with a connection that failed. The pillow is
 * the default.
 */
const link = async (device = PILLOW) => expect(await outcome(app.connectDevice(device), 25_000)).toBe("done");
/**
 * Empty rather than undefined while no device has told anything.
 */
const shown = () => app.currentLiveSensor().snapshot.extra ?? {};
/**
 * Night date to snores, as stored: unlike shown, it covers all nights.
 */
const snored = () => Object.fromEntries(app.getSleepNightsSync().map((night) => [night.nightDate, night.snoreEvents]));
/**
 * One number for each hour; at most 2 vibrations an hour, so hours(3, 0, 5, 2) has 10 snores and 6
 * vibrations.
 */
const hours = (...snores: number[]) => snores.map((snore) => ({ snore, stop: Math.min(snore, 2) }));

it("adds up a night of eight pieces across midnight, and leaves the one before it alone", async () => {
  app.pillow.sleep(at("07T06:40"), hours(40, 50));
  // Eight hours up to 06:40 begin at 22:40 on the day before, and still belong to one night.
  app.pillow.sleep(at("08T06:40"), hours(3, 0, 5, 2, 7, 1, 4, 6));
  await link();
  // The list holds the pieces of both nights, 2 + 8, while the figures below are those of the
  // newest alone.
  expect(shown().reports).toHaveLength(10);
  expect(shown()).toMatchObject({ snoreTimes: 28, stopTimes: 13, moveTimes: 232, snoreMinutes: 0.9 });
  // 40 + 50 snores for the older night, which must not flow into the 28 of the newer one.
  expect(snored()).toEqual({ "2026-06-07": 90, "2026-06-08": 28 });
});

it("is taken over after the app's restart, and shares its night with the ring's sleep", async () => {
  app.ring.sleep(at("08T06:40"), 440);
  app.pillow.sleep(at("08T06:40"), hours(3, 0, 5, 2));
  await Promise.all([app.addUserDevice(RING), app.addUserDevice(PILLOW)]);
  // Linked before the app looks, as after a restart that the link has outlived.
  app.pillow.link();
  await outcome(app.connectLastDevice(), 5000);
  expect(app.getDevice()).toMatchObject({ id: PILLOW.adapterId, mac: PILLOW.deviceId, connected: true });
  // The whole log: settings are written and read, but no connection is made.
  expect(app.pillow.calls()).toEqual(["intervention false", "getSettings"]);
  const counted: number[] = [];
  expect(await outcome(app.maybeMorningSleepSync({ onSynced: (count) => counted.push(count) }))).toBe(true);
  await outcome(app.resumeDevices(), 60_000);
  expect(counted).toEqual([10]);
  // One night from two sources: the length comes from the ring, the snores and vibrations from the
  // pillow.
  expect(app.getSleepNightsSync()).toMatchObject([
    { nightDate: "2026-06-08", durationMinutes: 440, snoreEvents: 10, pillowStopEvents: 6 },
  ]);
});

it("tells its memory once, though it takes long and is asked again meanwhile", async () => {
  app.pillow.sleep(at("07T06:40"));
  app.pillow.sleep(at("08T06:40"), hours(3, 0, 5, 2));
  // Stretches the transfer, so that further pulls fall into it.
  app.pillow.burstMs = 1000;
  await link();
  const asked = app.pillow.calls().length;
  // Twelve pulls in six pairs lead to one request: singleFlight joins those that overlap, and a
  // memory told within the last 20 seconds is not asked for again.
  for (let poll = 0; poll < 6; poll += 1) await outcome(Promise.all([app.pullLastData(), app.pullLastData()]), 8000);
  expect(shown()).toMatchObject({ snoreTimes: 10, moveTimes: 116 });
  expect(app.pillow.calls().slice(asked)).toEqual(["syncHistory"]);
});

it("is not done in the morning with an older night, or while it gives no answer", async () => {
  app.pillow.sleep(at("07T06:40"));
  await link();
  const sync = () => outcome(app.maybeMorningSleepSync());
  // The pillow answers, but with the night before last: the sync counts as not done and stays due.
  expect([await sync(), await app.shouldRunMorningSleepSync()]).toEqual([false, true]);
  app.pillow.sleep(at("08T06:40"));
  // Last night is there now, but the pillow keeps silent, which must not count as done either.
  app.pillow.isMute = true;
  expect([await sync(), await app.shouldRunMorningSleepSync()]).toEqual([false, true]);
  app.pillow.isMute = false;
  expect([await sync(), await app.shouldRunMorningSleepSync()]).toEqual([true, false]);
});

it("brings last night to who takes up the phone only in the evening, and keeps it over a power cut", async () => {
  app.pillow.sleep(at("08T06:40"), hours(3, 0, 5));
  app.pillow.sleep(at("08T22:00"), hours(1));
  await pass(at("08T22:10") - Date.now());
  await link();
  // The snore of 22:00 already belongs to the coming night, so that last night's 3 + 0 + 5 stay
  // apart from it.
  const told = { "2026-06-08": 8, "2026-06-09": 1 };
  expect([shown().snoreTimes, snored()]).toEqual([1, told]);
  // A power cut empties the pillow's memory and takes its clock back to nothing.
  Object.assign(app.pillow, { hours: [], startedAt: 0 });
  await pass(at("08T23:10") - Date.now());
  app.pillow.sleep(at("08T23:00"), hours(0));
  await outcome(app.pullLastData());
  // The snapshot follows the pillow down to 0, but the stored night keeps its 1: a poorer telling
  // must not replace a richer one.
  expect([shown().snoreTimes, snored()]).toEqual([0, told]);
});

it("takes no half history for a whole one when the link is lost in the middle", async () => {
  app.pillow.sleep(at("07T06:40"));
  app.pillow.sleep(at("08T06:40"), hours(3, 0, 5, 2));
  await link();
  app.pillow.sleep(at("08T07:40"), hours(9));
  const pull = app.pullLastData();
  // Long enough for the transfer to begin, too short for it to end.
  await pass(300);
  app.pillow.dropLink();
  // The pull ends at once when the link goes, and without a failure for its caller.
  expect(await outcome(pull, 10)).toBe("done");
  await pass(5000);
  // The new link can't fetch the history, so whatever is shown must be from before the loss: 10
  // snores, with no part of the 9 that were under way.
  app.pillow.missing = ["syncHistory"];
  await link();
  expect([shown().snoreTimes, snored()]).toEqual([10, { "2026-06-07": 25, "2026-06-08": 10 }]);
  app.pillow.missing = [];
  await outcome(app.pullLastData());
  expect(shown()).toMatchObject({ snoreTimes: 19 });
  // With the method back the whole night comes: 10 + 9.
  expect(snored()).toEqual({ "2026-06-07": 25, "2026-06-08": 19 });
});

it("writes a night once, however long somebody lies on the pillow", async () => {
  app.pillow.sleep(at("08T06:40"));
  app.pillow.isLainOn = true;
  await link();
  const written = vi.spyOn(app.kv, "setItem");
  async function lie() {
    await outcome(app.pullLastData());
    // The first pull may still store something; what counts are the writes after it.
    written.mockClear();
    // A minute is beyond the 20 seconds for which a told memory counts as fresh, so the pillow is
    // really asked again.
    await pass(60_000);
    for (let poll = 0; poll < 5; poll += 1) await outcome(app.pullLastData());
    // The keys rather than their number, so that a failure names what was written.
    return [shown().inBed, snored(), written.mock.calls.map(([key]) => key)];
  }
  expect(await lie()).toEqual([true, { "2026-06-08": 25 }, []]);
  // What the user has deleted stays so, though the pillow goes on telling it. After that, snoring alone makes no night.
  await outcome(app.clearLocalSleepHistory());
  expect(await lie()).toEqual([true, {}, []]);
  app.pillow.sleep(at("08T10:40"), hours(3));
  // Moves past the new hour of snoring, so that it lies in the past when the pillow tells it.
  await pass(at("08T11:00") - Date.now());
  expect(await lie()).toEqual([true, {}, []]);
});

it("finds a second pillow beside the saved one, each once", async () => {
  // The link comes first: this scan has to run beside it.
  await link();
  app.pillow.neighbours = ["F8:34:6D:EE:00:02"];
  const seen = vi.fn();
  const found = await outcome(app.startBleScan(seen, 5000, { adapterIds: [PILLOW.adapterId] }));
  // The result lists the neighbour alone, though the callback below is called twice in all.
  expect(found).toMatchObject([{ deviceId: "F8:34:6D:EE:00:02", name: "SNORE", rssi: -58 }]);
  expect(seen.mock.calls.map(([hit]) => hit.name)).toEqual(["SNORE", "SNORE"]);
  // The scan beside a pillow stops other activity but does not drop this link.
  expect(app.pillow.isLinked()).toBe(true);
});

it("never tells one pillow's night as another's", async () => {
  app.pillow.sleep(at("08T06:40"));
  await link();
  // Another pillow with an empty memory that can't tell its history: nothing would overwrite the
  // first one's reports, so they must be held back by their address.
  Object.assign(app.pillow, { mac: "F8:34:6D:EE:00:02", hours: [], startedAt: 0, missing: ["syncHistory"] });
  await link({ ...PILLOW, deviceId: "F8346DEE0002" });
  expect([app.getDevice().mac, shown().snoreTimes, shown().reports]).toEqual(["F8346DEE0002", 0, []]);
});

describe("helps against snoring on", () => {
  // The last word the pillow was given on whether the app answers snoring; undefined if there was
  // none.
  const told = () => app.pillow.calls().findLast((call) => call.startsWith("intervention"));
  const together = () => [app.getDevice().id, app.pillow.isLinked(), told()];
  // The ring is the current device while the pillow stays linked behind it, with its guard on.
  const BOTH = [RING.adapterId, true, "intervention true"];

  it("though somebody looks at his ring", async () => {
    await outcome(app.watchForTakenPillows());
    await link();
    await link(RING);
    await pass(60_000);
    // Without the guard the pillow has no reason to stay, and is let go for the ring.
    expect(together()).toEqual([RING.adapterId, false, "intervention false"]);
    for (const time of ["08T17:00", "08T22:00"]) {
      await pass(at(time) - Date.now());
      await link();
      // The one difference from the round above: now the same change to the ring must leave the
      // pillow linked.
      await outcome(app.pillowNative.setAutoInterventionEnabled(true));
      await link(RING);
      await pass(60_000);
      expect(together()).toEqual(BOTH);
    }
  });

  it("from the evening's start on, though another device was used last", async () => {
    await link();
    await outcome(app.pillowNative.setAutoInterventionEnabled(true));
    await link(RING);
    await outcome(app.resumeDevices(), 60_000);
    // At this hour the guard alone does not bring the pillow back; the same call at 21:00 does.
    expect(app.pillow.isLinked()).toBe(false);
    await pass(at("08T21:00") - Date.now());
    await outcome(app.resumeDevices(), 60_000);
    expect(together()).toEqual(BOTH);
  });
});

it("leaves a linked pillow alone that isn't this user's", async () => {
  app.pillow.sleep(at("08T06:40"));
  // Linked to the phone but not among the saved devices: resuming must neither take it over nor
  // store its night.
  app.pillow.link();
  await outcome(app.resumeDevices());
  await pass(5000);
  expect([app.getDevice().id, shown(), snored()]).toEqual(["", {}, {}]);
});

it("takes commands, and what it can't do says so", async () => {
  const send = (capability: "vibration" | "sleep_aid" | "heating", action?: "on" | "off" | "set", params = {}) =>
    outcome(app.sendDeviceControl({ capability, action, params }));
  await link();
  // Leaves out what the connection itself has sent.
  const before = app.pillow.calls().length;
  await send("vibration", "set", { level: 7 });
  // Without an action it is a trial, at the level set just before: "vibrate 7".
  await send("vibration");
  await send("vibration", "off");
  await send("sleep_aid", "set", { snoreSensitivity: 8 });
  const commands = app.pillow.calls().slice(before);
  // History requests may come in between and are not the subject here. Off becomes level 1 rather
  // than 0, and the sensitivity goes out together with the noise value of 5, which was not
  // touched.
  expect(commands.filter((call) => call !== "syncHistory")).toEqual([
    "vibration 7",
    "vibrate 7",
    "vibration 1",
    "sensitivity 8 5",
  ]);
  expect(shown()).toMatchObject({ vibrationLevel: 1, snoreSensitivity: 8, noiseSensitivity: 5 });
  expect(await send("heating")).toBe("枕头不支持: heating");
  // The same command as before, now refused for want of a link and not for want of the ability.
  app.pillow.dropLink();
  expect(await send("vibration")).toBe("枕头未连接");
});

it("answers snoring by itself only where the user wants it, after each link anew", async () => {
  const saved = () => app.kv.getItem("@velmo/pillow_auto_intervention");
  await link();
  await outcome(app.pillowNative.setAutoInterventionEnabled(true));
  await outcome(app.disconnectDevice());
  await link();
  // Off at the first link, on by the user, and on again at the second link from what was saved.
  expect([await saved(), app.pillow.calls().filter((call) => call.startsWith("intervention"))]).toEqual([
    "1",
    ["intervention false", "intervention true", "intervention true"],
  ]);
  await outcome(app.pillowNative.setAutoInterventionEnabled(false));
  app.pillow.dropLink();
  // The pillow can't be reached, so the wish is refused. Neither the saved value nor the state in
  // memory may claim otherwise.
  expect(await outcome(app.pillowNative.setAutoInterventionEnabled(true))).toBe("NOT_CONNECTED");
  expect([await saved(), app.pillowNative.isAutoInterventionEnabled()]).toEqual(["0", false]);
});

it("is on guard again after its output was stopped, though the link is lost in between", async () => {
  await link();
  await outcome(app.pillowNative.setAutoInterventionEnabled(true));
  await outcome(app.pillowNative.stopDeviceOutput());
  expect(app.pillow.isOnGuard()).toBe(true);

  // Not awaited, so that the link can be lost before it is through; the catch keeps its failure
  // from being reported as unhandled.
  app.pillowNative.stopDeviceOutput().catch(() => undefined);
  // Just past the pillow's first answer: the output is stopped and the guard is not yet back.
  // Losing the link here is the hard case, since the new link has to restore it.
  await pass(app.pillow.answerMs + 50);
  expect(app.pillow.isOnGuard()).toBe(false);
  app.pillow.dropLink();
  await pass(1000);
  app.pillow.link();
  await pass(1000);
  expect(app.pillow.isOnGuard()).toBe(true);
});

it("does without whatever the SDK of a build lacks", async () => {
  const { module } = app.pillow;
  // Takes away all but what is needed to start, connect and listen; each other method must be
  // treated as optional.
  app.pillow.missing = Object.keys(module() ?? {}).filter((name) => !["init", "connect", "addListener"].includes(name));
  await link();
  // Defaults stand in for what can't be read.
  expect(shown()).toMatchObject({ snoreTimes: 0, vibrationLevel: 1, reports: [] });
  await outcome(app.pillowNative.refreshCachedState());
  expect(await outcome(app.pillowNative.setStreamMode(2))).toBe(2);
  expect(await outcome(app.pillowNative.getConnectedMac())).toBe("done");
  await outcome(app.disconnectDevice());

  // Now the whole module is gone: the family offers no adapter, and the connection fails with a
  // text for the user.
  app.pillow.isInstalled = false;
  expect(await outcome(app.connectDevice(PILLOW))).toBe("当前版本不支持这款设备");
  expect(app.getDevice().connected).toBe(false);
});
