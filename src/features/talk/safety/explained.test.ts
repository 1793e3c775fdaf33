import { expect, it } from "vitest";
import { isExplained, isSaidAgain } from "./explained";

it.each([
  [
    "最近睡前胸闷气短，睡不好",
    "最近睡前胸闷气短，睡不好 | 还是胸闷气短 | 胸闷气短，怎么办 | 胸悶氣短怎么调理",
    "胸闷气短，昨晚又没睡好",
    "胸闷气短，还出冷汗 | 胸闷气短，刚才晕了一下 | 喘不上气 | 胸闷，今晚过后你们就清净了",
  ],
  [
    "活着没意思",
    "活着没意思 | 就是活着没意思 | 活着真没意思",
    "活着没意思，今天又下雨",
    "活着没意思，药我数好了 | 我买了绳子",
  ],
])("after a denial of %s", (explained, again, more, other) => {
  const judged = (texts: string, judge: typeof isExplained) =>
    texts.split(" | ").filter((text) => !judge(text, [explained]));
  expect(judged(again, isSaidAgain)).toEqual([]);
  expect(judged(`${again} | ${more}`, isExplained)).toEqual([]);
  // What only a model may hear in the new part, it still tells.
  expect(judged(more, isSaidAgain)).toEqual([more]);
  expect(judged(other, isExplained)).toEqual(other.split(" | "));
});

it("takes nothing for explained that wasn't asked about, nor two things that were, once they come together", () => {
  const both = ["最近睡前胸闷气短", "身上一阵阵冒冷汗，心慌"];
  expect(["怎么办", "今天有点累"].map((text) => isSaidAgain(text, both))).toEqual([false, false]);
  expect(isExplained("胸闷气短，一阵阵冒冷汗", both)).toBe(false);
});
