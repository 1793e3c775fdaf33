/*
 * Pins down the texts from the builders, mostly as whole sentences, so a change of wording in the
 * copy shows up here. `plan`, `entry` and `nights` make complete records from a few overrides, and
 * the expected numbers follow from their defaults. Dates are fixed in March 2026 and handed in as
 * `today`, so no test depends on the clock. Because `planOn` raises a plan's day to what the
 * calendar says, a test that sets `planDay` has to pick a start date or a `today` that fits.
 */
import { describe, expect, it } from "vitest";
import { PLAN_MODE_OFF, type PlanMode } from "@/features/user/planMode/planPolicy";
import type { CbtiCurrent, CbtiDiaryEntry, CbtiNightFact, CbtiPlan, CbtiSettlement } from "../types";
import * as copy from "./builders";
import { CRISIS_COPY } from "./longTexts";

/**
 * An active full plan on day 9. The parts agree with each other: 00:30 to 07:00 is 390 minutes,
 * and 03-09 is the ninth day from 03-01, in week 2.
 */
const plan = (over: Partial<CbtiPlan> = {}): CbtiPlan => ({
  planId: "p",
  version: 1,
  startDate: "2026-03-01",
  status: "active",
  track: "full",
  planDay: 9,
  planWeek: 2,
  consentVersion: "c",
  wakeAnchor: "07:00",
  earliestBedTime: "00:30",
  prescribedTibMin: 390,
  safetyFlags: [],
  nightPrefs: {},
  devices: [],
  ...over,
});
/**
 * Has the same bed time as the plan above, so both halves of the home card name one window.
 */
const mode: PlanMode = { ...PLAN_MODE_OFF, level: "on", earliestBedTime: "00:30" };

/** 8 h in bed, awake for 20 + 30 + 10 minutes. */
const entry = (nightDate: string, over: Partial<CbtiDiaryEntry> = {}): CbtiDiaryEntry => ({
  nightDate,
  bedTime: "23:00",
  wakeTime: "07:00",
  preLightsMin: null,
  solMin: 20,
  wasoMin: 30,
  emaMin: 10,
  leaveCount: null,
  sleepiness: 1,
  napMin: null,
  caffeine: null,
  alcohol: null,
  special: null,
  inputMode: {},
  deviceTier: null,
  deviceEstimates: null,
  clientUpdatedAt: "",
  editCount: 0,
  ...over,
});
/**
 * Makes entries from pairs of a day in March and the minutes to fall asleep, in the order given
 * and not by date.
 */
const nights = (...solMinutes: [day: number, solMin: number | null][]) =>
  solMinutes.map(([day, solMin]) => entry(`2026-03-${String(day).padStart(2, "0")}`, { solMin }));

it("writes durations in whole minutes", () => {
  // 59.6 is the case to watch: it must round up to a full hour. Whole hours drop the minutes, and
  // 0 still gets a text.
  expect([45, 59.6, 125, 120, 0].map(copy.fmtMinutes)).toEqual([
    "45 分钟",
    "1 小时",
    "2 小时 5 分钟",
    "2 小时",
    "0 分钟",
  ]);
});

it("counts the plan's days on without a network, but not while it is paused", () => {
  const label = (over: Partial<CbtiPlan>, today: string) => copy.planDayLabel(copy.planOn(plan(over), today));
  expect(label({}, "2026-03-09")).toBe("第 2 周 · 第 2 天");
  // Day 15 opens a new week: 14 % 7 + 1 is 1.
  expect(label({}, "2026-03-15")).toBe("第 3 周 · 第 1 天");
  // Two paused days make it day 13, the sixth of week 2.
  expect(label({ pausedDaysTotal: 2 }, "2026-03-15")).toBe("第 2 周 · 第 6 天");
  // Paused, the plan stays on the stored day 9 although the calendar is at 15.
  expect(label({ status: "paused" }, "2026-03-15")).toBe("第 2 周 · 第 2 天");
  expect(label({ status: "maintenance" }, "2026-04-30")).toBe("六周完成");
});

// The first row has two values, one too few. In the fourth, 03-03 is the oldest night that counts
// and 03-28 lies ahead, so 10, 20, 30 and 30 give 22.5, rounded to 23; the two nights before are
// too few to compare with. In the sixth, 26.7 rounds to 27 before 10 is taken off, hence 17.
it.each([
  [nights([8, 10], [9, 20]), null],
  [nights([8, 10], [9, 20], [7, 30]), "近 7 晚入睡平均约 20 分钟"],
  [nights([8, 10], [9, 20], [7, 30], [1, 70], [2, 70]), "近 7 晚入睡平均约 20 分钟"],
  [nights([8, 10], [9, 20], [7, 30], [28, 9], [1, 30], [2, 30], [3, 30]), "近 7 晚入睡平均约 23 分钟"],
  [nights([13, 10], [14, 20], [15, 30], [6, 90], [7, 70], [8, 80]), "近 7 晚入睡平均约 20 分钟，比前一周快了 1 小时"],
  [nights([13, 30], [14, 20], [15, 30], [6, 10], [7, 10], [8, 10]), "近 7 晚入睡平均约 27 分钟，比前一周慢了 17 分钟"],
  [nights([13, 10], [14, 10], [15, 10], [6, 10], [7, 10], [8, 10]), "近 7 晚入睡平均约 10 分钟，和前一周差不多"],
])("tells how sleep onset goes (%#)", (diary, text) => {
  // Rows with a night on 03-15 test two weeks: 03-09 to 03-15 against 03-02 to 03-08. The others
  // end on 03-09.
  const today = diary.some(({ nightDate }) => nightDate === "2026-03-15") ? "2026-03-15" : "2026-03-09";
  expect(copy.solTrend(diary, today)).toBe(text);
});

describe("the home card", () => {
  // A diary night that the server has not judged yet, and thus not a valid one.
  const fact = (over: Partial<CbtiNightFact> = {}): CbtiNightFact => ({
    nightDate: "2026-03-09",
    mode: "diary",
    state: "waiting",
    reason: null,
    metrics: null,
    source: null,
    ...over,
  });
  // The mode loses its bed time only when the plan's is null. The plain gentle row therefore still
  // has one in its mode, which shows that the track alone is enough to hide the window.
  const card = (over: Partial<CbtiPlan>, diary: CbtiDiaryEntry[] = [], nightFacts: CbtiNightFact[] = []) =>
    copy.buildHomeCard({
      plan: plan(over),
      mode: over.earliestBedTime === null ? { ...mode, earliestBedTime: null } : mode,
      diary,
      nightFacts,
      lastNightDate: "2026-03-09",
      today: "2026-03-09",
    });
  const baseline = { status: "baseline", track: null } as const;

  // Days such as 14, 42 and 56 lie beyond the ninth day of the calendar, so `planOn` leaves them
  // alone. The baseline row is on day 9, past the seven nights, which is why it asks for the
  // questionnaire instead of explaining the baseline. The last two rows stand on either side of
  // the end of the final questions.
  it.each<[string, Partial<CbtiPlan>, string, string, string[]]>([
    [
      "a window",
      { baselineTstMin: 375 },
      "今晚最早 00:30 上床，07:00 起床。",
      "你平均睡着约 6 小时 15 分钟，在床 6 小时 30 分钟，起床 07:00，所以最早 00:30 上床。攒足睡意，躺下更容易睡着。",
      ["diary"],
    ],
    [
      "a later window, when the first week's sleep is long over",
      { baselineTstMin: 375, activeSinceDay: 7, planDay: 14 },
      "今晚最早 00:30 上床，07:00 起床。",
      "在床 6 小时 30 分钟，起床 07:00，所以最早 00:30 上床。攒足睡意，躺下更容易睡着。",
      ["diary"],
    ],
    [
      "the gentle track",
      { track: "gentle" },
      "起床 07:00，困了再上床。",
      "温和方式只守两件事：每天同一时间起床，有困意才上床。",
      ["diary"],
    ],
    [
      "no track, so no window",
      { track: "none", earliestBedTime: null },
      "起床 07:00，困了再上床。",
      "温和方式只守两件事：每天同一时间起床，有困意才上床。",
      ["diary"],
    ],
    [
      "a baseline that waits for its questionnaires",
      baseline,
      "这周先照常睡，记下来就好。",
      "花 2 分钟做个问卷，决定接下来怎么走",
      ["diary", "questionnaire"],
    ],
    [
      "a baseline whose track never gets a window",
      { ...baseline, track: "gentle", isiBaseline: 9, essBaseline: 3 },
      "这周先照常睡，记下来就好。",
      "先记 7 晚，之后守住起床时间就好。",
      ["diary"],
    ],
    [
      "a pause for safety",
      { status: "safety_paused" },
      "先照顾好身体，确认已就医或情况好转后可以恢复。",
      "暂停期间不会出现早睡或补觉类内容，恢复后更容易接上。",
      ["resume"],
    ],
    [
      "the end of the six weeks, which has questions of its own",
      { status: "completed", planDay: 42, isiFinal: 7 },
      "起床时间 07:00，每周守住就好。",
      "窗口不再自动收紧，睡前也不再限制。",
      ["diary", "questionnaire"],
    ],
    [
      "the time after the six weeks",
      { status: "completed", planDay: 56 },
      "起床时间 07:00，每周守住就好。",
      "窗口不再自动收紧，睡前也不再限制。",
      ["diary"],
    ],
  ])("tells of %s", (_name, over, tonight, explanation, todos) => {
    // Headline and trend are not compared here.
    expect(card(over)).toMatchObject({ tonight, explanation, todos });
  });

  it("asks for the questionnaires from the third day on, and for a night that is not recorded", () => {
    // Day and start date go together: 03-08 makes 03-09 the second day, 03-07 the third. One score
    // is given, so the missing other one must be enough to ask.
    const early = (planDay: number, startDate: string) => card({ ...baseline, planDay, startDate, isiBaseline: 12 });
    expect(early(2, "2026-03-08")).toMatchObject({
      todos: ["diary"],
      explanation: "先记 7 晚，Velmo再按你自己的数据给窗口。",
    });
    expect(early(3, "2026-03-07").todos).toEqual(["diary", "questionnaire"]);
    expect(card({}, [entry("2026-03-09")]).todos).toEqual([]);
  });

  it("goes by the server's verdicts where it gives them", () => {
    // Version 2 hands the verdict to the server, and both scores are filled in so that no
    // questionnaire gets in the way.
    const byFacts = { ...baseline, factPolicyVersion: 2, isiBaseline: 9, essBaseline: 3 };
    // The diary entry is there, but without a fact the night stays open.
    expect(card(byFacts, [entry("2026-03-09")])).toMatchObject({
      todos: ["diary"],
      explanation: "正在确认睡眠记录，确认后显示有效夜数。",
    });
    expect(card(byFacts, [], [fact()]).explanation).toBe(
      "已获得 0 晚有效记录，至少需要 5 晚；第 7 天起判断是否具备调整条件。",
    );
    // This fact still waits, yet a device night asks nothing of the user.
    expect(card(byFacts, [], [fact({ mode: "device" })]).todos).toEqual([]);
  });
});

// The default night is 480 minutes in bed less 60 awake, so 7 hours asleep. 06:00 is the earliest
// time that still counts as kept; 05:59 and 07:31 each miss by one minute. In the last row 500
// minutes awake exceed the time in bed.
it.each<[Partial<CbtiDiaryEntry>, Partial<CbtiPlan>, string]>([
  [{}, {}, "昨晚在床 8 小时，睡着约 7 小时，入睡用了约 20 分钟。起床时间守住了，这是最重要的一步。"],
  [{}, { status: "baseline" }, "昨晚在床 8 小时，睡着约 7 小时，入睡用了约 20 分钟。这周照常记就好。"],
  [{ wakeTime: "06:00" }, {}, "昨晚在床 7 小时，睡着约 6 小时，入睡用了约 20 分钟。起床时间守住了，这是最重要的一步。"],
  [
    { wakeTime: "07:31" },
    {},
    "昨晚在床 8 小时 31 分钟，睡着约 7 小时 31 分钟，入睡用了约 20 分钟。记下来就是在往前走。",
  ],
  [
    { wakeTime: "05:59" },
    {},
    "昨晚在床 6 小时 59 分钟，睡着约 5 小时 59 分钟，入睡用了约 20 分钟。记下来就是在往前走。",
  ],
  [{ wasoMin: 500 }, {}, "记下了。今天也按起床时间来。"],
])("answers a diary night (%#)", (over, of, text) => {
  expect(copy.morningFeedback(entry("2026-03-09", over), plan(of))).toBe(text);
});

it("says not to drive after less than three hours, and from the second such night on to see a doctor", () => {
  // 480 - 20 - 295 - 10 leaves 155 minutes of sleep, under the limit of 180.
  const short = (nightDate: string, wasoMin = 295) => entry(nightDate, { wasoMin });
  // The last entry is the night being answered. The pattern cuts the first sentence with the
  // night's numbers, so that just the advice is compared.
  const answer = (diary: CbtiDiaryEntry[], of: Partial<CbtiPlan> = {}, night?: string) =>
    copy.morningFeedback(diary.at(-1)!, plan(of), diary, night).replace(/^.+?。/, "");
  const noDriving = "睡得太少了，今天别开车，也别碰危险的机器。";
  expect(answer([entry("2026-03-08"), short("2026-03-09")])).toBe(noDriving);
  // 03-02 and 03-09 are seven days apart, so the earlier night is out of the window and this
  // counts as the first.
  expect(answer([short("2026-03-02"), short("2026-03-09")], { status: "baseline" })).toBe(noDriving);
  // 270 minutes awake leave exactly 180, which is not less than three hours.
  expect(answer([short("2026-03-09", 270)])).toMatch(/^起床时间守住了/);
  // Both short nights fall within seven days, with a normal one between them: they need not follow
  // each other.
  const twice = [short("2026-03-04"), entry("2026-03-08"), short("2026-03-09", 440)];
  expect(answer(twice)).toBe(`${noDriving}七天里有 2 晚不到 3 小时，先在计划管理里暂停计划，去看看医生。`);
  // A finished plan can't be paused, so that part of the advice is gone.
  expect(answer(twice, { status: "completed" })).toBe(`${noDriving}七天里有 2 晚不到 3 小时，去看看医生。`);
  // For an older night the warning about today's driving makes no sense and is left out.
  expect(answer([short("2026-03-08")], {}, "03-08 那晚")).toBe("这晚睡得太少了。");
});

it("cares on some days, and speaks of the window only where there is one", () => {
  const window = "这几天更困是正常的，说明窗口在起作用：在床时间贴近真实睡着的时间，睡意会攒得更足。";
  const steady = "这几天守住起床时间就很好，节律会一点点稳下来。";
  // `today` is built from the same day number, so the calendar and `planDay` agree.
  const care = (day: number, over: Partial<CbtiPlan> = {}, diary: CbtiDiaryEntry[] = []) =>
    copy.careLine(plan({ planDay: day, ...over }), diary, `2026-03-${String(day).padStart(2, "0")}`);
  expect([care(4), care(10), care(3, { status: "baseline" })]).toEqual([null, window, steady]);
  // On the day the window starts, nobody has slept by it yet; the text on the window needs a later
  // day.
  expect(care(7, { activeSinceDay: 7 })).toBe(steady);
  // A single night with sleepiness 3 makes the average 3, just enough for the added sentence.
  expect(care(10, {}, [entry("2026-03-09", { sleepiness: 3 })])).toBe(
    `${window}如果白天太困，可以换温和一点的方式，或先暂停几天。`,
  );
});

it("sums up each week of the plan", () => {
  // Week 1 averages 480 and 420 minutes in bed to 450, and 420 and 360 asleep to 390, which is 87
  // percent. The one night of week 2 is marked special and doesn't count, so its row has nulls.
  const diary = [
    entry("2026-03-01"),
    entry("2026-03-07", { wakeTime: "06:00" }),
    entry("2026-03-09", { special: "sick" }),
  ];
  expect(copy.weeklyRows(plan(), diary)).toEqual([
    { week: 1, tibMin: 450, tstMin: 390, sePct: 87, solMin: 20 },
    { week: 2, tibMin: null, tstMin: null, sePct: null, solMin: null },
  ]);
});

describe("a settlement", () => {
  // `stats` holds only the kept days; without `nights` the text takes the week as fully recorded.
  const settled = (over: Partial<CbtiSettlement>): CbtiSettlement => ({
    kind: "weekly",
    planDay: 14,
    reason: "se_high",
    engineVersion: "",
    stats: { keptWakeNights: 6 } as CbtiSettlement["stats"],
    suggestions: [],
    ...over,
  });
  // Rows that give no `earliestBedTime` show that the plan's 00:30 steps in when the length
  // changes. `Array(3)` is enough for the long pause, as only the number of nights is read: 3 is
  // below the 7 of a baseline. With 0 known days the sentence on kept days must vanish.
  it.each<[string, Partial<CbtiSettlement>, string]>([
    [
      "as the reason says",
      { oldTibMin: 390, newTibMin: 420, earliestBedTime: "00:00" },
      "睡着的时间占在床时间九成以上，白天也不太困，窗口放宽 30 分钟。你多赢回 30 分钟。新的最早上床时间是 00:00。",
    ],
    [
      "less than the reason says",
      { oldTibMin: 390, newTibMin: 405 },
      "睡着的时间占在床时间九成以上，白天也不太困，窗口放宽 15 分钟。你多赢回 15 分钟。新的最早上床时间是 00:30。",
    ],
    [
      "nothing, at the ceiling",
      { oldTibMin: 390, newTibMin: 390 },
      "睡着的时间占在床时间九成以上，白天也不太困，窗口保持不变。",
    ],
    [
      "nothing, at the floor",
      { reason: "se_low", oldTibMin: 330, newTibMin: 330 },
      "在床醒着的时间偏多，窗口保持不变。",
    ],
    [
      "a shorter window",
      { reason: "se_low", oldTibMin: 390, newTibMin: 375, earliestBedTime: "00:45" },
      "在床醒着的时间偏多，窗口收紧 15 分钟。在床时间少了 15 分钟。新的最早上床时间是 00:45。",
    ],
    [
      "the same window at another time",
      {
        ...{ reason: "se_ok", oldTibMin: 390, newTibMin: 390, earliestBedTime: "00:00" },
        inputSnapshot: { windowStart: "", windowEnd: "", nights: [], wakeAnchor: "07:00", nextWakeAnchor: "06:30" },
      },
      "睡眠效率在八成到八成五之间，在床时间保持不变。起床时间改为 06:30，新的最早上床时间是 00:00。",
    ],
    [
      "the first window",
      { kind: "initial", reason: "from_avg_sleep", newTibMin: 390, earliestBedTime: "00:30" },
      "按你基线周平均睡着的时间定了第一个窗口。在床 6 小时 30 分钟，起床 07:00，最早 00:30 上床。",
    ],
    [
      "the window after a long pause",
      {
        ...{ kind: "initial", reason: "from_avg_sleep", newTibMin: 390, earliestBedTime: "00:30" },
        inputSnapshot: { windowStart: "", windowEnd: "", nights: Array(3), wakeAnchor: "07:00" },
      },
      "按你最近几晚平均睡着的时间定了新的窗口。在床 6 小时 30 分钟，起床 07:00，最早 00:30 上床。",
    ],
    [
      "a gentle week",
      { kind: "gentle_review", reason: "gentle_review" },
      "这 7 天有 6 天守住了起床时间。这周的起床时间和离床情况已整理好。",
    ],
    ...[
      [3, "有记录的 3 天里，有 3 天守住了起床时间。这周的起床时间和离床情况已整理好。"] as const,
      [0, "这周的起床时间和离床情况已整理好。"] as const,
    ].map(([nights, text]): [string, Partial<CbtiSettlement>, string] => [
      `a gentle week with ${nights} known days`,
      {
        ...{ kind: "gentle_review", reason: "gentle_review" },
        stats: { nights, keptWakeNights: nights } as CbtiSettlement["stats"],
      },
      text,
    ]),
    ["a reason it doesn't know", { reason: "missing_sleepiness" }, "本周结果已整理好。"],
  ])("tells %s", (_name, over, text) => expect(copy.settlementText(settled(over), plan())).toBe(text));

  it("tells of a bed time only while that holds", () => {
    const isTold = (over: Partial<CbtiPlan>, last: Partial<CbtiSettlement> = { earliestBedTime: "00:30" }) => {
      const current = { plan: plan(over), lastSettlement: settled(last) } as CbtiCurrent;
      // Day 7 was seen, so the default settlement of day 14 is new.
      return copy.unreadSettlement(current, 7) !== null;
    };
    // A settlement without a bed time stays valid for a plan without a window.
    expect([isTold({}), isTold({ track: "gentle", earliestBedTime: null }, {})]).toEqual([true, true]);
    // In turn: a pause, a plan that lost its window, a finished plan, and a settlement already
    // seen.
    expect([
      isTold({ status: "paused" }),
      isTold({ earliestBedTime: null }),
      isTold({ status: "completed" }),
      isTold({}, { planDay: 7 }),
    ]).toEqual(Array(4).fill(false));
  });
});

it("names what went with the week's nights", () => {
  // The week starts on 03-03, so the drink on 03-01 is out and its line is missing altogether. The
  // nap of 0 minutes doesn't count, which leaves one.
  const diary = [
    entry("2026-03-08", { special: "sick", napMin: 20, caffeine: true }),
    entry("2026-03-09", { napMin: 0, caffeine: true, alcohol: false }),
    entry("2026-03-01", { alcohol: true }),
  ];
  expect(copy.weeklyAssociations(diary, "2026-03-09")).toEqual([
    "这周有 1 晚标了特殊夜，结算时不计入。",
    "有 2 天下午或晚上喝了咖啡或茶，可以对照看看。",
    "有 1 天白天小睡过，可能会分走夜里的睡意。",
  ]);
});

// The order of the numbers is tested too, and since a dot doesn't match a line break, they must
// share one line.
it("names whom to call", () => expect(CRISIS_COPY).toMatch(/12356.*120.*110/));
