import { asArray, asListOf, asRecord, asText, type JsonRecord } from "@/core/read";
import { callServer } from "@/features/user/account/serverCall";
import type { RadarLatest, RadarMyDevice, RadarReport } from "./types";

export const isRadarOnline = (online: unknown): boolean => online === 1 || online === 2;

/** Only for users; undefined on any failure. */
async function fetchOwnedRadar(path: string, query: Record<string, string | undefined> = {}): Promise<unknown> {
  if (query.mac === "") return undefined;
  const given = Object.entries(query).filter((entry): entry is [string, string] => Boolean(entry[1]));
  const params = given.length ? `?${new URLSearchParams(given)}` : "";
  const answer = await callServer({ path: `/api/radar/${path}${params}`, access: "user" });
  return answer.ok ? answer.data : undefined;
}

/** Some answers are the list itself, others hold it. */
const listIn = (answer: unknown, name: string): unknown[] | undefined =>
  asArray(answer) ?? asArray(asRecord(answer)?.[name]);

const readAs = <T>(value: unknown): T | undefined => asRecord(value) as (JsonRecord & T) | undefined;

/** What the radar told last. */
export const fetchRadarLatest = async (mac: string): Promise<RadarLatest | null> =>
  readAs<RadarLatest>(await fetchOwnedRadar("latest", { mac })) ?? null;

/** The report of that night, or the newest one. */
export const fetchRadarReport = async (mac: string, date?: string): Promise<RadarReport | null> =>
  readAs<RadarReport>(await fetchOwnedRadar("report", { mac, date })) ?? null;

export const fetchRadarReports = async (mac: string, days = 7): Promise<RadarReport[]> =>
  asListOf(listIn(await fetchOwnedRadar("reports", { mac, days: String(days) }), "reports"), readAs<RadarReport>) ?? [];

/** The radars of the account. None when the list can't be had, unless that is to be told apart (`strict`). */
export async function fetchRadarMyDevices({ strict = false } = {}): Promise<RadarMyDevice[]> {
  const list = listIn(await fetchOwnedRadar("my-devices"), "devices");
  if (!list && strict) throw new Error("radar_devices_unavailable");
  return asListOf(list, (row) => (asText(asRecord(row)?.mac) ? (row as RadarMyDevice) : undefined)) ?? [];
}
