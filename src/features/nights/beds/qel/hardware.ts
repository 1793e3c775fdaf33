import { singleFlight } from "@/core/async";
import { MINUTE_MS } from "@/core/time";
import {
  isValidIotSn,
  normalizeIotSn,
  QEL_DEVICE_LIST,
  type QelDeviceSpec,
  type QelProductKey,
  qelSpecForAdapter,
} from "@/features/nights/beds/qelCatalog";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { holdAccount } from "@/features/nights/deviceCore/live/snapshot";
import { currentUserDevices, getUserDevices } from "@/features/nights/devices/userDevices";
import { bindIotDevice, fetchMyIotDevices, type IotDevice } from "./iotApi";

const FRESH_MS = MINUTE_MS;

/** A mattress or pillow that feels the sleeper and can be steered through the cloud. */
export interface QelHardwareCandidate {
  sn: string;
  productKey: QelProductKey;
  deviceName: string;
}

interface Source {
  sn: string;
  productKey?: string;
  alias?: string;
}

/** The mattresses first: they feel more of a sleeper than the pillow. */
const rankOf = (productKey: string | undefined) => QEL_DEVICE_LIST.findIndex((spec) => spec.productKey === productKey);

/** Each device once, under the user's own name for it. */
export function mergeQelHardwareCandidates(sources: readonly Source[]): QelHardwareCandidate[] {
  const found = new Map<string, { spec: QelDeviceSpec; deviceName: string }>();
  for (const source of sources) {
    const sn = normalizeIotSn(source.sn);
    const spec = QEL_DEVICE_LIST[rankOf(source.productKey)];
    if (!sn || !spec) continue;
    const alias = source.alias?.trim();
    const known = found.get(sn);
    const isBetter = !known || rankOf(spec.productKey) < rankOf(known.spec.productKey);
    found.set(sn, {
      spec: isBetter ? spec : known.spec,
      deviceName: alias || (isBetter ? spec.name : known.deviceName),
    });
  }
  return [...found]
    .map(([sn, { spec, deviceName }]) => ({ sn, productKey: spec.productKey, deviceName }))
    .sort((a, b) => rankOf(a.productKey) - rankOf(b.productKey) || (a.sn < b.sn ? -1 : 1));
}

function activeSource(): Source[] {
  const adapter = deviceManager.getActiveAdapter();
  const spec = adapter && qelSpecForAdapter(adapter.id);
  return adapter && spec ? [{ sn: adapter.getMac(), productKey: spec.productKey }] : [];
}

async function savedSources(): Promise<Source[]> {
  const devices = await getUserDevices().catch(() => []);
  return devices.flatMap(({ adapterId, deviceId, alias }) => {
    const spec = qelSpecForAdapter(adapterId);
    return spec ? [{ sn: deviceId, productKey: spec.productKey, alias }] : [];
  });
}

/** The beds that were offered to the account: each only once, since a refusal stays one. */
let tried = new Set<string>();

/** The cloud steers only what is in the user's account. */
async function bindMissing(candidates: readonly QelHardwareCandidate[], bound: readonly IotDevice[]): Promise<void> {
  const numbers = bound.map(({ sn }) => normalizeIotSn(sn));
  const missing = candidates.filter(({ sn }) => isValidIotSn(sn) && !numbers.includes(sn) && !tried.has(sn));
  for (const { sn } of missing) tried.add(sn);
  await Promise.all(
    missing.map(({ sn, productKey, deviceName }) =>
      bindIotDevice(sn, { productKey, alias: deviceName, model: QEL_DEVICE_LIST[rankOf(productKey)]?.model }),
    ),
  );
}

interface Listing {
  candidates: readonly QelHardwareCandidate[];
  at: number;
  /** The user's list of devices that this one was made from. */
  devices: unknown;
}

let listing: Listing | null = null;

const list = singleFlight(async (): Promise<readonly QelHardwareCandidate[]> => {
  const isSameAccount = holdAccount();
  // Null while the account's list can't be had: then nothing is known to be missing in it.
  const [saved, bound] = await Promise.all([savedSources(), fetchMyIotDevices({ strict: true }).catch(() => null)]);
  if (!isSameAccount()) return [];
  const candidates = mergeQelHardwareCandidates([...activeSource(), ...saved, ...(bound ?? [])]);
  if (bound) await bindMissing(candidates, bound);
  if (!isSameAccount()) return [];
  listing = { candidates, at: Date.now(), devices: currentUserDevices() };
  return candidates;
});

/** The user's mattresses and pillows; a list of the last minute is good enough unless `force` says otherwise. */
export async function listQelHardwareCandidates(force = false): Promise<readonly QelHardwareCandidate[]> {
  const isFresh = listing && listing.devices === currentUserDevices() && Date.now() - listing.at < FRESH_MS;
  return listing && isFresh && !force ? listing.candidates : list();
}

export function forgetQelHardware(): void {
  listing = null;
  tried = new Set();
}
