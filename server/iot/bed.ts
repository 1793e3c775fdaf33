import type { JsonRecord } from "@/core/read";
import { MINUTE_MS } from "@/core/time";
import { normalizeIotSn, type QelProductKey } from "@/features/nights/beds/qelCatalog";
import { serverNow } from "../clock";
import type { Store } from "../store";

/** One bed in somebody's home, as its maker's cloud knows it. */
export interface Bed {
  sn: string;
  productKey: QelProductKey;
  model?: string;
  alias?: string;
  /** The user to whose account it is bound. */
  owner?: string;
  /** To whom it was bound last: his nights stay his, should he bind it again. */
  lastOwner?: string;
  boundAt?: string;
  /** Has power and its network. */
  isOn: boolean;
  /** Who lies there now: left and right, or the one on the pillow. */
  people: [boolean, boolean];
  isSnoring: boolean;
  /** Somebody sleeps in the bed; without that no night is known of it. */
  sleeps: boolean;
  /** How far its clock is from the server's. */
  clockMs: number;
  /** When it last told something out of turn, by its own clock; 0 when it was never on. */
  toldAt: number;
  reportsFast: boolean;
  /** How many more commands the bed takes before it refuses them; all of them without a number. */
  obeys?: number;
  /** What commands have changed, in the words of its own messages. */
  settings: JsonRecord;
}

/** Still in its box: it has never been in a network. */
const NEW_BED = "A1B2C3";

export const timeOf = (store: Store, { clockMs }: Bed): number => serverNow(store) + clockMs;

export function findBed(store: Store, sn: string, productKey: QelProductKey = "qel_ip"): Bed {
  const known = store.get<Bed>("bed", normalizeIotSn(sn));
  if (known) return known;
  const isNew = normalizeIotSn(sn) === NEW_BED;
  return {
    sn: normalizeIotSn(sn),
    productKey,
    isOn: !isNew,
    people: [true, false],
    isSnoring: false,
    sleeps: true,
    clockMs: 0,
    toldAt: isNew ? 0 : serverNow(store),
    reportsFast: false,
    settings: {},
  };
}

/** A bed that is on tells every change at once, and its end. */
export function changeBed(store: Store, bed: Bed, change: Partial<Bed>): Bed {
  const next = { ...bed, ...change };
  if (bed.isOn || next.isOn) next.toldAt = timeOf(store, next);
  store.set("bed", bed.sn, next);
  return next;
}

/** When the bed last reported. Beside its changes it reports by the minute, or by the second when it was asked to. */
export function lastReportOf(store: Store, bed: Bed): number {
  const now = timeOf(store, bed);
  return bed.isOn ? Math.max(bed.toldAt, now - (now % (bed.reportsFast ? 1000 : MINUTE_MS))) : bed.toldAt;
}
