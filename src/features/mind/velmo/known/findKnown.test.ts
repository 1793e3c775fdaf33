import { describe, expect, it } from "vitest";
import { readWhen } from "../said/when";
import { KNOWN } from "./all";
import { findKnown } from "./findKnown";

describe("plain questions", () => {
  it.each([
    [["泡脚水多热合适"], "四十度"],
    [["给娃泡脚", "水多热"], "三十七八度"],
    [["刚买了个睡眠戒指，说我深睡才52分钟，这正常吗"], "正常"],
    [["床前明月光的下一句"], "疑是地上霜"],
    [["今天泡脚了，水真热"], null],
    [["你说我要不要先跟她说话"], null],
  ])("finds to %s what she knows of it", (told, answer) => {
    const found = findKnown(told);
    if (answer) expect(found).toContain(answer);
    else expect(found).toBeNull();
  });

  it("says why to who asks on, and nothing twice", () => {
    const known = findKnown(["宝宝会做梦吗"]) ?? "";
    expect(findKnown(["宝宝会做梦吗", "真的假的"], [known])).not.toBe(known);
    expect(findKnown(["宝宝会做梦吗"], [known])).not.toBe(known);
  });

  it("has words to find each line by, and an answer that fits a sleepy eye", () => {
    const odd = KNOWN.flatMap(({ lines }) => lines.split("\n")).filter((line) => {
      const [when = "", says = "", ...why] = line.split("\t");
      const isTopic = !line.includes("\t");
      return !isTopic && (!readWhen(when).words.length || !says || why.length > 1 || line.includes("…\t"));
    });
    expect(odd).toEqual([]);
  });
});
