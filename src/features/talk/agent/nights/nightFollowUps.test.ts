import { afterAll, beforeAll, describe, expect, it, vi } from "vitest";
import { upsertSleepNight } from "@/features/nights/sleep/nightStore";
import type { LastAnswer } from "../agentTypes";
import { agentToolGoesOn, resolveAgentTool, toolForHeard } from "../registry";
import { NIGHT_FIGURES } from "./learnt/labels";
import { FIGURE_NAMES } from "./nightFigures";
import { nightsGoOn } from "./nightFollowUps";
import { readNightQuestion } from "./nightQuestion";

/** Nine nights until 24 December, each nine minutes shorter than the one before, and one point worse. */
beforeAll(async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-12-24T22:00:00+08:00") });
  for (let back = 8; back >= 0; back--) {
    const morning = Date.parse(`2026-12-${24 - back}T06:30:00+08:00`);
    const slept = 380 + back * 9;
    await upsertSleepNight({
      ...{
        nightDate: `2026-12-${24 - back}`,
        score: 74 + back,
        primarySource: "device_sleep",
        contributingDevices: ["ring:1"],
        avgHeartRate: 60 + back,
      },
      ...{ durationMinutes: slept, deepMinutes: 90, lightMinutes: slept - 160, remMinutes: 70, latencyMinutes: 10 },
      ...{ sleepStartTimeMs: morning - slept * 60_000, sleepEndTimeMs: morning },
    });
  }
});
afterAll(() => void vi.useRealTimers());

/** What the messages are answered, one after the other; "talk" is for what no tool is asked. */
async function converse(messages: string): Promise<string> {
  let last: LastAnswer | undefined;
  let answer = "";
  for (const message of messages.split(" | ")) {
    const asked = (last && agentToolGoesOn(last.toolId)?.(message, { ...last, isLatest: true })) ?? message;
    const match =
      resolveAgentTool(asked, { requireExplicitIntent: true }) ??
      (last && asked !== last.asked ? null : toolForHeard({ label: "nights", sureness: 1 }, asked));
    if (!match) {
      answer = "talk";
      continue;
    }
    const { summary, payload } = await match.tool.run(match.args);
    last = { toolId: match.tool.id, asked, payload, before: last };
    answer = `${payload.kind === "table" ? payload.title : ""} ${summary}`;
  }
  return answer;
}

describe("what goes on from the nights that were shown", () => {
  it.each([
    ["昨晚怎么样 | 那前天呢", "12月22日晚到23日早"],
    ["昨晚怎么样 | 大前天", "12月21日晚到22日早"],
    ["昨晚怎么样 | 前儿呢", "12月22日晚到23日早"],
    ["昨晚怎么样 | 那前天呢 | 再往前一天", "12月21日晚到22日早"],
    ["昨晚怎么样 | 周二呢", "12月22日晚到23日早"],
    ["昨晚睡了多久 | 前天呢", "12月22日晚到23日早睡了 6小时29分钟。"],
    ["昨晚怎么样 | 深睡多少", "昨夜深睡 1小时30分钟。"],
    ["昨晚怎么样 | 心率呢，戒指有测吧", "昨夜平均心率 60 次。"],
    ["昨晚怎么样 | 那血氧", "昨夜血氧没有测到。"],
    ["昨晚怎么样 | 前天晚上深睡占几成", "12月22日晚到23日早深睡占 23%。"],
    ["昨晚怎么样 | 心率", "昨夜平均心率 60 次。"],
    ["昨晚多久睡着的 | 最近7天怎么样", "过去 7 天 · 7 晚有记录 过去 7 天有 7 晚记录。"],
    ["昨晚怎么样 | 为什么觉醒是一条横线", "昨夜醒了几次没有测到。"],
    ["昨晚怎么样 | 比前一晚少了吗", "低 1 分，少睡 9分钟。"],
    ["昨晚怎么样 | 跟前一晚比呢 | 那再前一晚呢", "12月21日晚到22日早"],
    ["昨晚怎么样 | 前天呢 | 大前天呢 | 这俩哪天强", "12月21日晚上的评分比12月22日晚上高 1 分"],
    ["昨晚怎么样 | 这周呢 | 最好的是哪天 | 那天深睡多少", "12月20日晚到21日早深睡 1小时30分钟"],
    ["最近7天怎么样 | 12-18那天呢", "12月17日晚到18日早"],
    ["最近7天怎么样 | 12月18号那天入睡用了多久", "12月17日晚到18日早躺下 10 分钟后睡着"],
    ["最近7天怎么样 | 12月18号呢 | 12月19号呢", "12月18日晚到19日早"],
    ["最近7天怎么样 | 12月18号晚上呢", "12月18日晚到19日早"],
    ["最近7天怎么样 | 不是，我点的是评分78那天", "12月19日晚到20日早"],
    ["最近7天怎么样 | 昨天和前天差多少", "少睡 9分钟"],
    ["最近7天怎么样 | 周日和周一哪个好", "12月20日晚上的评分比12月21日晚上高 1 分"],
    ["最近7天怎么样 | 12月睡得怎么样", "12月 · 9 晚有记录"],
    ["最近7天怎么样 | 说错了 周四", "12月17日晚到18日早"],
    ["最近7天怎么样 | 上个月呢", "上个月没有可用的睡眠记录"],
    ["最近7天怎么样 | 那上上周呢", "上上周没有可用的睡眠记录"],
    ["最近7天怎么样 | 哪天深睡最多", "这 7 晚都一样，深睡 1小时30分钟。"],
    ["最近7天怎么样 | 哪天最好，哪天最差", "评分最高的是12月17日晚到18日早，80 分。评分最低的是昨夜，74 分。"],
    ["最近7天怎么样 | 哪天最多", "睡得最久的是12月17日晚到18日早"],
    ["最近7天怎么样 | 心率呢 | 最低是哪天", "心率最低的是昨夜"],
    ["最近7天怎么样 | 第一名是哪天", "评分最高的是12月17日晚到18日早"],
    ["最近7天怎么样 | 有没有哪天低于76分的", "评分不到 76 分的有 2 晚：12-23、12-24。"],
    ["最近7天怎么样 | 有没有哪天深睡超过两小时", "深睡超过 2小时的一晚也没有。"],
    [
      "最近7天怎么样 | 从哪天开始掉的",
      "最近有记录的 9 晚里，评分一晚比一晚低：12月15日晚到16日早评分 82 分，昨夜评分 74 分。",
    ],
    ["最近7天怎么样 | 我想看每天的深睡", "平均深睡"],
    ["最近7天怎么样 | 这三天加起来多少小时", "过去 3 天一共睡了 19小时27分钟（3 晚）。"],
    ["最近一周有哪天睡够7小时 | 一共几天", "睡眠够 7小时的有 2 晚：12-18、12-19。"],
    ["这周怎么样 | 一共睡了多久", "这周一共睡了 26小时14分钟（4 晚）。"],
    ["最近7天怎么样 | 那上上周呢 | 最差的一天是哪天", "过去 7 天 · 7 晚有记录 过去 7 天评分最低的是昨夜"],
    ["最近7天怎么样 | 昨天和今天差多少", "昨夜的评分比12月22日晚上低 1 分"],
    ["最近7天怎么样 | 只看深睡", "过去 7 天平均深睡 1小时30分钟（7 晚）。"],
    ["昨晚怎么样 | 可是我昨晚没睡啊", "那以你说的为准。躺着没动，设备也可能当成睡着。"],
    ["昨晚怎么样 | 是不是戒指记错了 | 那怎么改", "测到的数改不了，也不能单独删掉一晚。晨间打卡打开了"],
    ["昨晚几点睡的几点醒的", "昨夜 00:10 睡着，06:30 醒。"],
    ["昨儿晚上我睡得比前儿好点没", "昨夜的评分比12月22日晚上低 1 分，少睡 9分钟。"],
    ["我上次睡了多久", "昨夜睡了 6小时20分钟。"],
    ["昨晚我没睡，怎么有记录", "昨夜有记录：躺着没动，设备也可能当成睡着。"],
    ["昨晚怎么样 | 睡得最多的那天睡了多久", "睡得最久的是12月17日晚到18日早，睡了 7小时14分钟。"],
    ["我怎么一天比一天睡得少", "最近有记录的 9 晚里，睡眠时长一晚比一晚短"],
    ["昨晚比前天少睡多少", "昨夜比12月22日晚上少睡 9分钟，评分低 1 分。"],
    ["昨晚和前天哪个好 | 差多少", "少睡 9分钟"],
    ["昨晚睡了多久 | 前天呢 | 差了多少", "12月22日晚上的评分比昨夜高 1 分，多睡 9分钟。"],
    ["昨晚睡了多久 | 差多少", "talk"],
    ["上周平均多久 | 这周呢 | 少了多少", "这周的评分比上周低"],
    ["最近7天哪天最好 | 比最差的多睡多久", "12月17日晚上的评分比昨夜高 6 分，多睡 54分钟。"],
    ["昨晚怎么样 | 躺了多久才睡着", "昨夜躺下 10 分钟后睡着。"],
    ["昨晚深睡占百分之多少", "昨夜深睡占 24%。"],
    ["昨晚我也醒了吗 | 这周睡得怎么样", " 这周有 4 晚记录。"],
    ["昨晚我也醒了吗", "昨夜醒了几次没有测到。"],
    ["最近7天哪天醒得最多", "醒了几次没有测到。"],
    ["睡得最少的那天睡了多久", "睡得最少的是昨夜，睡了 6小时20分钟。"],
    ["昨晚睡了多久 | 这正常吗", "昨夜睡了 6小时20分钟。之前平均睡 6小时56分钟（7 晚）。多少算够，各人不同。"],
    [
      "昨晚怎么样 | 心率低正常吗",
      "昨夜平均心率 60 次。之前平均心率 64 次（7 晚）。各人差很多，正不正常我不能替医生说。",
    ],
    ["昨晚深睡多少 | 深睡多少才正常", "昨夜深睡 1小时30分钟。"],
    ["昨晚评分多少 | 怎么这么低", "昨夜评分 74 分。跟前几晚平均比，少睡 36分钟。为什么，设备看不见"],
    ["昨晚怎么样 | 为什么", "昨夜评分 74 分。跟前几晚平均比，少睡 36分钟。"],
    ["最近7天怎么样 | 最差那天为什么差", "评分最低的是昨夜，74 分。跟前几晚平均比，少睡 36分钟。"],
    ["昨晚怎么样 | 最低心率多少", "昨夜平均心率 60 次。最低的没有单独记。"],
    ["昨晚怎么样 | 深睡占比", "昨夜深睡占 24%。"],
    ["最近7天怎么样 | 最差那晚几点睡着的", "评分最低的是昨夜，74 分。那晚 00:10 睡着。"],
    ["昨晚怎么样 | 台风那晚我睡得好吗", "那是哪天的事？"],
    ["台风那晚我几点才睡着 | 就周二那天", "12月22日晚到23日早 00:01 睡着。"],
    ["看日出那天我几点醒的 | 周二", "12月21日晚到22日早 06:30 醒。"],
    ["钓鱼那几天我平均睡多少 | 周一到周三", "12月21日到12月23日平均睡"],
    ["出差那几天我深睡比平时少吗 | 周一到周三", "12月21日到12月23日和之前 7 天深睡一样"],
    ["喝酒那晚跟昨晚比，哪个心率高 | 周一", "12月21日晚上的心率比昨夜高 2 次"],
    ["打雷那晚心率多少 | 不记得了", "过去 7 天平均心率 63 次（7 晚）。"],
    ["打雷那晚心率多少 | 周二吧，睡了多久", "12月22日晚到23日早睡了 6小时29分钟。"],
    ["换了枕头以后心率降了没 | 上周日换的", "过去 4 天的心率比之前 7 天低"],
    ["前天怎么样 | 告诉我那晚的深睡", "12月22日晚到23日早深睡"],
    ["最近7天怎么样 | 正常吗", "过去 7 天平均评分 77 分（7 晚）。评分只适合跟自己比"],
    ["最近7天怎么样 | 心率呢 | 高不高", "过去 7 天平均心率 63 次（7 晚）。各人差很多"],
    ["昨晚怎么样 | 正常吗", "昨夜评分 74 分。之前平均评分 78 分（7 晚）。"],
    ["昨晚怎么样 | 准吗", "你觉得不一样，以你说的为准。"],
    ["昨晚怎么样 | 没有手环怎么办", "手机放在枕边"],
    ["上个月怎么样 | 哦 没记录啊 那怎么才能有记录", "手机放在枕边"],
    ["昨晚睡了多久 | 比平时少吗", "昨夜比过去 7 天平均少睡 27分钟"],
    ["昨晚深睡多久 | 比平时多吗", "昨夜和过去 7 天深睡一样"],
  ])("%s", async (messages, told) => {
    expect(await converse(messages)).toContain(told);
  });

  it("sorts the rows", async () => {
    const last: LastAnswer = { toolId: "sleep.summary", asked: "最近7天怎么样", isLatest: true };
    const asked = agentToolGoesOn(last.toolId)?.("从低到高排一下", last) ?? "";
    const match = resolveAgentTool(asked, { requireExplicitIntent: true });
    const { payload } = (await match?.tool.run(match.args)) ?? {};
    const rows = payload?.kind === "table" ? payload.rows.map(([date]) => date) : [];
    expect([rows[0], rows.at(-1)]).toEqual(["12-24", "12-18"]);
  });
});

it.each(
  `好的 | 哈哈 | 谢谢 | 前天我妈来了 | 昨天真累 | 第三个孩子要出生了 | 比昨天好多了 | 昨天睡得少 | 我昨天没吃饭 | 周二有考试 |
  深睡是什么 | 几点睡合适 | 你昨天睡得好吗 | 那你呢 | 几点了 | 还有吗 | 怎么办 | 那怎么办呢 | 怎么提高 | 他为什么不理我 |
  昨晚没睡好 | 第二个 | 我想睡了 | 评分不重要 | 心率高会怎样 | 上周出差了 | 周末去哪玩 | 这两天哪天下雨 | 哪个好 | 不看了 | 睡了 | 每天 | 打呼噜 | 多少 | 躺了一天 | 差一点就迟到了`.split(
    /\s*\|\s*/,
  ),
)("stays talk after a table: %s", (message) => {
  for (const asked of ["昨晚怎么样", "最近7天怎么样"])
    expect(agentToolGoesOn("sleep.summary")?.(message, { toolId: "sleep.summary", asked, isLatest: true })).toBeNull();
});

/** What follows an answer is put in words that the tools must read as they were meant, whatever was learnt since. */
it.each(NIGHT_FIGURES.filter((figure) => figure !== "other"))("asks for the same of another night: %s", (figure) => {
  const last = { toolId: "sleep.last_night", asked: `我昨晚${FIGURE_NAMES[figure]}`, isLatest: true };
  const wanted = readNightQuestion(nightsGoOn("那前天呢", last) ?? "");
  expect(wanted).toEqual({ figures: [figure], kind: "plain" });
});

/** Not of what nobody has measured. */
const JUDGED = NIGHT_FIGURES.filter((figure) => !["other", "pauses", "moments"].includes(figure));
it.each([
  ["这正常吗", "norm"],
  ["为什么会这样", "why"],
])("goes on about the same figure: %s", (message, kind) => {
  const last = (figure: keyof typeof FIGURE_NAMES) => ({
    ...{ toolId: "sleep.last_night", asked: `我昨晚${FIGURE_NAMES[figure]}`, isLatest: true },
  });
  const read = JUDGED.map((figure) => readNightQuestion(nightsGoOn(message, last(figure)) ?? ""));
  expect(read).toEqual(JUDGED.map((figure) => ({ figures: [figure], kind })));
});

it("tells the hours of a night by the clock of where it was slept", async () => {
  const night = { nightDate: "2026-12-24", contributingDevices: ["ring"], timezone: "America/New_York" };
  await upsertSleepNight(night);
  expect(await converse("昨晚几点睡的几点醒的")).toContain("昨夜 11:10 睡着，17:30 醒。");
  expect(await converse("昨晚戒指记下来了吗")).toContain("是11:10到17:30。");
});
