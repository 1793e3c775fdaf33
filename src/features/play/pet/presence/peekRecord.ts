import { asListOf, asNumberFrom, asOneOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { localClock } from "@/core/time";
import type { PeekCorner } from "@/features/mind/velmo/persona/petConfig";
import { kv } from "@/platform/kv";

export interface PeekDailyRecord {
  /** The phone's own date. */
  date: string;
  count: number;
  /** Epoch milliseconds; 0 when there was none. */
  lastPeekAt: number;
  corners: readonly PeekCorner[];
}

const CORNERS: readonly PeekCorner[] = ["top", "bottom", "left", "right"];
const emptyDay = (date = ""): PeekDailyRecord => ({ date, count: 0, lastPeekAt: 0, corners: [] });

const record = createStoredState<PeekDailyRecord>({
  key: "@velmo_peek_daily",
  storage: kv,
  follows: "account",
  empty: emptyDay,
  decode(stored) {
    const { date, count, lastPeekAt, corners } = asRecord(stored) ?? {};
    return {
      date: asText(date) ?? "",
      count: asNumberFrom(0, 1e3)(count) ?? 0,
      lastPeekAt: asNumberFrom(0, Number.MAX_SAFE_INTEGER)(lastPeekAt) ?? 0,
      corners: asListOf(corners, (corner) => asOneOf(corner, CORNERS)) ?? [],
    };
  },
});

function ofToday(day: PeekDailyRecord): PeekDailyRecord {
  const { date } = localClock();
  return day.date === date ? day : emptyDay(date);
}

export const loadPeekDailyRecord = async (): Promise<PeekDailyRecord> => ofToday(await record.load());

/** Whether Velmo has peeked in, on whatever day. */
export const hasEverPeeked = (): boolean => record.get().lastPeekAt > 0;

/** Answers whether it could be stored. */
export const recordPeekEvent = (corner: PeekCorner): Promise<boolean> =>
  record.change((stored) => {
    const { date, count, corners } = ofToday(stored);
    return { date, count: count + 1, lastPeekAt: Date.now(), corners: [...corners, corner] };
  });
