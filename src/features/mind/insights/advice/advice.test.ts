/*
 * Checks the home advice from the choice of candidates to the finished detail, on invented nights
 * of June 2026. The first blocks test the parts by themselves: which advice a week calls for, why
 * a night was short, and how much earlier to go to bed. The later ones run report insight, advice
 * and detail in a row through derive and look at the texts a user would read. The programme's mode
 * is shared module state, so a test that sets it relies on the reset after each one.
 */
import { checkInNight, nightsUntil, ringNight } from "@tests/kits/nights";
import { afterEach, describe, expect, it } from "vitest";
import type { SleepNight, StoredNight } from "@/features/nights/sleep/types";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import { buildRuleReportInsight } from "../report/ruleInsight";
import { buildHomeAdviceDetail, canStartHomeAdviceExperiment } from "./adviceDetail";
import { deriveAdviceFromInsight, deriveAdviceFromReasoning } from "./deriveAdvice";
import { HOME_ADVICE_KNOWLEDGE_BASE } from "./entries";
import { getHomeAdviceEvidence } from "./evidence";
import { withTodaysFigures } from "./heldAdvice";
import { buildPersonalizedDose } from "./personalDose";
import { buildAdviceReasoningPack, buildDurationAttribution, buildRegularityAttribution } from "./reasoningPack";
import { listSafeHomeAdviceCandidates } from "./selection";

const plan = (level: "on" | "partial", status: string) => setPlanModeForTests({ ...PLAN_MODE_OFF, level, status });
// Without this a programme switched on in one test would change the advice in the next.
afterEach(() => setPlanModeForTests(null));

const minutes = (...durations: number[]) => durations.map((durationMinutes) => ({ durationMinutes }));
const beds = (...times: string[]) => times.map((from) => ({ from }));
/**
 * Seven hours, all of it deep, measured by a phone's motion alone. The table below expects such
 * nights to count as no record, so that three of them still ask for three nights.
 */
const STILL = { primarySource: "phone_motion", deepMinutes: 420, lightMinutes: 0, remMinutes: 0 } as const;
const PROTECTED = ["protect-sleep-opportunity", "morning-light-anchor"];
/**
 * Four nights alike. Sleep and waking time add up to the time in bed: 335 and 190 make 525
 * minutes.
 */
const inBed = (durationMinutes: number, awakeMinutes: number, from: string) =>
  Array(4).fill({ durationMinutes, awakeMinutes, from });
/**
 * Three nights from the user's own check-in, each with 330 minutes asleep, so that only the time
 * to fall asleep and the time awake tell them apart.
 */
const diary = (latencyMinutes: number, awakeMinutes: number) =>
  ["07", "08", "09"].map((day) =>
    checkInNight(`2026-06-${day}`, { durationMinutes: 330, latencyMinutes, awakeMinutes }),
  );
/**
 * The cast hides undefined, so the list must not be empty.
 */
const last = (nights: SleepNight[]) => nights.at(-1) as SleepNight;

/** Three nights in which one device heard the whole night. */
function breathing(events: number[], coverage = 0.95): SleepNight[] {
  // The default nights serve as a frame, and each takes its number of events by its place in the
  // list.
  return nightsUntil(9, [{}, {}, {}]).map((night, index) => {
    // The watched window is exactly the night's sleep, so coverage alone decides whether enough of
    // it was heard.
    const watched = { startTimeMs: night.sleepStartTimeMs ?? 0, endTimeMs: night.sleepEndTimeMs ?? 0, coverage };
    // Device and algorithm version are the same for all three nights, which makes their counts
    // comparable.
    const ref = {
      adapterId: "pad",
      deviceId: "P1",
      observationId: "o",
      algorithmVersion: "2",
      observationWindow: watched,
    };
    return { ...night, suspectedBreathEvents: events[index], fieldSources: { breathRisk: [ref] } };
  });
}

describe("advice for made-up weeks", () => {
  const calm = minutes(450, 450, 450, 450, 450);
  // The neighbouring rows fix the limits: 239 minutes lead to follow-up and 240 to protected
  // sleep, 419 are short and 420 enough. Short sleep alone does not decide. With 335 asleep and
  // 190 awake there is time enough in bed, so more of it is not advised; with 300 and 110 the sum
  // is 410, below seven hours, and it is. Bedtimes of 23:30, 00:30 and 01:30 are irregular, while
  // a single late night among four is not.
  it.each<[string, SleepNight[], string[]]>([
    ["nobody's", [], ["collect-three-nights", "morning-light-anchor"]],
    ["two nights", nightsUntil(9, minutes(300, 300)), ["collect-three-nights", "morning-light-anchor"]],
    [
      "only a phone's that lay still",
      nightsUntil(9, Array(3).fill(STILL)),
      ["collect-three-nights", "morning-light-anchor"],
    ],
    ["enough sleep", nightsUntil(9, calm), ["morning-light-anchor"]],
    ["239 minutes", nightsUntil(9, minutes(239, 239, 239)), ["short-nights-follow-up"]],
    ["240 minutes", nightsUntil(9, minutes(240, 240, 240)), PROTECTED],
    ["awake for most of every night", nightsUntil(9, inBed(150, 300, "23:00")), ["short-nights-follow-up"]],
    ["419 minutes", nightsUntil(9, minutes(419, 419, 419)), ["protect-sleep-opportunity", "morning-light-anchor"]],
    ["420 minutes", nightsUntil(9, minutes(420, 420, 420)), ["morning-light-anchor"]],
    ["awake for a third of his time in bed", nightsUntil(9, inBed(335, 190, "22:00")), ["morning-light-anchor"]],
    ["short, and asleep for nearly all of it", nightsUntil(9, inBed(320, 28, "01:00")), PROTECTED],
    ["awake for long, in bed for less than seven hours", nightsUntil(9, inBed(300, 110, "00:30")), PROTECTED],
    ["awake by his own diary", diary(60, 70), ["reduce-evening-screen", "morning-light-anchor"]],
    ["short by his own diary", diary(10, 10), PROTECTED],
    [
      "bedtimes around midnight",
      nightsUntil(9, beds("23:30", "00:30", "01:30")),
      ["stabilize-bedtime", "morning-light-anchor"],
    ],
    ["one late night", nightsUntil(9, beds("23:30", "23:40", "23:30", "03:30")), ["morning-light-anchor"]],
    ["a night nurse's, regular by day", nightsUntil(9, beds("11:40", "12:10", "11:50")), ["morning-light-anchor"]],
    [
      "slow to fall asleep",
      nightsUntil(
        9,
        [30, 30, 30].map((latencyMinutes) => ({ latencyMinutes })),
      ),
      ["reduce-evening-screen", "morning-light-anchor"],
    ],
    ["breathing heard twice", breathing([0, 6, 7]), ["breathing-risk-follow-up"]],
    ["breathing heard once", breathing([0, 4, 7]), ["morning-light-anchor"]],
    ["half listened to", breathing([6, 6, 7], 0.89), ["morning-light-anchor"]],
  ])("%s", (_, nights, ids) => {
    // The order counts as well as the choice. A follow-up stands alone, with no habit advice
    // beside it. For breathing it takes two nights with many events: 6 and 7 suffice, 4 and 7 do
    // not, nor do 6, 6 and 7 at a coverage of 0.89.
    expect(listSafeHomeAdviceCandidates(nights, 3).map(({ id }) => id)).toEqual(ids);
  });

  it("says of how many nights its average is", () => {
    // With the check-in as the latest night, the three short nights before it do not lead to
    // advice on sleep length.
    const nights = [...nightsUntil(8, minutes(300, 330, 360)), checkInNight("2026-06-09")];
    expect(listSafeHomeAdviceCandidates(nights)[0]?.id).toBe("morning-light-anchor");
    // Four nights go in, yet the text speaks of three: the check-in is left out, and (300 + 330 +
    // 360) / 3 gives the 330 minutes.
    const [advice] = listSafeHomeAdviceCandidates([checkInNight("2026-06-05"), ...nights.slice(0, 3)]);
    expect(advice?.evidence).toBe("依据：近 3 晚平均睡眠 330 分钟");
  });

  it.each<["on" | "partial", string, string[]]>([
    ["on", "active", ["reduce-evening-screen", "morning-light-anchor"]],
    ["partial", "maintenance", ["reduce-evening-screen", "shorten-long-nap", "morning-light-anchor"]],
    ["on", "safety_paused", ["collect-three-nights"]],
  ])("never speaks against the programme (%s, %s)", (level, status, ids) => {
    // Short sleep and bedtimes three hours apart, which in the table above bring up protected
    // sleep and a steady bedtime. Neither may appear in the programme. The nap is mentioned only
    // in the partial mode, and a pause for safety leaves nothing but collecting nights.
    const nights = nightsUntil(9, beds("22:00", "23:30", "01:00")).map((night) => ({
      ...night,
      durationMinutes: 300,
      lightMinutes: 120,
      latencyMinutes: 40,
      napMinutes: 60,
    }));
    plan(level, status);
    expect(listSafeHomeAdviceCandidates(nights).map(({ id }) => id)).toEqual(ids);
  });
});

describe("why a night was short", () => {
  // Four nights of 440 minutes up to the 8th are what the night of the 9th is measured against.
  const usual = nightsUntil(8, minutes(440, 440, 440, 440));
  const lastNight = (over: Partial<StoredNight>) => ringNight("2026-06-09", over);
  // A difference of 15 minutes still counts as close to the average, and 16 is told as longer. A
  // night from another device has nothing to be compared with and gives null.
  it.each<[string, Partial<StoredNight>, object | null]>([
    [
      "longer to fall asleep",
      { durationMinutes: 400, latencyMinutes: 22 },
      {
        totalDeltaMin: -40,
        primaryDriver: "latency",
        confidence: "medium",
        summaryLine: "总睡较前 7 天同源有效记录均值少 40 分钟，同时观察到入睡用时多 12 分钟",
      },
    ],
    ["nearly as long", { durationMinutes: 425 }, { totalDeltaMin: -15, summaryLine: "总时长与个人近窗均值接近" }],
    ["longer", { durationMinutes: 456 }, { summaryLine: "总睡较前 7 天同源有效记录均值多 16 分钟" }],
    ["of another device", { contributingDevices: ["band:B"] }, null],
  ])("%s", (_, over, told) => {
    // The night is in the list too but must not count towards its own average: with it the mean
    // would be 432 and the difference -32 instead of -40.
    const attribution = buildDurationAttribution(lastNight(over), [...usual, lastNight(over)]);
    if (told) expect(attribution).toMatchObject(told);
    else expect(attribution).toBeNull();
  });

  // 1 June 2026 is a Monday.
  it.each([
    ["catching up at the weekend", minutes(360, 360, 360, 360, 360, 430, 430), "weekday_short_weekend_catchup"],
    ["short at the weekend", minutes(400, 400, 400, 400, 400, 365, 365), "weekend_short"],
    ["even", minutes(400, 400, 400, 400, 400, 420, 420), "stable"],
    ["too few", minutes(400, 400), "insufficient_data"],
  ])("%s", (_, nights, pattern) => {
    // The seven nights run from the 1st to the 7th, so the last two values are the weekend. There
    // 70 minutes more are catching up, 35 fewer are a short weekend, and 20 more are still even.
    expect(buildRegularityAttribution(nightsUntil(7, nights)).pattern).toBe(pattern);
  });
});

describe("how much earlier to bed", () => {
  // The figures fit half of what is missing to 420 minutes: 390 gives 15 and 330 gives 45. At 410
  // only 5 would be left, and no step is proposed.
  it.each<[string, number[], number | null, string?]>([
    ["half an hour short", [390, 390, 390, 390, 390], 15, "较个人基线（6小时30分）回升约 15 分钟"],
    ["far too short", [330, 330, 330], 45],
    ["nearly enough", [410, 410, 410], null],
    ["two nights", [300, 300], null],
  ])("%s", (_, durations, adjustBedtimeMin, target) => {
    // No dose at all and a dose without an earlier bedtime are treated alike here.
    const dose = buildPersonalizedDose(nightsUntil(9, minutes(...durations)), null);
    expect(dose?.adjustBedtimeMin ?? null).toBe(adjustBedtimeMin);
    if (target) expect(dose?.verificationTarget).toBe(target);
  });

  it("reckons over midnight", () => {
    const nights = nightsUntil(
      9,
      beds("00:10", "00:20", "00:30").map((bed) => ({ ...bed, durationMinutes: 360 })),
    );
    // The median of 00:20 less 30 minutes has to come out as 23:50 of the evening before, not as a
    // negative time.
    expect(buildPersonalizedDose(nights, null)).toMatchObject({
      adjustBedtimeMin: 30,
      suggestedBedtimeLabel: "同源记录的入睡时点中位数约 00:20，可试 23:50。通常结束记录约 06:40",
    });
  });
});

describe("the advice of a night, with everything behind it", () => {
  // Keeps the order that the parts need: the insight comes from the report, advice, dose and trial
  // from the insight, and the detail from all of them. The last night is passed by itself and also
  // stays in the list.
  function derive(nights: SleepNight[]) {
    const lastNight = last(nights);
    const { analysis: insight } = buildRuleReportInsight(lastNight, nights);
    const { advice, dose, experiment, reasoningDetail } = deriveAdviceFromReasoning(insight, nights, lastNight);
    const detail = buildHomeAdviceDetail({
      advice,
      lastNight,
      nights,
      insight,
      dose,
      experimentDesign: experiment,
      reasoningDetail,
    });
    return { insight, advice, detail };
  }

  it("sends nobody to bed earlier who lies awake there", () => {
    // Low mood is added to long waking, so that another cause cannot bring the earlier bedtime
    // back in.
    const stressed = { subjectiveMood: 1, latencyMinutes: 10 };
    const { detail } = derive(
      nightsUntil(
        9,
        inBed(335, 190, "22:00").map((night) => ({ ...night, ...stressed })),
      ),
    );
    // The whole detail is searched as text, so the words for an earlier or longer night are caught
    // in any field, steps and trial included.
    expect(JSON.stringify(detail)).not.toMatch(/提前|早睡|多留|睡眠机会/);
  });

  it("for a week of short nights", () => {
    const { detail } = derive(nightsUntil(9, minutes(360, 360, 360, 360, 360)));
    // From 360 to 420 minutes 60 are missing, and half of that is the 30 in the title. The
    // baseline speaks of 4 nights because the last one is left out, while the confidence label
    // counts all 5.
    expect(detail).toMatchObject({
      adviceId: "protect-sleep-opportunity",
      title: "今晚为睡眠多留约 30 分钟",
      reason: "总时长与个人近窗均值接近，近窗平均睡眠偏短，先增加睡眠机会。",
      confidence: "medium",
      confidenceLabel: "近 7 天 5 晚同源记录",
      verification: {
        target: "本轮已执行夜总时长中位数增加 ≥30 分钟",
        windowNights: 7,
        baselineText: "近窗 4 晚同源均值 6小时",
      },
    });
    expect(detail.dataAnchors.map(({ label, value }) => `${label} ${value}`)).toEqual([
      "6月9日那晚总睡 6小时",
      "近 5 晚平均 6小时",
      "夜间体征 暂无可靠基线",
    ]);
    expect(detail.steps[0]?.detail).toContain(
      "上床窗口提前约 30 分钟，起床锚尽量不变。同源记录的入睡时点中位数约 23:30，可试 23:00",
    );
    // The same detail is asked about twice. The programme's mode is read at the moment of the call
    // and not kept in the detail, so switching it on is enough to rule out the trial.
    expect(canStartHomeAdviceExperiment(detail)).toBe(true);
    plan("on", "active");
    expect(canStartHomeAdviceExperiment(detail)).toBe(false);
  });

  it("goes on with today's figures while it is tried, and keeps what is tried", () => {
    const nights = nightsUntil(9, minutes(360, 360, 360, 360, 360));
    // The advice is made on the evening of the 8th, from four nights, and then shown with the
    // night of the 9th added.
    const { detail } = derive(nights.slice(0, 4));
    const { insight } = derive(nights);
    const today = withTodaysFigures(detail, { lastNight: last(nights), nights, insight });
    expect(today.dataAnchors[0]?.label).toBe("6月9日那晚总睡");
    expect(today.confidenceLabel).toBe("近 7 天 5 晚同源记录");
    // Anchors and confidence move on with the new night. The goal of the trial has to stay, or its
    // result would be measured against a baseline that shifts.
    expect(today.verification).toEqual(detail.verification);
    const better = [...nights.slice(0, 4), ...nightsUntil(9, minutes(480))];
    const { insight: told } = derive(better);
    // The advice id is exchanged by hand to see that the reason is written for the advice being
    // tried, also after a long night of 480 minutes.
    const other = withTodaysFigures(
      { ...detail, adviceId: "reduce-evening-screen" },
      { lastNight: last(better), nights: better, insight: told },
    );
    expect(other.reason).toBe("持续较长的入睡潜伏期可先尝试减少睡前光照与刺激。");
  });

  it("counts a ring's night and a check-in alike while it waits for three", () => {
    const { detail } = derive([ringNight("2026-06-08"), checkInNight("2026-06-09")]);
    expect(detail).toMatchObject({ adviceId: "collect-three-nights", confidence: "insufficient" });
    expect(detail.dataAnchors[0]).toMatchObject({ value: "2/3晚", comparison: "还差 1 晚" });
    expect(detail.verification.baselineText).toBe("近 7 晚已有 2 晚有效记录");
  });

  it("makes no habit of one short night", () => {
    // The 6th and 7th of June are a weekend.
    const patternAfter = (...lastTwo: number[]) => {
      // The list runs from Wednesday the 3rd to Tuesday the 9th, so the two values of 460 fall on
      // the weekend and the last two on Monday and Tuesday.
      const nights = nightsUntil(9, minutes(420, 420, 420, 460, 460, ...lastTwo));
      const { analysis: insight } = buildRuleReportInsight(last(nights), nights);
      return buildAdviceReasoningPack({ lastNight: last(nights), nights, insight }).regularity.pattern;
    };
    // One night of 180 pulls the weekday mean down to 372, which is 88 below the weekend and would
    // look like catching up. It must be called too little data instead; only two such nights make
    // a pattern.
    expect([patternAfter(420, 180), patternAfter(180, 420), patternAfter(180, 180)]).toEqual([
      "insufficient_data",
      "insufficient_data",
      "weekday_short_weekend_catchup",
    ]);
  });

  it("offers nobody a trial of what his nights never tell", () => {
    // Five nights are enough in number, but they come from check-ins alone, and these lack the
    // measurements a trial would be judged by.
    const { detail } = derive(["05", "06", "07", "08", "09"].map((day) => checkInNight(`2026-06-${day}`)));
    expect(detail.reason).toMatch(/^先从这一步试起。/);
    expect(canStartHomeAdviceExperiment(detail)).toBe(false);
  });

  it("compares no lengths in the programme", () => {
    // The last night of 330 minutes is far below the four before it, which outside the programme
    // would invite a comparison.
    const nights = nightsUntil(9, minutes(460, 455, 465, 460, 330));
    plan("on", "active");
    const { detail } = derive(nights);
    expect(detail.insightContext?.deltaTitle).toBe("设备估计睡了 5h30m，计划期间按你的日记来看");
    // Neither the average of like records nor the seven-hour mark may show up in reason, reasoning
    // or context.
    expect(JSON.stringify([detail.reason, detail.reasoning, detail.insightContext])).not.toMatch(/同源|均值|7 小时/);
  });

  it.each(["off", "on"] as const)("for a week of far too little sleep names a doctor, once (programme %s)", (level) => {
    // Nothing is set for "off", because the reset after each test has already left the programme
    // out.
    if (level === "on") plan("on", "active");
    const { detail } = derive(nightsUntil(9, minutes(150, 150, 150, 150, 150, 150, 150)));
    expect(detail).toMatchObject({
      title: "这几晚睡得太少，医生能帮上忙",
      reason: "睡不着也好，没空睡也好，都可以跟医生说说。",
      action: "expert_consultation",
    });
    expect(detail.experimentDesign).toBeUndefined();
    // Nights of 150 minutes are a matter for a doctor, so neither a trial nor any word of going to
    // bed earlier may stand beside that.
    expect(JSON.stringify(detail)).not.toMatch(/提前|早睡|多留|睡眠机会|补足/);
  });

  it("of breathing leads to a person, and is no trial", () => {
    const { detail } = derive(breathing([0, 6, 7]));
    expect(detail).toMatchObject({ action: "expert_consultation", confidence: "medium", reasoningMode: "rule" });
    expect([detail.experimentDesign, canStartHomeAdviceExperiment(detail)]).toEqual([undefined, false]);
    // The first anchor shows the count of the last night, 7, and not a sum or mean of the three.
    expect(detail.dataAnchors[0]).toMatchObject({ id: "breath-events", value: "7次" });
  });

  it("follows the insight where the data speak for nothing", () => {
    const nights = nightsUntil(9, beds("22:00", "23:30", "01:00", "23:30"));
    // The focus is set by hand, so the choice is tested apart from what the report would have
    // found in these nights.
    const insight = { ...buildRuleReportInsight(last(nights), nights).analysis, focusKey: "regularity" as const };
    expect(deriveAdviceFromInsight(insight, nights).id).toBe("stabilize-bedtime");
    plan("on", "active");
    // The same insight leads elsewhere once the programme is on, since a steady bedtime is then
    // not for the advice to set.
    expect(deriveAdviceFromInsight(insight, nights).id).toBe("morning-light-anchor");
  });
});

it("names a source for each advice", () => {
  for (const { evidenceRefIds } of HOME_ADVICE_KNOWLEDGE_BASE) {
    // Comparing the lengths shows an id that finds no source, as long as the lookup leaves unknown
    // ids out.
    expect(getHomeAdviceEvidence(evidenceRefIds)).toHaveLength(evidenceRefIds.length);
  }
});
