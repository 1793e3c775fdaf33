import { createLog } from "@/core/log";
import { MINUTE_MS, parseTimeText } from "@/core/time";
import type { QelHardwareCandidate } from "@/features/nights/beds/qel/hardware";
import { fetchIotLatest, type IotLatestMessage } from "@/features/nights/beds/qel/iotApi";
import { isQelRealtimeFresh, preferQelRealtimeLatest } from "@/features/nights/beds/qel/liveness";
import { parseQelSnapshot } from "@/features/nights/beds/qel/snapshot";
import { normalizeIotSn, type QelProductKey } from "@/features/nights/beds/qelCatalog";
import { currentUserDevices } from "@/features/nights/devices/userDevices";
import { isMixOn } from "@/features/sound/sound";
import { startTicker } from "@/features/sound/sound/mixClock";
import { loadSensorBridgeSettings } from "./bridgeSettings";
import { forgetLead, offerSensorEpoch, SILENT_MS, TRUST } from "./epochGate";
import { findBoundQelHardware, hardwarePref } from "./pillowHardware";
import { buildEpochFromPillowSnapshot, forgetPillowReadings } from "./pillowMotion";
import { forgetSensorBridge, getPillowStatus, updatePillowStatus } from "./sensorBridge";
import { isMoving, isNightSleepWindow, isSnoring } from "./sleepWindows";
import type { SensorEpoch } from "./types";

const log = createLog("PillowSoundBridge");
const PERIOD_MS = 8000;
const LEAST_PERIOD_MS = 3000;
/** Most people have no such bed: the account is asked again only now and then. */
const NONE_FOR_MS = 10 * MINUTE_MS;
/** A lost answer is given up by the same clock as the night's sounds: a locked phone holds the request's own time limit. */
const LONGEST_POLL_MS = MINUTE_MS / 2;

let bound: QelHardwareCandidate | null = null;
let lastMessage = "";
let lastRealtime: IotLatestMessage | null = null;
/** Raised when another bed or another account takes over: what is on its way then no longer counts. */
let generation = 0;
let none: { devices: unknown; until: number } | null = null;

function bind(next: QelHardwareCandidate | null): void {
  if (next?.sn !== bound?.sn) {
    generation += 1;
    lastMessage = "";
    lastRealtime = null;
    forgetPillowReadings();
  }
  bound = next;
}

const namesOf = ({ sn, productKey, deviceName }: QelHardwareCandidate) => ({ sn, productKey, deviceName });

async function findHardware(): Promise<QelHardwareCandidate | null> {
  if (none && none.devices === currentUserDevices() && Date.now() < none.until) return null;
  const mine = generation;
  const found = await findBoundQelHardware();
  if (mine !== generation) return null;
  none = found ? null : { devices: currentUserDevices(), until: Date.now() + NONE_FOR_MS };
  if (!found && bound) {
    updatePillowStatus({ connected: false, sn: undefined, productKey: undefined, deviceName: undefined });
  }
  bind(found);
  return found;
}

/** When the cloud got it; a message without a time is known by what it says. */
const identityOf = ({ receivedAt, raw = null, sleepRaw = null }: IotLatestMessage): string =>
  receivedAt ? `at:${receivedAt}` : `raw:${JSON.stringify(raw)}|sleep:${JSON.stringify(sleepRaw)}`;

function take(hardware: QelHardwareCandidate, latest: IotLatestMessage): SensorEpoch | null {
  const message = preferQelRealtimeLatest(lastRealtime, latest);
  const { receivedAt } = message;
  const device = namesOf(hardware);
  const identity = identityOf(message);
  if (identity === lastMessage) {
    const connected = isQelRealtimeFresh(receivedAt);
    updatePillowStatus({ ...device, connected, ...(!connected && { inBed: false }) });
    return null;
  }
  lastMessage = identity;
  const felt = parseQelSnapshot(message.productKey ?? hardware.productKey, message, hardware.sn);
  const at = (typeof receivedAt === "number" ? receivedAt : parseTimeText(receivedAt)) ?? Date.now();
  if (felt.hasReport) lastRealtime = message;
  if (!felt.isLive) {
    updatePillowStatus({ ...device, connected: false, inBed: false, lastSeenAt: at });
    return null;
  }
  // The bed reports, but can't tell whether somebody lies there.
  if (felt.inBed === undefined) {
    updatePillowStatus({ ...device, connected: true, lastSeenAt: at });
    return null;
  }
  const epoch = buildEpochFromPillowSnapshot(hardware.sn, felt, at);
  offerSensorEpoch(epoch, TRUST.chosen);
  showEpoch(hardware, epoch);
  return epoch;
}

/** The status is as new as the last message, whether or not that moved the night on. */
export function showEpoch(device: Partial<QelHardwareCandidate>, epoch: SensorEpoch): void {
  const { inBed, heartRate, breathRate, snoreDb, snoreCount, timestamp } = epoch;
  updatePillowStatus({
    ...device,
    ...{ connected: true, inBed, heartRate, breathRate, snoreDb, snoreCount },
    moving: isMoving(epoch),
    snoreActive: isSnoring(epoch),
    lastSeenAt: timestamp,
  });
}

/** Asks the cloud once for the bed's last message; answers what was new in it. */
export async function pollPillowMqttOnce(): Promise<SensorEpoch | null> {
  try {
    const hardware = await findHardware();
    if (!hardware) return null;
    const mine = generation;
    // A request that failed says nothing of the sleeper: what the bed last said holds while it is fresh.
    const latest = (await fetchIotLatest(hardware.sn, hardware.productKey)) ?? lastRealtime;
    if (mine !== generation) return null;
    if (latest) return take(hardware, latest);
    updatePillowStatus({ ...namesOf(hardware), connected: false, inBed: false });
  } catch (failure) {
    log.warn("poll failed:", failure);
  }
  return null;
}

/** Takes the bed that the user has chosen; answers whether it was stored. */
export async function selectSoundHardware(sn: string, productKey: QelProductKey, deviceName: string): Promise<boolean> {
  const chosen = { sn: normalizeIotSn(sn), productKey, deviceName };
  bind(null);
  bind(chosen);
  none = null;
  updatePillowStatus({
    ...chosen,
    ...{ connected: true, inBed: false, moving: false, snoreActive: false },
    ...{ heartRate: undefined, breathRate: undefined, snoreDb: undefined, snoreCount: undefined },
  });
  const isStored = await hardwarePref.change(() => ({ sn: chosen.sn, productKey, userPicked: true }));
  void pollPillowMqttOnce();
  return isStored;
}

let isStarted = false;
let busyUntil = 0;
let watchers = 0;

/** While somebody looks at the bed's values it is asked by day, too. */
export function watchPillow(): () => void {
  watchers += 1;
  void poll();
  return () => {
    watchers -= 1;
  };
}

/** A sensor that goes out of reach says no goodbye. */
function noticeSilence(): void {
  const { connected = false, lastSeenAt = 0 } = getPillowStatus() ?? {};
  if (connected && Date.now() - lastSeenAt > SILENT_MS) {
    updatePillowStatus({ connected: false, inBed: false, lastSeenAt });
  }
}

/** Asks the bed: by day, without sound and with nobody looking, nothing hangs on the bed. */
async function poll(): Promise<void> {
  noticeSilence();
  const now = performance.now();
  if (now < busyUntil || !(isNightSleepWindow() || isMixOn() || watchers > 0)) return;
  busyUntil = now + LONGEST_POLL_MS;
  await pollPillowMqttOnce();
  busyUntil = 0;
}

export function startPillowBridgeWatcher(periodMs = PERIOD_MS): void {
  if (isStarted) return;
  isStarted = true;
  void loadSensorBridgeSettings();
  void poll();
  startTicker(Math.max(LEAST_PERIOD_MS, periodMs), () => void poll());
}

/** Forgets the bed at an account's end. */
export function forgetPillowBridge(): void {
  bind(null);
  generation += 1;
  none = null;
  forgetLead();
  forgetSensorBridge();
}
