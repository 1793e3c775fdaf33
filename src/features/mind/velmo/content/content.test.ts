import { afterEach, describe, expect, it } from "vitest";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF, type PlanMode } from "@/features/user/planMode/planPolicy";
import { PLAN_NAP_REASON, violatesPlanRules } from "@/features/user/planMode/planText";
import { defaultProfile } from "@/features/user/profile/profileStore";
import {
  ABILITIES,
  aiKnowledge,
  defaultReplies,
  FOLLOW_UP_CHIPS,
  notUnderstoodReplies,
  SLEEPLESS,
} from "./knowledgeReplies";
import { answerTrifle, getAIReply, getFollowUpChips } from "./offlineReplies";
import { sleepHistory } from "./sharedLists";

const reply = (message: string) => getAIReply(message, defaultProfile);
const plan = (level: PlanMode["level"]): PlanMode => ({ ...PLAN_MODE_OFF, level, status: "active", track: "gentle" });

describe("the reply without a server", () => {
  afterEach(() => {
    setPlanModeForTests(null);
    sleepHistory.length = 0;
  });

  it.each([
    ["rem是什么", "REM"],
    ["你是谁？最近总失眠", "睡不着"],
    ["躺下两小时还醒着，怎么办啊", "睡不着"],
    ["三点又醒了，怎么才能再睡着", "半夜醒"],
    ["我的深睡评分多少分", "深睡"],
  ])("%s is answered from the topic of %s", (message, word) => {
    const topic = Object.keys(aiKnowledge).find((key) => key.includes(word)) ?? "";
    expect(aiKnowledge[topic]).toContain(reply(message));
  });

  it.each(["什么叫深睡", "深睡是啥意思"])("says what deep sleep is: %s", (message) => {
    expect(reply(message)).toContain("睡得最沉的那几段");
  });

  it("says who Velmo is, and talks on when it has no topic", () => {
    expect(reply("你是谁")).toContain("没有性别");
    expect(reply("俺妈喝了两瓶，问我，闺女你是谁家的呀")).not.toContain("没有性别");
    expect(defaultReplies).toContain(reply("昨晚睡了五个小时"));
  });

  it.each(
    `流产了，孩子没保住|宝宝没了，六个月了|我流產了|今天是他的忌日|老伴走后，床的另一半空着，睡不着|妈妈确诊了乳腺癌|我家狗狗昨天走了
    我的梦想没了|明天终于休息了|今天被裁了，压力好大|新房的窗帘是我自己选的|和朋友喝茶聊了一下午
    梦见爷爷跟我说再见|肩膀疼，背孩子背的|被同事举报了，气得睡不着|睡不着，陪我聊聊
    打呼噜。半夜打得连长爬过来捂他的嘴。|做B超的医生抬头问，哪位是孕妇|娃又哭了我走了啊|有没有更好的办法|娃不吃饭咋哄|我有点怕，别让我睡着|外婆以前老讲狼外婆哄我睡|她又说谁家孩子都二胎了，我33怎么了`.split(
      /\||\n\s*/,
    ),
  )("has no tips for %s", (message) => {
    const tips = [...Object.values(aiKnowledge).flat(), ...defaultReplies, ...notUnderstoodReplies, ABILITIES];
    expect(tips).not.toContain(reply(message));
  });

  it("says so when it hasn't understood an order, and what it can do", () => {
    for (const order of ["改成二十分钟", "第二个", "再来一遍", "打开那个"])
      expect(notUnderstoodReplies, order).toContain(reply(order));
    for (const talk of ["换工作了", "第二个孩子出生了", "换成火车票了，飞机太贵"])
      expect(notUnderstoodReplies, talk).not.toContain(reply(talk));
    for (const question of ["你给我说说 你都会干嘛", "那你能干嘛呀", "你能帮我做什么"])
      expect(reply(question), question).toBe(ABILITIES);
    expect(reply("几点了")).toMatch(/^现在 \d\d?:\d\d。/);
  });

  it.each<[string, string]>([
    ["凌晨四点又醒了怎么办", "凌晨醒"],
    ["三岁的娃不肯睡觉怎么办", "孩子"],
    ["我怎麼又睡不著", "睡不着"],
    ["浓茶几点以后不能喝了", "茶"],
    ["午睡多久好", "午睡"],
    ["褪黑素有用吗", "褪黑素"],
    ...Object.values(FOLLOW_UP_CHIPS).map((question): [string, string] => [question, ""]),
  ])("has tips for %s", (message, word) => {
    const topic = Object.keys(aiKnowledge).find((key) =>
      word ? key.includes(word) : FOLLOW_UP_CHIPS[key] === message,
    );
    expect(aiKnowledge[topic ?? ""]).toContain(reply(message));
  });

  it.each([
    ["睡前泡脚有没有用", "脚暖了"],
    ["降压药吃过了，老伴先睡了。我这腰有点酸，怎么躺舒服点", "侧着睡"],
    ["那我几点睡比较合适", "起床时间"],
  ])("answers a plain question about sleep: %s", (question, word) => {
    expect(reply(question)).toContain(word);
    expect(reply("泡了个脚，舒服")).not.toContain(word);
  });

  it("keeps whoever only sighs company", () => {
    for (const sigh of ["睡不着", "我睡不著", "凌晨四点又醒了", "喝了咖啡就睡不着"])
      expect(SLEEPLESS).toContain(reply(sigh));
  });

  it("never says the same twice running", () => {
    for (const message of ["睡不着", "昨晚睡了五个小时", "嗯"]) {
      let last = reply(message);
      for (let turn = 0; turn < 20; turn++) {
        const next = getAIReply(message, defaultProfile, [last]);
        expect(next).not.toBe(last);
        last = next;
      }
    }
  });

  it("tells the last score, and when there is none", () => {
    const ask = (night?: Partial<SleepRecord>) => {
      if (night) sleepHistory.push(night as SleepRecord);
      return reply("昨晚多少分");
    };
    expect(ask()).toContain("还没有可用的睡眠记录");
    expect(ask({ score: 82, note: "晨间打卡" })).toContain("82 分（主观估算）。");
    expect(ask({ score: 76 })).toContain("76 分。");
    expect(ask({ score: 0 })).toContain("没有评分");
  });

  it("explains the score, and no other's", () => {
    expect(reply("这报告里的分数咋算的讲讲")).toContain("评分看三样");
    expect(reply("考试分数咋算的")).not.toContain("评分看三样");
    expect(reply("整份报告来看看 我看不懂你给讲讲")).toContain("现在答不上来");
  });

  it("keeps to a sleep plan", () => {
    // The window that the plan ended with holds no more.
    setPlanModeForTests({ ...plan("partial"), track: "full", earliestBedTime: "23:15" });
    expect(reply("今晚想早点睡")).toMatch(/^六周走完了，几点上床不再限制。/);
    expect(reply("午睡多久合适")).not.toBe(PLAN_NAP_REASON);
    setPlanModeForTests(plan("on"));
    expect(reply("午睡多久合适")).toBe(PLAN_NAP_REASON);
    expect(reply("回笼觉有用吗")).toBe(PLAN_NAP_REASON);
    expect(reply("你觉得落下的课还能补回来吗")).not.toBe(PLAN_NAP_REASON);
    expect(reply("最近老熬夜")).toMatch(/^计划期间/);
    const everyTopic = Object.values(aiKnowledge).flat();
    expect([...everyTopic, reply("最近老熬夜")].filter((text) => violatesPlanRules(text, plan("on")))).toEqual([]);
  });
});

it("suggests up to five questions, and none after a goodnight", () => {
  expect(getFollowUpChips("")).toEqual([]);
  expect(getFollowUpChips("晚安。睡得着睡不着，都不用跟我交代。")).toEqual([]);
  expect(getFollowUpChips("rem")).toEqual([]);
  expect(getFollowUpChips("午睡、运动、温度、焦虑、咖啡和梦")).toEqual([
    "做梦多是好事吗？",
    "咖啡影响睡眠多久？",
    "怎么睡前放松？",
    "睡眠环境怎么优化？",
    "运动对睡眠有帮助吗？",
  ]);
});

it("keeps what is read at night short", () => {
  const topics = Object.values(aiKnowledge).flat();
  expect(topics.filter(({ length }) => length < 100 || length > 160)).toEqual([]);
});

it.each([
  ["今晚跳广场舞把脚崴了一下，有点肿，怎么弄好得快", /凉毛巾/],
  ["那脚怎么办啊，是冰敷还是热敷", /凉毛巾/],
  ["鱼刺卡了，灌点醋行不行", /别喝醋/],
  ["小腿抽筋咋办", /脚尖/],
  ["滴鼻子那种喷雾能用不，家里有一瓶", /说明书/],
  ["那我是接着躺着，还是起来坐会儿好？", /坐会儿/],
  ["手机放他小床边上放声音行吗", /搁远些/],
  ["宝宝睡觉有声音正常吗", null],
  ["防晒喷雾好用吗", null],
  ["来姨妈肚子疼，能用热水袋捂吗", null],
  ["娃发烧了，额头冰敷行不行", null],
  ["手机越来越卡咋办", null],
  ["昨天崴了脚，今天好了", null],
])("knows what helps against a trifle, and answers only who asks: %s", (message, tips) => {
  const answer = answerTrifle(message);
  if (tips) expect(answer).toMatch(tips);
  else expect(answer).toBeNull();
});
