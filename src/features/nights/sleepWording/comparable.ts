import type { SleepRecord } from "@/features/nights/sleep/types";

type Told = Pick<SleepRecord, "comparisonSource">;

/** Of nights in their order, those that one source has told, the newest one's: beside a phone's score a ring's says nothing. */
export function comparableOf<Night extends Told>(nights: readonly Night[]): Night[] {
  const source = nights.at(-1)?.comparisonSource;
  return source ? nights.filter(({ comparisonSource }) => comparisonSource === source) : nights.slice(-1);
}
