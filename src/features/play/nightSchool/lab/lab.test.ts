/*
 * Follows an experiment from the finding in the nights to the verdict of the morning, and to the
 * recipe that is kept of it. Each test begins on the evening of 10 June 2026 with an empty store.
 * The helpers build on each other: nights makes records, context wraps them for the builder,
 * commit stores an experiment made from both, and reveal returns the result lines. The clock has
 * to be moved between commit and reveal, since the date decides what is due.
 */
import { ringNight } from "@tests/kits/nights";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import type { LabMetric, LabSleepContext, NightLabExperiment } from "../labTypes";
import { applyHypothesis, buildLabSegmentScript, buildSleepExperiment, labSlotStepHint } from "./experiments";
import { median } from "./metrics";
import { formatExperimentResultLine, revealDueNightLabExperiments } from "./reveal";
import { buildDeviceFacts } from "./sleepContext";
import {
  clearTonightNightLabExperiment,
  commitExperiment,
  getTonightExperiment,
  listRecipes,
  loadNightLabState,
  nightLabState,
  saveExperiment,
  upsertSleepDiary,
} from "./store";

vi.mock("./client", () => ({ postNightLabReveal: vi.fn(async () => true) }));

/**
 * A running sleep programme: the state for off with only level and status changed.
 */
const PLAN = { ...PLAN_MODE_OFF, level: "on", status: "active" } as const;
/**
 * The fixed offset makes each time the same instant on whichever machine the tests run.
 */
const at = (time: string) => vi.setSystemTime(new Date(`${time}:00+08:00`));

beforeEach(async () => {
  // Only Date is faked. Real timers go on running, so awaited work that needs one does not hang.
  vi.useFakeTimers({ toFake: ["Date"] });
  at("2026-06-10T21:30");
  // The store outlives a single test, so experiments, recipes and diaries are emptied each time.
  await nightLabState.change(() => ({ experiments: [], recipes: [], diaries: [] }));
});
afterEach(() => {
  // The plan mode is shared as well; left set, it would change the findings of the tests that
  // follow.
  setPlanModeForTests(null);
  vi.useRealTimers();
});

/** Nights up to the one that ended on the tenth; each as it is given. */
const nights = (...given: Partial<SleepRecord>[]): SleepRecord[] =>
  given.map((over, index) => ({
    ...sleepNightToRecord(ringNight(`2026-06-${String(11 - given.length + index).padStart(2, "0")}`)),
    ...{ latency: 10, awakenings: 0, deepRatio: 0.25, duration: 7.5 },
    ...over,
  }));

/**
 * The last of the given records doubles as last night, as the builder expects. Overrides come at
 * the end and replace any default.
 */
const context = (recentRecords: readonly SleepRecord[], over: Partial<LabSleepContext> = {}): LabSleepContext => ({
  source: "device",
  confidence: "high",
  nightDate: "2026-06-10",
  mainConcern: "onset",
  recentRecords,
  lastRecord: recentRecords.at(-1) ?? null,
  diary: null,
  recentExperiments: [],
  dataFacts: buildDeviceFacts(recentRecords),
  ...over,
});

/**
 * A ratio of 0 that the ring marks as not measured must not be read as no deep sleep; the case
 * below expects the search to go on to the score.
 */
const noDeep = { metricAvailability: { duration: true, score: true, deepRatio: false }, deepRatio: 0 };

// The same 30 minutes, or the same single waking, stand out in one case and fall through to the
// score in another, because the earlier nights move the limit.
it.each([
  [[{ latency: 40 }], "latency", "昨晚入睡约 40 分钟"],
  [[{ latency: 18 }, { latency: 30 }], "latency", "昨晚入睡约 30 分钟，近几晚中位数约 18 分钟"],
  [[{ latency: 25 }, { latency: 30 }], "score", "昨晚评分 80 分，睡眠时长 7.5 小时"],
  [[{ awakenings: 0 }, { awakenings: 1 }], "awakenings", "昨晚记录夜醒 1 次，近几晚中位数约 0.0 次"],
  [[{ awakenings: 0 }, { awakenings: 1 }, { awakenings: 1 }], "score", "昨晚评分 80 分，睡眠时长 7.5 小时"],
  [[{ deepRatio: 0.19 }], "deep_ratio", "昨晚深睡占比 19%"],
  [[noDeep], "score", "昨晚评分 80 分，睡眠时长 7.5 小时"],
  [[{ duration: 7.5 }, { duration: 6.5 }], "duration", "昨晚睡眠 6.5 小时，近几晚中位数 7.5 小时"],
])("finds in the nights %j: %s", (given, dimension, evidence) => {
  const experiment = buildSleepExperiment(context(nights(...given)));
  expect([experiment.anomalyDimension, experiment.anomalyEvidence]).toEqual([dimension, evidence]);
});

it("calls only last night so, and takes another way after a lab that was just tried", () => {
  const recentExperiments = [buildSleepExperiment(context(nights({ latency: 40 })))];
  // Two days on, the record of the tenth is no longer last night's, and the wording has to change
  // with it. The experiment built above is what makes the kind change.
  at("2026-06-12T21:30");
  const { kind, anomalyEvidence } = buildSleepExperiment(context(nights({ latency: 40 }), { recentExperiments }));
  expect([kind, anomalyEvidence]).toEqual(["emotion_archive_lab", "最近一晚入睡约 40 分钟"]);
});

it("moves nobody's hours in the sleep programme, and names no score", () => {
  setPlanModeForTests(PLAN);
  const built = (given: Partial<SleepRecord>) => buildSleepExperiment(context(nights(given)));
  const ids = ({ hypothesisOptions }: NightLabExperiment) => hypothesisOptions.map(({ id }) => id);
  // Shallow sleep normally offers three causes; fixed_bedtime is the one the programme removes.
  expect(ids(built({ deepRatio: 0.1 }))).toEqual(["body_downshift", "sound_masking"]);
  // Five and a half hours would otherwise be a bedtime experiment; here they must end in the small
  // trial.
  const short = built({ duration: 5.5 });
  expect(ids(short)).toEqual(["rumination_shutdown", "body_downshift", "dream_seed"]);
  // Looks through the whole experiment for the word for score or a number of points. The lookahead
  // lets minutes pass, which begin with the same character.
  expect(JSON.stringify(short)).not.toMatch(/评分|\d 分(?!钟)/);
  const seed = buildSleepExperiment(context([], { source: "seed", mainConcern: "early_wake" }));
  expect(seed).toMatchObject({ kind: "dream_seed_lab", anomalyText: "脑子睡前还在转，迟迟停不下来" });
});

it("writes a class around the cause that the user chose", () => {
  const built = buildSleepExperiment(context(nights({ latency: 40 })));
  // An id that is not in the table falls back to the first option of a slow night.
  expect(applyHypothesis(built, "unknown").selectedHypothesisId).toBe("rumination_shutdown");
  const chosen = applyHypothesis(built, "phone_boundary");
  const { segments, body } = buildLabSegmentScript(chosen);
  expect(segments.map(({ id }) => id)).toEqual([
    ...["cold_open", "data_beat", "main_lesson", "homework", "stinger", "ceremony"],
  ]);
  expect(segments[3]?.homework).toMatchObject({
    kind: "checklist_3",
    introLines: ["今晚练习：手机结界实验", expect.any(String)],
  });
  expect(body).toBe("昨晚入睡约 40 分钟。今晚试：手机结界实验。");
  // Removes the prescription to show that the class can still be written and only the homework is
  // left out.
  const { prescription: _, ...without } = chosen;
  expect(buildLabSegmentScript(without).segments[3]?.homework).toBeUndefined();
  expect([labSlotStepHint("lab:cold_open:3").slice(0, 3), labSlotStepHint("lab:data_beat:2")]).toEqual(["开场：", ""]);
});

it("has one experiment an evening, until it is revealed, and forgets the oldest", async () => {
  const experiment = (id: string, nightDate = "2026-06-10") => ({
    ...buildSleepExperiment(context([], { source: "seed", nightDate })),
    id,
  });
  const ids = async () => (await loadNightLabState()).experiments.map(({ id }) => id);
  await saveExperiment(experiment("a"));
  await saveExperiment(experiment("b"));
  // Both are drafts for the same evening, so the second has replaced the first.
  expect(await ids()).toEqual(["b"]);
  // Once revealed, b is no longer replaced: c is stored beside it, and the lookup for the evening
  // still finds b.
  await saveExperiment({ ...experiment("b"), status: "revealed" });
  await saveExperiment(experiment("c"));
  expect(await ids()).toEqual(["b", "c"]);
  expect(getTonightExperiment(await loadNightLabState())?.id).toBe("b");
  await clearTonightNightLabExperiment();
  // Sixty-one evenings go in, n0 to n60, and sixty are kept: n0 is gone and n1 comes first.
  for (let day = 0; day <= 60; day += 1) await saveExperiment(experiment(`n${day}`, `night ${day}`));
  expect([(await ids()).length, (await ids())[0]]).toEqual([60, "n1"]);
  // Committing an id that is not stored answers null instead of throwing.
  expect(await commitExperiment("gone", {})).toBeNull();
});

// Both experiments carry the tenth as nightDate, the default of context, so the date alone cannot
// keep them apart. They differ in when they were made: half an hour after midnight and again at
// half past nine in the evening.
it("keeps the experiment of a class begun after midnight beside that evening's", async () => {
  for (const time of ["2026-06-10T00:30", "2026-06-10T21:30"]) {
    at(time);
    await saveExperiment({ ...buildSleepExperiment(context([], { source: "seed" })), id: time });
  }
  expect((await loadNightLabState()).experiments).toHaveLength(2);
});

/**
 * Every experiment starts as one about slow sleep; source and metric are then overwritten, so any
 * metric can be tested without nights that lead to it.
 */
async function commit(metric: LabMetric, dataSource: NightLabExperiment["dataSource"] = "device") {
  const experiment = buildSleepExperiment(context(nights({ latency: 40 })));
  await saveExperiment({ ...experiment, dataSource });
  await commitExperiment(experiment.id, { verificationMetric: metric });
}
/**
 * An empty list means that nothing was due yet, which is different from a line that says the data
 * were missing.
 */
const reveal = async (records: readonly SleepRecord[]) =>
  (await revealDueNightLabExperiments(records)).map((experiment) => formatExperimentResultLine(experiment));
/** The nights before the experiment, and the one after it, which ends on the eleventh. */
const answered = (before: Partial<SleepRecord>[], after: Partial<SleepRecord>) => [
  ...nights(...before),
  ...nights(after).map((record) => ({ ...record, nightDate: "2026-06-11", date: "06-11" })),
];

// From 30 minutes, eight fewer are a hit, three fewer a partial one and two fewer a miss. Two
// wakings after two still count as partial, but one and two before make a baseline of 1.5, and two
// are then a miss.
it.each([
  ["latency", [{ latency: 30 }], { latency: 22 }, "实验命中：入睡潜伏期：基线 30 分钟 → 昨晚 22 分钟"],
  ["latency", [{ latency: 30 }], { latency: 27 }, "实验部分命中：入睡潜伏期：基线 30 分钟 → 昨晚 27 分钟"],
  ["latency", [{ latency: 30 }], { latency: 28 }, "实验未命中：入睡潜伏期：基线 30 分钟 → 昨晚 28 分钟"],
  ["awakenings", [{ awakenings: 2 }], { awakenings: 2 }, "实验部分命中：夜醒次数：基线 2 次 → 昨晚 2 次"],
  [
    "awakenings",
    [{ awakenings: 1 }, { awakenings: 2 }],
    { awakenings: 2 },
    "实验未命中：夜醒次数：基线 1.5 次 → 昨晚 2 次",
  ],
  ["deep_ratio", [{ deepRatio: 0.18 }], { deepRatio: 0.22 }, "实验命中：深睡占比：基线 18% → 昨晚 22%"],
] as const)("says of %s in %j, then %j: %s", async (metric, before, after, line) => {
  await commit(metric);
  // The experiment was stored on the evening of the tenth; the next morning is the first time its
  // night can answer.
  at("2026-06-11T09:00");
  expect(await reveal(answered([...before], after))).toEqual([line]);
});

it("waits for the experiment's own night, however late its ring comes by", async () => {
  await commit("latency");
  // The ten minutes belong to the night before the experiment. Taken for its answer they would
  // look like a hit, so the empty result below shows that the date is checked.
  const former = nights({ latency: 30 }, { latency: 10 });
  at("2026-06-11T00:10");
  expect(await reveal(former)).toEqual([]);
  at("2026-06-11T08:00");
  // The right night has arrived but without a latency. The experiment stays open and is not closed
  // as missing data.
  expect(await reveal(answered([{ latency: 30 }], { latency: undefined }))).toEqual([]);
  at("2026-06-11T23:00");
  // Two runs start together, and only one of them may return the result; the single trial counted
  // at the end confirms it.
  const runs = [1, 2].map(() => reveal(answered([{ latency: 30 }], { latency: 20 })));
  expect((await Promise.all(runs)).flat()).toEqual(["实验命中：入睡潜伏期：基线 30 分钟 → 昨晚 20 分钟"]);
  at("2026-06-13T09:00");
  const stored = (await loadNightLabState()).experiments[0] as NightLabExperiment;
  // The line is put together when it is read: two days later the same stored result says that
  // night instead of last night.
  expect(formatExperimentResultLine(stored)).toContain("→ 当晚 20 分钟");
  expect(await listRecipes()).toMatchObject([{ effectiveness: "effective", trialCount: 1, successCount: 1 }]);
});

it("gives up once the day is over, and counts the trial", async () => {
  await commit("latency");
  // Ten minutes into the twelfth, the day on which the answer could come is over. The given nights
  // end on the tenth, so the experiment closes without data, and its recipe has one trial and no
  // success.
  at("2026-06-12T00:10");
  expect(await reveal(nights({ latency: 30 }, { latency: 10 }))).toEqual(["数据不足：没有读取到昨晚的设备数据。"]);
  expect(await listRecipes()).toMatchObject([{ effectiveness: "uncertain", trialCount: 1, successCount: 0 }]);
});

it("after midnight belongs to the night that ends the same day", async () => {
  // Half past midnight on the eleventh is still before that night's sleep, so the record dated the
  // eleventh answers it, as it would for an experiment of the evening before.
  at("2026-06-11T00:30");
  await commit("latency");
  at("2026-06-11T09:00");
  expect(await reveal(answered([{ latency: 30 }], { latency: 20 }))).toHaveLength(1);
});

// Two things are judged, the energy and the time to fall asleep. Energy 4 with 20 minutes
// satisfies both, and 3 with 40 neither. One good answer makes a partial hit, also when the other
// was not given.
it.each([
  [{ morningEnergy: 4, estimatedLatencyMin: 20 }, "实验命中：你记录醒来精神 4/5，入睡约 20 分钟"],
  [{ morningEnergy: 4, estimatedLatencyMin: 40 }, "实验部分命中：你记录醒来精神 4/5，入睡约 40 分钟"],
  [{ estimatedLatencyMin: 20 }, "实验部分命中：你记录入睡约 20 分钟"],
  [{ morningEnergy: 3, estimatedLatencyMin: 40 }, "实验未命中：你记录醒来精神 3/5，入睡约 40 分钟"],
])("reads the diary %j: %s", async (diary, line) => {
  await commit("subjective_energy", "diary");
  // The diary is filed under the morning it was written, the day after the experiment's evening.
  // No ring records are passed to reveal, so the verdict rests on the diary alone.
  await upsertSleepDiary({ nightDate: "2026-06-11", ...diary });
  at("2026-06-11T09:00");
  expect(await reveal([])).toEqual([line]);
});

// Values that are no numbers are dropped first, and if none is left the answer is null. The rest
// need not be sorted; an even count gives the mean of the middle two, so 1 and 2 make 1.5.
it.each([
  [[], null],
  [[Number.NaN, undefined], null],
  [[3, 1, 2], 2],
  [[1, 2], 1.5],
])("the middle of %j is %s", (values, middle) => expect(median(values)).toBe(middle));
