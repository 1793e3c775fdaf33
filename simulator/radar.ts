import { wait } from "@/core/async";
import type { RadarEvents, RadarModule, RadarModuleVitals } from "@/platform/radarModule.types";
import { keepState } from "./keptState";
import { createSdkEvents, findSdk } from "./sdkEvents";
import { bodyAt } from "./wearer";

const LIVE_MS = 1000;
const RELINK_MS = 3000;
const ALARM_MS = 5000;
const FALL = 14;
const WAVE_SAMPLES = 120;
const WAVE_MS = 100;
const ROOM = { somebody: 1, nobody: 0, analysing: 11, fault: 21 } as const;

const bare = (mac: string) => mac.replaceAll(":", "");

/**
 * A bio-radar on the night table and the phone's hold on it, at their worst: it tells a sleeper's rates only while they
 * change, names no rate when he has gone, links itself again after a loss, and lets a neighbour's reading slip through.
 * People and tests set the fields at any time.
 */
export function createRadar() {
  const of = createSdkEvents<RadarEvents>();
  const radar = keepState("radar", {
    mac: "24:6F:28:AB:C6:1A",
    name: "OME_BR485",
    isInReach: false,
    /** Who is in front of it, or what keeps it from telling. */
    room: "somebody" as keyof typeof ROOM,
    /** The sleeper's rates; null for those of a calm one. */
    heartRate: null as number | null,
    breathRate: null as number | null,
    /** 0 to 255. */
    movement: 2,
    alarmType: 0,

    /** False on an iPhone, and in a build without the module. */
    isInstalled: true,
    /** Operations that this build's module doesn't have. */
    missing: [] as string[],
    answerMs: 200,
  });
  const calls: string[] = [];
  let wantedMac = "";
  let linkedMac = "";
  let hidden: readonly string[] = [];
  let ticker: ReturnType<typeof setInterval> | undefined;
  let relink: ReturnType<typeof setInterval> | undefined;

  function vitalsNow(): RadarModuleVitals {
    const isThere = radar.room === "somebody";
    const rates = {
      heartRate: radar.heartRate ?? bodyAt(Date.now()).heartRate - 6,
      breathRate: radar.breathRate ?? 14 + Math.round(Math.sin(Date.now() / 90_000)),
    };
    return {
      ...{ mac: linkedMac, inBed: ROOM[radar.room], signal: 50, alarmType: radar.alarmType, timestamp: Date.now() },
      movement: isThere ? radar.movement : 0,
      ...(isThere && rates),
    };
  }
  /** The chest goes up and down with each breath, and trembles with each beat. */
  function wave(perMinute: number, height: number): number[] {
    const at = (place: number) => (Date.now() - (WAVE_SAMPLES - place) * WAVE_MS) / 60_000;
    const swing = radar.room === "somebody" ? height : 0;
    return Array.from({ length: WAVE_SAMPLES }, (_, place) =>
      Math.round(128 + swing * Math.sin(2 * Math.PI * perMinute * at(place))),
    );
  }
  function wavesNow() {
    const { breathRate = 0, heartRate = 0 } = vitalsNow();
    return { breathWave: wave(breathRate, 32), heartWave: wave(heartRate, 12) };
  }
  function tell(): void {
    of("onVitalsUpdate").emit(vitalsNow());
    of("onVitalsUpdate").emit({ mac: "246F28FFFFFF", heartRate: 181, inBed: 1, timestamp: Date.now() });
    of("onWaveformUpdate").emit({ mac: linkedMac, ...wavesNow(), timestamp: Date.now() });
  }

  function begin(mac = bare(radar.mac)): void {
    clearInterval(relink);
    clearInterval(ticker);
    wantedMac = mac;
    linkedMac = mac;
    ticker = setInterval(tell, LIVE_MS);
    of("onConnectionStateChange").emit({ connected: true, mac });
  }
  function end(error?: string): void {
    clearInterval(ticker);
    const mac = linkedMac;
    linkedMac = "";
    if (mac) of("onConnectionStateChange").emit({ connected: false, mac, ...(error && { error }) });
  }
  /** The module goes on trying until it is told to stop, and tells of each failure. */
  function lose(): void {
    end();
    clearInterval(relink);
    relink = setInterval(() => {
      if (radar.isInReach && wantedMac === bare(radar.mac)) begin(wantedMac);
      else of("onConnectionStateChange").emit({ connected: false, mac: wantedMac });
    }, RELINK_MS);
  }
  function leave(): void {
    clearInterval(relink);
    wantedMac = "";
    end();
  }

  const operations: RadarModule = {
    async init() {
      calls.push("init");
    },
    isConnected: async () => linkedMac !== "",
    async getVitals() {
      return linkedMac ? vitalsNow() : {};
    },
    async setScanExcludeMacs(macs) {
      hidden = macs;
    },
    async startScan(durationMs) {
      calls.push("startScan");
      // The name comes only with the second packet of an advertisement.
      for (const [afterMs, name] of [
        [200, ""],
        [900, radar.name],
      ] as const) {
        setTimeout(
          () => {
            const mac = bare(radar.mac);
            if (radar.isInReach && !linkedMac && !hidden.includes(mac)) {
              of("onScanResult").emit({ mac: radar.mac, name, rssi: -52 });
            }
            of("onScanResult").emit({ mac: "24:6F:28:AB", name, rssi: -90 });
          },
          Math.min(afterMs, durationMs),
        );
      }
    },
    async stopScan() {},
    async connect(mac) {
      calls.push(`connect ${mac}`);
      await wait(radar.answerMs);
      if (radar.isInReach && mac === bare(radar.mac)) setTimeout(() => begin(mac), radar.answerMs);
    },
    async disconnect() {
      calls.push("disconnect");
      leave();
    },
    addListener: (name, listener) => ({ remove: of(name).subscribe(listener) }),
  };

  return Object.assign(radar, {
    /** The module as the app finds it. */
    module: (): RadarModule | null => findSdk(operations, radar),
    /** Each call that reached it. */
    calls: () => calls,
    vitalsNow,
    wavesNow,
    isLinked: () => linkedMac !== "",
    /** It is linked without the app: since before its start. */
    link: () => begin(),
    /** The link breaks; it comes back by itself once the radar is in reach. */
    dropLink: lose,
    /** It goes out of reach and its link with it; `isInReach = true` brings both back. */
    goAway() {
      radar.isInReach = false;
      lose();
    },
    /** The radar tells this, out of turn. */
    tell: (vitals: RadarModuleVitals) =>
      of("onVitalsUpdate").emit({ mac: linkedMac, timestamp: Date.now(), ...vitals }),
    /** Somebody falls: it says so for some seconds. */
    fall() {
      radar.alarmType = FALL;
      tell();
      setTimeout(() => {
        radar.alarmType = 0;
      }, ALARM_MS);
    },
  });
}
