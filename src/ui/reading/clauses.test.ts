import { Platform } from "react-native";
import { afterEach, expect, it } from "vitest";
import { hasShortClauses, joinOnPhones } from "./clauses";

afterEach(() => void Object.assign(Platform, { OS: "web" }));

it.each([
  ["醒了的话，留一句昨晚就行。", true],
  ["这周先照常睡，记下来就好。", true],
  [" ·\u00A0已完成", true],
  ["先记 7 晚，之后守住起床时间就好。", true],
  ["连接设备并\u200B同步昨夜睡眠", true],
  // One clause alone breaks anywhere.
  ["计划和日记保存在你的账号里。", false],
  // In large letters it would be longer than a line.
  ["好，先把今晚最难的事放下", false],
])("keeps the clauses of %j whole: %s", (text, isWhole) => {
  expect(hasShortClauses(text)).toBe(isWhole);
});

it("joins the characters within a clause on a phone, and neither figures nor clauses", () => {
  const text = "起床 07:00，困了。";
  expect(joinOnPhones(text)).toBe(text);
  Object.assign(Platform, { OS: "ios" });
  expect(joinOnPhones(text).split("\u2060")).toEqual(["起", "床 07:00，困", "了。"]);
});
