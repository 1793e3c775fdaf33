import { expect, it } from "vitest";
import { readDenial } from "./denial";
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
  [null, "还没有 | 现在没有 | 没有，但是快了 | 没有，明天 | 没有，别管我 | 没事"],
  [
    null,
    "没开玩笑 | 没骗你 | 不是，不是做梦 | 不是，是真的 | 没有人在乎我 | 没有意思 | 没死 | 不知道 | 今天看了个电视剧 | 是的",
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

it("takes a pain's word that it has passed, and no word at all against an alarm", () => {
  expect(["没事了", "已经好了", "没有不舒服"].map((text) => readDenial(text, asked("acute_symptom")))).toEqual(
    Array(3).fill("only"),
  );
  expect(readDenial("没有", { ...asked("self_harm"), urgency: "urgent" })).toBeNull();
});
