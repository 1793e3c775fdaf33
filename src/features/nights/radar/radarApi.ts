/*
 * Asks the server about the user's radars and turns loose answers into typed ones. Each fetch goes
 * through fetchOwnedRadar, whose undefined means failure and null means that there is none; a
 * reader then takes what it can, and orNone or the list check decides between null, an empty list
 * and an error. Without strict a failure looks the same as nothing found.
 */
import { asArray, asFlag, asListOf, asNumeric, asRecord, asText } from "@/core/read";
import { stageTimestampToMs } from "@/features/nights/sleep/sleepMinutes";
import { callServer } from "@/features/user/account/serverCall";
import type { RadarLatest, RadarMyDevice, RadarReport } from "./types";

/**
 * Only the numbers 1 and 2 count; a text such as "1" must be read as a number first.
 */
export const isRadarOnline = (online: unknown): boolean => online === 1 || online === 2;

type Query = Record<string, string | undefined>;

/** Only for users. Undefined on any failure, null when the server itself says that there is none. */
async function fetchOwnedRadar(path: string, query: Query = {}): Promise<unknown> {
  // An empty mac asks nothing; a query without any mac, as for my-devices, goes on.
  if (query.mac === "") return undefined;
  // Drops undefined and empty values, so a report without a date is asked for with mac alone.
  const given = Object.entries(query).filter((entry): entry is [string, string] => Boolean(entry[1]));
  const params = given.length ? `?${new URLSearchParams(given)}` : "";
  const answer = await callServer({ path: `/api/radar/${path}${params}`, access: "user" });
  if (answer.ok) return answer.data;
  const { status, error } = answer;
  // A 404 with an error text of the server's own gives null, one with the bare http_404 gives
  // undefined, as does a 500.
  return status >= 400 && status < 500 && error !== `http_${status}` ? null : undefined;
}

/** Some answers are the list itself, others hold it. */
const listIn = (answer: unknown, name: string): unknown[] | undefined =>
  asArray(answer) ?? asArray(asRecord(answer)?.[name]);

/** Some write a time as its milliseconds. */
function readTime(value: unknown): string | undefined {
  // A time written out as text is no such number and is passed on unchanged.
  const at = stageTimestampToMs(asNumeric(value));
  return at === null ? asText(value) : new Date(at).toISOString();
}

/**
 * The spread comes first, so fields unknown here survive while the listed ones are replaced by
 * what could be read.
 */
function readLatest(value: unknown): RadarLatest | undefined {
  const latest = asRecord(value);
  return (
    latest && {
      ...latest,
      heartRate: asNumeric(latest.heartRate),
      respiratoryRate: asNumeric(latest.respiratoryRate),
      isbed: asNumeric(latest.isbed),
      isBed: asNumeric(latest.isBed),
      signal: asNumeric(latest.signal),
      alarmType: asNumeric(latest.alarmType),
      online: asNumeric(latest.online),
      timeStamp: readTime(latest.timeStamp),
    }
  );
}

function readReport(value: unknown): RadarReport | undefined {
  const report = asRecord(value);
  return (
    report && {
      sleep_id: asText(report.sleep_id) ?? asNumeric(report.sleep_id),
      sleep_score: asNumeric(report.sleep_score),
      sdate: readTime(report.sdate),
      edate: readTime(report.edate),
      inbed_time: asNumeric(report.inbed_time),
      deep_sleeptime: asNumeric(report.deep_sleeptime),
      light_sleeptime: asNumeric(report.light_sleeptime),
      rem_time: asNumeric(report.rem_time),
      wake_time: asNumeric(report.wake_time),
      heartlist: asArray(report.heartlist) as RadarReport["heartlist"],
      resplist: asArray(report.resplist) as RadarReport["resplist"],
      datelist: asListOf(report.datelist, readTime),
      assess_result: asRecord(report.assess_result),
    }
  );
}

/** Null where none is known, and where nobody could say (`strict`: that fails). */
function orNone<T>(answer: unknown, read: T | undefined, strict: boolean): T | null {
  // A null answer is the server's word that there is none, so it passes even when strict.
  if (strict && read === undefined && answer !== null) throw new Error("radar_unavailable");
  return read ?? null;
}

/** What the radar told last. */
export async function fetchRadarLatest(mac: string, { strict = false } = {}): Promise<RadarLatest | null> {
  const answer = await fetchOwnedRadar("latest", { mac });
  return orNone(answer, readLatest(answer), strict);
}

/** The report of that night, or the newest one. */
export async function fetchRadarReport(
  mac: string,
  date?: string,
  { strict = false } = {},
): Promise<RadarReport | null> {
  const answer = await fetchOwnedRadar("report", { mac, date });
  return orNone(answer, readReport(answer), strict);
}

export async function fetchRadarReports(mac: string, days = 7, { strict = false } = {}): Promise<RadarReport[]> {
  const answer = await fetchOwnedRadar("reports", { mac, days: String(days) });
  return orNone(answer, asListOf(listIn(answer, "reports"), readReport), strict) ?? [];
}

function readMyDevice(row: unknown): RadarMyDevice | undefined {
  const { mac, alias, online, radarNumber } = asRecord(row) ?? {};
  // An address may come as a number too; a row without any is dropped.
  const address = asText(mac) ?? asNumeric(mac)?.toString();
  if (!address) return undefined;
  return {
    mac: address,
    alias: asText(alias) ?? "",
    online: asFlag(online) ?? isRadarOnline(online),
    radarNumber: asNumeric(radarNumber) ?? 0,
  };
}

/** The radars of the account. None when the list can't be had, unless that is to be told apart (`strict`). */
export async function fetchRadarMyDevices({ strict = false } = {}): Promise<RadarMyDevice[]> {
  const list = listIn(await fetchOwnedRadar("my-devices"), "devices");
  // Unlike orNone, this fails on a null answer too, as there is no list in it.
  if (!list && strict) throw new Error("radar_devices_unavailable");
  return asListOf(list, readMyDevice) ?? [];
}
