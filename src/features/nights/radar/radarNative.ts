import { once } from "@/core/async";
import { asArray, asText } from "@/core/read";
import { PRESENCE } from "@/features/nights/devices/radarPresence";
import { createDeviceLink } from "@/features/nights/wearables/bridge/deviceLink";
import { radarModule } from "@/platform/radarModule";
import type { RadarEvents, RadarModule } from "@/platform/radarModule.types";
import { dropRates, mergeVitals } from "./ble/codes";
import { isValidBleRadarMac, normalizeRadarHexId } from "./radarIds";
import type { RadarVitals, RadarWaveform } from "./types";

const SCAN_MS = 15_000;
const LINK_LIMIT = { timeoutMs: 45_000, timeoutText: "Radar BLE connection timeout" };

const link = createDeviceLink<RadarModule, RadarEvents>(radarModule);
const ensureInit = once(async () => void (await link.tell((radar) => radar.init?.(null))));

/** All that the linked radar has told, the newest of each. */
let vitals: RadarVitals = {};

/** A late word of the radar that was linked before counts for nothing. */
function takeVitals(told: RadarVitals): RadarVitals | undefined {
  if (link.isOther(told.mac)) return undefined;
  vitals = mergeVitals(vitals, told);
  return { ...vitals };
}

function takeWaveform({ mac, breathWave, heartWave, timestamp }: RadarEvents["onWaveformUpdate"]) {
  if (link.isOther(mac)) return undefined;
  const wave: RadarWaveform = {
    mac: asText(mac) ?? vitals.mac ?? "",
    breathWave: [...(asArray(breathWave) ?? [])].map(Number),
    heartWave: [...(asArray(heartWave) ?? [])].map(Number),
    timestamp: timestamp ?? Date.now(),
  };
  return wave;
}

// The rates go before others hear of a lost link: a radar out of reach tells nobody's heart rate.
link.onConnectionStateChange(({ connected, mac }) => {
  vitals = { ...(connected ? vitals : dropRates(vitals)), ...(mac && { mac }) };
});

const stopScan = async (): Promise<void> => void (await link.tell((radar) => radar.stopScan?.()));

async function refreshVitals(): Promise<RadarVitals> {
  const told = await link.ask((radar) => radar.getVitals?.());
  return (told && takeVitals(told)) ?? { ...vitals };
}

/** The address of the linked radar; null when it can't be told. */
async function getLinkedMac(): Promise<string | null> {
  const { mac } = await refreshVitals().catch(() => vitals);
  const digits = normalizeRadarHexId(mac);
  return isValidBleRadarMac(digits) ? digits : null;
}

/** Until it has worked out that nobody is there, somebody may be. */
async function seesSomebody(): Promise<boolean> {
  const { inBed } = await refreshVitals();
  return inBed === PRESENCE.somebody || inBed === PRESENCE.analysing;
}

/** The app itself has let go of the radar. */
let isLeft = false;

export const isRadarNativeAvailable = link.isAvailable;

/** The bio-radar over Bluetooth. Without the native module nothing happens, and nothing is known. */
export const radarNative = {
  /** A copy of what is known without asking; empty before the first reading. */
  getVitals: (): RadarVitals => ({ ...vitals }),
  refreshVitals,
  isConnectedSync: link.isUp,
  isConnected: link.checkUp,
  getLinkedMac,
  seesSomebody,
  /** The radar's link didn't break: the app has let go of it, for another device. */
  isLeft: (): boolean => isLeft,
  async isLinkedTo(mac: string): Promise<boolean> {
    return (await link.checkUp().catch(() => false)) && (await getLinkedMac()) === normalizeRadarHexId(mac);
  },
  adoptLink: link.adopt,

  async startScan(durationMs = SCAN_MS): Promise<void> {
    await ensureInit();
    await link.tell((radar) => radar.startScan?.(durationMs));
  },
  stopScan,
  async setScanExcludeMacs(macs: readonly string[]): Promise<void> {
    await ensureInit();
    await link.tell((radar) => radar.setScanExcludeMacs?.(macs));
  },
  /** Links the radar; ends once the link is up. */
  connect(address: string): Promise<void> {
    const mac = normalizeRadarHexId(address);
    return link.connect(mac, {
      async prepare() {
        await ensureInit();
        await stopScan().catch(() => undefined);
        vitals = { mac };
        isLeft = false;
      },
      leave: (radar) => radar.disconnect?.(),
      start: (radar) => radar.connect?.(mac),
      ...LINK_LIMIT,
    });
  },
  async disconnect(): Promise<void> {
    isLeft = true;
    await link.disconnect((radar) => radar.disconnect?.());
    link.forget();
    vitals = {};
  },
  clearSessionCache(): void {
    link.forget();
    vitals = {};
  },

  onScanResult: link.on("onScanResult"),
  onConnectionStateChange: link.onConnectionStateChange,
  /** Tells all that is known, not only what is new. */
  onVitalsUpdate: link.follow("onVitalsUpdate", takeVitals),
  onWaveformUpdate: link.follow("onWaveformUpdate", takeWaveform),
};
