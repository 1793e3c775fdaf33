/*
 * Plays the device sheet through on a scripted phone whose ring, necklace and pillow can be
 * slowed, cut off or made to answer under another address. A test starts an action, usually
 * without awaiting it, lets time go by with `pass`, and then reads the page, the sheet and the
 * news. Reading the news also empties it, so a test that cares only for later messages reads it
 * once beforehand. Many of the expectations are about silence: which messages must not appear.
 */
import { scriptedNight } from "@tests/devices";
import { NECKLACE, PILLOW, RING, wake } from "@tests/kits/devicePhone";
import { openPhone, pass } from "@tests/kits/deviceSheet";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";

// Keeps the expected warnings and job logs out of the test output; errors still show.
for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

let phone: Awaited<ReturnType<typeof openPhone>>;
beforeEach(async () => {
  phone = await openPhone();
});
afterEach(() => phone.close());

/**
 * The text that `linkProblemOf` builds for a ring. It shows both as the state of the page and as a
 * message.
 */
const PROBLEM = "戒指连接未完成，请靠近设备后重试";

it("announces no nap that a ring tells after a night on its charger", async () => {
  wake("2026-06-08T16:00");
  const [startTimeMs, endTimeMs] = [Date.parse("2026-06-08T14:00+08:00"), Date.parse("2026-06-08T14:50+08:00")];
  // 5 deep and 40 light minutes make the 45 of sleep, within a nap of 50 minutes from 14:00 to
  // 14:50.
  phone.ring.nights = [{ totalMinutes: 45, deepMinutes: 5, lightMinutes: 40, startTimeMs, endTimeMs }];
  await phone.open(RING, 12_000);
  // Drops the messages of the opening, so that `sync` sees only its own.
  phone.news();
  const sync = async () => {
    void phone.actions.handleRefreshData();
    await pass(12_000);
    return phone.news().filter((text) => text.startsWith("睡眠"));
  };
  expect(await sync()).toEqual([]);
  // The night is put before the nap, which stays in the list: the nap must not hide it either.
  // 7h20m are the 440 minutes of the scripted night.
  phone.ring.nights = [scriptedNight("2026-06-08"), ...phone.ring.nights];
  expect(await sync()).toEqual(["睡眠已同步 · 6/8 · 7h20m"]);
});

it("says from home what the ring has told: last night, but no doze of the evening before", async () => {
  const { syncNightNow } = await import("@/features/pages/devices/nightSync");
  await phone.open(RING, 12_000);
  await phone.updatePrivacyConsent({ deviceHealthData: true });
  // From 19:30 to 20:50 are 80 minutes, on the evening before the waking at 07:30 on June 9.
  const [startTimeMs, endTimeMs] = [Date.parse("2026-06-08T19:30+08:00"), Date.parse("2026-06-08T20:50+08:00")];
  const doze = { totalMinutes: 80, startTimeMs, endTimeMs };
  const sync = async () => {
    phone.news();
    void syncNightNow();
    await pass(12_000);
    // Only the last message counts, as the sync may tell of its progress first.
    return phone.news().at(-1);
  };
  wake("2026-06-09T07:30");
  phone.ring.nights = [doze];
  expect(await sync()).toMatch(/里还没有昨晚的睡眠$/);
  phone.ring.nights = [scriptedNight("2026-06-09"), doze];
  expect(await sync()).toBe("睡眠已同步 · 6/9 · 7h20m");
});

it("opens a saved ring with last night, and leaves it linked", async () => {
  wake("2026-06-08T07:30");
  phone.ring.nights = [scriptedNight("2026-06-08")];
  await phone.open(RING, 12_000);
  const { sensorData, sleepSyncing } = phone.sheet();
  expect([phone.page(), sensorData.sleepTotalMinutes, sleepSyncing]).toEqual(["ready", 440, false]);
  expect(phone.news()).toEqual(["睡眠已同步 · 6/8 · 7h20m"]);
  phone.close();
  // Empties the log of calls in place, so that the second opening is judged by its own calls: no
  // new connect means that closing left the link up.
  phone.ring.calls.length = 0;
  await phone.open(RING);
  expect([phone.page(), phone.ring.calls.filter((call) => call.includes(" connect ")), phone.news()]).toEqual([
    "ready",
    [],
    [],
  ]);
});

describe("a link that breaks", () => {
  beforeEach(() => phone.open(RING));
  /** A ring within reach that its SDK finds again by itself. */
  const comeBack = () => phone.ring.adapter.connect(RING.deviceId);
  const isFar = () => {
    // Out of reach before the link drops, so that no attempt to reconnect can succeed in between.
    phone.ring.isInReach = false;
    phone.ring.dropLink();
  };

  it("while nothing is done leads to the user's devices, and back when it returns", async () => {
    isFar();
    await pass(1000);
    expect([phone.page(), phone.news()]).toEqual(["closed", ["戒指连接已断开"]]);
    expect(phone.sheet().savedDevices.map(({ deviceId }) => deviceId)).toEqual([RING.deviceId]);
    phone.ring.isInReach = true;
    void comeBack();
    await pass(8000);
    expect(phone.page()).toBe("ready");
  });

  it("does not pull the user out of what he has begun since", async () => {
    isFar();
    await pass(1000);
    // The same return of the ring as in the test before; this scan is the only difference, and it
    // keeps the page closed.
    void phone.actions.startPairingScan("coolwear-ring");
    phone.ring.isInReach = true;
    void comeBack();
    await pass(8000);
    expect(phone.page()).toBe("closed");
  });

  it.each<[string, string[], () => Promise<void>]>([
    [
      "measurement",
      ["心率测量失败: 设备未连接，请先连接戒指", PROBLEM],
      () => phone.actions.runInstantMeasure("heart_rate", "心率测量"),
    ],
    ["sync", ["刷新失败，请确认蓝牙已连接", PROBLEM], () => phone.actions.handleRefreshData()],
  ])("under a %s keeps the page, says why, and is made anew by a tap", async (_name, texts, work) => {
    // A job that stays open until the link changes, so that the break surely falls in the middle
    // of it.
    const fail = () =>
      new Promise((_, reject) =>
        phone.ring.link.onConnectionStateChange(() => reject(new Error("设备未连接，请先连接戒指"))),
      );
    Object.assign(phone.ring.adapter, { requestMeasurement: fail, pullLastData: fail });
    void work();
    await pass(1000);
    isFar();
    await pass(1000);
    // A job is running, so the page waits for the link instead of closing.
    expect(phone.page()).toBe("waiting");
    await pass(20_000);
    // The job tells its own failure first, then the link check gives up.
    expect([phone.page(), phone.news()]).toEqual([PROBLEM, texts]);

    phone.actions.checkLinkAgain();
    expect(phone.page()).toBe("waiting");
    await pass(30_000);
    // The ring is still away, so the tap ends in the same problem; only the next one, with the
    // ring in reach, succeeds.
    expect(phone.page()).toBe(PROBLEM);
    phone.ring.isInReach = true;
    phone.actions.checkLinkAgain();
    await pass(30_000);
    expect(phone.page()).toBe("ready");
  });

  it("and returns under a job disturbs nobody", async () => {
    // The measurement takes 9 seconds. The link drops after 1 and is called back after 2, so both
    // fall within it, and the 12 seconds in all see its end.
    phone.ring.adapter.requestMeasurement = () =>
      new Promise((resolve) => setTimeout(() => resolve(phone.ring.reading()), 9000));
    void phone.actions.runInstantMeasure("heart_rate", "心率测量");
    await pass(1000);
    phone.ring.dropLink();
    await pass(1000);
    void comeBack();
    await pass(10_000);
    // The result is the only message: no word of the break.
    expect([phone.page(), phone.sheet().measureResult, phone.news()]).toEqual([
      "ready",
      "心率 62 · 血氧 97%",
      ["心率 62 · 血氧 97%"],
    ]);
  });

  it("to another ring is no link", async () => {
    // The link does come up, but under an address that is not the open ring's, so the page stays
    // closed.
    phone.ring.answersAs = "00:00:00:00:00:01";
    void comeBack();
    await pass(20_000);
    // The value from before the break is still there.
    expect(phone.sheet().sensorData.heartRate).toBe(62);
    expect([phone.page(), phone.news()]).toEqual(["closed", ["戒指连接已断开"]]);
  });
});

it("gives a necklace time to come back, each time anew", async () => {
  await phone.open(NECKLACE, 20_000);
  phone.necklace.dropLink();
  await pass(10_000);
  expect(phone.page()).toBe("waiting");
  void phone.necklace.adapter.connect(NECKLACE.deviceId);
  await pass(2000);
  expect(phone.page()).toBe("ready");
  // The first break had used up 10 seconds. Waiting after 10 more, and closed after 16, shows that
  // the time starts afresh with each break.
  phone.necklace.dropLink();
  await pass(10_000);
  expect(phone.page()).toBe("waiting");
  await pass(6000);
  expect(phone.page()).toBe("closed");
});

it("follows the app to the device that is linked elsewhere, and leaves one that is disconnected there", async () => {
  await phone.open(RING);
  // Linked past the sheet, which has to notice it by itself.
  void phone.link(NECKLACE);
  await pass(20_000);
  expect([phone.page(), phone.sheet().shownAdapter?.id]).toEqual(["ready", NECKLACE.adapterId]);
  void phone.manager.disconnect();
  await pass(1000);
  expect(phone.page()).toBe("closed");
});

it("ends a device's link, or the device itself, at the user's wish", async () => {
  await phone.open(RING);
  void phone.actions.disconnectActiveDevice();
  await pass(1000);
  expect([phone.page(), phone.ring.isLinked(), phone.news()]).toEqual([
    "closed",
    false,
    ["设备已断开，仍保留在「我的设备」"],
  ]);
  await phone.open(RING);
  phone.actions.removeActiveDevice();
  phone.press("移除");
  await pass(1000);
  // The title of the question stands in brackets among the messages, ahead of the outcome.
  expect([await phone.getUserDevices(), phone.news()]).toEqual([[], ["[移除设备]", "设备已移除"]]);
});

it("removes the device that it asked about, whichever is open by the time of the answer", async () => {
  await phone.open(RING);
  phone.actions.removeActiveDevice();
  // The necklace becomes the open device while the question about the ring is still unanswered.
  void phone.link(NECKLACE);
  await pass(20_000);
  phone.press("移除");
  await pass(1000);
  const left = (await phone.getUserDevices()).map(({ adapterId }) => adapterId);
  // The ring is gone from the saved devices, and the necklace's page is untouched.
  expect([left, phone.page(), phone.sheet().shownAdapter?.id]).toEqual([[], "ready", NECKLACE.adapterId]);
});

it("shows a device under the address by which it answers", async () => {
  // At opening, another address is taken over and shown; after a break, as tested above, it counts
  // as another ring.
  phone.ring.answersAs = "00:00:00:00:00:01";
  await phone.open(RING);
  expect([phone.page(), phone.sheet().device.mac, phone.sheet().sensorData.heartRate]).toEqual([
    "ready",
    "00:00:00:00:00:01",
    62,
  ]);
});

describe("a ring that takes its time", () => {
  beforeEach(async () => {
    phone.ring.connectMs = 20_000;
    await phone.open(RING);
    // Makes sure that the ring is still connecting when the tests below begin.
    expect(phone.sheet().restoring).toBe(true);
  });

  it("is linked all the same when the sheet closes, in silence", async () => {
    phone.close();
    await pass(60_000);
    expect([phone.ring.isLinked(), phone.page(), phone.news()]).toEqual([true, "closed", []]);
  });

  it("fails in silence when nobody looks any more", async () => {
    phone.ring.isInReach = false;
    phone.close();
    await pass(60_000);
    expect(phone.news()).toEqual([]);
  });

  it("gives way to the device that is opened next", async () => {
    // 60 seconds are well beyond the 20 that the ring needs, so a late link of the ring would show
    // here.
    await phone.open(PILLOW, 60_000);
    expect([phone.page(), phone.sheet().shownAdapter?.id, phone.ring.isLinked(), phone.news()]).toEqual([
      "ready",
      PILLOW.adapterId,
      false,
      [],
    ]);
  });
});

it("stays with a linked ring when the user has thought better of another device", async () => {
  await phone.open(RING);
  // The ring is left only after that.
  phone.pillow.adapter.stopScan = () => new Promise((resolve) => setTimeout(resolve, 1000));
  // Only half a second passes, less than the second that `stopScan` takes, so the user returns
  // before the ring has been left.
  await phone.open(PILLOW, 500);
  await phone.open(RING, 30_000);
  expect([phone.page(), phone.sheet().shownAdapter?.id]).toEqual(["ready", RING.adapterId]);
});

it("asks the device for its values only while somebody can see them", async () => {
  await phone.open(RING, 10_000);
  const pulls = vi.spyOn(phone.ring.adapter, "pullLastData");
  const count = async () => {
    // Forgets earlier calls, so each count covers its own 95 seconds.
    pulls.mockClear();
    await pass(95_000);
    return pulls.mock.calls.length;
  };
  expect(await count()).toBe(3);
  phone.simulated.appState.set("background");
  expect(await count()).toBe(0);
  phone.simulated.appState.set("active");
  expect(await count()).toBe(3);
  phone.close();
  // The app is in the foreground here, so it is the closed sheet alone that ends the pulls.
  expect(await count()).toBe(0);
});
