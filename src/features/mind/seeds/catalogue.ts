/*
 * Gathers every kind of seed into one list, first those of the night events, then those of the
 * night school, and derives the lookup by id and the lists of ids from it. resolveSeedMeta also
 * answers for an id outside the list.
 */
import { NIGHT_EVENT_POOL } from "./events";
import type { SeedMeta } from "./types";

const fromSchool = (id: string, name: string, stageReady: string, blurb: string): SeedMeta => ({
  ...{ id, name, stageReady, source: "夜校探索", blurb },
});

/**
 * Ids must differ: of two entries with one id, SEED_CATALOG keeps the later while DEBUG_SEED_IDS
 * lists both.
 */
const SEEDS: readonly SeedMeta[] = [
  ...NIGHT_EVENT_POOL.map(({ seedId, seedName, seedStageReady, name, blurb }) => ({
    ...{ id: seedId, name: seedName, stageReady: seedStageReady, source: name, blurb },
  })),
  fromSchool("drowsiness_seed", "困意种子", "困意花", "眼皮发沉时埋下的一粒。"),
  fromSchool("station_seed", "月台种子", "月台花", "等车时落下的月光碎屑。"),
  fromSchool("garden_seed", "深睡种子", "深睡花", "走进花园时沾上的夜露。"),
  fromSchool("patrol_seed", "巡逻种子", "巡逻花", "走廊巡行留下的安定。"),
  fromSchool("calm_seed", "镇定种子", "镇定花", "把心跳放慢一点。"),
  fromSchool("archive_seed", "档案种子", "档案花", "旧页里夹着的一夜。"),
  fromSchool("star_seed", "星光种子", "星光花", "天窗漏下的碎星。"),
  fromSchool("welcome_seed", "入学种子", "入学花", "第一次推开夜校门。"),
];

/** Every kind of seed, by its id. */
export const SEED_CATALOG: Readonly<Record<string, SeedMeta>> = Object.fromEntries(
  SEEDS.map((seed) => [seed.id, seed]),
);
/**
 * Keeps the order of SEEDS: the 30 events' seeds at 0 to 29, the school's eight at 30 to 37.
 */
export const DEBUG_SEED_IDS: readonly string[] = SEEDS.map(({ id }) => id);
/**
 * Leaves 37 of the 38 kinds for listStandinDroppableSeedIds.
 */
export const STANDIN_SEED_EXCLUDE: ReadonlySet<string> = new Set(["seal_bottle"]);

/** A kind that only a newer build knows still has a name. */
export const resolveSeedMeta = (id: string): SeedMeta =>
  Object.hasOwn(SEED_CATALOG, id) && SEED_CATALOG[id]
    ? SEED_CATALOG[id]
    : { id, name: id, stageReady: "未知形态", source: "入夜仪式", blurb: "一颗尚待命名的种胚。" };

/** What Velmo may bring along from a dream. */
export const listStandinDroppableSeedIds = (): string[] => DEBUG_SEED_IDS.filter((id) => !STANDIN_SEED_EXCLUDE.has(id));
