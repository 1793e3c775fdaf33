/*
 * Checks the rules around Velmo's letters: how wishes are read, what is found and paid, when she
 * returns, how nights are counted, what is said about the user's dreams, and how the copies of two
 * phones are merged. Most cases call plain functions with fixed draws and dates, often on both
 * sides of a limit. Some go through the shared store instead, which must be loaded first and keeps
 * its contents from one test to the next. The clock stands at a fixed evening, and time zone,
 * clock and spies are restored after each test.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { placeOfWish, wishedFor } from "@/features/mind/ai/wishPlace";
import { listStandinDroppableSeedIds } from "@/features/mind/seeds/catalogue";
import { baseOf, mergeCopies } from "@/features/user/sync/merge";
import * as diary from "../diary/diaryStore";
import type { DreamEntry, DreamImageFrequency } from "../diary/types";
import { computeDeepSleepBonus } from "./deepSleep";
import { rollFabrication } from "./fabrication";
import { buildDreamDebtNote, extractSharedImagery, isDreamIncomplete, resolveParallelPair } from "./imagery";
import { buildDreamInterpretContext, buildPersonalImageryNotes, formatContextBlock } from "./interpretContext";
import {
  getKeepsakeEnergyValue,
  KEEPSAKE_CATALOG,
  RARE_EVENT_CATALOG,
  resolveKeepsakeId,
  resolveRareEventId,
} from "./keepsakes";
import { buildDepartureMessage } from "./letterText";
import { buildVelmoSideNote, getNextArcThreshold, getPersonaArcStage } from "./personaArcs";
import { withDispatch, withKeepsake } from "./profileRules";
import { defaultStandinProfile } from "./readStandin";
import { calcRevealAfter, canRevealNow, formatRevealTime } from "./revealTimes";
import { energyOfLetter } from "./rewards";
import { getSeasonalContext } from "./season";
import { hintStandinSeed, pickStandinSeed, shouldDropStandinSeed } from "./seedDrops";
import { type StandinSyncPayload, standinShape } from "./standinMerge";
import { changeStandin, loadDreamStandin, standinProfile, updateStandinProfile } from "./standinStore";
import type { StandinMission, StandinReport } from "./types";
import { buildBranches, rareChance } from "./writeLetter";

// Date alone is faked, so promises and timers that the stores may wait for still run.
beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-05T23:30:00+08:00") }));
// Without this a zone stubbed in one test, or the faked diary of another, would reach the tests
// after it.
afterEach(() => {
  vi.unstubAllEnvs();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const mission: StandinMission = {
  id: "standin_1",
  wish: "海边",
  persona: "cat",
  personaLabel: "一只猫",
  risk: "curious",
  dispatchedAt: Date.parse("2026-03-04T23:30:00+08:00"),
  revealAfter: Date.parse("2026-03-05T07:00:00+08:00"),
  status: "revealed",
  seriesEpisode: 1,
  source: "user",
};
/**
 * The image 海 stands in both acts and keywords, which lets the test of shared imagery show that it
 * is named once.
 */
const letter: StandinReport = {
  id: "report_1",
  missionId: "standin_1",
  title: "潮声",
  acts: ["海", "门", "一把钥匙"],
  standinMessage: "我在。",
  keywords: ["灯塔", "海"],
  mood: "平静",
  item: "贝壳",
  contrastNote: "",
  imageUris: [],
  panelCaptions: [],
  revealedAt: Date.parse("2026-03-05T07:40:00+08:00"),
  isRareEvent: false,
  seriesEpisode: 1,
  keepsakeId: "shell_echo",
  seasonTag: "春夜",
  energyEarned: 7,
  source: "user",
};
const dream = (id: string, date: string, text: string): DreamEntry => ({ id, date, text, tags: [], mood: "平静" });

// Each row holds the wish, the place read from it and the errand. A wish that names no place leads
// to 远方, yet its errand is kept. The 去 of 去年 belongs to the word and must not be cut off like the
// one in 去冰岛, and a continuation in brackets is left out of both readings.
it.each([
  ["替我去见外婆", "外婆那儿", "见外婆"],
  ["海边", "海边", "海边"],
  ["去年的夏天", "去年的夏天", "去年的夏天"],
  ["去外婆家的院子里坐一会儿", "外婆家的院子里", "外婆家的院子里坐一会儿"],
  ["替我去公园走走", "公园", "公园走走"],
  ["去海边把那封信寄了", "海边", "海边把那封信寄了"],
  ["去看海边走来的人", "海边走来的人", "看海边走来的人"],
  ["让我回到小时候的院子（续：留在原地等雨停）", "小时候的院子", "小时候的院子"],
  ["替我打败那只总追我的狗", "远方", "打败那只总追我的狗"],
  ["打败那只怪兽", "远方", "打败那只怪兽"],
  ["明天面试顺利", "远方", "明天面试顺利"],
  ["和妈妈说对不起", "远方", "和妈妈说对不起"],
  ["去吃一顿火锅", "远方", "吃一顿火锅"],
  ["希望外婆健康", "远方", "希望外婆健康"],
  ["中彩票", "远方", "中彩票"],
  ["考上大学", "远方", "考上大学"],
  ["打扫房间", "远方", "打扫房间"],
  ["去滑雪", "远方", "滑雪"],
  ["去冰岛", "冰岛", "冰岛"],
  ["去草原骑马", "草原", "草原骑马"],
  ["陪外婆聊天", "外婆那儿", "陪外婆聊天"],
  ["小学的画室", "小学的画室", "小学的画室"],
  ["送别的车站", "送别的车站", "送别的车站"],
  ["替我把这个梦续完：我推开门——帮我看看没走完的那一段", "远方", "远方"],
  ["沿着「潮声」的路继续走，留意海", "远方", "沿着「潮声」的路继续走，留意海"],
  [" ", "远方", "远方"],
])("reads the wish %j as a place and as an errand", (wish, place, errand) => {
  expect([placeOfWish(wish), wishedFor(wish)]).toEqual([place, errand]);
});

it("forks where the wish leads, and not in a calm dream", () => {
  const branches = (wish: string, risk: "calm" | "wild") => buildBranches({ wish, risk });
  // The first way carries just the opening 一座没有人的 of the wish, not the entire text.
  expect(branches("一座没有人的岛屿", "wild")).toEqual({ a: "追向一座没有人的光", b: "留在原地等雨停" });
  expect(branches("海边", "calm")).toBeUndefined();
  // toEqual allows no rounding difference here, so the chances must come out as exactly these
  // numbers.
  expect([rareChance("calm", 3), rareChance("wild", 2)]).toEqual([0.12, 0.16]);
});

// Each row holds the item's text, the id and the energy. An item outside the catalogue gets an id
// made from its own words, trimmed and with each run of spaces turned into one underscore; a blank
// one becomes custom_unknown. Both kinds are worth 4.
it.each([
  ["月光下的钥匙", "glow_key", 8],
  ["秋天的落叶", "osmanthus_sachet", 7],
  ["一面会呼吸的铜镜", "breathing_mirror", 10],
  ["  蓝色  的 羽毛  ", "custom_蓝色_的_羽毛", 4],
  ["　", "custom_unknown", 4],
])("knows the keepsake in %j", (item, id, value) => {
  expect([resolveKeepsakeId(item), getKeepsakeEnergyValue(id, item)]).toEqual([id, value]);
});

it("finds each keepsake and event by its own name, and pays what a rare letter brings", () => {
  // The filter collects the entries that do not resolve to themselves, so a failure shows the
  // offending ones. An entry whose name is caught by the rule of another would appear here.
  expect(KEEPSAKE_CATALOG.filter(({ name, id }) => resolveKeepsakeId(name) !== id)).toEqual([]);
  expect(RARE_EVENT_CATALOG.filter(({ title, id }) => resolveRareEventId(title) !== id)).toEqual([]);
  const paid = RARE_EVENT_CATALOG.map(({ item }) =>
    energyOfLetter({ item, keepsakeId: resolveKeepsakeId(item), isRareEvent: true }),
  );
  // In the order of the catalogue, with the bonus of 3 included: 13 is a keepsake of 10, and 8 one
  // of 5. A new or moved event changes this list.
  expect(paid).toEqual([13, 11, 10, 8, 8, 11, 11, 10, 13]);
  expect([resolveRareEventId("一封旧信"), resolveRareEventId("海边")]).toEqual(["letter_no_name", undefined]);
});

it("drops a seed a day, and one that was never seen", () => {
  // The draw is fixed, and over replaces single conditions of an ordinary night on which nothing
  // has dropped yet.
  const drops = (draw: number, over = {}) =>
    shouldDropStandinSeed({
      isRareEvent: false,
      bagEmpty: false,
      alreadyDroppedTonight: false,
      rng: () => draw,
      ...over,
    });
  // The limits themselves no longer win: 0.21 drops and 0.22 does not, and with an empty bag 0.69
  // drops and 0.7 does not.
  expect([drops(0.21), drops(0.22), drops(0.69, { bagEmpty: true }), drops(0.7, { bagEmpty: true })]).toEqual([
    ...[true, false, true, false],
  ]);
  expect(drops(0.99, { isRareEvent: true })).toBe(true);
  // The limit of one seed a night outranks a rare event, even with the lowest possible draw.
  expect(drops(0, { isRareEvent: true, alreadyDroppedTonight: true })).toBe(false);
  const all = listStandinDroppableSeedIds();
  const pick = (atlasSeedIds: string[], excludeSeedIds: string[] = []) =>
    pickStandinSeed({ keepsakeId: "folded_leaf", atlasSeedIds, excludeSeedIds, rng: () => 0 });
  // With the keepsake folded_leaf the choice is garden_seed while the atlas lacks it. Once the
  // atlas has it, a seed not yet seen is taken, here the first of the list as the draw is 0. With
  // a full atlas it is garden_seed again, and with everything excluded there is none.
  expect([pick([]), pick(["garden_seed"]), pick(all), pick([], all)]).toEqual([
    "garden_seed",
    all[0],
    "garden_seed",
    null,
  ]);
  // The id custom_x stays the same throughout, so the differing hints come from the item's text.
  const hints = ["一盏灯", "拥抱", "花与月", "木头"].map((item) => hintStandinSeed("custom_x", item));
  expect(hints).toEqual(["star_seed", "standin_hug_seed", "garden_seed", undefined]);
});

it("says how deep a night was only of a night that was measured", () => {
  const lines = (deep: number, duration: number) => computeDeepSleepBonus("off_duty", { deep, duration }, () => 0.3);
  // Of 200 minutes, 44 are 22 percent and count, while 43.5 are 21.75 percent and do not. The 50
  // of 400 are just 12.5 percent and count all the same, so a high share is not required.
  expect([lines(50, 400).active, lines(44, 200).active, lines(43.5, 200).active]).toEqual([true, true, false]);
  expect(lines(50, 400)).toMatchObject({ line: "这一夜沉得够深，梦底有光在慢慢浮上来。" });
  expect(lines(50, 400).promptHint).toContain("昨夜深睡约 50 分钟。");
  // Without a measurement the phase decides: standing_watch still gets a line, rising gets none.
  const byTheHour = computeDeepSleepBonus("standing_watch", null, () => 0.99);
  expect(byTheHour.line).toBe("深梦里时间走得很慢，Velmo替你多留了一会儿。");
  expect(computeDeepSleepBonus("rising", null)).toEqual({ active: false, line: "", promptHint: "" });
});

it("knows season and fabrications", () => {
  // First and last days of seasons, so a boundary moved by one day shows up.
  const seasons = ["2026-03-01", "2026-05-31", "2026-06-01", "2026-11-30", "2026-12-01", "2026-02-28"];
  // A time without an offset is read as local, and noon keeps the date the same in whatever zone
  // the test runs.
  expect(seasons.map((date) => getSeasonalContext(new Date(`${date}T12:00`)).label).join("")).toBe(
    "春夜春夜夏夜秋夜冬夜冬夜",
  );
  // A draw must lie below 0.06 to give a fabrication; 0.06 itself gives none.
  expect([rollFabrication(() => 0.059), rollFabrication(() => 0.06)]).toEqual([
    expect.stringContaining("小灯"),
    undefined,
  ]);
});

// Each row holds the zone, the sending, the return and its text. Sent at exactly seven, she comes
// back the next day, as calcRevealAfter asks for a moment before today's seven. In the night of
// the clock change, 23:30 to 07:00 lasts 6.5 hours instead of 7.5, so adding a fixed span would
// miss the hour.
it.each([
  ["Asia/Shanghai", "2026-03-05T23:30+08:00", "2026-03-06T07:00+08:00", "3月6日 07:00"],
  ["Asia/Shanghai", "2026-03-05T06:59+08:00", "2026-03-05T07:00+08:00", "3月5日 07:00"],
  ["Asia/Shanghai", "2026-03-05T07:00+08:00", "2026-03-06T07:00+08:00", "3月6日 07:00"],
  ["America/Los_Angeles", "2026-03-05T23:30-08:00", "2026-03-06T07:00-08:00", "3月6日 07:00"],
  // The clocks go forward that night.
  ["America/Los_Angeles", "2026-03-07T23:30-08:00", "2026-03-08T07:00-07:00", "3月8日 07:00"],
])("comes back at seven by the clock of %s: sent %s", (zone, sent, back, shown) => {
  // The zone has to be set before the first local date is worked out.
  vi.stubEnv("TZ", zone);
  const revealAfter = calcRevealAfter(Date.parse(sent));
  expect(revealAfter).toBe(Date.parse(back));
  expect(formatRevealTime(revealAfter)).toBe(shown);
  const dispatchedAt = Date.parse(sent);
  const hours = (count: number) => dispatchedAt + count * 3_600_000;
  // The return is set to seven hours after sending, whatever the row says, so that six hours can
  // be reached only through a waking phase. A clock two hours behind the sending is within the
  // tolerated day; one 500 hours behind is past it and lets her return at once.
  const canBe = (phase: "dreaming" | "standing_watch", at: number) =>
    canRevealNow({ dispatchedAt, revealAfter: hours(7) }, phase, at);
  expect([canBe("dreaming", hours(5.9)), canBe("dreaming", hours(6)), canBe("standing_watch", hours(6))]).toEqual([
    ...[false, true, false],
  ]);
  // Sent while the phone's clock stood weeks ahead.
  expect([canBe("standing_watch", hours(-2)), canBe("standing_watch", hours(-500))]).toEqual([false, true]);
});

it.each([
  // In China the UTC day changes at eight in the morning, so a late evening and the next one are two days.
  ["Asia/Shanghai", ["2026-03-01T23:30+08:00", "2026-03-03T00:20+08:00", "2026-03-03T23:30+08:00"], 3],
  ["America/Los_Angeles", ["2026-03-01T23:30-08:00", "2026-03-02T23:30-08:00", "2026-03-03T23:30-08:00"], 3],
  ["Asia/Shanghai", ["2026-03-01T23:30+08:00", "2026-03-01T23:50+08:00", "2026-03-04T23:30+08:00"], 1],
])("counts the nights in a row in %s: %j", (zone, evenings, nights) => {
  vi.stubEnv("TZ", zone);
  // In the first row the evenings are 1, 2 and 3 March in UTC, as 00:20 on the 3rd in China is
  // 16:20 on the 2nd, and the streak runs 1, 2, 3. In the last row the second dispatch falls on
  // the same UTC day and leaves the streak at 1, and the gap before the 4th starts it at 1 again.
  const profile = evenings.reduce((known, at) => withDispatch(known, "cat", Date.parse(at)), defaultStandinProfile);
  // The episode rises with each dispatch, so it is 3 even where two of them fell on one day.
  expect(profile).toMatchObject({ consecutiveNights: nights, unlockedDiary: nights >= 3, seriesEpisode: 3 });
  expect(profile.personaArcProgress).toEqual({ adventurer: 0, child_self: 0, cat: 3 });
});

it("tells how far each of Velmo's forms has come, and what the user's habits are", async () => {
  await loadDreamStandin();
  expect(buildVelmoSideNote()).toBe("Velmo还在熟悉你的梦。多派她走几晚，她会越来越懂你。");
  const stages = [0, 2, 5, 9].map((count) => {
    // The update is not awaited although the next line reads its result: the test relies on a
    // loaded store showing a change at once.
    void updateStandinProfile({ personaArcProgress: { adventurer: count }, topImagery: { 海: 2, 灯: 3 } });
    return [getPersonaArcStage("adventurer")?.title, getNextArcThreshold("adventurer")];
  });
  // The second value is the count at which the next stage begins, null after the last. A count of
  // 2 is past 1 but short of 3 and stays in the first stage.
  expect(stages).toEqual([
    ["启程", 1],
    ["启程", 3],
    ["远方有光", 8],
    ["替你勇敢", null],
  ]);
  expect([getPersonaArcStage("custom"), getNextArcThreshold("custom")]).toEqual([null, null]);
  // The last round left 灯 at 3 and 海 at 2, hence their order in the sentence, and an adventurer
  // count of 9.
  expect(buildVelmoSideNote()).toBe(
    "你最近总让Velmo去有「灯、海」的地方。 冒险家Velmo替你走时，你醒来时好像更敢面对明天。",
  );
});

it("quotes in her farewell only what the user said himself", () => {
  const closing = { bedtimeClosing: "别催我起来" };
  expect(buildDepartureMessage({ ...mission, ...closing })).toContain("睡前你说：别催我起来");
  // Either mark alone is enough to keep the closing words out, even though they are still in the
  // mission.
  for (const given of [{ source: "lazy_bed" }, { linkedDreamId: "dream-interpret-1" }] as const) {
    expect(buildDepartureMessage({ ...mission, ...closing, ...given })).not.toContain("你说");
  }
});

// The long row has forty characters with an ellipsis in the middle and counts as finished, while
// the short text with one does not. A blank text is not taken for a broken-off dream.
it.each([
  ["我推开门，门后是一片海", true],
  ["一次没想到的开心旅行", true],
  [`${"海".repeat(20)}…${"海".repeat(19)}`, false],
  ["海边很安静…有风", true],
  ["  ", false],
])("sees whether %j stops half-way", (text, isUnfinished) => {
  expect(isDreamIncomplete(text)).toBe(isUnfinished);
});

it("lays Velmo's dream beside the user's own", async () => {
  await loadDreamStandin();
  expect(buildDreamDebtNote()).toBeUndefined();
  await changeStandin({ reports: () => [letter], missions: () => [mission] });
  // The words come from the acts and the keywords together; 一把钥匙 is missing as the dream does not
  // mention it.
  expect(extractSharedImagery("梦见海边的灯塔，门开着", letter)).toEqual(["海", "门", "灯塔"]);
  // The newer entry shares no image with the letter, so the pair is made with the older one.
  const entries = [dream("standin-diary-1", "2026-03-05", "她的"), dream("dream_2", "2026-03-02", "海")];
  const shown = vi.spyOn(diary.dreamDiary, "get").mockReturnValue(entries);
  expect(resolveParallelPair()).toMatchObject({ userDream: { id: "dream_2" }, sharedImagery: ["海"] });
  expect(resolveParallelPair("report_0")).toBeNull();
  expect(buildDreamDebtNote()).toContain("你欠自己一个结局");
  // Today is 5 March: a dream of the 2nd brings the note about the unfinished ending, one of the
  // 3rd does not.
  shown.mockReturnValue([dream("dream_3", "2026-03-03", "海")]);
  expect(buildDreamDebtNote()).toBeUndefined();
});

it("tells who reads a dream what is known of the dreamer", () => {
  // The cast lets a persona pass that has just the fields these hints are made of.
  const persona = { companionStyle: "quiet", bedtimeMood: "anxious", mainConcern: "onset" } as never;
  const { personaHints } = buildDreamInterpretContext("", persona);
  expect(personaHints).toEqual(["说话气质：极简、留白多", "睡前心境：anxious", "少做「结论」，多给可带着入睡的意象"]);
  // Earlier tests leave imagery in the shared store, so these fields are set by hand to keep the
  // expected text independent of them.
  const context = {
    ...buildDreamInterpretContext(""),
    standinImagery: [],
    lastSideNote: undefined,
    weatherLabel: "软梦",
  };
  expect(formatContextBlock(context)).toBe("梦向：软梦\n本次梦意象较隐晦，从情绪入手");
  const water: DreamImageFrequency = { key: "water", name: "水", count: 3, percentage: 60, relatedStress: "累吗？" };
  // The text itself has no water in it; the note comes from the frequency handed in.
  expect(buildPersonalImageryNotes("一片白", [water])).toEqual([
    { motif: "水", personalNote: "你最近的梦里常出现「水」（3 次）。累吗？" },
  ]);
});

it("joins what two phones dreamt, and counts nothing twice", () => {
  const copy = (over: Partial<StandinSyncPayload>): StandinSyncPayload => ({ ...standinShape.blank, ...over });
  const common = copy({ profile: withKeepsake(defaultStandinProfile, "glow_key", "钥匙"), missions: [mission] });
  // The base stands for the state both phones last agreed on, with one glow_key, and the changes
  // of each are measured against it.
  const base = baseOf(standinShape, common);
  const mine = { ...common, profile: withKeepsake(common.profile, "custom_羽毛", "羽毛"), reports: [letter] };
  const later = { ...letter, id: "report_2", revealedAt: letter.revealedAt + 1 };
  const theirs = { ...common, profile: withKeepsake(common.profile, "glow_key", "钥匙"), reports: [later] };
  // One glow_key in the base, one here and two there make 2, not 3, as the key both started from
  // counts once. The letter of report_2 is a millisecond newer and comes first.
  const merged = mergeCopies(standinShape, base, mine, theirs);
  expect(merged.reports.map(({ id }) => id)).toEqual(["report_2", "report_1"]);
  expect(merged.profile).toMatchObject({
    collectedKeepsakes: { glow_key: 2, custom_羽毛: 1 },
    customKeepsakeNames: { custom_羽毛: "羽毛" },
  });
  const first = (report: StandinReport) =>
    copy({ profile: { ...defaultStandinProfile, totalDispatches: 1 }, reports: [report] });
  // With an empty base nothing is known to be shared, so the two dispatches add up to 2.
  expect(mergeCopies(standinShape, {}, first(letter), first(later)).profile.totalDispatches).toBe(2);
  const marked = (marks: object) => copy({ reports: [{ ...letter, ...marks }] });
  const [posted, filed] = [marked({ isPosted: true }), marked({ mergedToDiary: true })];
  // Each phone set a different mark on the same letter; the merge must keep both marks and a
  // single letter.
  expect(mergeCopies(standinShape, baseOf(standinShape, marked({})), posted, filed).reports).toEqual([
    { ...letter, isPosted: true, mergedToDiary: true },
  ]);
  // A letter being written here is no edit: the other phone has written it.
  const writing = { ...common, missions: [{ ...mission, status: "generating" as const }] };
  const sent = { ...common, missions: [{ ...mission, status: "dispatched" as const }] };
  // Against the dispatched base, the revealed mission of the other phone has to win over the one
  // still being written.
  expect(mergeCopies(standinShape, baseOf(standinShape, sent), writing, common).missions).toEqual([mission]);
  expect(standinProfile.isLoaded()).toBe(true);
});
