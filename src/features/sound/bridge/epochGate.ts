import { MINUTE_MS } from "@/core/time";
import { bridgeSettings } from "./bridgeSettings";
import { feedSensorEpoch } from "./sensorBridge";
import { isNightSleepWindow } from "./sleepWindows";
import type { SensorEpoch } from "./types";

const EPOCH_MS = MINUTE_MS / 2;
/** A sensor that says nothing for so long is gone. */
export const SILENT_MS = 3 * MINUTE_MS;

/** Which sensor is believed first: the phone only says that somebody put it down, and the user may prefer his bed. */
export const TRUST = { phone: 0, bed: 1, chosen: 2 } as const;
type Trust = (typeof TRUST)[keyof typeof TRUST];

interface Lead {
  sn: string | undefined;
  trust: Trust;
  inBed: boolean;
  heardAt: number;
  /** The half minute of the sensor's last epoch. */
  slot: number;
}

let lead: Lead | null = null;

const isReporting = (now = Date.now()): boolean => lead !== null && now - lead.heardAt <= SILENT_MS;

/** One sensor leads; another takes over when that is silent, or when it knows better where the sleeper lies. */
function mayLead({ sn, inBed }: SensorEpoch, trust: Trust, now: number): boolean {
  if (!lead || lead.sn === sn || !isReporting(now)) return true;
  return inBed && trust > TRUST.phone && (trust > lead.trust || !lead.inBed);
}

/**
 * Sensors report every second or every few minutes, and some on two ways. The night's windows count epochs, so one each
 * half minute moves it on; who leaves his bed is heard at once. Answers whether this one did.
 */
export function offerSensorEpoch(epoch: SensorEpoch, trust: Trust): boolean {
  const now = Date.now();
  if (!mayLead(epoch, trust, now)) return false;
  const { sn, inBed } = epoch;
  const slot = Math.floor(now / EPOCH_MS);
  const isSame = lead?.sn === sn;
  const hasLeft = isSame && lead?.inBed === true && !inBed;
  const isDue = lead?.slot !== slot || hasLeft;
  lead = {
    sn,
    trust: isSame && lead ? (Math.max(lead.trust, trust) as Trust) : trust,
    inBed: isDue ? inBed : (lead?.inBed ?? inBed),
    heardAt: now,
    slot,
  };
  if (isDue) feedSensorEpoch(epoch);
  return isDue;
}

/** Whether the sound will go by itself once the user sleeps: a sensor reports, and he lets it. */
export const willFadeOnSleep = (): boolean =>
  isReporting() && isNightSleepWindow() && bridgeSettings.get().autoFadeOutOnSleep;

export function forgetLead(): void {
  lead = null;
}
