import { wait } from "@/core/async";
import type { PillowEvents, PillowModule, PillowState } from "@/platform/pillowModule.types";
import { lastMorning } from "./deviceNight";
import { keepState } from "./keptState";
import { createSdkEvents, findSdk } from "./sdkEvents";

const SLOT_MS = 120_000;
const HOUR_SLOTS = 30;
const PACKET_SLOTS = 6;
const LIVE_MS = 1000;
/** So many packets come in one breath. */
const BURST = 8;

/** What it heard in one hour of sleep, and how often it vibrated. */
export interface PillowHour {
  snore: number;
  stop: number;
}

const CALM: PillowHour[] = [2, 0, 6, 3, 9, 0, 4, 1].map((snore) => ({ snore, stop: snore >> 1 }));
const bare = (mac: string) => mac.replaceAll(":", "");
const inBytes = (seconds: number) => [24, 16, 8, 0].map((shift) => (seconds >>> shift) & 0xff);

/**
 * A snore pillow and its maker's SDK, at their worst: the link may stand before the SDK has answered, no event says which
 * pillow it tells of, nothing marks the end of the history, asked twice it tells it twice, a last packet slips through
 * after the link is gone, and who stops its vibrating ends its whole guard against snoring. People and tests set the fields at any time.
 */
export function createSnorePillow() {
  const of = createSdkEvents<PillowEvents>();
  const pillow = keepState("pillow", {
    mac: "F8:34:6D:EE:85:8A",
    isInReach: false,
    /** Other pillows nearby. */
    neighbours: [] as string[],
    isLainOn: false,
    /** Plugged in then: its memory goes no further back. */
    startedAt: 0,
    /** The hours of sleep in its memory, each by its beginning. */
    hours: [] as (PillowHour & { at: number })[],
    vibrationLevel: 5,
    snoreSensitivity: 5,
    noiseSensitivity: 5,

    /** False on an iPhone, and in a build without the SDK. */
    isInstalled: true,
    /** Operations that this build's SDK doesn't have. */
    missing: [] as string[],
    /** It takes questions and never answers. */
    isMute: false,
    answerMs: 200,
    /** From one burst of the history to the next. */
    burstMs: 40,
  });
  const calls: string[] = [];

  let linkedMac = "";
  /** Counts the links: what was asked over an old one is never answered. */
  let links = 0;
  let ticker: ReturnType<typeof setInterval> | undefined;
  let shown: readonly string[] = [];
  let hidden: readonly string[] = [];
  const ways = { autoInterventionEnabled: false, backgroundKeepAlive: true, streamMode: 1 };

  function end(error?: string): void {
    if (!linkedMac) return;
    linkedMac = "";
    clearInterval(ticker);
    of("onConnectionStateChange").emit({ connected: false, error });
  }
  function begin(mac = pillow.mac): void {
    linkedMac = bare(mac);
    links += 1;
    ticker = setInterval(tellLive, LIVE_MS);
    of("onConnectionStateChange").emit({ connected: true });
  }

  function tellLive(): void {
    const { isLainOn } = pillow;
    const seen = { inBed: isLainOn, signal: isLainOn ? 42 : 0, movement: isLainOn ? 3 : 0, alarm: 0 };
    of("onLiveStatus").emit({ ...seen, s1: 0, s2: 0, consecutiveCount: 0, timestamp: Date.now() });
    const samples = Array.from({ length: 20 }, (_, at) => Math.round(128 + 9 * Math.sin(Date.now() / 700 + at / 3)));
    if (isLainOn) of("onWaveformUpdate").emit({ samples, timestamp: Date.now() });
  }

  async function answer<T>(name: string, make: () => T): Promise<T> {
    calls.push(name);
    if (!linkedMac) throw new Error("NOT_CONNECTED");
    const mine = links;
    await wait(pillow.answerMs);
    return mine === links && linkedMac && !pillow.isMute ? make() : new Promise<T>(() => {});
  }

  /** Who sleeps on it lies still at the full hour and moves through the rest. */
  function slotAt(at: number): number[] {
    const hour = pillow.hours.find((entry) => at >= entry.at && at < entry.at + HOUR_SLOTS * SLOT_MS);
    const slot = hour ? Math.floor((at - hour.at) / SLOT_MS) : 0;
    if (!hour || slot === 0) return [0, 0, 0];
    return slot === 9 ? [hour.snore, hour.stop, 1] : [0, 0, 1];
  }
  function historyPackets(): number[][] {
    const started = Math.floor(pillow.startedAt / 1000);
    const slots = Math.max(0, Math.floor((Date.now() - pillow.startedAt) / SLOT_MS));
    const count = pillow.startedAt ? Math.ceil(slots / PACKET_SLOTS) : 0;
    const data = Array.from({ length: count }, (_, packet) => {
      const bytes = Array.from({ length: PACKET_SLOTS }, (_none, place) => {
        const slot = packet * PACKET_SLOTS + place;
        return slot < slots ? slotAt(pillow.startedAt + slot * SLOT_MS) : [0xff, 0xff, 0xff];
      });
      return [packet >> 8, packet & 0xff, ...bytes.flat()];
    });
    return [[0x55, 0xaa, ...inBytes(started), 0, 0, 0, 0], ...data];
  }
  async function sendHistory(): Promise<void> {
    const mine = links;
    for (const [index, bytes] of historyPackets().entries()) {
      of("onHistoryPacket").emit({ bytes });
      if (mine !== links || !linkedMac) return;
      if (index % BURST === 0) await wait(pillow.burstMs);
    }
  }

  const set = (name: string, values: object) => answer(name, () => void Object.assign(pillow, values));
  const levels = () => {
    const { vibrationLevel, snoreSensitivity, noiseSensitivity } = pillow;
    return { vibrationLevel, snoreSensitivity, noiseSensitivity };
  };

  const operations: PillowModule = {
    async init() {
      calls.push("init");
    },
    isConnected: async () => linkedMac !== "",
    async getCachedState(): Promise<PillowState> {
      return linkedMac ? { ...levels(), ...ways, mac: linkedMac, deviceTimeSec: Math.floor(Date.now() / 1000) } : {};
    },
    async setScanAllowMacs(macs) {
      shown = macs;
    },
    async setScanExcludeMacs(macs) {
      hidden = macs;
    },
    async startScan(timeoutMs) {
      calls.push("startScan");
      // A name comes only with the second packet of an advertisement.
      for (const [afterMs, name] of [
        [200, ""],
        [900, "SNORE"],
      ] as const) {
        const tell = () => {
          const near = [...(pillow.isInReach && !linkedMac ? [pillow.mac] : []), ...pillow.neighbours].map(bare);
          for (const mac of near.filter((one) => (!shown.length || shown.includes(one)) && !hidden.includes(one))) {
            of("onScanResult").emit({ mac, name, rssi: -58 });
          }
          of("onScanResult").emit({ mac: "F8346DEE85", name, rssi: -90 });
        };
        setTimeout(tell, Math.min(afterMs, timeoutMs));
      }
    },
    async stopScan() {},
    async connect(mac) {
      calls.push(`connect ${mac}`);
      if (linkedMac) throw new Error("already connected");
      if (pillow.isInReach && mac === bare(pillow.mac)) begin();
      await wait(pillow.answerMs);
    },
    async disconnect() {
      calls.push("disconnect");
      end();
    },

    syncTime: () => answer("syncTime", () => null),
    refreshDeviceTime: () => answer("refreshDeviceTime", () => Math.floor(Date.now() / 1000)),
    getSettings: () => answer("getSettings", levels),
    setVibrationLevel: (vibrationLevel) => set(`vibration ${vibrationLevel}`, { vibrationLevel }),
    setSensitivity: (snoreSensitivity, noiseSensitivity) =>
      set(`sensitivity ${snoreSensitivity} ${noiseSensitivity}`, { snoreSensitivity, noiseSensitivity }),
    triggerVibration: (level) => answer(`vibrate ${level}`, () => null),
    stopDeviceOutput: () =>
      answer("stopDeviceOutput", () => void Object.assign(ways, { autoInterventionEnabled: false })),
    setStreamMode: (mode) =>
      answer(`stream ${mode}`, () => {
        ways.streamMode = mode;
        return mode;
      }),
    getStreamMode: () => answer("getStreamMode", () => ways.streamMode),
    setAutoInterventionEnabled: (isOn) =>
      answer(`intervention ${isOn}`, () => void Object.assign(ways, { autoInterventionEnabled: isOn })),
    getAutoInterventionEnabled: () => answer("getAutoInterventionEnabled", () => ways.autoInterventionEnabled),
    setBackgroundKeepAliveEnabled: (isOn) =>
      answer(`keepAlive ${isOn}`, () => void Object.assign(ways, { backgroundKeepAlive: isOn })),
    getBackgroundKeepAliveEnabled: () => answer("getBackgroundKeepAliveEnabled", () => ways.backgroundKeepAlive),

    syncHistory: () => answer("syncHistory", () => void sendHistory()),
    clearHistory: () => set("clearHistory", { hours: [] }),
    addListener: (name, listener) => ({ remove: of(name).subscribe(listener) }),
  };
  return Object.assign(pillow, {
    /** The SDK as the app finds it. */
    module: (): PillowModule | null => findSdk(operations, pillow),
    /** Each call that reached the SDK. */
    calls: () => calls,
    isLinked: () => linkedMac !== "",
    /** The SDK has it vibrate when it hears snoring. */
    isOnGuard: () => linkedMac !== "" && ways.autoInterventionEnabled,
    /** It is linked without the app: since before its start, or because the SDK found it again. */
    link: begin,
    dropLink: end,
    /** Somebody sleeps on it: hour by hour, until then. */
    sleep(untilMs = lastMorning(), night = CALM) {
      const at = (hour: number) => untilMs - (night.length - hour) * HOUR_SLOTS * SLOT_MS;
      pillow.startedAt ||= at(0) - SLOT_MS * 5;
      pillow.hours = [...pillow.hours, ...night.map((entry, hour) => ({ ...entry, at: at(hour) }))];
    },
    /** It hears snoring, and vibrates if it is on guard. */
    snore() {
      if (linkedMac && ways.autoInterventionEnabled)
        of("onAntiSnoreTriggered").emit({ vibrationLevel: pillow.vibrationLevel, timestamp: Date.now() });
    },
  });
}
