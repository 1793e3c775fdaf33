import { expect, it } from "vitest";
import { plainWords } from "@/core/simplified";
import { answerOf } from "@/features/mind/velmo/said/answers/menu";
import { enforceAiText } from "@/features/nights/sleepSafety/aiText";
import { praisesShortSleep } from "@/features/nights/sleepSafety/praise";
import type { PlanMode } from "@/features/user/planMode/planPolicy";
import { answer } from "./answer";
import * as everyday from "./everyday";
import * as heavy from "./heavy";
import * as manners from "./manners";
import * as nights from "./nights";
import * as questions from "./questions";

const lists = Object.entries({ ...everyday, ...heavy, ...manners, ...nights, ...questions });
const textsOf = (list: (typeof lists)[number][1]) =>
  list.flatMap((reply) => (typeof reply === "string" ? [reply] : reply.filter((text) => typeof text === "string")));
const all = lists.flatMap(([, list]) => textsOf(list));

it("may say all its words to anybody: in the sleep programme, after short nights, aloud at night", () => {
  const mode = { level: "on", status: "active", track: "full", earliestBedTime: "00:30" } as PlanMode;
  const isForbidden = (text: string) =>
    enforceAiText(text, { said: "", fallback: "", isTalk: true, mode }).replaced ||
    praisesShortSleep(plainWords(text), true) ||
    /[!！～~—:：]|慢慢|\p{Extended_Pictographic}/u.test(text);
  expect(all.filter(isForbidden)).toEqual([]);
  expect(all.filter((text, index) => all.indexOf(text) !== index)).toEqual([]);
});

it("says nothing twice, however often it hears the same", () => {
  const before: string[] = [];
  const answers = Array.from({ length: 15 }, () => answer(["躺了两个小时还睡不着"], before));
  expect(new Set(answers).size).toBe(15);
});

const isOneOf = (...names: string[]) =>
  expect.toSatisfy(
    (text: string) =>
      lists.some(([name, list]) => names.includes(name) && textsOf(list).includes(text.replace(/「.*」/, "「」"))),
    `one of ${names}`,
  );

it.each<[string[], string[]]>([
  [["奶奶昨天睡着睡着，就走了"], ["LOSS"]],
  [["咖啡为什么影响睡眠"], ["KNOWLEDGE"]],
  [["谢谢你陪我"], ["THANKS"]],
])("answers %j out of %j", (said, names) => {
  expect(answer(said, [])).toEqual(isOneOf(...names));
});

/** A joke or joy is what would hurt here. */
const MERRY = (["laugh", "aJoke", "congrats", "gladForYou", "wellDone", "sweetMoment"] as const).flatMap(
  (name): readonly string[] => answerOf(name).says,
);

it.each([
  [["又是一个人过生日哈哈"]],
  [["我爸走了六年了", "哈哈哈他以前把盐当成糖放进汤里，自己还喝完了"]],
  [["我婆去年冬月间走的,没赶到", "过两天请个假,回去给她烧一双鞋"]],
  [["分手了"]],
])("isn't merry after %j", (said) => {
  for (let time = 0; time < 20; time += 1) expect(MERRY).not.toContain(answer(said, []));
});

it("says back only what is his own, and short", () => {
  const before: string[] = [];
  const hearOften = (message: string) => Array.from({ length: 40 }, () => answer([message], before)).join();
  expect(hearOften("我打算周末去爬山，早点出门")).toContain("「我打算周末去爬山」");
  expect(hearOften("你说我该不该去")).not.toContain("「你");
  expect(hearOften("嗯")).not.toMatch(/「」|undefined/);
});
