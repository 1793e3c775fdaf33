/*
 * Checks how motifs are found in a dream's words, how they are counted over a diary or a week, and
 * how a dream becomes a poem for strangers. Entries are built in memory and handed straight to the
 * functions, with today's date passed in where it matters, so no diary has to be stored. Only the
 * last test replaces the answers of callAI.
 */
import { describe, expect, it, vi } from "vitest";
import * as ai from "@/features/mind/ai/callAI";
import { dreamDate, getDreamMap, getImageFrequencies, getWeeklyDreamEcho, ownDreams, recentDreams } from "./echo";
import { extractDreamImages, IMAGE_NAMES } from "./motifs";
import { aiAnonymizeDream, anonymizeDream } from "./poem";
import type { DreamEntry } from "./types";

const dream = (text: string, more: Partial<DreamEntry> = {}): DreamEntry => ({
  id: `dream_${text}`,
  date: "2026-03-07",
  text,
  tags: [],
  mood: "平静",
  ...more,
});
/**
 * Names come in the order of the motif table, not of the words: 骑车从桥上掉了，河很黑 falls first and meets
 * the river later, yet gives 水 before 坠落.
 */
const namesIn = (text: string) =>
  extractDreamImages(dream(text))
    .map((key) => IMAGE_NAMES[key])
    .join(" ");

describe("motifs", () => {
  // An empty second column means that a keyword inside an everyday word must not count, as 海 in
  // 上海. The last row is in traditional characters, which are simplified before the search.
  it.each([
    ["妈妈把最后一块蛋糕吃掉了", ""],
    ["曾经很喜欢的一首歌一直在响", ""],
    ["在上海开了一家花店", ""],
    ["很轻松地晒着太阳", ""],
    ["大家一起包饺子", ""],
    ["跑去买了一杯果汁，忘掉付钱", ""],
    ["在超市挑水果，手机屏幕碎了", ""],
    ["笑死我了，朋友在说西班牙的事", ""],
    ["坐飞机，邻座一直问我问题", ""],
    ["他松了一口气，说问题不大", ""],
    ["讨论国家大事，专家很沉默", ""],
    ["刷牙的时候有人讲话题作文", ""],
    ["牙齿一颗一颗往下掉", "牙齿脱落"],
    ["从楼上掉了下去", "坠落"],
    ["一直往下掉，没有底", "坠落"],
    ["踩空了，掉楼下去了", "坠落"],
    ["他把碗里的肉挑掉，端进来给我", ""],
    ["不小心掉水里了", "水 坠落"],
    ["掉坑里爬不出来", "坠落"],
    ["骑车从桥上掉了，河很黑", "水 坠落"],
    ["在桥上吃火锅，把肉全吃掉了，纽扣掉了", ""],
    ["晚上海边很亮，我在飞", "水 飞行"],
    ["有人追我，我拼命跑", "被追赶"],
    ["大家都回家了，只剩我", "家/童年"],
    ["中了奖，开心死了，死死抓住奖券不放，醒了想这是什么鬼", ""],
    ["爷爷死了，又坐在院子里吃掉一个桃", "死亡"],
    ["在考场里找不到教室，窗外下雨", "水 考试 家/童年 旧校舍"],
    ["一只猫在办公室开会", "动物 办公"],
    ["和前任坐火车去远方", "旅行/路途 前任"],
    ["飛過老房子，有條龍魚在追我", "被追赶 飞行 家/童年 动物"],
  ])("%s: %s", (text, names) => {
    expect(namesIn(text)).toBe(names);
  });

  it("hears the recorder's tags, too", () => {
    // Ten tags give eight keys, for 旧地 and 亲人 contain no keyword.
    const tags = ["飞行", "坠落", "被追", "水", "考试", "旧地", "亲人", "陌生人", "动物", "工作"];
    const keys = ["water", "falling", "chased", "flying", "exam", "stranger", "animal", "work"];
    expect(extractDreamImages(dream("", { tags }))).toEqual(keys);
  });
});

it("counts motifs and says what a week's dreams have in common", () => {
  const [sea, flight, both] = [dream("大海"), dream("飞起来"), dream("飞过湖面")];
  const frequencies = getImageFrequencies([sea, flight, both, dream("湖")]);
  // The share is taken of all motif hits, not of the dreams: four dreams give 3 + 2 = 5 hits,
  // hence 60 and 40 percent.
  expect(frequencies.map(({ name, count, percentage }) => [name, count, percentage])).toEqual([
    ["水", 3, 60],
    ["飞行", 2, 40],
  ]);
  expect(getWeeklyDreamEcho([sea, dream("湖")])).toBe(
    "这周「水」在你梦里出现了 2 次。情绪淹没感，最近是否觉得事情太多、喘不过气？",
  );
  expect(getWeeklyDreamEcho([flight, both])).toBe(
    "这周「飞行」出现了 2 次，「水」出现了 1 次。飞行 在暗示你——渴望自由，现实中有束缚感",
  );
  expect([getWeeklyDreamEcho([]), getWeeklyDreamEcho([dream("晒太阳")])]).toEqual([null, null]);
  // All three counts are equal, and the stable sort then keeps the order in which the motifs were
  // first met.
  expect(getDreamMap([both, dream("狗")])).toEqual([
    { id: "water", name: "水", count: 1, relatedTo: ["flying"] },
    { id: "flying", name: "飞行", count: 1, relatedTo: ["water"] },
    { id: "animal", name: "动物", count: 1, relatedTo: [] },
  ]);
});

it("counts what was dreamt, once, and nothing that Velmo said of it or dreamt herself", () => {
  const hotpot = dream("和朋友吃火锅，锅里有只猫");
  const reading = `${hotpot.text}\n\n【醒来感】软软的\n【未竟问】门后是谁\nVelmo：梦不是考题，是考古。`;
  // The reading's own words and tags would add motifs, such as #考试 for an exam; only what stands
  // above 【醒来感】 may count.
  const saved = dream(reading, { id: "dream-interpret-save-1", tags: ["#解梦档案", "#考试"] });
  const letter = dream("我替你去了海边", { id: "standin-diary-1" });
  const namesOf = (diary: DreamEntry[]) =>
    getImageFrequencies(ownDreams(diary)).map(({ name, count }) => [name, count]);
  // Beside the plain dream its saved reading is dropped as a duplicate; alone, the reading stands
  // for the dream, so 动物 is counted once either way.
  expect([namesOf([letter, saved, hotpot]), namesOf([saved])]).toEqual([[["动物", 1]], [["动物", 1]]]);
});

it("takes for this week's only what was dreamt in its seven days", () => {
  const told = (date: string, time: string) => ({ id: `dream_${Date.parse(time)}`, date });
  const dates = ["2026-03-07", "2026-03-01", "2026-02-28", "2025-03-07", "2026-03-08"].map((date) =>
    dream("", { date }),
  );
  // The ages are 0, 6, 7, 365 and -1 days; only those from 0 to 6 belong to the week.
  expect(recentDreams(dates, "2026-03-07").map(({ date }) => date)).toEqual(["2026-03-07", "2026-03-01"]);
  // The year comes from the moment in the id. That moment is still 6 March in UTC, so the expected
  // day depends on the local clock.
  expect(dreamDate(told("03-07", "2025-03-07T07:40:00+08:00"), "2026-03-07")).toBe("2025-03-07");
  // Without a moment in the id, a day later in the year than today must lie in the year before.
  expect(dreamDate({ id: "old", date: "12-31" }, "2026-03-07")).toBe("2025-12-31");
  expect(dreamDate({ id: "old", date: "03-07" }, "2026-03-07")).toBe("2026-03-07");
});

// With fewer than two motifs the dream's own words are kept, cleaned of names and cut at 40
// characters. With two or more, only the scene of the first motif is told, and the waking line
// comes from another table.
it.each([
  [
    dream("2026年3月7日，我叫小明，在北京市的公司门前晒太阳，Anna也在。", { mood: "困惑" }),
    ["某天日，在某座城市的某个地方门前晒太阳，某人也在。", "醒来时略感恍惚", "—— 一个困惑的夜旅人"],
  ],
  [dream("晒".repeat(50), { mood: "不安" }), [`${"晒".repeat(40)}…`, "醒来时心有余悸", "—— 一个不安的夜旅人"]],
  [dream("在湖面上飞", { mood: "愉快" }), ["梦见一片水", "醒来时嘴角还挂着笑", "—— 一个愉快的夜旅人"]],
  [dream("猫在办公室", { mood: "" }), ["梦见一场关于动物的梦", "醒来时窗外还是黑的", "—— 一个平静的夜旅人"]],
])("makes a dream of which nobody can tell whose it was: %#", (entry, lines) => {
  expect(anonymizeDream(entry).split("\n")).toEqual(lines);
});

it.each([
  ["王秀兰让我打13800138000", "梦里的事，天一亮就说不清了"],
  ["王秀兰在海边给我13800138000", "梦见一片水"],
  ["王秀兰把门打开，外面是海", "梦见一片水"],
])("tells strangers the image of a dream without an AI, and nothing of its words: %s", async (text, line) => {
  // The tag contains 漂流, a keyword of water, so it must be dropped or the first row would become a
  // dream of water. The waking line is matched loosely because it varies with the number of
  // motifs.
  const poem = await aiAnonymizeDream({ text, tags: ["漂流瓶"], mood: "平静" });
  expect(poem.split("\n")).toEqual([line, expect.stringMatching(/^醒来时/), "—— 一个平静的夜旅人"]);
});

it("throws no poem of an AI that kept a telephone number", async () => {
  const answer = { isFallback: false, latencyMs: 0, usedApi: true };
  const writer = vi.spyOn(ai, "callAI");
  // Two lines are enough for a poem, so it is the number alone that rejects this one: five digits
  // match even with single spaces or hyphens between them.
  writer.mockResolvedValueOnce({ ...answer, text: "潮水退了\n有人在等138 0013 8000" });
  expect(await aiAnonymizeDream(dream("在海边等电话"))).toMatch(/^梦见一片水\n/);
  writer.mockResolvedValueOnce({ ...answer, text: "潮水退了\n有人在等电话" });
  expect(await aiAnonymizeDream(dream("在海边等电话"))).toBe("潮水退了\n有人在等电话");
});
