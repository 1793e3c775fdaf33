/*
 * Builds the rows that steer the garden: two step through a circle of values, two write a preset
 * chosen from a menu. The captions and the nourish row's next value come from the settings passed
 * in, so the rows must be rebuilt after each change. Presets are written through the garden's
 * store and checked there before success is told.
 */
import { resolveSeedMeta } from "@/features/mind/seeds/catalogue";
import {
  applyGardenDebugPreset,
  GARDEN_DEBUG_PRESET_LABEL,
  GARDEN_FILL_PRESET_IDS,
  GARDEN_SCENE_PRESET_IDS,
} from "@/features/play/garden/debug/presets";
import {
  cycleGardenDebugSeedId,
  GARDEN_DEBUG_NOURISH_LABEL,
  type GardenDebugNourishMode,
  setGardenDebugNourishMode,
} from "@/features/play/garden/debug/settings";
import { dreamGarden } from "@/features/play/garden/store/dreamGarden";
import { Flower2, Grid2x2, Sprout } from "@/ui/lineIcons";
import type { DevSettings } from "./devSettings";
import { type DevRow, expectKept, type Menu, nextOf, type Outcome } from "./table";

/**
 * The order of the label table's keys is the order in which taps go round.
 */
const NOURISH_ORDER = Object.keys(GARDEN_DEBUG_NOURISH_LABEL) as GardenDebugNourishMode[];
/**
 * The first group of a menu takes this many options and the second takes the rest, so seven ids
 * would split into three and four.
 */
const HALF = 3;

async function cycleDebugSeed(): Promise<Outcome> {
  const seed = resolveSeedMeta(await cycleGardenDebugSeedId()).name;
  const when = "空园后再写入六态/满园，会用这种种子。园里已有植株时，写预设仍跟最新种下的那株。";
  return ["调试种子已切换", `当前：${seed}\n${when}`];
}

/**
 * `current` is what the row was built with; a row that isn't rebuilt would set the same mode again
 * on a second tap.
 */
async function cycleGardenNourish(current: GardenDebugNourishMode): Promise<Outcome> {
  const mode = nextOf(NOURISH_ORDER, current);
  await setGardenDebugNourishMode(mode);
  const told = `已设为：${GARDEN_DEBUG_NOURISH_LABEL[mode]}。打开花园即可测可采/不可采。`;
  return ["花园滋养覆盖", mode === "auto" ? "已恢复跟随昨夜睡眠。" : told];
}

async function applyPreset(id: string): Promise<Outcome> {
  const { seedId } = await applyGardenDebugPreset(id);
  // The preset's answer is used only for its seed, so the store is asked with an unchanged value
  // whether it can still write; false throws and the success text is never reached.
  await expectKept(dreamGarden);
  const message = [
    `已用「${resolveSeedMeta(seedId).name}」应用「${GARDEN_DEBUG_PRESET_LABEL[id]}」。`,
    "园里有植株时按最新种下的写；空园才用调试种子。",
    "返回首页打开花园查看（会覆盖当前园态）。",
  ];
  return ["花园预设已写入", message.join("\n")];
}

/**
 * Keeps the order of the ids. One without a label is shown by its id, so it can still be picked.
 */
const inHalves = (ids: readonly string[], early: string, late: string): Menu["groups"] => {
  const options = ids.map((id) => ({ id, label: GARDEN_DEBUG_PRESET_LABEL[id] ?? id }));
  return [
    { title: early, options: options.slice(0, HALF) },
    { title: late, options: options.slice(HALF) },
  ];
};
const pickGardenPreset: Menu = {
  title: "选择花园预设",
  subtitle: "会覆盖本地园态。",
  groups: inHalves(GARDEN_SCENE_PRESET_IDS, "空园、单株或六态对照", "多株混搭场景"),
};
/**
 * Made anew for each snapshot because the subtitle names a seed. It gets `nextSeed`, which follows
 * the latest plant, while the row's caption names the debug seed for an empty garden.
 */
const pickGardenFillPreset = (seed: string): Menu => ({
  title: "满园单阶段",
  subtitle: `七个土坑全部种成「${seed}」的同一生长阶段。`,
  groups: inHalves(GARDEN_FILL_PRESET_IDS, "满园 · 早期", "满园 · 晚期"),
});

export const gardenRows = ({ seed, nextSeed, nourish }: DevSettings): readonly DevRow[] => [
  { Icon: Sprout, title: "调试种子", caption: `当前：${seed} · 点按切换`, act: cycleDebugSeed },
  {
    Icon: Sprout,
    title: "写入园态预设",
    caption: `有植株用最新种下的；空园用「${seed}」写空园/单株/六态`,
    menu: pickGardenPreset,
    act: applyPreset,
  },
  {
    Icon: Grid2x2,
    title: "满园单阶段",
    caption: `有植株用最新种下的；空园用「${seed}」写满 7 坑`,
    menu: pickGardenFillPreset(nextSeed),
    act: applyPreset,
  },
  {
    Icon: Flower2,
    title: "强制滋养日",
    caption: `当前：${GARDEN_DEBUG_NOURISH_LABEL[nourish]} · 点按切换`,
    // Wrapped to hand over the current mode; `act` would otherwise receive the menu choice, which
    // is an empty string for this row.
    act: () => cycleGardenNourish(nourish),
  },
];
