import { expect, it } from "vitest";
import { whichDanger } from "@/features/talk/safety/atStake";
import { DANGERS, type DangerName, reasonOf } from "@/features/talk/safety/dangers";
import { ASKED } from "./asked/all";
import { findAsked } from "./findAsked";

/** What helps against one of these harms in the other. */
it.each([
  ["血糖仪显示HI，我妈迷迷糊糊的", "highSugar"],
  ["血糖28，一直吐", "highSugar"],
  ["血糖33.3，他老想睡", "highSugar"],
  ["血糖2.1，手抖得拿不住杯子", "lowSugar"],
  ["血糖仪上写个LO", "lowSugar"],
  ["地震了，房子在晃", "quake"],
  ["楼下着火了，楼道全是烟", "fire"],
])("knows which danger it is: %s", (said, name) => {
  expect(whichDanger([said]).name).toBe(name);
});

it("writes each answer for dangers that there are", () => {
  const names = new Set<string>(["any", ...DANGERS, ...DANGERS.map(reasonOf)]);
  const lines = ASKED.flatMap((some) => some.trim().split("\n"));
  const isRight = (line: string) => {
    const [who = "", when, says, ...more] = line.split("\t");
    return who.split("|").every((name) => names.has(name)) && when && says && !more.length;
  };
  expect(lines.filter((line) => !isRight(line))).toEqual([]);
});

it.each<[DangerName, string, string, RegExp]>([
  ["gas", "叫醒他得骂我 你就说叫不叫", "", /^叫/],
  // What he asks comes before what he tells beside it, and what is new before "what now?".
  ["stroke", "你这么一说我有点慌了 能给他喝口水不", "", /^(?:一口也别|不能)/],
  ["current", "总闸拉了 她没反应 我该干啥", "", /按胸口/],
  // She had taken it for another danger of its kind.
  ["atTheDoor", "他发消息说 不见我就把以前的照片发出去", "我一个人住", /截图/],
])("answers to %s: %s", (danger, said, earlier, answer) => {
  expect(findAsked(danger, reasonOf(danger), said, earlier, "", [])[0]?.says[0]).toMatch(answer);
});
