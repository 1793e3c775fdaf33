/*
 * Checks the lessons from the count of nights to the finished script and the gates of its
 * timeline, mostly by the exact words spoken. Nights are made from one sample record with new
 * scores and dates, so the results rest on scores and their order. Plan mode is shared state
 * outside the tests and has to be reset after each of them, or later scripts would lose their
 * scores.
 */
import { afterEach, expect, it, vi } from "vitest";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import type { MainConcern } from "@/features/user/profile/types";
import type { EpisodeContext, NightSchoolEpisode } from "../classTypes";
import { SAMPLE_EP6_RECORDS } from "../trend/sampleNights";
import {
  getCurriculumTemplate,
  lessonBody,
  listCurriculumForSheet,
  resolveSeasonEpisode,
  seasonLabel,
  seasonShortLabel,
} from "./curriculum";
import {
  buildDataBeatFromRecords,
  buildSegmentedEpisode,
  buildTemplateEpisode,
  ensureEpisodeSegments,
  episodePreviewLine,
  getSegmentById,
} from "./episode";
import { buildClassFeedTimeline, getGateType, minDwellForGateItem } from "./timeline";

/**
 * An active plan whose earliest bedtime lies after midnight; the test of the sleep programme looks
 * for any word that contradicts it.
 */
const PLAN = { ...PLAN_MODE_OFF, level: "on", status: "active", track: "full", earliestBedTime: "00:30" } as const;
const CONCERNS = ["racing_mind", "onset", "maintenance", "early_wake", "irregular"] as const;
const SPEAKER = { classmateAlias: "夜航员", classmateAvatar: "🛸" };

afterEach(() => {
  setPlanModeForTests(null);
  vi.useRealTimers();
});

/** Scored nights of June, the last one on the tenth. */
const scored = (...scores: number[]): SleepRecord[] =>
  scores.map((score, index) => {
    // Counts back from the tenth: three scores get the days 08, 09 and 10. More than ten scores
    // would run out of the month.
    const day = String(11 - scores.length + index).padStart(2, "0");
    return { ...(SAMPLE_EP6_RECORDS[0] as SleepRecord), score, date: `06-${day}`, nightDate: `2026-06-${day}` };
  });
/**
 * An absent segment gives an empty list, so an expectation on its lines fails plainly instead of
 * throwing here.
 */
const linesOf = (episode: NightSchoolEpisode, id: Parameters<typeof getSegmentById>[1]) =>
  getSegmentById(episode, id)?.lines ?? [];
const allLines = ({ segments }: NightSchoolEpisode) => segments.flatMap(({ lines }) => lines).join("\n");

// The rows cover the edges: nothing and less than nothing, a fraction, both sides of a season's
// end, the last season starting over at 22, and the cap on progress, where 1826 counts as 1825.
it.each([
  [0, 1, 0],
  [-3, 1, 0],
  [1, 1, 1],
  [7.9, 1, 7],
  [8, 2, 1],
  [21, 3, 7],
  [22, 3, 1],
  [1826, 3, 5],
])("%s nights lead to season %i, episode %i", (progress, season, episode) =>
  expect(resolveSeasonEpisode(progress)).toEqual({ season, episode }),
);

it("names seasons, and lists a season's classes", () => {
  // For a season beyond the third the short label stays at the third, while the long one states
  // the number.
  expect([seasonShortLabel(5), seasonLabel(5)]).toEqual(["第三季", "第 5 季"]);
  expect(listCurriculumForSheet(0).map(({ template }) => template.episodeIndex)).toEqual([0, 1, 2, 3, 4, 5, 6, 7]);
  // Nine nights are in season 2, whose list has no prologue and so is one shorter than the first.
  expect(listCurriculumForSheet(9).map(({ season }) => season)).toEqual([2, 2, 2, 2, 2, 2, 2]);
});

// Shows the fallbacks too: a concern's own lesson counts in season 1 but not in season 2, episode
// 9 turns into the first class, and the prologue ignores the season asked for.
it.each([
  ["early_wake", 1, 4, "第 4 集 · 起床了，再去见光", "明早打卡", true],
  ["early_wake", 2, 4, "第二季 · 第 4 集 · 好声音，听着听着就忘了", "助眠音律", true],
  [null, 1, 9, "第 1 集 · 各人有各人的睡法", "去打卡", false],
  [null, 1, 7, "第 7 集 · 结业 · 睡歪的那晚，也算数", "看周肖像", true],
  [null, 3, 7, "第三季 · 结业 · 往后，自己点名", "看周肖像", true],
  [null, 2, 0, "序章 · 人来了，就算到课", "30秒打卡", false],
] as const)("%s in season %i, episode %i hears %s", (concern, season, episode, headline, actionLabel, enableProphecy) =>
  expect(getCurriculumTemplate(concern, season, episode)).toMatchObject({ headline, actionLabel, enableProphecy }),
);

it("keeps every lesson whole in the homework, and sends nobody to bed early", () => {
  // Goes through no concern and each listed one, in three seasons with episodes 0 to 7, and takes
  // both the text heard and the default, so that a default hidden behind a concern's text is
  // checked as well.
  const heard = [null, ...CONCERNS].flatMap((concern: MainConcern | null) =>
    [1, 2, 3].flatMap((season) =>
      Array.from({ length: 8 }, (_, episode) => {
        const template = getCurriculumTemplate(concern, season, episode);
        return [lessonBody(template, concern), template.defaultBody];
      }),
    ),
  );
  const lessons = [...new Set(heard.flat())];
  // Repeated texts count once, so adding or dropping a lesson changes this sum and has to be
  // entered here.
  expect(lessons.length).toBe(25 + 5 + 3);
  // The same 60 as the limit for homework intros in the episode builder: a longer lesson would be
  // cut there. Change the two together.
  expect(lessons.filter((lesson) => lesson.length > 60)).toEqual([]);
  // Besides advice to go to bed early or catch up on sleep, the pattern bars digits and some
  // punctuation from the lessons.
  expect(lessons.filter((lesson) => /早点睡|提前上床|补觉|睡够|[！～…—]|\d/.test(lesson))).toEqual([]);
});

// In the second row the 90 is the sixth night back and drops out: the other five sum to 351, which
// gives 70, and 60 is below 66. Zeros count as no score.
it.each([
  [[70, 72, 80], "近 3 晚均分 74，昨夜 80，整体 回升。今晚目标：先稳住，再慢慢抬。"],
  [[90, 70, 72, 74, 75, 60], "近 5 晚均分 70，昨夜 60，整体 回落。今晚目标：先稳住，再慢慢抬。"],
  [[0, 0], "故事已经开头了，今晚想先听听身体怎么说。"],
])("says of the scores %j: %s", (scores, fact) =>
  expect(buildDataBeatFromRecords(scored(...scores), "2026-06-10").fact).toBe(fact),
);

it("calls only last night so", () => {
  // The newest record is of the tenth while last night is the eleventh, so it may be called the
  // most recent night but not last night.
  const { fact, options } = buildDataBeatFromRecords(scored(70, 80), "2026-06-11");
  expect(fact).toContain("最近一晚 80");
  expect(options[1]).toBe("最近那晚特别典型");
});

it("foretells a score only from a score", () => {
  expect(buildTemplateEpisode(0, null).prophecy).toBeUndefined();
  // A score of 0 leaves the prophecy owed but present, unlike the prologue above, which has none.
  expect(buildTemplateEpisode(3, null, scored(70), 0).prophecy).toMatchObject({ min: 0, condition: "明早打卡后" });
  const episode = buildTemplateEpisode(3, null, scored(75), 75);
  expect(episode.prophecy).toMatchObject({ min: 69, max: 81, line: "若按今晚Velmo说的做，明早评分大概 69–81 分。" });
  // The slice skips the line about the archived page in front and the lights-out line at the end.
  expect(linesOf(episode, "ceremony").slice(1, 4)).toEqual([
    "Velmo预言 —",
    "若按今晚Velmo说的做，明早评分大概 69–81 分。",
    "（若按今晚Velmo说的做）",
  ]);
  expect(linesOf(episode, "stinger").at(-1)).toBe("明早见，记得回来看揭晓。");
});

it("ends a season, and looks ahead to the next", () => {
  const episode = buildTemplateEpisode(7, null, scored(75), 75);
  expect(linesOf(episode, "cold_open")[0]).toBe("Velmo夜校，第一季 · 结业，开始。");
  expect(linesOf(episode, "stinger")).toEqual([
    "🎓 第一季结业啦！",
    "这一季的周肖像，Velmo收拾好了。",
    "下一季预告 · 先看看走到哪儿了",
    "明早见，记得回来看揭晓。",
  ]);
  // The prologue is no finale, so its teaser names the first class as tomorrow's.
  expect(buildTemplateEpisode(0, null).nextEpisodeTease).toBe("明晚预告 · 各人有各人的睡法");
});

it("in the sleep programme names no score, and lets nobody turn the light off before his time", () => {
  setPlanModeForTests(PLAN);
  // No nights, a few scored ones and the sample set are each played through episodes 0 to 7, so
  // the trend class and the finale are covered too.
  for (const nights of [[], scored(70, 72, 80), [...SAMPLE_EP6_RECORDS]]) {
    for (let episodeIndex = 0; episodeIndex <= 7; episodeIndex += 1) {
      // A score is passed in deliberately: it must not reach the spoken lines while the plan is
      // on.
      const context = { episodeIndex, recentRecords: nights, lastNightScore: 80 };
      const episode = buildSegmentedEpisode({ ...context, persona: { mainConcern: "irregular" } });
      const lines = allLines(episode);
      // Forbids a number of points, but not of minutes, which start with the same character; also
      // the word for average and a clock time earlier than the plan allows.
      expect(lines).not.toMatch(/\d+ 分(?!钟)|均分|23:30/);
      expect(lines).toContain("到了计划的时间，也困了，再关灯。");
    }
  }
});

it("writes a stored script anew when it can't be played tonight", () => {
  const episode = buildTemplateEpisode(3, "onset", scored(70, 72, 80), 80);
  const context: Partial<EpisodeContext> = { episodeIndex: 3, season: 1, persona: { mainConcern: "onset" } };
  expect(ensureEpisodeSegments(episode, context)).toBe(episode);
  // A script without homework is still playable, because the order is worked out for the script at
  // hand. The same object comes back, not a copy.
  const without = { ...episode, segments: episode.segments.filter(({ id }) => id !== "homework") };
  expect(ensureEpisodeSegments(without, context)).toBe(without);
  const polished = { ...episode, headline: "新标题", body: "新的一课。", source: "llm" as const };
  // The same segments in reverse: nothing is missing, so it is the order alone that forces the
  // rewriting.
  const shuffled = { ...polished, segments: episode.segments.toReversed() };
  const repaired = ensureEpisodeSegments(shuffled, context);
  expect(repaired).toMatchObject({ headline: "新标题", body: "新的一课。", source: "llm", title: episode.title });
  // Opener and line to remember are written again for the concern; the middle line is the stored
  // body.
  expect(linesOf(repaired, "main_lesson")).toEqual([
    "身体还等着你说收工。",
    "新的一课。",
    "记住这句：手机睡桌上，我睡床上。",
  ]);
  // The segments are in order here, but tonight's episode is another one, which is reason enough
  // to rebuild.
  expect(ensureEpisodeSegments(polished, { ...context, episodeIndex: 4 }).episodeIndex).toBe(4);
  expect(episodePreviewLine({ ...polished, segments: [] })).toBe("新的一课。");
});

/**
 * Items that are no gate are dropped, which leaves the gates in the order in which the class meets
 * them.
 */
const gatesOf = (episode: NightSchoolEpisode) =>
  buildClassFeedTimeline(episode, SPEAKER).script.flatMap((item) => getGateType(item) ?? []);

it("stops a class at its gates", () => {
  const episode = buildTemplateEpisode(3, null, scored(75), 75);
  // One gate closes each of the seven segments.
  expect(gatesOf(episode)).toEqual([
    ...["continue", "data_beat", "continue", "class_corner", "homework", "ceremony", "finish"],
  ]);
  // The opening's gate waits 4000 although its segment states 8000; the corner and the stinger
  // wait their full time.
  const dwell = (phase: "cold_open" | "class_corner" | "stinger", gate: "continue" | "class_corner" | "finish") =>
    minDwellForGateItem(episode, { phase, gate });
  expect([dwell("cold_open", "continue"), dwell("class_corner", "class_corner"), dwell("stinger", "finish")]).toEqual([
    ...[4000, 10_000, 8000],
  ]);
});

it("lets the stage tell the prophecy, the classmate speak, and the AI write what comes last", () => {
  const episode = buildTemplateEpisode(3, null, scored(75), 75);
  const { script } = buildClassFeedTimeline(episode, SPEAKER);
  expect(script[0]).toEqual({ id: "div_1", kind: "divider", phase: "cold_open", label: "冷开场" });
  const of = (phase: string) => script.filter((item) => item.phase === phase);
  // Between divider and gate two teacher items are left, fewer than the ceremony's lines in the
  // script, since the prophecy is told elsewhere on the stage.
  expect(of("ceremony").map(({ kind }) => kind)).toEqual(["divider", "teacher", "teacher", "gate"]);
  expect(of("class_corner").slice(2, 4)).toMatchObject([
    { kind: "teacher", text: "", speak: false, llmSlot: "ns:class_corner:wall" },
    { kind: "classmate", alias: "夜航员", text: episode.classmateNote, delayMs: 800 },
  ]);
  // The text is empty because it is still to be written; the script's own teaser goes along as a
  // hint.
  expect(of("stinger")[1]).toMatchObject({ text: "", llmSlot: "ns:stinger:0", templateHint: episode.nextEpisodeTease });
});

// The rows stand on both sides of the step to a full card: four scored nights still practise on
// the sample, five get a card of their own. The card's id tells which one the prophecy is linked
// to.
it.each([
  ["no", [], "seed", "连载 0/7，第一格刚落笔。", "ep6_sample_2026-06-11"],
  [
    "four",
    scored(70, 72, 80, 75),
    "preview",
    "已有 4 格，暂时像「样本积累中」，还不够画完整形。",
    "ep6_sample_2026-06-11",
  ],
  ["five", scored(70, 72, 80, 75, 74), "full", "近 5 晚模式倾向「规律稳定」。", "ep6_2026-06-11"],
])("with %s nights the lesson on trends is a %s one", (_, recentRecords, branch, fact, cardId) => {
  // A nickname of blanks counts as none, so the greeting uses the general word for a classmate.
  const episode = buildSegmentedEpisode({ episodeIndex: 6, recentRecords, nickname: "  ", nightDate: "2026-06-11" });
  expect(episode).toMatchObject({ prophecy: { linkedDiagnosisCardId: cardId }, episode6: { branch } });
  expect(episode.dataBeatFact).toContain(fact);
  expect(linesOf(episode, "cold_open")[1]).toBe("同学，晚上好。");
  expect(allLines(episode).includes("练手法")).toBe(branch !== "full");
  // One gate for each lesson card: those without an interaction get a plain "continue".
  const lesson = ["continue", "lesson_pattern", "lesson_bottleneck", "lesson_lever", "continue"];
  expect(gatesOf(episode)).toEqual([
    ...["continue", "data_beat", ...lesson, "class_corner", "homework", "ceremony", "finish"],
  ]);
});

it("on graduation night recalls the card that was taken home", () => {
  // Five scored nights, so that the card is an active one and the confirmation alone decides
  // between the two greetings below.
  const { episode6 } = buildSegmentedEpisode({ episodeIndex: 6, recentRecords: scored(70, 72, 80, 75, 74) });
  const card = episode6?.card;
  const opened = (latestDiagnosisCard: typeof card) =>
    linesOf(buildSegmentedEpisode({ episodeIndex: 7, nickname: "安安", latestDiagnosisCard }), "cold_open")[1];
  expect(opened(card)).toBe("安安，走到结业夜啦。");
  expect(opened(card && { ...card, userConfirmedAt: "2026-06-10T14:00:00.000Z" })).toBe("安安，结业夜。");
});
