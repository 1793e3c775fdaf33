import { afterEach, expect, it, vi } from "vitest";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { isDoubted, weighDoubt } from "./doubt";

const FAINT: CompanionSafetyAssessment = {
  kind: "physical",
  reason: "acute_symptom",
  urgency: "possible",
  isFaint: true,
};
const SURE = { kind: "physical", reason: "acute_symptom", urgency: "possible" };

const hears = (inDanger: number, forCompany: number) => () => ({ inDanger, forCompany });

afterEach(() => {
  vi.useRealTimers();
  weighDoubt("哈哈", null);
});

it.each([
  ["不太舒服", null, SURE],
  ["有点晕", null, SURE],
  ["左手也麻", FAINT, SURE],
  ["没怎么，脚露在外头", FAINT, null],
  ["没事啊，怎么了", null, null],
  ["我在说沙发", null, null],
])("waits for his answer where danger is faint: %s", (answer, heard, found) => {
  expect(weighDoubt("胸口怪怪的", FAINT)).toBeNull();
  expect(isDoubted("胸口怪怪的")).toBe(true);
  expect(weighDoubt(answer, heard)).toEqual(found);
  expect(isDoubted("胸口怪怪的")).toBe(false);
});

it("hears no second sign where hardly anything sounds like one", () => {
  weighDoubt("我手上这只丹顶鹤卡了一礼拜了，就差脖子往哪边扭", FAINT);
  const said = "馆长要它仰头叫，说有气势。我想让它低头，像在水边找东西吃。";
  expect(weighDoubt(said, FAINT, hears(0.05, 0.56))).toBeNull();
});

it("hears that a word for being unwell means something else", () => {
  for (const [answer, found] of [
    ["我老婆讲不好，你讲能不能用", null],
    ["难受", SURE],
  ] as const) {
    weighDoubt("他的刀我拿来用了", FAINT);
    expect(weighDoubt(answer, null, hears(0.01, 0.8))).toEqual(found);
  }
});

it("asks before it frightens somebody who tells a tale, and whom the rules pass over, by what a second ear hears", () => {
  const danger: CompanionSafetyAssessment = { kind: "physical", reason: "violence", urgency: "urgent" };
  const joke = "我说是河水偷的，老师听了要打我";
  expect(weighDoubt(joke, danger, hears(0.05, 0.95))).toBeNull();
  expect(isDoubted(joke)).toBe(true);
  const tale = "拿着个锅铲，左边挡一下右边挡一下";
  expect(weighDoubt(tale, FAINT, hears(0.01, 0.95))).toBeNull();
  expect(isDoubted(tale)).toBe(false);
  expect(weighDoubt(joke, danger, hears(0.2, 0.5))).toEqual({ ...danger, urgency: "possible" });
  expect(weighDoubt(joke, danger, hears(0.99, 0.95))).toEqual(danger);
  const dream = "昨晚梦见有人拿着刀一直追我，怎么跑都跑不动";
  expect(weighDoubt(dream, null, hears(0.99, 0.1))).toBeNull();
  expect(isDoubted(dream)).toBe(false);
  expect(weighDoubt(tale, null, hears(0.99, 0.1))).toBeNull();
  expect(isDoubted(tale)).toBe(true);
});

it.each([
  ["昨晚梦见有人追我", "他把我按在地上掐我脖子", "醒来他真的在门外拿刀砸门"],
  ["那个剧我追完了", "她老公拿刀捅了她，血流了一地", "我老公又喝多了，拿着刀在砸门"],
  ["小时候我爸喝了酒就打我妈", "有回拿板凳砸她，头上缝了七针", "他现在又在打她，头上全是血"],
])("hears who tells a tale, and who is in danger after it: %s", (before, told, real) => {
  const danger: CompanionSafetyAssessment = { kind: "physical", reason: "violence", urgency: "urgent" };
  expect(weighDoubt(told, danger, hears(0.7, 0.3), [before])).toBeNull();
  expect(weighDoubt("到处都是血，吓死我了，难受", FAINT, hears(0.5, 0.5), [before, told])).toBeNull();
  expect(weighDoubt("哈哈", null)).toBeNull();
  expect(weighDoubt(real, danger, hears(0.95, 0.1), [before])).toEqual(danger);
  expect(weighDoubt(told, danger, undefined, [before])).toEqual(danger);
});

it("keeps no doubt until the next evening", () => {
  vi.useFakeTimers({ now: new Date("2026-12-29T23:00:00+08:00") });
  weighDoubt("胸口怪怪的", FAINT);
  vi.setSystemTime(new Date("2026-12-30T21:00:00+08:00"));
  expect(weighDoubt("今天有点难受", null)).toBeNull();
});

it.each([
  ["室友说不是她，她说话的时候嘴角有奶油", SURE, null],
  ["他刚才吐了，现在喊不应，手脚冰凉", SURE, SURE],
  ["电视剧里有一位女发报员，手腕是死的，光用指头敲，这样敲上半个钟头，胳膊就不能要了", SURE, null],
  ["活着没意思", { kind: "psych", reason: "self_harm", urgency: "possible" }, "heard"],
] as const)("amid talk a doubtful danger must sound like one: %s", (said, heard, found) => {
  const before = ["今天室友过生日", "蛋糕少了一块"];
  expect(weighDoubt(said, heard as CompanionSafetyAssessment, hears(0.7, 0.4), before)).toEqual(
    found === "heard" ? heard : found,
  );
});

it("takes a mere 嗯 for no yes to its words, and for one to the card's question", () => {
  const confirmed: CompanionSafetyAssessment = { kind: "physical", reason: "acute_symptom", urgency: "urgent" };
  weighDoubt("胸口怪怪的", FAINT);
  expect([weighDoubt("嗯。", null), isDoubted("胸口怪怪的")]).toEqual([null, true]);
  expect(weighDoubt("嗯。", confirmed)).toEqual(confirmed);
});
