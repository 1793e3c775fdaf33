import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { rollCivilDays } from "@/core/time";
import { taskTonightTool } from "@/features/play/tasks/tonightTool";
import { measureRequest } from "../devices/deviceRequests";
import { readSleepPeriod } from "./sleepPeriod";
import { readSleepTimes } from "./sleepTimes";

/** What people read in sentences that no rule here was written after: nothing may be tuned by them. */
const ROWS = readFileSync(new URL("../requests/learnt/unseenReads.tsv", import.meta.url), "utf8")
  .split("\n")
  .map((line) => line.split("\t"));
/** The sentences were spoken on Wednesday 9 December at 23:00. */
const LAST = "2026-12-09";

/** The nights that the list names, as their number and the last one's date. */
function wantedNights(reads: string): string {
  const [kind, value = ""] = reads.split(" ");
  const known: Readonly<Record<string, string>> = {
    week: `3 ${LAST}`,
    "prev week": "7 2026-12-06",
    month: `9 ${LAST}`,
    "prev month": "30 2026-11-30",
  };
  if (kind === "last") return `${value} ${LAST}`;
  if (kind === "night") return `1 ${rollCivilDays(LAST, Number(value))}`;
  return known[reads] ?? `1 ${rollCivilDays(value, 1)}`;
}

function readsNights(sentence: string, reads: string): boolean {
  const { unclear, against, days = 7, endDate = LAST } = readSleepPeriod(sentence, LAST);
  if (unclear || reads === "unclear") return unclear !== undefined && reads === "unclear";
  const told = [`${days} ${endDate}`, ...(against ? [`${against.days} ${against.endDate}`] : [])];
  const wanted = reads.replace("compare ", "").split(" | ").map(wantedNights);
  return told.sort().join() === wanted.sort().join();
}

function readsHours(sentence: string, reads: string): boolean {
  const { bedtime = "?", wakeTime = "?", isNap, nightDate = LAST } = readSleepTimes(sentence, LAST);
  const back = (Date.parse(nightDate) - Date.parse(LAST)) / 86_400_000;
  return `${bedtime}-${wakeTime}${isNap ? " nap" : back ? ` night ${back}` : ""}` === reads;
}

const METRICS: Readonly<Record<string, string>> = { heart: "heart", oxygen: "spo2", both: "health", any: "health" };

it.each([
  ["nights", readsNights, 0.85],
  ["enter_sleep", readsHours, 0.85],
  ["measure", (sentence: string, reads: string) => measureRequest.read?.(sentence).metric === METRICS[reads], 0.85],
  [
    "tasks",
    (sentence: string, reads: string) => (taskTonightTool.request.read?.(sentence).query ?? "tonight") === reads,
    0.85,
  ],
])("reads what is wanted out of unseen sentences: %s", (kind, isRead, floor) => {
  const rows = ROWS.filter(([label]) => label === kind);
  const share = rows.filter(([, sentence = "", reads = ""]) => isRead(sentence, reads)).length / rows.length;
  console.log(`${kind}: ${(share * 100).toFixed(1)} % of ${rows.length}`);
  expect(share).toBeGreaterThanOrEqual(floor);
});
