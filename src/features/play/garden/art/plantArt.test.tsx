// @vitest-environment jsdom
import { render } from "@testing-library/react";
import { describe, expect, it } from "vitest";
import { NIGHT_EVENT_POOL } from "@/features/mind/seeds/events";
import { MoonPlantSprite } from "./MoonPlantSprite";
import {
  atlasDisplayStage,
  type PlantArt,
  plantStageArt,
  plotPlantArt,
  ritualPlantArt,
  seedHeroArt,
  seedThumbArt,
} from "./plantArt";

/**
 * The expected sizes in the last test follow this order.
 */
const STAGES = ["seed", "sprout", "half", "ready", "harvested", "wither"];
/** The picture's name, from the address that a browser gets. */
const name = (art: PlantArt | undefined) => art && /([\w-]+)\.webp/.exec(String(art.source))?.[1];

describe("pictures of seeds and plants", () => {
  // Only seal_bottle has a separate large picture. An unlisted seed gets the generic one, and so
  // must __proto__, which a plain index into the table would find on the prototype.
  it.each([
    ["seal_bottle", "seal-seed-plot", "seal-seed-orb-hd"],
    ["night_post_seed", "night-post-seed-v1", "night-post-seed-v1"],
    ["three_spoon_seed", "e03-seed", "e03-seed"],
    ["drowsiness_seed", "garden-plant-seed", "garden-plant-seed"],
    ["__proto__", "garden-plant-seed", "garden-plant-seed"],
  ])("%s has its thumbnail and its large picture", (seedId, thumb, hero) => {
    expect([name(seedThumbArt(seedId)), name(seedHeroArt(seedId))]).toEqual([thumb, hero]);
  });

  // A seed stage without an id shows the seal's seed, but a later stage without an id shows the
  // generic plant. A stage that is unknown, or merely an inherited name such as constructor, has
  // no picture.
  it.each([
    ["seed", undefined, "seal-seed-plot"],
    ["seed", "night_receipt_seed", "e30-seed"],
    ["ready", "three_spoon_seed", "e03-ready"],
    ["wither", "seal_bottle", "seal-plant-wither"],
    ["half", "night_post_seed", "night-post-plant-half"],
    ["half", "drowsiness_seed", "garden-plant-half"],
    ["ready", undefined, "garden-plant-ready"],
    ["empty", "three_spoon_seed", undefined],
    ["constructor", "three_spoon_seed", undefined],
  ])("at %s, %s is %s", (stage, seedId, picture) => expect(name(plotPlantArt(stage, seedId))).toBe(picture));

  it("has a picture of its own for each ritual seed and stage, and no other seed among them", () => {
    const rituals = NIGHT_EVENT_POOL.filter(({ playable }) => playable === "ritual");
    // The file name carries both the event's code and the stage, so this also catches pictures
    // listed in the wrong order.
    for (const { id, seedId } of rituals)
      for (const stage of STAGES) expect(name(ritualPlantArt(seedId, stage))).toBe(`${id.toLowerCase()}-${stage}`);
    // This seed has pictures of its own, yet does not count as a ritual seed.
    expect(ritualPlantArt("seal_bottle", "ready")).toBeUndefined();
    expect(plantStageArt("seed")).toBeUndefined();
  });

  // A withered plant is shown only if nothing else was seen, and an empty list gives the seed.
  it.each([
    [["seed", "wither"], "seed"],
    [["wither"], "wither"],
    [[], "seed"],
    [["seed", "sprout", "harvested"], "harvested"],
    [["half", "ready"], "ready"],
  ] as const)("of %j the atlas shows %s", (seen, stage) => expect(atlasDisplayStage(seen)).toBe(stage));
});

// Each side is the box times the stage's share, rounded: for sprout, 52 * 0.52 = 27.04 gives 27,
// and 88 * 0.52 = 45.76 gives 46.
it.each([
  [52, [12, 27, 34, 44, 41, 35]],
  [88, [21, 46, 57, 74, 69, 60]],
])("a plant in a box of %i is drawn in its stage's size", (size, sides) => {
  const drawn = STAGES.map((stage) => {
    const { container } = render(<MoonPlantSprite stage={stage} size={size} seedId="three_spoon_seed" />);
    // The selector takes the picture, a sized element directly inside the sized box. If none is
    // drawn, the empty text parses to NaN and the comparison fails.
    return Number.parseFloat(
      container.querySelector<HTMLElement>("[style*=width] > [style*=width]")?.style.width ?? "",
    );
  });
  expect(drawn).toEqual(sides);
});
