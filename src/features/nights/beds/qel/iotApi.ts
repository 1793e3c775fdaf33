import { createLog } from "@/core/log";
import { asFlag, asListOf, asNumberFrom, asNumeric, asOneOf, asRecord, asText, type JsonRecord } from "@/core/read";
import { DEFAULT_IOT_PRODUCT_KEY, normalizeIotSn } from "@/features/nights/beds/qelCatalog";
import { callServer, type ServerFailure, type ServerRequest } from "@/features/user/account/serverCall";
import { getApiSubjectType } from "@/features/user/account/session";

export interface IotFailure {
  ok: false;
  /** 0 when the server gave no answer. */
  status: number;
  /** The server's own word for it. */
  code?: string;
  /** For the user. */
  message: string;
}

export type IotApiResult = { ok: true; data: JsonRecord } | IotFailure;

/** A bed of the account, as the server lists it. */
export interface IotDevice {
  sn: string;
  model?: string;
  productKey?: string;
  alias?: string;
  online?: boolean;
  boundAt?: string;
}

type Time = string | number;

/** A bed's last messages, each as its maker's cloud relayed it. */
export interface IotLatestMessage {
  sn: string;
  productKey?: string;
  /** The topic of `raw`. */
  topic?: string;
  receivedAt?: Time;
  raw?: unknown;
  sleepRaw?: unknown;
  sleepReceivedAt?: Time;
  configRaw?: unknown;
  configReceivedAt?: Time;
}

/** Half a minute of a night. */
export interface IotSleepEpoch {
  epochStart?: string;
  epochStartMs?: number;
  stage?: "off" | "wake" | "light" | "deep" | "rem" | "unknown";
  /** 0 to 1. */
  inBedRatio?: number;
  motion?: number;
  /** 0 to 100. */
  sleepDepth?: number;
}

/** What the server makes of one night. */
export interface IotSleepSummary {
  nightDate: string;
  durationMinutes?: number;
  deepMinutes?: number;
  lightMinutes?: number;
  remMinutes?: number;
  awakeMinutes?: number;
  sleepStart?: string;
  sleepEnd?: string;
  awakenings?: number;
  /** "low", "medium" or "high". */
  confidence?: string;
  avgHeartRate?: number;
  avgBreathRate?: number;
}

const log = createLog("iotApi");

const refused = (status: number, message: string, code?: string): IotFailure => ({ ok: false, status, message, code });

async function explain({ error, status, data }: ServerFailure): Promise<IotFailure> {
  if (error === "api_disabled") return refused(0, "未配置服务器地址");
  if (error === "no_session") {
    return refused((await getApiSubjectType()) === "guest" ? 403 : 401, "请先登录后再绑定设备");
  }
  if (error === "user_banned") return refused(status, "账号不可用");
  if (!status || error === "invalid_body") return refused(0, "网络异常，请稍后重试");
  const { message, error: code } = asRecord(data) ?? {};
  return refused(status, asText(message) || (status === 409 ? "该设备已绑定其他账号" : "请求失败"), asText(code));
}

/** Only for users: a guest is refused before anything is sent. Never rejects. */
async function iotFetch(request: Omit<ServerRequest, "access">): Promise<IotApiResult> {
  const headers = { "Content-Type": "application/json" };
  const answer = await callServer({ ...request, headers, access: "user" });
  // Some answers say by their status alone that it is done.
  if (answer.ok || answer.error === "no_body") return { ok: true, data: asRecord(answer.data) ?? {} };
  return explain(answer);
}

/** A query without what isn't given. */
function pathOf(sn: string, rest = "", query: Record<string, string | undefined> = {}): string {
  const given = Object.entries(query).filter((entry): entry is [string, string] => Boolean(entry[1]));
  const params = given.length ? `?${new URLSearchParams(given)}` : "";
  return `/iot/devices/${encodeURIComponent(normalizeIotSn(sn))}${rest}${params}`;
}

export const bindIotDevice = (
  sn: string,
  { productKey = DEFAULT_IOT_PRODUCT_KEY, alias, model }: { productKey?: string; alias?: string; model?: string } = {},
): Promise<IotApiResult> =>
  iotFetch({ path: "/iot/devices/bind", body: { sn: normalizeIotSn(sn), productKey, alias, model } });

export const unbindIotDevice = (sn: string, productKey?: string): Promise<IotApiResult> =>
  iotFetch({ path: pathOf(sn, "", { productKey }), method: "DELETE" });

function readDevice(entry: unknown): IotDevice | undefined {
  const { sn, model, productKey, alias, online, boundAt } = asRecord(entry) ?? {};
  const number = asText(sn) ?? asNumeric(sn)?.toString();
  if (!number) return undefined;
  const texts = {
    model: asText(model),
    productKey: asText(productKey),
    alias: asText(alias),
    boundAt: asText(boundAt),
  };
  return { sn: number, ...texts, online: asFlag(online) };
}

/** The server itself says that there is none; with any other failure nobody knows. */
const isNone = ({ status, code }: IotFailure): boolean => status >= 400 && status < 500 && code !== undefined;

/** None when the list can't be had, unless that is to be told apart (`strict`). */
export async function fetchMyIotDevices({ strict = false } = {}): Promise<IotDevice[]> {
  const answer = await iotFetch({ path: "/iot/devices" });
  const devices = answer.ok ? asListOf(answer.data.devices, readDevice) : undefined;
  if (!devices && strict) throw new Error("iot_devices_unavailable");
  return devices ?? [];
}

const readTime = (time: unknown): Time | undefined => asText(time) ?? asNumeric(time);

/** What the bed itself wrote is read where it is shown. */
const readLatest = ({ sn, productKey, topic, receivedAt, ...messages }: JsonRecord): IotLatestMessage => ({
  ...messages,
  sn: asText(sn) ?? "",
  productKey: asText(productKey),
  topic: asText(topic),
  receivedAt: readTime(receivedAt),
});

/** Null without one. `strict`: fails when nobody can say whether there is one. */
export async function fetchIotLatest(
  sn: string,
  productKey = DEFAULT_IOT_PRODUCT_KEY,
  { strict = false } = {},
): Promise<IotLatestMessage | null> {
  const answer = await iotFetch({ path: pathOf(sn, "/latest", { productKey }) });
  if (answer.ok) return readLatest(answer.data);
  log.warn("latest failed", productKey, answer.status, answer.message);
  if (strict && !isNone(answer)) throw new Error("iot_latest_unavailable");
  return null;
}

const asMinutes = asNumberFrom(0, 24 * 60);
const readMinutes = (minutes: unknown) => asMinutes(asNumeric(minutes));
const STAGES = ["off", "wake", "light", "deep", "rem", "unknown"] as const;

function readEpoch(entry: unknown): IotSleepEpoch | undefined {
  const { epochStart, epochStartMs, stage, inBedRatio, motion, sleepDepth } = asRecord(entry) ?? {};
  return {
    epochStart: asText(epochStart),
    epochStartMs: asNumeric(epochStartMs),
    stage: asOneOf(stage, STAGES),
    inBedRatio: asNumeric(inBedRatio),
    motion: asNumeric(motion),
    sleepDepth: asNumeric(sleepDepth),
  };
}

function readSummary(value: unknown): IotSleepSummary | null {
  const night = asRecord(value);
  if (!night) return null;
  return {
    nightDate: asText(night.nightDate) ?? "",
    durationMinutes: readMinutes(night.durationMinutes),
    deepMinutes: readMinutes(night.deepMinutes),
    lightMinutes: readMinutes(night.lightMinutes),
    remMinutes: readMinutes(night.remMinutes),
    awakeMinutes: readMinutes(night.awakeMinutes),
    sleepStart: asText(night.sleepStart),
    sleepEnd: asText(night.sleepEnd),
    awakenings: asNumeric(night.awakenings),
    confidence: asText(night.confidence),
    avgHeartRate: asNumeric(night.avgHeartRate),
    avgBreathRate: asNumeric(night.avgBreathRate),
  };
}

const fetchNight = (sn: string, part: string, nightDate?: string): Promise<IotApiResult> =>
  iotFetch({ path: pathOf(sn, part, { nightDate }) });

/** None on any failure. */
export async function fetchSleepEpochs(sn: string, nightDate?: string): Promise<IotSleepEpoch[]> {
  const answer = await fetchNight(sn, "/sleep-epochs", nightDate);
  return (answer.ok && asListOf(answer.data.epochs, readEpoch)) || [];
}

/** What the server has worked out of a night; null without one. `strict`: fails when nobody can say whether there is one. */
export async function fetchSleepSummary(
  sn: string,
  nightDate?: string,
  { strict = false } = {},
): Promise<IotSleepSummary | null> {
  const answer = await fetchNight(sn, "/sleep-summary", nightDate);
  const isAnswered = answer.ok ? "summary" in answer.data : isNone(answer);
  if (strict && !isAnswered) throw new Error("iot_sleep_unavailable");
  return answer.ok ? readSummary(answer.data.summary) : null;
}

/** Has the bed do something: its maker names the services and what they take. */
export const invokeIotCommand = (
  sn: string,
  { productKey, service, params = {} }: { productKey: string; service: string; params?: JsonRecord },
): Promise<IotApiResult> => iotFetch({ path: pathOf(sn, "/command"), body: { productKey, service, params } });
