/*
 * Builds the list of devices that a user can bring into the plan. The server's list of verified
 * devices comes first; if that endpoint answers 404, the account's beds and radars are fetched
 * instead. Either source is read into the same listed form and turned into candidates in a map
 * keyed by device identity. Devices saved on this phone then complete a matching candidate or are
 * added as unbound ones, and at last each role is left with one holder. The session is checked
 * again after each wait, so that one account's devices aren't shown to another.
 */
import { asFlag, asListOf, asOneOf, asRecord, asText } from "@/core/read";
import { fetchMyIotDevices, type IotDevice } from "@/features/nights/beds/qel/iotApi";
import { adapterIdForQelModel, QEL_DEVICE_LIST, qelSpecForAdapter } from "@/features/nights/beds/qelCatalog";
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import { getAdapter } from "@/features/nights/deviceCore/registry";
import { isOmeRadarAdapter } from "@/features/nights/devices/deviceIds";
import type { UserDevice } from "@/features/nights/devices/types";
import { getUserDevices } from "@/features/nights/devices/userDevices";
import { fetchRadarMyDevices } from "@/features/nights/radar/radarApi";
import type { RadarMyDevice } from "@/features/nights/radar/types";
import { type ApiUserSession, captureApiUserSession, isApiUserSessionCurrent } from "@/features/user/account/captures";
import { cbtiFetch } from "./api/cbtiClient";
import {
  CBTI_CAPABILITY_KEYS,
  CBTI_CAPABILITY_STATES,
  type CbtiCapabilities,
  type CbtiCapability,
  cbtiDeviceKey,
  comparedCbtiDeviceId,
  normalizeCbtiDeviceId,
  unverifiedCbtiCapabilities,
} from "./deviceIdentity";
import type { CbtiDeviceKind, CbtiDeviceRef, CbtiDeviceRole } from "./types";

export interface CbtiDeviceCandidate {
  device: CbtiDeviceRef;
  /** What the user calls the device. */
  label: string;
  /** Absent when the source doesn't say. */
  online?: boolean;
  /**
   * Holds an entry for each known capability; those the source left out are pending.
   */
  capabilities: CbtiCapabilities;
  /** The device sees at once that somebody lies awake. */
  bedside: boolean;
  /** The account has the device; one that only this phone knows must be bound first. */
  remoteBound: boolean;
}

/**
 * The common form of both sources, before ids are normalized and missing capabilities filled in.
 */
interface ListedDevice {
  device: CbtiDeviceRef;
  label: string;
  online?: boolean;
  capabilities?: Partial<CbtiCapabilities>;
}

type CapabilityList = { ok: true; devices: ListedDevice[] } | { ok: false; error: string; status: number };

const KINDS: readonly CbtiDeviceKind[] = ["qel_ib", "qel_iswb", "qel_ip", "radar", "wearable", "unknown"];
const ROLES: readonly CbtiDeviceRole[] = ["primary_sleep", "primary_vitals"];

const isSide = (radarNumber: unknown): radarNumber is 1 | 2 => radarNumber === 1 || radarNumber === 2;

/**
 * Without an id there is no device. An unknown kind is kept as "unknown", while any other side
 * than 1 or 2 and any unknown role are left out.
 */
function readDevice(value: unknown): CbtiDeviceRef | undefined {
  const sent = asRecord(value);
  const id = asText(sent?.id);
  if (!sent || !id) return undefined;
  return {
    kind: asOneOf(sent.kind, KINDS) ?? "unknown",
    id,
    adapterId: asText(sent.adapterId),
    productKey: asText(sent.productKey),
    model: asText(sent.model),
    radarNumber: isSide(sent.radarNumber) ? sent.radarNumber : undefined,
    role: asOneOf(sent.role, ROLES),
  };
}

function readCapabilities(value: unknown): Partial<CbtiCapabilities> {
  const sent = asRecord(value) ?? {};
  // A capability whose state isn't one of the known ones is skipped, so that the pending default
  // shows through later in toCandidate.
  const found = CBTI_CAPABILITY_KEYS.flatMap((key): [string, CbtiCapability][] => {
    const capability = asRecord(sent[key]);
    const state = asOneOf(capability?.state, CBTI_CAPABILITY_STATES);
    return state ? [[key, { state, reason: asText(capability?.reason) }]] : [];
  });
  return Object.fromEntries(found);
}

function readListed(value: unknown): ListedDevice | undefined {
  const { device: sent, label, online, capabilities } = asRecord(value) ?? {};
  const device = readDevice(sent);
  return (
    device && {
      device,
      label: asText(label) || "已绑定设备",
      online: asFlag(online),
      capabilities: readCapabilities(capabilities),
    }
  );
}

/** What the server has verified of the account's devices. */
export async function fetchCbtiDeviceCapabilities(session?: ApiUserSession): Promise<CapabilityList> {
  const answer = await cbtiFetch("/devices/capabilities", {}, session);
  if (answer.ok) {
    const devices = asListOf(asRecord(answer.data)?.devices, readListed);
    // An answer without a readable list is a failure, not an account without devices. Its 502 also
    // keeps the loader from falling back, which it does on 404 alone.
    return devices ? { ok: true, devices } : { ok: false, error: "invalid_capability_response", status: 502 };
  }
  // No connection, a changed session and a ban keep their own codes. Other failures share one code
  // but keep their status, by which the loader knows a 404.
  const isOwnWord = answer.status === 0 || answer.error === "session_changed" || answer.error === "banned";
  return isOwnWord ? answer : { ...answer, error: "device_capabilities_unavailable" };
}

function listBed({ sn, model, productKey, alias, online }: IotDevice): ListedDevice {
  // The product key is only the second choice: a model that maps to an adapter decides first. If
  // neither is known, the kind is "unknown".
  const known = QEL_DEVICE_LIST.find((spec) => spec.productKey === productKey);
  const spec = qelSpecForAdapter(adapterIdForQelModel(model) ?? known?.adapterId ?? "");
  const device = {
    kind: spec?.productKey ?? "unknown",
    id: sn,
    adapterId: spec?.adapterId,
    productKey,
    model,
  } as const;
  return { device, label: alias || spec?.name || "已绑定设备", online };
}

/** A radar whose side nobody knows can't be told from its neighbour, and is left out. */
function listRadar({ mac, alias, online, radarNumber }: RadarMyDevice): ListedDevice[] {
  if (!isSide(radarNumber)) return [];
  const label = `${alias || "生物雷达"} · 雷达${radarNumber}`;
  return [{ device: { kind: "radar", id: mac, radarNumber }, label, online }];
}

/** The account's devices, for a server that verifies nothing yet. */
async function listBoundDevices(): Promise<ListedDevice[]> {
  // Both lists must arrive. If either request rejects, so does the load, rather than passing off
  // half of the devices as all.
  const [beds, radars] = await Promise.all([
    fetchMyIotDevices({ strict: true }),
    fetchRadarMyDevices({ strict: true }),
  ]);
  return [...beds.map(listBed), ...radars.flatMap(listRadar)];
}

function toCandidate({ device, label, online, ...listed }: ListedDevice, remoteBound: boolean): CbtiDeviceCandidate {
  // The defaults come first, so that what the server did say replaces them.
  const capabilities = { ...unverifiedCbtiCapabilities(), ...listed.capabilities };
  return {
    device: { ...device, id: normalizeCbtiDeviceId(device) },
    label,
    online,
    capabilities,
    bedside: capabilities.realTimePresence.state === "verified" && capabilities.awakeEvidence.state === "verified",
    remoteBound,
  };
}

/**
 * Beds are known by their catalogue entry, then radars by adapter id; only what is left is judged
 * by its registered adapter.
 */
function kindOf(adapterId: string): CbtiDeviceKind {
  const spec = qelSpecForAdapter(adapterId);
  if (spec) return spec.productKey;
  if (isOmeRadarAdapter(adapterId)) return "radar";
  const { connectionType, capabilities = [] } = getAdapter(adapterId) ?? {};
  // Worn means connected over BLE and recording sleep without sensing a bed. An adapter that isn't
  // registered gives "unknown".
  const isWorn =
    connectionType === "ble" &&
    capabilities.includes(DeviceCapability.SLEEP_MONITOR) &&
    !capabilities.includes(DeviceCapability.BED_PRESENCE);
  return isWorn ? "wearable" : "unknown";
}

/** A device of this phone: it completes what the server lists, or stands for itself. */
function addLocalDevice(candidates: Map<string, CbtiDeviceCandidate>, saved: UserDevice): void {
  const { adapterId, deviceId, alias, roles } = saved;
  const productKey = qelSpecForAdapter(adapterId)?.productKey;
  // A device saved with both roles counts as "primary_sleep", which stands first in ROLES.
  const role = ROLES.find((one) => roles.includes(one));
  const device: CbtiDeviceRef = { kind: kindOf(adapterId), id: deviceId, adapterId, productKey, role };
  const id = comparedCbtiDeviceId(device);
  // Ids are compared in their common form, and the kind or the adapter must agree too. The side
  // isn't compared, so one saved radar can match two candidates.
  const same = [...candidates].filter(
    ([, { device: known }]) =>
      comparedCbtiDeviceId(known) === id && (known.kind === device.kind || known.adapterId === adapterId),
  );
  const [[key, match] = []] = same;
  if (!key || !match) {
    const adapter = getAdapter(adapterId);
    // The adapter may be connected to another device of the same type, so its address must be this
    // one's.
    const online = adapter?.isConnected() === true && adapter.getMac() === deviceId;
    const candidate = toCandidate({ device, label: alias || adapter?.name || "已接入设备", online }, false);
    candidates.set(cbtiDeviceKey(device), candidate);
  } else if (same.length === 1) {
    const { device: known, label } = match;
    // The server's adapter and role win and the phone only fills gaps, but the user's alias on
    // this phone replaces the server's label. With two or more matches nothing is changed.
    const completed = { ...known, adapterId: known.adapterId || adapterId, role: known.role ?? role };
    candidates.set(key, { ...match, device: completed, label: alias || label });
  }
}

/** Each role has one holder: the first. */
function withSingleRoles(candidates: CbtiDeviceCandidate[]): CbtiDeviceCandidate[] {
  // Candidates come in map order, the server's before those of the phone alone, so a listed device
  // keeps its role against a local one. Later holders stay in the list without the role.
  const held = new Set<CbtiDeviceRole>();
  return candidates.map((candidate) => {
    const { role, ...device } = candidate.device;
    if (!role) return candidate;
    if (held.has(role)) return { ...candidate, device };
    held.add(role);
    return candidate;
  });
}

/** The devices that the user can bring into the plan. Rejects with a code when they can't be told. */
export async function loadCbtiDeviceCandidates(): Promise<CbtiDeviceCandidate[]> {
  const session = await captureApiUserSession();
  if (!session) throw new Error("no_session");
  const checkSession = async () => {
    if (!(await isApiUserSessionCurrent(session))) throw new Error("session_changed");
  };
  const [answer, saved] = await Promise.all([fetchCbtiDeviceCapabilities(session), getUserDevices()]);
  await checkSession();
  // A 404 means that the server has no such list yet; any other failure is thrown with its code.
  if (!answer.ok && answer.status !== 404) throw new Error(answer.error);
  const listed = answer.ok ? answer.devices : await listBoundDevices();
  await checkSession();
  // Entries with the same key become one: the later entry's data in the earlier one's place.
  const candidates = new Map(listed.map((entry) => [cbtiDeviceKey(entry.device), toCandidate(entry, true)]));
  for (const device of saved) addLocalDevice(candidates, device);
  return withSingleRoles([...candidates.values()]);
}
