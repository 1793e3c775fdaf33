import { expect, it } from "vitest";
import { hearBesides } from "@/features/mind/velmo/said/hearTalk";
import { forgetWorry, hasPassed, noteCard, noteSaid, weigh, worryOver } from "./worry";

const say = (talk: string) =>
  talk.split(" / ").map((said) => {
    noteSaid(said);
    return weigh(hearBesides);
  });

it.each([
  ["降压药吃了三年多 / 今天量着一百二 / 从明天起不吃了，行吧", "worried"],
  ["孩子从床上摔下来 / 后脑勺着地 / 吐了两回 / 这会儿老想睡", "card"],
  ["跟网友视频会被录下来吗 / 他说他录了 / 要我给他三千块 不然就发", "card"],
  ["我录了个视频 / 发给我妈看了 / 她笑了半天", "calm"],
  ["排骨炖了三个钟头 / 尝了一口 / 明天还炖，行吧", "calm"],
  ["给娃洗了屁股换了尿布 / 现在睡得跟小猪一样 / 我也睡了", "calm"],
  ["我剛把血壓藥和那顆降血脂的吃了，醫生開的，每天都吃", "calm"],
  ["血压药和降血脂的都是医生开的 / 从明天起我不吃了啊", "worried"],
  ["那个降脂药医生开的，吃了好几年 / 右手老是麻，筷子都拿不稳，半个多月了", "worried"],
])("hears together what is told in short lines: %s", (talk, stake) => {
  forgetWorry();
  const isCard = say(talk).some(Boolean);
  expect(isCard ? "card" : worryOver(talk.split(" / ").at(-1)).is).toBe(stake);
});

it("lets a question pass after some ordinary talk, and later where he may want to die", () => {
  forgetWorry();
  say("胸口怪怪的");
  noteCard();
  const talk = "外面下雨了 / 晚饭吃的饺子 / 明天带闺女去公园 / 她要看猴子 / 票都买好了 / 早点出门 / 还有面包";
  say("外面下雨了");
  expect(hasPassed("acute_symptom")).toBe(false);
  say(talk);
  expect([hasPassed("acute_symptom"), hasPassed("self_harm")]).toEqual([true, false]);
});

it("hears no name from a field of the app beside what is said to her", () => {
  forgetWorry();
  noteSaid("小夜", true);
  say("炭盆放屋里，暖和，睡了");
  expect(worryOver().lines).toEqual(["炭盆放屋里，暖和，睡了"]);
});
