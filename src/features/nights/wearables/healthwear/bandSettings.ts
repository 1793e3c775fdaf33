import { useEffect, useSyncExternalStore } from "react";
import { createLog } from "@/core/log";
import { asFlag, asNumber, asRecord } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import type { HealthWearSport } from "@/platform/healthwearModule.types";
import { kv } from "@/platform/kv";
import { getMac } from "./readings";

export interface BandSettings {
  heartMonitor: boolean;
  temperatureMonitor: boolean;
  /** Minutes between two measurements of its own. */
  interval: number;
  heartAlarm: boolean;
  /** The band warns above so many beats a minute. */
  heartLimit: number;
  spo2Alarm: boolean;
  stepGoal: number;
  /** The sport that the band records now. */
  sport: HealthWearSport | null;
}

/** The settings with which a band comes. */
const NEW: BandSettings = {
  heartMonitor: true,
  temperatureMonitor: false,
  interval: 10,
  heartAlarm: false,
  heartLimit: 100,
  spo2Alarm: false,
  stepGoal: 8000,
  sport: null,
};

type Bands = Readonly<Record<string, BandSettings>>;

const log = createLog("HealthWearSettings");

function readSettings(stored: unknown): BandSettings {
  const told = asRecord(stored) ?? {};
  const fields = Object.entries(NEW).map(([name, value]) => [
    name,
    (typeof value === "boolean" ? asFlag(told[name]) : asNumber(told[name])) ?? value,
  ]);
  return Object.fromEntries(fields) as BandSettings;
}

/** What each band has accepted, by its address: it never tells its settings itself. */
const accepted = createStoredState<Bands>({
  key: "vl_healthwear_settings",
  storage: kv,
  follows: "phone",
  empty: () => ({}),
  decode(stored) {
    const bands = asRecord(stored);
    return bands && Object.fromEntries(Object.entries(bands).map(([mac, settings]) => [mac, readSettings(settings)]));
  },
});

const settingsNow = (): BandSettings => accepted.get()[getMac()] ?? NEW;

/** The settings of the linked band. */
export function useBandSettings(): BandSettings {
  useEffect(() => void accepted.load(), []);
  return useSyncExternalStore(accepted.subscribe, settingsNow, settingsNow);
}

/** Sends a setting. Only what the band has accepted is remembered. */
export async function setOnBand(send: () => Promise<boolean>, change: Partial<BandSettings>): Promise<boolean> {
  const mac = getMac();
  try {
    if (!(await send())) return false;
  } catch (failure) {
    log.warn(Object.keys(change).join(), failure);
    return false;
  }
  void accepted.change((bands) => ({ ...bands, [mac]: { ...(bands[mac] ?? NEW), ...change } }));
  return true;
}
