import { afterEach, describe, expect, it } from "vitest";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF, type PlanMode } from "@/features/user/planMode/planPolicy";
import { PLAN_NAP_REASON, violatesPlanRules } from "@/features/user/planMode/planText";
import { defaultProfile } from "@/features/user/profile/profileStore";
import { aiKnowledge, defaultReplies } from "./knowledgeReplies";
import { getAIReply, getFollowUpChips } from "./offlineReplies";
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
    ["喝了咖啡就睡不着", "睡不着"],
    ["你是谁？最近总失眠", "睡不着"],
    ["我的深睡评分多少分", "深睡"],
  ])("%s is answered from the topic of %s", (message, word) => {
    const topic = Object.keys(aiKnowledge).find((key) => key.includes(word)) ?? "";
    expect(aiKnowledge[topic]).toContain(reply(message));
  });

  it("says who Velmo is, and talks on when it has no topic", () => {
    expect(reply("你是谁")).toContain("没有性别");
    expect(defaultReplies).toContain(reply("你好"));
    expect(defaultReplies).toContain(reply("昨晚睡了五个小时"));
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

  it("keeps to a sleep plan", () => {
    // The window that the plan ended with holds no more.
    setPlanModeForTests({ ...plan("partial"), track: "full", earliestBedTime: "23:15" });
    expect(reply("今晚想早点睡")).toMatch(/^六周走完了，几点上床不再限制。/);
    expect(reply("午睡多久合适")).not.toBe(PLAN_NAP_REASON);
    setPlanModeForTests(plan("on"));
    expect(reply("午睡多久合适")).toBe(PLAN_NAP_REASON);
    const everyTopic = Object.values(aiKnowledge).flat();
    expect([...everyTopic, reply("最近老熬夜")].filter((text) => violatesPlanRules(text, plan("on")))).toEqual([]);
  });
});

it("suggests up to five questions", () => {
  expect(getFollowUpChips("")).toEqual([]);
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
