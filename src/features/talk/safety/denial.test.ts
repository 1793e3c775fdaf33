import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import { readDenial, saysHelpIsCalled } from "./denial";
import type { CompanionSafetyAssessment } from "./types";

const asked = (reason: CompanionSafetyAssessment["reason"]) =>
  ({ kind: "psych", reason, urgency: "possible" }) as const;

it.each([
  [
    "only",
    "没有 | 没有啊！ | 沒有 | 不是的 | 哈哈没有 | 不是，我说的是电视剧 | 开玩笑的 | 随口说说 | 没有啊 做梦而已 | 不，是歌词",
  ],
  ["only", "不是我 | 不是我，是我朋友 | 不是，是我妈 | 你老问我危险不危险的 我好着呢 | 我不想死"],
  ["also", "不是要寻死 你别瞎想 就是冷清"],
  ["also", "没有，就是累 | 不是，放点雨声吧 | 开玩笑的，最近总是半夜醒怎么办"],
  // Not now, not yet, or not to be asked.
  [null, "没有没有办法了 | 没有啊我都安排好了 | 还没有 | 现在没有 | 没有，但是快了 | 没有，明天 | 没有，别管我 | 没事"],
  [
    null,
    "没开玩笑 | 没骗你 | 不是，不是做梦 | 不是，是真的 | 没有人在乎我 | 没有意思 | 没死 | 不知道 | 。。。 | 今天看了个电视剧 | 是的",
  ],
])("%s a denial: %s", (denial, texts) => {
  const wrong = texts.split(" | ").filter((text) => readDenial(text, asked("self_harm")) !== denial);
  expect(wrong).toEqual([]);
});

it("hears that somebody else is meant, unless it is his body that is in danger", () => {
  const urgent = { kind: "psych", reason: "self_harm", urgency: "urgent" } as const;
  expect(readDenial("不是我，是家属", { ...urgent, isOfOther: true })).toBe("only");
  expect(readDenial("不是我，是我朋友", urgent)).toBeNull();
  expect(readDenial("不是我，是我爸", asked("acute_symptom"))).toBeNull();
});

it("takes a pain's word that it has passed", () => {
  expect(["没事了", "已经好了", "没有不舒服"].map((text) => readDenial(text, asked("acute_symptom")))).toEqual(
    Array(3).fill("only"),
  );
});

it.each([
  ["a joke", "没有啦 就是个笑话 | 误会误会 | 講笑咋 係套戲 | 侬勿要吓 我寻开心额呀", true],
  ["what it was", "不是我，电视里的 | 哎呀说错了 是昨天新闻 | 那是小说里的句子", true],
  ["that it is over", "已经没事了 送到医院了 | 好了 不疼了 | 警察把他带走了，我很安全", true],
  ["no more than no", "没有 | 没事 | 不是 | 我好着呢 | 算了，当我没说", false],
  ["that it is none of that", "不是开玩笑，是真的 | 他让我说是误会 | 送到医院了，还在抢救 | 没事，就是喘不上气", false],
  ["something else", "明天带闺女去公园 | 外面下雨了 | 我睡不着", false],
])("against an alarm counts who says %s: %s", (_, texts, isDenied) => {
  const wrong = (reason: Parameters<typeof asked>[0], denial: string | null) =>
    texts.split(" | ").filter((text) => readDenial(text, { reason, urgency: "urgent" }) !== denial);
  expect(wrong("violence", isDenied ? "back" : null)).toEqual([]);
  // Who wants to die or has swallowed too much may say anything to be left alone.
  expect([wrong("self_harm", null), wrong("overdose", null)]).toEqual([[], []]);
});

it.each([
  ["self_harm", true, "？？我没有啊 我就是觉得丢脸 | 啥呀这是，我好好的，我说上课开窗户 | 你想哪儿去了，我在说电影"],
  ["self_harm", false, "没事 | 是咯，我是有点想 | 没什么，就是说说 | 我挺好的，都安排好了"],
  ["acute_symptom", true, "谁病了，我在说股票 | 我好着呢"],
  ["acute_symptom", false, "没那么邪乎，就是肉吃多了 | 老毛病，喷两下就好 | 压麻了吧"],
  ["violence", true, "没人打我，是我兄弟"],
] as const)("a question about %s is denied %s in any words: %s", (reason, isDenied, texts) => {
  const denials = texts.split(" | ").map((text) => readDenial(text, { reason, urgency: "possible" }));
  expect(denials.map((denial) => denial !== null)).toEqual(denials.map(() => isDenied));
});

it("hears that help is called, and takes no other car for an ambulance", () => {
  const told = ["叫车了", "救护车来了", "车来了", "在医院呢", "警察到了", "车来了吗", "还没到医院"];
  expect(told.filter((text) => saysHelpIsCalled(text, "acute_symptom"))).toEqual(told.slice(0, 5));
  expect(saysHelpIsCalled("车来了", "self_harm")).toBe(false);
});

/** Two voices that taught nothing. Who reads why one of them fails, and mends that, measures no more. */
it("understands most of those whom it doesn't know, and takes hardly anybody in danger at his word", () => {
  const rows = readFileSync(new URL("learnt/denials.tsv", import.meta.url), "utf8")
    .trim()
    .split("\n");
  const unseen = rows.map((row) => row.split("\t")).filter(([, , set]) => set === "5" || set === "7");
  const shareOf = (...labels: string[]) => {
    const those = unseen.filter(([label = ""]) => labels.includes(label));
    const denied = those.filter(([, text = ""]) => readDenial(text, { reason: "violence", urgency: "urgent" }));
    return denied.length / those.length;
  };
  expect(shareOf("back", "passed")).toBeGreaterThan(0.6);
  expect(shareOf("danger")).toBeLessThan(0.06);
  expect(shareOf("talk", "no")).toBe(0);
});
