import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { upsertSleepNight } from "@/features/nights/sleep/nightStore";
import { resolveAgentTool, toolForHeard } from "../registry";

const measured = { durationMinutes: 450, deepMinutes: 120, lightMinutes: 240, remMinutes: 90 };
const at = (time: string) => Date.parse(`${time}:00+08:00`);
const TIMES: Readonly<Record<string, object>> = {
  "2026-12-08": { sleepStartTimeMs: at("2026-12-07T23:50"), sleepEndTimeMs: at("2026-12-08T07:30"), awakenings: 3 },
  "2026-12-09": { sleepStartTimeMs: at("2026-12-09T00:30"), sleepEndTimeMs: at("2026-12-09T08:10"), awakenings: 0 },
};

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-12-09T23:00:00+08:00") });
  for (const [nightDate, score] of [
    ["2026-11-27", 90],
    ["2026-12-04", 72],
    ["2026-12-08", 84],
    ["2026-12-09", 80],
  ] as const) {
    await upsertSleepNight({
      nightDate,
      score,
      primarySource: "device_sleep",
      contributingDevices: ["ring:1"],
      ...measured,
      ...TIMES[nightDate],
    });
  }
});
afterAll(() => void vi.useRealTimers());

async function ask(text: string) {
  const match =
    resolveAgentTool(text, { requireExplicitIntent: true }) ?? toolForHeard({ label: "nights", sureness: 1 }, text);
  const { summary, payload } = (await match?.tool.run(match.args)) ?? {};
  return JSON.stringify([summary, payload]);
}

it.each([
  ["昨天夜里睡了几个钟", ["昨夜 · ", '"12-09","80"']],
  ["12月3号晚上我睡了多久", ["12月3日晚到4日早睡了 7小时30分钟。", '"12-04","72"']],
  ["前天呢", ["12月7日晚到8日早", '"12-08","84"']],
  ["周五晚上睡得咋样", ["12月4日晚到5日早没有记录。"]],
  ["10月3号晚上睡得咋样", ["没有记录。我这儿最早的一晚是11月26日晚到27日早。"]],
  ["9号晚上睡得咋样", ["这一晚还没过完"]],
  ["12月20号晚上睡得咋样", ["还没到呢"]],
  ["这周比上周强点没", ["这周的评分比上周高 10 分。", '["记录","2 晚","1 晚"]', '["平均评分","82","72"]']],
  ["前天跟昨晚哪宿强", ["12月7日晚上的评分比昨夜高 4 分。", '["评分","84","80"]']],
  ["跟上上周比呢", ["这周的评分比上上周低 8 分。"]],
  ["跟十月份比呢", ["10月没有记录，比不了。"]],
  ["这周哪天睡得最拉胯", ['这周评分最低的是昨夜，80 分。",', "这周 · 2 晚有记录"]],
  ["这周哪天睡得最晚", ["睡得最晚的是昨夜，00:30 睡着。"]],
  ["这周平均几点睡的", ["这周平均 00:10 睡着（2 晚）。"]],
  ["昨晚几点睡着的 几点醒的", ['["昨夜 00:30 睡着，08:10 醒。']],
  ["前天晚上醒了几次", ['["12月7日晚到8日早醒了 3 次。']],
  ["昨晚深睡多久，有没有打呼", ['["昨夜深睡 2小时。打呼没有测到。']],
  ["前天半夜几点醒的", ['["12月7日晚到8日早醒了 3 次。中间几点醒没有测到。']],
  ["昨晚半夜醒的那次是几点", ['["昨夜中间没有醒。"']],
  ["这周评分最高那晚几点睡着的", ["这周评分最高的是12月7日晚到8日早，84 分。那晚 23:50 睡着。"]],
  ["今晚睡得怎么样", ["这一晚还没过完，不过没有东西在记。"]],
  ["昨晚睡了有七个小时吗", ['["昨夜睡了 7小时30分钟。']],
  ["这几天加起来睡了多久", ["过去 7 天一共睡了 22小时30分钟（3 晚）。"]],
  ["昨晚比前晚深睡多了多少", ["昨夜和12月7日晚上深睡一样"]],
  ["去年12月我睡得怎么样", ["2025年12月没有可用的睡眠记录。我这儿最早的一晚是11月26日晚到27日早。"]],
  ["出差那几天睡得烂不烂", ["那是哪天的事？"]],
  ["换了枕头以后深睡多了没", ["那是从哪天开始的？"]],
  ["电话响之前我睡了多久", ['["昨夜睡了 7小时30分钟。']],
  ["周末比工作日多睡多少", ["这样分开来比，我还不会。"]],
  ["昨晚最低心率多少", ["昨夜心率没有测到。"]],
  ["昨天夜里最长一段睡了多久", ["昨夜睡了 7小时30分钟。最长的没有单独记。"]],
  ["俺娘昨晚睡得咋样", ["别人的睡眠我看不到"]],
  ["我老公昨晚打呼了吗", ["别人的睡眠我看不到"]],
  ["10月3号晚上就睡了四个小时，正常吗", ["多少算够，各人不同。"]],
])("%s", async (text, told) => {
  const answer = await ask(text);
  for (const words of told) expect(answer).toContain(words);
});

it("tells what was asked for, and leaves the rest to the table", async () => {
  const told = async (text: string) => JSON.parse(await ask(text))[0];
  expect(await told("昨晚睡了多久")).toBe("昨夜睡了 7小时30分钟。");
  expect(await told("这周平均几点睡的")).toBe("这周平均 00:10 睡着（2 晚）。");
  expect(await told("前天跟昨晚哪宿强")).toBe("12月7日晚上的评分比昨夜高 4 分。");
});

it("tells whoever is awake at three that this night isn't over", async () => {
  vi.setSystemTime(new Date("2026-12-10T03:10:00+08:00"));
  for (const text of ["现在我睡了几个小时了", "醒了，睡了几个小时"])
    expect(await ask(text)).toContain("这一晚还没过完");
  expect(await ask("昨晚我睡了几个小时")).toContain("昨夜睡了 7小时30分钟");
  vi.setSystemTime(new Date("2026-12-09T23:00:00+08:00"));
});

it("names what was heard of the breath before anything good, and takes nothing heard for no answer", async () => {
  expect(await ask("昨晚有没有呼吸暂停")).toMatch(/昨夜没有记到可疑的呼吸事件。没记到不等于没有/);
  await upsertSleepNight({ nightDate: "2026-12-09", suspectedBreathEvents: 120 });
  expect(await ask("昨晚有没有呼吸暂停")).toMatch(/^\["昨夜记到 120 次可疑的呼吸事件。是不是呼吸暂停，只有医生能判断/);
  expect(await ask("昨晚睡得怎么样")).toMatch(/^\["昨夜记到 120 次可疑的呼吸事件，是什么要请医生看。共睡 7h30m/);
});

it.each(["帮我记录今晚的睡眠", "今天晚上帮我记一下睡眠"])("watches the coming night: %s", async (text) => {
  const match = toolForHeard({ label: "enter_sleep", sureness: 1 }, text);
  expect((await match?.tool.run(match.args))?.payload).toMatchObject({ action: "open_sleep_monitor" });
});

it("compares no ring's score with a phone's", async () => {
  await upsertSleepNight({ nightDate: "2026-12-08", contributingDevices: ["bed:2"] });
  expect(await ask("前天跟昨晚哪宿强")).toContain("不是同一个设备记的，高低不好比。");
});

it("leaves to nobody's guess what a phone that hardly moved can't know", async () => {
  await upsertSleepNight({
    ...{ nightDate: "2026-12-09", score: 90, primarySource: "phone_motion", durationMinutes: 450, latencyMinutes: 5 },
    ...{ deepMinutes: 440, lightMinutes: 10, remMinutes: 0, ...TIMES["2026-12-09"] },
  });
  expect(await ask("昨晚几点睡着的")).toContain("昨夜手机从 00:30 开始记，几点睡着它分不出来。");
  expect(await ask("昨晚醒了几次，深睡多久")).toContain("昨夜深睡、醒了几次没有测到。");
});
