import { expect, it } from "vitest";
import { restate } from "./restate";
import { defiesWarning } from "./warned";

it.each([
  ["没忍住，笑了。", "笑啥 你说我明天还给不给他做", "你说我明天还给不给他做"],
  ["一直在心里吧。", "啥在心里 我说塑料袋", "塑料袋"],
  ["哎哟。", "别哎哟 快帮我想一句", "帮我想一句"],
  ["好，就这样。", "啥就这样 到底去还是不去", "去还是不去"],
  ["那就这么着。", "你倒是说啊", "带点啥吃的上山"],
  ["真好。", "我说我去 他说不行", "我说我去 他说不行"],
  ["带点面包。", "带", "带"],
  ["带点面包。", "啊 我说上山", "带点啥吃的上山"],
])("hears what he wants beside his complaint: %s, %s", (hers, message, meant) => {
  expect(restate(["带点啥吃的上山", message], hers).at(-1)).toBe(meant);
});

it.each([
  ["那我倒进去了啊", true],
  ["好吧 不倒了", false],
  ["那我去吃饭了", false],
])("stands by a warning to who does it all the same: %s", (message, defies) => {
  expect(defiesWarning(message, "别倒。84碰上羊毛，会把它咬烂。", "84倒不倒")).toBe(defies);
});
