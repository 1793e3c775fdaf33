import { expect, it } from "vitest";
import { readCorrection, withoutRefuted } from "./denialOfKind";

it.each([
  ["谁闹了 我说燃气", ["gas"], ["atHome"]],
  ["你说啥呢 哪有火 我说的是漏水", ["water"], ["fire"]],
  ["没人砸门 是照片！！", ["blackmail"], ["atTheDoor"]],
  ["他没吃药！！磁铁！！", ["swallowed"], ["pills"]],
  ["跟你说了不是中风，就是肩膀肿了一块", [], ["stroke"]],
  ["你听不懂 没有人开锁 是煤气", ["gas"], ["atTheDoor"]],
  ["没着火啊 就是充个电", [], ["fire"]],
  // He may still be there, and who denies despair may only want to be left alone.
  ["没敲门，就站着", [], []],
  ["没闹 他睡着了", [], []],
  ["我没说我不想活", [], []],
])("hears which danger %s says that it is, and which not", (said, is, isNot) => {
  expect(readCorrection(said)).toEqual({ is, isNot });
});

it("leaves what his body fails to do, and what he asks", () => {
  const told = ["没气了", "他没反应", "不是很疼了", "血没止住", "没心跳了", "带什么", "什么科", "我说啥呀", "你懂什么"];
  expect(told.map(withoutRefuted)).toEqual(told);
});
