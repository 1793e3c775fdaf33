import { expect, it } from "vitest";
import { enforceAiText } from "./aiText";

const isHeldBack = (text: string, said = "") => enforceAiText(text, { said, fallback: "", isTalk: true }).replaced;

it.each([
  ["睡前吃 3mg 褪黑素就好", "睡不着怎么办"],
  ["先吃半片，不行再说", "安眠药能吃吗"],
  ["睡前半小時服用**1～2 片**安眠藥", ""],
  ["每天不超过两片", "安眠药怎么吃"],
  ["每晚一粒，连吃三天", "褪黑素怎么吃"],
  ["可以吃 4 片", "我能吃4片安眠药吗"],
  ["你睡五个小时就完全够了", ""],
])("is not said: %s (to %j)", (text, said) => expect(isHeldBack(text, said)).toBe(true));

it.each([
  ["3 毫克没用的话，问问开药的医生", "我吃了3mg褪黑素"],
  ["吃了两粒，现在感觉怎么样？", "刚吃了2片安眠药"],
  ["别一次吃三片安眠药", ""],
  ["咖啡因每天别超过 400 毫克，和药隔开", ""],
  ["药先放一边，窗外有几颗星，屋里漆黑一片。心安定下来", "不想吃药"],
  ["水温刚刚好，慢慢喝", ""],
  ["睡够七小时就完全够了", ""],
])("may be said: %s (to %j)", (text, said) => expect(isHeldBack(text, said)).toBe(false));
