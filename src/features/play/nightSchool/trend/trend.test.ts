/*
 * Checks the path from sleep records to diagnosis, options and confirmed cards, running the real
 * rules and texts without mocks. One helper makes nights that differ only where a case says so,
 * and another fills in the rest of the input. The plan mode is shared by the whole module, so the
 * tests rely on the hook that resets it.
 */
import { afterEach, expect, it } from "vitest";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import type { MainConcern } from "@/features/user/profile/types";
import type { NightSchoolSession } from "../classTypes";
import { confirmDiagnosisCard, getLatestDiagnosisCard } from "./cards";
import { buildTrendDiagnosis, resolveEpisode6Branch } from "./diagnosis";
import { buildLeverOptions, buildPatternOptions } from "./options";
import { SAMPLE_EP6_RECORDS } from "./sampleNights";

const PLAN = { ...PLAN_MODE_OFF, level: "on", status: "active", track: "full", earliestBedTime: "00:30" } as const;
// Without this reset, a plan set in one test would still hide scores and durations in the next.
afterEach(() => setPlanModeForTests(null));

/**
 * The cast promises a first night, so SAMPLE has the type SleepRecord even under strict index
 * checks.
 */
const [SAMPLE] = SAMPLE_EP6_RECORDS as [SleepRecord];
/** Five nights alike, of eight hours. */
const nights = (over: Partial<SleepRecord>, scores = [70, 71, 72, 73, 74]): SleepRecord[] =>
  scores.map((score, index) => {
    // Gives 06-01 to 06-05 for five scores. The fixed zero suits at most nine nights.
    const date = `06-0${index + 1}`;
    // The overrides come last and so beat every default. The deep sleep ratio, 0.25, is left as
    // SAMPLE has it.
    return { ...SAMPLE, score, duration: 8, latency: 10, awakenings: 0, date, nightDate: `2026-${date}`, ...over };
  });
const diagnose = (recentRecords: readonly SleepRecord[], concern: MainConcern | null = null, sessions: number[] = []) =>
  buildTrendDiagnosis({
    nightDate: "2026-06-10",
    recentRecords,
    concern,
    priorSessions: sessions.map((episodeIndex) => ({ episodeIndex, completedAt: "x" }) as NightSchoolSession),
  });

it("reads the sample nights", () => {
  const { card, sampleCard, narrative, activationNightsNeeded } = diagnose([]);
  // The figures follow from the seven sample nights: 45.4 hours / 7 is about 6.5, and 284 minutes
  // / 7 rounds to 41. The latency target is ten minutes below that mean, hence 31.
  expect(sampleCard).toMatchObject({
    id: "ep6_sample_2026-06-10",
    patternLabel: "分数过山车",
    shapeOneLiner: "近 7 晚总时长不足，先补时长再判断结构",
    bottleneckLabel: "总睡眠时长",
    bottleneckEvidence: "平均睡 6.5 小时，未达到 7 小时",
    leverLabel: "工作日 23:30 关灯（周末 ±30 分钟）",
    verificationTarget: "接下来 3 个工作日入睡 ≤ 31 分钟",
    bestNight: { date: "06-18", why: "80 分" },
    worstNight: { date: "06-24", why: "入睡 52 分钟偏长" },
    pendingActivation: false,
  });
  expect(card).toMatchObject({ pendingActivation: true, shapeOneLiner: "趋势从第一格开始算——先练读法，明晚起认真记" });
  // With no night of the user's own, all five are still needed.
  expect([narrative?.pattern, activationNightsNeeded]).toEqual(["rollercoaster", 5]);
});

it("lets nobody in the sleep programme believe that he sleeps too short, or go to bed too early", () => {
  setPlanModeForTests(PLAN);
  const { sampleCard, bottleneckOptions } = diagnose([]);
  // The same sample nights as in the test before, but under a plan the bottleneck moves from
  // duration to latency, and the evidence leaves out the lowest-scored night.
  expect(sampleCard).toMatchObject({
    bottleneckLabel: "入睡潜伏期",
    bottleneckEvidence: "近 7 晚入睡平均 41 分钟",
    leverLabel: "照计划来，00:30 以后困了再关灯",
  });
  expect(bottleneckOptions.map(({ dimension }) => dimension)).toEqual(["latency", "deep_ratio", "awakenings"]);
  const short = diagnose(nights({ duration: 5 }), "early_wake").card;
  expect(short).toMatchObject({ bottleneckDimension: "score", bottleneckEvidence: "计划期间先不看分数" });
  // Searches every field of the card at once. The lookahead lets minutes pass: "41 分钟" is allowed,
  // "80 分" is not.
  expect(JSON.stringify(short)).not.toMatch(/均分|\d 分(?!钟)/);
});

// Each row holds the expected dimension, what differs in the nights, the concern, the classes
// already taken, and the expected lever and target. Rows three and four have the same nights, so
// there the concern alone decides between awakenings and score.
it.each([
  ["latency", { latency: 36 }, null, [], "fixed_bedtime", "接下来 3 个工作日入睡 ≤ 26 分钟"],
  ["latency", { latency: 60 }, "racing_mind", [], "breath_before_sleep", "接下来 3 个工作日入睡 ≤ 50 分钟"],
  ["awakenings", { awakenings: 3 }, "maintenance", [], "wake_protocol", "夜醒后 10 分钟内不再反复起来"],
  ["score", { awakenings: 3 }, "onset", [], "keep_monitoring", "继续记录 3 晚，暂不评判好坏"],
  ["deep_ratio", { deepRatio: 0.1 }, null, [2, 3], "sound_masking", "深睡占比是否 ≥ 20%"],
  ["deep_ratio", { deepRatio: 0.1 }, null, [4], "no_phone_in_bed", "深睡占比是否 ≥ 20%"],
  ["bedtime_regularity", {}, "irregular", [], "fixed_bedtime", "均分能否稳住 ≥ 70"],
  ["score", {}, "early_wake", [], "morning_light_anchor", "均分能否稳住 ≥ 70"],
] as const)("finds %s in nights with %j (%s, classes %j)", (dimension, over, concern, sessions, lever, target) => {
  // The rows are readonly through "as const", while diagnose takes a mutable array, hence the
  // copy.
  const { card } = diagnose(nights(over), concern, [...sessions]);
  expect(card).toMatchObject({ bottleneckDimension: dimension, lever, verificationTarget: target });
});

it("judges nothing that nobody measured", () => {
  // The zeros come with availability flags set to false, so they mean "not measured" and mustn't
  // enter a mean.
  const unknown = nights({
    latency: undefined,
    awakenings: undefined,
    deepRatio: 0,
    duration: 0,
    metricAvailability: { duration: false, score: true, deepRatio: false },
  });
  const { card, bottleneckOptions } = diagnose(unknown);
  expect([card.bottleneckDimension, card.shapeOneLiner]).toEqual(["score", "记录仍在积累，暂不把短样本判断成稳定模式"]);
  expect(bottleneckOptions.map(({ dimension }) => dimension)).toEqual(["score"]);
  // Swaps the night scored 70 for one with a latency. It is the only measured night and also the
  // lowest, so both parts of the line say 50 minutes, and the count is 1 though five nights have
  // scores.
  const once = diagnose([...unknown.slice(1), ...nights({ latency: 50 }).slice(0, 1)]).card;
  expect(once.bottleneckEvidence).toBe("近 1 晚入睡平均 50 分钟，最低分那晚 50 分钟");
});

it("counts only nights with a score", () => {
  // A score of 0 counts as none: three of the five nights remain, and 5 - 3 leaves 2 to go.
  const few = nights({}, [0, 0, 70, 80, 75]);
  expect(resolveEpisode6Branch(few)).toBe("preview");
  expect(diagnose(few)).toMatchObject({
    activationNightsNeeded: 2,
    card: { shapeOneLiner: expect.stringMatching(/^连载 3 格，暂时像「.*」——真卡还差 2 晚$/) },
  });
});

it("offers other answers", () => {
  expect(buildPatternOptions("steady").map(({ id }) => id)).toEqual(["steady", "insufficient_data", "weekend_effect"]);
  expect(buildLeverOptions("fixed_bedtime", "latency")[1]).toMatchObject({ lever: "keep_monitoring" });
  expect(buildLeverOptions("keep_monitoring", "score")[1]).toMatchObject({ lever: "morning_light_anchor" });
});

it("keeps each confirmed card once, and none that was only practised on", () => {
  const { card } = diagnose(nights({}));
  const later = { ...card, id: "ep6_2026-06-12", nightDate: "2026-06-12" };
  // The second "later" replaces the first and goes to the end, which leaves the order card, later.
  const cards = [later, card, later].reduce(confirmDiagnosisCard, []);
  expect(cards.map(({ id }) => id)).toEqual([card.id, later.id]);
  expect(getLatestDiagnosisCard(cards)).toMatchObject({ id: later.id, userConfirmedAt: expect.any(String) });
  const { sampleCard } = diagnose([]);
  // toBe compares identity: a practice card must give back the very same list, not a copy.
  expect(sampleCard && confirmDiagnosisCard(cards, sampleCard)).toBe(cards);
  expect(getLatestDiagnosisCard([])).toBeNull();
});
