/*
 * Runs the text generators against a mocked callAI and checks what they make of good, broken and
 * unfitting replies. reply() sets what the model says next, and sent() shows what it was last
 * asked. Before each test the service is off, so a first run gives the text made by rules, and
 * later runs are compared with it. The parsers are also called directly where limits and single
 * fields matter. Plan mode is shared state, put back after each test together with the mock.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import {
  generateAdviceFromReasoning,
  parseAdviceFromInsightJson,
  parseAdviceFromReasoningJson,
  tieBreakAdviceLevers,
} from "./adviceWording";
import { generateBedtimeStoryEpisode, parseBedtimeClownJson } from "./bedtimeEpisode";
import { callAI } from "./callAI";
import { generateMeditation, generateSleepProphet } from "./creativeTexts";
import { generateStandinReport, generateVelmoSideNote, parseStandinReportJson } from "./dreamProxy";
import { generateHomeDailyBundle, generateHomeDailyInsight, parseHomeInsightJson } from "./homeDaily";
import { generateGuardianWord, generateNightSchoolEpisode, generateSleepNarrative } from "./nightTexts";
import { generateRadarSleepAdvice, parseRadarSleepAdvice } from "./radarAdvice";
import { generateReportAiAnalysis, parseReportInsightJson } from "./reportInsight";

// Vitest hoists this above the imports, so the generators get the mock and no request leaves the
// tests.
vi.mock("./callAI", () => ({ callAI: vi.fn() }));

/** The model says this; without words the service is off and each caller gets its own text back. */
function reply(text?: string) {
  // Only a missing argument means that the service is off. An empty string is passed on as a real
  // answer, so the generators have to find it useless themselves.
  vi.mocked(callAI).mockImplementation(async (_message, { fallback }) => ({
    text: text ?? fallback,
    isFallback: text === undefined,
    latencyMs: 1,
    usedApi: text !== undefined,
  }));
}
const sent = () => {
  // Reads the latest call only; the defaults keep it from failing when there was none.
  const [message = "", options, systemPrompt = ""] = vi.mocked(callAI).mock.calls.at(-1) ?? [];
  return { message, options, systemPrompt };
};

beforeEach(() => reply());
// The reset also clears the recorded calls, on which the check that nothing was sent depends.
afterEach(() => {
  vi.mocked(callAI).mockReset();
  setPlanModeForTests(null);
});

const FACTS = "近 7 晚 平均 400 分钟";
const advice = { id: "dim", evidence: "依据：", title: "调暗", reason: "r", action: "a", ctaLabel: "去做" };
const bundle = { summary: "s", trendLabel: "t", advice: { ...advice, illustrationTheme: "moon" } };
/**
 * Ninety characters each is long enough for a part to be kept, as the story test shows by
 * replacing one of 79.
 */
const segments = [1, 2, 3, 4, 5].map((part) => `第${part}段`.padEnd(90, "慢"));
const letterWish = { wish: "海边" };
const analysis = { summaryLabel: "偏少", stageAssessments: [], overallSummary: "总时长偏少", suggestions: [] };
const reasoning = {
  factsBlock: "f",
  insight: { deltaTitle: "d", focusInsight: FACTS },
  because: "b",
  exclusions: ["不是咖啡"],
  experimentBrief: "e",
  lockedAdvice: {},
  fallbackReason: "入睡慢了 12 分钟",
};

/**
 * The second entry is a well-formed reply that praises the sleep, which these facts don't bear
 * out. It is empty where there is no such case, and then only repeats the empty reply.
 */
const GENERATORS: [name: string, praised: string, run: () => Promise<{ isFallback: boolean }>][] = [
  ["a letter", "", () => generateStandinReport(letterWish)],
  [
    "a story",
    "",
    () =>
      generateBedtimeStoryEpisode({
        recipeId: "r",
        recipeLabel: "数云",
        recipeSpine: "s",
        fallbackTitle: "t",
        fallbackSegments: segments,
      }),
  ],
  [
    "a lesson",
    '{"headline":"h","body":"睡得真好，继续保持"}',
    () => generateNightSchoolEpisode(FACTS, { headline: "h", body: "b" }),
  ],
  ["an insight", '{"focusInsight":"深睡充足"}', () => generateReportAiAnalysis(FACTS, analysis)],
  [
    "a line of the day",
    '{"line":"状态不错"}',
    () => generateHomeDailyInsight(FACTS, { line: "l", ctaLabel: "c", action: "report" }),
  ],
  ["a daily brief", JSON.stringify({ ...bundle, summary: "稳定良好" }), () => generateHomeDailyBundle(FACTS, bundle)],
];

describe.each(GENERATORS)("%s", (_, praised, run) => {
  it("is made by rules when the model's answer is none", async () => {
    const local = await run();
    expect(local.isFallback).toBe(true);
    // The time taken differs from run to run, so it is left out of the comparison. The default of
    // 0 gives the key to a type that doesn't declare it.
    const { latencyMs: _ms, ...expected } = { latencyMs: 0, ...local };
    // In turn: nothing, plain talk, a fence that breaks off, two objects at once, a list, and an
    // object with fields of the wrong type.
    const useless = [
      "",
      "好的，这就写。",
      '```json\n{"title": "半',
      '{"a":1} 和 {"b":2}',
      "[]",
      '{"title":{},"acts":7}',
    ];
    for (const text of [...useless, praised]) {
      reply(text);
      // The reply is passed as the message, so a failure tells which one got through.
      expect(await run(), text).toMatchObject(expected);
    }
  });
});

it("reads a letter out of its fence, and rejects one with a part missing", async () => {
  const letter = {
    title: "潮声从很远很远的地方一直走到窗台底下来了",
    standinMessage: "m",
    acts: ["1", " ", "2", "3", "4"],
  };
  // The blank act is skipped before three are taken, so "3" is kept and "4" is not. Parts that the
  // letter leaves out get fixed words.
  expect(parseStandinReportJson(`给你：\n\`\`\`JSON\n${JSON.stringify(letter)}\n\`\`\``)).toEqual({
    title: letter.title.slice(0, 20),
    standinMessage: "m",
    acts: ["1", "2", "3"],
    keywords: ["梦", "夜", "路"],
    mood: "平静",
    item: "一缕月光",
    contrastNote: "你醒来时，会记得我替你看过的风景。",
  });
  // Each of these is enough to refuse the letter: a blank title, a message that is no string, or
  // fewer than three acts with words in them.
  for (const part of [{ title: " " }, { standinMessage: 5 }, { acts: ["1", "", "2"] }]) {
    expect(parseStandinReportJson(JSON.stringify({ ...letter, ...part }))).toBeNull();
  }
  reply(JSON.stringify(letter));
  const rareOverlay = { title: "一个比二十个字还要长得多的奇遇标题，不会被剪短", item: "贝壳" };
  const { content } = await generateStandinReport({ ...letterWish, rareOverlay, seriesEpisode: 3, risk: "wild" });
  // The overlay's title and item win over the model's, and its 23 characters aren't cut to the 20
  // allowed in a letter.
  expect(content).toMatchObject({ ...rareOverlay, standinMessage: "m" });
  expect(sent().message).toBe(
    "用户愿望：海边\n梦境风味：剧情可自我改写，意象更超现实\n第 3 集\n梦境奇遇：一个比二十个字还要长得多的奇遇标题，不会被剪短",
  );
});

it("takes a note that says something", async () => {
  const context = {
    ruleBasedNote: "你总让我去有水的地方。",
    topImagery: [{ keyword: "海", count: 3 }],
    personaProgress: { cat: 2, tree: 0 },
    consecutiveNights: 2,
    totalDispatches: 5,
    seriesEpisode: 1,
    recentTitles: [],
    seasonalLabel: "冬",
  };
  reply("「嗯。」");
  // A single sigh in quotes is too little for a note, so the one made by rules is shown.
  expect(await generateVelmoSideNote(context)).toMatchObject({ text: context.ruleBasedNote, isFallback: true });
  reply("「你总挑夜深的时候。」");
  expect(await generateVelmoSideNote(context)).toMatchObject({ text: "你总挑夜深的时候。", isFallback: false });
  // The tree has no nights and is therefore not mentioned.
  expect(sent().message).toContain("常出现意象：海×3\n形态派遣：cat:2晚\n");
});

it("mends a story part by part, and slips in the crumb once", async () => {
  // The local story already carries the crumb at the end of its first part, as the generator is
  // expected to build it.
  const local = { title: "t", segments: segments.with(0, `${segments[0]} 喝了牛奶。`) };
  const told = { title: "字".repeat(20), segments: ["短", "长".repeat(500), "中".repeat(79), ...segments.slice(3)] };
  // Mending goes by place: the parts of 1 and 79 characters give way to the local ones, the one of
  // 500 is cut to 480, and the rest stay as told.
  expect(parseBedtimeClownJson(JSON.stringify(told), local)).toEqual({
    title: "字".repeat(16),
    segments: [local.segments[0], "长".repeat(480), ...segments.slice(2)],
  });
  reply(JSON.stringify(told));
  const { content } = await generateBedtimeStoryEpisode({
    recipeId: "r",
    recipeLabel: "数云",
    recipeSpine: "s",
    crumbLine: " 喝了牛奶。 ",
    fallbackTitle: "t",
    fallbackSegments: segments,
  });
  // The model's first part is too short, so the local one takes its place. It brings the crumb
  // with it, trimmed, and the crumb must not be added a second time.
  expect(content.segments[0]).toBe(local.segments[0]);
});

it("foresees nothing without nights, and praises no short ones", async () => {
  // A score without any durations isn't enough: the answer is local and the model is never asked.
  expect(await generateSleepProphet("mood", [80], undefined, [])).toMatchObject({ isFallback: true, usedApi: false });
  expect(callAI).not.toHaveBeenCalled();
  reply("睡得稳定良好");
  // The scores average 79.67 and are sent as 80. The praise doesn't suit nights of 380 to 400
  // minutes, so the given text is shown instead.
  const forecast = await generateSleepProphet("mood", [78, 81, 80], "看看天气", [400, 390, 380]);
  expect(forecast).toMatchObject({ text: "看看天气", isFallback: true });
  expect(sent().message).toBe("最近平均睡眠评分80分，关注情绪状态");
  const week = [{ date: "12-01", duration: 6, score: 80, deepRatio: 0.204 }];
  expect((await generateSleepNarrative(week)).isFallback).toBe(true);
  // A ratio of 0.204 is rounded to 20%, and what wasn't measured is sent as a question mark.
  expect(sent().message).toBe("12-01: 睡眠6h, 评分80, 深睡占比20%, 入睡?分钟, 觉醒?次");
  // Every plain object inherits this name, so looking it up in a table without care would find a
  // function. It has to be sent as ordinary text.
  await generateMeditation("constructor");
  expect(sent().message).toBe("constructor");
  await generateGuardianWord({ time: "02:10", eventType: "sigh_detected", tonightAwakenings: 1 });
  expect(sent().message).toBe("深夜02:10，用户叹了口气，请安静地说一句话。");
});

describe("the radar's reading", () => {
  it("keeps times and amounts where list marks go", () => {
    // The dot, the dash and "2." are list marks and go, while 23:00, 15 and 3.5 belong to the
    // advice and must stay.
    const text =
      "【总览】a【深睡】b【REM】c【清醒】d\n【收束】e\n【建议】\n· 23:00 前上床\n2. 15 分钟拉伸\n- 3.5 公里散步\n\n•早饭晒太阳";
    expect(parseRadarSleepAdvice(text)).toEqual({
      overview: "a",
      stageInsights: [
        { key: "deep", text: "b" },
        { key: "rem", text: "c" },
        { key: "wake", text: "d" },
      ],
      conclusion: "e",
      recommendations: ["23:00 前上床", "15 分钟拉伸", "3.5 公里散步", "早饭晒太阳"],
      summary: "a\n\nb\n\nc\n\nd\n\ne",
    });
    // Without headings the whole text, trimmed, becomes the overview.
    expect(parseRadarSleepAdvice(" 只有一句 ")).toMatchObject({ overview: "只有一句", summary: "只有一句" });
    expect(parseRadarSleepAdvice("【总结】好【建议】走走")).toMatchObject({
      overview: "好",
      recommendations: ["走走"],
    });
  });

  it("comes back whole from its own text, and follows the plan", async () => {
    const week = { period: "week", summary: FACTS } as const;
    const { parsed, isFallback } = await generateRadarSleepAdvice(week);
    // The local text is written with the same headings that the parser reads, so all four stages
    // must be found in it again.
    expect([isFallback, parsed.stageInsights.length, parsed.recommendations[0]]).toEqual([
      true,
      4,
      "尽量固定 23:00 前上床",
    ]);
    setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on", status: "active" });
    // Telling the user to go on as before is refused for these facts. The text made by rules takes
    // its place and now opens its advice with the plan's rising time.
    reply("【总览】继续保持");
    const unsafe = await generateRadarSleepAdvice(week);
    expect(unsafe).toMatchObject({ isFallback: true, text: expect.stringContaining("【收束】") });
    expect(unsafe.parsed.recommendations[0]).toBe("每天按计划的起床时间起床，周末也一样");
  });

  it("tells a month of short nights how long they were, and not to go on like that", async () => {
    const monthOf = async (hours: number) => {
      // All thirty entries are the same object, which is enough as long as nobody changes a night.
      const nights = Array(30).fill({ durationMinutes: hours * 60 });
      const { parsed } = await generateRadarSleepAdvice({ period: "month", summary: FACTS, nights });
      return [parsed.overview.split("。")[0], parsed.recommendations[0]];
    };
    // 4.5 hours are 270 minutes, written as 4 hours and 30 minutes. With a plan under way, its
    // rising time replaces the advice to see a clinic.
    expect(await monthOf(4.5)).toEqual([
      "平均每晚睡着 4小时30分钟，偏短",
      "睡着的时间一直偏短，白天又总犯困，就去睡眠门诊看看",
    ]);
    expect((await monthOf(7.5))[1]).toMatch(/^保持当前作息/);
    setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on", status: "active" });
    expect((await monthOf(4.5))[1]).toBe("每天按计划的起床时间起床，周末也一样");
  });
});

it("lays the model's insight over the rules' field by field", async () => {
  const { analysis: local } = await generateReportAiAnalysis(FACTS, analysis);
  const merged = parseReportInsightJson(
    JSON.stringify({
      focusInsight: "f",
      focusKey: "sleep",
      evidenceIds: ["a", "b", "c"],
      vitalsGlance: "",
      populationCompare: { fillPct: 0, youLabel: "你" },
      stageAssessments: [{ key: "latency", assessment: "慢" }, { key: "rem" }, 7],
      stageGlances: [{ label: "深睡", value: 70 }],
      suggestions: ["今晚早睡"],
    }),
    { ...local, vitalsGlance: "心率平稳" },
  );
  // The one insight also fills the synthesis and the summary. An unknown stage key becomes "deep",
  // entries without an assessment are dropped, a numeric value turns into text, and the
  // suggestions stay those of the rules.
  expect(merged).toEqual({
    ...local,
    focusInsight: "f",
    overallSynthesis: "f",
    overallSummary: "f",
    evidenceIds: ["a", "b"],
    populationCompare: { ...local.populationCompare, youLabel: "你" },
    stageAssessments: [{ key: "deep", label: "deep", assessment: "慢" }],
    stageGlances: [{ key: "stage", label: "深睡", value: "70", trend: "→", note: "" }],
  });
  // Without its insight the reply is refused, even if a summary is there.
  expect(parseReportInsightJson('{"focusInsight":"","overallSummary":"x"}', local)).toBeNull();
  expect(parseHomeInsightJson('{"line":"x","ctaLabel":""}')).toEqual({
    line: "x",
    ctaLabel: "去看看",
    action: "companion",
  });
});

it("words an advice without touching what the rules found", async () => {
  // A null title is left out instead of being passed on, so it can't overwrite the title already
  // there.
  expect(parseAdviceFromInsightJson(JSON.stringify({ reason: "长".repeat(300), title: null }), "r")).toEqual({
    reason: "长".repeat(220),
  });
  const { exclusions } = reasoning;
  expect(parseAdviceFromReasoningJson('{"reason":"x","exclusionLine":"不是咖啡"}', "r", exclusions)).toEqual({
    reason: "x",
    exclusionLine: "不是咖啡",
  });
  // An exclusion has to be one of those the rules found, word for word; a rephrased one spoils the
  // whole reply.
  expect(parseAdviceFromReasoningJson('{"reason":"x","exclusionLine":"不怪咖啡"}', "r", exclusions)).toBeNull();
  reply('{"reason":"继续保持"}');
  const unsafe = await generateAdviceFromReasoning(reasoning);
  expect(unsafe).toMatchObject({ payload: { reason: reasoning.fallbackReason }, isFallback: true });

  reply();
  const levers = ["a", "b"].map((adviceId) => ({ adviceId, score: 1, because: `因为${adviceId}` }));
  // One lever alone is no tie, so there is nothing to choose.
  expect(await tieBreakAdviceLevers(levers.slice(1), FACTS)).toBeNull();
  // With the service off the first lever wins and keeps its own reason. An answer that praises or
  // names an unknown lever gives null instead, as the last two cases show.
  expect(await tieBreakAdviceLevers(levers, FACTS)).toEqual({ chosenAdviceId: "a", because: "因为a" });
  reply('{"chosenAdviceId":"b","because":"继续保持"}');
  expect(await tieBreakAdviceLevers(levers, FACTS)).toBeNull();
  reply('{"chosenAdviceId":"c"}');
  expect(await tieBreakAdviceLevers(levers, FACTS)).toBeNull();
});
