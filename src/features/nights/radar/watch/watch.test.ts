/*
 * Plays whole nights through the app on a simulated phone with a radar and a ring, and checks what
 * is stored and which alerts appear at which minute. A test opens the app, changes the state of
 * the radar, and then lets time run with until or pass, since readings, loss timers and alerts
 * come about only as the clock moves. A second openApp within one test stands for a restart: it
 * finds the same stored nights, but its list of notifications starts empty.
 */
import { openPhone, outcome, pass } from "@tests/kits/wearablePhone";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { shanghaiClock } from "@/core/time";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});
/**
 * The storage of the simulated phone hangs on globalThis, where it outlasts an app opened within
 * the test. A new map before each test keeps the tests apart.
 */
const disks = globalThis as { phoneDisk?: Map<string, Map<string, unknown>> };
beforeEach(() => {
  disks.phoneDisk = new Map();
});
afterEach(() => {
  vi.useRealTimers();
  disks.phoneDisk = undefined;
});

const MAC = "246F28ABC61A";
const RADAR = { adapterId: "radar-bio", deviceId: MAC };
const NIGHT = "2026-06-09";

/** Times before noon are those of the morning after. */
const timeOf = (clock: string) => `2026-06-0${clock > "12" ? 8 : 9}T${clock}:00+08:00`;

/** The app with its watch, beside a linked radar. What the phone keeps outlives it. */
async function openApp(clock: string, isLinked = false) {
  // With isLinked the radar is linked before the app starts, as when a link has outlasted the app.
  const app = await openPhone(({ radar, ring }) => {
    radar.isInReach = true;
    ring.isInReach = true;
    radar.room = "nobody";
    if (isLinked) Object.assign(radar, { room: "somebody" }).link();
  }, timeOf(clock));
  const [
    { radar: feature },
    { notifications: notices },
    { radarFamily },
    session,
    alerts,
    nights,
    summary,
    prefs,
    account,
    { phone },
  ] = await Promise.all([
    import("../join"),
    import("@/features/user/notifications/join"),
    import("../family"),
    import("./session"),
    import("./localAlerts"),
    import("./localNights"),
    import("./summary"),
    import("@/features/user/notifications/prefs"),
    import("@/features/user/account/accountReset"),
    import("@simulator/phone"),
  ]);
  app.registerDeviceFamilies([radarFamily]);
  // The session has to listen before the device is connected, or it would miss the event that
  // tells of the new link.
  session.ensureRadarBleSession();
  // At its start the app takes some seconds to look for its devices.
  await pass(3000);
  await outcome(app.connectDevice(RADAR), 10_000);
  const { radar, notifications } = phone;
  // Gives each notification as its kind and its minute in Shanghai time, such as "fall 6:30", with
  // the oldest first.
  const told = () =>
    notifications
      .shown()
      .map(({ data, arrivedAt }) => {
        const { hour, minute } = shanghaiClock(arrivedAt);
        return `${data.kind} ${hour}:${String(minute).padStart(2, "0")}`;
      })
      .reverse();
  return {
    ...app,
    ...session,
    ...alerts,
    ...nights,
    ...summary,
    ...prefs,
    ...account,
    feature,
    notices,
    radar,
    notifications,
    told,
  };
}

/** The radar tells every second; what waits for the phone's storage is let through every ten. */
async function until(clock: string): Promise<void> {
  const end = Date.parse(timeOf(clock));
  while (Date.now() < end) {
    // The last step is cut short so that the clock stops exactly at the end. pass(0) then lets
    // pending promises go on before the next step.
    vi.advanceTimersByTime(Math.min(10_000, end - Date.now()));
    await pass(0);
  }
}

it("keeps a whole night: bathroom, a link lost for hours, a fall, a killed app", async () => {
  let app = await openApp("22:00");
  await until("23:30");
  app.radar.room = "somebody";
  await until("03:00");
  app.radar.room = "nobody";
  await until("03:02");
  app.radar.room = "somebody";
  await until("04:00");
  app.radar.goAway();
  await until("06:00");
  app.radar.isInReach = true;
  await until("06:30");
  app.radar.fall();
  await until("06:50");
  // The two minutes in the bathroom raise nothing. The link is lost at 4:00 and told after twelve
  // seconds, so within the same minute, and just once in two hours.
  expect(app.told()).toEqual(["disconnect 4:00", "fall 6:30"]);

  // The app starts anew with the radar still linked and somebody in bed.
  app = await openApp("06:55", true);
  await until("07:10");
  expect(app.told()).toEqual([]);
  // The id is given in lower case with colons, yet has to find the night kept under the bare
  // upper-case digits.
  const night = await app.getRadarLocalNight("24:6f:28:ab:c6:1a", NIGHT);
  const found = app.summarizeRadarLocalNight(night?.samples ?? []);
  // 23:30 to 3:00, 3:02 to 4:00, 6:00 to 6:50, 6:55 to 7:10, but for the last minute before the end of the app.
  const there = 210 + 58 + 50 + 15;
  expect(found?.inBedMinutes).toBeGreaterThanOrEqual(there - 2);
  expect(found?.inBedMinutes).toBeLessThanOrEqual(there);
  expect(found).toMatchObject({ outBedCount: 1, scoreNote: expect.stringContaining("估算") });
  // The 11 stands over the stretches in which nothing was heard: two hours without a link, then
  // the gap around the restart. Only the stretches next to the end of the first app have loose
  // lengths, as its last samples may not have been stored.
  expect(found?.segments.map(({ inBed, start, end }) => [inBed, Math.round((end - start) / 60_000)])).toEqual([
    [0, 90],
    [1, 210],
    [0, 2],
    [1, 58],
    [11, 120],
    [1, expect.any(Number)],
    [11, expect.any(Number)],
    [1, 15],
  ]);
  // The samples from before midnight, after it and after the restart all belong to one night.
  expect(await app.listRadarLocalNights()).toHaveLength(1);
}, 60_000);

it("tells of somebody who got up and didn't come back, not of an evening in the living room", async () => {
  const app = await openApp("20:50");
  app.radar.room = "somebody";
  await until("20:55");
  // This absence lasts more than two and a half hours of the evening, and must not raise an alert.
  app.radar.room = "nobody";
  await until("23:30");
  app.radar.room = "somebody";
  await until("01:00");
  // On its way to "nobody" the radar thinks it over.
  app.radar.room = "analysing";
  await pass(3000);
  app.radar.room = "nobody";
  await until("01:25");
  // The absence begins at 1:00 and is told after about three minutes, then every nine while it
  // lasts.
  expect(app.told()).toEqual(["off_bed 1:03", "off_bed 1:12", "off_bed 1:21"]);
  app.radar.room = "somebody";
  await until("06:40");
  app.radar.room = "nobody";
  await until("07:55");
  // The first three alerts are cut off. The absence from 6:40 on is told once, though it lasts
  // until 7:55.
  expect(app.told().slice(3)).toEqual(["off_bed 6:43"]);
}, 60_000);

it("tells once of each lost link, and of none that the user let go", async () => {
  const app = await openApp("01:00");
  app.radar.dropLink();
  // Five seconds are less than the twelve that a loss must last, and the link comes back by
  // itself.
  await pass(5000);
  expect(app.told()).toEqual([]);
  app.radar.goAway();
  await until("01:05");
  // Once a loss is told, the link is no longer watched until it is up again, so the remaining
  // minutes add nothing.
  expect(app.told()).toEqual(["disconnect 1:00"]);
  app.radar.isInReach = true;
  await until("01:10");
  app.radar.goAway();
  await until("01:11");
  app.radar.isInReach = true;
  await until("01:12");
  // So soon after the last word it is told later, not never.
  app.radar.goAway();
  await until("03:00");
  // The try at 1:12 falls within the cooldown of the word from 1:10. tellLoss then waits one more
  // cooldown and tells at 1:15, as the link is still down.
  expect(app.told()).toEqual(["disconnect 1:00", "disconnect 1:10", "disconnect 1:15"]);
  app.radar.isInReach = true;
  await until("03:10");
  await outcome(app.disconnectDevice());
  await until("03:20");
  // The user's own disconnect ends the watch on the link first, so the count stays at three.
  expect(app.told()).toHaveLength(3);
}, 60_000);

it("says so when another device ends its watch, and only lends itself to the ring's night once nobody is in bed", async () => {
  const app = await openApp("22:00");
  const { resumeDevices } = await import("@/features/nights/deviceCore/links/reconnect");
  const { ring } = app.phone;
  // Connecting the ring takes the radio away from the radar. Such a link is given two minutes to
  // come back instead of twelve seconds, hence the alert at 22:02.
  await outcome(app.connectDevice({ adapterId: "crp-smart-ring", deviceId: ring.mac }), 10_000);
  await until("22:05");
  expect(app.notifications.shown()).toMatchObject([{ title: "雷达停止监测" }]);
  await outcome(app.connectDevice(RADAR), 10_000);
  app.radar.room = "somebody";
  await until("06:50");
  ring.sleep();
  // Gives the number of stored sleep nights, whether the radar is linked, and the number of
  // alerts.
  const look = async () => {
    await outcome(resumeDevices(), 50_000);
    return [app.getSleepNightsSync().length, app.radar.isLinked(), app.told().length];
  };
  // With somebody in bed the radar keeps its link, and the ring's night isn't fetched.
  expect(await look()).toEqual([0, true, 1]);
  app.radar.room = "nobody";
  // With the bed empty the ring's night comes in, and the radar is linked again afterwards without
  // a further alert.
  expect(await look()).toEqual([1, true, 1]);
  await until("07:30");
  expect(app.told()).toEqual(["left 22:02", "off_bed 6:54"]);
}, 60_000);

it("asks for leave to warn when the radar is linked, never at night", async () => {
  const app = await openApp("22:00");
  app.notifications.permission = "askable";
  app.radar.fall();
  await pass(1000);
  // The fall comes while permission is still open: it must neither ask for it nor show anything.
  expect([app.notifications.permission, app.told()]).toEqual(["askable", []]);
  await outcome(app.connectDevice(RADAR));
  expect(app.notifications.permission).toBe("granted");
  // What was never posted silences nothing.
  app.radar.fall();
  await pass(1000);
  expect(app.told()).toEqual(["fall 22:00"]);
  await app.updateNotificationPrefs({ radarLocalAlerts: false });
  await pass(300_000);
  // With the preference off, this fall adds nothing to the one already told.
  app.radar.fall();
  await pass(1000);
  expect(app.told()).toHaveLength(1);
});

it("stores nothing once device data is switched off, and warns all the same", async () => {
  const app = await openApp("23:00");
  await app.updatePrivacyConsent({ deviceHealthData: false });
  // Taken after consent is withdrawn, so that any later sample would make a difference. Alerts
  // don't pass through the consent check, which is why the fall is still told.
  const before = await app.getRadarLocalNight(MAC);
  app.radar.fall();
  await until("23:10");
  expect(await app.getRadarLocalNight(MAC)).toEqual(before);
  expect(app.told()).toEqual(["fall 23:00"]);
});

it("leaves the next user neither night nor alert", async () => {
  const app = await openApp("23:00");
  app.radar.fall();
  await until("23:10");
  // Gathers the reset steps of both features, as the account reset runs them. The cast only
  // satisfies the type, since Object.entries gives the phases as plain strings.
  const steps = [app.feature, app.notices].flatMap(({ reset = {} }) =>
    Object.entries(reset).map(([phase, run]) => ({ name: "radar", phase: phase as "stop", run })),
  );
  app.setResetSteps(steps, (task) => task());
  expect(await outcome(app.resetLocalAccountData())).toBe(true);
  // Twenty more minutes pass after the reset, so a watch that was still alive would have written
  // or told something by then.
  await until("23:30");
  expect([await app.listRadarLocalNights(), app.told()]).toEqual([[], []]);
  // No key that names the radar may remain in the store either.
  expect([...(disks.phoneDisk?.get("velmo-kv")?.keys() ?? [])].filter((key) => key.includes("radar"))).toEqual([]);
});
