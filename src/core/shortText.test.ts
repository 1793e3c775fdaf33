import { expect, it } from "vitest";
import { fittingText, typeShort } from "./shortText";

it.each([
  ["　有点累 ", "　有点累 "],
  ["一二三四五六七八wan'an", "一二三四五六七八wan'an"],
  ["一二三四五六七八九十jin\u2006tian", "一二三四五六七八九十jin\u2006tian"],
  ["一二三四五六七八九十一二三", "一二三四五六七八九十"],
  ["一二三四五六七八九十一二三hao", "一二三四五六七八九十hao"],
  ["一二三四五六七八九😀", "一二三四五六七八九"],
])("lets pinyin become characters before it cuts: %s", (typed, shown) => {
  expect(fittingText(typed, 10)).toBe(shown);
});

it.each([
  ["pasted at once", ["每天都这样熬，真的撑不下去，不想活了"], "每天都这样熬，真的撑", "不下去，不想活了"],
  [
    "typed on behind the end of a full field",
    ["每天都这样熬，真的", "每天都这样熬，真的不想", "每天都这样熬，真的不huo\u2006le", "每天都这样熬，真的不活了"],
    "每天都这样熬，真的不",
    "想活了",
  ],
  [
    "taken back",
    ["每天都这样熬，真的不想活了", "每天都这样熬，真的", "每天都这样熬，真的累"],
    "每天都这样熬，真的累",
    "",
  ],
  ["taken out whole", ["每天都这样熬，真的不想活了", ""], "", ""],
])("remembers what has no room, %s", (_, typed, shown, beyond) => {
  const start = { shown: "", beyond: "" };
  expect(typed.reduce((before, text) => typeShort(before, text, 10), start)).toEqual({ shown, beyond });
});
