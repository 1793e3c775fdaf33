import { afterEach, describe, expect, it } from "vitest";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { creativeTools, detectToolTrigger, toolGuideReplies } from "@/features/talk/creativeTools/creativeTools";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF, type PlanMode } from "@/features/user/planMode/planPolicy";
import { PLAN_NAP_REASON, planEarlyBedReply, violatesPlanRules } from "@/features/user/planMode/planText";
import { defaultProfile } from "@/features/user/profile/profileStore";
import { aiKnowledge, defaultReplies } from "./knowledgeReplies";
import { getAIReply, getFollowUpChips } from "./offlineReplies";
import { roleData } from "./roleData";
import { sleepHistory } from "./sharedLists";
import * as outputs from "./toolOutputs";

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
    setPlanModeForTests(plan("partial"));
    expect(reply("今晚想早点睡")).toBe(planEarlyBedReply(plan("partial")));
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

it.each([
  ["打开冥想", "meditation"],
  ["Velmo打开冥想", "meditation"],
  ["VELMO，打开velmo记梦", "dream_recorder"],
  ["冥想", null],
  ["冥想引导", "meditation"],
  ["帮我记个梦", "dream_recorder"],
  ["开始睡眠RPG", "sleep_rpg"],
  ["我要扮演", "role_play"],
  ["比如，打开冥想", null],
  ["他说，打开冥想", null],
  ["“打开冥想”是什么意思", null],
  ["打开冥想，再打开反向闹钟", "meditation"],
])("%s opens %s", (message, tool) => {
  expect(detectToolTrigger(message)).toBe(tool);
});

it("gives every tool its guides, and no phrase to two tools", () => {
  expect(Object.keys(toolGuideReplies)).toEqual(Object.keys(creativeTools));
  const phrases = Object.values(creativeTools).flatMap(({ triggers }) => triggers);
  expect(phrases).toHaveLength(new Set(phrases).size);
});

describe("the length of what is read at night", () => {
  const parts = (index: number) => Object.values(roleData).map(({ scenes }) => scenes[index]?.split("\n")[1] ?? "");
  const field = (name: "bg" | "morning" | "reward3" | "reward7") => Object.values(roleData).map((role) => role[name]);
  it.each<[string, readonly string[], number, number]>([
    ["knowledge", Object.values(aiKnowledge).flat(), 100, 160],
    ["guides", Object.values(toolGuideReplies).flat(), 15, 70],
    ["rituals", Object.values(outputs.bedtimeRitualOutputs), 150, 190],
    ["the double's reports", Object.values(outputs.doppelgangerOutputs), 125, 135],
    ["quests", Object.values(outputs.sleepRPGQuests), 115, 140],
    ["forecasts", Object.values(outputs.sleepProphetOutputs), 105, 130],
    ["lines for lying in", outputs.lazyMessages, 8, 14],
    ["rooms", field("bg"), 24, 70],
    ["acts", [0, 1, 2, 3].flatMap(parts), 60, 115],
    ["mornings", field("morning"), 50, 100],
    ["rewards", [...field("reward3"), ...field("reward7")], 40, 70],
  ])("%s", (_, texts, least, most) => {
    expect(texts.filter(({ length }) => length < least || length > most)).toEqual([]);
  });
});
