/*
 * Checks the cohort wording, the resonance wall and the daily encouragement on fixed inputs. The
 * cohort cases replace the period statistics but let the real sleep-safety judgement work on the
 * records. The expected dates fit a local time zone of +08:00.
 */
import { afterEach, expect, it, vi } from "vitest";
import type { DreamEntry } from "@/features/mind/dreams/diary/types";
import * as summary from "@/features/nights/sleepWording/sleepSummary";
import { buildCohortInsightSnapshot } from "./cohort";
import { addPartner, hasEncouragedToday, isPartner, removePartner, sendEncourage } from "./partners";
import { buildDreamResonanceWall, getResonanceItemDetail, resonanceWeek, starHeatOf } from "./resonance";

// Also runs after a failed test, so that neither the fake clock nor the spy reaches the next one.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

// The rows sit on the limits: 2 nights are one too few, and against 74 the scores 79, 78 and 69
// lie 5 above, 4 above and 5 below. The hours 4, 8 and 6 average 6 but vary widely, so their
// sentence does not call them stable.
it.each([
  [2, 90, [7.5, 7.5], "再记录 3 晚以上，Velmo就能把你和同类型参考线对比"],
  [5, 90, [6.5, 6.5, 6.5, 6.1, 6.9], "近 5 晚时长波动小，但平均仅 6h30m，属于稳定地不足"],
  [3, 90, [4, 8, 6], "近 3 晚平均睡 6h，总时长不足应优先于同类分数比较"],
  [3, 79, [7.5, 7.5, 7.5], "你这周均分比参考线高 5 分，节奏不错"],
  [3, 78, [7.5, 7.5, 7.5], "你这周和同类型参考线差不多，稳定就是进步"],
  [3, 69, [7.5, 7.5, 7.5], "你这周略低于同类型参考线，不必自责，我们一起慢慢调"],
])(
  "holds %i nights of %i points against others of the type, once there was sleep enough",
  (_, avgScore, hours, line) => {
    const records = hours.map((duration) => ({ duration, note: "" }));
    const avgDuration = hours.reduce((sum, one) => sum + one, 0) / hours.length;
    // The deep ratio of 0 means nothing measured, hence the null expected for its delta.
    const stats = { records, avgScore, avgDuration, avgDeepRatio: 0 };
    vi.spyOn(summary, "buildSleepPeriodStats").mockReturnValue(stats as never);
    const { insightLines, deepDeltaPct } = buildCohortInsightSnapshot("浅睡易醒型", "racing_mind");
    expect(insightLines).toEqual([
      "「浅睡易醒型」旅人参考：均分约 74，睡约 6h42m，深睡约 21%",
      "同类型旅人常聊「脑子停不下来」",
      line,
    ]);
    expect(deepDeltaPct).toBeNull();
  },
);

// Sunday 20 December belongs to the week of Monday the 14th, whose midnight at +08:00 is 16:00 UTC
// on the 13th.
it("finds out how common a motif may be, by the week", () => {
  expect([starHeatOf("water", "2026-12-13"), starHeatOf("water", "2026-12-14")]).toEqual([72, 73]);
  // Where the clocks are ahead of UTC, Monday begins on its Sunday.
  expect([resonanceWeek("2026-12-20"), resonanceWeek("2026-12-21")]).toEqual(["2026-12-13", "2026-12-20"]);
  const dream = (text: string): DreamEntry => ({ id: text, date: "2026-12-15", text, tags: [], mood: "平静" });
  // The first dream holds two motifs, the second one and the third none, so water makes up 2 of 3,
  // or 67%.
  const diary = [dream("在湖面上飞"), dream("大海"), dream("晒太阳")];
  const wall = buildDreamResonanceWall(diary, "2026-12-13");
  expect(wall).toMatchObject({
    nodeCount: 2,
    topItem: { key: "water", userCount: 2, userPercentage: 67, color: "#4DABF7" },
  });
  expect(wall.topItem?.resonanceLine).toBe(
    "你本周梦到「水」2 次；zu热度偏高，这个意象常被同路人提起；常与「飞行」一起出现",
  );
  expect(getResonanceItemDetail("water", diary).recentSnippet).toBe("大海");
  expect(getResonanceItemDetail("exam", diary)).toEqual({ item: null, node: null, recentSnippet: null });
});

it("encourages a partner once a day", async () => {
  // Fakes the date alone; timers stay real for whatever the store waits on.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-12-15T23:50:00+08:00") });
  const partner = { id: "123", avatar: "", name: "小满", sleepType: "早醒型", similarity: 0, tag: "好友" };
  await addPartner(partner);
  // The second call has the same id, so the message must still carry the first name.
  await addPartner({ ...partner, name: "别人" });
  expect([isPartner(123), sendEncourage("123").message]).toEqual([
    true,
    "已向「小满」送出能量鼓励 ✨，你获得 10 SE 善意奖励",
  ]);
  expect([hasEncouragedToday("123"), sendEncourage("123")]).toMatchObject([true, { success: false, isCooldown: true }]);
  // Only twenty minutes later, but on the next calendar day.
  vi.setSystemTime(new Date("2026-12-16T00:10:00+08:00"));
  expect(sendEncourage("123")).toMatchObject({ success: true, energyReward: 10 });
  await removePartner("123");
  expect([isPartner("123"), sendEncourage("123").message]).toEqual([false, "伙伴不存在"]);
});
