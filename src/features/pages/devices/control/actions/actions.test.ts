/*
 * Drives the pairing and binding actions against a simulated phone and checks what its user would
 * see: the page, the fields of the sheet and the texts told to him. Actions that take time are
 * started with void, then pass lets that time go by before the outcome is read. The phone is
 * opened afresh before each test with its wizard showing, and the test scripts its devices from
 * there. Reading phone.news() also uses it up, so a later call brings just what was said since.
 */
import { scriptDevice } from "@tests/devices";
import { BED, PILLOW, RING } from "@tests/kits/devicePhone";
import { openPhone, pass } from "@tests/kits/deviceSheet";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const NUMBER = "SNDEMO0001";
/**
 * The radar scripted for the Bluetooth test answers at 246F28ABC61A, which is this address with 2
 * added to its last byte (18 to 1A, in hexadecimal).
 */
const WIFI_MAC = "246F28ABC618";
const MATTRESS = { adapterId: "br-mattress", deviceId: "3C71BF2E9999" };

let phone: Awaited<ReturnType<typeof openPhone>>;
beforeEach(async () => {
  phone = await openPhone();
  await phone.openWizard();
});
afterEach(() => phone.close());

describe("looking for a device", () => {
  it("tells what is missing though the user has others, and nothing once he has gone on", async () => {
    await phone.addUserDevice(RING);
    // Left running on purpose: after 5000 ms the scan must still be on, with scanElapsed at 5, so
    // that field counts seconds.
    void phone.actions.startPairingScan("coolwear-ring");
    await pass(5000);
    expect([phone.sheet().scanning, phone.sheet().scanElapsed]).toEqual([true, 5]);
    // Begins while the ring scan is still running. The message expected after 30 more seconds is
    // the pillow's, so the later scan is the one that counts.
    void phone.actions.startPairingScan("snore-pillow");
    await pass(30_000);
    expect(phone.sheet()).toMatchObject({ scanning: false, scanError: expect.stringContaining("未发现枕头广播") });
    void phone.actions.startPairingScan("crp-smart-ring");
    // Stopped before any time has passed, so the 30 seconds that follow must not bring a late
    // "nothing found" message.
    phone.actions.stopPairingScan();
    await pass(30_000);
    expect(phone.sheet()).toMatchObject({ scanning: false, scanError: null });
  });

  it("lists each one as it turns up, behind the user's own, and links it", async () => {
    await phone.addUserDevice(RING);
    // The stronger signal of the new ring (-30) must not put it first: the user's own ring is
    // expected at the head of the list.
    phone.ring.found = [{ deviceId: "FF:00:00:00:00:02", rssi: -30 }, { rssi: -80 }];
    void phone.actions.startPairingScan("crp-smart-ring");
    await pass(2000);
    const addresses = phone.sheet().devices.map(({ deviceId }) => deviceId);
    expect(addresses).toEqual([RING.deviceId, "FF:00:00:00:00:02"]);
    void phone.actions.connectScannedDevice(phone.sheet().devices[1]!);
    await pass(8000);
    expect([phone.page(), phone.sheet().device.mac, phone.news()]).toEqual([
      "ready",
      "FF:00:00:00:00:02",
      ["设备已连接"],
    ]);
  });

  it("says what the phone doesn't allow", async () => {
    phone.simulated.bluetoothPermission = "noBluetooth";
    void phone.actions.startPairingScan("crp-smart-ring");
    await pass(5000);
    expect(phone.sheet().scanError).toBe("没有蓝牙权限，无法搜索设备。请在系统设置中授予后重试");
    // The refusal has to come before the ring is touched, so no scan may stand among its calls.
    expect(phone.ring.calls.some((call) => call.endsWith(" scan"))).toBe(false);
    // Drops what the scan may have said, so that the next check sees the texts of opening the ring
    // alone.
    phone.news();
    await phone.open(RING);
    expect([phone.page(), phone.news()]).toEqual(["closed", ["请在系统设置中授予蓝牙权限", "[缺少蓝牙权限]"]]);
  });
});

describe("binding by hand", () => {
  // Texts in square brackets are titles of alerts, the others are toasts, in the order in which
  // refuse gives them. The pillow address has 11 digits instead of 12, the mattress address 6.
  it.each<[string, () => unknown, string[]]>([
    [
      "a short pillow address",
      () => phone.actions.bindPillowByMac("F8346DEE858"),
      ["请输入 12 位枕头蓝牙 MAC", "[MAC 格式错误]"],
    ],
    [
      "a number without digits",
      () => phone.actions.bindIotBySn("qel-ib", "SNDEMO"),
      ["请输入或扫描有效设备 SN", "[SN 格式错误]"],
    ],
    [
      "half a Wi-Fi address",
      () => phone.actions.bindIotBySn("br-mattress", "3C71BF"),
      ["请填写 12 位床垫 WiFi MAC", "[MAC 格式错误]"],
    ],
  ])("refuses %s", async (_name, bind, texts) => {
    await bind();
    expect([phone.page(), phone.news()]).toEqual(["closed", texts]);
  });

  it("takes a bed whose first data are late, and waits for them on its page", async () => {
    // Both pulls fail and the sensor isn't live, yet the bed must end up bound with its page open:
    // only the data are late, not the binding.
    phone.bed.adapter.pullAllData = () => Promise.reject(new Error("offline"));
    phone.bed.adapter.pullLastData = () => Promise.reject(new Error("offline"));
    phone.bed.adapter.isSensorLive = () => false;
    // Spaces and small letters are part of the test: the bed is expected to be bound as SN-DEMO-1.
    void phone.actions.bindIotBySn("qel-ib", " sn-demo-1 ");
    await pass(2000);
    expect([phone.page(), phone.news()]).toEqual(["ready", ["已绑定 qel-ib name SN-DEMO-1"]]);
    expect(phone.sheet()).toMatchObject({ waitingLive: true, provisionHint: "通电后正在等待设备重新上线…" });
    // Waiting has an end: after two more minutes the flag must be down and the hint must say that
    // nothing came.
    await pass(120_000);
    expect(phone.sheet()).toMatchObject({ waitingLive: false, provisionHint: expect.stringContaining("还没有等到") });
  });

  it("finds a radar by the Wi-Fi address on its label", async () => {
    phone.registerDeviceFamilies([scriptDevice("radar-bio", { mac: "246F28ABC61A" }).support]);
    void phone.actions.bindRadarByMac(WIFI_MAC);
    await pass(8000);
    expect([phone.page(), phone.news()]).toEqual(["ready", ["已从 WiFi MAC 转为蓝牙 MAC 并绑定：246F28ABC61A"]]);
  });

  // The first text answers the typed address, the second the choice from the saved devices. They
  // differ only for a radar that is online, since the two callers hand describeCloudRadar
  // different words for that case.
  it.each([
    ["on", { online: 1, dataSource: "radar_cloud" }, ["雷达已绑定", "设备已连接"]],
    ["off", { online: 0, dataSource: "radar_cloud" }, Array(2).fill("雷达已绑定，现在离线")],
    ["unknown, perhaps mistyped", {}, Array(2).fill("还没有收到这台雷达的数据，请核对 MAC")],
  ])("says of a radar in the cloud that it is %s, whether typed or chosen", async (_name, extra, texts) => {
    // With isInstalled false the radar goes by the cloud: the address isn't turned into a
    // Bluetooth one, and the text depends on what extra holds.
    const radar = Object.assign(scriptDevice("radar-bio", { mac: WIFI_MAC }), { isInstalled: false, extra });
    phone.registerDeviceFamilies([radar.support]);
    void phone.actions.bindRadarByMac(WIFI_MAC);
    await pass(8000);
    await phone.openWizard();
    void phone.actions.connectScannedDevice(phone.sheet().savedDevices[0]!);
    await pass(8000);
    expect([phone.page(), phone.news()]).toEqual(["ready", texts]);
  });

  it.each([
    ["says after three minutes that a mattress is silent", () => {}, ["[还没收到床垫数据]"]],
    ["says nothing of it once its page is closed", () => phone.close(), []],
  ])("%s", async (_name, then, texts) => {
    const mattress = scriptDevice(MATTRESS.adapterId, { mac: MATTRESS.deviceId });
    mattress.vitals = {};
    phone.registerDeviceFamilies([mattress.support]);
    void phone.actions.bindIotBySn("br-mattress", MATTRESS.deviceId);
    await pass(5000);
    // Takes the binding text out of the news, so the check after the long wait sees only what the
    // wait itself brought.
    expect(phone.news()).toEqual(["已绑定br-mattress name 3C71BF2E9999"]);
    then();
    // Together with the 5 seconds before, this goes past the three minutes after which a silent
    // mattress is reported.
    await pass(200_000);
    expect(phone.news()).toEqual(texts);
  });
});

describe("bringing a bed into the Wi-Fi", () => {
  const provision = vi.fn();
  // Runs after the outer beforeEach and relies on the phone opened there. It leaves a bed selected
  // and the Wi-Fi fields filled in, so each test starts at provisioning.
  beforeEach(async () => {
    const near = { ...BED, deviceId: "near", mac: NUMBER, name: "QEL", connectionType: "ble" as const };
    const wifi = { provision, stopScan: async () => {}, scan: async () => [near] };
    phone.registerDeviceSetups([{ kinds: ["qel-ib"], wifi }]);
    // The reset also clears earlier calls, so calls[0] belongs to the test at hand. The number it
    // resolves to is the one that gets bound.
    provision.mockReset().mockResolvedValue(NUMBER);
    await phone.actions.startWifiDeviceScan("qel-ib");
    phone.actions.selectWifiDevice(phone.sheet().wifiDevices[0]!);
    phone.actions.set({ wifiSsid: " home ", wifiPassword: " secret" });
  });

  it("binds it, and knows the Wi-Fi the next time", async () => {
    void phone.actions.provisionWifi("qel-ib");
    await pass(8000);
    // The network name loses its outer spaces but the password keeps its leading one, since a
    // space can be part of a password.
    expect(provision.mock.calls[0]?.[1]).toEqual({ ssid: "home", password: " secret" });
    expect(phone.page()).toBe("ready");
    await phone.openWizard();
    // Opening the wizard again empties the password field; the scan after it is what fills in the
    // remembered Wi-Fi.
    expect(phone.sheet().wifiPassword).toBe("");
    await phone.actions.startWifiDeviceScan("qel-ib");
    expect(phone.sheet()).toMatchObject({ wifiSsid: "home", wifiPassword: " secret" });
  });

  it("keeps what was typed when the account won't take it", async () => {
    // Provisioning still succeeds here and only the binding fails, so the number must be left in
    // iotSnInput for another try.
    phone.bed.isInReach = false;
    void phone.actions.provisionWifi("qel-ib");
    await pass(8000);
    expect(phone.sheet()).toMatchObject({
      wifiProvisioning: false,
      wifiStatus: "Wi‑Fi 已写入，账号绑定失败，请用下方 SN 再绑一次",
      wifiPassword: " secret",
      iotSnInput: NUMBER,
    });
    expect(phone.news()).toEqual(["[绑定失败]"]);
  });
});

it("words what a library says in English", async () => {
  // The English message must not reach the user: the toast is expected to carry its Chinese
  // wording.
  phone.pillow.adapter.connect = () => Promise.reject(new Error("BLE connection timeout"));
  await phone.open(PILLOW);
  expect(phone.news()).toEqual(["[连接失败]", "连接失败: 设备没有响应，请靠近后重试"]);
});
