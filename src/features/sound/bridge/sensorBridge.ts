import { createEmitter } from "@/core/emitter";
import { HOUR_MS, parseTimeText } from "@/core/time";
import { currentUserDevices } from "@/features/nights/devices/userDevices";
import {
  endSensorSleepFadeOut,
  getPlayerState,
  isMixOn,
  playRecipe,
  setMasterVolume,
  setSnoreMaskingBoost,
  triggerBedExitMute,
  triggerSensorNightRescueFadeIn,
  triggerSensorSleepFadeOut,
} from "@/features/sound/sound";
import { startTimer } from "@/features/sound/sound/mixClock";
import { bridgeSettings } from "./bridgeSettings";
import { getNightSoundSummary, recordSoundSensorEvent } from "./nightSounds";
import {
  BED_PRESENCE_AUTO_PLAY_EPOCHS,
  countTrailingInBedEpochs,
  hasFallenAsleep,
  hasFallenAsleepAgain,
  hasWoken,
  isBedtimeAutoPlayWindow,
  isMoving,
  isNightSleepWindow,
  isSnoring,
} from "./sleepWindows";
import { getBestRecommendedRecipeId } from "./soundAttribution";
import { bringBack, hadSoundTonight, mayBringSoundBack, subscribeSoundStarts } from "./tonightsSound";
import type { PillowStatus, SensorBridgeEvent, SensorBridgeSnapshot, SensorBridgeState, SensorEpoch } from "./types";

const MOST_EPOCHS = 60;
const ONSET_FADE_MS = 300_000;
const RESLEPT_FADE_MS = 180_000;
const RESCUE_FADE_MS = 60_000;
const RESCUE_VOLUME = 0.2;
const AUTO_PLAY_VOLUME = 0.4;
const AUTO_PLAY_GUARD_MS = 12 * HOUR_MS;
const SNORE_BOOST = 0.15;
const QUIET_EPOCHS = 2;
/** Whoever was in bed longer ago has left it unseen, and may listen anywhere by now. */
const LEFT_WITHIN_MS = HOUR_MS;
/** A sensor that was silent for so long tells of another night. */
const NEW_NIGHT_MS = 8 * HOUR_MS;
/** Without its sensor nobody would end the sound that it has brought back. */
const LOST_SENSOR_MS = HOUR_MS / 4;

interface Fades {
  onsetFadeMs?: number;
  rescueFadeInMs?: number;
}

const initial = () => ({
  state: "idle" as SensorBridgeState,
  epochs: [] as SensorEpoch[],
  /** Epochs since the user last started a sound: he was awake then. */
  epochsAtRest: 0,
  lastEvent: null as SensorBridgeEvent | null,
  lastEventAt: null as number | null,
  autoPlayedAt: null as number | null,
  status: null as PillowStatus | null,
  quietEpochs: 0,
});

let bridge = initial();
let stopWaiting = () => {};
let snapshot: SensorBridgeSnapshot | null = null;
const changes = createEmitter<[SensorBridgeSnapshot]>();

/** The same object until something in it has changed. */
export function getSensorBridgeSnapshot(): SensorBridgeSnapshot {
  snapshot ??= {
    state: bridge.state,
    settings: bridgeSettings.get(),
    recentEpochCount: bridge.epochs.length,
    lastEvent: bridge.lastEvent,
    lastEventAt: bridge.lastEventAt,
    pillowStatus: bridge.status,
  };
  return snapshot;
}

export const subscribeSensorBridge = changes.subscribe;
export const getPillowStatus = (): PillowStatus | null => bridge.status;

function changed(): void {
  snapshot = null;
  changes.emit(getSensorBridgeSnapshot());
}

bridgeSettings.subscribe(({ autoFadeOutOnSleep }) => {
  if (!autoFadeOutOnSleep) endSensorSleepFadeOut();
  changed();
});

/** What the update doesn't name stays. */
export function updatePillowStatus(update: Partial<PillowStatus>): void {
  const none = { connected: true, inBed: false, moving: false, snoreActive: false };
  const next: PillowStatus = { ...none, ...bridge.status, lastSeenAt: Date.now(), ...update };
  const isSame = (a: PillowStatus | null) => JSON.stringify({ ...a, lastSeenAt: 0 });
  const isNews = isSame(next) !== isSame(bridge.status);
  bridge.status = next;
  if (isNews) changed();
}

/** A sensor may leave out the rates of somebody who still lies there. */
function statusOf(epoch: SensorEpoch): PillowStatus | null {
  const { source, inBed, snoreDb, snoreCount, timestamp } = epoch;
  const before = bridge.status;
  if (!source && !epoch.sn && epoch.breathRate === undefined && snoreDb === undefined) return before;
  const sn = epoch.sn ?? before?.sn;
  const known = sn === before?.sn ? before : null;
  return {
    connected: true,
    sn,
    productKey: known?.productKey,
    deviceName: known?.deviceName ?? currentUserDevices().find(({ deviceId }) => deviceId === sn)?.alias,
    inBed,
    moving: isMoving(epoch),
    snoreActive: isSnoring(epoch),
    heartRate: epoch.heartRate ?? (inBed ? known?.heartRate : undefined),
    breathRate: epoch.breathRate ?? (inBed ? known?.breathRate : undefined),
    snoreDb,
    snoreCount,
    lastSeenAt: timestamp,
  };
}

function note(event: SensorBridgeEvent, state: SensorBridgeState): void {
  Object.assign(bridge, { state, lastEvent: event, lastEventAt: Date.now() });
}

/** The app may have been ended since this night's sound, as phones do. */
async function playForBedtime(): Promise<void> {
  const lastHeardAt = parseTimeText((await getNightSoundSummary())?.recordedAt);
  if (lastHeardAt && isNightSleepWindow(lastHeardAt)) return;
  await playRecipe(await getBestRecommendedRecipeId());
  setMasterVolume(AUTO_PLAY_VOLUME);
}

/** Starts a sound for who lies down; not for who already sleeps, nor for who has had or ended his sound tonight. */
function greetSleeper({ timestamp }: SensorEpoch): void {
  const { state, epochs, autoPlayedAt } = bridge;
  const isGreeted = autoPlayedAt !== null && Date.now() - autoPlayedAt < AUTO_PLAY_GUARD_MS;
  if (!bridgeSettings.get().autoPlayOnBedPresence || state !== "inducing" || isGreeted || hadSoundTonight()) return;
  if (!isBedtimeAutoPlayWindow(timestamp) || countTrailingInBedEpochs(epochs) < BED_PRESENCE_AUTO_PLAY_EPOCHS) return;
  bridge.autoPlayedAt = Date.now();
  void playForBedtime().catch(() => undefined);
}

async function rescue(lengthMs: number): Promise<void> {
  await bringBack(() => triggerSensorNightRescueFadeIn(lengthMs, RESCUE_VOLUME));
}

/** Each epoch of somebody awake gives the sensor more time; then the sound goes as if he slept. */
function waitForSensor(): void {
  stopWaiting();
  if (bridge.state !== "rescuing" || !bridgeSettings.get().autoFadeOutOnSleep) return;
  stopWaiting = startTimer(LOST_SENSOR_MS, () => {
    bridge.state = "sleeping";
    triggerSensorSleepFadeOut(RESLEPT_FADE_MS);
    changed();
  });
}

function maskSnoring(epoch: SensorEpoch, isPlaying: boolean): void {
  if (!isSnoring(epoch)) {
    bridge.quietEpochs += 1;
    if (bridge.quietEpochs >= QUIET_EPOCHS) setSnoreMaskingBoost(0);
    return;
  }
  bridge.quietEpochs = 0;
  if (!bridgeSettings.get().adaptiveSnoreMasking || !isPlaying) return;
  setSnoreMaskingBoost(SNORE_BOOST);
  if (bridge.lastEvent !== "snore_masking") note("snore_masking", bridge.state);
}

/** Only who was in this very bed can leave it. */
function leaveBed(epoch: SensorEpoch, before: SensorEpoch | undefined): void {
  bridge.state = "idle";
  setSnoreMaskingBoost(0);
  if (!before?.inBed || epoch.timestamp - before.timestamp > LEFT_WITHIN_MS) return;
  triggerBedExitMute();
  note("bed_exit", "idle");
}

function follow(epoch: SensorEpoch, { onsetFadeMs, rescueFadeInMs = RESCUE_FADE_MS }: Fades): void {
  const { epochs } = bridge;
  const { autoFadeOutOnSleep, rescueFadeInOnAwake } = bridgeSettings.get();
  const { isPlaying, isFadingOut } = getPlayerState();
  if (bridge.state === "idle") bridge.state = "inducing";
  if (!isMixOn()) greetSleeper(epoch);

  if (bridge.state === "inducing" && hasFallenAsleep(epochs.slice(-bridge.epochsAtRest))) {
    note("sleep_onset", "sleeping");
    void recordSoundSensorEvent("sleep_onset");
    if (autoFadeOutOnSleep) triggerSensorSleepFadeOut(onsetFadeMs ?? ONSET_FADE_MS);
  } else if (bridge.state === "sleeping" && hasWoken(epochs)) {
    note("night_awakening", "rescuing");
    void recordSoundSensorEvent("night_awakening");
    const isSilent = !isPlaying || isFadingOut;
    if (rescueFadeInOnAwake && isSilent && mayBringSoundBack()) void rescue(rescueFadeInMs).catch(() => undefined);
  } else if (bridge.state === "rescuing" && hasFallenAsleepAgain(epochs)) {
    note("reslept", "sleeping");
    if (autoFadeOutOnSleep) triggerSensorSleepFadeOut(onsetFadeMs ?? RESLEPT_FADE_MS);
  } else maskSnoring(epoch, isPlaying);
}

/** One reading moves the night on. Producers hand theirs to `offerSensorEpoch`, which lets one through each half minute. */
export function feedSensorEpoch(epoch: SensorEpoch, fades: Fades = {}): void {
  const last = bridge.epochs.at(-1);
  if (last && epoch.timestamp - last.timestamp > NEW_NIGHT_MS) Object.assign(bridge, { state: "idle", epochs: [] });
  const before = bridge.epochs.findLast(({ sn }) => sn === epoch.sn);
  bridge.epochs = [...bridge.epochs, epoch].slice(-MOST_EPOCHS);
  bridge.epochsAtRest += 1;
  bridge.status = statusOf(epoch);
  if (!epoch.inBed) leaveBed(epoch, before);
  else if (isNightSleepWindow(epoch.timestamp)) follow(epoch, fades);
  else bridge.state = "idle";
  waitForSensor();
  changed();
}

subscribeSoundStarts(() => {
  stopWaiting();
  bridge.epochsAtRest = 0;
  if (bridge.state === "idle" || bridge.state === "inducing") return;
  bridge.state = "inducing";
  changed();
});

/** Forgets the night: the next one is another user's. */
export function forgetSensorBridge(): void {
  stopWaiting();
  bridge = initial();
  setSnoreMaskingBoost(0);
  changed();
}
