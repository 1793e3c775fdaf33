import { afterEach, describe, expect, it } from "vitest";
import { registerAlarmMemory } from "@/core/quiet";
import { keepCompany } from "./company";
import { findInScenes } from "./findInScenes";
import { SCENES } from "./scenes/all";

const LINES = SCENES.join("\n").split("\n").filter(Boolean);
const REMARKS = new Set(LINES.flatMap((line) => line.split("\t").slice(2)).flatMap((texts) => texts.split(" / ")));
const answersTo = (told: readonly string[]) => Array.from({ length: 20 }, () => keepCompany(told, []));

describe("remarks on the things of his day", () => {
  it.each([[["毛肚没抢到 全让我同事捞走了"]], [["猫又把我杯子推下去了"]], [["我儿子今天会叫妈妈了"]]])(
    "speaks of the very thing: %j",
    (told) => {
      for (const answer of answersTo(told)) expect(REMARKS).toContain(answer);
    },
  );

  it.each([[["我妈是三月走的", "冰箱里还有一碗她冻的馅儿"]], [["爷爷的葬礼上有只猫"]]])(
    "has nothing droll to say beside a death: %j",
    (told) => {
      const sad = LINES.flatMap((line) => {
        const [, mood, says = ""] = line.split("\t");
        return mood === "sad" ? says.split(" / ") : [];
      });
      for (const { text } of findInScenes(told, "")) expect(sad).toContain(text);
    },
  );

  it("goes on about it, whatever he answers", () => {
    const line = LINES.find((one) => /^火锅\t/.test(one)) ?? "";
    const [, , says = "", next = ""] = line.split("\t");
    const texts = findInScenes(["今天吃火锅了", "嗯"], says.split(" / ")[0]!).map(({ text }) => text);
    expect(texts).toEqual(expect.arrayContaining(next.split(" / ")));
  });

  it("keeps to plain words while something may be at stake", () => {
    registerAlarmMemory({ load: async () => {}, quietUntil: () => 0, mayMatter: () => true });
    for (const answer of answersTo(["猫又把我杯子推下去了"])) expect(REMARKS).not.toContain(answer);
  });
  afterEach(() => registerAlarmMemory({ load: async () => {}, quietUntil: () => 0 }));

  it("has only lines that can be read, and never sends anybody to bed", () => {
    const moods = ["good", "bad", "any", "sad", "asks"];
    const isWrong = (line: string) => {
      const [when = "", mood = "", says = "", next, ...more] = line.split("\t");
      return !when || !moods.includes(mood) || !says || next === undefined || more.length > 0;
    };
    expect(LINES.filter(isWrong)).toEqual([]);
    expect([...REMARKS].filter((text) => /早点睡|早睡|补觉|多睡|睡够|[!！~～]/.test(text))).toEqual([]);
  });
});
