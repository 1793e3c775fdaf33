/*
 * Decides whether a dream letter brings a seed, which one, and stores it. maybeGrantStandinSeed
 * loads the earlier letter seeds, the bag, the atlas and the seeds to leave out, then lets
 * shouldDropStandinSeed throw the dice and pickStandinSeed choose. The seed is stored with the
 * letter's id and the night's date, and these two notes are what later calls are checked against.
 */
import { loadSleepAtlas, unlockAtlasSeed } from "@/features/mind/seeds/atlas";
import {
  addLetterSeed,
  getRecentNightActSeedIds,
  inventoryTotal,
  loadLetterSeeds,
  loadSeedInventory,
} from "@/features/mind/seeds/bag";
import { listStandinDroppableSeedIds, resolveSeedMeta } from "@/features/mind/seeds/catalogue";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import type { Dice } from "./dice";

export const STANDIN_SEED_BASE_RATE = 0.22;
export const STANDIN_SEED_EMPTY_RATE = 0.7;

/** The seed that goes with each keepsake. */
const KEEPSAKE_TO_SEED: Readonly<Record<string, string>> = {
  warm_stone: "stable_stone_seed",
  glow_key: "unread_drawer_seed",
  breathing_mirror: "thought_cage_seed",
  shell_echo: "earplug_sea_seed",
  moon_thread: "moon_cup_seed",
  folded_leaf: "garden_seed",
  glass_rain: "window_star_seed",
  unwritten_page: "night_post_seed",
  spring_petal: "garden_seed",
  firefly_jar: "star_seed",
  osmanthus_sachet: "garden_seed",
  snow_globe: "calm_seed",
  paper_crane: "late_pardon_seed",
  prophet_scroll: "dream_tag_seed",
};

/** The seeds for things without a name of their own; the first line that applies holds. */
const HINTS: readonly [characters: RegExp, seedId: string][] = [
  [/[叶花瓣桃桂]/, "garden_seed"],
  [/月/, "moon_cup_seed"],
  [/石/, "stable_stone_seed"],
  [/[海贝雨]/, "earplug_sea_seed"],
  [/[灯萤星]/, "star_seed"],
  [/[信页书]/, "night_post_seed"],
  [/抱/, "standin_hug_seed"],
  [/雪/, "calm_seed"],
  [/[钥门]/, "unread_drawer_seed"],
  [/镜/, "thought_cage_seed"],
];

/**
 * A known keepsake id goes before the characters of the item. Without one, the order of HINTS
 * decides: "雨石" gives stable_stone_seed, since the line for 石 stands above the one for 雨.
 */
export const hintStandinSeed = (keepsakeId = "", item = ""): string | undefined =>
  KEEPSAKE_TO_SEED[keepsakeId] ?? HINTS.find(([characters]) => characters.test(item))?.[1];

interface Chance {
  isRareEvent: boolean;
  bagEmpty: boolean;
  alreadyDroppedTonight: boolean;
  rng: Dice;
}

export function shouldDropStandinSeed({ isRareEvent, bagEmpty, alreadyDroppedTonight, rng }: Chance): boolean {
  if (alreadyDroppedTonight) return false;
  // A rare event drops without a throw. Otherwise a throw of 0.5 brings a seed to an empty bag
  // (below 0.7) but none to one that holds something (not below 0.22).
  return isRareEvent || rng() < (bagEmpty ? STANDIN_SEED_EMPTY_RATE : STANDIN_SEED_BASE_RATE);
}

interface Choice {
  keepsakeId?: string;
  item?: string;
  atlasSeedIds: readonly string[];
  excludeSeedIds: readonly string[];
  rng: Dice;
}

/** A seed that the user has never seen, as long as there is any. */
export function pickStandinSeed({ keepsakeId, item, atlasSeedIds, excludeSeedIds, rng }: Choice): string | null {
  const candidates = listStandinDroppableSeedIds().filter((id) => !excludeSeedIds.includes(id));
  const unseen = candidates.filter((id) => !atlasSeedIds.includes(id));
  // Once every candidate is in the atlas, known seeds are offered again.
  const offered = unseen.length ? unseen : candidates;
  const hinted = hintStandinSeed(keepsakeId, item);
  // The hint counts only among the seeds on offer, so one that was left out or is already known
  // gives way to the draw while others are unseen.
  if (hinted && offered.includes(hinted)) return hinted;
  // The remainder brings a throw of exactly 1 back to the first seed. With nothing on offer the
  // index is NaN and the answer null.
  return offered[Math.floor(rng() * offered.length) % offered.length] ?? null;
}

interface Letter {
  reportId: string;
  isRareEvent?: boolean;
  keepsakeId?: string;
  item?: string;
  rng?: Dice;
}

export interface GrantedSeed {
  seedId: string;
  seedName: string;
}

function hand(seedId: string): GrantedSeed {
  void unlockAtlasSeed(seedId, { sourceEvent: "梦境替身" });
  return { seedId, seedName: resolveSeedMeta(seedId).name };
}

/** Puts the seed that came with a letter into the bag: one a day, and one a letter however often it is asked for. */
export async function maybeGrantStandinSeed(letter: Letter, isWanted = () => true): Promise<GrantedSeed | null> {
  const { reportId, isRareEvent = false, keepsakeId, item, rng = Math.random } = letter;
  const [given, bag, atlas, excludeSeedIds] = await Promise.all([
    loadLetterSeeds(),
    loadSeedInventory(),
    loadSleepAtlas(),
    getRecentNightActSeedIds(),
  ]);
  if (!isWanted()) return null;
  // This comes before the check for tonight: the letter's own seed would otherwise count as
  // tonight's drop, and asking again would answer null instead of the same seed.
  const known = given.find((seed) => seed.reportId === reportId);
  if (known) return hand(known.seedId);
  const nightDate = getNightDateFromDate();
  const alreadyDroppedTonight = given.some((seed) => seed.nightDate === nightDate);
  const bagEmpty = inventoryTotal(bag) <= 0;
  if (!shouldDropStandinSeed({ isRareEvent, bagEmpty, alreadyDroppedTonight, rng })) return null;
  const seedId = pickStandinSeed({ keepsakeId, item, atlasSeedIds: Object.keys(atlas), excludeSeedIds, rng });
  if (!seedId) return null;
  // The atlas is unlocked only after the seed is stored. The error tells a failed write apart from
  // null, which means that no seed was due.
  if (!(await addLetterSeed({ nightDate, seedId, reportId }))) throw new Error("the seed could not be stored");
  return hand(seedId);
}
