import { asFlag, asListOf, asNumber, asRecord, asText } from "@/core/read";
import type { ApiUserSession } from "@/features/user/account/captures";
import type { CbtiApiResult } from "../types";
import { cbtiFetch } from "./cbtiClient";

/** One side of a bed or pillow that can wake its sleeper. */
export interface CbtiWakeTarget {
  productKey: string;
  deviceId: string;
  /** 0 is the left one. */
  side: number;
}

export interface CbtiWakeCandidate {
  /** Only a "verified" target can be used. */
  state: string;
  target: CbtiWakeTarget;
  firmwareVersion?: string;
  /** Names the timer that the device has now. */
  configHash?: string;
}

/** The plan's wake time on its way into a device, or out of it. */
export interface CbtiWakeSchedule {
  id: string;
  /** Grows with each change. */
  version: number;
  status: string;
  enabled: boolean;
  needsManualCheck: boolean;
}

export interface CbtiWakeConfigRequest {
  planId: string;
  cycleId: number;
  /** The plan's version. */
  expectedRevision: number;
  expectedScheduleVersion?: number;
  enabled: boolean;
  /** The next three are needed to enable the wake-up. */
  takeoverConfirmed?: true;
  expectedDeviceConfigHash?: string;
  target?: CbtiWakeTarget;
}

const INVALID = { ok: false, error: "invalid_response", status: 502 } as const;

function readCandidate(value: unknown): CbtiWakeCandidate | undefined {
  const record = asRecord(value);
  const target = asRecord(record?.target);
  const deviceId = asText(target?.deviceId);
  if (!record || !deviceId) return undefined;
  return {
    state: asText(record.state) ?? "",
    target: { productKey: asText(target?.productKey) ?? "", deviceId, side: asNumber(target?.side) ?? 0 },
    firmwareVersion: asText(record.firmwareVersion),
    configHash: asText(record.configHash),
  };
}

function readSchedule(value: unknown): CbtiWakeSchedule | undefined {
  const record = asRecord(value);
  const id = asText(record?.id);
  if (!record || !id) return undefined;
  return {
    id,
    version: asNumber(record.version) ?? 0,
    status: asText(record.status) ?? "",
    enabled: asFlag(record.enabled) ?? false,
    needsManualCheck: asFlag(record.needsManualCheck) ?? false,
  };
}

export async function fetchCbtiWakeCandidates(
  session?: ApiUserSession,
): Promise<CbtiApiResult<{ candidates: CbtiWakeCandidate[] }>> {
  const answer = await cbtiFetch("/wake/candidates", {}, session);
  if (!answer.ok) return answer;
  const candidates = asListOf(asRecord(answer.data)?.candidates, readCandidate);
  return candidates ? { ok: true, data: { candidates } } : INVALID;
}

/** Null when no device wakes the user. */
export async function fetchCbtiWakeSchedule(session?: ApiUserSession): Promise<CbtiApiResult<CbtiWakeSchedule | null>> {
  const answer = await cbtiFetch("/wake", {}, session);
  return answer.ok ? { ok: true, data: readSchedule(answer.data) ?? null } : answer;
}

export async function configureCbtiWake(
  request: CbtiWakeConfigRequest,
  session?: ApiUserSession,
): Promise<CbtiApiResult<CbtiWakeSchedule>> {
  const answer = await cbtiFetch("/wake", { method: "PUT", body: request }, session);
  if (!answer.ok) return answer;
  const schedule = readSchedule(answer.data);
  return schedule ? { ok: true, data: schedule } : INVALID;
}
