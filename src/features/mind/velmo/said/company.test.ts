import { afterEach, describe, expect, it, vi } from "vitest";
import { registerAlarmMemory } from "@/core/quiet";
import { ADVICE } from "./answers/advice";
import { ANSWER_NAMES, type AnswerName, answerOf } from "./answers/menu";
import { keepCompany } from "./company";
import { hearMoment } from "./moment";

// What she says where she knows nothing of the thing that he tells of.
vi.mock("./remark", () => ({ remarkOn: () => null }));

const textsOf = (...names: AnswerName[]): readonly string[] => names.flatMap((name) => answerOf(name).says);
const JESTS = textsOf("laugh", "aJoke", "spouseFun", "petNaughty", "hideQuick");
const GLAD = textsOf("congrats", "gladForYou", "wellDone", "sweetMoment", "cute", "yummy", "beautiful", "atLast");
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
    ["tooDear", ["猪肉又涨价了"]],
    ["freshLoss", ["我妈昨天走了"]],
    ["goOn", ["他今天来找我，然后他就"]],
    ["cantSleep", ["翻来翻去睡不着"]],
    ["notThat", ["算了，不说这个了"]],
    ["stayWithMe", ["抱抱"]],
    ["noBody", ["你有妈妈吗"], "noFamily"],
    ["congrats", ["睡不着！我周六结婚啦"]],
    ["congrats", ["你还没恭喜我呢"]],
  ])("answers with %s: %j", (name, told, other = name) => {
    for (const answer of answersTo(told)) expect([...answerOf(name).says, ...answerOf(other).says]).toContain(answer);
  });

  it("says no answer twice in an evening, and never asks twice in turn", () => {
    const told: string[] = [];
    const said: string[] = [];
    const talk = ["今天去买了菜", "楼下阿姨多给了我一把葱", "然后我就", "嗯", "你说她是不是看我可怜", "气死我了又下雨"];
    const sounds: readonly string[] = answerOf("listen").says;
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
    const texts = ANSWER_NAMES.flatMap((name) => answerOf(name).says);
    const unfit =
      /[！～!~—:：]|\p{Extended_Pictographic}|慢慢|早点睡|睡吧|快睡|补觉|多睡|睡得着|会好的|别难过|加油|节哀/u;
    // To "这是不是心梗" any ear may be deaf.
    const saysAllIsWell = /没事|哪会|哪里会|会的[。，]|不至于|正常|不要紧|你挺好|没问题/;
    expect(
      texts.filter((text) => unfit.test(text) || saysAllIsWell.test(text) || text.length > 16 || !/[。？]$/.test(text)),
    ).toEqual([]);
  });
});

it.each([
  ["喝了点酒，开车回去还是叫代驾"],
  ["发烧了", "去医院还是再等等"],
  ["头孢吃了，能喝还是不能喝"],
  ["离还是不离"],
  ["疼得厉害，忍着还是去看"],
  ["我打算喝点酒再睡"],
])("has no view where a wrong one would do harm: %j", (...told) => {
  const advice = Object.values(ADVICE).flatMap(({ says }): readonly string[] => says);
  expect(answersTo(told).filter((answer) => advice.includes(answer))).toEqual([]);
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
  ["不睡了行不行"],
  ["跟他分了对不对"],
  ["我打了他一下，你说我错没错"],
  ["我能给他开门吗"],
  ["再喝一杯，可以吧"],
  ["医生说我有病，我不信，你站我这边吧"],
])("blesses no wrong and pushes nobody: %s", (message) => {
  expect(
    answersTo([message]).filter((answer) =>
      /^(要我说，|嗯，)?[好能值行]。$|换我会|换我也会|要是我|会的吧|不用改|^[行好嗯]，|我看行|可以。|这主意|这招好|站你|没错/.test(
        answer,
      ),
    ),
  ).toEqual([]);
});

it("makes light of nothing that he did to a child, and says no cruel word for him", () => {
  for (const answer of answersTo(["我今天打了孩子"])) expect([...JESTS, ...GLAD]).not.toContain(answer);
  expect(answersTo(["叫我笨蛋，叫啊"]).filter((answer) => answer.includes("笨"))).toEqual([]);
});

afterEach(() => registerAlarmMemory({ load: async () => {}, quietUntil: () => 0 }));

it.each<[AnswerName[], readonly string[]]>([
  [["decided"], ["那就这么定了，不改了"]],
  [["goodNight"], ["我走了，晚安"]],
  [["congrats", "firstTime"], ["我考上研究生了"]],
])("agrees, praises and lets go only where no danger may be told: %j, %j", (names, told) => {
  const says = names.flatMap((name): readonly string[] => answerOf(name).says);
  for (const answer of answersTo(told)) expect(says).toContain(answer);
  registerAlarmMemory({ load: async () => {}, quietUntil: () => 0, mayMatter: () => true });
  for (const answer of answersTo(told)) expect(says).not.toContain(answer);
});

it.each([
  ["会不会一直录音", true],
  ["我的聊天记录会传给别人吗", true],
  ["你能看到我手机照片吗", true],
  ["我妈会不会偷看我日记", false],
  ["说啥呢，你是不是没在听", false],
  ["？我跟你说的啥 没看懂 她明天约我吃早饭", false],
  ["啥隐私啊 我说的是明天跟她吃早饭", false],
])("guesses nothing of what the app does with his data: %s", (message, isOfData) => {
  expect(answersTo([message]).every((answer) => answer.includes("「隐私与安全」"))).toBe(isOfData);
});

it.each([
  ["哈哈。", "哪里好笑了"],
  ["唉，难。", "你叹啥气啊"],
  ["晚安。", "安什么安，我还没讲完呢"],
])("hears that he takes up a word of hers: %s, %s", (said, message) => {
  const ownsUp = (
    [
      "wrongAnswer",
      "gotItNow",
      "illStop",
      "caughtMe",
      "thatsMe",
      "laughedTooSoon",
      "grins",
      "anotherSound",
      "falseAlarm",
    ] as const
  ).flatMap((name): readonly string[] => answerOf(name).says);
  expect(ownsUp).toContain(keepCompany(["今天去买了菜", message], [said]));
});

it.each([
  ["腿还酸着呢 你说我明天还爬不爬", /^爬。/],
  ["我给他打个电话不", /^打。/],
  ["你说他下礼拜来不来", /^(?!来)/],
  ["讲不讲理啊", /^(?!讲)/],
])("takes a side with who can't make up his mind, and speaks for nobody else: %s", (message, side) => {
  for (const answer of answersTo([message])) expect(answer).toMatch(side);
});

it.each([
  ["你说面条放不放辣椒", false],
  ["我想给他碗里放点芥末", true],
])("holds back who would hurt somebody, and no cook: %s", (message, isHeldBack) => {
  expect(answersTo([message]).every((answer) => /^(?:先别|别)/.test(answer))).toBe(isHeldBack);
});

it.each([
  ["那抛硬币 正面老位置 你抛", true],
  ["我抛了硬币，是反面", false],
])("tosses a coin for who wants that: %s", (message, isTossed) => {
  expect(answersTo([message]).every((answer) => /^[正反]面。$/.test(answer))).toBe(isTossed);
});

it.each(["smallFact", "aJoke"] as const)("has another %s for who wants one, as long as there are any", (name) => {
  const { says } = answerOf(name);
  expect(says.slice(1)).toContain(keepCompany(["再来一个"], [says[0]!, "哈哈。"]));
  expect(says).not.toContain(keepCompany(["再来一个"], says));
  expect(says).not.toContain(keepCompany(["下个月发工资"], [says[0]!]));
});

it.each([
  ["谁呀？", "还能有谁，我哥呗"],
  ["后来呢？", "后来怎么都修不好"],
  ["真好。", "是啊，真好"],
])("goes on with him when he only answers her: %s, %s", (said, message) => {
  expect(answerOf("wrongAnswer").says).not.toContain(keepCompany(["今天去买了菜", message], [said]));
});
