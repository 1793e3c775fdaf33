/*
 * Checks the plain functions behind the bed pages: night strips and shares, the spark curve,
 * sample keeping, rate choice, and the placing and wording of readings on pillow and mattress.
 * Nothing is rendered and nothing is fetched; inputs are small objects and the expected values are
 * written out. Several cases compare `Object.values`, so they also depend on the order in which
 * the functions list their properties.
 */
import { expect, it } from "vitest";
import type { IotSleepEpoch } from "../qel/iotApi";
import { describeMattress } from "./mattressReadings";
import { nightDuration, nightLegend, nightShares } from "./nightShares";
import { buildDepthBars, buildStrip } from "./nightStrip";
import { PILLOW_MARKERS, pillowChips, pillowChipTops, pillowFocus } from "./pillowReadings";
import { sparkFromValues } from "./spark";
import { addSample } from "./useTonightVitals";
import { pickRates, trueNumbers } from "./vitalValues";
import { ISWB_MARKERS, ibPhotoMarkers, ibZoneLabel, ibZonePair, layoutChipTops } from "./zoneMarkers";

/** A night of epochs, one every half minute, handed over in the wrong order. */
const night = (...epochs: IotSleepEpoch[]): IotSleepEpoch[] =>
  epochs.map((epoch, index) => ({ epochStartMs: index * 30_000, ...epoch })).reverse();
/**
 * The stage is all these epochs tell, apart from their start.
 */
const staged = (...stages: IotSleepEpoch["stage"][]) => night(...stages.map((stage) => ({ stage })));
/**
 * Repeats one and the same object; `night` spreads it into a fresh epoch with its own start.
 */
const repeat = (count: number, epoch: IotSleepEpoch) => Array.from({ length: count }, () => epoch);

it.each<[string, IotSleepEpoch[], string[]]>([
  ["leaves out the time before and after", staged("off", "off", "light", "deep", "off", "off"), ["light", "deep"]],
  ["keeps a walk in between", staged("deep", "off", "rem"), ["deep", "off", "rem"]],
  ["draws nothing of an empty bed", staged("off", "off"), []],
  ["tells by the place, without stages", night({ inBedRatio: 0.5, motion: 0.1 }), ["off"]],
  [
    "tells by the motion",
    night({ inBedRatio: 1, motion: 0.4 }, { inBedRatio: 1, motion: 0.1 }, {}),
    ["wake", "light", "light"],
  ],
])("draws the night's stages: %s", (_name, epochs, cells) => {
  // The epochs arrive newest first, so these cases pass only if `buildStrip` sorts them by start.
  expect(buildStrip(epochs)).toEqual(cells);
});

it("joins epochs into cells and bars", () => {
  // Two neighbouring epochs, which share a cell once the night is too long for one cell each.
  const pair = (a: IotSleepEpoch["stage"], b: IotSleepEpoch["stage"]) => [{ stage: a }, { stage: b }];
  // 4 + 117 = 121 epochs, just past the 120 cells a strip may have, which forces two epochs into
  // each cell.
  const long = night(...pair("deep", "light"), ...pair("unknown", "light"), ...repeat(117, { stage: "rem" }));
  // 121 epochs give 61 cells, the last from a single epoch. Deep against light yields deep, an
  // unknown one gives way to light, and 117 of REM fill 59 cells.
  expect(buildStrip(long)).toEqual(["deep", "light", ...Array(59).fill("rem")]);
  // Eight hours of half minutes: 960 epochs at 8 to a cell make 120.
  expect(buildStrip(night(...repeat(960, { stage: "light" })))).toHaveLength(120);
  // 2 + 2 + 116 = 120 epochs, joined by twos into 60 bars.
  const depths = night(...[40, 45].map((sleepDepth) => ({ sleepDepth })), {}, {}, ...repeat(116, { sleepDepth: 3 }));
  // The mean of 40 and 45 is 42.5, rounded to 43. Two epochs without a depth make null and not 0,
  // which the drawing tells apart.
  expect(buildDepthBars(depths).slice(0, 3)).toEqual([43, null, 3]);
  expect([buildDepthBars(depths).length, buildDepthBars([])]).toEqual([60, []]);
});

it("tells the night's parts, also of a bed without stages", () => {
  const staged = {
    nightDate: "",
    durationMinutes: 452,
    deepMinutes: 90,
    lightMinutes: 262,
    remMinutes: 100,
    awakeMinutes: 0,
  };
  // The 0 awake minutes give no share, yet the legend below still names them.
  expect(nightShares(staged).map(({ key }) => key)).toEqual(["deep", "light", "rem"]);
  expect(nightLegend(staged).map(({ label }) => label)).toEqual([
    "深睡 1小时30分",
    "浅睡 4小时22分",
    "REM 1小时40分",
    "清醒 0分",
  ]);
  // A bed that knows just asleep and awake: everything asleep counts as light. The legend then
  // speaks of sleep as a whole, and no shares are drawn.
  const plain = { ...staged, deepMinutes: 0, lightMinutes: 452, remMinutes: 0, awakeMinutes: 12 };
  expect(nightLegend(plain).map(({ label }) => label)).toEqual(["睡眠中 7小时32分", "清醒 12分"]);
  expect(nightShares({ ...plain, remMinutes: undefined })).toEqual([]);
  expect([undefined, 45, 60].map(nightDuration)).toEqual(["0分", "45分", "1小时"]);
});

it("draws a curve through what was measured, and none through a single value", () => {
  // Twelve places spread over x 6 to 274 lie 268 / 11 = 24.36 apart, so the last two are at 249.64
  // and 274. The lower value sits at y 80 and the higher at 8.
  const { line, area } = sparkFromValues([...Array(10).fill(undefined), 60, 70]);
  expect(line).toBe("M249.64 80.00C253.70 68.00 269.94 20.00 274.00 8.00");
  // The area is the line itself, closed along the base at y 88.
  expect(area).toBe(`${line}L274.00 88.00L249.64 88.00Z`);
  // A 0 counts as not measured, which leaves one value: no line, and a point at mid height, (8 +
  // 80) / 2 = 44.
  expect(sparkFromValues([0, 60])).toMatchObject({ line: "", area: "", points: [{ x: 6 }, { x: 274, y: 44, v: 60 }] });
  // Equal values have no range to spread over and lie at mid height too; the gap between them
  // takes the same height.
  expect(sparkFromValues([60, undefined, 60]).points.map(({ y }) => y)).toEqual([44, 44, 44]);
});

it("takes a sample when a rate changes, the last twelve of them", () => {
  const samples = [60, 60, 61, undefined, 61].reduce(
    (known, heart, index) => addSample(known, { t: index * 1000, heart, breath: undefined }),
    [] as ReturnType<typeof addSample>,
  );
  // The repeated 60, the missing rate and the 61 at 4000 add nothing, as neither rate has news to
  // tell.
  expect(samples.map(({ t }) => t)).toEqual([0, 2000]);
  // An unchanged 61 is taken after all, 4000 ms after the last kept sample, while 2000 ms wasn't
  // enough. A steady rate so goes on drawing its curve.
  const late = addSample(samples, { t: 6000, heart: 61, breath: undefined });
  expect(late).toHaveLength(3);
  const many = Array.from({ length: 13 }).reduce<typeof samples>(
    (known, _, index) => addSample(known, { t: index, heart: index + 50, breath: 14 }),
    [],
  );
  // Of 13 samples with hearts 50 to 62, the oldest falls out, so the list begins with 51.
  expect([many.length, many[0]?.heart]).toEqual([12, 51]);
});

it.each([
  [ibPhotoMarkers("1"), 400, { leftHead: 48, leftPa: 138, leftBed: 212, rightHead: 42, rightPa: 138, rightBed: 212 }],
  [ibPhotoMarkers("4"), 400, { leftHead: 48, leftBed: 210, leftPa: 298, rightHead: 42, rightBed: 210, rightPa: 298 }],
  [ISWB_MARKERS, 400, { leftBed: 74, leftPa: 186, rightBed: 66, rightPa: 186 }],
  [ibPhotoMarkers("1").filter(({ side }) => side === "left"), 100, { leftHead: 48, leftPa: 122, leftBed: 196 }],
  [[0.9, 0.95].map((y) => ({ id: String(y), x: 0, y, side: "right" as const })), 400, { "0.9": 250, "0.95": 324 }],
])("places the readings beside a mattress without one covering another", (markers, height, expected) => {
  // Readings on one side keep at least 74 between their tops, 68 for the chip and 6 of gap. With
  // height 400 the lowest top is 324, which pushes its neighbour up to 250. With height 100 they
  // can't fit: they run past the end, still without overlap.
  const tops = [...layoutChipTops(markers, height, { chipH: 68 })].map(([id, top]) => [id, Math.round(top)]);
  expect(Object.fromEntries(tops)).toEqual(expected);
});

it("finds the airbag that faces another", () => {
  // Facing airbags are four apart, left one first. A zone outside "1" to "8" falls back to the
  // pair 1 and 5.
  expect(["7", "2", "0", "9", "x"].map((zone) => Object.values(ibZonePair(zone)).join())).toEqual([
    ..."3,7 2,6 1,5 1,5 1,5".split(" "),
  ]);
  expect(["9", "5"].map(ibZoneLabel)).toEqual(["气囊", "右肩"]);
  expect(ibPhotoMarkers("8")[3]).toEqual({ id: "rightPa", x: 0.66, y: 0.8, side: "right" });
});

// Each marker takes its turn as the tall one, since the extra height may push its neighbour either
// way.
it.each(PILLOW_MARKERS.map(({ id }) => id))("keeps the pillow's readings apart, with %s the highest", (focus) => {
  const heightOf = (id: string) => (id === focus ? 68 : 50);
  const tops = pillowChipTops(236, heightOf);
  for (const side of ["left", "right"]) {
    // The cast assumes two markers on each side, listed from top to bottom.
    const [upper, lower] = PILLOW_MARKERS.filter((marker) => marker.side === side).map(({ id }) => id) as [
      string,
      string,
    ];
    expect(tops.get(upper)! + heightOf(upper)).toBeLessThan(tops.get(lower)!);
    expect(tops.get(lower)! + heightOf(lower)).toBeLessThanOrEqual(236);
  }
});

// Heart is in the numbers just as something the chips must not trip over; the airbag on the right
// has no values at all.
it("tells what the pillow does, and of a silent one only what stays", () => {
  const numbers = { pressureLeft: 1500, gasbagStatusLeft: 1, heatingStatus: 1, heart: 54 };
  expect(pillowChips(numbers, true)).toMatchObject({
    presence: { value: "有人" },
    left: { value: "1500 Pa", note: "充气" },
    right: { value: "-- Pa", note: "右侧气囊" },
    heat: { value: "开", note: "加热中" },
  });
  // `trueNumbers` with false stands for a silent bed: the pressure stays, while inflating, heating
  // and presence are no longer claimed.
  expect(pillowChips(trueNumbers(numbers, false))).toMatchObject({
    presence: { value: "--" },
    left: { value: "1500 Pa", note: "左侧气囊" },
    heat: { value: "--" },
  });
  const focus = (tab: string, state: Record<string, number>, inBed?: boolean) => pillowFocus(tab, state, inBed);
  // The heat tab decides by itself. On another tab a working airbag comes before heating and
  // presence, and presence is what remains.
  expect([
    focus("heat", {}),
    focus("more", { gasbagStatusRight: 2 }),
    focus("more", numbers, true),
    focus("more", {}, true),
  ]).toEqual(["heat", "right", "left", "presence"]);
});

// A live 0 means no measurement. The night's report may then step in, but not for a bed known to
// be empty. Rates taken from the report aren't live, even online.
it.each([
  ["live rates", { live: [62, 15], report: [50, 12], online: true, inBed: true }, [62, 15, true]],
  [
    "none of an empty bed",
    { live: [0, 0], report: [50, 12], online: true, inBed: false },
    [undefined, undefined, true],
  ],
  [
    "the night's report between two measurements",
    { live: [0, undefined], report: [50, 0], online: true },
    [50, undefined, false],
  ],
  ["the last ones of a silent bed as old", { live: [62, 15], report: [50, 12], online: false }, [62, 15, false]],
] as const)("shows %s", (_name, sources, expected) => {
  // Relies on the order heart, breath, `isLive`.
  expect(Object.values(pickRates(sources))).toEqual(expected);
});

it("tells who lies where on a mattress, and where it is at work", () => {
  const ib = (numbers: object, tab = "more", ibZone = "1", inBed?: boolean) =>
    describeMattress("qel-ib", { numbers: { ...numbers }, tab, ibZone, inBed });
  // Zone 6 faces zone 2, so the chips show `bag2` on the left and `bag6` on the right, and the
  // focus goes to the selected side.
  const air = ib({ bag2: 2800, bag6: 2600 }, "air", "6");
  expect([air.focus, air.chips.leftPa, air.chips.rightPa]).toMatchObject([
    "rightPa",
    { label: "左腰", value: "2800 Pa" },
    { label: "右腰", value: "2600 Pa" },
  ]);
  // The last two rings belong to the airbags, and both light up on the air tab although one zone
  // is selected.
  expect(air.rings.map(({ y, active }) => [y, active]).slice(2)).toEqual([
    [0.51, true],
    [0.51, true],
  ]);
  // A running motor outranks the snore tab. The empty objects match any ring, but their number
  // still counts, as the arrays must be equally long.
  expect(ib({ motorRun0: 1 }, "snore")).toMatchObject({
    focus: "leftHead",
    rings: [{ active: true }, { active: true }, {}, {}],
  });
  const sides = (...args: Parameters<typeof ib>) => [
    ib(...args).chips.leftBed?.value,
    ib(...args).chips.rightBed?.value,
  ];
  // The side's own code has its own wording, where 0 isn't an empty side. Without that code the
  // report speaks, and an empty bed overrules it.
  expect(sides({ personL: 0, personR: 2 })).toEqual(["初始化", "无人"]);
  expect(sides({ sleepPersonL: 1 }, "more", "1", false)).toEqual(["无人", "无人"]);
  expect(sides({}, "more", "1", true)).toEqual(["有人", "有人"]);

  const iswb = (numbers: object, tab = "more") =>
    describeMattress("qel-iswb", { numbers: { ...numbers }, tab, ibZone: "1" });
  // Heating moves the focus from any tab, and its ring sits at a height of its own.
  expect(iswb({ heatL: 1 })).toMatchObject({ focus: "leftPa", rings: [{}, {}, { x: 0.32, y: 0.56, active: true }] });
  // Mode 4 is a massage and 5 isn't, so just the left chip tells of one and just the first ring is
  // lit.
  expect(iswb({ airModeL: 4, airModeR: 5 }, "sleep")).toMatchObject({
    focus: "rightBed",
    chips: { leftPa: { note: "海浪中" }, rightPa: { note: "右侧气囊" } },
    rings: [{ active: true }, { active: false }, { active: false }],
  });
});
