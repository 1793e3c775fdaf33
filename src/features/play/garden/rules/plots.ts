import { asListOf, asNumberFrom, asNumeric, asOneOf, asRecord, asText } from "@/core/read";
import { GARDEN_PLOT_MAX } from "./constants";
import { isPlot, PLOTS } from "./places";
import type { GardenPlant, Vigor } from "./types";

const VIGORS: readonly Vigor[] = ["bud", "half", "bloom"];
const readWither = asNumberFrom(0, 9);

type Given = Pick<GardenPlant, "questId" | "plantedNightDate" | "plantedAt"> & { seedPrefix: string };

/** A plant from storage or the server; one without a plot of its own gets -1. */
export function readPlant(value: unknown, index: number, given: Given): GardenPlant | undefined {
  const record = asRecord(value);
  if (!record) return undefined;
  const plot = asNumeric(record.plotIndex);
  const lastHarvestDay = asText(record.lastHarvestDay);
  return {
    plotIndex: isPlot(plot) ? plot : -1,
    seedId: asText(record.seedId) || `${given.seedPrefix}_${index}`,
    seedLabel: asText(record.seedLabel) || `植株${index + 1}`,
    questId: asText(record.questId) || given.questId,
    plantedNightDate: asText(record.plantedNightDate) || given.plantedNightDate,
    plantedAt: asText(record.plantedAt) || given.plantedAt,
    vigor: asOneOf(record.vigor, VIGORS) ?? "bud",
    wither: readWither(record.wither) ?? 0,
    ...(lastHarvestDay && { lastHarvestDay }),
  };
}

/** The user's own plants; undefined when that is no list. */
export function readOwnPlants(value: unknown): GardenPlant[] | undefined {
  const given = { seedPrefix: "plant", questId: "", plantedNightDate: "", plantedAt: "" };
  let index = -1;
  return asListOf(value, (plant) => {
    index += 1;
    return readPlant(plant, index, given);
  });
}

/** Who came first to a plot keeps it; the others take what is free, or go. The same list when all is well. */
export function repairPlots(plants: readonly GardenPlant[]): readonly GardenPlant[] {
  const owners = new Map<number, GardenPlant>();
  for (const plant of plants) {
    if (isPlot(plant.plotIndex) && !owners.has(plant.plotIndex)) owners.set(plant.plotIndex, plant);
  }
  const seated = plants.flatMap((plant) => {
    if (owners.get(plant.plotIndex) === plant) return plant;
    const plotIndex = PLOTS.find((plot) => !owners.has(plot));
    if (plotIndex === undefined) return [];
    const moved = { ...plant, plotIndex };
    owners.set(plotIndex, moved);
    return moved;
  });
  return seated.length === plants.length && seated.every((plant, index) => plant === plants[index]) ? plants : seated;
}

interface Planted {
  plants: readonly GardenPlant[];
}

export const emptyPlotCount = ({ plants }: Planted): number => Math.max(0, GARDEN_PLOT_MAX - plants.length);
export const plantAt = ({ plants }: Planted, plotIndex: number): GardenPlant | undefined =>
  plants.find((plant) => plant.plotIndex === plotIndex);
export const nextPlotIndex = (garden: Planted): number | undefined => PLOTS.find((plot) => !plantAt(garden, plot));

/** A plant keeps its name when it has to move. */
export const plantKey = ({ seedId, plantedAt }: GardenPlant): string => `${plantedAt} ${seedId}`;
