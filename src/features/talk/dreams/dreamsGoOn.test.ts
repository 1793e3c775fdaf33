/*
 * Plays whole conversations against a running server and checks what they leave in the diary, the
 * sound and the memories. One server serves the file, while each test opens its own talk. `say`
 * sends lines in order, so a later line can refer to, confirm or take back what an earlier one
 * did.
 */
import { type RunningServer, startServer } from "@server/app";
import { openTalk, through } from "@tests/talk";
import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest";

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
let diary: typeof import("@/features/mind/dreams/diary/diaryStore");
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

// The server starts on real timers and the clock is faked after it; `afterAll` goes the other way
// and restores the timers before closing.
beforeAll(async () => {
  server = await startServer();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now: new Date("2026-12-24T22:40:00+08:00") });
});
beforeEach(async () => {
  talk = await openTalk(server);
  diary = await import("@/features/mind/dreams/diary/diaryStore");
});
afterAll(async () => {
  vi.useRealTimers();
  await server.close();
});

/**
 * Newest first: a dream written later stands before the one told earlier.
 */
const dreams = () => diary.dreamDiary.get().map(({ text }) => text);
/** On the diary's page, beside the talk. */
const write = (text: string) =>
  through(diary.addDreamEntry({ id: `dream_${Date.now()}_page`, date: "12-24", text, tags: [], mood: "平静" }));
async function say(...lines: string[]) {
  // Overwritten by each line, so the result is the last reply to the last line, or undefined if
  // there was none.
  let replies: Awaited<ReturnType<typeof talk.say>> = [];
  for (const line of lines) replies = await talk.say(line);
  return replies.at(-1)?.text;
}

it("deletes only the dream that it asked about", async () => {
  await write("妈妈在买菜");
  await say("记梦：妈妈在揉面", "删掉刚才那个梦");
  // The dream goes away between the question and the yes. 好 must then not fall on the one that is
  // left.
  await through(diary.dreamDiary.change((all) => all.filter(({ text }) => text !== "妈妈在揉面")));
  expect([await say("好"), dreams()]).toEqual(["梦境日记里没有这个梦。", ["妈妈在买菜"]]);
});

it("changes the dream that was shown, not one written since", async () => {
  await say("记梦：妈妈在揉面", "念念刚才那个梦");
  await write("妈妈在买菜");
  // The correction comes right after the dream was shown; the addition comes after a 谢谢 and so
  // names 那个梦 again.
  await say("不是妈妈，是奶奶", "谢谢", "那个梦再补一句，她在笑");
  expect(dreams()).toEqual(["妈妈在买菜", "奶奶在揉面，她在笑"]);
  await say("删了吧", "删掉它");
  expect(dreams()).toEqual(["妈妈在买菜"]);
});

// These lines sound like edits but are about sounds, reminders or errands, or, with 留着, turn down
// the replacement that was offered.
it.each([
  ["改成放一整晚的雨声"],
  ["改成每天提醒我喝水"],
  ["改成奶奶在院子里晒被子", "留着"],
  ["明天要买牛奶，帮我写上"],
  ["谢谢", "明天要买牛奶，帮我写上"],
  ["谢谢", "不是妈妈，是奶奶要来"],
  ["再加上 海浪声"],
])("leaves the dream as it is for %j", async (...lines) => {
  await say("记梦：妈妈在揉面", ...lines);
  expect(dreams()).toEqual(["妈妈在揉面"]);
});

// Deleting takes a yes, which a 别删 withholds, and a deleted dream can still be brought back.
it.each([
  [["天井里还有一只橘猫", "爷爷也在 这个也加进去"], ["妈妈在揉面，天井里还有一只橘猫，爷爷也在"]],
  [["删了吧这个梦", "嗯"], []],
  [["删了吧这个梦", "哎不对，别删"], ["妈妈在揉面"]],
  [["删了吧这个梦", "嗯", "还能找回来吗"], ["妈妈在揉面"]],
  [["记梦：我变成一条鱼", "把揉面那个删了", "好"], ["我变成一条鱼"]],
  [["记住我明天要交水费", "那个梦你存了吗"], ["妈妈在揉面"]],
])("does what %j asks of the dream: %j", async (lines, left) => {
  await say("记梦：妈妈在揉面", ...lines);
  expect(dreams()).toEqual(left);
});

it("replaces a whole dream once the user has said yes", async () => {
  await say("记梦：妈妈在揉面", "改成奶奶在院子里晒被子", "好");
  expect(dreams()).toEqual(["奶奶在院子里晒被子"]);
});

it("corrects in the characters of the diary, and says so only when something changed", async () => {
  // The diary has 媽媽 and the user writes 妈妈; the correction has to match across the two scripts.
  expect(await say("记梦：媽媽在揉面", "不是妈妈，是奶奶")).toMatch("改好了");
  expect(dreams()).toEqual(["奶奶在揉面"]);
  expect(await say("不是日记，是照片")).not.toMatch("改好了");
});

// 关了吧 and 算了 belong to the dream here, so they neither stop the rain nor cancel the note.
it.each([
  ["我梦见妈妈在喊，关了吧，我就醒了，记一下这个梦", "妈妈在喊，关了吧，我就醒了"],
  ["我梦见在考场里怎么都写不完，算了，交卷走人，帮我记下这个梦", "在考场里怎么都写不完，算了，交卷走人"],
  ["记梦：卷子写不完，算了，交卷走人", "卷子写不完，算了，交卷走人"],
])("notes all of %j, and the rain goes on", async (message, dream) => {
  const { isMixOn } = await import("@/features/sound/sound");
  await say("放雨声", message);
  expect([dreams(), isMixOn()]).toEqual([[dream], true]);
  await say("删掉刚才那个梦", "删掉它");
  expect(dreams()).toEqual([]);
});

it("notes nothing that was taken back", async () => {
  await say("记梦，算了，太晚了", "帮我记一下昨晚的梦，算了，明天再说", "我梦见我妈在喊，帮我记下来，算了，不用了");
  expect(dreams()).toEqual([]);
});

it("ends the sound before it notes what follows", async () => {
  const { isMixOn } = await import("@/features/sound/sound");
  // The first 关了吧 stands before 记梦 and ends the rain; the second is spoken inside the dream and is
  // noted with it.
  await say("放雨声", "关了吧，记梦：妈妈在喊。她说：关了吧，我就醒了");
  expect([dreams(), isMixOn()]).toEqual([["妈妈在喊。她说：关了吧，我就醒了"], false]);
});

it("keeps no fact that was taken back", async () => {
  await say("明天得买牛奶，帮我记一下，算了，不用记了", "明天得买牛奶你帮我记着，算了，不用了");
  expect(talk.listMemoriesForUi()).toEqual([]);
});
