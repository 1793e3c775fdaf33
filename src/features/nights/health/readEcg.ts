/*
 * Turns values of unknown shape into typed ECG records, field by field. readEcgSummary builds a
 * session without its wave, and readStoredEcg lays the wave's place and state over that summary.
 * Both get the band's conclusions by way of readAi.
 */
import { asFlag, asListOf, asNumber, asOneOf, asRecord, asText } from "@/core/read";
import type { EcgAiSummary, EcgSession, StoredEcg } from "./types";

/**
 * The mapped type asks for a reader for each field of EcgAiSummary, optional ones too, so a field
 * added to the type won't compile until it is read here.
 */
const AI_FIELDS: { [F in keyof EcgAiSummary]-?: (value: unknown) => EcgAiSummary[F] } = {
  heartRate: asNumber,
  heart: asNumber,
  hrv: asNumber,
  qrstype: asNumber,
  atrialFibrillation: asFlag,
  hrvNorm: asNumber,
  pressure: asNumber,
  bodyIndex: asNumber,
  heavyLoad: asNumber,
  respiratoryRate: asNumber,
  sympatheticParasympathetic: asNumber,
  aiStatus: asText,
  insufficient: asFlag,
  errorMessage: asText,
};

/**
 * Never fails: what is no record gives {}. Names outside AI_FIELDS are dropped.
 */
export function readAi(told: unknown): EcgAiSummary {
  const record = asRecord(told) ?? {};
  const fields = Object.entries(AI_FIELDS).map(([name, read]) => [name, read(record[name])]);
  // Leaves out what couldn't be read, so that no key stands there holding undefined.
  return Object.fromEntries(fields.filter(([, value]) => value !== undefined));
}

/** A session as the cloud and an export have it: its wave stays on the phone. */
export function readEcgSummary(told: unknown): EcgSession | undefined {
  const record = asRecord(told) ?? {};
  const id = asText(record.id);
  const endedAt = asNumber(record.endedAt);
  // A session needs an id and an end; a missing start falls back to that end.
  if (!id || endedAt === undefined) return undefined;
  return {
    id,
    adapterId: asText(record.adapterId) ?? "",
    deviceId: asText(record.deviceId) ?? "",
    startedAt: asNumber(record.startedAt) ?? endedAt,
    endedAt,
    sampleCount: asNumber(record.sampleCount) ?? 0,
    handSide: record.handSide === 1 ? 1 : 0,
    status: "summary_only",
    hasWaveform: false,
    ai: readAi(record.ai),
    deviceCollectSN: asNumber(record.deviceCollectSN) ?? asText(record.deviceCollectSN),
    updatedAt: asNumber(record.updatedAt) ?? 0,
  };
}

export function readStoredEcg(stored: unknown): StoredEcg | undefined {
  const summary = readEcgSummary(stored);
  const { status, hasWaveform, waveFileName, waveInline } = asRecord(stored) ?? {};
  return (
    summary && {
      ...summary,
      status: asOneOf(status, ["pending_wave", "ready"]) ?? "summary_only",
      hasWaveform: asFlag(hasWaveform) ?? false,
      waveFileName: asText(waveFileName),
      waveInline: asListOf(waveInline, asNumber),
    }
  );
}
