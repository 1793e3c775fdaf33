import { expect, it } from "vitest";
import { explicitRequestClauses, splitReadAndExplainRequest } from "./requestClauses";

it.each([
  ["Velmo，打开商城", ["打开商城"]],
  ["velmo打开冥想", ["打开冥想"]],
  ["请帮我测一下心率吧", ["测一下心率吧"]],
  ["他说，打开商城；再放雨声", ["他说", "放雨声"]],
  ["比如，打开商城", ["比如"]],
  ["太吵了 小声点", ["太吵了 小声点", "太吵了", "小声点"]],
  ["他说 放雨声", ["他说 放雨声", "他说"]],
  ["“打开商城”是什么意思", ["是什么意思"]],
  ["那还是打开雨声吧", ["打开雨声吧"]],
  ["还是睡了", ["还是睡了"]],
  ["你昨晚睡得好吗", ["你昨晚睡得好吗"]],
  ["今晚任务", ["今晚任务", "任务"]],
  ["Velmo，今晚我想请你放雨声", ["今晚我想请你放雨声", "放雨声"]],
  ["，。", []],
])("%s", (text, clauses) => {
  expect(explicitRequestClauses(text)).toEqual(clauses);
});

it.each([
  ["查看昨晚睡眠，然后解释一下深睡是什么", { read: "查看昨晚睡眠", question: "深睡是什么" }],
  ["看看这周的睡眠再说说怎么改善", { read: "看看这周的睡眠", question: "怎么改善" }],
  ["昨晚睡得怎么样", null],
  ["然后解释一下", null],
])("%s", (text, expected) => {
  expect(splitReadAndExplainRequest(text)).toEqual(expected);
});
