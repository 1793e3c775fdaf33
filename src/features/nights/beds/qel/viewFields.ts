import { asArray, asNumber, asRecord, type JsonRecord } from "@/core/read";
import { twoDigits } from "@/core/time";

/** One line of what a bed reports, in words. */
export interface QelViewField {
  key: string;
  label: string;
  value: string;
}

export type QelNumbers = Readonly<Record<string, number | undefined>>;

export interface QelPayloadView {
  numbers: QelNumbers;
  fields: QelViewField[];
}

/** What a message tells, whatever it is wrapped in. */
export function qelPropertyParams(message: unknown): JsonRecord | undefined {
  const record = asRecord(message);
  return record && (asRecord(record.params) ?? asRecord(record.payload) ?? record);
}

/** A list's numbers by name; null for a place that says nothing of use. */
export function numbersIn(source: unknown, names: readonly (string | null)[], from = 0): QelNumbers {
  const list = asArray(source) ?? [];
  const named = names.map((name, place) => [name, asNumber(list[from + place])] as const);
  return Object.fromEntries(named.filter(([name]) => name !== null));
}

export const numbersOf = (source: JsonRecord, names: readonly string[]): QelNumbers =>
  Object.fromEntries(names.map((name) => [name, asNumber(source[name])]));

export const UNKNOWN = "--";

type Show = (value: number | undefined) => string;

export const plain: Show = (value) => (value === undefined ? UNKNOWN : String(value));
/** Shows a number by the word at its place in the list; one without a word is shown as it is. */
export const oneOf =
  (...labels: readonly string[]): Show =>
  (value) =>
    labels[value ?? -1] ?? plain(value);
export const either =
  (yes: string, no: string): Show =>
  (value) =>
    value === 1 ? yes : value === 0 ? no : UNKNOWN;
export const isOn = either("开", "关");
export const isSnoring = either("打鼾", "无");

export const presenceText = (presence: boolean | undefined, yes: string, no: string): string =>
  presence === undefined ? UNKNOWN : presence ? yes : no;

export function clockTime(hour: unknown, minute: unknown): string {
  const parts = [asNumber(hour), asNumber(minute)];
  return parts.every((part) => part !== undefined) ? parts.map(twoDigits).join(":") : UNKNOWN;
}
export const timeSpan = ([fromHour, fromMinute, toHour, toMinute]: readonly unknown[]): string =>
  `${clockTime(fromHour, fromMinute)}–${clockTime(toHour, toMinute)}`;

/** One row on the bed's page. `key` names the number that it shows, or a text that was made beforehand. */
export type FieldRow = readonly [key: string, label: string, show?: Show];

export const drawFields = (
  rows: readonly FieldRow[],
  numbers: QelNumbers,
  texts: Readonly<Record<string, string>> = {},
): QelViewField[] =>
  rows.map(([key, label, show = plain]) => ({ key, label, value: texts[key] ?? show(numbers[key]) }));
