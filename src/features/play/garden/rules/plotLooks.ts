import { canHarvestPlant, PLANT_STAGE_LABEL, type PlantVisualStage, resolvePlantVisualStage } from "./nourish";
import { isPlotInfested } from "./pests";
import { PLOTS } from "./places";
import type { GardenPest, GardenPlant } from "./types";

/** One plot as it is seen. */
export interface PlotLook {
  index: number;
  plant: GardenPlant | undefined;
  stage: PlantVisualStage;
  isInfested: boolean;
  /** Why its dew can't be taken; nothing where it can. */
  refusal: string | undefined;
}

interface Days {
  /** The garden day. */
  today: string;
  /** The date on the phone's own clock. */
  tonight: string;
  /** Nobody knows how long last night was. */
  isUntold?: boolean | undefined;
}

/** A plant that hangs its head gives no dew, however little it withers. */
const TIRED = "植株偏枯，睡好再养";
const UNTOLD = "昨夜还没有时长，同步或录入后再来看";

function refusalOf(plant: GardenPlant, canHarvest: boolean, { today, tonight, isUntold }: Days, infested: boolean) {
  // Last night, whatever it was, does nothing for what was sown since.
  const isNew = plant.plantedNightDate === tonight;
  if (isUntold && !infested && !isNew) return UNTOLD;
  if (plant.wither > 0 && !infested) return TIRED;
  const answer = canHarvestPlant(plant, canHarvest || isNew, { today, infested });
  return answer.ok ? undefined : answer.reason;
}

export const lookAtPlots = (
  plants: readonly GardenPlant[],
  pests: readonly GardenPest[],
  canHarvest: boolean,
  days: Days,
): PlotLook[] =>
  PLOTS.map((index) => {
    const plant = plants.findLast(({ plotIndex }) => plotIndex === index);
    const isInfested = isPlotInfested(pests, index);
    const stage = resolvePlantVisualStage(plant, days);
    const refusal = plant ? refusalOf(plant, canHarvest, days, isInfested) : PLANT_STAGE_LABEL.empty;
    return { index, plant, stage, isInfested, refusal };
  });
