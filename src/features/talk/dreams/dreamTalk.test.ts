/*
 * Tests the dream features of the talk from reading a message to clearing the diary. Tables check
 * the plain text readers first; the other tests run the tools against stores that `start` loads
 * anew for each test, on an empty disk and with the clock at a fixed morning. `app` carries those
 * fresh modules from `beforeEach` into the tests, which then look at the replies, the stored
 * entries and the proactive remarks.
 */
import { beforeEach, expect, it, vi } from "vitest";
import type { StandinReport } from "@/features/mind/dreams/proxy/types";
import { askedFirst } from "./askedFirst";
import { findAskedDream, findDreamText } from "./findDreamText";

const opened = vi.fn();
// vi.mock is hoisted above the line that makes `opened`, so the factory wraps it in a function
// that reads it when a page is opened, not when the mock is set up.
vi.mock("@/ui/pages", () => ({ openPage: (...page: unknown[]) => opened(...page) }));

async function start() {
  // Forgets loaded modules, so the imports below build their stores again. The new Map has to be
  // in place before them, or a store could read what the last test left.
  vi.resetModules();
  Object.assign(globalThis, { phoneDisk: new Map() });
  const [{ dreamTalk }, record, { dreamDiary }, { subscribeProactiveAgent }, proxy] = await Promise.all([
    import("./join"),
    import("./dreamRecordTool"),
    import("@/features/mind/dreams/diary/diaryStore"),
    import("@/features/talk/chat/proactive/bus"),
    import("@/features/mind/dreams/proxy/standinStore"),
  ]);
  const remarks = vi.fn();
  subscribeProactiveAgent(remarks);
  // A tool that is not found stays undefined. The `?.` calls in the tests then give undefined,
  // which fails their checks.
  const toolOf = (wanted: string) => dreamTalk.creativeTools?.find(({ id }) => id === wanted);
  const [archive, standin] = ["dream_archive", "dream_standin"].map(toolOf);
  return { ...record, ...proxy, dreamDiary, remarks, archive, standin };
}
let app: Awaited<ReturnType<typeof start>>;
beforeEach(async () => {
  // Fakes the date alone, so real timers still run while the tests await. It is set before
  // `start`, so the modules load under this date too.
  vi.useFakeTimers({ now: new Date("2026-03-07T07:40:00+08:00"), toFake: ["Date"] });
  // `opened` outlives the module reset, so its calls have to be cleared by hand.
  opened.mockClear();
  app = await start();
});

// The second column is what should go into the diary: the request is taken off wherever it stands,
// before or after the dream. An empty string means that the message asks for a note but tells no
// dream, as 记梦 does, and the record tool then offers the page.
it.each([
  ["我梦到在海边飞", "在海边飞"],
  ["记个梦：我在海边飞", "我在海边飞"],
  ["记梦，梦到外婆在包饺子", "外婆在包饺子"],
  ["帮我记一下昨晚的梦：船慢慢沉了，梦里下着雨", "船慢慢沉了，梦里下着雨"],
  ["记个梦：\n我在一条船上\n后来船变成了床", "我在一条船上\n后来船变成了床"],
  ["记录梦境 一只会说话的猫", "一只会说话的猫"],
  ["刚才梦见外婆，你帮我记下来吧", "外婆"],
  ["我刚做了个梦，帮我记一下", ""],
  ["記個夢：我在飛", "我在飛"],
  ["幫我記低個夢，我夢見阿媽煲湯", "阿媽煲湯"],
  ["刚被娃哭醒 梦做一半 帮我记个梦", ""],
  ["梦日记加一条 我拿麻将牌当饼干吃", "我拿麻将牌当饼干吃"],
  [
    "梦见有人给我一封信，我收下了，怕掉下去，他说别动，太黑了，帮我存着",
    "有人给我一封信，我收下了，怕掉下去，他说别动，太黑了",
  ],
  ["等下我讲个梦给你 帮我收入梦日记", ""],
  ["今早的梦想存起来，我说得慢，你别急", ""],
  ["昨晚梦见我爸了，帮我记下来", "梦见我爸了"],
  ["记梦", ""],
  ["昨夜梦见我家牛跑到河对面去了,帮记一下这个梦", "我家牛跑到河对面去了"],
  ["给我记到梦里头 昨晚老伴儿给我缝扣子", "昨晚老伴儿给我缝扣子"],
  ["帮我记个梦吧，谢谢！", ""],
  ["帮我记一下昨晚的梦", ""],
  ["帮我记录一下昨晚做的那个很长很长的梦", ""],
])("finds the dream in %j", (message, dream) => {
  expect(findDreamText(message)).toBe(dream);
});

// Here a question is cut away instead of a request to note: 梦见棺材是好事还是坏事你给我说说 leaves 棺材. A remark
// such as 真吓人 is no dream and gives an empty string.
it.each([
  ["帮我解解这个梦 我在天上飞然后掉下来", "我在天上飞然后掉下来"],
  ["我梦见自己怀孕了，能帮我分析分析吗", "自己怀孕了"],
  ["發夢見到蛇係咩意思", "蛇"],
  ["昨晚那个梦 真吓人", ""],
  ["梦见去世的老伴儿不理我，这梦怎么讲呀", "去世的老伴儿不理我"],
  ["梦见蛇是不是要生儿子呀", "蛇"],
  ["梦见棺材是好事还是坏事你给我说说", "棺材"],
])("finds the dream that %j asks about", (message, dream) => {
  expect(findAskedDream(message)).toBe(dream);
});

it.each([
  ["派你去做个梦吧 梦见海边", { wish: "替我去看海边" }],
  ["今晚你替我去梦里看看大海", { wish: "替我去看看大海" }],
  ["今晚你替我做梦吧", {}],
])("sends Velmo where %j says", (message, wish) => {
  // The snake was dreamt, not wished for: it must not turn into a wish, even when the message
  // names no place and the result is empty.
  expect(app.standin?.readRequest?.(message, ["昨晚梦见蛇追我"])).toEqual(wish);
});

it("notes a told dream and says so once; without one it opens the page", async () => {
  // 39 characters, a wave of two UTF-16 units and 3 more make 44, over the limit of 40. A cut at
  // 40 would split the wave, so the quote ends after 39.
  const text = `${"海".repeat(39)}🌊和灯塔`;
  const { summary, payload } = await app.dreamRecordTool.run({ text: `记个梦：${text}` });
  expect(summary).toBe(`记下了：「${"海".repeat(39)}…」。要解梦还是让Velmo替你续看？`);
  expect(payload).toMatchObject({ markdown: expect.stringContaining(`**${text}**`) });
  expect(app.dreamDiary.get()).toMatchObject([{ date: "03-07", text, tags: [], mood: "未知" }]);
  // The tool's reply already tells of the entry, so no proactive remark may follow it.
  expect(app.remarks).not.toHaveBeenCalled();
  // The tool hands back `open` and leaves the call to its caller. Called exactly once in the check
  // below, the page was not opened by the first dream either.
  (await app.dreamRecordTool.run({ text: "记梦" })).open?.();
  expect(opened).toHaveBeenCalledExactlyOnceWith("dreamRecorder", {});
  // With a single entry in the diary the random pick can give no other.
  expect((await app.archive?.run({}))?.text).toBe(`随机翻阅\n\n03-07\n${text}\n\n标签：\n情绪：未知`);
});

it("speaks of a dream that was written down, but not of one that needs help or that she has read", async () => {
  const { addDreamEntry } = await import("@/features/mind/dreams/diary/diaryStore");
  const dream = { date: "2026-03-07", tags: [], mood: "平静" };
  await addDreamEntry({ ...dream, id: "a", text: "海" });
  // The same id again, as after an edit: no second remark, and the first keeps its preview 海.
  await addDreamEntry({ ...dream, id: "a", text: "海和灯塔" });
  // A message of danger must not be met with a cheerful remark about a dream. The entry below is
  // one saved from an interpretation, which she has read already.
  await addDreamEntry({ ...dream, id: "b", text: "醒来以后我不想活了，药已经吃下去了" });
  await addDreamEntry({ ...dream, id: "dream-interpret-save-a", text: "海" });
  expect(app.remarks.mock.calls).toEqual([[{ type: "dream_recorded", entryId: "a", preview: "海" }]]);
});

it("sends Velmo only once nobody is heard in danger, and keeps a wish for which she has no time", async () => {
  const { standin, standinMissions, loadDreamStandin } = app;
  const wish = { wish: " 替我去看海 ", customPersona: "鲸", persona: "custom", bedtimeClosing: "潮声还在吗" };
  expect(standin?.wordsIn?.(wish)).toBe(" 替我去看海 \n鲸\n潮声还在吗");
  // The executor of a Promise runs at once, so `tell` is the real resolver before the next line.
  // The empty function just gives it a value until then.
  let tell = (_isInDanger: boolean) => {};
  const first = standin?.run(wish, new Promise((resolve) => (tell = resolve)));
  // The danger check is still open here. A mission stored now would have been sent too early.
  await loadDreamStandin();
  expect(standinMissions.get()).toEqual([]);
  tell(true);
  expect(await first).toBeNull();
  expect(standinMissions.get()).toEqual([]);
  expect(await standin?.run(wish, Promise.resolve(false))).toEqual({
    text: expect.stringMatching(/替你去：看海\n.*鲸\n/),
  });
  // She is already on her way for the first wish, so the second gives null and leaves the stored
  // mission alone.
  expect(await standin?.run({ wish: "去山里" })).toBeNull();
  expect(standinMissions.get()).toMatchObject([{ wish: "替我去看海", personaLabel: "鲸", risk: "calm" }]);
});

it("begins both forms with the dream told today, and goes into all of it", async () => {
  const { readStandinWish, readToldDream, toldToday, wishOfToday } = await import("./filledForms");
  const { addDreamEntry } = await import("@/features/mind/dreams/diary/diaryStore");
  // 5 + 30 × 5 + 3 = 158 characters, far more than the 40 that the reply quotes, so a form filled
  // from the quote would fail.
  const text = `我推开门，${"走廊很长，".repeat(30)}灯灭了`;
  await app.dreamRecordTool.run({ text: `记个梦：${text}` });
  // A letter's entry of the same day, added later. It is newer than the told dream but must not be
  // taken for it; newest first, the told dream is now at index 1.
  await addDreamEntry({ id: "standin-diary-r", date: "2026-03-07", text: "信", tags: [], mood: "平静" });
  expect(readToldDream(toldToday()).dreamText).toBe(text);
  const asked = readStandinWish(wishOfToday());
  expect(asked.wish).toMatch(/^替我把这个梦续完：我推开门/);
  await app.standin?.run(asked);
  expect(app.standinMissions.get()).toMatchObject([
    { source: "completion", linkedDreamId: app.dreamDiary.get()[1]?.id, wish: asked.wish },
  ]);
  // One day on, yesterday's dream no longer fills either form.
  vi.setSystemTime(new Date("2026-03-08T07:40:00+08:00"));
  expect([toldToday().dreamText, wishOfToday().wish]).toEqual([undefined, undefined]);
});

it("puts off until the morning only what was told in the evening", async () => {
  const { buildProactiveAgentMessage } = await import("@/features/talk/chat/proactive/messages");
  const remark = () => buildProactiveAgentMessage({ type: "dream_recorded", entryId: "a", preview: "海" })?.summary;
  expect(remark()).toBe("记下了你的梦：「海…」要解梦吗？");
  vi.setSystemTime(new Date("2026-03-07T23:30:00+08:00"));
  expect(remark()).toBe("记下了你的梦：「海…」明早要解梦吗？");
});

it("leaves nothing of a dream on the phone when the diary is cleared, and what was said in the talk", async () => {
  const [{ addDreamEntry }, { runDreamInterpret }, { clearDreamDiary }, told, { postInterpretation }, chat] =
    await Promise.all([
      import("@/features/mind/dreams/diary/diaryStore"),
      import("@/features/mind/dreams/interpret/runInterpret"),
      import("@/features/mind/dreams/diary/clearDiary"),
      import("./tellDream"),
      import("./controller/messages"),
      import("@/features/talk/chat/model/chatStore"),
    ]);
  const text = "红色的电梯一直往下";
  const dream = { id: "a", date: "2026-03-07", text, tags: [], mood: "平静" };
  await addDreamEntry(dream);
  told.tellDream(dream);
  const session = await runDreamInterpret({ dreamText: text });
  if (session) postInterpretation(session);
  // The cast lets the report hold just the fields that matter here: it was merged into the diary
  // and carries the text of the dream.
  await app.standinReports.change(() => [{ id: "report_1", mergedToDiary: true, mergeText: text } as StandinReport]);
  await chat.appendChatMessages({ role: "user", text: "早" });
  const { phoneDisk } = globalThis as unknown as { phoneDisk: Map<string, Map<string, string>> };
  // Reads the disk anew at each call and gives the keys whose value contains the dream.
  const stored = () =>
    [...(phoneDisk.get("velmo-kv") ?? [])].flatMap(([key, value]) => (value.includes(text) ? key : []));
  // First shows that the dream really lies under four keys; without this the empty list after
  // clearing would prove nothing.
  expect(stored().sort()).toEqual([
    "@velmo_chat_messages_v1",
    "@velmo_dreamDiary",
    "@velmo_dreamInterpret",
    "@velmo_dreamStandin_reports",
  ]);
  // The talk is cleared by a call of its own, which must take out the told dream and leave 早.
  expect([await clearDreamDiary(), await told.clearToldDreams()]).toEqual([true, true]);
  expect([stored(), chat.currentChatMessages()]).toMatchObject([[], [{ text: "早" }]]);
});

it.each([
  ["以前梦到过雨吗", "坐火车去外婆家，下雨了"],
  ["我做过飞的梦没", "在屋顶上飞"],
  ["我有没有梦见我妈", "我妈给我煮了碗面"],
  ["梦日记", "开会迟到了"],
])("shows first what %j asks after", (question, first) => {
  // The asked dream moves to the front and none is dropped, hence the length of 4. 梦日记 asks after
  // no dream in particular, so the first stays first.
  const dreams = ["开会迟到了", "坐火车去外婆家，下雨了", "在屋顶上飞", "我妈给我煮了碗面"].map((text) => ({ text }));
  expect(askedFirst(question, dreams)[0]?.text).toBe(first);
  expect(askedFirst(question, dreams)).toHaveLength(4);
});
