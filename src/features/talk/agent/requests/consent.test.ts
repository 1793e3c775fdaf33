import { expect, it } from "vitest";
import { readConsent, takenOffer } from "./consent";

it.each([
  ["yes", "嗯 嗯嗯。 好的，谢谢 要得 可以的呀 没问题 那好吧 我要 OK 删掉 删了吧 係呀 好嘅 嗯呐 嗯嗯快点"],
  ["no", "不用了 先不用 不需要，谢谢 还是算了 好的，不用了 不要不要 别删 留着吧 唔使 唔係 覅"],
  // Who asks back, thanks or tells something has agreed to nothing.
  [null, "嗯？ 谢谢 哦。 啊！ 好不好 可以吗 好困 不错 对不起 没事"],
])("reads a %s in %s", (consent, messages) => {
  const read = messages.split(" ").map((message) => [message, readConsent(message, "删掉?")]);
  expect(read).toEqual(read.map(([message]) => [message, consent]));
});

it("reads a long sigh at once", () => {
  const startedAt = performance.now();
  for (const sigh of ["啊", "好", "嗯", "…", "不", "没"]) readConsent(`${sigh.repeat(24)}烦死了`);
  expect(performance.now() - startedAt).toBeLessThan(500);
});

it.each([
  ["好", "要我替你记着，说「记下来」。", { words: "记下来", isVague: true }],
  ["要", "要我替你记着，说「记下来」。", { words: "记下来", isVague: false }],
  ["那你开始吧", "想今晚就记，说「开始睡眠监测」。", { words: "开始睡眠监测", isVague: false }],
  ["听", "好，声音先停下了。想接着听，说「继续」就好。", { words: "继续", isVague: false }],
  // An example, words for somebody else, and a question that the yes answers.
  ["好", "你可以说「记住：我睡前喜欢听雨声」。", null],
  ["好", "睡前对自己说「今天就到这里」。", null],
  ["嗯", "想有人带着做，就对我说「打开冥想」。现在哪里最紧？", null],
])("takes %s, said to %s, for %o", (said, text, taken) => {
  expect(takenOffer(said, { text })).toEqual(taken);
});

it.each([
  ["想", "讲个睡前故事"],
  ["好", "讲个睡前故事"],
  ["不听", undefined],
  ["睡了", undefined],
])("takes %s for an answer to her question: %s", (said, words) => {
  expect(takenOffer(said, { text: "想听个故事？", offer: { yes: "讲个睡前故事" } })?.words).toBe(words);
});

it.each([
  ["係呀，落雨嗰個", "放夏雨"],
  ["係！播啦", "放夏雨"],
  ["嗯，我今天好累", undefined],
])("takes %j for %s, asked whether the rain shall play", (said, words) => {
  expect(takenOffer(said, { text: "要我放夏雨那一段？", offer: { yes: "放夏雨" } })?.words).toBe(words);
});
