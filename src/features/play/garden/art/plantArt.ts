/*
 * Finds the picture for a seed id and a stage. The imported pictures are sorted into tables once,
 * when the module loads: GENERIC for plants of no special kind, RITUAL for pool events that have
 * pictures, and OWN, which is RITUAL plus the seeds of E01 and E02. Thumbnails and plots look in
 * OWN first and fall back to GENERIC; ritualPlantArt has no fallback, so its result also tells
 * whether a seed is a ritual one.
 */
import genericHalf from "@assets/garden/garden-plant-half.webp";
import genericHarvested from "@assets/garden/garden-plant-harvested.webp";
import genericReady from "@assets/garden/garden-plant-ready.webp";
import genericSeed from "@assets/garden/garden-plant-seed.webp";
import genericSprout from "@assets/garden/garden-plant-sprout.webp";
import genericWither from "@assets/garden/garden-plant-wither.webp";
import postHalf from "@assets/garden/night-post-plant-half.webp";
import postHarvested from "@assets/garden/night-post-plant-harvested.webp";
import postReady from "@assets/garden/night-post-plant-ready.webp";
import postSprout from "@assets/garden/night-post-plant-sprout.webp";
import postWither from "@assets/garden/night-post-plant-wither.webp";
import postSeed from "@assets/garden/night-post-seed-v1.webp";
import sealHalf from "@assets/garden/seal-plant-half.webp";
import sealHarvested from "@assets/garden/seal-plant-harvested.webp";
import sealReady from "@assets/garden/seal-plant-ready.webp";
import sealSprout from "@assets/garden/seal-plant-sprout.webp";
import sealWither from "@assets/garden/seal-plant-wither.webp";
import sealOrb from "@assets/garden/seal-seed-orb-hd.webp";
import sealSeed from "@assets/garden/seal-seed-plot.webp";
import type { ImageRequireSource } from "react-native";
import { NIGHT_EVENT_E01, NIGHT_EVENT_E02, NIGHT_EVENT_POOL } from "@/features/mind/seeds/events";
import type { SeenStage } from "@/features/mind/seeds/types";
import { RITUAL_PICTURES } from "./ritualPictures";

/** Both name the same picture; an image view draws the second until the first is ready. */
export interface PlantArt {
  readonly source: ImageRequireSource;
  readonly defaultSource: ImageRequireSource;
}

type Stages = Readonly<Record<SeenStage, PlantArt>>;

/**
 * byStage pairs pictures with these names by position, so each picture list, those in
 * RITUAL_PICTURES included, must keep this order.
 */
const STAGES: readonly SeenStage[] = ["seed", "sprout", "half", "ready", "harvested", "wither"];
/** The one an atlas card shows large: the first of these that was ever seen. */
const BEST_STAGES: readonly SeenStage[] = ["ready", "harvested", "half", "sprout", "seed", "wither"];

const art = (picture: ImageRequireSource): PlantArt => ({ source: picture, defaultSource: picture });
/**
 * The third picture becomes half, the sixth wither. The compiler does not check the length: a list
 * that is too short leaves its last stages without a picture.
 */
const byStage = (pictures: readonly ImageRequireSource[]): Stages =>
  Object.fromEntries(pictures.map((picture, index) => [STAGES[index], art(picture)]));

const GENERIC = byStage([genericSeed, genericSprout, genericHalf, genericReady, genericHarvested, genericWither]);
const RITUAL: Readonly<Record<string, Stages>> = Object.fromEntries(
  NIGHT_EVENT_POOL.flatMap(({ id, seedId }) => {
    // The table's keys are in lower case, so an id E03 is looked up as e03. An event without
    // pictures adds no entry, and its seed then falls back to GENERIC.
    const pictures = RITUAL_PICTURES[id.toLowerCase()];
    return pictures ? [[seedId, byStage(pictures)]] : [];
  }),
);
/**
 * The two named seeds stand after the spread, so their pictures win should RITUAL hold the same
 * seed.
 */
const OWN: Readonly<Record<string, Stages>> = {
  ...RITUAL,
  [NIGHT_EVENT_E01.seedId]: byStage([sealSeed, sealSprout, sealHalf, sealReady, sealHarvested, sealWither]),
  [NIGHT_EVENT_E02.seedId]: byStage([postSeed, postSprout, postHalf, postReady, postHarvested, postWither]),
};
const SEAL_HERO = art(sealOrb);

/** Ids and stages come from storage and from other gardens: any text may stand there. */
const find = <Value>(table: Readonly<Record<string, Value>> | undefined, key: string): Value | undefined =>
  table && Object.hasOwn(table, key) ? table[key] : undefined;

/** The small picture of a seed. */
export const seedThumbArt = (seedId: string): PlantArt => (find(OWN, seedId) ?? GENERIC).seed;

/** The large picture of a seed. */
export const seedHeroArt = (seedId: string): PlantArt =>
  seedId === NIGHT_EVENT_E01.seedId ? SEAL_HERO : seedThumbArt(seedId);

/** A plant of no special kind, from its sprout on. */
export const plantStageArt = (stage: string): PlantArt | undefined =>
  stage === "seed" ? undefined : find(GENERIC, stage);

/**
 * An unknown seed makes the inner find return undefined, which the outer one accepts as a table
 * and passes on as undefined.
 */
export const ritualPlantArt = (seedId: string, stage: string): PlantArt | undefined =>
  find(find(RITUAL, seedId), stage);

export function plotPlantArt(stage: string, seedId?: string): PlantArt | undefined {
  // The seed stage is settled first because plantStageArt has no picture for it. Without an id,
  // the seed of E01 stands in.
  if (stage === "seed") return seedThumbArt(seedId ?? NIGHT_EVENT_E01.seedId);
  // Half of drowsiness_seed is not in OWN and becomes the generic half; a stage such as empty is
  // in neither table and gives undefined.
  return find(find(OWN, seedId ?? ""), stage) ?? plantStageArt(stage);
}

/**
 * Walks BEST_STAGES, not the stages seen, so the order of the input and repeats in it do not
 * matter: seed, sprout and harvested give harvested.
 */
export const atlasDisplayStage = (stagesSeen: readonly SeenStage[]): SeenStage =>
  BEST_STAGES.find((stage) => stagesSeen.includes(stage)) ?? "seed";
