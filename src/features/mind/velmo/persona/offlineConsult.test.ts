/*
 * Checks the answers given without a server: which symptom topic a message falls under, what the
 * questionnaire adds to it, and the wording of consultations and explanations. Replies are matched
 * by pattern, mostly at their start and end, so that the advice between can be reworded.
 */
import { describe, expect, it } from "vitest";
import { createEmptyPersona } from "@/features/user/profile/personaOptions";
import { detectConsultSymptomTopic, pickConsultSymptomTopics } from "./consultTopics";
import { getConsultFallbackReply, getExplainFallbackReply } from "./offlineConsult";

// A line break between the words keeps 脑袋 and 疼 from being read as one headache.
it.each([
  ["最近老想着中奖睡不着", "psych_rumination"],
  ["心慌，担心是不是有问题", "psych_rumination"],
  ["脑袋有点疼", "headache"],
  ["脑袋\n疼", "general"],
  ["上床好久都没睡着", "onset"],
  ["凌晨三点就醒", "early_wake"],
])("%s is about %s", (message, topic) => {
  expect(detectConsultSymptomTopic(message)).toBe(topic);
});

it("adds what the questionnaire says", () => {
  const topics = (mainConcern?: "early_wake" | "irregular") =>
    pickConsultSymptomTopics("不舒服", mainConcern && { ...createEmptyPersona(), mainConcern, completedAt: "2026" });
  expect(topics("early_wake")).toEqual(["general", "early_wake"]);
  expect(topics("irregular")).toEqual(["general", "anxiety"]);
  expect(topics()).toEqual(["general", "anxiety"]);
});

it("consults without a server", () => {
  // Blank input falls back to a general phrase instead of an empty complaint.
  expect(getConsultFallbackReply("  ")).toMatch(/^主诉是你描述的不适。.*暂无可用的睡眠监测数据.*至医疗机构评估。$/);
  // The full stop of the message is gone before the sentence adds its own.
  expect(getConsultFallbackReply("我总是早醒。", true)).toMatch(/^主诉是我总是早醒。我这边.*你的健康摘要仍会/);
  // Sixty characters are cut to forty.
  expect(getConsultFallbackReply("疼".repeat(60))).toContain(`主诉是${"疼".repeat(40)}。`);
});

describe("explains without a server", () => {
  it.each([
    ["低因咖啡影响睡眠吗", /^低因咖啡/],
    ["喝咖啡为什么会睡不着", /^咖啡因会/],
    ["深睡是多少才正常", /深睡占比.*监测数据.*连续趋势/],
    ["入睡慢", /^入睡困难.*不能代替个体评估。$/],
    ["我的梦是什么意思", /^Velmo暂时连不上/],
  ])("%s", (message, reply) => {
    expect(getExplainFallbackReply(message)).toMatch(reply);
  });
});
