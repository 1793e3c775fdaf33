import { wait } from "@/core/async";
import type { Emitter } from "@/core/emitter";
import type { DeviceSleepNight, ModuleLinkEvent } from "@/platform/deviceModule.types";
import { deviceNight, lastMorning } from "./deviceNight";
import { midnight } from "./wearer";

/** Another device, whose pushes slip through. */
export const STRANGER = "0A:0B:0C:0D:0E:0F";
/** So long a device is busy by itself once it is linked. */
const SETTLE_MS = 1000;
const PUSH_MS = 60_000;

interface Worn {
  mac: string;
  isInReach: boolean;
  isWorn: boolean;
  nights: DeviceSleepNight[];
  steps: number;
  isMute: boolean;
  answerMs: number;
}

interface Ways {
  links: Emitter<[ModuleLinkEvent]>;
  /** What it tells unasked. */
  push: () => void;
  /** How it refuses a read. */
  busyText: string;
  /** Whether the device is busy, beside its reads. */
  isBusy?: () => boolean;
  onEnd?: () => void;
}

/** What a ring and a band have in common: the link to their maker's SDK, and who wears them. */
export function createWornDevice(device: Worn, { links, push, busyText, isBusy, onEnd }: Ways) {
  const calls: string[] = [];
  let linked = false;
  /** Counts the links: a call that was made over an old one is never answered. */
  let count = 0;
  let readyAt = 0;
  let isReading = false;
  let countedOn = 0;
  let ticker: ReturnType<typeof setInterval> | undefined;

  function end(): void {
    if (!linked) return;
    linked = false;
    clearInterval(ticker);
    onEnd?.();
    links.emit({ connected: false, mac: device.mac });
  }
  function begin(): void {
    linked = true;
    count += 1;
    isReading = false;
    readyAt = Date.now() + SETTLE_MS;
    ticker = setInterval(push, PUSH_MS);
    links.emit({ connected: true, mac: device.mac.toLowerCase() });
  }

  async function answer<T>(name: string, make: () => T, takesMs = device.answerMs): Promise<T> {
    calls.push(name);
    if (!linked) throw new Error("NOT_CONNECTED");
    const mine = count;
    await wait(takesMs);
    return mine === count && linked && device.isInReach && !device.isMute ? make() : new Promise<T>(() => {});
  }
  /** One read at a time. */
  async function read<T>(name: string, make: () => T, takesMs?: number): Promise<T> {
    if (linked && (isReading || isBusy?.() || Date.now() < readyAt)) {
      calls.push(`${name} refused`);
      throw new Error(busyText);
    }
    isReading = linked;
    const told = await answer(name, make, takesMs);
    isReading = false;
    return told;
  }

  /** Today's steps; a device that isn't worn keeps the last day's. */
  function stepsNow(): number {
    if (device.isWorn && countedOn && countedOn !== midnight()) device.steps = 0;
    countedOn = midnight();
    return device.steps;
  }

  return {
    answer,
    read,
    isReading: () => isReading,
    stepsNow,
    /** The SDK's operations that are the same for both. */
    operations: {
      async init() {
        calls.push("init");
      },
      isConnected: async () => linked,
      async stopScan() {},
      async connect(mac: string) {
        calls.push(`connect ${mac}`);
        if (linked) throw new Error("already connected");
        await wait(device.answerMs);
        if (device.isInReach && mac.toUpperCase() === device.mac) begin();
      },
      async disconnect() {
        calls.push("disconnect");
        end();
      },
    },
    /** For people and tests. */
    controls: {
      /** Each call that reached the SDK. */
      calls: () => calls,
      isLinked: () => linked,
      /** It is linked without the app: since before its start, or because the SDK found it again. */
      link: begin,
      dropLink: end,
      /** What it tells unasked, and does every minute. */
      push,
      walk(steps: number) {
        device.steps = stepsNow() + steps;
      },
      /** Last night, or the one that ended then. */
      sleep(endTimeMs = lastMorning(), totalMinutes = 440) {
        device.nights = [deviceNight(endTimeMs, totalMinutes), ...device.nights].slice(0, 7);
      },
    },
  };
}
