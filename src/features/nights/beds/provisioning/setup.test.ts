/*
 * Plays whole set-up stories through the app's own actions, against a test server and simulated
 * hardware. A helper starts the app, opens the device sheet in scan mode and returns the actions
 * with a way to read the sheet, so tests act like a user and then look at what the page would
 * show. Toasts and alerts go into one shared list instead of the screen. Timers are real here, so
 * whatever happens in the background is polled for.
 */
import { type RunningServer, startServer } from "@server/app";
import { CODE, type Disk, startApp } from "@tests/phones";
import { afterAll, afterEach, beforeEach, expect, it, vi } from "vitest";

const [ANNA, BEN] = ["13800138000", "13900139000"];
const HOME = { wifiSsid: "Home", wifiPassword: "good-night" };
const KEY = "qel.wifi.creds.v1";
const RING = { adapterId: "crp-smart-ring", deviceId: "A1:B2:C3:D4:E5:F6" };

/**
 * Vitest moves the mocks above the imports, so the list they write to has to be hoisted with them.
 */
const told = vi.hoisted(() => ({ texts: [] as string[] }));
// Only showToast is replaced; the rest of the module stays real.
vi.mock("@/ui/Toast", async (load) => ({ ...(await load()), showToast: (text: string) => told.texts.push(text) }));
vi.mock("@/platform/alert", () => ({
  alert: (title: string, text: string) => void told.texts.push(`[${title}] ${text}`),
  AlertHost: () => null,
}));
for (const level of ["warn", "info", "log"] as const) vi.spyOn(console, level).mockImplementation(() => {});

let server: RunningServer;
beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
  // Emptied in place, because the mocks hold on to this very array.
  told.texts.length = 0;
});
afterEach(() => server.close());
afterAll(() => vi.restoreAllMocks());

/** A phone beside a mattress that was just unpacked. */
async function openPhone(disk?: Disk) {
  const app = await startApp(server, disk);
  const [control, { getSheet }, connect, { deviceManager }, secure, view] = await Promise.all([
    import("@/features/pages/devices/control/control"),
    import("@/features/pages/devices/control/sheet"),
    import("@/features/nights/deviceCore/links/connect"),
    import("@/features/nights/deviceCore/deviceManager"),
    import("@/platform/secureStore"),
    import("@/features/nights/deviceCore/live/deviceView"),
  ]);
  const { actions } = control;
  // Short delays keep the tests quick, as no clock is faked.
  Object.assign(app.hardware.qelBed, { isInReach: true, answerMs: 10, joinMs: 500, staysOffline: false });
  Object.assign(app.hardware.homeWifi, { ssid: "Home", password: "good-night" });
  const close = control.openSheet({ mode: "scan" });
  return {
    ...{ ...app, ...connect, ...secure, ...view, deviceManager, actions, getSheet, close },
    async chooseBed() {
      await actions.startPairingScan("qel-iswb");
      // Left running on purpose: the bed is picked as soon as the sheet lists it, and the scan is
      // stopped before that.
      void actions.startWifiDeviceScan("qel-iswb");
      await expect.poll(() => getSheet().wifiDevices.length).toBe(1);
      actions.stopWifiDeviceScan();
      actions.selectWifiDevice(getSheet().wifiDevices[0]!);
    },
    async setUp(wifi = HOME) {
      actions.set(wifi);
      await actions.provisionWifi("qel-iswb");
      // Hands over the messages and empties the list, so the next check sees only newer ones.
      return told.texts.splice(0);
    },
    isLive: () => expect.poll(() => getSheet().waitingLive).toBe(false),
  };
}

it("lets a guest log in first, and takes a mattress from its box to its first report", async () => {
  const phone = await openPhone();
  const { ring } = phone.hardware;
  await phone.ensureApiSession();
  await phone.actions.startPairingScan("qel-iswb");
  await phone.actions.startWifiDeviceScan("qel-iswb");
  // For a guest both actions come back without a scan; the sheet just asks for the login.
  expect(phone.getSheet()).toMatchObject({ needsLogin: true, wifiScanning: false, wifiDevices: [] });

  await phone.logIn(ANNA);
  ring.isInReach = true;
  await phone.connectDevice(RING);
  const isRingLinked = async () => phone.deviceManager.isNativeLinkReady(RING.adapterId);
  await phone.chooseBed();
  // The ring was linked a moment ago; choosing a bed takes its link away.
  expect([phone.getSheet().needsLogin, await isRingLinked()]).toEqual([false, false]);

  // The wrong password comes first, to show that the same sheet can try again without choosing the
  // bed anew.
  expect(await phone.setUp({ ...HOME, wifiPassword: "wrong" })).toEqual([
    expect.stringContaining("请检查 Wi‑Fi 名称和密码"),
  ]);
  // A refused password must leave neither a bound bed nor stored credentials.
  expect([phone.getSheet().connected, await phone.secureGet(KEY)]).toEqual([false, null]);
  expect(await phone.setUp()).toEqual(["已绑定 Velmo智能撑腰床垫 A1B2C3"]);
  // Binding comes before the first live report, so the bed is connected while the sheet still
  // waits.
  expect(phone.getSheet()).toMatchObject({ connected: true, waitingLive: true });
  await phone.isLive();
  expect(phone.getSheet()).toMatchObject({ provisionHint: null, sensorData: { extra: { isLive: true } } });
  // The ring, which the set-up took off the radio, is linked again: somebody may wear it to bed.
  await expect.poll(isRingLinked).toBe(true);
  // The ring's return must not make it the active device in place of the bed.
  expect(phone.deviceManager.getActiveAdapter()?.id).toBe("qel-iswb");
  phone.close();
});

it("gives a bed the new router's network alone, and says when it can't", async () => {
  const phone = await openPhone();
  await phone.logIn(ANNA);
  await phone.chooseBed();
  await phone.setUp();
  await phone.isLive();
  const { qelBed, homeWifi } = phone.hardware;
  // The router changes while the app still keeps the old name and password.
  Object.assign(homeWifi, { ssid: "New", password: "router" });
  // Set only after the first set-up, so it counts nothing but what is written from here on.
  const take = vi.spyOn(qelBed.peripheral, "take");

  // Only opens the form, filled with the stored network; nothing goes to the bed until the
  // rewrite.
  await phone.actions.reprovisionQel();
  expect(phone.getSheet()).toMatchObject({ wifiFormVisible: true, ...HOME });
  expect(take).not.toHaveBeenCalled();
  // The old network no longer exists, so the bed refuses it. The form stays open with its values,
  // ready to be corrected.
  await phone.actions.rewriteWifi();
  expect(told.texts.splice(0)).toEqual([expect.stringContaining("请检查 Wi‑Fi 名称和密码")]);
  expect(phone.getSheet()).toMatchObject({ wifiFormVisible: true, wifiProvisioning: false, ...HOME });

  // A name typed with the password still empty must survive opening the form again; filling in the
  // stored pair would undo the user's change.
  phone.actions.set({ wifiSsid: "New", wifiPassword: "" });
  await phone.actions.reprovisionQel();
  expect(phone.getSheet()).toMatchObject({ wifiSsid: "New", wifiPassword: "" });
  phone.actions.set({ wifiPassword: "router" });
  await phone.actions.rewriteWifi();
  // Success closes the form without any message.
  expect([phone.getSheet().wifiFormVisible, told.texts]).toEqual([false, []]);
  // What the bed told over the old network is still fresh, and proves nothing.
  await expect.poll(() => phone.getSheet().waitingLive).toBe(true);
  await phone.isLive();
  expect(phone.getSheet().provisionHint).toBeNull();
  // The new pair has replaced the old one under the same key.
  expect(JSON.parse((await phone.secureGet(KEY)) ?? "")).toEqual({ ssid: "New", password: "router" });
  phone.close();
});

it("is done though the password can't be kept, and keeps it from the next user", async () => {
  const phone = await openPhone();
  await phone.logIn(ANNA);
  const { store } = phone.hardware.secure;
  // Makes the phone's secure store refuse every write. The bed has its network by then, so the
  // set-up must still count as done.
  const refusal = vi.spyOn(store, "setItem").mockRejectedValue(new Error("full"));
  await phone.chooseBed();
  await phone.setUp();
  expect([phone.getSheet().connected, await phone.secureGet(KEY)]).toEqual([true, null]);
  refusal.mockRestore();

  // Stores a pair directly, in the same shape the set-up leaves, now that the store works again.
  const keep = () => phone.secureSet(KEY, JSON.stringify({ ssid: "Home", password: "good-night" }));
  await keep();
  await phone.logoutAccount();
  // Logging out alone keeps the password, so the same user would find it again. It goes once
  // somebody else logs in.
  expect(await phone.secureGet(KEY)).not.toBeNull();
  await phone.logIn(BEN);
  expect(await phone.secureGet(KEY)).toBeNull();
  await keep();
  // Deleting the account clears it at once, without waiting for another login.
  expect(await phone.deleteAccount()).toMatchObject({ ok: true });
  expect(await phone.secureGet(KEY)).toBeNull();
  phone.close();
});

it("gives the ring back to who gives up", async () => {
  const phone = await openPhone();
  await phone.logIn(ANNA);
  phone.hardware.ring.isInReach = true;
  await phone.connectDevice(RING);
  const isRingLinked = () => phone.deviceManager.isNativeLinkReady(RING.adapterId);
  await phone.chooseBed();
  expect(await isRingLinked()).toBe(false);
  // Closes the sheet with a bed chosen but no set-up begun. That alone must bring the ring's link
  // back and make it the current device again.
  phone.close();
  await expect.poll(isRingLinked).toBe(true);
  expect(phone.getDevice()).toMatchObject({ id: RING.adapterId, connected: true });
});
