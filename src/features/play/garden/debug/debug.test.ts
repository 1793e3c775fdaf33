/*
 * Runs the garden's debug presets and settings against a started server and app, in one test whose
 * steps build on each other: first the stored nourish mode, then a preset before and after a seed
 * is sown, and last the bag and the next debug seed.
 */
import { startServer } from "@server/app";
import { startApp } from "@tests/phones";
import { expect, it, vi } from "vitest";

it("plants a preset of the seed last sown, and lets the garden act as after a chosen night", async () => {
  for (const level of ["warn", "log", "info"] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const server = await startServer({});
  const { hardware } = await startApp(server);
  const { store } = hardware.storage;
  await store.setItem("@velmo_debug_garden_nourish", "HURT");
  const [presets, settings, { plantSeedFromQuest }, { dreamGarden }, { loadSeedInventory }] = await Promise.all([
    import("./presets"),
    import("./settings"),
    import("../store/deeds"),
    import("../store/dreamGarden"),
    import("@/features/mind/seeds/bag"),
  ]);
  // The stored HURT is in capitals and is not taken as a mode, so loading gives auto.
  expect(await settings.loadGardenDebugNourishMode()).toBe("auto");
  await settings.setGardenDebugNourishMode("hurt");
  expect(await store.getItem("@velmo_debug_garden_nourish")).toBe("hurt");
  const night = { score: 90, kind: "harvest_rich", canHarvest: true, vigor: "bloom", witherDelta: 0 } as const;
  // The chosen mode overrides even a rich night with a score of 90: the harvest is refused and
  // withering rises by 2.
  expect(settings.resolveGardenDebugNourish(night)).toMatchObject({ kind: "hurt", canHarvest: false, witherDelta: 2 });

  expect(await presets.applyGardenDebugPreset("empty")).toEqual({ seedId: "seal_bottle" });
  await plantSeedFromQuest({ seedId: "star_seed", seedLabel: "星光种子", questId: "quest" });
  // The same call gave seal_bottle before; sowing star_seed in between is what changes the
  // preset's seed.
  expect(await presets.applyGardenDebugPreset("six_stages")).toEqual({ seedId: "star_seed" });
  // Each plant is written as its vigor and wither; only the sixth has begun to wither.
  expect(dreamGarden.get().plants.map(({ vigor, wither }) => `${vigor} ${wither}`)).toEqual([
    ...["bud 0", "bud 0", "half 0", "bloom 0", "bloom 0", "half 2"],
  ]);
  expect(await loadSeedInventory()).toEqual({ seal_bottle: 5, star_seed: 2 });
  expect(await settings.cycleGardenDebugSeedId()).toBe("welcome_seed");
  await server.close();
});
