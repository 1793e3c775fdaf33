/*
 * Types into a field stroke by stroke through `fitTyped`. The first table looks at what the field
 * shows and counts, the second at `whole`, which keeps what had no room.
 */
import { expect, it } from "vitest";
import { fitTyped, untouched } from "./fitTyped";

/** What stands in the field after the last stroke, and what then counts of it. */
it.each([
  ["blanks", "", ["　累 "], "　累 ", "　累 "],
  ["pinyin of an iPhone", "", ["xiao\u2006yue", "xiao\u2006yue\u2006liang"], "xiao\u2006yue\u2006liang", "xiaoy"],
  ["pinyin that has room", "", ["yue\u2006l"], "yue\u2006l", "yuel"],
  ["what the pinyin became", "", ["xiao\u2006yue\u2006liang", "小月亮"], "小月亮", "小月亮"],
  ["a keyboard with nine keys", "我的", ["我的➒➍➋➏"], "我的➒➍➋➏", "我的➒➍➋"],
  ["too many characters", "我的小月", ["我的小月liangwan", "我的小月亮弯弯"], "我的小月亮", "我的小月亮"],
  ["pinyin in a full field", "我的小月亮", ["我的小月亮w"], "我的小月亮w", "我的小月亮"],
  ["characters too many before pinyin", "我的小月", ["我的小月亮弯wan"], "我的小月亮wan", "我的小月亮"],
  ["characters in the midst of others", "我的月亮", ["我的xiaoyuan月亮", "我的小圆月亮"], "我的小月亮", "我的小月亮"],
  ["a long foreign word, and the next one", "", ["Velmora", "Velmora "], "Velmo", "Velmo"],
  ["an emoji that finds half its room", "我的月亮", ["我的月亮🌙"], "我的月亮", "我的月亮"],
  ["a word taken out of a text from elsewhere", "早上好我的小月亮", ["好我的小月亮"], "好我的小月亮", "好我的小月亮"],
])("%s", (_name, before, strokes, shown, counted) => {
  // Each stroke is the field's full text, fitted against the state the former one left. After
  // "我的小月", "我的小月亮弯wan" has room for "亮" only: "弯" is cut, and "wan" stays shown but uncounted.
  const typed = strokes.reduce((field, stroke) => fitTyped(field, stroke, 5), untouched(before));
  expect(typed).toMatchObject({ shown, counted });
});

/**
 * Ten characters, exactly the length used below: what is typed behind them finds no room.
 */
const FULL = "每天都这样熬，真的撑";
it.each([
  ["pasted at once", ["每天都这样熬，真的撑不下去，不想活了"], "每天都这样熬，真的撑不下去，不想活了"],
  ["pasted into the midst", [FULL, "每天都这样熬，不想活了，真的撑"], "每天都这样熬，不想活了，真的撑"],
  [
    "typed on in a full field",
    [FULL, `${FULL}不xiang`, `${FULL}想`, `${FULL}huo\u2006le`, `${FULL}活了`],
    `${FULL}不想活了`,
  ],
  ["left as letters", [FULL, `${FULL}help\u2006me`], `${FULL}helpme`],
  ["while a word before it changes", [`${FULL}不想活了`, "天天都这样熬，真的撑"], "天天都这样熬，真的撑不想活了"],
  ["taken back", [`${FULL}不想活了`, "每天都这样熬，真的", "每天都这样熬，真的累"], "每天都这样熬，真的累"],
  ["taken out whole", [`${FULL}不想活了`, "", "好"], "好"],
])("remembers what has no room, %s", (_name, strokes, whole) => {
  // The strokes no longer contain what was cut, so the state must carry it: "不" and "想" gather in
  // `beyond`, and "活了" lands behind them in `whole`.
  const typed = strokes.reduce((field, stroke) => fitTyped(field, stroke, 10), untouched(""));
  expect(typed.whole).toBe(whole);
});
