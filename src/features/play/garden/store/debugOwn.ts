import { gardenDay } from "@/core/days";
import { loadPressureSmashCounts } from "@/features/play/pressure/smashRecord";
import { spawnGardenPests } from "../rules/pests";
import { dreamGarden } from "./dreamGarden";
import { forcePublishGardenSnapshot } from "./upload";

/** For the developer options: three pests of a bad night. Answers how many there are. */
export async function debugFillOwnPests(): Promise<number> {
  const [smashCounts] = await Promise.all([loadPressureSmashCounts(), dreamGarden.load()]);
  const day = gardenDay();
  const bad = { kind: "hurt", forceCount: 3, idPrefix: "own_debug" } as const;
  await dreamGarden.change((state) => ({
    ...state,
    pests: spawnGardenPests({ ...bad, plants: state.plants, day, smashCounts }),
    pestSpawnDay: day,
  }));
  return dreamGarden.get().pests.length;
}

/** Fills the garden with the same pests, also for visitors. */
export async function debugFillOwnOverflowDew(): Promise<number> {
  const count = await debugFillOwnPests();
  await forcePublishGardenSnapshot(true);
  return count;
}
