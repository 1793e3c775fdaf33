/*
 * Pins the garden's rules by example: which pests come and stay, how classmates help, how a night
 * is scored, what it does to plants, and what each plot shows and answers to a touch. Small
 * builders make plants and pests with fixed dates, and each case overrides just what it is about.
 * Seeded cases compare exact results, so a draw added, dropped or moved in the spawning code shows
 * up here at once. Several cases compare by identity, because unchanged input has to come back as
 * the same object.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import { openGardenDay, takeOverPlants } from "./feeding";
import { applyInboundHelp, formatInboundHelpHint, localClassmateRoster } from "./help";
import {
  canHarvestPlant,
  computeNourishScore,
  nourishOfNight,
  resolveNourishResult,
  resolvePlantVisualStage,
} from "./nourish";
import {
  hash32,
  inferNourishKindFromPlants,
  leftoverInfestedPlots,
  peerSleepKind,
  repairGardenPests,
  seededBy,
  spawnGardenPests,
} from "./pests";
import { GARDEN_PLOT_LAYOUT, type GardenPlace, PLOTS, pestLayerBox, plotField, touchedPlot } from "./places";
import { lookAtPlots } from "./plotLooks";
import { nextPlotIndex, repairPlots } from "./plots";
import type { DreamGardenState, GardenPest, GardenPlant, NourishKind } from "./types";

/**
 * The plot goes into the seconds of plantedAt, so plants on different plots differ in plantedAt
 * although they share a seedId. Values in more win over all of these.
 */
const plant = (plotIndex: number, more: Partial<GardenPlant> = {}): GardenPlant => ({
  ...{ plotIndex, seedId: "calm_seed", seedLabel: "镇定种子", questId: "inventory:calm_seed" },
  ...{ plantedNightDate: "2026-02-20", plantedAt: `2026-02-20T14:00:0${plotIndex}.000Z`, vigor: "bud", wither: 0 },
  ...more,
});
const on = (...plots: number[]) => plots.map((plot) => plant(plot));
/**
 * The id comes from the slot alone, so two pests made for one slot share it unless a case renames
 * one.
 */
const pest = (slot: number, plotIndex: number): GardenPest => {
  return { id: `p${slot}`, slot, plotIndex, monsterId: "ddl", spawnedDay: "2026-03-01" };
};
/**
 * Gives "slot,monster,plot", for instance "1,ddl,2" for a ddl at slot 1 weighing on plot 2.
 */
const short = (pests: readonly GardenPest[]) =>
  pests.map(({ slot, monsterId, plotIndex }) => [slot, monsterId, plotIndex].join());

// Runs after a failed case too, so a faked clock can't leak into the next one.
afterEach(() => void vi.useRealTimers());

describe("pests", () => {
  it("are the same for everybody on the same day", () => {
    // No input, one ASCII letter and one character beyond ASCII: a change in how text is fed to
    // the hash would alter every seeded garden.
    expect([hash32(""), hash32("a"), hash32("月")]).toEqual([2166136261, 3826002220, 228511927]);
    const rand = seededBy("inbound:2026-03-01");
    expect([rand(), rand(), rand()].map((draw) => draw.toFixed(6))).toEqual(["0.500401", "0.804128", "0.249221"]);
    // On this day the four classmates happen to cover all four kinds.
    expect(localClassmateRoster().map(({ id }) => peerSleepKind(id, "2026-03-02"))).toEqual([
      ...["hurt", "harvest_care", "holding", "harvest_rich"],
    ]);
  });

  // The two harvest_rich rows hold both outcomes of the first draw: star gets one pest, pilot
  // none. Slot 5 goes to plot 5 rather than plot 3, as the squared distances are about 0.0082 and
  // 0.0088.
  it.each<[string, string, NourishKind, number[], string[]]>([
    ["local_peer_moon", "2026-03-01", "hurt", [0, 2, 3, 5], ["1,insomnia_watcher,2", "5,belt_pede,5", "4,scope_fox,3"]],
    ["local_peer_cloud", "2026-03-01", "harvest_care", [1, 2, 4, 6], ["1,ddl,2"]],
    ["local_peer_star", "2026-03-01", "harvest_rich", [0, 2, 3, 5], ["0,kpi_crab,3"]],
    ["local_peer_pilot", "2026-03-01", "harvest_rich", [1, 2, 4, 6], []],
    ["local_peer_star", "2026-03-02", "holding", [0, 2, 3, 5], ["0,meet_mollusk,3", "5,rumination,5"]],
  ])("come to %s on %s by the draws in their order", (id, day, kind, plots, expected) => {
    // The seed is the same text that peerSleepKind hashes for this classmate and day.
    const pests = spawnGardenPests({ plants: on(...plots), kind, day, rand: seededBy(`${id}:${day}`), idPrefix: id });
    expect(short(pests)).toEqual(expected);
    for (const { id: name, slot, monsterId } of pests) expect(name).toBe(`${id}_${day}_s${slot}_${monsterId}`);
  });

  it("are drawn more often the more they were smashed, and come in any wanted number", () => {
    const spawn = { plants: on(0, 1, 2, 3, 4, 5, 6), day: "2026-03-01", smashCounts: { ddl: 9 } };
    const hurt = spawnGardenPests({ ...spawn, kind: "hurt", rand: seededBy("x") });
    // Nine smashes give ddl a weight of 10 out of 23: the two bad-night monsters weigh 2.5 each
    // and the other eight 1 each.
    expect(short(hurt)).toEqual(["1,ddl,2", "5,revision_18,5", "4,drill_beast,6"]);
    // No rand is given, so only the number is certain: nine wanted pests are cut to the six slots.
    expect(spawnGardenPests({ ...spawn, kind: "holding", forceCount: 9 })).toHaveLength(6);
    const rand = vi.fn(() => 0.5);
    // harvest_rich is the kind that draws even for its count, so an untouched rand proves that a
    // garden without plants returns before any draw.
    expect(spawnGardenPests({ ...spawn, plants: [], kind: "harvest_rich", rand })).toEqual([]);
    expect(rand).not.toHaveBeenCalled();
  });

  it("stand on places of their own and on plants", () => {
    const stored = [
      pest(2, 4),
      { ...pest(2, 4), id: "later" },
      { ...pest(7, 9), id: "lost" },
      { ...pest(4, 6), slot: "4" },
      {},
    ];
    // The second pest goes because slot 2 is taken. The third has neither a valid slot nor a valid
    // plot: it gets the lowest free slot, 0, and from there plot 6 is nearer than plot 4. The text
    // "4" becomes the number 4, and the empty record is dropped.
    expect(short(repairGardenPests(stored, on(4, 6)))).toEqual(["2,ddl,4", "0,ddl,6", "4,ddl,6"]);
    expect([repairGardenPests(stored, []), repairGardenPests("none", on(1))]).toEqual([[], []]);
    expect([...leftoverInfestedPlots([pest(0, 3)], "2026-03-01", "2026-03-02")]).toEqual([3]);
    // Pests spawned today are not left over, so the set is empty.
    expect(leftoverInfestedPlots([pest(0, 3)], "2026-03-02", "2026-03-02").size).toBe(0);
  });

  it("lie on the picture where it is painted for them", () => {
    // At y 0.412 the sprite is 28, and the body takes its least height of 44: the top is 412 - 44
    // + 8 = 376, the height 44 + 16 for the label.
    expect(pestLayerBox(0, 400, 1000, false)).toEqual({
      left: 162,
      top: 376,
      width: 76,
      height: 60,
      layer: 4,
      size: 28,
    });
    // Selected, the box is 108 each way whatever the slot: the left is 200 - 54, the top 592 - 108
    // + 8, and no label is added.
    expect(pestLayerBox(5, 400, 1000, true)).toEqual({
      left: 146,
      top: 492,
      width: 108,
      height: 108,
      layer: 18,
      size: 66,
    });
  });

  // The last row has one bloom of three, less than half, and no half-grown plant, so it falls
  // through to holding.
  it.each<[NourishKind, Partial<GardenPlant>[]]>([
    ["hurt", []],
    ["hurt", [{ wither: 1 }, { vigor: "bloom" }]],
    ["harvest_rich", [{ vigor: "bloom" }, {}]],
    ["harvest_care", [{ vigor: "half" }, {}, {}]],
    ["holding", [{}, {}, { vigor: "bloom" }]],
  ])("guess a %s night from %j", (kind, plants) => {
    expect(inferNourishKindFromPlants(plants.map((more, plot) => plant(plot, more)))).toBe(kind);
  });
});

describe("classmates", () => {
  // The same day gives different helpers for different numbers of pests: on the first of March
  // nobody comes for one, and cloud comes for five.
  it.each<[day: string, pests: number, left: number, helpers: string]>([
    ["2026-03-01", 1, 1, ""],
    ["2026-03-01", 5, 4, "cloud"],
    ["2026-03-02", 1, 0, "pilot"],
    ["2026-03-02", 2, 1, "pilot"],
    ["2026-03-02", 5, 3, "pilot cloud"],
    ["2026-03-06", 5, 3, "star cloud"],
  ])("drive away on %s of %i pests all but %i", (day, count, left, names) => {
    const pests = Array.from({ length: count }, (_, slot) => pest(slot, 0));
    const help = applyInboundHelp(pests, localClassmateRoster(), day);
    // Those left must be the tail of the list, as the objects came in: the first pests are driven
    // away first.
    expect(help.pests).toEqual(pests.slice(count - left));
    expect(help.helpers.map(({ peerId }) => peerId.replace("local_peer_", "")).join(" ")).toBe(names);
  });

  it("are named in the hint", () => {
    // The counts run 1, 2, 3, 4, so the totals in the hints are 1, 3 and 10. With four helpers
    // only the first two are named.
    const helpers = localClassmateRoster().map(({ id, alias }, index) => ({ peerId: id, alias, count: index + 1 }));
    expect([0, 1, 2, 4].map((count) => formatInboundHelpHint(helpers.slice(0, count)))).toEqual([
      undefined,
      "月下行者帮你驱赶了 1 次",
      "月下行者 1 次 · 云朵来信 2 次，一共帮你驱赶了 3 次",
      "月下行者、云朵来信 等 4 人帮你驱赶了 10 次",
    ]);
  });
});

describe("a night", () => {
  // The cast lets a case leave out the other fields of a record; awakenings and latency stay
  // undefined unless given.
  const night = (duration: number, score: number, deepRatio: number, awakenings?: number, latency?: number) =>
    ({ duration, score, deepRatio, awakenings, latency, comparisonSource: "device_sleep:ring" }) as SleepRecord;

  // No record and a record of zero hours must come out alike, 35 and holding, rather than as a bad
  // night.
  it.each<[SleepRecord | null, number, NourishKind]>([
    [null, 35, "holding"],
    [night(0, 90, 0), 35, "holding"],
    [night(7.5, 85, 0.2, 1, 15), 100, "harvest_rich"],
    [night(7.5, 85, 0.2, 0, 0), 100, "harvest_rich"],
    [night(6.2, 72, 0.13), 57, "harvest_care"],
    [night(5, 50, 0.05, 4, 60), 8, "hurt"],
    [night(7, 70, 0), 60, "harvest_care"],
    [night(6, 55, 0), 32, "holding"],
    // Of his own sleep a user knows the hours, and neither a score nor how deep it was.
    [{ ...night(7.5, 0, 0), comparisonSource: "user_self_report" }, 100, "harvest_rich"],
    [{ ...night(5, 0, 0), comparisonSource: "user_self_report" }, 27, "hurt"],
  ])("%j scores %i", (record, score, kind) => {
    expect([computeNourishScore(record), resolveNourishResult(record).kind]).toEqual([score, kind]);
  });

  it("is not judged while the programme keeps it short, nor when another one was asked about", () => {
    const bad = { ...night(4, 30, 0), nightDate: "2026-03-01" };
    const asked = { lastRecord: bad, targetNightDate: "2026-03-01" };
    expect(nourishOfNight(asked, PLAN_MODE_OFF).kind).toBe("hurt");
    // The score of 0 goes with harvest_care here, so the kind can't be derived from the score
    // alone.
    expect(nourishOfNight(asked, { ...PLAN_MODE_OFF, level: "on" })).toMatchObject({ kind: "harvest_care", score: 0 });
    expect(nourishOfNight({ ...asked, targetNightDate: "2026-03-02" }, PLAN_MODE_OFF).kind).toBe("holding");
  });
});

describe("a look at the garden", () => {
  const today = "2026-03-02";
  // Fixed results instead of scored records, so that these cases don't break when the scoring
  // changes.
  const NIGHTS = {
    rich: { score: 88, kind: "harvest_rich", vigor: "bloom", witherDelta: 0, canHarvest: true },
    care: { score: 60, kind: "harvest_care", vigor: "half", witherDelta: -1, canHarvest: true },
    hurt: { score: 18, kind: "hurt", vigor: "bud", witherDelta: 2, canHarvest: false },
  } as const;
  // The pests were spawned the day before today, so any that are passed in count as left standing.
  const garden = (plants: GardenPlant[], pests: GardenPest[] = []): DreamGardenState => ({
    ...{ plants, pests, pestSpawnDay: "2026-03-01", overflowDew: 0, gardenSeEarned: 0, dewVisits: 0 },
  });
  const look = (state: DreamGardenState, night: keyof typeof NIGHTS) =>
    openGardenDay(state, { nourish: NIGHTS[night], nightDate: today }, today, {});

  // A hurt night adds 2 and a monster left standing adds 1; a plant that would reach 3 is gone. So
  // wither 1 dies of the night alone, and wither 0 only with a monster. A rich night clears wither
  // to 0 before the monster adds its 1.
  it.each<[keyof typeof NIGHTS, wither: number, isInfested: boolean, after: string[]]>([
    ["hurt", 0, false, ["bud 2"]],
    ["hurt", 1, false, []],
    ["hurt", 0, true, []],
    ["care", 2, false, ["half 1"]],
    ["rich", 2, false, ["bloom 0"]],
    ["rich", 2, true, ["bloom 1"]],
  ])("after a %s night, with wither %i and a monster left standing: %s", (night, wither, isInfested, after) => {
    const { plants } = look(garden([plant(3, { wither })], isInfested ? [pest(0, 3)] : []), night);
    expect(plants.map((grown) => `${grown.vigor} ${grown.wither}`)).toEqual(after);
  });

  it("lets nothing wither because nobody knows how long the night was", () => {
    const nourish = resolveNourishResult(null);
    const state = garden([plant(1), plant(2, { wither: 2 }), plant(3)], [pest(0, 3)]);
    const { plants } = openGardenDay(state, { nourish, nightDate: today }, today, {});
    // The untold night takes 1 off, from 2 to 1, and the first plant stays at 0. The third gets
    // its 1 from the monster, not from the night.
    expect(plants.map(({ wither }) => wither)).toEqual([0, 1, 1]);
  });

  it("leaves the seed of this morning as it is, and does nothing twice", () => {
    const seed = plant(2, { plantedNightDate: today });
    const state = look(garden([seed]), "hurt");
    expect(state.plants[0]).toBe(seed);
    expect([state.pests.length, state.pestSpawnDay, state.nourishKind]).toEqual([3, today, "hurt"]);
    // Identity, not equality: opening the same day again must hand back the very state.
    expect(look(state, "hurt")).toBe(state);
  });

  it("feeds a seed that was sown while the clock stood ahead", () => {
    const seed = plant(2, { plantedNightDate: "2026-08-01" });
    // The sowing date lies months after today, yet the plant is fed; its wither is already 0 and
    // doesn't go below.
    expect(look(garden([seed]), "care").plants).toEqual([{ ...seed, vigor: "half" }]);
  });

  it.each([
    ["has fed", today, 1],
    ["has not fed", undefined, 0],
  ])("feeds once what comes from another phone that %s it", (_, fedOn, wither) => {
    const theirs = [plant(1, { wither: 1 })];
    // Once into an empty garden, once into one already fed whose own plant sits on the same plot
    // 1.
    for (const mine of [garden([]), look(garden([plant(1, { seedId: "star_seed" })]), "care")]) {
      const { plants } = look(takeOverPlants(mine, "anna", theirs, fedOn), "care");
      expect(plants[0]).toMatchObject({ plotIndex: 1, seedId: "calm_seed", wither });
      // The plant taken over keeps plot 1, so the own one moves to 0, the lowest free plot, and is
      // otherwise unchanged.
      expect(plants.slice(1)).toEqual(mine.plants.map((own) => ({ ...own, plotIndex: 0 })));
    }
  });
});

describe("a plant", () => {
  it("shows what one can do with it", () => {
    // 07:00 at +08:00 is 23:00 UTC on the first of March, before the garden day turns. Only Date
    // is faked; timers run as usual.
    vi.useFakeTimers({ now: new Date("2026-03-02T07:00:00+08:00"), toFake: ["Date"] });
    const stage = (more: Partial<GardenPlant>) => resolvePlantVisualStage(plant(0, more));
    expect(resolvePlantVisualStage(null)).toBe("empty");
    // The garden's day still is the first of March.
    expect(stage({ vigor: "bloom", lastHarvestDay: "2026-03-01" })).toBe("harvested");
    // Wither outranks the harvest of the same day.
    expect(stage({ vigor: "bloom", lastHarvestDay: "2026-03-01", wither: 1 })).toBe("wither");
    expect([stage({ vigor: "bloom" }), stage({ vigor: "half" })]).toEqual(["ready", "half"]);
    expect([stage({}), stage({ plantedNightDate: "2026-03-02" })]).toEqual(["sprout", "seed"]);
  });

  // The first two rows differ only in the pest: its reason comes before the wither. In the last
  // row wither 1 alone doesn't stop a harvest; that stricter refusal lies in lookAtPlots.
  it.each<[Partial<GardenPlant>, boolean, boolean, string | undefined]>([
    [{ wither: 2 }, false, true, "先点击驱赶压在苗上的压力"],
    [{ wither: 2 }, false, false, "植株偏枯，睡好再养"],
    [{ vigor: "bloom" }, false, false, "昨夜滋养不足，暂不可采露"],
    [{ vigor: "bloom", lastHarvestDay: "2026-03-01" }, true, false, "这株今天已采过露"],
    [{}, true, false, "还在生长，露珠未成形"],
    [{ vigor: "half", wither: 1 }, true, false, undefined],
  ])("%j says why it can't be harvested", (more, canHarvest, infested, reason) => {
    const answer = canHarvestPlant(plant(0, more), canHarvest, { infested, today: "2026-03-01" });
    expect(answer).toEqual(reason ? { ok: false, reason } : { ok: true });
  });

  it("offers its dew only where the garden gives it", () => {
    const plants = [plant(0, { vigor: "bloom" }), plant(1, { vigor: "bloom", wither: 1 }), plant(2, { vigor: "half" })];
    const days = { today: "2026-03-01", tonight: "2026-03-01" };
    // The pest stands at slot 1 but weighs on plot 2, and it is the plot that counts. Plot 3 is
    // the first without a plant.
    const looks = lookAtPlots(plants, [pest(1, 2)], true, days).slice(0, 4);
    expect(looks.map(({ stage, refusal }) => [stage, refusal])).toEqual([
      ["ready", undefined],
      ["wither", "植株偏枯，睡好再养"],
      ["half", "先点击驱赶压在苗上的压力"],
      ["empty", "空坑"],
    ]);
  });

  it("asks for no hours of last night where a seed was sown since", () => {
    const plants = [plant(0, { plantedNightDate: "2026-03-01" }), plant(1, { plantedNightDate: "2026-02-28" })];
    const days = { today: "2026-03-01", tonight: "2026-03-01", isUntold: true };
    // The plant sown tonight skips the question about last night and is refused only as a bud; the
    // older one is asked for the hours.
    expect(lookAtPlots(plants, [], false, days).map(({ refusal }) => refusal)).toMatchObject([
      "还在生长，露珠未成形",
      "昨夜还没有时长，同步或录入后再来看",
      ...["空坑", "空坑", "空坑", "空坑", "空坑"],
    ]);
  });

  it.each([
    [390, 844],
    [360, 640],
  ])("is the one that lies nearest to the finger on %d x %d", (width, height) => {
    // The offsets are in pixels from the plot's middle, so the same touch is tried on both
    // screens.
    const touch = (plot: number, right: number, down: number) => {
      const { x, y } = GARDEN_PLOT_LAYOUT[plot] as GardenPlace;
      return touchedPlot(x * width + right, y * height + down, width, height);
    };
    expect(PLOTS.map((plot) => touch(plot, 0, 0))).toEqual(PLOTS);
    // A touch at a plant's head, above the next row's feet.
    expect([touch(3, 0, -20), touch(3, 20, 5), touch(3, -40, 0)]).toEqual([3, 3, 2]);
    // On 360 x 640 the closest plots are 33.28 apart on their wider axis, which gives a field of
    // 64 and a reach of 32.
    const reach = plotField(width, height) / 2;
    expect(reach).toBeGreaterThan(22);
    // A screen reader's finger finds each plot in its own middle.
    const covers = GARDEN_PLOT_LAYOUT.filter(
      ({ x, y }) => Math.abs(x - 0.499) * width <= reach && Math.abs(y - 0.498) * height <= reach,
    );
    expect(covers).toEqual([GARDEN_PLOT_LAYOUT[3]]);
  });

  it("keeps the plot to which it came first", () => {
    const well = on(0, 3);
    // The same array has to come back, so that a caller can tell by identity that nothing moved.
    expect(repairPlots(well)).toBe(well);
    const moved = repairPlots([plant(3), plant(3), plant(-1)]);
    // The second plant finds plot 3 taken and gets 0; the one at -1 then gets 1, as 0 has gone by
    // now.
    expect(moved.map(({ plotIndex }) => plotIndex)).toEqual([3, 0, 1]);
    expect(nextPlotIndex({ plants: moved })).toBe(2);
    // Seven plots for eight plants: the second one on plot 6 finds nothing free and goes.
    expect(repairPlots([...on(0, 1, 2, 3, 4, 5, 6), plant(6)])).toHaveLength(7);
  });
});
