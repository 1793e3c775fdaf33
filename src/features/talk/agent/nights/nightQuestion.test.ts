import { expect, it } from "vitest";
import { asksOfNight, mayAskOfNight, readNightQuestion } from "./nightQuestion";

it.each([
  ["我昨天几点睡的 几点醒的", "plain asleep woke"],
  ["昨晚躺下多久才睡着", "plain latency"],
  ["昨晚入睡花了有二十分钟吗", "plain latency"],
  ["昨晚睡了多久", "plain slept"],
  ["深睡有一个小时没", "plain deep"],
  ["昨夜大约醒了几回，每回醒了多久", "plain times awake"],
  ["琴晚瞓咗幾多個鐘", "plain slept"],
  ["昨晚睡得怎么样", "plain"],
  ["昨晚有没有呼吸暂停", "plain pauses"],
  ["七晚加起来睡了多久", "sum slept"],
  ["最快睡着的是哪晚", "least latency"],
  ["心跳最快的是哪晚", "most heart"],
  ["昨晚比前晚多睡了多少", "two slept"],
  ["昨晚怎么只睡了六个钟头", "why slept"],
  ["昨晚的记录靠谱吗 我觉得我三点才睡着", "trust asleep"],
])("%s: %s", (question, wants) => {
  const { kind, figures } = readNightQuestion(question);
  expect([kind, ...figures].join(" ")).toBe(wants);
});

it("knows a question about one's own nights from talk about sleep", () => {
  for (const question of ["昨晚我深睡多少", "这周哪天睡得最好", "周三晚上我几点睡着的"])
    expect(asksOfNight(question), question).toBeGreaterThan(0.8);
  for (const talk of [
    "我最近睡不好",
    "我最近老是半夜醒",
    "你昨晚睡得怎么样",
    "我的深睡为什么总是这么少",
    "我最近换了一种",
  ])
    expect(asksOfNight(talk), talk).toBeLessThan(0.6);
  for (const talk of [
    "深睡多少才正常",
    "昨晚没睡好",
    "我睡不着",
    "你昨晚睡得好吗",
    "刚加完班到家。你平时几点睡？",
    "咖啡影响睡眠吗",
    "好的",
  ])
    expect(asksOfNight(talk), talk).toBeLessThan(0.5);
});

it.each([
  ["昨晚憋醒三次", "昨晚憋醒几次"],
  ["昨晚心跳一百多", "昨晚心跳多少"],
  ["昨晚几点睡的我都不敢看", "昨晚几点睡的我忘了，你帮我看看"],
  ["深睡才四十分钟，难怪没精神", "深睡有没有四十分钟，今天没精神"],
])("takes no tale for a question: %s", (tale, question) => {
  expect([tale, question].map(mayAskOfNight)).toEqual([false, true]);
});
