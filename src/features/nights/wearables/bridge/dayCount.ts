import { asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { localClock } from "@/core/time";
import { kv } from "@/platform/kv";

/** The last count that a device told, and the day on which it first told it. */
interface Count {
  device: string;
  count: number;
  date: string;
}

function readCount(stored: unknown): Count | undefined {
  const { device, count, date } = asRecord(stored) ?? {};
  return asText(device) === undefined ? undefined : ({ device, count: asNumber(count) ?? 0, date } as Count);
}

/**
 * The steps of today. A device counts from midnight, but may still tell yesterday's count after it, and on its charger for
 * days, over the app's restart too.
 */
export function createDayCount(name: string) {
  const last = createStoredState<Count>({
    key: `@velmo_last_steps_${name}`,
    storage: kv,
    follows: "account",
    empty: () => ({ device: "", count: 0, date: "" }),
    decode: readCount,
  });
  void last.load();
  const isKnown = (held: Count, device: string, count: number) => held.device === device && held.count === count;
  return {
    /** Answers whether it is news: neither yesterday's count nor one that was told before. */
    note(device: string, count = 0): boolean {
      const { date } = localClock();
      if (count <= 0 || isKnown(last.get(), device, count)) return false;
      void last.change((held) => (isKnown(held, device, count) ? held : { device, count, date }));
      return true;
    },
    /** 0 once the day of the count is over; undefined while nothing is known of the device. */
    today(device: string): number | undefined {
      const held = last.get();
      if (held.device !== device) return undefined;
      return held.date === localClock().date ? held.count : 0;
    },
  };
}
