/*
 * Tests how the device list is put together from the server's answer and the devices saved on the
 * phone. Each test starts a phone with a logged-in account, scripts what the server answers by
 * method and path, and loads the list. Results are compared as short lines of text, one per
 * device, in order.
 */
import { json, startPhone } from "@tests/kits/accountPhone";
import { afterAll, afterEach, expect, it, vi } from "vitest";
import type { CbtiDeviceCandidate } from "./deviceCandidates";

for (const level of ["warn", "info", "log"] as const) vi.spyOn(console, level).mockImplementation(() => {});
afterEach(() => vi.unstubAllGlobals());
afterAll(() => vi.restoreAllMocks());

const RADAR = "246F28ABC61A";
const LIST = "GET /cbti/devices/capabilities";
const verified = { state: "verified" };

/**
 * Saves the given devices before the loader is handed out. The wearable families must be
 * registered first, since the loader takes a worn device's kind and default name from its
 * registered adapter.
 */
async function openPhone(saved: { adapterId: string; deviceId: string; alias?: string }[] = []) {
  const phone = await startPhone();
  await phone.logInAs("anna");
  const { addUserDevice } = await import("@/features/nights/devices/userDevices");
  const { registerDeviceFamilies } = await import("@/features/nights/deviceCore/registry");
  const { wearables } = await import("@/features/nights/wearables/join");
  registerDeviceFamilies(wearables.deviceFamilies ?? []);
  for (const device of saved) await addUserDevice(device);
  const { loadCbtiDeviceCandidates } = await import("./deviceCandidates");
  return { ...phone, load: loadCbtiDeviceCandidates };
}

/**
 * One line per device: kind, id, role, label, bedside or not, bound or only on the phone. A dash
 * stands for a missing role or a device that isn't bedside.
 */
const told = (list: CbtiDeviceCandidate[]) =>
  list.map(({ device: { kind, id, role }, label, bedside, remoteBound }) =>
    [kind, id, role ?? "-", label, bedside ? "bedside" : "-", remoteBound ? "bound" : "phone"].join(" "),
  );

it("makes one device of what the server and the phone know of it", async () => {
  const phone = await openPhone([
    { adapterId: "radar-bio", deviceId: RADAR, alias: "卧室" },
    { adapterId: "qel-ib", deviceId: "sn-0001" },
    { adapterId: "coolwear-ring", deviceId: "C0:00:00:00:00:01" },
  ]);
  // The radar's id ends in 18 here and in 1A on the phone, and the bed's id differs in case and by
  // a space; both pairs must still meet. The last two entries have no readable device and are
  // dropped.
  phone.scripts[LIST] = () =>
    json({
      devices: [
        // By its Wi-Fi address, which the label bears.
        { device: { kind: "radar", id: "24:6f:28:ab:c6:18", radarNumber: 1 }, label: "生物雷达" },
        {
          device: { kind: "qel_ib", id: " SN-0001" },
          label: "床垫",
          capabilities: { realTimePresence: verified, awakeEvidence: verified },
        },
        { device: { kind: "qel_ip", id: "SN-0002" }, label: "枕头", capabilities: { realTimePresence: verified } },
        { device: { kind: "radar" } },
        "?",
      ],
    });
  const list = await phone.load();
  // The radar keeps the server's id but takes alias and role from the phone. The pillow isn't
  // bedside, because only one of the two capabilities needed is verified.
  expect(told(list)).toEqual([
    "radar 246F28ABC618 primary_sleep 卧室 - bound",
    "qel_ib SN-0001 - 床垫 bedside bound",
    "qel_ip SN-0002 - 枕头 - bound",
    "wearable C0:00:00:00:00:01 - Velmo智能项链 - phone",
  ]);
  // The server said nothing of this capability, so it's filled in as pending.
  expect(list[2]?.capabilities.settlementSummary.state).toBe("pending_verification");
});

it("leaves a radar alone of which both sides are listed", async () => {
  const phone = await openPhone([{ adapterId: "radar-bio", deviceId: RADAR, alias: "卧室" }]);
  const side = (radarNumber: number) => ({
    device: { kind: "radar", id: RADAR, radarNumber },
    label: `${radarNumber}`,
  });
  // The saved radar matches two entries, and nothing tells which side it means, so neither gets
  // its alias or role.
  phone.scripts[LIST] = () => json({ devices: [side(1), side(2)] });
  expect(told(await phone.load())).toEqual([`radar ${RADAR} - 1 - bound`, `radar ${RADAR} - 2 - bound`]);
});

it("asks beds and radars themselves where the server verifies nothing", async () => {
  // LIST has no script here, and the loader falls back to the bed and radar lists.
  const phone = await openPhone();
  const bed = { sn: "sn-0001", model: "QEL ISWB", productKey: "velmo_mvp", online: true };
  // The second bed has no model or product key, so it stays unknown and its id keeps its lower
  // case.
  phone.scripts["GET /iot/devices"] = () => json({ devices: [bed, { sn: "sn-0009", alias: "客房" }] });
  const radar = { mac: RADAR, alias: "", online: true };
  phone.scripts["GET /api/radar/my-devices"] = () =>
    json({
      devices: [
        { ...radar, radarNumber: 2 },
        { ...radar, radarNumber: 0 },
      ],
    });
  expect(told(await phone.load())).toEqual([
    "qel_iswb SN-0001 - Velmo智能撑腰床垫 - bound",
    "unknown sn-0009 - 客房 - bound",
    `radar ${RADAR} - 生物雷达 · 雷达2 - bound`,
  ]);
  // One failed list fails the whole load; beds alone would look like a full answer.
  phone.scripts["GET /api/radar/my-devices"] = () => json({}, 500);
  await expect(phone.load()).rejects.toThrow("radar_devices_unavailable");
});

it("tells no list of which it can't be sure", async () => {
  const phone = await openPhone();
  phone.scripts[LIST] = () => json({}, 500);
  await expect(phone.load()).rejects.toThrow("device_capabilities_unavailable");
  phone.scripts[LIST] = () => Promise.reject(new TypeError("offline"));
  await expect(phone.load()).rejects.toThrow("network");
  // The session ends while the request is under way, so even a good answer must be refused.
  phone.scripts[LIST] = async () => {
    await phone.clearApiSession();
    return json({ devices: [] });
  };
  await expect(phone.load()).rejects.toThrow("session_changed");
  // Without a session the load has to fail before it sends a request, so the count stays the same.
  const asked = phone.sent.length;
  await expect(phone.load()).rejects.toThrow("no_session");
  expect(phone.sent).toHaveLength(asked);
});
