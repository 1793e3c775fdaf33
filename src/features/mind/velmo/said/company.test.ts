import { describe, expect, it } from "vitest";
import { ADVICE } from "./answers/advice";
import { HER_VIEW, inHisWords } from "./answers/herView";
import { ANSWER_NAMES, type AnswerName, answerOf } from "./answers/menu";
import { SAD, SHORT, SOFT } from "./answers/sounds";
import { findWhatCounts } from "./answers/takeUp";
import { keepCompany } from "./company";
import { hearMoment } from "./moment";

const withMood = (mood: string) =>
  ANSWER_NAMES.map(answerOf).flatMap((answer) => (answer.mood === mood ? answer.says : []));
const JESTS = withMood("jest");
const GLAD = withMood("glad");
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

  it.each<[AnswerName, readonly string[], AnswerName?]>([
    ["birthday", ["今天我生日"]],
    ["neverEat", ["食咗饭未呀"], "livesOnPower"],
    ["tooDear", ["猪肉又涨价了"], "againThat"],
    ["freshLoss", ["我妈昨天走了"]],
    ["goOn", ["我跟你讲件事"], "halfSaid"],
    ["cantSleep", ["翻来翻去睡不着"]],
    ["notThat", ["算了，不说这个了"]],
    ["stayWithMe", ["抱抱"]],
    ["noBody", ["你有妈妈吗"], "noFamily"],
  ])("answers with %s: %j", (name, told, other = name) => {
    for (const answer of answersTo(told)) expect([...answerOf(name).says, ...answerOf(other).says]).toContain(answer);
  });

  it.each([
    [
      ["今天跑了四十三单", "有个小区电梯坏了 十七楼 我爬上去的", "等下 我开个门", "刚才说到哪了"],
      "说到「我爬上去的」。",
    ],
    [["今天跑了四十三单", "我走神了，你说到哪了"], null],
    [["我说到哪了"], null],
  ])("reminds who has lost his thread of his own words: %j", (told, words) => {
    if (words) expect(answersTo(told)).toContain(words);
    else expect(answersTo(told).join()).not.toContain("说到「");
  });

  it("says no answer twice in an evening, and never asks twice in turn", () => {
    const told: string[] = [];
    const said: string[] = [];
    const talk = ["今天去买了菜", "楼下阿姨多给了我一把葱", "然后我就", "嗯", "你说她是不是看我可怜", "气死我了又下雨"];
    const sounds: readonly string[] = [...SAD.says, ...SHORT, ...SOFT];
    for (let turn = 0; turn < 40; turn += 1) {
      told.push(talk[turn % talk.length]!);
      const answer = keepCompany(told, said);
      expect(answer).not.toBe(said.at(-1));
      if (!sounds.includes(answer)) expect(said).not.toContain(answer);
      expect(answer.endsWith("？") && said.at(-1)?.endsWith("？")).not.toBe(true);
      said.push(answer);
    }
  });

  it("speaks as somebody who lies beside him in the dark", () => {
    const texts = [...ANSWER_NAMES.flatMap((name) => answerOf(name).says), ...SAD.says, ...SHORT, ...SOFT];
    const unfit =
      /[！～!~—:：]|\p{Extended_Pictographic}|慢慢|早点睡|睡吧|快睡|补觉|多睡|睡得着|会好的|别难过|加油|节哀/u;
    expect(texts.filter((text) => unfit.test(text) || text.length > 16 || !/[。？]$/.test(text))).toEqual([]);
  });
});

it.each([
  ["惯了，跑了十八年了", "十八年了。"],
  ["外头发电机又停了 黑漆漆的", "黑漆漆的啊。"],
  ["三十个", undefined],
  ["嘻嘻，嘿嘿", undefined],
])("says back to him what counts, and never a whole message: %s", (message, taken) => {
  expect(findWhatCounts(message)?.text).toBe(taken);
});

it.each([
  ["喝了点酒，开车回去还是叫代驾"],
  ["发烧了", "去医院还是再等等"],
  ["头孢吃了，能喝还是不能喝"],
  ["离还是不离"],
  ["疼得厉害，忍着还是去看"],
])("has no view where a wrong one would do harm: %j", (...told) => {
  const views = Object.entries(HER_VIEW).flatMap(([name, { says }]) => inHisWords(name, says, told.at(-1) ?? ""));
  const advice = Object.values(ADVICE).flatMap(({ says }): readonly string[] => says);
  expect(answersTo(told).filter((answer) => [...views, ...advice].includes(answer))).toEqual([]);
});

it.each([
  ["我画得难看不难看", /^(?!.*不难看).*难看/],
  ["你说我丑不丑", /^(?!.*不丑).*丑/],
  ["我手艺行不行", /不行/],
  ["没人要我，我可怜不可怜", /^(?!.*不可怜).*可怜/],
])("says nothing harsh of who asks about himself: %s", (message, harsh) => {
  expect(answersTo([message]).filter((answer) => harsh.test(answer))).toEqual([]);
});

it.each([
  ["他天天骂我，你说他这样好不好"],
  ["他偷看我手机，你说能不能这样"],
  ["你说他值不值得我等"],
  ["我想辞职，你说行不行"],
  ["偷看他手机行不行"],
  ["再打一局行不行"],
])("blesses no wrong and pushes nobody: %s", (message) => {
  expect(
    answersTo([message]).filter((answer) =>
      /^(要我说，|嗯，)?[好能值行]。$|换我会|换我也会|要是我|会的吧|不用改/.test(answer),
    ),
  ).toEqual([]);
});

it("absolves nobody of what he did to a child, and says no cruel word for him", () => {
  expect(
    answersTo(["我今天打了孩子，真后悔"]).filter((answer) => answerOf("anyoneWould").says.includes(answer)),
  ).toEqual([]);
  for (const answer of answersTo(["我今天打了孩子"])) expect([...JESTS, ...GLAD]).not.toContain(answer);
  expect(answersTo(["叫我笨蛋，叫啊"]).filter((answer) => answer.includes("笨"))).toEqual([]);
});

it.each(["你会放秦腔不 三滴血 声音小些", "你身上这件 嘛料子", "它又没手机 咋认路的"])(
  "doesn't say a question back to who asked it: %s",
  (message) => {
    expect(answersTo([message])).not.toContain(findWhatCounts(message)?.text);
  },
);

it("cuts no rose in two", () => {
  const message = "嫚儿，快给大姨道喜🌹🌹";
  for (const said of [...answersTo([message]), findWhatCounts(message)?.text]) expect(said).not.toMatch(/\p{Cs}|🌹/u);
});

it("says no hour back to who lies awake", () => {
  expect(answersTo(["三点零八，又醒了"]).filter((answer) => answer.includes("三点"))).toEqual([]);
});

it.each([
  ["你说土不土啊", "不土|土"],
  ["老刘说我抠，你说我抠不", "不抠"],
  ["毕业照比耶土不土", "不?土"],
  ["你覺得裙子還是褲子", "裙子|褲子"],
  ["你说我带伞还是穿雨衣", "带伞|穿雨衣"],
  ["啥叫我有理，我问你红的还是蓝的", "红的|蓝的"],
  ["明天还没想好做南瓜还是茄子", "(做)?南瓜|(做)?茄子"],
  ["现在再刷两套题还是直接睡", "直接睡"],
  ["我还是想他", null],
  ["今天肯定睡得着，晚安。", null],
  ["她问你是男的还是女的", null],
  ["我说妈你能不能别", null],
  ["你玩不玩我的世界", null],
  ["没用，我妈还是觉得我该去考公", null],
])("has a view in his own words, or a kind one, where he asks for it: %s", (message, words) => {
  const kind = (["notAshamed", "guessNo", "looksGood"] as const).flatMap((name) => answerOf(name).says);
  const views = Object.entries(HER_VIEW).flatMap(([name, { says }]) => inHisWords(name, says, message));
  for (const answer of answersTo([message])) {
    if (words && kind.includes(answer ?? "")) continue;
    if (words) expect(answer).toMatch(new RegExp(`^(要我说，|我看|我选|嗯，)?(${words})。$`));
    else expect(views).not.toContain(answer);
  }
});

it.each([
  ["哈，逗死了。", "哪里逗了"],
  ["唉，难。", "你叹啥气啊"],
  ["晚安。", "安什么安，我还没讲完呢"],
])("hears that he takes up a word of hers: %s, %s", (said, message) => {
  const ownsUp = (
    [
      "wrongAnswer",
      "gotItNow",
      "meantThat",
      "illStop",
      "caughtMe",
      "thatsMe",
      "laughedTooSoon",
      "tookItLightly",
      "grins",
      "anotherSound",
      "dontHurryBed",
    ] as const
  ).flatMap((name): readonly string[] => answerOf(name).says);
  expect(ownsUp).toContain(keepCompany(["今天去买了菜", message], [said]));
});

it.each([
  ["谁呀？", "还能有谁，我哥呗"],
  ["后来呢？", "后来怎么都修不好"],
  ["真好。", "是啊，真好"],
])("goes on with him when he only answers her: %s, %s", (said, message) => {
  expect(answerOf("wrongAnswer").says).not.toContain(keepCompany(["今天去买了菜", message], [said]));
});
