import { asListOf, asRecord, asText } from "@/core/read";

/** Takes a stored list's records as they stand, when they have these texts; what is no list counts as empty. */
export const listWith =
  <T>(...texts: (keyof T & string)[]) =>
  (stored: unknown): readonly T[] =>
    asListOf(stored, (item) => {
      const record = asRecord(item);
      return record && texts.every((text) => asText(record[text]) !== undefined) ? (record as T) : undefined;
    }) ?? [];
