/*
 * Runs the advice tool as the agent would, found by its id in the exported list, and checks its
 * answer with an empty lab, with recipes, and under the sleep programme. The lab state is shared
 * by the tests, so the empty case has to come first.
 */
import { afterEach, expect, it } from "vitest";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import { nightLabState } from "./lab/store";
import type { NightLabExperiment, SleepRecipe } from "./labTypes";
import { nightSchoolTools } from "./tools";

// Plan mode outlives a single test, so it is reset after each one.
afterEach(() => setPlanModeForTests(null));
const advise = () => nightSchoolTools.find(({ id }) => id === "sleep.night_lab.advice")?.run({});
/**
 * The id doubles as the title, which lets a summary show which recipe was chosen.
 */
const recipe = (id: string, effectiveness: SleepRecipe["effectiveness"], lastTestedAt: string) =>
  ({ id, title: id, action: `做${id}`, effectiveness, lastTestedAt, successCount: 1, trialCount: 2 }) as SleepRecipe;

// The expected texts and chips are those of a build with NIGHT_SCHOOL_ENTRY_ENABLED off.
it("while the door is shut names no class to somebody who has tried nothing", async () => {
  expect(await advise()).toEqual({
    summary: "可以先参考最近的睡眠报告。",
    payload: {
      kind: "text",
      source: "Velmo夜间实验室",
      markdown:
        "**Velmo夜间实验室**\n还没有可参考的夜间实验记录。\n还没有已验证的睡前方法。\n\n今晚建议：先看看睡眠报告，或听一段助眠音。",
    },
    followUpChips: ["看睡眠报告", "我的秘方"],
  });
});

it("advises what has helped last, and in the sleep programme nothing that moves its hours", async () => {
  const experiment = {
    id: "a",
    anomalyText: "入睡刹车偏慢",
    selectedHypothesisLabel: "大脑没关机",
  } as NightLabExperiment;
  const anchor = "onset:fixed_bedtime:x";
  // The recipe tested last is ineffective and must be passed over; of the two that help, the later
  // one is expected although it is stored second.
  const recipes = [
    recipe("呼吸", "likely_effective", "1"),
    recipe(anchor, "effective", "2"),
    recipe("x", "ineffective", "3"),
  ];
  await nightLabState.change((state) => ({ ...state, experiments: [experiment], recipes }));
  expect(await advise()).toMatchObject({
    summary: `今晚先用你的秘方「${anchor}」。`,
    payload: { markdown: expect.stringContaining("最近实验：入睡刹车偏慢 · 大脑没关机") },
  });
  // With the programme on, the fixed bedtime recipe drops out and the earlier one that helps takes
  // its place.
  setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on" });
  expect((await advise())?.summary).toBe("今晚先用你的秘方「呼吸」。");
});
