/*
 * Presents the snore pillow as a device adapter: it finds and links pillows, turns generic control
 * commands into SDK calls, and builds readings from what pillowNative holds and the stored history
 * reports. A pull and a push both end in the same full reading, so a consumer never has to merge
 * partial ones. Pushes are passed on only while the pillow is the active source. Connecting runs a
 * short greeting that restores the user's choice before anything else is asked; its failures are
 * logged and don't break the link.
 */
import { withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { asNumber } from "@/core/read";
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import type { DeviceAdapter, DeviceControlCommand, SensorData } from "@/features/nights/deviceCore/contract/types";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { isActiveSession } from "@/features/nights/deviceCore/session";
import { snoredNights } from "@/features/nights/sleep/ingest/snoredNights";
import { LinkLostError } from "@/features/nights/wearables/bridge/linkCalls";
import { scanNative } from "@/features/nights/wearables/bridge/nativeScan";
import { getReports, refreshHistory } from "./history";
import type { PillowHistoryReport } from "./historyReports";
import { pillowKinds, SNORE_PILLOW } from "./kinds";
import { isValidPillowMac, normalizePillowMac } from "./pillowLink";
import { pillowNative } from "./pillowNative";

const SCAN_MS = 5000;
/** So long a new link waits for the pillow's clock and settings; it works without them. */
const GREETING_MS = 5000;
const QUIETEST = 1;

const log = createLog("SnorePillow");

/** "" while no pillow is linked. */
const getMac = (): string => (pillowNative.isConnectedSync() ? pillowNative.getMac() : "");

/** The counts of the newest night, which the pillow tells in pieces of an hour. */
function lastNightOf(reports: readonly PillowHistoryReport[]) {
  // The reports are wrapped as a reading because that is what snoredNights takes. Without a night
  // the three counts fall back to 0, while snoreMinutes is left out altogether when there are no
  // reports.
  const [night] = snoredNights({ timestamp: Date.now(), extra: { reports } });
  const { snoreTimes = 0, stopTimes = 0, moveTimes = 0, snoreMinutes } = night ?? {};
  return { snoreTimes, stopTimes, moveTimes, ...(reports.length && { snoreMinutes }) };
}

/** What the pillow does now, and the last night that it has told. */
function buildReading(): SensorData {
  // Null until the first live status and again once the link drops. The presence keys are then
  // missing from the reading, which differs from inBed being false.
  const live = pillowNative.getLiveStatus();
  const lastAntiSnoreAt = pillowNative.getLastAntiSnoreAt();
  const reports = getReports();
  return {
    deviceId: getMac(),
    adapterId: SNORE_PILLOW,
    timestamp: Date.now(),
    extra: {
      dataSource: "pillow_ble",
      ...pillowNative.getSettings(),
      ...lastNightOf(reports),
      reports,
      ...(live && {
        inBed: live.inBed,
        pillowSignal: live.signal,
        pillowAlarm: live.alarm,
        pillowMovement: live.movement,
        pillowConsecutive: live.consecutiveCount,
      }),
      ...(lastAntiSnoreAt && { lastAntiSnoreAt }),
    },
  };
}

/**
 * Logs a failure and resolves anyway, so the steps after it still run.
 */
async function attempt(name: string, step: () => Promise<unknown>): Promise<void> {
  await step().catch((failure: unknown) => log.info(name, failure));
}

/** Its clock dates the nights: a pillow that is linked anew gets the phone's. */
async function greet({ isNew }: { isNew: boolean }): Promise<void> {
  // The steps run one after another. A pillow that doesn't answer can hold this first one for 4000
  // ms, which leaves about a second of the 5000 ms that connect waits.
  await attempt("intervention", pillowNative.restoreAutoIntervention);
  if (isNew) await attempt("clock", pillowNative.syncTime);
  await attempt("settings", pillowNative.fetchSettings);
}

async function pullLastData(): Promise<SensorData> {
  // A failed refresh still yields a reading, built from the reports already held.
  if (pillowNative.isConnectedSync()) await attempt("history", refreshHistory);
  return buildReading();
}

function vibrate({ action, params }: DeviceControlCommand): Promise<void> {
  const level = asNumber(params?.level) ?? pillowNative.getSettings().vibrationLevel;
  // Without an action the pillow vibrates now and its stored level stays. With one, the level
  // itself is set: "off" stores 1, not 0.
  if (!action) return pillowNative.triggerVibration(level);
  return pillowNative.setVibrationLevel(action === "off" ? QUIETEST : level);
}

async function sendControl(command: DeviceControlCommand): Promise<void> {
  const { capability, params } = command;
  if (!pillowNative.isConnectedSync()) throw new Error("枕头未连接");
  if (capability === DeviceCapability.VIBRATION) return vibrate(command);
  if (capability !== DeviceCapability.SLEEP_AID) throw new Error(`枕头不支持: ${capability}`);
  // The SDK takes both sensitivities at once, so one that the command omits is sent again as held:
  // with 1 and 1 held, a command with only snoreSensitivity 3 sends 3 and 1.
  const { snoreSensitivity, noiseSensitivity } = pillowNative.getSettings();
  await pillowNative.setSensitivity(
    asNumber(params?.snoreSensitivity) ?? snoreSensitivity,
    asNumber(params?.noiseSensitivity) ?? noiseSensitivity,
  );
}

export function createSnorePillowAdapter(): DeviceAdapter {
  /** A push counts only while this very pillow feeds the app. */
  function tell(): void {
    const isFeeding =
      deviceManager.getActiveAdapter()?.id === SNORE_PILLOW &&
      isActiveSession({ adapterId: SNORE_PILLOW, deviceId: getMac() });
    if (isFeeding) deviceManager.emitDataUpdate(buildReading());
  }
  // All three pushes share one handler, which ignores the event's value and rebuilds the reading
  // from the held state.
  pillowNative.onSettings(tell);
  pillowNative.onLiveStatus(tell);
  pillowNative.onAntiSnoreTriggered(tell);

  return {
    id: SNORE_PILLOW,
    name: pillowKinds.kinds[SNORE_PILLOW].name,
    connectionType: "ble",
    capabilities: [
      DeviceCapability.VIBRATION,
      DeviceCapability.SLEEP_AID,
      DeviceCapability.SLEEP_MONITOR,
      DeviceCapability.BED_PRESENCE,
    ],

    scan: (onFound, timeoutMs = SCAN_MS) =>
      scanNative(
        {
          listen: (onHit) =>
            pillowNative.onScanResult(({ mac = "", name, rssi }) => {
              if (!isValidPillowMac(mac)) return;
              // The normalised address serves as the id, the same form that getMac returns, so
              // scanned and linked pillows can be compared.
              const deviceId = normalizePillowMac(mac);
              const device = { deviceId, mac: deviceId, name: name || "SNORE", rssi };
              onHit({ ...device, adapterId: SNORE_PILLOW, connectionType: "ble" });
            }),
          async start() {
            // Any other list would hide a second pillow.
            await attempt("allow all", () => pillowNative.setScanAllowMacs([]));
            await pillowNative.startScan(timeoutMs);
          },
          stop: pillowNative.stopScan,
          waitMs: timeoutMs,
        },
        onFound,
      ),
    stopScan: pillowNative.stopScan,

    async connect(deviceId) {
      if (!isValidPillowMac(deviceId)) throw new Error("无效的枕头 MAC");
      // A link that is already up to this pillow is adopted instead of being made again, and its
      // clock is then left alone.
      const isLinked = await pillowNative.isLinkedTo(deviceId);
      if (isLinked) pillowNative.adoptLink(deviceId);
      else await pillowNative.connect(deviceId);
      // The limit ends only the waiting: greeting steps still under way carry on behind it.
      await withTimeLimit(greet({ isNew: !isLinked }), GREETING_MS).catch(() => undefined);
      // The greeting swallows its failures, so a link lost meanwhile shows only here.
      if (!pillowNative.isConnectedSync()) throw new LinkLostError();
    },
    disconnect: pillowNative.disconnect,
    adoptLink(deviceId) {
      pillowNative.adoptLink(deviceId);
      void greet({ isNew: false });
    },
    isConnected: pillowNative.isConnectedSync,
    getMac,

    pullLastData,
    pullAllData: pullLastData,
    sendControl,
  };
}
