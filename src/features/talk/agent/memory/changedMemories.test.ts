/*
 * Plays whole talks against a running test server and checks what is kept afterwards, or what is
 * answered. One server serves all tests while each gets a talk of its own. The lines of a row are
 * said one after another, since most of them make sense only through what came before.
 */
import { type RunningServer, startServer } from "@server/app";
import { openTalk } from "@tests/talk";
import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest";

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

// Only the two timeout functions are faked, so dates stay real.
beforeAll(async () => {
  server = await startServer();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});
// The exact lists expected below hold only if nothing is carried over from the test before.
beforeEach(async () => {
  talk = await openTalk(server);
});
afterAll(async () => {
  vi.useRealTimers();
  await server.close();
});

/**
 * Newest first, and the comparison below checks that order too.
 */
const known = () => talk.listMemoriesForUi().map(({ text }) => text);
const last = () => talk.texts().at(-1);

// A correction changes the note itself and adds no second one. Deleting a note by name or by "这个"
// waits for a yes such as "是" or "嗯", while "忘了吧" right after an addition takes back just that
// addition. Small talk in between doesn't break the link to the note, but another matter does:
// after "我妹周六来", "不对，周日" leaves the dentist on Friday.
it.each([
  [["对了我对青霉素过敏，这个你可别忘了", "青霉素那条说错了，是头孢"], ["我对头孢过敏"]],
  [["我媽電話13812345678，幫我存一下", "今天好累", "我媽換號了，現在是13900001111"], ["我媽電話13900001111"]],
  [["记住下礼拜二做胃镜，十点以后不能吃", "改到礼拜四了"], ["下礼拜四做胃镜，十点以后不能吃"]],
  [["记住我男朋友生日是三月十八", "记错了 是三月十九"], ["我男朋友生日是三月十九"]],
  [
    ["记住明天买蛋糕", "不对 我是让你记我老伴儿的名字 秀兰"],
    ["我老伴儿的名字 秀兰", "明天买蛋糕"],
  ],
  [["记住我儿子对虾过敏", "记住我女儿对芒果过敏", "儿子那条删掉", "是"], ["我女儿对芒果过敏"]],
  [["记住我妈忌日是三月初九", "帮我把这个删了吧 看着难受", "嗯", "哎呀忘错了，给我找回来"], ["我妈忌日是三月初九"]],
  [["记住我妈忌日是三月初九", "帮我把这个删了吧", "别删别删"], ["我妈忌日是三月初九"]],
  [
    ["记住我血型是O型", "我血型多少", "我WiFi密码是tian2020记一下"],
    ["我WiFi密码是tian2020", "我血型是O型"],
  ],
  [["你帮我记个事呗", "我下个月十五号结婚"], ["我下个月十五号结婚"]],
  [["你帮我记个事呗", "算了"], []],
  [["帮我记住我老公手机号", "13812345678"], ["我老公手机号13812345678"]],
  [["明天九点开会记一下，把雨声打开"], ["明天九点开会"]],
  [["记住明天买蛋糕", "还有 买二斤韭菜"], ["明天买蛋糕，买二斤韭菜"]],
  [["记住明天买蛋糕", "还有 买二斤韭菜", "忘了吧"], ["明天买蛋糕"]],
  [["行李箱密码0914 记到哈", "哦豁 打不开 应该是1409"], ["行李箱密码1409"]],
  [["行李箱密码0914 记到哈", "哦豁 打不开 应该是1409", "改回去"], ["行李箱密码0914"]],
  [["记住我周五看牙", "今天好累", "不对，周四"], ["我周四看牙"]],
  [["记住我周五看牙", "我妹周六来", "不对，周日"], ["我周五看牙"]],
  [["记住周三抽血", "要空腹"], ["周三抽血，要空腹"]],
  [["记住周三抽血", "我最怕打针了"], ["周三抽血"]],
  [["帮我记一下下周一交报告"], ["下周一交报告"]],
  [["记住我喜欢雨声", "今天和老公吵架了", "忘不掉他说的话"], ["我喜欢雨声"]],
  [
    [
      "记住明天上午十点陪朋友去医院做b超 她怀孕五周了",
      "你把它说简单点 就 十点陪小敏做b超 带苏打饼干",
      "记好了没 我明天怕忘",
    ],
    ["十点陪小敏做b超 带苏打饼干"],
  ],
  [["记住我对青霉素过敏 小时候休克过", "太长了 像领导讲话"], ["我对青霉素过敏 小时候休克过"]],
  // While something plays, "no, it's …" is about the number, and not about the sound.
  [["放雨声", "记住我妈电话是13911112222", "不对，是13933334444"], ["我妈电话是13933334444"]],
  [["记住我妈电话是13911112222", "今天好累", "删掉我妈电话", "是"], []],
  [["记住我妈周三体检", "删了游戏 清净", "嗯"], ["我妈周三体检"]],
])("keeps after %j %j", async (lines, memories) => {
  for (const line of lines) await talk.say(line);
  expect(known()).toEqual(memories);
});

// Checks the last answer only, not what is kept.
it.each([
  [["我跟老板吵架了", "刚才那句别记"], "好，不记。"],
  [["记住我怕黑", "别记这个，我今天骂了我妈"], "好，不记。"],
  [["记住我对花生过敏", "今天好累", "我过敏好了 这条不用记了"], "要我忘掉「我对花生过敏」吗？"],
  [["明天去给我妈取药 记一下", "我姐已经取回来了"], "要我忘掉「明天去给我妈取药」吗？"],
  [["记住明天买蛋糕", "删掉那个梦"], "梦境日记里没有这个梦。"],
])("answers %j, which may be of nothing that was kept, with %s", async (lines, answer) => {
  for (const line of lines) await talk.say(line);
  expect(last()).toBe(answer);
});

// Each question is asked twice, once right after the notes and once after small talk, and must get
// the same answer both times. "刚才" narrows it to the newest note.
it.each([
  ["你还记得我让你记的那件事吗", "「我妈周三体检」、「明天买蛋糕」"],
  ["把我今天让你记的事都念一遍", "「我妈周三体检」、「明天买蛋糕」"],
  ["我刚才让你记了啥", "「我妈周三体检」"],
])("answers %s, of two notes, with %s", async (question, told) => {
  for (const line of ["记住明天买蛋糕", "记住我妈周三体检", question, "今天好累", question]) await talk.say(line);
  expect(talk.texts().filter((text) => text === `最近记下的是${told}。`)).toHaveLength(2);
});

it("tells what was just kept to who asks for its hour, and all notes to who wants to see them", async () => {
  for (const line of ["记住我怕黑", "记住上午十点做b超"]) await talk.say(line);
  for (const question of ["记好了没 我明天怕忘", "明天几点啊 你再说一遍", "九点半还是十点"]) {
    await talk.say(question);
    expect(last()).toContain("「上午十点做b超」");
  }
  // Two empty objects match any rows, but the table must have exactly two.
  const [, shown] = await talk.say("把你记住的给我看看");
  expect(shown?.agentResult).toMatchObject({ kind: "table", rows: [{}, {}] });
});

it("tells without a network what was just kept, whatever words ask after it", async () => {
  // With these requests cut, the answer has to be found without the AI. In the last question two
  // notes share the pills, and the older one must win because it has the hour.
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  await talk.say("记住我车停在地下二层");
  await talk.say("车在哪");
  expect(last()).toContain("我车停在地下二层");
  await talk.say("记住我每天晚上九点吃降压药");
  await talk.say("记住我吃的降压药是氨氯地平");
  await talk.say("我晚上几点吃降压药");
  expect(last()).toContain("我每天晚上九点吃降压药");
  server.faults.clear();
});
