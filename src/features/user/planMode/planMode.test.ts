/*
 * Pins the plan's rules to worked numbers, from clock arithmetic and single nights through the
 * first window and the weekly settlement to plan mode and the wording of advice. Small builders
 * (night, settle, week, plan) supply a complete valid input, and each case overrides only what it
 * is about. Many values sit right on a limit with a neighbour one step beyond, so moving a limit
 * or swapping < and <= fails a case. The plan mode tests share one override, which is cleared
 * after each of them.
 */
import { afterEach, describe, expect, it } from "vitest";
import { type CbtiDiaryCore, diaryTimelineError, isAdherentNight, keptWakeAnchor, nightMetrics } from "./diaryRules";
import { mentionsChronicInsomnia } from "./entryChip";
import { dueSettlementDay, planDayIndex, planWeekIndex } from "./planCalendar";
import { averageBedTime, bedLeadMinutes, formatHm, isWithinClockRange, parseHm, roundTo15 } from "./planClock";
import { assignTrack, defaultWakeAnchor, isInviteEligible, scoreIsi } from "./planEntryRules";
import { planBlocksNow, setPlanModeForTests } from "./planMode";
import { isInNightWindow, PLAN_MODE_OFF, type PlanMode, planBedtimeReminderAt, planModeFromState } from "./planPolicy";
import { clampTib, evaluateBaseline, initialWindow, settleWeek } from "./planRules";
import { buildPlanContextBlock, isEarlyBedRequest, violatesPlanRules, withPlanSystemPrompt } from "./planText";

/**
 * Valid as it stands: 480 minutes in bed, 60 of them awake. The overrides are spread last, so a
 * case can also set a field to null.
 */
const night = (over: Partial<CbtiDiaryCore> = {}): CbtiDiaryCore => ({
  nightDate: "2026-03-01",
  bedTime: "23:00",
  wakeTime: "07:00",
  solMin: 20,
  wasoMin: 30,
  emaMin: 10,
  ...over,
});

it("reads and writes times of day", () => {
  // toEqual treats NaN as equal to NaN. The hour may have one digit, the minutes need two.
  expect(["7:05", " 07:05 ", "24:00", "7:5", "07:60"].map(parseHm)).toEqual([425, 425, NaN, NaN, NaN]);
  // Negative minutes wrap to the evening before, and 89.5 is rounded to 90 before it is split into
  // hours.
  expect([-30, 1440, 89.5].map(formatHm)).toEqual(["23:30", "00:00", "01:30"]);
  expect([7.5, 7.4].map(roundTo15)).toEqual([15, 0]);
  // The range runs past midnight; its end, 07:00, is already outside.
  expect(["22:00", "03:00", "07:00", "12:00"].map((at) => isWithinClockRange(at, "22:00", "07:00"))).toEqual([
    true,
    true,
    false,
    false,
  ]);
  // 10:00 comes 1260 minutes before the next 07:00. Above 1200 that is read as going to bed 180
  // minutes after the anchor.
  expect([bedLeadMinutes("23:00", "07:00"), bedLeadMinutes("10:00", "07:00")]).toEqual([480, -180]);
  // 00:30 counts as 1470, so its mean with 1410 is 1440, midnight; without that shift the result
  // would be noon.
  expect([averageBedTime(["23:30", "00:30"]), averageBedTime([])]).toEqual(["00:00", null]);
});

describe("one night of the diary", () => {
  it("is measured from its times", () => {
    expect(nightMetrics(night())).toEqual({ tibMin: 480, tstMin: 420, se: 0.875 });
    // The three answers are null to show that a device night doesn't need them.
    const device = { deviceMetrics: { tibMin: 420, tstMin: 400 }, solMin: null, wasoMin: null, emaMin: null };
    // 23:00 to 06:01 is 421 minutes, within the one-minute slack around 420; the next line is one
    // minute past it.
    expect(nightMetrics(night({ ...device, wakeTime: "06:01" }))?.tibMin).toBe(420);
    expect(nightMetrics(night({ ...device, wakeTime: "06:02" }))).toBeNull();
  });

  // The first two rows break the bounds from either side: 30 minutes in bed, then equal times read
  // as 1440. In the third, 500 + 30 + 10 exceeds 480. The fourth shows that bad amounts are
  // reported even without a bed time, the last that a missing time alone is no error.
  it.each([
    [{ wakeTime: "23:30" }, "invalid_bed_window"],
    [{ bedTime: "07:00" }, "invalid_bed_window"],
    [{ solMin: 500 }, "awake_exceeds_time_in_bed"],
    [{ solMin: -1, bedTime: null }, "invalid_awake_minutes"],
    [{ bedTime: null }, null],
  ])("%o is %s", (over, error) => expect(diaryTimelineError(night(over))).toBe(error));

  it("keeps to the plan within its grace", () => {
    const kept = (wakeTime: string, anchor: string) => keptWakeAnchor(night({ wakeTime }), anchor);
    expect([kept("07:30", "07:00"), kept("07:31", "07:00"), kept("23:50", "00:10")]).toEqual([true, false, true]);
    // The window's lead is 330 minutes and the grace makes it 345, which is exactly 00:15. One
    // minute earlier fails, while an hour late is still adherent.
    const window = { wakeAnchor: "06:00", earliestBedTime: "00:30" };
    const beds = ["00:15", "00:14", "01:30"].map((bedTime) =>
      isAdherentNight(night({ bedTime, wakeTime: "06:00" }), window),
    );
    expect(beds).toEqual([true, false, true]);
  });
});

describe("the first window", () => {
  // Each bed time is the window counted back from 06:30, so 345 minutes give 00:45. Sleep of 290
  // minutes is raised to 330, and 352.5, halfway between two quarter hours, becomes 360. The row
  // with 357 of 420 sits exactly on an efficiency of 0.85 and already gets the second reason.
  it.each([
    [450, 345, 345, "00:45", "from_avg_sleep"],
    [447, 352.5, 360, "00:30", "from_avg_sleep"],
    [450, 290, 330, "01:00", "from_avg_sleep"],
    [420, 357, 420, "23:30", "se_already_good"],
    [443, 385, 435, "23:15", "se_already_good"],
    [600, 540, 540, "21:30", "se_already_good"],
  ])("of %s minutes in bed and %s asleep is %i, from %s", (inBed, asleep, minutes, bed, reason) => {
    // The efficiency is computed from the row's own minutes, so the three inputs can't contradict
    // each other.
    const baseline = { baselineSe: asleep / inBed, baselineAvgTibMin: inBed, baselineAvgTstMin: asleep };
    expect(initialWindow({ ...baseline, wakeAnchor: "06:30" })).toEqual({
      prescribedTibMin: minutes,
      earliestBedTime: bed,
      reason,
    });
  });
});

describe("the weekly settlement", () => {
  /** Five nights in the prescribed window with the given time awake. */
  const settle = (old: number, awake: number, sleepiness: number | null, count = 5, baselineTibMin = 420) =>
    settleWeek({
      wakeAnchor: "06:30",
      prescribedTibMin: old,
      baselineTibMin,
      settlementNightDate: "2026-03-07",
      entries: Array.from({ length: count }, (_, index) =>
        night({
          nightDate: `2026-03-0${index + 2}`,
          bedTime: formatHm(390 - old),
          wakeTime: "06:30",
          solMin: awake,
          wasoMin: 0,
          emaMin: 0,
          sleepiness,
        }),
      ),
    });

  // The nights fill the prescribed window exactly, so efficiency is (old − awake) / old: 340/360
  // is about 0.94, 320/390 about 0.82 and 305/390 about 0.78. From 405 the step ends at 420, the
  // helper's baselineTibMin, and at 420 nothing is added. Without a sleepiness answer, or with a
  // high one, 360 grows by 15 instead of 30.
  it.each([
    [360, 20, 1.5, "se_high", 390],
    [405, 20, 1.5, "se_high", 420],
    [420, 20, 1.5, "se_high", 420],
    [360, 20, null, "se_good", 375],
    [360, 20, 3, "sleepy", 375],
    [390, 70, 1, "se_ok", 390],
    [390, 85, 1, "se_low", 375],
    [330, 40, 1, "short_sleep", 330],
  ])("%i minutes in bed, %i awake, sleepiness %s: %s, then %i", (old, awake, sleepiness, reason, next) => {
    // The expected delta is taken from the row, so it must agree with the new window even where a
    // bound cuts the step short.
    expect(settle(old, awake, sleepiness)).toMatchObject({ reason, newTibMin: next, deltaMin: next - old });
  });

  // 360 minutes before 06:30 put the window's bed time at 00:30, and the grace reaches back to
  // 00:15.
  const week = (
    rows: [day: string, bedTime: string, wakeTime: string, awake: number, more?: Partial<CbtiDiaryCore>][],
  ) =>
    settleWeek({
      wakeAnchor: "06:30",
      prescribedTibMin: 360,
      baselineTibMin: 430,
      settlementNightDate: "2026-03-10",
      entries: rows.map(([day, bedTime, wakeTime, awake, more]) =>
        night({ nightDate: `2026-03-${day}`, bedTime, wakeTime, solMin: awake, wasoMin: 0, emaMin: 0, ...more }),
      ),
    });

  it("weighs a week as people really sleep it", () => {
    // The 3rd lies outside the seven nights that end on the 10th. The 7th is special and the 10th
    // lacks an answer, which leaves five valid nights: 1870 minutes in bed and 195 awake, so 1675
    // asleep. Of these, the 6th began at 00:10, too early, and the 8th ended 35 minutes after the
    // anchor, so three are adherent.
    const settlement = week([
      ["03", "22:00", "06:30", 300],
      ["04", "00:30", "06:30", 30, { sleepiness: 1 }],
      ["05", "00:45", "06:30", 20, { sleepiness: 2 }],
      ["06", "00:10", "06:45", 60],
      ["07", "23:00", "09:00", 0, { special: "travel" }],
      ["08", "00:30", "07:05", 45, { sleepiness: 3 }],
      ["09", "00:15", "06:30", 40, { sleepiness: 2 }],
      ["10", "00:30", "06:30", 30, { emaMin: null }],
    ]);
    expect(settlement.stats).toMatchObject({
      nights: 7,
      validNights: 5,
      adherentNights: 3,
      avgTibMin: 374,
      avgTstMin: 335,
    });
    // The 10th counts among keptWakeNights although it isn't valid. Sleepiness is averaged over
    // the four nights that have it.
    expect(settlement.stats).toMatchObject({ se: 1675 / 1870, sleepinessAvg: 2, keptWakeNights: 5, specialNights: 1 });
    expect(settlement).toMatchObject({ reason: "se_good", newTibMin: 375, deltaMin: 15, earliestBedTime: "00:15" });
  });

  it("asks for half the nights within the window", () => {
    // 00:14 is one minute beyond the grace. With three early nights of six, half still comply and
    // the week is judged on sleep; with four it isn't.
    const reason = (early: number) =>
      week(
        [5, 6, 7, 8, 9, 10].map((day) => [
          String(day).padStart(2, "0"),
          day < 5 + early ? "00:14" : "00:30",
          "06:30",
          20,
        ]),
      ).reason;
    expect([reason(3), reason(4)]).toEqual(["se_good", "low_adherence"]);
  });

  it("changes nothing on too few nights, and never leaves the bounds", () => {
    // One night fewer than the five that the table above uses.
    expect(settle(360, 20, 1, 4)).toMatchObject({ reason: "insufficient_nights", suggestions: ["backfill"] });
    // In turn: rounding to a quarter hour, the floor of 330 even though the baseline is 300, and
    // the ceiling of 540 without a baseline.
    expect([clampTib(400, 420), clampTib(400, 300), clampTib(600, null)]).toEqual([405, 330, 540]);
    // Four nights are too few on either day count and only the verdict changes with time; five are
    // enough by day 9.
    const nights = [2, 3, 4, 5, 6].map((day) => night({ nightDate: `2026-03-0${day}` }));
    const status = (days: number, count = 5) =>
      evaluateBaseline(nights.slice(0, count), "2026-03-01", days, "07:00").status;
    expect([status(7, 4), status(14, 4), status(9)]).toEqual(["extend", "restart", "ready"]);
  });
});

it("finds days, tracks and wake times", () => {
  // With a first day of 7, settlements fall on 14, 21, 28 and 35. On day 30 both 21 and 28 are
  // open, and only 28 is returned.
  expect([dueSettlementDay(7, 30, [14]), dueSettlementDay(7, 13, [])]).toEqual([28, null]);
  // Nine days apart is day 10, less two paused days is 8. Day 50 would be week 8 but stops at 6.
  expect([planDayIndex("2024-03-01", "2024-03-10", 2), planWeekIndex(8), planWeekIndex(50)]).toEqual([8, 2, 6]);
  // Rounded, the first list holds 06:45 twice, 07:00 and 07:15 once each. 04:30 is lifted to the
  // earliest anchor allowed.
  expect([["06:50", "07:05", "07:10", "06:40"], ["04:30", "04:30"], []].map(defaultWakeAnchor)).toEqual([
    "06:45",
    "05:00",
    "07:00",
  ]);
  // A score of 20 alone would give "full"; 11 is the first value that counts as high.
  expect(assignTrack({ isi: 20, safetyFlags: [], ess: 11 })).toEqual({ track: "gentle", reason: "ess_high" });
  expect([scoreIsi([1, 1, 1, 1, 1, 1, 5]), scoreIsi([4, 4, 4, 4, 4, 4, 4])]).toEqual([null, 28]);
  // Meets both minimums exactly: five nights, three of them with 30 minutes awake.
  const recentNights = [1, 2, 3, 4, 5].map((day) => ({ nightDate: `2026-03-0${day}`, solMin: day < 4 ? 30 : 5 }));
  const invite = (lastInviteDismissedDate?: string) =>
    isInviteEligible({ today: "2026-03-05", recentNights, lastInviteDismissedDate });
  // From 20 February to 5 March is 13 days, one short of the 14 that a dismissal lasts.
  expect([invite(), invite("2026-02-20")]).toEqual([true, false]);
});

describe("plan mode", () => {
  // The override lives in the planMode module and would otherwise leak into later tests; null
  // hands back to the registered reader.
  afterEach(() => setPlanModeForTests(null));
  // Goes through planModeFromState, so level and nightWindow follow from the status, and a level
  // passed in has no effect.
  const plan = (over: Partial<PlanMode> & { modeDisabled?: boolean }) =>
    planModeFromState({ plan: { ...PLAN_MODE_OFF, wakeAnchor: "06:00", track: "full", ...over } });

  // With an active window the night opens 30 minutes before bed time, otherwise 60, while the
  // reminder comes 30 before in both cases. That is why the two differ in the baseline rows. A
  // paused plan stays "on" but has no night and no reminder.
  it.each([
    [{ status: "active", earliestBedTime: "00:30" }, "on", { start: "00:00", end: "06:00" }, "00:00"],
    [{ status: "active", earliestBedTime: "00:15" }, "on", { start: "23:45", end: "06:00" }, "23:45"],
    [{ status: "baseline", baselineBedTime: "23:30" }, "on", { start: "22:30", end: "06:00" }, "23:00"],
    [{ status: "baseline" }, "on", { start: "22:00", end: "06:00" }, "22:30"],
    [{ status: "paused" }, "on", null, null],
    [{ status: "exited" }, "off", null, null],
    [{ status: "active", modeDisabled: true }, "off", null, null],
  ])("%o: %s, window %o, reminder %s", (over, level, nightWindow, reminder) => {
    const mode = plan(over);
    expect(mode).toMatchObject({ level, nightWindow });
    expect(planBedtimeReminderAt(mode)).toBe(reminder);
  });

  it("has no night hours without a wake time", () => {
    const lateEvening = Date.parse("2026-03-01T23:00:00+08:00");
    expect(isInNightWindow(plan({ status: "baseline" }), lateEvening)).toBe(true);
    // Without an anchor the window ends in an empty text, which reads as NaN, so no time falls
    // inside.
    expect(isInNightWindow(plan({ status: "baseline", wakeAnchor: null }), lateEvening)).toBe(false);
  });

  it("withholds less after the six weeks", () => {
    // Nothing is overridden yet, so the mode is off and withholds nothing.
    expect(planBlocksNow("durationAdviceCopy")).toBe(false);
    setPlanModeForTests(plan({ status: "completed" }));
    // At level "partial" the table in PLAN_FEATURE_RULES decides; at "on", as below, it isn't
    // consulted.
    expect([planBlocksNow("energyEarlyBed"), planBlocksNow("durationAdviceCopy")]).toEqual([true, false]);
    setPlanModeForTests(plan({ status: "active" }));
    expect(planBlocksNow("durationAdviceCopy")).toBe(true);
  });

  // A negation covers its own clause only: advice against going to bed early doesn't excuse the
  // sleeping-in that follows it. Spaces, asterisks and traditional characters must not hide a
  // phrase. A clock time alone is no breach, as in the row that says falling asleep at half past
  // eleven is fine.
  it.each([
    ["今晚早点睡吧", true],
    ["你可以早点睡，但不要补觉", true],
    ["不建议提前上床；周末可以晚起", true],
    ["睡够 8 小时", true],
    ["7 个小时是推荐的", true],
    ["23:00前上床", true],
    ["延长睡眠时间", true],
    ["不用早睡，先放松", false],
    ["先别补觉", false],
    ["不用保证睡够8小时", false],
    ["23 点半睡着也没关系", false],
    ["11 点前上床", true],
    ["今晚 早 点 睡", true],
    ["**早点**睡吧", true],
    ["早點睡，週末補個覺", true],
    ["提早上床", true],
    ["提前半小时躺下", true],
    ["中午睡个午觉", true],
    ["睡到自然醒", true],
    ["不用特意提前上床", false],
  ])("%s breaks the rules: %s", (text, breaks) => {
    expect(violatesPlanRules(text, plan({ status: "active" }))).toBe(breaks);
    // The same sentences are all acceptable to somebody without a plan.
    expect(violatesPlanRules(text, PLAN_MODE_OFF)).toBe(false);
  });

  it("lets nobody be sent to bed before the earliest time of the night", () => {
    const mode = plan({ status: "active", earliestBedTime: "00:15" });
    // Times in digits and in words, all earlier than 00:15. 十二点 means midnight here, and "before
    // 0:15" breaks the rule although it names the permitted time.
    const early = ["今晚 22:30 上床", "十一点半就躺下吧", "十二点睡", "0:15 前上床", "把上床时间提前到 23 点"];
    // What must pass: the limit itself or later, a warning not to go to bed before it, a report
    // about last night, and a morning time for getting up.
    const fine = [
      "00:15 再上床",
      "十二点半睡",
      "凌晨一点躺下",
      "00:15前先别上床",
      "你昨晚 22:30 上床",
      "早上 7 点起床，晚上再睡",
    ];
    // Filtering down to the offenders makes a failure show the sentence concerned.
    expect(early.filter((text) => !violatesPlanRules(text, mode))).toEqual([]);
    expect(fine.filter((text) => violatesPlanRules(text, mode))).toEqual([]);
    // The same midnight sentence counts as a breach while the plan is active, but not in
    // maintenance, where the level is "partial".
    const over = plan({ level: "partial", status: "maintenance", earliestBedTime: "00:15" });
    expect(violatesPlanRules("十二点睡", over)).toBe(false);
  });

  it("goes before the system prompt, once", () => {
    const mode = plan({ status: "active", earliestBedTime: "00:15", planDay: 9, planWeek: 2 });
    // avgSolMin is null so that the block has to say that data is missing, rather than print a
    // number.
    const recent = { validNights: 6, avgTibMin: 380, avgTstMin: 340, avgSolMin: null };
    // 23:45 is the very start of the night window for a bed time of 00:15, and the start counts,
    // hence the block's last line.
    const at = Date.parse("2026-03-09T23:45:00+08:00");
    expect(buildPlanContextBlock(mode, { lastSettlementReason: "se_good", recent }, at)?.split("\n")).toEqual([
      "【6 周睡眠节律计划】用户正在参加计划。",
      "- 计划状态：执行中；完整轨（按窗口上床）",
      "- 第 2 周第 2 天",
      "- 固定起床时间：06:00",
      "- 今晚最早上床：00:15",
      "- 最近一次结算原因编码：se_good",
      "- 近 7 晚记录（6 晚有效）：平均在床 380 分钟，睡着 340 分钟；入睡用时暂无有效数据",
      "- 现在是夜间模式时段",
    ]);
    const known = { lastSettlementReason: null, recent: { ...recent, avgSolMin: 25 } };
    expect(buildPlanContextBlock(mode, known, at)).toContain("睡着 340 分钟，入睡用时 25 分钟\n");
    const prompt = withPlanSystemPrompt("你是Velmo。", mode);
    expect(prompt).toMatch(/^【6 周睡眠节律计划】[\s\S]+\n\n你是Velmo。$/);
    // Applying it again must return the prompt unchanged, or the block would pile up.
    expect(withPlanSystemPrompt(prompt, mode)).toBe(prompt);
  });
});

it("recognises what asks for more time in bed, and who has slept badly for long", () => {
  expect(["我想早点睡", "能不能改一下上床时间", "晚安"].map(isEarlyBedRequest)).toEqual([true, true, false]);
  // The second message matches only because spaces are removed first. The third has no word for a
  // long time, and in the last 一直在 is cut out, as it describes this evening's thoughts.
  expect(
    ["失眠好几年了", "我 最近几个月 总是 半夜醒", "昨晚失眠了", "一直很难入睡", "睡不着，脑子里一直在算账"].map(
      mentionsChronicInsomnia,
    ),
  ).toEqual([true, true, false, false, false]);
  // Up to eight characters may stand between the two words; the ninth breaks the match.
  expect([8, 9].map((apart) => mentionsChronicInsomnia(`长期${"嗯".repeat(apart)}失眠`))).toEqual([true, false]);
});
