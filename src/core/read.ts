/** Small readers for outside data: each answers the value in the wanted form or `undefined`, and never throws. */
export type JsonRecord = Record<string, unknown>;

export function asRecord(value: unknown): JsonRecord | undefined {
  return typeof value === "object" && value !== null && !Array.isArray(value) ? (value as JsonRecord) : undefined;
}

export const asArray = (value: unknown): unknown[] | undefined => (Array.isArray(value) ? value : undefined);
export const asText = (value: unknown): string | undefined => (typeof value === "string" ? value : undefined);
export const asFlag = (value: unknown): boolean | undefined => (typeof value === "boolean" ? value : undefined);
export const asNumber = (value: unknown): number | undefined =>
  typeof value === "number" && Number.isFinite(value) ? value : undefined;
/** A number that some senders write as a text. */
export const asNumeric = (value: unknown): number | undefined =>
  asNumber(asText(value)?.trim() ? Number(value) : value);

/** Reads only numbers that can be: what a damaged or foreign record claims beyond them would be shown as it stands. */
export const asNumberFrom =
  (least: number, most: number) =>
  (value: unknown): number | undefined => {
    const number = asNumber(value);
    return number !== undefined && number >= least && number <= most ? number : undefined;
  };

/** The value when it is one of the allowed texts. */
export function asOneOf<T extends string>(value: unknown, allowed: readonly T[]): T | undefined {
  return allowed.find((item) => item === value);
}

/** Every item that the reader accepts, or `undefined` when the value is no list. */
export function asListOf<T>(value: unknown, read: (item: unknown) => T | undefined): T[] | undefined {
  return asArray(value)?.flatMap((item) => {
    const accepted = read(item);
    return accepted === undefined ? [] : [accepted];
  });
}

export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
