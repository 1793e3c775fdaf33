/*
 * Lists radars without a radio, in the shape of scanned devices. findRadars picks the source, the
 * saved devices first and the account's list only for a bio-radar with none saved; scanRadarCloud
 * then drops unusable addresses, keeps one entry per address and reports them all together at the
 * end.
 */
import { createLog } from "@/core/log";
import type { DeviceAdapter, ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { normalizeRadarMac } from "@/features/nights/devices/deviceIds";
import { getUserDevices } from "@/features/nights/devices/userDevices";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { RADAR_BIO_ADAPTER_ID } from "./kinds";
import { fetchRadarLatest, fetchRadarMyDevices, isRadarOnline } from "./radarApi";
import { isValidRadarMac } from "./radarIds";

/** What a radar in the cloud counts as beside those that a radio hears. */
const NOMINAL_RSSI = { online: -55, offline: -95 };

const log = createLog("RadarBio");

type Sighting = { mac: string; name: string; online?: boolean };

/** The radars that the user has saved, with what their cloud says of them now; without any, those of his account. */
async function findRadars({ id: adapterId, name }: DeviceAdapter): Promise<Sighting[]> {
  const saved = (await getUserDevices()).filter((device) => device.adapterId === adapterId);
  const macs = [...new Set(saved.map(({ deviceId }) => normalizeRadarMac(deviceId)))].filter(isValidRadarMac);
  // Without the server nobody knows who is online, so online stays undefined, and the entry gets
  // -55 like one that is online.
  if (!isApiEnabled()) return macs.map((mac) => ({ mac, name }));
  // Any other kind without a saved address stops here with an empty list, as the account's list is
  // read only for the bio-radar.
  if (macs.length || adapterId !== RADAR_BIO_ADAPTER_ID) {
    return Promise.all(
      macs.map(async (mac) => ({ mac, name, online: isRadarOnline((await fetchRadarLatest(mac))?.online) })),
    );
  }
  const mine = await fetchRadarMyDevices();
  return mine.map(({ mac, alias, online }) => ({ mac: normalizeRadarMac(mac), name: alias || name, online }));
}

export async function scanRadarCloud(
  adapter: DeviceAdapter,
  onFound: (device: ScannedDevice) => void,
): Promise<ScannedDevice[]> {
  const found = new Map<string, ScannedDevice>();
  for (const { mac, name, online } of await findRadars(adapter)) {
    if (!isValidRadarMac(mac)) continue;
    // An online radar is shown under the adapter's name with the mark, in place of its alias.
    const isTold = online === true && !name.includes("在线");
    // A second entry of the same address replaces the first.
    found.set(mac, {
      deviceId: mac,
      mac,
      name: isTold ? `${adapter.name}（在线）` : name,
      adapterId: adapter.id,
      connectionType: "cloud",
      rssi: online === false ? NOMINAL_RSSI.offline : NOMINAL_RSSI.online,
      battery: 0,
      raw: { online },
    });
  }
  const devices = [...found.values()];
  devices.forEach(onFound);
  log.info("cloud scan found", devices.length);
  return devices;
}
