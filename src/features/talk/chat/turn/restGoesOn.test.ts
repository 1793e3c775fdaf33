/*
 * Holds whole conversations to see that short words are understood from what was shown just before
 * them. "4-7-8那个" picks a practice after a breathing exercise, but is mere talk in a fresh chat.
 * Each test speaks its lines in order in one chat, so an answer rests on those before it. Answers
 * are compared by the fields that matter, and the list of opened pages tells whether something was
 * really started.
 */
import { type RunningServer, startServer } from "@server/app";
import { CODE } from "@tests/phones";
import { openTalk, through } from "@tests/talk";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { BedtimeStoryEpisode } from "@/features/talk/bedtimeStory/types";

let server: RunningServer;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
  const now = new Date("2026-12-09T21:40:00+08:00");
  // `Date` is faked too, so the evening is the same on each run and a test can move the clock on
  // with `setSystemTime`.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now });
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

async function open() {
  const talk = await openTalk(server);
  const [{ creativeTools }, { loadToolView }, pages] = await Promise.all([
    import("@/features/talk/creativeTools/creativeTools"),
    import("@/features/talk/creativeTools/toolViews"),
    import("@/ui/pages"),
  ]);
  // Waiting for every view here keeps their loading out of the conversations.
  await Promise.all(creativeTools().map(loadToolView));
  return { ...talk, ...pages };
}

const story = { tool: "bedtime_story" };
const practice = (toolState: object) => ({ tool: "meditation", toolState });
/**
 * Talk is known by having a `chatStyle`, whichever it is. `toMatchObject` passes over fields that
 * aren't named, so the wording is left open.
 */
const talk = { chatStyle: expect.any(String) };

/** What was asked for, and then what is said to the answer, with what it brings. */
const evenings: [string, [string, object][]][] = [
  [
    "讲个故事",
    [
      ["好的", talk],
      ["换一个", story],
      ["哈哈", talk],
      ["第二个孩子要出生了", talk],
      ["换一个 这个听过了", story],
      ["不是声音，我说故事换一个", story],
      ["有点长 来个短的", story],
      ["上一个再讲一遍", { ...story, toolState: { again: true } }],
      ["回来了，刚才讲到哪了", { ...story, toolState: { again: true } }],
      ["刚才那个再来一遍", story],
      ["故事讲到这吧", { text: "好，不讲了。" }],
      ["停 别讲了", { text: "好，不讲了。" }],
    ],
  ],
  [
    "带我做个呼吸吧，2分钟的",
    [
      ["好的", talk],
      ["换一种呼吸", practice({ play: "scan" })],
      ["4-7-8那个", practice({ play: "lamp" })],
      ["太长了 换个短的", practice({ play: "lamp", durationMinutes: 3 })],
      ["太快了 我跟不上", practice({ play: "scan" })],
      ["重新来一遍吧", practice({ play: "scan" })],
      ["不想做了", { text: "好，不做了。歇着就行。" }],
    ],
  ],
  [
    "有没有卖枕头的 我这脖子不得劲",
    [
      ["我妈也有一个", talk],
      ["多少钱", { text: "「荞麦安睡枕」129 元，或者用 1290 能量换。" }],
      ["太贵了 有便宜的吗", { text: "没有更便宜的了，最低就是 129 元。" }],
      ["荞麦皮的有没有", { text: "有。" }],
      ["乳胶的有没有", { text: "乳胶的没有，有的是这些。" }],
      ["那个枕头怎么买", { text: expect.stringMatching("^「荞麦安睡枕」打开了") }],
    ],
  ],
  ["有什么助眠好物", [["有便宜点的吗", { text: "这几样便宜些。" }]]],
  [
    "测一下心率",
    [
      ["我妈戴着呢", talk],
      ["我戴着呢 昨晚还有数呢 怎么说没连", { text: expect.stringMatching("^戴着它就在记") }],
      ["连上了吗", { text: expect.stringMatching("设备还没连上") }],
    ],
  ],
];

it.each(evenings)("goes on from the answer to %s", async (asked, next) => {
  const chat = await open();
  await chat.say(asked);
  // The last message is the one compared, since a guide may stand before the card. `words` goes to
  // `expect` as well, so that a failure names the line that was misread.
  for (const [words, answer] of next) expect((await chat.say(words)).at(-1), words).toMatchObject(answer);
});

it("takes up the story that was told, and ends the one that plays", async () => {
  const chat = await open();
  const { runToolCard } = await import("../model/toolCards");
  const listen = async (words: string) => {
    const [, guide, card] = await chat.say(words);
    // Asking only brings the card. The page is expected to be open after the card has been run,
    // with the card's own state handed on.
    await through(runToolCard(card?.id ?? "", { ...card?.toolState }));
    expect(chat.isPageOpen("bedtimeStory"), words).toBe(true);
    const { told } = chat.openedPages().find(({ name }) => name === "bedtimeStory") ?? {};
    return { said: guide?.text, ...(told as { episode: BedtimeStoryEpisode }) };
  };
  // Nothing has been told yet, and still both are taken as an end, not as a wish for a story or a
  // practice.
  for (const words of ["故事讲到这吧", "呼吸练习做到这吧"])
    expect((await chat.say(words)).at(-1), words).toMatchObject({ agentResult: { action: "ended" } });
  await chat.say("讲个故事");
  // This story was offered, but its card was never run, so there is nothing to take up again and
  // he is told to start it.
  expect((await chat.say("刚才那个再来一遍"))[1]?.text).toBe("刚才那个还没开讲呢。点一下，从头听。");
  const { said, episode } = await listen("姑娘 讲个牛郎织女");
  expect(said).toMatch("这个我不会讲");
  await chat.say("停");
  expect(chat.isPageOpen("bedtimeStory")).toBe(false);
  // Stopping closes the page but must not lose the story: the whole episode has to be equal, and
  // the guide has to name its title. "换一个" afterwards must bring another recipe.
  const again = { said: expect.stringContaining(`「${episode.title}」`), episode };
  expect(await listen("回来了，继续刚才的故事")).toEqual(again);
  expect((await listen("换一个")).episode.recipeId).not.toBe(episode.recipeId);
});

it("leaves the same words to the talk when nothing was shown", async () => {
  const chat = await open();
  // All are said in one chat, so none of them may leave a subject behind for the next to refer to.
  for (const words of ["多少钱", "4-7-8那个", "再来一遍", "不想做了", "我戴着呢", "上一个再讲一遍", "第一个先来吧"])
    expect((await chat.say(words)).at(-1), words).toMatchObject(talk);
});

it.each([
  ["带我做个呼吸", ["不想做了", "太长了", "再来一遍", "换一个", "停"]],
  ["讲个故事", ["不想听了", "换一个", "继续", "停"]],
  ["有什么助眠好物", ["还有别的吗", "就要那个"]],
  ["今晚帮我安排", ["第一个先来吧"]],
  ["手机放枕头边行不行", ["好 开始吧"]],
  ["昨晚怎么样", ["怎么改", "是不是搞错了", "哪天最好"]],
])("takes bare words for talk once something else was spoken of after %s", async (asked, words) => {
  const chat = await open();
  await chat.say(asked);
  // A single remark about something else is enough to cut the tie to what was shown.
  await chat.say("我老板好烦");
  for (const message of words) expect((await chat.say(message)).at(-1), message).toMatchObject(talk);
  // The answers alone wouldn't tell if a page had been opened beside them.
  expect(chat.openedPages().filter(({ isOpen }) => isOpen)).toEqual([]);
});

it("speaks of the same night when four o'clock has passed since", async () => {
  vi.setSystemTime(new Date("2026-12-10T03:57:00+08:00"));
  const chat = await open();
  for (const nightDate of ["2026-12-08", "2026-12-09"]) {
    // Two lengths tell the nights apart: 420 minutes are 7小时, 400 are 6小时40分钟. After the clock has
    // moved from 03:57 to 04:02, both the length and "前天" must still be counted from the night
    // that was shown.
    const durationMinutes = nightDate.endsWith("8") ? 400 : 420;
    const night = { nightDate, durationMinutes, score: 80, primarySource: "device_sleep" as const };
    await through(chat.upsertSleepNight(night));
  }
  await chat.say("昨晚怎么样");
  vi.setSystemTime(new Date("2026-12-10T04:02:00+08:00"));
  expect((await chat.say("睡了多久")).at(-1)?.text).toMatch("睡了 7小时");
  expect((await chat.say("那前天呢")).at(-1)?.text).toMatch("睡了 6小时40分钟");
});

it("begins with the task that was picked", async () => {
  const chat = await open();
  const shown = (await chat.say("今晚帮我安排")).at(-1)?.agentResult;
  const tasks = shown?.kind === "tasks" ? shown.items : [];
  // The place of the task in the list isn't taken for granted: at index 1 the words become
  // "第二个先来吧". It has to be among the first three, as there are no more numerals to choose from.
  const at = tasks.findIndex(({ id }) => id === "early_sleep");
  const words = `第${"一二三"[at]}个先来吧`;
  await chat.say(words);
  expect(chat.isPageOpen("sleepMonitor")).toBe(true);
});

it("does nothing that was denied or taken back, and answers what is asked of devices without a scan", async () => {
  const chat = await open();
  // "睡眠报告我不看" names a report and refuses it, "想听个故事，算了" takes the wish back, and "任务做不完" only
  // complains. A keyword alone must start nothing.
  const denied =
    "别测心率|想听个故事，算了，太晚了|你给我说说 你都会干嘛|再见，周报|睡眠报告我不看|任务做不完|还能睡几个小时 6点半要起";
  for (const words of denied.split("|")) expect((await chat.say(words)).at(-1), words).toMatchObject(talk);
  const facts: [string, string][] = [
    ["戒指没电了是不是就不记了", "没电那会儿就记不了"],
    ["刚才这一觉戒指记下来了吗", "还没有同步过来"],
    ["我上夜班白天睡，戒指会记吗", "戴着睡，它就记"],
    ["能量血压吗 这戒指", "戒指量不了血压"],
    ["戒指防水吗", "防不防水我不知道"],
    ["新买的戒指到了，怎么戴", "戴哪根手指，按说明书来"],
    ["准备买个手环，咋连", "充好电，戴上，手机开着蓝牙。再说「帮我连接手环」"],
    ["床垫下周到，到了怎么连", "先通上电。再说「帮我连接床垫」"],
  ];
  // Goods are on show from here on, and the questions about rings and mattresses that follow must
  // still get their facts.
  expect((await chat.say("那个枕头怎么买")).at(-1)?.agentResult).toMatchObject({ kind: "products" });
  for (const [words, answer] of facts) expect((await chat.say(words)).at(-1)?.text, words).toMatch(answer);
  expect(chat.openedPages().filter(({ isOpen }) => isOpen)).toEqual([]);
  // The counterpart to the empty list above: in this same chat a page does open when it is plainly
  // asked for.
  await chat.say("30秒打卡");
  expect(chat.isPageOpen("checkIn")).toBe(true);
});
