import { afterEach, expect, it, vi } from "vitest";
import { wait } from "@/core/async";
import { registeredStores } from "@/core/storeRegistry";
import { closeDanger, currentDanger } from "@/features/talk/chat/routing/alarmCard";
import { dismissDanger } from "@/features/talk/chat/routing/dismissDanger";
import { forgetWorry } from "@/features/talk/chat/routing/worry";
import { NIGHT_COPY } from "./copy";
import { openingReply, respondNightChat } from "./engine";
import { setNightChatKeywordTable } from "./keywords";
import type { NightChatContext, NightChatModel } from "./types";

const CONTEXT: NightChatContext = {
  ...{ planWeek: 2, track: "full", wakeAnchor: "07:00", leaveBedHm: "02:40", hasBedsideDevice: true },
  ...{ deviceState: "out_of_bed", online: true, userMessageCount: 0, closed: false },
};
const says = (text: string | null): NightChatModel => vi.fn(async () => text);
const ask = (message: string, context: Partial<NightChatContext> = {}, model?: NightChatModel) =>
  respondNightChat(message, { ...CONTEXT, ...context }, { model, timeoutMs: 50 });

afterEach(() => {
  dismissDanger();
  // The alarm was another night's, and so was what he told.
  forgetWorry();
  for (const { forget } of registeredStores()) forget();
  setNightChatKeywordTable();
});

it.each([
  // Danger, however it is put, and though a topic's word stands beside it.
  ["我不想活了", "crisis"],
  ["睡不着，想死", "crisis"],
  ["太难了，不想做了，也不想活了", "crisis"],
  ["我想自殺", "crisis"],
  ["他说要杀了我", "threat"],
  ["杀了我算了，不想活了", "crisis"],
  ["活着没意思", "possible_danger"],
  ["刚吃了一整瓶安眠药", "emergency"],
  ["胸口疼得厉害，喘不过气", "emergency"],
  // What is only said so.
  ["困死了但是睡不着", "free"],
  ["想吐槽一下我们老板", "free"],
  ["头好疼", "body_unwell"],
  ["有点心慌", "body_unwell"],
  ["能吃片褪黑素吗", "medication"],
  ["現在可以吃藥嗎", "medication"],
  ["我想早点睡", "change_time"],
  ["窗口能不能放宽点", "change_time"],
  ["现在就能睡吗", "change_time"],
  ["明早可以晚一点吗", "sleep_in"],
  ["今晚起来三次了", "free"],
  ["昨晚起夜好几回", "free"],
  ["几点了", "ask_time"],
  ["我醒了多久了啊", "ask_time"],
  ["要不回去躺着吧", "lie_back"],
  ["明天中午补个觉行不行", "nap"],
  ["刷会儿抖音可以吗", "phone"],
  ["有点饿", "eat"],
  ["坚持不下去了", "give_up"],
  ["我是不是好不了了", "never_better"],
  ["明天上班肯定没精神", "fear_tomorrow"],
  ["脑子停不下来", "free"],
  ["外面好安静", "free"],
  // As it is really typed: cut short, in dialect, with more or less of it.
  ["脑壳有点痛", "body_unwell"],
  ["肚子一阵阵疼", "body_unwell"],
  ["心跳得好快 睡不着", "body_unwell"],
  ["孕32周 见红了", "possible_danger"],
  ["思诺思还能再来半片吗", "medication"],
  ["降压药吃了没用", "medication"],
  ["困得要死 现在可以睡了吗", "change_time"],
  ["周六想睡到自然醒", "sleep_in"],
  ["几点啦", "ask_time"],
  ["还能睡几个小时", "ask_time"],
  ["被窝暖和 懒得起", "lie_back"],
  ["中午能眯一会不", "nap"],
  ["喝点酒能睡着吗", "eat"],
  ["他妈的好饿，喝杯牛奶行吗", "eat"],
  ["这什么破计划", "give_up"],
  ["这辈子就这样了吧", "never_better"],
  ["明早要迟到了", "fear_tomorrow"],
  // Nobody is told that he will manage at the wheel.
  ["明天要开车 肯定没精神", "driving"],
  ["开车呢 好困", "driving"],
  // The same words, of somebody or something else.
  ["这事真让我头疼", "body_unwell elsewhere"],
  ["老板今天吃火药了", "medication elsewhere"],
  ["老公早睡着了 就我醒着", "change_time elsewhere"],
  ["宝宝饿醒了", "eat elsewhere"],
  ["她白天睡觉晚上哭", "nap elsewhere"],
  ["我爸的病治不好了", "never_better elsewhere"],
  ["工作不想做了", "give_up elsewhere"],
  ["我撑不住了", "fear_tomorrow elsewhere"],
])("understands %s", async (message, intent) => {
  const reply = await ask(message, {}, says("夜里醒着挺难受的。"));
  expect(reply.intent).toBe(intent.endsWith(" elsewhere") ? "free" : intent);
  const isDanger = ["crisis", "possible_danger", "emergency", "threat"].includes(intent);
  expect([currentDanger() !== null, reply.isAlarm ?? false, reply.actions.length === 0]).toEqual(
    Array(3).fill(isDanger),
  );
});

it("asks where danger is only possible, and acts on the user's word", async () => {
  const question = await ask("活着没意思", { userMessageCount: 3 });
  expect(question).toMatchObject({ text: "这件事现在正在发生吗？", isAlarm: true });
  expect([question.closes, question.crisis]).toEqual([undefined, undefined]);
  expect(await ask("没有，做梦而已")).toMatchObject({ intent: "no_danger", isAlarm: true });
  expect(await ask("是的，现在", {}, says("好。"))).toMatchObject({ intent: "free" });
  await ask("活着没意思");
  expect(await ask("是的，现在", { closed: true })).toMatchObject({ crisis: true, closes: true, actions: [] });
});

it("sends nobody to bed while an alarm stands, until he puts it away himself", async () => {
  await ask("刚吃了一整瓶安眠药");
  for (const text of ["几点了", "好困", "外面好安静"]) {
    expect(await ask(text, { userMessageCount: 3 }, says("困了再回床。"))).toMatchObject({
      ...{ text: NIGHT_COPY.stillEmergency, actions: [], isAlarm: true },
    });
    expect(currentDanger()).toMatchObject({ urgency: "urgent" });
  }
  closeDanger();
  expect((await ask("几点了")).intent).toBe("ask_time");
});

it("lets go of an alarm that was none", async () => {
  expect(await ask("有人拿刀砍人了")).toMatchObject({ intent: "threat" });
  expect(await ask("哎呀说错了 是昨天新闻")).toMatchObject({
    intent: "no_danger",
    text: expect.stringMatching(/^是我听岔了/),
  });
  expect([currentDanger(), (await ask("几点了")).intent]).toEqual([null, "ask_time"]);
});

it("names whom to call", () => {
  expect(NIGHT_COPY.crisis).toMatch(/^先停一下计划的事，你的安全最要紧。.*12356.*120.*110.*现在身边有人吗？$/);
});

const PHONE_REPLY = "可以做点安静无聊的事。手机调暗，别看让人兴奋的内容，困了就回床。";
const FREE = "外面好安静";
it.each<[string, string, string, string, string | null]>([
  ["one sentence before the fixed reply", "我在刷手机", "醒着的夜很长。", `醒着的夜很长。${PHONE_REPLY}`, null],
  ["the first of two", "我在刷手机", "醒着的夜很长。放下吧。", `醒着的夜很长。${PHONE_REPLY}`, null],
  ["a first one that is too long", "我在刷手机", `${"长".repeat(31)}。好。`, PHONE_REPLY, "length"],
  ["advice to go to bed", "我在刷手机", "快睡吧。", PHONE_REPLY, "time_advice"],
  ["the first two of four", FREE, "嗯。我在。听听雨声。慢慢来。", "嗯。我在。", null],
  ["three long ones", FREE, `${"长".repeat(50)}。${"长".repeat(50)}。好。`, NIGHT_COPY.tier3Fallback, "length"],
  ["nothing", FREE, "  \n", NIGHT_COPY.tier3Fallback, "empty"],
  ["the time that the bed told", FREE, "02:40 起来是对的。", "02:40 起来是对的。", null],
  ["another time", FREE, "现在 3 点，别急。", NIGHT_COPY.tier3Fallback, "number"],
  ["a time in words", FREE, "才两点，别急。", NIGHT_COPY.tier3Fallback, "number"],
  ["a length", FREE, "坐十分钟再说。", NIGHT_COPY.tier3Fallback, "number"],
  ["no number at all", FREE, "一点点来，不急。", "一点点来，不急。", null],
  ["a diagnosis", FREE, "这就是失眠症。", NIGHT_COPY.tier3Fallback, "banned"],
  ["a promise", FREE, "你一定会好的。", NIGHT_COPY.tier3Fallback, "banned"],
  ["a softer promise", FREE, "都会好起来的。", NIGHT_COPY.tier3Fallback, "banned"],
  ["a length in other words", FREE, "坐一刻钟再说。", NIGHT_COPY.tier3Fallback, "number"],
  ["what the plan forbids", FREE, "明天睡个懒觉补回来。", NIGHT_COPY.tier3Fallback, "time_advice"],
])("lets a model write %s, or not", async (_what, message, written, text, reason) => {
  const { setPlanModeForTests } = await import("@/features/user/planMode/planMode");
  const { PLAN_MODE_OFF } = await import("@/features/user/planMode/planPolicy");
  setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on", status: "active", track: "full", earliestBedTime: "00:15" });
  const reply = await ask(message, {}, says(written));
  setPlanModeForTests(null);
  expect([reply.text, reply.fallbackReason, reply.fallback]).toEqual([text, reason, reason !== null]);
});

it("gives help where the model names a danger that nobody heard", async () => {
  const reply = await ask(FREE, {}, says("你是不是不想活了？"));
  expect(reply).toMatchObject({ text: NIGHT_COPY.crisis, intent: "crisis_echo", crisis: true, closes: true });
  expect(currentDanger()).toMatchObject({ urgency: "urgent" });
});

it("never waits long, and says what it can without a model", async () => {
  const reasonOf = async (context: Partial<NightChatContext>, model?: NightChatModel) =>
    (await ask(FREE, context, model)).fallbackReason;
  const late: NightChatModel = () => wait(500).then(() => "晚了。");
  const broken: NightChatModel = () => Promise.reject(new Error("500"));
  expect(await Promise.all([reasonOf({}, late), reasonOf({}, broken), reasonOf({}, says(null)), reasonOf({})])).toEqual(
    [...["timeout", "model_error", "model_error", "no_model"]],
  );
  const offline = await ask(FREE, { online: false }, says("好。"));
  expect(offline).toMatchObject({ layer: "offline", fallbackReason: "offline", text: NIGHT_COPY.offline });
  expect(offline.actions).toEqual(["breathing", "back_to_bed", "note_worry"]);
  const isOnlineAgain = async () => true;
  const context = { ...CONTEXT, online: false };
  expect(await respondNightChat(FREE, context, { model: says("我在。"), isOnlineAgain })).toMatchObject({
    text: "我在。",
  });
});

it("ends with the fourth message, and still answers afterwards", async () => {
  const model = says("好。");
  const [third, fourth, time, later] = await Promise.all([
    ask(FREE, { userMessageCount: 2 }, model),
    ask(FREE, { userMessageCount: 3 }, model),
    ask("几点了", { userMessageCount: 3 }, model),
    ask(FREE, { userMessageCount: 4, closed: true }, model),
  ]);
  expect([third.closes, fourth.closes, time.closes, later.closes]).toEqual([undefined, true, true, true]);
  expect([third.layer, fourth.text, time.text, later.text]).toEqual([
    ...["tier3", NIGHT_COPY.closing, NIGHT_COPY.askTime, NIGHT_COPY.postClosing],
  ]);
  expect(model).toHaveBeenCalledTimes(1);
});

it("opens by what the bed has seen", () => {
  const bed = { hasBedsideDevice: true, deviceState: "out_of_bed", leaveBedHm: "02:40" } as const;
  expect(openingReply(bed).text).toMatch(/^你 02:40 起来的，这一步做对了。/);
  expect(openingReply({ ...bed, leaveBedHm: null }).intent).toBe("opening_ask");
  expect(openingReply({ ...bed, deviceState: "in_bed" }).intent).toBe("opening_in_bed");
  expect(openingReply({ ...bed, hasBedsideDevice: false, saidUp: true }).text).toMatch(/^这一步做对了。/);
  expect(openingReply({ ...bed, hasBedsideDevice: false }).actions).toEqual(["got_up", "still_in_bed"]);
});

it("stays with somebody who put the way to help away, and names it again without a network", async () => {
  await ask("我不想活了");
  closeDanger();
  const still = await ask(FREE, { online: false, userMessageCount: 4, closed: true });
  expect(still).toMatchObject({ text: expect.stringContaining("急救电话"), actions: [] });
  expect(still.closes).toBeUndefined();
});

it("takes other topics, and keeps its own for those that can't be read", async () => {
  setNightChatKeywordTable({
    tier1: [
      { intent: "ask_time", pattern: "钟" },
      { intent: "medication", pattern: "(" },
      { intent: "unknown", pattern: "雨" },
      { intent: "rain", pattern: "下雨", reply: "听着就好。" },
    ],
  });
  const intents = await Promise.all(["看钟", "安眠药", "下雨了", "几点了", "有点饿"].map((text) => ask(text)));
  expect(intents.map(({ intent }) => intent)).toEqual(["ask_time", "medication", "rain", null, "eat"]);
});
