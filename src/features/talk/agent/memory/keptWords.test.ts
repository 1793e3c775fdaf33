import { expect, it } from "vitest";
import { readKeptFact } from "./keptWords";

it.each([
  ["以后都叫我老周吧", "以后都叫我老周"],
  ["我有高血压帮我记一下", "我有高血压"],
  ["你记到起我晚上不喝茶", "我晚上不喝茶"],
  ["我耳背 记着 说话短些", "我耳背 说话短些"],
  ["跟妳說 我禮拜三都要早起做便當，先記著", "我禮拜三都要早起做便當"],
  ["我生日腊月初八 你可得给我记着 家里没一个人记得", "我生日腊月初八 家里没一个人记得"],
  ["我对花生过敏 你给记着点", "我对花生过敏"],
  ["备忘一下：周五体检", "周五体检"],
  ["有个事你得记着 我十一点必须睡", "我十一点必须睡"],
  ["我婆婆姓孙 记一下别搞错", "我婆婆姓孙"],
  ["Velmo，帮我记一下", ""],
])("keeps of %s: %s", (message, fact) => {
  expect(readKeptFact(message)).toBe(fact);
});

it("reads the longest message at once", () => {
  const began = performance.now();
  readKeptFact(`${"记得好下来".repeat(80)}x`);
  expect(performance.now() - began).toBeLessThan(500);
});
