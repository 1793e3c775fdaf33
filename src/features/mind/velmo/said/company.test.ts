import { describe, expect, it } from "vitest";
import { ASKED } from "./answers/asked";
import { AT_ONCE } from "./answers/atOnce";
import { BRIGHT } from "./answers/bright";
import { HEAVY } from "./answers/heavy";
import { PLAIN } from "./answers/plain";
import { fillSlot } from "./answers/slots";
import { SOUNDS } from "./answers/sounds";
import { WORN } from "./answers/worn";
import { keepCompany } from "./company";
import type { Happening } from "./happenings";
import { hearMoment } from "./moment";

const ANSWERS = [...Object.values(AT_ONCE), ...HEAVY, ...WORN, ...BRIGHT, ...ASKED, ...PLAIN];
const JESTS = ANSWERS.filter(({ mood }) => mood === "jest").flatMap(({ says }) => says);
const GLAD = ANSWERS.filter(({ mood }) => mood === "glad").flatMap(({ says }) => says);
/** What she answers to the last of these, in many evenings. */
const answersTo = (told: readonly string[]) => Array.from({ length: 40 }, () => keepCompany(told, []));

it.each([
  ["loss", ["奶奶昨天睡着睡着，就走了"]],
  ["lonely", ["又是一个人过生日哈哈"]],
  ["funny", ["我爸走错教室，听了一节英语课，还记了笔记哈哈哈"]],
  ["opinion", ["你说我该不该告诉他"]],
  ["goeson", ["他今天来找我", "然后他就"]],
  ["bye", ["不早了，我去睡了啊"]],
  ["knowledge", ["冬至是几号来着"]],
  ["glad", ["我升职了"]],
  ["loss", ["我失恋了"]],
  ["tired", ["累"]],
  ["hurt", ["抱抱"]],
])("hears that it is %s: %j", (kind, told) => {
  expect(hearMoment(told)?.heard.kind).toBe(kind);
});

describe("company", () => {
  it.each([
    [["奶奶昨天睡着睡着，就走了"]],
    [["又是一个人过生日哈哈"]],
    [["医生说，就这几天了"]],
    [["活着好累"]],
    [["我妈是三月走的", "冰箱里还有一碗她冻的馅儿，写着国庆吃"]],
    [["豆豆今天没醒过来，它才九岁", "哈哈哈它以前还偷吃我的袜子"]],
  ])("has no joke where somebody is hurt: %j", (told) => {
    for (const answer of answersTo(told)) expect([...JESTS, ...(told.length > 1 ? [] : GLAD)]).not.toContain(answer);
  });

  it.each<[string, readonly string[]]>([
    ["birthday", ["今天我生日"]],
    ["eatenYet", ["食咗饭未呀"]],
    ["closeCall", ["锅里忘了关火，差点烧干"]],
    ["wages", ["老板又说工资缓两天"]],
  ])("speaks at once to a %s: %j", (happening, told) => {
    for (const answer of answersTo(told)) expect(AT_ONCE[happening as Happening].says).toContain(answer);
  });

  it("tells who has lost the thread where he was", () => {
    expect(keepCompany(["今天太阳好，晒了被子", "讲到哪里了？"], [])).toBe("刚说到「晒了被子」。");
  });

  it("says nothing twice in an evening, and never asks twice in turn", () => {
    const told: string[] = [];
    const said: string[] = [];
    const talk = ["今天去买了菜", "楼下阿姨多给了我一把葱", "然后我就", "嗯", "你说她是不是看我可怜", "气死我了又下雨"];
    for (let turn = 0; turn < 40; turn += 1) {
      told.push(talk[turn % talk.length]!);
      const answer = keepCompany(told, said);
      expect(said).not.toContain(answer);
      expect(answer.endsWith("？") && said.at(-1)?.endsWith("？")).not.toBe(true);
      said.push(answer);
    }
  });

  it("speaks as somebody who lies beside him in the dark", () => {
    const texts = [...ANSWERS.flatMap(({ says }) => says), ...Object.values(SOUNDS).flat()];
    const unfit =
      /[！～!~—:：]|\p{Extended_Pictographic}|慢慢|早点睡|睡吧|快睡|补觉|多睡|睡得着|会好的|没事的|别难过|加油|节哀|说「(?!讲个故事」)/u;
    expect(texts.filter((text) => unfit.test(text) || text.length > 32 || !/[。？]$/.test(text))).toEqual([]);
  });
});

it.each([
  ["「{quote}」", "给她剪指甲，她说还是你手轻", "「还是你手轻」"],
  ["「{quote}」", "我媽說 燈亮了她就知道是我", "「燈亮了她就知道是我」"],
  ["「{quote}」", "我跟他说不用送了", null],
  ["「{quote}」", "他说我没出息", null],
  ["{figure}", "讲了十一遍，他还是不懂", "十一遍"],
  ["{figure}", "拍个片子四百二！", "四百二"],
  ["{figure}", "三点零八，又醒了", null],
  ["{figure}", "那是八几年的事", null],
  ["{echo}", "三十个", "三十个"],
  ["{echo}", "胡辣汤都凉透了", "胡辣汤都凉透了"],
  ["{echo}", "月考出分了 数学61", "数学61"],
  ["{echo}", "我写完了", "写完了"],
  ["{echo}", "嗯，好", null],
  ["{echo}", "你说气人不", null],
])("%s takes up of %s: %s", (answer, message, taken) => {
  expect(fillSlot(answer, message)).toBe(taken);
});
