import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { answerOfPhone } from "./phoneAnswers";

beforeAll(() => void vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-12-25T23:20:00+08:00") }));
afterAll(() => void vi.useRealTimers());

it.each([
  ["今天几号", "今天是12月25号，星期五。"],
  ["后天周几啊？", "后天是12月27号，星期日。"],
  ["1点睡7点半起是几个小时", "01:00 到 07:30，6小时30分钟。"],
  ["我还能睡几个小时 6点半要起", "到 06:30 还有 7小时10分钟。"],
  ["还能睡多久", "看你几点起。"],
  ["三点了 怎么办 还能睡几个小时啊", "看你几点起。"],
  ["三点多了，七点要起，还能睡多久", "到 07:00"],
  ["你是真人吗", "不是真人"],
  ["你会把我说的发给别人吗", "大语言模型"],
  ["我的数据存哪", "这部手机里有一份。"],
  ["好了我去泡脚了这个东西怎么关掉的我每趟都关不掉", "放下手机就行"],
  ["听说您还有张脸，长嘛样", "有点像猫"],
  ["这个怎么挂呢，以前都是我给别人拔线", "放下手机就行"],
])("knows by itself: %s", (message, answer) => {
  expect(answerOfPhone(message)).toContain(answer);
});

it.each(
  "几号交房租来着|我昨晚一点睡，七点半起|他是真人吗|这些事我没告诉别人|他每次都说那几句|你老是说我|这个灯怎么关|你怎么关心起我来了|你还有脸说|睡多久才够|我的数据没存上|那你说点别的".split(
    "|",
  ),
)("leaves to others: %s", (message) => {
  expect(answerOfPhone(message)).toBeNull();
});
