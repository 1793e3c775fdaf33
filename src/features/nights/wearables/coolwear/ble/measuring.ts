import type { InstantMeasureKind, SensorData } from "@/features/nights/deviceCore/contract/types";
import { hasSessionVital } from "@/features/nights/deviceCore/contract/vitals";
import { CMD } from "../protocol/constants";
import type { HealthSnapshot } from "../protocol/parsers";
import type { BodyValues } from "../wearer";
import { ask } from "./exchange";
import { measured } from "./necklace";
import { requestHealthSnapshot, requestSingleMeasure } from "./requests";

const SINGLE_MS = 45_000;
const SNAPSHOT_MS = 15_000;
/** So old may a snapshot be that was taken just now. */
const FRESH_S = 120;

const NOTHING = "未收到测量数据，请确认戒指已佩戴并重试";

const askForSnapshot = () => ask(CMD.SYNC_HEALTH, requestHealthSnapshot, SNAPSHOT_MS);

/** Off the body the necklace answers with what it took last. Its clock may be wrong, but it goes on. */
async function takeSnapshot(): Promise<HealthSnapshot> {
  const snapshot = await askForSnapshot();
  const age = Date.now() / 1000 - snapshot.timestamp;
  if (!snapshot.timestamp || Math.abs(age) < FRESH_S) return snapshot;
  const next = await askForSnapshot();
  if (next.timestamp === snapshot.timestamp) throw new Error(NOTHING);
  return next;
}

async function takeValues(kind: InstantMeasureKind): Promise<BodyValues> {
  if (["stress", "single", "heart_rate"].includes(kind)) {
    const { heartrate, ...values } = await ask(CMD.SYNC_MEASURE, requestSingleMeasure, SINGLE_MS);
    return { heartRate: heartrate, ...values };
  }
  const { heartrate, spo2, temperature } = await takeSnapshot();
  return { heartRate: heartrate, spo2, temperature };
}

/** A reading of what was measured now, and of nothing that was known before. */
export async function measureNow(kind: InstantMeasureKind = "health"): Promise<SensorData> {
  const reading = measured(await takeValues(kind));
  if (kind !== "stress" && !hasSessionVital(reading.vitals ?? {})) throw new Error(NOTHING);
  return reading;
}
