import { clockText, DAY_MS, localClock } from "@/core/time";
import { adviseOnOxygen } from "@/features/nights/devices/lowOxygen";
import { ecgConclusion } from "./ecgReport";
import { getEcgHistory } from "./ecgStore";
import { getMeasureHistory, isOwn } from "./measureStore";
import type { EcgSession, MeasureSession } from "./types";

const MOST_MEASURED = 20;
const MOST_MEASURED_LISTED = 10;
const MOST_ECGS = 8;

const timeOf = (at: number) => `${localClock(at).date} ${clockText(at)}`;

function tellMeasurement({ measuredAt, adapterId, vitals }: MeasureSession): string {
  const values = Object.entries(vitals).map(([name, value]) => `${name}=${value}`);
  const advice = adviseOnOxygen(vitals.spo2, measuredAt);
  return `- ${timeOf(measuredAt)} [${adapterId}] ${values.join(", ")}${advice ? `（${advice}）` : ""}`;
}

/** What was found, in words: the band's codes mean nothing to a reader. Empty when nothing was. */
function tellEcg({ endedAt, ai, hasWaveform }: EcgSession): string {
  const title = ecgConclusion(ai)?.title;
  const rate = ai.heartRate || ai.heart;
  const found = [rate && `HR ${rate}`, ai.hrv && `HRV ${ai.hrv}`, title !== "测量完成" && title].filter(Boolean);
  const wave = hasWaveform ? "有本机波形" : "仅结论/待手环补拉";
  return found.length ? `- ${timeOf(endedAt)}: ${found.join(" ")} · ${wave}` : "";
}

/** The latest measurements and ECGs of so many days, for a prompt; no line when there are none. */
export async function tellHealthSessions(days: number): Promise<string[]> {
  const since = Date.now() - days * DAY_MS;
  const [history, ecgs] = await Promise.all([getMeasureHistory(), getEcgHistory()]);
  const recent = history.filter(({ measuredAt }) => measuredAt >= since);
  // The user's own first: what a band tells by itself all day would leave no room for them.
  const [own, unasked] = [recent.filter(isOwn), recent.filter((session) => !isOwn(session))];
  const measured = [...own, ...unasked].slice(0, MOST_MEASURED);
  const told = ecgs
    .filter(({ endedAt }) => endedAt >= since)
    .map(tellEcg)
    .filter(Boolean)
    .slice(0, MOST_ECGS);
  return [
    ...(measured.length ? [`测量会话（最近 ${measured.length} 条）：`] : []),
    ...measured.slice(0, MOST_MEASURED_LISTED).map(tellMeasurement),
    ...(told.length ? [`心电图结论（最近 ${told.length} 条，不含原始波形）：`] : []),
    ...told,
  ];
}
