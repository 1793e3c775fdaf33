/*
 * Tells which beds and radars a sleep plan may use and what has been proved of them. idOf brings a
 * device's id to one form, by which isProved, isBound and areUsable look things up or compare
 * them. prove writes the proofs, isProved answers for one capability on one day, and
 * listCapabilities shows a user his own devices with what is proved.
 */
import type { CbtiDeviceRef } from "@/features/mind/cbti/types";
import { normalizeIotSn, QEL_DEVICE_LIST } from "@/features/nights/beds/qelCatalog";
import { normalizeRadarMac } from "@/features/nights/devices/deviceIds";
import { mapRadarWifiMacToBle } from "@/features/nights/radar/kinds";
import { type Answer, type Call, refuse, textOf } from "../http";
import { type Bed, findBed } from "../iot/bed";
import type { Store } from "../store";

/** What is proved of a device, and since when; nothing of most. */
interface Proof {
  /**
   * A day such as 2026-06-08. isProved compares it as text, which works because this form sorts
   * like the dates.
   */
  since: string;
  capabilities: string[];
}

interface Radar {
  mac: string;
  alias: string;
  owner?: string;
  isOn: boolean;
  radarNumber: number;
}

const isBed = ({ kind }: CbtiDeviceRef) => kind.startsWith("qel_");
const idOf = (device: CbtiDeviceRef): string => {
  if (isBed(device)) return normalizeIotSn(device.id);
  const typed = normalizeRadarMac(device.id);
  // A radar may be given by its Wi-Fi address; where that maps to no Bluetooth one, the address is
  // used as typed.
  return mapRadarWifiMacToBle(typed) ?? typed;
};

export const bedOf = (store: Store, device: CbtiDeviceRef): Bed | null =>
  isBed(device) ? findBed(store, device.id) : null;

export function isProved(store: Store, device: CbtiDeviceRef, capability: string, on?: string): boolean {
  const proof = store.get<Proof>("cbtiProof", idOf(device));
  // The first day itself counts: a proof since 2026-06-04 holds for that night. Without a day,
  // having the capability is enough.
  return Boolean(proof?.capabilities.includes(capability)) && (on === undefined || on >= (proof?.since ?? ""));
}

const isBound = (store: Store, user: string, device: CbtiDeviceRef): boolean =>
  (bedOf(store, device) ?? store.get<Radar>("radar", idOf(device)))?.owner === user;

/** Each bound to this user, and none twice. */
export function areUsable(store: Store, user: string, devices: CbtiDeviceRef[]): boolean {
  // The number is part of the key, so one radar may serve as 1 and 2, but the same number twice is
  // refused.
  const keys = devices.map((device) => `${idOf(device)}:${device.radarNumber ?? ""}`);
  // An empty list passes, so a plan can do without devices.
  return new Set(keys).size === keys.length && devices.every((device) => isBound(store, user, device));
}

const provedOf = (store: Store, id: string) =>
  Object.fromEntries(
    (store.get<Proof>("cbtiProof", id)?.capabilities ?? []).map((name) => [name, { state: "verified" }]),
  );

/** A radar that doesn't say which side it watches can't be of use. */
export function listCapabilities({ store, subject }: Call): Answer {
  const user = subject?.sub;
  const isMine = ({ value }: { value: { owner?: string } }) => value.owner === user;
  const beds = store.list<Bed>("bed").filter(isMine);
  const radars = store
    .list<Radar>("radar")
    .filter(isMine)
    .filter(({ value }) => [1, 2].includes(value.radarNumber));
  return {
    json: {
      devices: [
        ...beds.map(({ value: { sn, productKey, alias, isOn } }) => {
          // For a product that the catalogue doesn't know, the fields from it are undefined and
          // drop out of the JSON.
          const spec = QEL_DEVICE_LIST.find((known) => known.productKey === productKey);
          const device = { kind: productKey, id: sn, productKey, adapterId: spec?.adapterId, model: spec?.model };
          // An empty alias falls back to the catalogue's name as well.
          return { device, label: alias || spec?.name, online: isOn, capabilities: provedOf(store, sn) };
        }),
        ...radars.map(({ value: { mac, radarNumber, alias, isOn } }) => ({
          device: { kind: "radar", id: mac, radarNumber },
          label: `${alias || "生物雷达"} · 雷达${radarNumber}`,
          online: isOn,
          capabilities: provedOf(store, mac),
        })),
      ],
    },
  };
}

/** `{"device": "SN-1", "verified": ["settlementSummary"], "since": "2026-06-08"}` */
export function prove({ store, body }: Call): Answer {
  const id = textOf(body.device);
  if (!id) return refuse(400, "invalid_device");
  const capabilities = Array.isArray(body.verified) ? body.verified.map(String) : [];
  // Replaces the earlier proof as a whole, so a call that lists nothing takes every capability
  // away.
  store.set("cbtiProof", id, { since: textOf(body.since), capabilities } satisfies Proof);
  return { json: { ok: true } };
}
