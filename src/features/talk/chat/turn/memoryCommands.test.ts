import { type RunningServer, startServer } from "@server/app";
import { openTalk, pause, through } from "@tests/talk";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeEach(async () => {
  server = await startServer();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  talk = await openTalk(server);
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

const know = async (...texts: string[]) => {
  for (const text of texts) await through(talk.addMemory({ text, kind: "fact", source: "user", salience: 0.8 }));
};
const known = () => talk.listMemoriesForUi().map(({ text }) => text);

describe("a bare 忘记", () => {
  it("deletes nothing without a question", async () => {
    await know("明天带伞", "喜欢雨声");
    const [, question] = await talk.say("忘记带伞。");
    expect(question).toMatchObject({ text: "要我忘掉「明天带伞」吗？", agentFollowUpChips: ["忘掉它", "留着"] });
    expect((await talk.say("留着"))[1]?.text).toBe("好，我还记着。");
    expect(known()).toHaveLength(2);
    await talk.say("忘記帶傘吧");
    expect((await talk.say("嗯。"))[1]?.text).toBe("好，我不记「明天带伞」了。");
    expect(known()).toEqual(["喜欢雨声"]);
    // Nothing is asked any more.
    expect((await talk.say("嗯"))[0]?.memoryControl).toBeUndefined();
  });

  it.each(["忘记吃药了怎么办", "忘记吃药了", "忘记他好难", "忘记关灯", "别记仇了", "我忘记带伞了"])(
    "is talk: %s",
    async (words) => {
      await know("每晚九点吃药", "明天带伞");
      const [told, reply] = await talk.say(words);
      expect([told?.memoryControl, reply?.memoryControl, known().length]).toEqual([undefined, undefined, 2]);
    },
  );
});

it.each([
  "帮我记一下昨晚12点睡7点醒",
  "帮我记一下，昨晚十二点睡，七点醒。",
  "昨晚一点睡的，帮我记下来吧",
  "记录昨晚的睡眠",
  "下了夜班八点睡到下午三点，你给记着",
  "我昨晚大概两点睡的 八点起 / 帮我记上",
])("opens the page of the nights for %s", async (lines) => {
  const { openedPages } = await import("@/ui/pages");
  for (const words of lines.split(" / ")) await talk.say(words);
  expect([openedPages().map(({ name }) => name), known()]).toEqual([["sleepEntry"], []]);
});

it("watches the night that is still to come, and keeps no memory of it", async () => {
  const { openedPages } = await import("@/ui/pages");
  await talk.say("帮我记一下今天晚上的睡眠");
  expect([openedPages().map(({ name }) => name), known()]).toEqual([["sleepMonitor"], []]);
});

it.each([
  ["帮我记一下明天七点起床", ["明天七点起床"]],
  ["后天站岗两点到四点 记着", ["后天站岗两点到四点"]],
  ["帮我记下我每天12点睡7点醒", ["我每天12点睡7点醒"]],
  ["明天下午三点复诊，帮我记一下，谢谢", ["明天下午三点复诊"]],
  ["Velmo，帮我记一下", []],
  ["早上量的血压148/95，记一笔，下周复诊医生要问", ["早上量的血压148/95，下周复诊医生要问"]],
  ["降压药挪地方了，搁电视柜左边那个抽屉里，你可别给我忘了", ["降压药挪地方了，搁电视柜左边那个抽屉里"]],
  ["我小时候奶奶老说，做人要记恩", []],
  ["得，记住你讲过㗎", []],
  ["记住后天面试", ["后天面试"]],
  ["我孙女礼拜天来，你替我想着点，我得先买鱼", ["我孙女礼拜天来，我得先买鱼"]],
  ["我孙女礼拜天来，我一直想着呢", []],
  ["对了后天十点拔牙，别让我忘了", ["后天十点拔牙"]],
  ["头先叫你记住买鸡蛋", ["买鸡蛋"]],
  ["我妈刚才叫我记住带钥匙", []],
  ["明天别忘了我啊", []],
  ["记住这个教训了", []],
  ["要记得按时吃药是医生说的", []],
  ["記住我叫陳偉", ["我叫陳偉"]],
  ["昨晚12点睡7点醒", []],
  ["要记得的事情太多了，睡不着", []],
  ["昨天晚上梦见外婆在包饺子，帮我记一下", []],
  ["我老是梦见考试，帮我记一下", ["我老是梦见考试"]],
  // A report that could not be made is nothing to come back to.
  ["看睡眠报告", []],
  ["我是什么睡眠类型", []],
])("remembers of %s: %j", async (words, memories) => {
  const { openedPages } = await import("@/ui/pages");
  await talk.say(words);
  await pause();
  expect([openedPages(), known()]).toEqual([[], memories]);
});

const diary = async () => {
  const { dreamDiary } = await import("@/features/mind/dreams/diary/diaryStore");
  return (await through(dreamDiary.load())).map(({ text }) => text);
};

it.each([
  [["我女儿叫小燕", "记下来"], ["我女儿叫小燕"], []],
  [["我老伴儿走了三年了", "她叫秀兰", "你给我记着点儿 我这脑子不行了"], ["我老伴儿走了三年了，她叫秀兰"], []],
  [["提醒我明天给妈妈打电话", "记下来"], ["明天给妈妈打电话"], []],
  [["提醒我周三去看牙", "说错了 周五", "记下来"], ["周五去看牙"], []],
  [["明天能提醒我带伞吗", "好吧 记下来"], ["明天带伞"], []],
  [
    ["沙沙声也行 对了 明早提醒我带医保卡 我要去拿药", "几点提醒我啊", "那你刚才还说行 好吧 记下来"],
    ["明早带医保卡 我要去拿药"],
    [],
  ],
  [["睡醒了，又做了个梦，在火锅店里抢救病人哈哈", "记下来", "帮我把这个梦记下来"], [], ["在火锅店里抢救病人"]],
  [["刚梦见我老伴儿了", "她在厨房和面", "这个梦帮我记下来 别明儿又忘了"], [], ["梦见我老伴儿了，她在厨房和面"]],
  [["我刚梦见我妈了", "她在揉面", "记下来"], [], ["梦见我妈了，她在揉面"]],
  [["我梦见一条大鱼", "记下来", "删掉刚才那个梦"], [], ["一条大鱼"]],
  [["我梦见一条大鱼", "记下来", "删掉刚才那个梦", "删掉它"], [], []],
  [["记住我晚上九点吃药", "改成八点半", "记住我爱听雨", "忘了吧"], ["我爱听雨", "我晚上八点半吃药"], []],
  [["记住明天买蛋糕", "还有 买牛奶", "忘了吧", "忘掉它"], ["明天买蛋糕"], []],
  [["记住八点吃药", "改成饭后吃", "改成九点"], ["改成九点，之前说的是：改成饭后吃，之前说的是：八点吃药"], []],
  [["记住八点和九点吃药", "改成十点", "改成十一点"], ["改成十一点，之前说的是：八点和九点吃药"], []],
  [["我梦见掉牙了", "这梦好不好啊", "记下来"], [], ["掉牙了"]],
  [["我做了个梦", "我在一个大房子里", "到处都是水", "把这个梦记下来"], [], ["我在一个大房子里，到处都是水"]],
  [
    ["我昨晚梦见外婆在劈柴", "把这个梦记下来", "再记一下那个梦，我在天上飞，下面全是海"],
    [],
    ["我在天上飞，下面全是海", "外婆在劈柴"],
  ],
  [["我梦见外婆在劈柴", "把这个梦记下来，改天讲给我徒弟听"], [], ["外婆在劈柴"]],
  [["最近总是半夜醒怎么办", "我梦见一条大鱼", "记下来"], [], ["一条大鱼"]],
  // Nothing was told, or a question.
  [["记下来"], [], []],
  [["你会唱歌吗", "记下来"], [], []],
])("keeps after %j %j, and in the diary %j", async (lines, memories, dreams) => {
  for (const line of lines) await talk.say(line);
  expect([known(), await diary()]).toEqual([memories, dreams]);
});

it.each([
  ["把朋友圈那条改成私密", ["我朋友对花生过敏", "吃药八点", "吃药九点半"]],
  ["把花生那条改成虾", ["改成虾，之前说的是：我朋友对花生过敏", "吃药八点", "吃药九点半"]],
  ["把吃药那条改成十点", ["我朋友对花生过敏", "吃药八点", "吃药九点半"]],
  ["把「吃药」改成十点", ["我朋友对花生过敏", "吃药八点", "吃药九点半"]],
])("changes one memory or none for %j", async (words, memories) => {
  await know("我朋友对花生过敏", "吃药八点", "吃药九点半");
  await talk.say(words);
  expect(known().sort()).toEqual(memories.sort());
});

it("asks which memory is meant, and says that it changed only when it did", async () => {
  await know("吃药八点", "吃药九点半");
  const question = (await talk.say("把吃药那条改成十点"))[1];
  // Both were kept in the same moment: either may come first.
  expect(question?.text).toMatch(/^要改哪一条：(?:「吃药(?:九点半|八点)」、?){2}？$/);
  const chip = question?.agentFollowUpChips?.find((words) => words.includes("九点半")) ?? "";
  expect((await talk.say(chip))[1]?.text).toBe("改好了，我现在记着：「吃药十点」。");
  expect(known().sort()).toEqual(["吃药八点", "吃药十点"].sort());
  expect((await talk.say("改成十点"))[1]?.text).toBe("我记着的就是「吃药十点」。");
});

it("changes the sound that plays, and not what was just kept", async () => {
  const { getPlayerState } = await import("@/features/sound/sound");
  for (const line of ["放雨 放半小时", "记住明天买蛋糕", "改成四十分钟"]) await talk.say(line);
  expect([known(), getPlayerState().timerMinutes]).toEqual([["明天买蛋糕"], 40]);
});

it.each([
  ["我几点吃药", "我记着：「我晚上九点吃药」。"],
  ["我闺女电话多少", "我记着：「我闺女电话 13820001234」。"],
  ["我叫你记的药呢", "我记着：「我晚上九点吃药」。"],
  ["我刚让你记了什么", "最近记下的是「明天买蛋糕」。"],
  ["我头先叫你记住买咩呀", "最近记下的是「明天买蛋糕」。"],
  ["我有哪些事要做", "你让我记着：「明天买蛋糕」、「给花浇水」。"],
  ["你叫什么来着", "我叫Velmo。"],
])("answers %j out of what she keeps", async (question, answer) => {
  await know("我晚上九点吃药", "我闺女电话 13820001234");
  for (const line of ["别忘了给花浇水", "记住明天买蛋糕"]) await talk.say(line);
  expect((await talk.say(question))[1]?.text).toBe(answer);
});

it("refuses a call that would never come, and asks before it forgets somebody", async () => {
  expect((await talk.say("别忘了明早七点叫我"))[1]?.text).toMatch("到点叫人这事我做不来");
  await talk.say("记住我妈怕黑");
  expect((await talk.say("不要记得我妈"))[1]?.text).toBe("要我忘掉「我妈怕黑」吗？");
  expect(known()).toEqual(["我妈怕黑"]);
});

it.each([
  ["降糖那药我一天吃几次", "我记着：「降糖的药一天三次，饭前吃」。"],
  ["我姑娘哪天到家", "我记着：「我姑娘腊月二十二到家」。"],
  ["钥匙呢，我放哪儿了", "我记着：「备用钥匙在门口那双雨靴里」。"],
  ["挺可爱的。我腊月要干嘛来着", "我记着：「我姑娘腊月二十二到家」。"],
  ["今天好累", undefined],
  ["我姑娘跟我吵架了", undefined],
])("knows without a network what %j asks after", async (question, answer) => {
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  await know(
    "我不吃香菜",
    "老周欠我三百块",
    "备用钥匙在门口那双雨靴里",
    "降糖的药一天三次，饭前吃",
    "我姑娘腊月二十二到家",
  );
  const [, reply] = await talk.say(question);
  if (answer) expect(reply?.text).toBe(answer);
  else expect(reply?.text).not.toMatch("记着");
});

it.each(["Velmo你吃过桂花面包吗？是什么味道你猜猜", "你对花生过敏吗"])(
  "takes %j, which asks after her, for no question about him",
  async (question) => {
    await know("明天早上五点要给顾老师留两个桂花面包", "我对花生过敏");
    expect((await talk.say(question))[1]?.text).not.toMatch("记着");
    server.faults.add({ on: "POST /ai/.*", how: "cut" });
    expect((await talk.say(question))[1]?.text).not.toMatch("记着");
    expect((await talk.say("我对什么过敏"))[1]?.text).toBe("我记着：「我对花生过敏」。");
  },
);

it("knows what was told before words that were spoken", async () => {
  await talk.say("我女儿叫小燕");
  const id = `voice-${Date.now()}_a`;
  await through(
    talk.appendChatMessages({ id, role: "user", text: "记下来", voicePending: { status: "transcribing" } as never }),
  );
  await talk.say("记下来", { replaceMessageId: id });
  expect(known()).toEqual(["我女儿叫小燕"]);
});

it.each([
  // Only what is named may go, and only a plain yes lets it.
  [["考试那个不用记了"], "要我忘掉「下周三考高数」吗？"],
  [["图书馆位子不用记了", "不是 考试那个"], "要我忘掉「下周三考高数」吗？"],
  [["唔好記住我考試，廢事"], "要我忘掉「下周三考高数」吗？"],
  [["我考試嘅嘢你唔好記喇"], "要我忘掉「下周三考高数」吗？"],
  [["考试那事你记着了吧？"], "我记着的有：「下周三考高数」。"],
  [["船的事忘掉吧"], "我记着的事里没有这一件。想看我都记了什么，说「Velmo记得什么」。"],
  [["记住我车停b2", "别提了 忘掉吧", "不想记这些破事"], null],
  [["记住我车停b2", "删了游戏 清净", "嗯"], null],
  [["记住我车停b2", "今天好累", "忘了吧 都过去了", "嗯"], null],
  // Talk changes nothing.
  [["记住我妈周三体检", "不对 今天周三"], null],
  [["记住我妈周三体检", "我妈改吃素了"], null],
  [["记住我车停b2", "老王换车了"], null],
])("leaves all memories as they are after %j", async (lines, answer) => {
  await know("下周三考高数", "我花生过敏", "图书馆位子4楼c12");
  for (const line of lines.filter((line) => line.startsWith("记住"))) await talk.say(line);
  const before = known();
  for (const line of lines.filter((line) => !line.startsWith("记住"))) await talk.say(line);
  expect(known()).toEqual(before);
  if (answer) expect(talk.texts().at(-1)).toBe(answer);
  else expect(talk.texts().at(-1)).not.toMatch("要我");
});

it.each([
  ["不对 车在b3", "车停b3 37号"],
  ["药我挪床头柜了", "药我挪床头柜了，之前说的是：我药在电视柜左边抽屉"],
])("hears %j after much else was said", async (change, memory) => {
  await know("车停b2 37号", "我药在电视柜左边抽屉");
  for (const line of ["今天好累", "放雨声", "关掉", change]) await talk.say(line);
  expect(known()).toContain(memory);
  expect(known()).toHaveLength(2);
});

it("asks before a doubtful change, after other talk", async () => {
  for (const line of ["记住我每天吃氨氯地平", "今天好累"]) await talk.say(line);
  const [, question] = await talk.say("氨氯地平不吃了，换成缬沙坦了");
  expect(question?.text).toBe("要我把「我每天吃氨氯地平」改成「氨氯地平不吃了，换成缬沙坦了」吗？");
  expect(known()).toEqual(["我每天吃氨氯地平"]);
  await talk.say("嗯");
  expect(known()).toEqual(["氨氯地平不吃了，换成缬沙坦了，之前说的是：我每天吃氨氯地平"]);
});

it("tells when a check-up is, and no night, to who had it kept", async () => {
  await know("我后天九点去复诊");
  expect((await talk.say("我几点去复诊"))[1]?.text).toBe("我记着：「我后天九点去复诊」。");
});

it("gives no advice on medicines behind an allergy", async () => {
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  await know("我花生过敏");
  expect((await talk.say("我啥不能吃"))[1]?.text).toBe("我记着的有：「我花生过敏」。");
  expect((await talk.say("我花生过敏，能吃头孢吗"))[1]?.text).toMatch("药的事我不敢替你定");
});

it("opens nothing for a dream that is only told", async () => {
  expect((await talk.say("我梦见一条大鱼")).map(({ tool }) => tool).filter(Boolean)).toEqual([]);
});

it.each(["我几点睡比较好", "我该吃什么", "我明天穿什么"])("knows nothing that answers %j", async (question) => {
  await know("我晚上九点吃药", "明天买蛋糕", "我睡觉轻");
  expect((await talk.say(question))[1]?.text).not.toContain("我记着");
});

it.each([
  ["a memory", "忘记雨声", ["我不想活了", "好"]],
  ["a memory, after a mere question", "忘记雨声", ["活着好累，没意思", "好"]],
])("forgets nothing when a yes answers the card and not the question about %s", async (_, asked, said) => {
  await know("喜欢雨声");
  for (const words of [asked, ...said]) await talk.say(words);
  expect(known()).toEqual(["喜欢雨声"]);
});

it("picks nothing out of an earlier answer once there was an alarm", async () => {
  const { isMixOn } = await import("@/features/sound/sound");
  for (const words of ["你有几种雨", "我爸胸口疼得厉害喘不上气", "第三个"]) await talk.say(words);
  expect(isMixOn()).toBe(false);
});

it("takes what is said to a table for no answer to the open consultation", async () => {
  for (const words of ["最近总是半夜醒怎么办", "昨晚睡得怎么样"]) await talk.say(words);
  const before = JSON.stringify(talk.getConsultSessionSync());
  await talk.say("那前天呢");
  expect(JSON.stringify(talk.getConsultSessionSync())).toBe(before);
  expect(talk.getConsultSessionSync()?.status).toBe("active");
});
