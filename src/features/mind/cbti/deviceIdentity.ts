import { normalizeIotSn } from "@/features/nights/beds/qelCatalog";
import { normalizeRadarMac } from "@/features/nights/devices/deviceIds";
import { mapRadarWifiMacToBle } from "@/features/nights/radar/kinds";
import type { CbtiDeviceRef } from "./types";

/** What the programme can use a device for; the server verifies each, device by device. */
export const CBTI_CAPABILITY_KEYS = [
  /** A whole night's record that the weekly settlement can use. */
  "settlementSummary",
  "realTimePresence",
  "awakeEvidence",
  /** Whose night it is, and on which side of the bed. */
  "personSideAttribution",
  "airCue",
  "pillowAudio",
  "recurringWake",
  "wakeReadback",
  "wakeRevoke",
] as const;
export type CbtiCapabilityKey = (typeof CBTI_CAPABILITY_KEYS)[number];

export const CBTI_CAPABILITY_STATES = ["verified", "pending_verification", "unavailable"] as const;

export interface CbtiCapability {
  state: (typeof CBTI_CAPABILITY_STATES)[number];
  reason?: string;
}
export type CbtiCapabilities = Record<CbtiCapabilityKey, CbtiCapability>;

export const unverifiedCbtiCapabilities = (): CbtiCapabilities =>
  Object.fromEntries(
    CBTI_CAPABILITY_KEYS.map((key) => [
      key,
      { state: "pending_verification", reason: "capability_verification_required" },
    ]),
  ) as CbtiCapabilities;

/** How an id is written, wherever it came from. */
export function normalizeCbtiDeviceId({ kind, id, productKey }: CbtiDeviceRef): string {
  if (kind === "radar") return normalizeRadarMac(id);
  return productKey || kind.startsWith("qel_") ? normalizeIotSn(id) : id;
}

/** The id by which two records of one device are known as such: a radar goes by two addresses. */
export function comparedCbtiDeviceId(device: CbtiDeviceRef): string {
  const id = normalizeCbtiDeviceId(device);
  return (device.kind === "radar" && mapRadarWifiMacToBle(id)) || id;
}

/** A radar's two sides are two devices. */
export function cbtiDeviceKey(device: CbtiDeviceRef): string {
  const { kind, radarNumber, adapterId, productKey } = device;
  const more = kind === "radar" ? radarNumber : kind === "unknown" ? adapterId || productKey : undefined;
  return `${kind}:${comparedCbtiDeviceId(device)}:${more ?? ""}`;
}
