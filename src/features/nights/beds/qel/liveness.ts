import { asArray, asRecord, asText } from "@/core/read";
import { MINUTE_MS } from "@/core/time";
import type { IotLatestMessage } from "./iotApi";
import { qelPropertyParams } from "./viewFields";

/** A bed has no link to the phone: it counts as connected while its last report is fresh. */
export const QEL_LIVE_STALE_MS = 2 * MINUTE_MS;
/** So far may the server's clock be ahead of the phone's. */
export const QEL_CLOCK_SKEW_MS = MINUTE_MS;

/** Properties by which a report of the bed's state is told from one of its night or its set-up: lists, then the rest. */
const QEL_REALTIME_ARRAY_KEYS = [
  "airbagsPerson",
  "heartData",
  "HR",
  "hr",
  "airbagsPressure",
  "motorHeight",
  "motorStatus",
  "airbagsMode",
  "adaptive",
  "snoreStatus",
  "heatData",
];
const QEL_REALTIME_SCALAR_KEYS = ["pressureLeft", "pressureRight", "sleepMaxPressure"];

export function qelPayloadHasRealtime(message: unknown): boolean {
  const params = qelPropertyParams(message);
  if (!params) return false;
  return (
    asRecord(params.deviceStatus) !== undefined ||
    QEL_REALTIME_ARRAY_KEYS.some((key) => asArray(params[key])) ||
    QEL_REALTIME_SCALAR_KEYS.some((key) => (params[key] ?? null) !== null)
  );
}

export const isQelUplinkTopic = (topic: unknown): boolean =>
  /thing\/property\/post|\/up\/realtime/.test(asText(topic) ?? "");

/** Times come as milliseconds or as a text. */
export function isQelRealtimeFresh(time: unknown, now = Date.now()): boolean {
  const age = now - (typeof time === "number" ? time : Date.parse(asText(time) ?? ""));
  return age >= -QEL_CLOCK_SKEW_MS && age <= QEL_LIVE_STALE_MS;
}

/** Whether what a reading carries beside its values speaks of a bed that is there. */
export function isQelSensorLive(extra: Readonly<Record<string, unknown>> | undefined, now = Date.now()): boolean {
  const { raw, topic, lastUpdated, timeStamp, receivedAt } = extra ?? {};
  const isReport = qelPayloadHasRealtime(raw) || isQelUplinkTopic(topic);
  return isReport && isQelRealtimeFresh(lastUpdated ?? timeStamp ?? receivedAt, now);
}

/** The cloud's newest message may tell only of the night or the set-up: the bed's last state stays beside it. */
export function preferQelRealtimeLatest(
  lastRealtime: IotLatestMessage | null,
  latest: IotLatestMessage,
): IotLatestMessage {
  if (!lastRealtime || qelPayloadHasRealtime(latest.raw)) return latest;
  return {
    ...lastRealtime,
    sleepRaw: latest.sleepRaw ?? lastRealtime.sleepRaw,
    sleepReceivedAt: latest.sleepReceivedAt ?? lastRealtime.sleepReceivedAt,
    configRaw: latest.configRaw ?? lastRealtime.configRaw,
    configReceivedAt: latest.configReceivedAt ?? lastRealtime.configReceivedAt,
  };
}

interface ShownLink {
  isLive: boolean;
  waiting: boolean;
  hasReport: boolean;
}

export function qelLinkStatusLabel({ isLive, waiting, hasReport }: ShownLink): string {
  if (isLive) return "已连接";
  if (waiting) return "连接中";
  return hasReport ? "已离线" : "等待上报";
}

/** What is known of a bed that is being waited for. */
export interface QelLinkState {
  propertyLive: boolean;
  /** The user asked for its Wi-Fi to be written anew. */
  explicit: boolean;
  alreadyTried: boolean;
  elapsedMs: number;
  provisionAfterMs: number;
}

export const qelLinkUp = ({ propertyLive }: QelLinkState): boolean => propertyLive;

/** Writing the Wi-Fi cuts a bed from the network it may be in: only at the user's wish, and once. */
export const shouldProvisionQelLink = (state: QelLinkState): boolean =>
  state.explicit && !qelLinkUp(state) && !state.alreadyTried && state.elapsedMs >= state.provisionAfterMs;
