/*
 * Plays the SDK over the given devices, with one link at most, held in `linked`. Only `begin` and
 * `end` change that link, and between them `push` tells vitals every minute. Questions that take
 * the device time run through `answer`, which logs the call, waits, and then checks that the link
 * it started on still stands. The fields of `sdk` are read when they are needed, so a change to
 * them counts from the next answer on.
 */
import { wait } from "@/core/async";
import type { CoolWearEvents, CoolWearModule, CoolWearVitals } from "@/platform/coolwearModule.types";
import type { CoolwearDevice } from "./coolwear";
import { keepState } from "./keptState";
import { createSdkEvents, findSdk } from "./sdkEvents";

const STRANGER = "0A:0B:0C:0D:0E:02";
const PUSH_MS = 60_000;
const STAGE_MINUTES = 20;

/**
 * The necklace's and bracelet's SDK at its worst: the first sleep sync of a link finds nothing, a night comes without its
 * times, held values are told again and again as new ones, also when the device isn't worn, another device's push slips
 * through, and a call whose link is gone is never answered.
 */
export function createCoolwearSdk(devices: readonly CoolwearDevice[]) {
  const of = createSdkEvents<CoolWearEvents>();
  const sdk = keepState("coolwearSdk", {
    /** False for a build without it: then the app talks to the necklace by itself. */
    isInstalled: false,
    /** Operations that this build's SDK doesn't have. */
    missing: [] as string[],
    hasTemperature: true,
    /** Answers like a device whose record isn't ready. */
    failedSleepSyncs: 1,
  });
  const calls: string[] = [];
  let linked: CoolwearDevice | null = null;
  /** Counts the links. */
  let links = 0;
  // Failed sleep syncs of this link; `begin` sets it back, so each new link has to fail anew.
  let sleepSyncs = 0;
  let ticker: ReturnType<typeof setInterval> | undefined;

  // The link is cleared before the event goes out, so a listener that asks `isConnected` already
  // hears false. Without a link it does nothing, and a second disconnect tells nothing.
  function end(): void {
    if (!linked) return;
    const { mac } = linked;
    linked = null;
    clearInterval(ticker);
    of("onConnectionStateChange").emit({ connected: false, mac });
  }
  function begin(device: CoolwearDevice): void {
    linked = device;
    links += 1;
    sleepSyncs = 0;
    ticker = setInterval(push, PUSH_MS);
    of("onConnectionStateChange").emit({ connected: true, mac: device.mac.toLowerCase() });
  }

  function bodyOf(device: CoolwearDevice): CoolWearVitals {
    const { stress, ...body } = device.held().body;
    if (!sdk.hasTemperature) delete body.temperature;
    // A stress of 3 becomes an anxiety of 60; 0 stays 0 and a missing value stays missing, both
    // with the level "无效" (invalid).
    return { ...body, anxiety: stress && stress * 20, anxietyLevel: stress ? "轻度焦虑" : "无效" };
  }
  const factsOf = (device: CoolwearDevice): CoolWearVitals => ({
    mac: device.mac,
    battery: device.battery,
    charging: device.isCharging,
    firmwareVersion: "3.0.1.12",
    steps: device.stepsNow(),
  });

  function push(): void {
    if (!linked) return;
    of("onBattery").emit({ battery: linked.battery, charging: linked.isCharging });
    // The last `mac` wins over the one from `factsOf`. The same device is thus told without colons
    // here, in lower case when it links and as it stands when it unlinks, so a listener must bring
    // them to one form.
    of("onVitalsUpdate").emit({ ...bodyOf(linked), ...factsOf(linked), mac: linked.mac.replaceAll(":", "") });
    of("onVitalsUpdate").emit({ heartRate: 181, steps: 40_000, mac: STRANGER });
  }

  async function answer<T>(name: string, make: (device: CoolwearDevice) => T, takesMs?: number): Promise<T> {
    calls.push(name);
    if (!linked) throw new Error("NOT_CONNECTED");
    // The number of the link is kept beside the device, because the same device can be linked
    // again during the wait. A question asked on link 3 stays open forever once link 4 has begun.
    const [mine, device] = [links, linked];
    await wait(takesMs ?? device.answerMs);
    return mine === links && linked && !device.isMute ? make(device) : new Promise<T>(() => {});
  }
  // A device that isn't worn takes the whole measuring time too, and then answers with an empty
  // object.
  const measure = (name: string, pick: (body: CoolWearVitals) => CoolWearVitals) =>
    answer(name, (device) => (device.isWorn ? pick(bodyOf(device)) : {}), linked?.measureMs);

  function sleepOf({ nights }: CoolwearDevice): CoolWearVitals {
    const [night] = nights;
    // With `failedSleepSyncs` at 1 the first call throws and the second gets through. Without a
    // night every call fails, and `answer` turns the throw into a rejected promise.
    if (!night || sleepSyncs < sdk.failedSleepSyncs) {
      sleepSyncs += 1;
      throw new Error("SLEEP_SYNC_TIMEOUT");
    }
    const { startTimeMs = 0, endTimeMs = 0, sleepDayMs: _day, ...minutes } = night;
    // A started stage counts as a whole one: 452 minutes give 22.6, so 23 stages. Their timestamps
    // are in seconds, 1200 apart.
    const count = Math.ceil((endTimeMs - startTimeMs) / (STAGE_MINUTES * 60_000));
    const stages = Array.from({ length: count }, (_, place) => ({
      timestamp: Math.round(startTimeMs / 1000) + place * STAGE_MINUTES * 60,
      status: place % 3,
    }));
    return { sleep: { ...minutes, stage: "light", stages }, sleepHistory: nights };
  }

  async function scan(name: string, timeoutMs: number): Promise<void> {
    calls.push(name);
    const wanted = devices.filter((device) => device.name.startsWith("OM_P1A") === (name === "bracelet scan"));
    // Sightings come 300 and 1200 ms after the start, and the last wait fills up the rest of
    // `timeoutMs`. Reach and link are looked at anew in each round.
    for (const waitMs of [300, 900]) {
      await wait(waitMs);
      for (const { isInReach, battery, ...device } of wanted.filter((near) => near.isInReach && near !== linked)) {
        const mac = device.mac.replaceAll(":", "").toLowerCase();
        of("onScanResult").emit({ mac, name: device.name, rssi: -60, battery, isCharging: device.isCharging });
      }
    }
    await wait(timeoutMs - 1200);
  }

  const operations: CoolWearModule = {
    async init() {
      calls.push("init");
    },
    isConnected: async () => linked !== null,
    startOpenK6Scan: (timeoutMs) => scan("scan", timeoutMs),
    startOpenBraceletScan: (timeoutMs) => scan("bracelet scan", timeoutMs),
    async stopScan() {},
    async connect(mac, name) {
      calls.push(`connect ${mac} ${name}`);
      if (linked) throw new Error("already connected");
      // Upper or lower case doesn't matter, but colons do: an address as `scan` tells it has to
      // get them back first. When no device matches, the call still resolves, so only the
      // connection event proves a link.
      const device = devices.find((near) => near.isInReach && near.mac === mac.toUpperCase());
      if (device) begin(device);
      await wait(100);
    },
    async disconnect() {
      calls.push("disconnect");
      end();
    },
    async forceDisconnect() {
      calls.push("forceDisconnect");
      end();
    },
    requestDevInfo: () => answer("requestDevInfo", () => null),
    syncDevData: () => answer("syncDevData", () => null),
    // Answers at once and past `answer`: it isn't logged, and a mute device tells its values here
    // too.
    getVitalsSnapshot: async () => (linked ? { ...bodyOf(linked), ...factsOf(linked) } : {}),
    getCapabilities: () => answer("getCapabilities", () => ({ hasTemperature: sdk.hasTemperature })),
    ensureSleepMonitoring: () => answer("ensureSleepMonitoring", () => null),
    requestSleepSync: () => answer("requestSleepSync", sleepOf),
    startMeasure: (mode) =>
      measure(`measure ${mode}`, ({ heartRate, spo2, hrv, temperature }) => ({ heartRate, spo2, hrv, temperature })),
    requestStressMeasure: () => measure("measure stress", ({ anxiety, anxietyLevel }) => ({ anxiety, anxietyLevel })),
    addListener: (name, listener) => ({ remove: of(name).subscribe(listener) }),
  };
  return Object.assign(sdk, {
    /** As the app finds it. */
    module: (): CoolWearModule | null => findSdk(operations, sdk),
    /** Each call that reached it. */
    calls: () => calls,
    /** Linked without the app: since before its start. */
    link: begin,
    dropLink: end,
    /** What it tells unasked, and does every minute. */
    push,
  });
}
