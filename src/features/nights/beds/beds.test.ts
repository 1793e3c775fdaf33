import { type RunningServer, startServer } from "@server/app";
import { CODE, type Disk, startApp } from "@tests/phones";
import { afterAll, afterEach, beforeEach, expect, it, vi } from "vitest";
import type { AlertButton } from "@/platform/alert.types";

const ANNA = "13800138000";
const BED = { adapterId: "qel-ib", deviceId: "SNDEMO0001" };
const OTHER_BED = { adapterId: "qel-ib", deviceId: "SNDEMO0002" };

const told = vi.hoisted(() => ({ texts: [] as string[], buttons: [] as AlertButton[] }));
vi.mock("@/ui/Toast", async (load) => ({ ...(await load()), showToast: (text: string) => told.texts.push(text) }));
vi.mock("@/platform/alert", () => ({
  alert(title: string, _text: string, buttons: AlertButton[] = []) {
    told.texts.push(`[${title}]`);
    told.buttons = buttons;
  },
  AlertHost: () => null,
}));
for (const level of ["warn", "info", "log"] as const) vi.spyOn(console, level).mockImplementation(() => {});

let server: RunningServer;
beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
  told.texts.length = 0;
});
afterEach(async () => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  await server.close();
});
afterAll(() => vi.restoreAllMocks());

/** A phone with the whole app. A new one is logged in, unless a guest has it. */
async function openPhone({ disk, user = ANNA }: { disk?: Disk; user?: string | null } = {}) {
  const app = await startApp(server, disk);
  const modules = await Promise.all([
    import("@/features/nights/deviceCore/links/connect"),
    import("@/features/nights/deviceCore/links/reconnect"),
    import("@/features/nights/deviceCore/nights/pulls"),
    import("@/features/nights/deviceCore/links/savedDevices"),
    import("@/features/nights/deviceCore/live/deviceView"),
    import("@/features/nights/deviceCore/live/receivers"),
    import("@/features/nights/devices/liveSensor"),
    import("@/features/nights/sleep/observationStore"),
    import("./qel/iotApi"),
    import("@/features/nights/devices/userDevices"),
    import("@/features/pages/devices/nightSync"),
  ]);
  const [{ actions, openSheet }, { getSheet }] = await Promise.all([
    import("@/features/pages/devices/control/control"),
    import("@/features/pages/devices/control/sheet"),
  ]);
  const [connect, reconnect, pulls, saved, view, receivers, live, observations, iot, list, night] = modules;
  if (!disk && user) await app.logIn(user);
  return {
    ...{
      ...app,
      ...connect,
      ...reconnect,
      ...pulls,
      ...saved,
      ...view,
      ...receivers,
      ...live,
      ...observations,
      ...iot,
      ...list,
      ...night,
    },
    actions,
    getSheet,
    openSheet,
    /** Adds a bed as the wizard does. */
    async add({ adapterId, deviceId }: typeof BED) {
      const close = openSheet({ mode: "scan" });
      const isBound = await actions.bindIotBySn(adapterId as "qel-ib", deviceId);
      close();
      return isBound;
    },
    heart: () => live.getSensorData().heartRate,
  };
}

/** What happens in the bedroom. */
const steer = (bed: typeof BED, change: object) =>
  fetch(`${server.url}/_control/beds`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({ sn: bed.deviceId, productKey: "qel_ib", ...change }),
  });
const iotCalls = () => server.faults.log.filter(({ path }) => path.startsWith("/iot")).length;

it("binds a bed, reads who lies there, moves it, and gets its night", async () => {
  vi.setSystemTime(new Date("2026-06-07T20:00:00+08:00"));
  const phone = await openPhone();
  expect([await phone.add(BED), told.texts]).toEqual([true, ["已绑定 Velmo智能床垫 SNDEMO0001"]]);
  expect(phone.getDevice()).toMatchObject({ connected: true, mac: BED.deviceId, firmwareVersion: "1.2.3" });
  expect(phone.getSensorData()).toMatchObject({ heartRate: expect.any(Number), extra: { inBed: 1, isLive: true } });

  const params = { service: "setMotor", num: 2, height: 1550 };
  await phone.sendDeviceControl({ capability: "massage", params });
  expect(phone.getSensorData().extra?.raw).toMatchObject({ params: { motorHeight: [0, 1550, 0] } });

  await steer(BED, { people: [false, false] });
  await phone.pullLastData();
  expect([phone.heart(), phone.getSensorData().extra?.inBed]).toEqual([null, 0]);

  await steer(BED, { time: "2026-06-08T08:00:00+08:00" });
  const [night, epochs] = await Promise.all([
    phone.fetchSleepSummary(BED.deviceId, "2026-06-08"),
    phone.fetchSleepEpochs(BED.deviceId, "2026-06-08"),
  ]);
  expect(night).toMatchObject({ nightDate: "2026-06-08", sleepStart: "2026-06-07T15:02:00.000Z", awakenings: 2 });
  expect(epochs.filter(({ stage }) => stage !== "wake")).toHaveLength(2 * (night?.durationMinutes ?? 0));
});

it("takes as many commands as it is steered to, and refuses the next", async () => {
  const phone = await openPhone();
  await phone.add(BED);
  const move = (num: number) =>
    phone.sendDeviceControl({ capability: "massage", params: { service: "setMotor", num, height: 900 } });
  await steer(BED, { obeys: 1 });
  await move(1);
  await expect(move(2)).rejects.toThrow("设备正忙，请稍后再试");
  expect(phone.getSensorData().extra?.raw).toMatchObject({ params: { motorHeight: [900, 0, 0] } });
  await steer(BED, { obeys: null });
  await move(2);
});

it("never shows one mattress's sleeper on the other", async () => {
  const phone = await openPhone();
  await steer(OTHER_BED, { isOn: false, heardAt: null });
  await phone.add(OTHER_BED);
  await phone.add(BED);
  expect(phone.heart()).toBeGreaterThan(40);
  server.faults.add({ on: `GET /iot/devices/${BED.deviceId}/latest`, delayMs: 1500 });
  const late = phone.pullLastData();
  await phone.connectDevice(OTHER_BED);
  await late;
  await phone.pullLastData();
  expect(phone.getDevice()).toMatchObject({ mac: OTHER_BED.deviceId, connected: false });
  expect(phone.getSensorData()).toMatchObject({ heartRate: null, updatedAtMs: null });
});

it("stays removed when another phone opens it, which says so and can add it again", async () => {
  const other = await openPhone();
  await other.add(BED);
  const phone = await openPhone();
  await phone.add(BED);
  await phone.removeSavedDevice(BED);
  expect(await phone.fetchMyIotDevices()).toEqual([]);

  const isMine = async () => (await phone.fetchMyIotDevices()).length === 1;
  const open = async (app: typeof other) => {
    told.texts.length = 0;
    const close = app.openSheet({ mode: "device", requestId: 1, ...BED });
    await expect.poll(() => told.texts).toEqual(["[设备已不在你的账号里]"]);
    expect([app.getSheet().connected, await isMine()]).toEqual([false, false]);
    return close;
  };
  // The other phone's app was never closed since.
  (await open(other))();
  const restarted = await openPhone({ disk: other.disk });
  expect([await restarted.connectLastDevice(), await isMine()]).toEqual([false, false]);
  const close = await open(restarted);
  told.buttons.find(({ text }) => text === "重新添加")?.onPress?.();
  await expect.poll(() => restarted.getSheet().connected).toBe(true);
  expect([await isMine(), restarted.heart()]).toEqual([true, expect.any(Number)]);
  close();
});

it("is there again after a start without network", async () => {
  const { disk, add } = await openPhone();
  await add(BED);
  const phone = await openPhone({ disk });
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("offline")));
  expect([await phone.connectLastDevice(), phone.getDevice()]).toMatchObject([true, { connected: false }]);
  vi.unstubAllGlobals();
  await phone.pullLastData();
  expect([phone.getDevice().connected, phone.heart()]).toEqual([true, expect.any(Number)]);
});

it("goes on with what it knows when answers are no JSON", async () => {
  const phone = await openPhone();
  server.faults.add({ on: "POST /iot/devices/bind", how: "garbage", times: 1 });
  expect(await phone.bindIotDevice(BED.deviceId)).toMatchObject({ ok: false, message: "网络异常，请稍后重试" });
  expect(await phone.fetchMyIotDevices()).toEqual([]);
  await phone.add(BED);
  const heart = phone.heart();
  server.faults.add({ on: "GET /iot.*", how: "garbage" });
  await phone.pullLastData();
  expect([phone.heart(), phone.getDevice().connected]).toEqual([heart, true]);
  expect([await phone.fetchMyIotDevices(), await phone.fetchSleepSummary(BED.deviceId)]).toEqual([[], null]);
  await expect(phone.fetchMyIotDevices({ strict: true })).rejects.toThrow("iot_devices_unavailable");
});

it("reads odd answers, and takes no failure for an empty one", async () => {
  const phone = await openPhone();
  const answer = (on: string, body: object) => server.faults.add({ on: `GET /iot/devices${on}`, status: 200, body });
  answer("", { devices: [null, { sn: 14639369, model: 7, alias: {} }, { sn: BED.deviceId, online: "yes" }] });
  expect(await phone.fetchMyIotDevices()).toEqual([{ sn: "14639369" }, { sn: BED.deviceId }]);
  const path = `/${BED.deviceId}/sleep-summary`;
  answer(path, { summary: { durationMinutes: "431", deepMinutes: {}, awakeMinutes: 65_535, avgHeartRate: "x" } });
  expect(await phone.fetchSleepSummary(BED.deviceId)).toEqual({ nightDate: "", durationMinutes: 431 });
  server.faults.clear();

  const strictly = () => phone.fetchSleepSummary(BED.deviceId, undefined, { strict: true });
  // Of a bed that isn't his the server itself says that there is none.
  expect(await strictly()).toBeNull();
  server.faults.add({ on: "GET /iot.*", status: 404, body: "<html>" });
  await expect(strictly()).rejects.toThrow("iot_sleep_unavailable");
  await phone.addUserDevice(BED, true);
  await phone.syncNightNow();
  expect(told.texts.at(-1)).toBe("暂时连不上云端，请检查手机的网络");
});

it("has last night of a bed that becomes the main device in the evening", async () => {
  vi.setSystemTime(new Date("2026-06-07T20:00:00+08:00"));
  const phone = await openPhone();
  // Nobody waits until a ring out of reach is given up.
  phone.hardware.ring.isInstalled = false;
  await phone.updatePrivacyConsent({ deviceHealthData: true });
  await phone.addUserDevice({ adapterId: "crp-smart-ring", deviceId: "A1:B2:C3:D4:E5:F6" });
  await phone.add(BED);
  vi.setSystemTime(new Date("2026-06-08T20:00:00+08:00"));
  await phone.fetchMainNight();
  expect(phone.getSleepNight("2026-06-08")).toBeNull();
  await phone.setPrimaryDevice(BED.adapterId, BED.deviceId);
  await phone.fetchMainNight();
  vi.useRealTimers();
  expect(phone.getSleepNight("2026-06-08")).toMatchObject({ primarySource: "device_sleep" });
});

it("stores what a bed told once, however often it is asked", async () => {
  const phone = await openPhone();
  const persistMeasureSession = vi.fn(async () => {});
  phone.registerMeasureStore({ persistMeasureSession, getMeasureHistory: async () => [] });
  await phone.updatePrivacyConsent({ deviceHealthData: true });
  await phone.add(BED);
  for (let look = 0; look < 20; look += 1) await phone.pullLastData();
  await phone.drainSleepObservationPersistence();
  const stored = phone.getObservationsSync().map(({ type }) => type);
  expect([stored.sort(), persistMeasureSession.mock.calls.length]).toEqual([["bed_presence", "vital"], 1]);
});

it("says in the user's words why a bed can't be had", async () => {
  const [phone, guest] = [await openPhone(), await openPhone({ user: null })];
  const ben = await openPhone({ user: "13900139000" });
  await ben.add(BED);
  const bind = async (fault?: object, who = phone) => {
    if (fault) server.faults.add({ on: "POST /iot/devices/bind", times: 1, ...fault });
    const answer = await who.bindIotDevice(" sndemo0001 ");
    return answer.ok ? "" : `${answer.status} ${answer.code} ${answer.message}`;
  };
  expect([await bind(), await bind({ status: 500, body: { error: 7, message: "维护中" } })]).toEqual([
    "409 bound_elsewhere 该设备已绑定其他账号",
    "500 undefined 维护中",
  ]);
  await steer(BED, { isOn: false });
  await expect(ben.sendDeviceControl({ capability: "massage", params: { service: "setMotor" } })).rejects.toThrow(
    "设备不在线，请通电联网后再试",
  );
  await phone.logoutAccount();
  await guest.ensureApiSession();
  const before = iotCalls();
  expect([await bind(), await bind(undefined, guest), iotCalls()]).toEqual([
    "401 undefined 请先登录后再绑定设备",
    "403 undefined 请先登录后再绑定设备",
    before,
  ]);
});
