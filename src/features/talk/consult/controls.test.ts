/*
 * Runs sample Chinese messages through `classifyConsultControl` and compares its answer with the
 * group they are listed under. Each group is one block of text, split at its line breaks so that
 * every line becomes a test of its own, with `hasCase` left at true. A last table repeats the call
 * with `hasCase` false.
 */
import { describe, expect, it } from "vitest";
import { classifyConsultControl } from "./controls";

const messages = {
  pause: `
    暂停
    先暂停一下
    好了，暂停咨询
    先不聊了
    先听我说
    不想回答这些问卷了
    我只想找人说说话，只想倾诉
    先到这里，我只想聊聊天
    等我说继续
    先停一下
    先停一下咨询
    算了不聊了
    算了不说了
    不想聊这个了，我妈今天来了
    别聊这个
    行了，就这样吧
    等会儿再说
    困了，晚安
  `,
  resume: `
    继续
    继续咨询
    好的，继续刚才的
    我们继续刚才的话题
    回到失眠
    那接着聊睡眠
    现在 继续问诊
    接着刚才的咨询
    繼續諮詢
  `,
  finish: `
    先到这里
    结束咨询
    咨询到这里吧
    完成这次问诊
    我想结案
  `,
  summarize: `
    总结一下
    帮我总结下
    可以给个小结吗
    信息够了，直接总结吧
    帮我总结今天的咨询
  `,
  none: `
    暂停键在哪里
    暂停一下雨声
    他打呼噜，停一下又打
    我们继续吧
    “暂停咨询”是什么意思
    结束按钮是什么意思
    我在写结束咨询的台词
    今天很累
    不想说这个
    继续睡不着
    我已经三天没睡好了
    可以回顾一下昨晚吗
    帮我总结一下最近7天的睡眠
    好的
  `,
};

describe.each(Object.entries(messages))("%s", (control, list) => {
  it.each(list.trim().split(/\n\s*/))("%s", (message) => {
    // Null becomes "none" here, so that it can equal the group's key.
    expect(classifyConsultControl(message) ?? "none").toBe(control);
  });
});

it.each([
  ["总结一下", null],
  ["今天就先到这里吧", null],
  ["结束咨询", "finish"],
  ["先暂停一下", "pause"],
  ["我只想有人听我说说", null],
])("without a case, %s is %s", (message, control) => {
  expect(classifyConsultControl(message, false)).toBe(control);
});
