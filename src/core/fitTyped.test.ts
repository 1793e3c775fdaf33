import { expect, it } from "vitest";
import { fitTyped } from "./fitTyped";

/** What stands in the field after each stroke, and what then counts of it. */
it.each([
  ["pinyin of an iPhone", "", ["xiao\u2006yue", "xiao\u2006yue\u2006liang"], "xiao\u2006yue\u2006liang", "xiaoy"],
  ["pinyin that has room", "", ["yue\u2006l"], "yue\u2006l", "yuel"],
  ["what the pinyin became", "", ["xiao\u2006yue\u2006liang", "小月亮"], "小月亮", "小月亮"],
  ["a keyboard with nine keys", "我的", ["我的➒➍➋➏"], "我的➒➍➋➏", "我的➒➍➋"],
  ["too many characters", "我的小月", ["我的小月liangwan", "我的小月亮弯弯"], "我的小月亮", "我的小月亮"],
  ["pinyin where no character has room", "我的小月亮", ["我的小月亮w"], "我的小月亮", "我的小月亮"],
  ["characters in the midst of others", "我的月亮", ["我的xiaoyuan月亮", "我的小圆月亮"], "我的小月亮", "我的小月亮"],
  ["a long foreign word, and the next one", "", ["Velmora", "Velmora "], "Velmo", "Velmo"],
  ["an emoji that finds half its room", "我的月亮", ["我的月亮🌙"], "我的月亮", "我的月亮"],
  ["a word taken out of a text from elsewhere", "早上好我的小月亮", ["好我的小月亮"], "好我的小月亮", "好我的小月亮"],
])("%s", (_name, before, strokes, shown, counted) => {
  let fitted = { shown: before, counted: before };
  for (const typed of strokes) fitted = fitTyped(fitted.counted, typed, 5);
  expect(fitted).toEqual({ shown, counted });
});
