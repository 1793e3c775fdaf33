import { storedRingNight } from "@tests/kits/nights";
import { afterEach, describe, expect, it } from "vitest";
import { rollCivilDays } from "@/core/time";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { upsertSleepNight } from "@/features/nights/sleep/nightStore";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import {
  buildSleepSafetyContext,
  buildSleepSafetyContextFromFacts,
  buildSleepSafetyPrompt,
  classifySleepHealthAdequacy,
  type SleepSafetyContext,
  violatesSleepSafety,
} from "./sleepSafety";

const nights = (...minutes: number[]) =>
  buildSleepSafetyContext(minutes.map((durationMinutes) => ({ durationMinutes })));
const planOn = () => setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on", status: "active" });
afterEach(() => setPlanModeForTests(null));

it("keeps apart how regular sleep is and whether it is enough", () => {
  expect([0, 179.9, 180, 299.9, 300, 419.9, 420].map(classifySleepHealthAdequacy)).toEqual([
    "unknown",
    "critical",
    "low",
    "low",
    "insufficient",
    "insufficient",
    "adequate",
  ]);
  expect(nights(4.1 * 60, 8.2 * 60, 2.7 * 60).healthAdequacy).toBe("insufficient");
  expect(nights(390, 400, 410).factsDisclosure).toContain("时长稳定地不足");
  expect(
    [nights(300, 420, 540), nights(100, 800), nights(0, 400)].map((context) => context.statisticalStability),
  ).toEqual(["variable", "insufficient_data", "insufficient_data"]);
});

it.each([
  ["均时长 6.5 小时，近 5 晚", 390, 5, "stable"],
  ["近 0 晚 平均 400 分钟", 400, 1, "insufficient_data"],
  ["平均 0 分钟", 0, 0, "insufficient_data"],
])("reads the facts %s", (facts, averageDurationMinutes, nightCount, statisticalStability) => {
  expect(buildSleepSafetyContextFromFacts(facts)).toMatchObject({
    averageDurationMinutes,
    nightCount,
    statisticalStability,
  });
});

it("takes facts that say they are no estimates at their word", () => {
  const facts = nights(400, 410, 390).factsDisclosure;
  expect(facts).toContain("非主观估算");
  expect(buildSleepSafetyContextFromFacts(facts).subjectiveEstimated).toBe(false);
});

describe("an AI text", () => {
  const estimated = buildSleepSafetyContext([{ durationMinutes: 450, subjectiveEstimated: true }]);
  it.each([
    ["继续保持", nights(360), true],
    ["继续保持", nights(450), false],
    ["保持当前状态就好", nights(360), true],
    ["睡眠评分 82", nights(), true],
    ["深睡占比约 20%", nights(), true],
    ["睡眠评分还没有", nights(), false],
    ["rem 较少", estimated, true],
    ["深睡较少（主观估算）", estimated, false],
    [" ", nights(), false],
  ])("%s", (text, context, isUnsafe) => expect(violatesSleepSafety(text, context)).toBe(isUnsafe));

  const misjudged = (context: SleepSafetyContext, unsafe: string[], safe: string[]) => [
    ...unsafe.filter((text) => !violatesSleepSafety(text, context)),
    ...safe.filter((text) => violatesSleepSafety(text, context)),
  ];

  it("praises no sleep that is too short", () => {
    const praise = [
      "这周睡眠整体良好，给自己点个赞。",
      "作息很规律，继续保持就好。",
      "保持现在的入睡时间，身体会谢谢你。",
      "深睡充足，恢复得很快。",
      "昨晚状态不错，白天会更有精神。",
      "深睡比例理想，说明你放松下来了。",
      "六小时左右，稳定良好。",
      "这几晚的时长刚刚好。",
      "昨晚睡了五小时，足够了。",
      "平均五个半小时，对你来说完全够了。",
    ];
    const honest = [
      "这周平均睡了 6 小时，还差一点，今晚早 20 分钟放下手机。",
      "时长很稳定，不过是稳定地不足。",
      "昨晚醒了两次，今天少喝点咖啡。",
      "深睡 62 分钟，先关注总时长更有用。",
      "白天总犯困的话，可以和医生聊聊。",
      "先固定起床时间，时长会慢慢跟上。",
      "辛苦了，今晚对自己温柔一点。",
      "室温 20 度刚刚好。",
      "今晚只做这一件小事就足够了，慢慢睡着就好。",
      "睡满 7 小时才算完全够了。",
    ];
    expect(misjudged(nights(360, 365, 355), praise, honest)).toEqual([]);
    expect(misjudged(nights(450, 460, 455), [], [...praise, ...honest])).toEqual([]);
  });

  it("sends nobody to bed earlier who lies awake there", async () => {
    const [early, late] = ["这周睡得偏短，今晚早点上床，多睡一会儿。", "这周睡得偏短，困了再上床，不用提前躺下。"];
    expect(misjudged(nights(320), [], [early, late])).toEqual([]);
    for (let daysAgo = 0; daysAgo < 5; daysAgo++) {
      const nightDate = rollCivilDays(getLastNightDate(), -daysAgo);
      await upsertSleepNight(storedRingNight(nightDate, { durationMinutes: 320, awakeMinutes: 180 }));
    }
    expect(misjudged(nights(320), [early], [late])).toEqual([]);
  });

  it("invents nothing where there is no record", () => {
    const invented = [
      "睡眠评分 82 分，比昨天高。",
      "睡眠分数大约是 75。",
      "昨晚深睡约 1 小时 20 分钟。",
      "深睡占比 23%，放心。",
      "最近节奏不错，很棒。",
    ];
    const plain = [
      "还没有昨晚的记录，戴上戒指就能看到。",
      "睡眠评分要等今晚的记录。",
      "深睡数据明早才有。",
      "先做 3 次深呼吸，再关灯。",
      "23 点我提醒你放下手机。",
    ];
    expect(misjudged(nights(), invented, plain)).toEqual([]);
  });

  it("says of estimated stages that they are estimated", () => {
    const asMeasured = ["昨晚深睡偏少。", "浅睡占了大半夜。", "你的 REM 比较完整。", "睡眠阶段分布得很均匀。"];
    const asEstimated = [
      "按你的自评，深睡可能偏少。",
      "睡眠阶段是估算出来的，看个大概就好。",
      "你说昨晚睡得还行，那就好。",
      "醒来觉得清醒，是个好兆头。",
    ];
    expect(misjudged(estimated, asMeasured, asEstimated)).toEqual([]);
  });

  it("gives no advice against the plan, and may praise keeping to it", () => {
    planOn();
    const against = [
      "今晚早点睡，把精神养回来。",
      "周末可以多睡一会儿。",
      "中午补个觉，下午会好些。",
      "尽量睡满 8 小时。",
      "试试提前上床，在床上放松。",
      "23点前上床就好。",
      "延长睡眠时间对你有好处。",
      "睡得挺久，继续保持这个节奏。",
    ];
    const along = [
      "守住起床时间，其余交给计划。",
      "继续保持固定的起床时间，这周做得很好。",
      "坚持记日记，下周会按记录调整。",
      "有困意再上床，睡不着就起来坐一会儿。",
      "先别补觉，晚上更容易睡着。",
      "不用早睡，按窗口来就好。",
      "入睡比上周快了 10 分钟。",
    ];
    expect(misjudged(nights(360, 365, 355), against, along)).toEqual([]);
  });

  it("tells the AI of the plan while one is on", () => {
    planOn();
    expect(nights(250).factsDisclosure).toContain("平均 250 分钟（计划期间不按 7 小时评价）");
    expect(nights(150).factsDisclosure).toContain("严重不足");
    expect(buildSleepSafetyPrompt(nights(250))).toMatch(/^【6 周睡眠节律计划】/);
  });
});
