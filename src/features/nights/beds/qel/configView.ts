/*
 * Turns a bed's account of its own build into numbers and labelled rows. `configView` picks one
 * source, the state before the separate config, and splits its `characteristic` into names and
 * numeric values. The numbers are read by the list in `NUMBERS`; the names and the firmware go to
 * `drawFields` as finished text. The rows common to the products come first, then those of the
 * given product.
 */
import { asNumber, asRecord, asText, type JsonRecord } from "@/core/read";
import type { QelProductKey } from "@/features/nights/beds/qelCatalog";
import { drawFields, type FieldRow, numbersOf, oneOf, plain, type QelPayloadView } from "./viewFields";

/**
 * A row's key must be here or among the texts handed to `drawFields`, or the row gets no value.
 */
const NUMBERS = [
  ...["reportIerVal", "typeWhole", "typeDouble", "airbagsNum", "airbagsChannel"],
  ...["motorNum", "motorHall", "motorManufacturer", "heartNum", "heartDouble", "heartManufacturer", "heatNum"],
  ...["minPressure", "maxPressure", "minAntiReMain", "maxAntiReMain", "minSnoreSensitivity", "maxSnoreSensitivity"],
  "deviceVer",
];

/** A word for each of two values, which count from 1. */
const ofTwo = (first: string, second: string) => oneOf("0", first, second);
const people = ofTwo("单人", "双人");

const COMMON: readonly FieldRow[] = [
  ["cfgFirmware", "固件"],
  ["bleName", "蓝牙名"],
  ["reportIerVal", "上报间隔秒"],
  ["minPressure", "最小气压"],
  ["maxPressure", "最大气压"],
  ["typeWhole", "整体/分体", ofTwo("整体", "分体")],
  ["typeDouble", "单人/双人", people],
  ["heartNum", "心率带数量"],
  ["heartDouble", "心率带类型", people],
];
/**
 * Keyed by every product, so a new product key doesn't compile until it has its rows. For `qel_ip`
 * the maximum is labelled as the lower bound, since the highest value is the least sensitive.
 */
const OWN: Readonly<Record<QelProductKey, readonly FieldRow[]>> = {
  qel_ib: [
    ["airbagsNum", "气囊数量"],
    ["airbagsChannel", "气管路数"],
    ["motorNum", "电机数量"],
    ["motorHall", "霍尔电机", oneOf("非霍尔", "霍尔")],
    ["minAntiReMain", "止鼾灵敏下限"],
    ["maxAntiReMain", "止鼾灵敏上限"],
  ],
  qel_iswb: [
    ["bleFirstName", "蓝牙前缀"],
    ["motorNum", "电机数量"],
    ["heatNum", "加热路数"],
  ],
  // The larger the value, the less sensitive.
  qel_ip: [
    ["bleFirstName", "蓝牙前缀"],
    ["deviceVer", "硬件版本"],
    ["maxSnoreSensitivity", "止鼾灵敏下界"],
    ["minSnoreSensitivity", "止鼾灵敏上界"],
  ],
};

/**
 * `||` rather than `??`, so that a name of mere spaces counts as missing too; a numeric name is
 * shown as a number.
 */
const nameText = (name: unknown): string => asText(name)?.trim() || plain(asNumber(name));

export interface QelConfigView extends QelPayloadView {
  /**
   * False when neither source told anything; the rows are drawn even then.
   */
  hasConfig: boolean;
  firmwareVer: string | undefined;
}

/**
 * Either of the two is enough.
 */
const holdsConfig = ({ characteristic, firmwareVer }: JsonRecord): boolean =>
  asRecord(characteristic) !== undefined || asText(firmwareVer) !== undefined;

/** How the bed is made. Some tell it with their state, the others in a message of its own. */
export function configView(productKey: QelProductKey, state: JsonRecord = {}, config: JsonRecord = {}): QelConfigView {
  // The sources aren't mixed: once the state holds either part, `config` isn't read.
  const source = holdsConfig(state) ? state : config;
  // The names are taken out here because they are read as text, not through `numbersOf`.
  const { bleName, bleFirstName, ...made } = asRecord(source.characteristic) ?? {};
  const firmwareVer = asText(source.firmwareVer);
  const numbers = numbersOf(made, NUMBERS);
  return {
    hasConfig: holdsConfig(source),
    firmwareVer,
    numbers,
    fields: drawFields([...COMMON, ...OWN[productKey]], numbers, {
      cfgFirmware: firmwareVer || plain(undefined),
      bleName: nameText(bleName),
      bleFirstName: nameText(bleFirstName),
    }),
  };
}
