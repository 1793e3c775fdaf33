import { asOneOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { listQelHardwareCandidates, type QelHardwareCandidate } from "@/features/nights/beds/qel/hardware";
import { normalizeIotSn, QEL_DEVICE_LIST, type QelProductKey } from "@/features/nights/beds/qelCatalog";
import { kv } from "@/platform/kv";

/** The bed that the user chose to steer his sounds. */
interface SoundHardwarePref {
  sn: string;
  productKey: QelProductKey;
  userPicked: boolean;
}

const PRODUCT_KEYS = QEL_DEVICE_LIST.map(({ productKey }) => productKey);

export const hardwarePref = createStoredState<SoundHardwarePref | null>({
  key: "@sleep_sound_hardware_pref_v1",
  storage: kv,
  follows: "phone",
  empty: () => null,
  decode(stored) {
    const given = asRecord(stored);
    const sn = asText(given?.sn);
    const productKey = asOneOf(given?.productKey, PRODUCT_KEYS);
    return sn && productKey ? { sn, productKey, userPicked: given?.userPicked === true } : null;
  },
});

/** The preferred one where it is there, else the best. */
export function pickPreferredQelHardware(
  candidates: readonly QelHardwareCandidate[],
  preferredSn?: string,
): QelHardwareCandidate | null {
  const wanted = preferredSn && normalizeIotSn(preferredSn);
  return candidates.find(({ sn }) => sn === wanted) ?? candidates[0] ?? null;
}

/** A chosen bed that is missing for now keeps its place: it steers again as soon as it is back. */
export async function findBoundQelHardware(): Promise<QelHardwareCandidate | null> {
  const [candidates, pref] = await Promise.all([listQelHardwareCandidates(), hardwarePref.load()]);
  return pickPreferredQelHardware(candidates, pref?.userPicked ? pref.sn : undefined);
}
