import { createLog } from "@/core/log";
import { MINUTE_MS } from "@/core/time";
import { PRESENCE } from "@/features/nights/devices/radarPresence";
import { getTonightDate } from "@/features/nights/sleep/lastNight";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { mayStoreDeviceNight } from "@/features/user/consent/gates";
import { normalizeRadarHexId } from "../radarIds";
import { radarNative } from "../radarNative";
import type { RadarLinkEvent, RadarVitals } from "../types";
import { notifyRadarLocalAlert, RADAR_ALERTS, resetRadarAlertCooldowns } from "./localAlerts";
import { appendRadarLocalSample, flushRadarLocalNights, getRadarLocalNight, noteRadarSilence } from "./localNights";
import { type Presence, watchPresence } from "./presence";
import type { RadarAlertKind, RadarLocalSample } from "./types";

/** A link that comes back so soon was never lost. */
const LOSS_MS = 12_000;
/** So long another device may have the radio to itself, which gives it back where nobody asked for it. */
const LEFT_MS = 2 * MINUTE_MS;

const log = createLog("radarWatch");

interface Session {
  /** The radar that was last heard of. */
  radarId: string;
  presence: Presence;
  /** A loss of the link is worth a word. Unknown until the radar is first heard: its link may have outlasted the app. */
  isLinkWatched?: boolean;
  lossTimer?: ReturnType<typeof setTimeout>;
  releases: (() => void)[];
}

let session: Session | null = null;

export const currentRadarNightDate = (date = Date.now()): string => getTonightDate(date);

/** Nobody waits for an alert or a sample. */
const attempt = (work: Promise<unknown>) => void work.catch((failure: unknown) => log.warn("failed", failure));
const raise = (kind: RadarAlertKind) => attempt(notifyRadarLocalAlert(kind));

const ALARMS: Readonly<Record<number, RadarAlertKind>> = { 14: "fall", 7: "vitals", 6: "stay" };

const toSample = (vitals: RadarVitals): RadarLocalSample => ({
  t: vitals.timestamp ?? Date.now(),
  hr: vitals.heartRate,
  br: vitals.breathRate,
  inBed: vitals.inBed ?? Number(vitals.inBedBool === true),
  signal: vitals.signal,
  movement: vitals.movement,
  alarm: vitals.alarmType,
});

/** Nights are health data: kept until the user switches that off. */
async function keep(mine: Session, work: () => Promise<unknown>): Promise<void> {
  await loadPrivacyConsent();
  if (mine === session && mayStoreDeviceNight()) await work();
}

/** Who was in bed before the app was ended may be away since. */
async function recallPresence(mine: Session, { t }: RadarLocalSample): Promise<void> {
  const night = await getRadarLocalNight(mine.radarId, currentRadarNightDate(t));
  const seenAt = night?.samples.findLast(({ inBed }) => inBed === PRESENCE.somebody)?.t;
  if (mine.presence.seenAt === undefined) mine.presence = { ...mine.presence, seenAt };
}

function takeReading(mine: Session, vitals: RadarVitals): void {
  // Until a link that has outlasted the app is known, a neighbour's radar can't be told from the user's.
  if (!radarNative.isConnectedSync()) return;
  const radarId = normalizeRadarHexId(vitals.mac) || mine.radarId;
  if (!radarId) return;
  const isFirst = !mine.radarId;
  mine.radarId = radarId;
  mine.isLinkWatched ??= true;
  const sample = toSample(vitals);
  attempt(keep(mine, () => appendRadarLocalSample(radarId, sample)));
  if (isFirst) attempt(recallPresence(mine, sample));

  const alarm = ALARMS[sample.alarm ?? 0];
  if (alarm) raise(alarm);
  if (sample.inBed === PRESENCE.fault) raise("device");
  const { presence, isAway } = watchPresence(mine.presence, sample);
  mine.presence = presence;
  if (isAway) raise("off_bed");
}

function stopLossTimer(mine: Session): void {
  clearTimeout(mine.lossTimer);
  mine.lossTimer = undefined;
}

/** Tells of a lost link, once until it is up again. Where the last word is too fresh, it waits for its time. */
async function tellLoss(mine: Session, isLastTry: boolean): Promise<void> {
  // The timer keeps its place while the phone answers: the module may tell of further failures meanwhile.
  const timer = mine.lossTimer;
  const kind = radarNative.isLeft() ? "left" : "disconnect";
  const isTold = !radarNative.isConnectedSync() && (await notifyRadarLocalAlert(kind));
  // The link is back, or the account has ended.
  if (mine.lossTimer !== timer) return;
  mine.lossTimer = undefined;
  if (radarNative.isConnectedSync()) return;
  if (isTold || isLastTry) mine.isLinkWatched = false;
  else waitForLink(mine, RADAR_ALERTS[kind].cooldownMs, true);
}

function waitForLink(mine: Session, ms: number, isLastTry = false): void {
  mine.lossTimer ??= setTimeout(() => attempt(tellLoss(mine, isLastTry)), ms);
}

function takeLink(mine: Session, { connected, mac }: RadarLinkEvent): void {
  mine.radarId = normalizeRadarHexId(mac) || mine.radarId;
  if (connected) {
    mine.isLinkWatched = true;
    stopLossTimer(mine);
    return;
  }
  // An absence that nobody has watched is none.
  mine.presence = { seenAt: mine.presence.seenAt };
  attempt(keep(mine, () => noteRadarSilence(mine.radarId)));
  if (mine.isLinkWatched) waitForLink(mine, radarNative.isLeft() ? LEFT_MS : LOSS_MS);
}

/** Watches over the night of whoever has a radar linked to this phone, until the account ends. */
export function ensureRadarBleSession(): void {
  if (session) return;
  const mine: Session = { radarId: "", presence: {}, releases: [] };
  session = mine;
  mine.releases = [
    radarNative.onVitalsUpdate((vitals) => takeReading(mine, vitals)),
    radarNative.onConnectionStateChange((event) => takeLink(mine, event)),
  ];
}

/** The user is about to let go of the radar: that is no loss. */
export function noteRadarUserDisconnect(): void {
  if (session) {
    session.isLinkWatched = false;
    session.presence = {};
    stopLossTimer(session);
  }
  attempt(flushRadarLocalNights());
}

export function disposeRadarBleSession(): void {
  if (!session) return;
  for (const release of session.releases) release();
  stopLossTimer(session);
  session = null;
  resetRadarAlertCooldowns();
}
