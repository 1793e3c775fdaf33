import { localClock } from "@/core/time";

/**
 * The steps of today. A device counts from midnight, but may still tell yesterday's count after it, and on its charger for
 * days.
 */
export function createDayCount() {
  let held = { device: "", count: 0, date: "" };
  return {
    /** Answers whether it is news: neither yesterday's count nor one that was told before. */
    note(device: string, count = 0): boolean {
      const isNews = count > 0 && !(held.device === device && held.count === count);
      if (isNews) held = { device, count, date: localClock().date };
      return isNews;
    },
    /** 0 once the day of the count is over; undefined while nothing is known of the device. */
    today: (device: string): number | undefined =>
      held.device === device ? (held.date === localClock().date ? held.count : 0) : undefined,
  };
}
