import { withTimeLimit } from "@/core/async";
import { asNumber } from "@/core/read";
import type { PillowEvents, PillowSettings, PillowState } from "@/platform/pillowModule.types";
import { dropTransfer, forgetReports, syncHistory } from "./history";
import { ensureInit, link, normalizePillowMac } from "./pillowLink";
import { noteSwitches, pillowSwitches } from "./pillowSwitches";

const SCAN_MS = 15_000;
const LIVE_MS = 3000;
const LINK_LIMIT = { timeoutMs: 45_000, timeoutText: "Pillow BLE connection timeout" };
/** The number by which the SDK clears the whole history. */
const WHOLE_HISTORY = 0;

export type PillowLiveStatus = Required<PillowEvents["onLiveStatus"]>;

const UNKNOWN = {
  settings: { vibrationLevel: 1, snoreSensitivity: 1, noiseSensitivity: 1 } satisfies PillowSettings,
  live: null as PillowLiveStatus | null,
  /** When the pillow last vibrated against snoring; 0 for never. */
  antiSnoreAt: 0,
  /** The pillow's clock, in epoch seconds; 0 until it has been read. */
  clockSec: 0,
};
/** What the linked pillow has told of itself. */
let held = UNKNOWN;

function noteSettings(told: PillowState): PillowSettings {
  const settings = { ...held.settings };
  for (const name of Object.keys(settings) as (keyof PillowSettings)[]) {
    settings[name] = asNumber(Number(told[name] ?? Number.NaN)) ?? settings[name];
  }
  held = { ...held, settings };
  return settings;
}

function noteClock(seconds: number | undefined): number | undefined {
  const clockSec = asNumber(seconds);
  if (clockSec) held = { ...held, clockSec };
  return clockSec;
}

function takeLiveStatus(told: PillowEvents["onLiveStatus"]): PillowLiveStatus {
  const { inBed, movement = 0, signal = 0, alarm = 0, s1 = 0, s2 = 0, consecutiveCount = 0 } = told;
  const { timestamp = Date.now() } = told;
  const live = { inBed: Boolean(inBed), movement, signal, alarm, s1, s2, consecutiveCount, timestamp };
  held = { ...held, live };
  return live;
}

function takeAntiSnore({ vibrationLevel = 0, timestamp = Date.now() }: PillowEvents["onAntiSnoreTriggered"]) {
  held = { ...held, antiSnoreAt: timestamp };
  return { vibrationLevel, timestamp };
}

const onLiveStatus = link.follow("onLiveStatus", takeLiveStatus);

/**
 * Whether somebody lies on the pillow, by its next word, which comes every second: the phone itself may have slept
 * since the last one.
 */
async function isLainOn(): Promise<boolean> {
  let release = () => {};
  const next = new Promise<PillowLiveStatus>((resolve) => {
    release = onLiveStatus(resolve);
  });
  const live = await withTimeLimit(next, LIVE_MS).catch(() => held.live);
  release();
  return live?.inBed ?? false;
}

const readState = () => link.tell((pillow) => pillow.getCachedState?.()).catch(() => undefined);

/** The address of the linked pillow; null when the SDK can't tell. */
const getConnectedMac = async (): Promise<string | null> => normalizePillowMac((await readState())?.mac) || null;

const stopScan = async (): Promise<void> => void (await link.tell((pillow) => pillow.stopScan?.()));

link.onConnectionStateChange(({ connected }) => {
  if (!connected) held = { ...held, live: null };
});

/** The snore pillow through its maker's SDK. Where the SDK lacks an operation, nothing happens and what is held stays. */
export const pillowNative = {
  isAvailable: link.isAvailable,
  isConnectedSync: link.isUp,
  isConnected: link.checkUp,
  getConnectedMac,
  async isLinkedTo(mac: string): Promise<boolean> {
    const isUp = await link.checkUp().catch(() => false);
    return isUp && (await getConnectedMac()) === normalizePillowMac(mac);
  },
  /** The address of the pillow that is linked, or was last. */
  getMac: (): string => normalizePillowMac(link.getMac()),
  adoptLink: link.adopt,

  async startScan(timeoutMs = SCAN_MS): Promise<void> {
    await ensureInit();
    await link.tell((pillow) => pillow.startScan?.(timeoutMs));
  },
  stopScan,
  async setScanAllowMacs(macs: readonly string[]): Promise<void> {
    await ensureInit();
    await link.tell((pillow) => pillow.setScanAllowMacs?.(macs));
  },
  async setScanExcludeMacs(macs: readonly string[]): Promise<void> {
    await ensureInit();
    await link.tell((pillow) => pillow.setScanExcludeMacs?.(macs));
  },
  connect: (mac: string): Promise<void> =>
    link.connect(mac, {
      async prepare() {
        await ensureInit();
        await stopScan().catch(() => undefined);
        dropTransfer();
        // After a lost link it is still known when the same pillow vibrated last.
        if (link.isOther(mac)) held = UNKNOWN;
      },
      leave: (pillow) => pillow.disconnect?.(),
      start: (pillow) => pillow.connect?.(normalizePillowMac(mac)),
      ...LINK_LIMIT,
    }),
  async disconnect(): Promise<void> {
    await link.disconnect((pillow) => pillow.disconnect?.());
    link.forget();
    dropTransfer();
    held = UNKNOWN;
  },
  clearSessionCache(): void {
    link.forget();
    forgetReports();
    held = UNKNOWN;
  },

  getSettings: () => held.settings,
  getLiveStatus: () => held.live,
  isLainOn,
  getLastAntiSnoreAt: () => held.antiSnoreAt,
  getDeviceTimeSec: () => held.clockSec,
  /** Brings all that the SDK holds up to date. */
  async refreshCachedState(): Promise<void> {
    const state = (await readState()) ?? {};
    noteSwitches(state);
    noteClock(state.deviceTimeSec);
    noteSettings(state);
  },
  fetchSettings: async (): Promise<PillowSettings> =>
    noteSettings((await link.ask((pillow) => pillow.getSettings?.())) ?? {}),
  async setVibrationLevel(vibrationLevel: number): Promise<void> {
    await link.ask((pillow) => pillow.setVibrationLevel?.(vibrationLevel));
    noteSettings({ vibrationLevel });
  },
  async setSensitivity(snoreSensitivity: number, noiseSensitivity: number): Promise<void> {
    await link.ask((pillow) => pillow.setSensitivity?.(snoreSensitivity, noiseSensitivity));
    noteSettings({ snoreSensitivity, noiseSensitivity });
  },
  async triggerVibration(level: number): Promise<void> {
    await link.ask((pillow) => pillow.triggerVibration?.(level));
  },
  async syncTime(): Promise<void> {
    await link.ask((pillow) => pillow.syncTime?.());
  },
  async refreshDeviceTime(): Promise<number> {
    noteClock(await link.ask((pillow) => pillow.refreshDeviceTime?.()));
    return held.clockSec;
  },
  ...pillowSwitches,

  syncHistory,
  async clearHistory(): Promise<void> {
    await link.ask((pillow) => pillow.clearHistory?.(WHOLE_HISTORY));
    forgetReports();
  },

  onScanResult: link.on("onScanResult"),
  onConnectionStateChange: link.onConnectionStateChange,
  onSettings: link.follow("onSettings", noteSettings),
  onLiveStatus,
  onAntiSnoreTriggered: link.follow("onAntiSnoreTriggered", takeAntiSnore),
  onWaveformUpdate: link.follow("onWaveformUpdate", ({ samples = [], timestamp = Date.now() }) => ({
    samples: samples.map(Number),
    timestamp,
  })),
  onDeviceTime: link.follow("onDeviceTime", ({ deviceTimeSec }) => noteClock(deviceTimeSec)),
};
