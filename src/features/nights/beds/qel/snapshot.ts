/*
 * Gathers the last state, sleep and config messages of a bed into one snapshot that a page can
 * draw. The messages are first unwrapped and the product kind is settled, since the kind decides
 * which view reads the state. Rates come from the state message, with the sleep report as a
 * fallback, and presence is read only while that state is live. Nothing is stored here; the
 * snapshot is built anew from what is passed in.
 */
import { asArray, asNumber, asRecord, type JsonRecord } from "@/core/read";
import { normalizeIotSn, QEL_DEVICE_LIST, type QelProductKey } from "@/features/nights/beds/qelCatalog";
import { configView } from "./configView";
import type { IotLatestMessage } from "./iotApi";
import { isQelRealtimeFresh, qelPayloadHasRealtime } from "./liveness";
import { ibView, ipView, iswbView } from "./payloadViews";
import { findSleepReport, sleepReportRates, sleepReportView } from "./sleepReport";
import { type QelNumbers, type QelPayloadView, type QelViewField, qelPropertyParams } from "./viewFields";
import { qelIbPersonOccupied } from "./vitalHold";

/** All that a bed's last messages tell. */
export interface QelSnapshot {
  /**
   * Taken from the catalogue when the key is known there, otherwise guessed from the fields of a
   * message.
   */
  productKey: QelProductKey;
  /** The bed has ever told its state. */
  hasReport: boolean;
  /** The bed has told its state just now. */
  isLive: boolean;
  hasSleepReport: boolean;
  hasConfig: boolean;
  firmwareVer: string | undefined;
  /**
   * For qel_ib this is above 0 or undefined; the other kinds can also give 0.
   */
  heartRate: number | undefined;
  breathRate: number | undefined;
  /** Known only while it is live. */
  inBed: boolean | undefined;
  fields: QelViewField[];
  sleepFields: QelViewField[];
  configFields: QelViewField[];
  numbers: QelNumbers;
}

type Messages = Partial<Pick<IotLatestMessage, "raw" | "sleepRaw" | "configRaw" | "receivedAt">>;

/** For a bed of which the server doesn't say what it is. */
function guessKind({ heartData = null, HR = null, airbagsPressure = null }: JsonRecord = {}): QelProductKey {
  // The defaults replace undefined by null, so a missing field and a null one count alike, while 0
  // or an empty list counts as present. A message with neither heartData, HR nor airbagsPressure
  // ends as qel_ip.
  if (heartData !== null) return "qel_iswb";
  return HR !== null || airbagsPressure !== null ? "qel_ib" : "qel_ip";
}

const isPositive = (value: number | undefined): value is number => value !== undefined && value > 0;
/** An empty bed tells 0, which says more than nothing. */
const pickRate = (candidates: readonly (number | undefined)[]): number | undefined =>
  candidates.find(isPositive) ?? candidates.find((value) => value !== undefined);

function readRates(state: JsonRecord, report: JsonRecord | undefined) {
  // Places 0 and 3 hold heart rates, 1 and 4 breathing. A list with 0, 0 in front and 62, 15 at
  // places 3 and 4 gives 62 and 15. If only zeros are told the result is 0, and the sleep report
  // isn't asked, because ?? passes on only what is undefined.
  const list = asArray(state.HR) ?? asArray(state.hr) ?? asArray(state.heartData) ?? [];
  const { heart, breathing } = asRecord(state.deviceStatus) ?? {};
  const asleep = sleepReportRates(report);
  return {
    heartRate: pickRate([list[0], list[3], heart].map(asNumber)) ?? pickRate(asleep.heart),
    breathRate: pickRate([list[1], list[4], breathing].map(asNumber)) ?? pickRate(asleep.breath),
  };
}

function readPresence(state: JsonRecord): boolean | undefined {
  const people = asArray(state.airbagsPerson);
  // One occupied side is enough; an empty list means nobody is there.
  if (people) return people.some(qelIbPersonOccupied);
  const { person } = asRecord(state.deviceStatus) ?? {};
  // Three answers: 0 or false is empty, 1 or true is occupied, and any other value becomes
  // undefined through the last ||.
  return person === 0 || person === false ? false : qelIbPersonOccupied(person) || undefined;
}

function viewState(productKey: QelProductKey, state: JsonRecord, inBed?: boolean, sn?: string): QelPayloadView {
  if (productKey === "qel_iswb") return iswbView(state);
  return productKey === "qel_ib" ? ibView(state, inBed, sn) : ipView(asRecord(state.deviceStatus), inBed);
}

/** Reads whatever came; what is missing or has no sense is unknown. */
export function parseQelSnapshot(
  key: string,
  { raw, sleepRaw, configRaw, receivedAt }: Messages,
  sn = "",
): QelSnapshot {
  const [state, night, config] = [raw, sleepRaw, configRaw].map(qelPropertyParams);
  // A key outside the catalogue, such as velmo_mvp, finds nothing here and leads to the guess
  // below.
  const known = QEL_DEVICE_LIST.find(({ productKey }) => productKey === key)?.productKey;
  const productKey = known ?? guessKind(state ?? night ?? config);
  // A sleep report may also come inside the state message, so that is searched second.
  const report = findSleepReport(night) ?? findSleepReport(state);
  const sleep = sleepReportView(productKey, report);
  const made = configView(productKey, state, config);

  const hasReport = qelPayloadHasRealtime(raw);
  // Without a time of receipt the age can't be checked, and a message with realtime data then
  // counts as live.
  const isLive = hasReport && ((receivedAt ?? "") === "" || isQelRealtimeFresh(receivedAt));
  const inBed = isLive && state ? readPresence(state) : undefined;
  const view = viewState(productKey, state ?? {}, inBed, state && normalizeIotSn(sn));
  // Without a state message both rates stay unknown, even if a sleep report was found.
  const rates = state ? readRates(state, report) : { heartRate: undefined, breathRate: undefined };
  // For this kind the rates by side come first, left before right, and 0 is passed over: heartL 0
  // and heartR 58 give 58. When none is above 0 the rate becomes undefined, not 0.
  if (state && productKey === "qel_ib") {
    const { heartL, heartR, breathL, breathR } = view.numbers;
    rates.heartRate = [heartL, heartR, rates.heartRate].find(isPositive);
    rates.breathRate = [breathL, breathR, rates.breathRate].find(isPositive);
  }
  return {
    productKey,
    hasReport,
    isLive,
    hasSleepReport: report !== undefined,
    hasConfig: made.hasConfig,
    firmwareVer: made.firmwareVer,
    ...rates,
    inBed,
    fields: view.fields,
    sleepFields: sleep.fields,
    configFields: made.fields,
    numbers: { ...view.numbers, ...sleep.numbers, ...made.numbers },
  };
}
