/*
 * Reads a bed's report of the night, which comes in a different layout for each product.
 * `findSleepReport` picks the report out of a message's properties, and `READERS` brings it to
 * common names such as `sleepHeartL`. `sleepReportView` then words those numbers for a known
 * product, while `sleepReportRates` tries the three layouts at once.
 */
import { asArray, asNumber, asRecord, type JsonRecord } from "@/core/read";
import type { QelProductKey } from "@/features/nights/beds/qelCatalog";
import {
  drawFields,
  either,
  type FieldRow,
  isSnoring,
  numbersIn,
  numbersOf,
  type QelNumbers,
  type QelPayloadView,
  UNKNOWN,
} from "./viewFields";

/** What the bed tells of its sleeper, in a message that holds such a report. */
export function findSleepReport(params: JsonRecord = {}): JsonRecord | undefined {
  // A record of its own goes first. The mattresses' lists lie straight among the properties, so
  // there `params` itself is handed back as the report, and the readers look the list up in it.
  const named = asRecord(params.SleepReportNew) ?? asRecord(params.sleepReportNew);
  const isReport = ["ISWBSleepReport", "iswbSleepReport", "ibNew"].some((name) => asArray(params[name]));
  return named ?? (isReport ? params : undefined);
}

/**
 * The nulls stand for places that aren't read. They keep the right side beginning at place 6, with
 * its heart rate at 10.
 */
const IB_PLACES = [
  ...["sleepPersonL", "sleepSnoreL", null, "sleepBreathL", "sleepHeartL", null],
  ...["sleepPersonR", "sleepSnoreR", null, "sleepBreathR", "sleepHeartR"],
];
const ISWB_PLACES = [
  ...["sleepPersonL", "sleepSnoreL", "sleepBreathL", "sleepHeartL", "movingL"],
  ...["sleepPersonR", "sleepSnoreR", "sleepBreathR", "sleepHeartR", "movingR"],
];

const READERS: Readonly<Record<QelProductKey, (report: JsonRecord) => QelNumbers>> = {
  qel_ib: (report) => numbersIn(asArray(report.ibNew) ?? report.ibnew, IB_PLACES),
  qel_iswb: (report) => numbersIn(asArray(report.ISWBSleepReport) ?? report.iswbSleepReport, ISWB_PLACES),
  // The pillow has one sleeper, so its names carry no side. A `heartRate` of 0 still goes before
  // `heart`, since `??` passes over missing values and not over zero.
  qel_ip: (report) => ({
    ...numbersOf(report, ["moving"]),
    sleepPerson: asNumber(report.person),
    sleepHeart: asNumber(report.heartRate) ?? asNumber(report.heart),
    sleepBreath: asNumber(report.breathing),
    // `snoreStatus` is a count here, and a switch in the pillow's state.
    sleepSnoreCount: asNumber(report.snoreStatus),
    sleepSnoreKill: asNumber(report.snoreKill),
    sleepDb: asNumber(report.db),
  }),
};

const inBed = either("有人", "无人");

/** One side of a mattress; only one of the two kinds tells how much somebody moves. */
const sideFields = (side: "L" | "R", name: string, moving: FieldRow[] = []): FieldRow[] => [
  [`sleepPerson${side}`, `${name}睡眠在床`, inBed],
  [`sleepHeart${side}`, `${name}睡眠心率`],
  [`sleepBreath${side}`, `${name}睡眠呼吸`],
  ...moving,
  [`sleepSnore${side}`, `${name}睡眠打鼾`, isSnoring],
];

/**
 * Nothing told and a count of zero stay apart: undefined gives the dash, 0 gives the word for
 * none, and a snore count of 3 the word for some.
 */
const counted =
  (some: string, none: string, isSome: (count: number) => boolean) =>
  (count: number | undefined): string =>
    count === undefined ? UNKNOWN : isSome(count) ? some : none;

const FIELDS: Readonly<Record<QelProductKey, readonly FieldRow[]>> = {
  qel_ib: [...sideFields("L", "左"), ...sideFields("R", "右")],
  qel_iswb: [...sideFields("L", "左", [["movingL", "左体动"]]), ...sideFields("R", "右", [["movingR", "右体动"]])],
  qel_ip: [
    ["sleepPerson", "睡眠在枕", counted("在枕", "离枕", (code) => code === 1)],
    ["sleepHeart", "睡眠心率"],
    ["sleepBreath", "睡眠呼吸"],
    ["moving", "体动", counted("有", "无", (level) => level !== 0)],
    ["sleepSnoreCount", "打鼾", counted("有", "无", (count) => count > 0)],
    ["sleepSnoreKill", "止鼾干预", either("有", "无")],
    ["sleepDb", "鼾声分贝"],
  ],
};

export function sleepReportView(productKey: QelProductKey, report: JsonRecord = {}): QelPayloadView {
  const numbers = READERS[productKey](report);
  return { numbers, fields: drawFields(FIELDS[productKey], numbers) };
}

/** The rates of a report, in whichever layout it came: the left side's first. */
export function sleepReportRates(report: JsonRecord = {}) {
  // Places that a layout doesn't fill stay undefined and zeros are kept, so the caller has to
  // choose. Each result has nine places, three for a layout: a list [1, 0, 14, 57] under
  // `ISWBSleepReport` puts heart rate 57 at place 7 and breath 14 at the same place of its own
  // list.
  const layouts = (["qel_ip", "qel_ib", "qel_iswb"] as const).map((key) => READERS[key](report));
  const rates = (name: string) => layouts.flatMap((numbers) => ["", "L", "R"].map((side) => numbers[name + side]));
  return { heart: rates("sleepHeart"), breath: rates("sleepBreath") };
}
