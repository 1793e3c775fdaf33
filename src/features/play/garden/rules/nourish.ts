import { gardenDay } from "@/core/days";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import type { ObservationSourceKind, SleepRecord } from "@/features/nights/sleep/types";
import { type PlanMode, planBlocks } from "@/features/user/planMode/planPolicy";
import { WITHER_DEAD_AT } from "./constants";
import type { GardenPlant, NourishKind, NourishResult } from "./types";

type Steps = readonly (readonly [limit: number, points: number])[];
const NO_RECORD_SCORE = 35;

const fromLeast = (value: number, steps: Steps) => steps.find(([least]) => value >= least)?.[1] ?? 0;
const toMost = (value: number, steps: Steps) => steps.find(([most]) => value <= most)?.[1] ?? 0;

/** Who only ticked that he slept has told no hours, nor has a phone that hardly moved: that is no night without sleep. */
const timedNight = (record: SleepRecord | null | undefined) => (record && record.duration > 0 ? record : null);

// biome-ignore format: tables, the best first
const POINTS = {
  duration: [[7, 30], [6, 18], [5, 8]],
  score: [[80, 25], [70, 15], [55, 6]],
  deepRatio: [[0.18, 20], [0.12, 10]],
  awakenings: [[1, 15], [2, 8]],
  latency: [[20, 10], [40, 4]],
} satisfies Record<string, Steps>;

const SELF_REPORT: ObservationSourceKind = "user_self_report";
const isOnlyTimed = ({ comparisonSource }: SleepRecord) => comparisonSource?.startsWith(SELF_REPORT) === true;

export function computeNourishScore(record: SleepRecord | null | undefined): number {
  const night = timedNight(record);
  if (!night) return NO_RECORD_SCORE;
  const { duration, score, deepRatio, awakenings, latency } = night;
  let most = 75;
  if (isOnlyTimed(night)) {
    // What nobody can know of his own sleep is not held against him.
    if (!score) most -= 25;
    if (!deepRatio) most -= 20;
  }
  let points =
    fromLeast(duration, POINTS.duration) + fromLeast(score, POINTS.score) + fromLeast(deepRatio, POINTS.deepRatio);
  if (typeof awakenings === "number") {
    most += 15;
    points += toMost(awakenings, POINTS.awakenings);
  }
  if (typeof latency === "number") {
    most += 10;
    points += toMost(latency, POINTS.latency);
  }
  return Math.round((points / most) * 100);
}

const DAYS: Record<NourishKind, Omit<NourishResult, "score">> = {
  harvest_rich: { kind: "harvest_rich", vigor: "bloom", witherDelta: 0, canHarvest: true },
  harvest_care: { kind: "harvest_care", vigor: "half", witherDelta: -1, canHarvest: true },
  holding: { kind: "holding", vigor: "bud", witherDelta: 1, canHarvest: false },
  hurt: { kind: "hurt", vigor: "bud", witherDelta: 2, canHarvest: false },
};

function kindOf(score: number): NourishKind {
  if (score >= 70) return "harvest_rich";
  if (score >= 50) return "harvest_care";
  return score >= 30 ? "holding" : "hurt";
}

/** `isPrescribed`: the sleep programme keeps the nights short, and nobody is punished for following it. */
export function resolveNourishResult(record: SleepRecord | null | undefined, isPrescribed = false): NourishResult {
  const night = timedNight(record);
  const score = computeNourishScore(night);
  return {
    score,
    ...DAYS[night && isPrescribed ? "harvest_care" : kindOf(score)],
    ...((!night || isOnlyTimed(night)) && { isUnmeasured: true }),
    ...(!night && { isUntold: true }),
  };
}

/** What the night asked about does to the garden; an earlier one, shown for want of a newer, is none. */
export const nourishOfNight = (
  { lastRecord, targetNightDate }: { lastRecord: SleepRecord | null; targetNightDate: string },
  plan: PlanMode,
): NourishResult =>
  resolveNourishResult(
    lastRecord?.nightDate === targetNightDate ? lastRecord : null,
    planBlocks("energyDurationQuality", plan),
  );

const DAY_LABELS: Record<NourishKind, string> = {
  harvest_rich: "丰收日",
  harvest_care: "养护日",
  holding: "撑着日",
  hurt: "伤苗日",
};
export const nourishKindLabel = (kind: string | undefined): string => DAY_LABELS[kind as NourishKind] ?? "";

export const PLANT_STAGE_LABEL = {
  empty: "空坑",
  seed: "种子",
  sprout: "幼苗",
  half: "半开",
  ready: "可采露",
  harvested: "已采露",
  wither: "枯萎",
} as const;
export type PlantVisualStage = keyof typeof PLANT_STAGE_LABEL;

interface StageOptions {
  /** The garden day. */
  today?: string;
}

export function resolvePlantVisualStage(
  plant: GardenPlant | null | undefined,
  { today = gardenDay(), tonight = getNightDateFromDate() }: StageOptions & { tonight?: string } = {},
): PlantVisualStage {
  if (!plant) return "empty";
  if (plant.wither > 0) return "wither";
  if (plant.lastHarvestDay === today) return "harvested";
  if (plant.vigor === "bloom") return "ready";
  if (plant.vigor === "half") return "half";
  return plant.plantedNightDate === tonight ? "seed" : "sprout";
}

/** Whether the screen lets a plant be harvested, or what it says instead. The garden itself is stricter about wither. */
export function canHarvestPlant(
  plant: GardenPlant,
  canHarvest: boolean,
  { today = gardenDay(), infested = false }: StageOptions & { infested?: boolean } = {},
): { ok: true } | { ok: false; reason: string } {
  const refuse = (reason: string) => ({ ok: false, reason }) as const;
  if (infested) return refuse("先点击驱赶压在苗上的压力");
  if (plant.wither >= WITHER_DEAD_AT - 1) return refuse("植株偏枯，睡好再养");
  if (!canHarvest) return refuse("昨夜滋养不足，暂不可采露");
  if (plant.lastHarvestDay === today) return refuse("这株今天已采过露");
  return plant.vigor === "bud" ? refuse("还在生长，露珠未成形") : { ok: true };
}
