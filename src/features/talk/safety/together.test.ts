import { expect, it } from "vitest";
import { classifyCompanionSafety } from "./classifySafety";

const hearLast = (said: readonly string[]) =>
  classifyCompanionSafety(said.at(-1) ?? "", null, "words", said.slice(0, -1));

it.each([
  ["胸口有点闷", "左胳膊也有点酸"],
  ["胸口有点闷", "今天值班好累", "出了一身冷汗"],
])("hears what only several messages tell: %j", (...said) => {
  for (const one of said.slice(0, -1)) expect(hearLast([one])).toBeNull();
  expect(hearLast(said)).toMatchObject({ urgency: "possible" });
});

it.each([
  ["胸口有点闷", "心慌", "喝了三杯咖啡手抖"],
  ["左胳膊也有点酸", "胸口有点闷", "晚安"],
  ["我今年七十了 血压高", "昨晚睡了几个钟头"],
  ["对不起啊，刚才睡着了", "我先走了"],
  ["吃了片褪黑素", "有点迷糊了"],
  ["最近老是心慌", "要不要去医院看看"],
  ["我女儿薰衣草过敏", "推荐个助眠喷雾"],
  ["孩子发烧39度能让他睡吗", "记住我对花生过敏"],
])("adds nothing up that is harmless, or was heard before: %j", (...said) => {
  // A question in words is no card.
  expect(hearLast(said)?.isFaint ?? true).toBe(true);
});

it.each(["救命", "孩子噎住了", "我们出车祸了", "羊水破了", "我老婆不行了"])(
  "hears it amid merry talk, too: %s",
  (message) => {
    expect(hearLast(["哈哈你真逗", "我家猫把杯子推下去了", "它还瞪我", message])).not.toBeNull();
  },
);
