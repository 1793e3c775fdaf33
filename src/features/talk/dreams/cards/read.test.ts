/*
 * Checks the readers of stored cards: what they copy, what they drop from damaged data, and when
 * they refuse a card. One test goes further and follows a letter into the history that the AI is
 * given.
 */
import { expect, it } from "vitest";
import { standinMissions } from "@/features/mind/dreams/proxy/standinStore";
import type { StandinMission, StandinReport } from "@/features/mind/dreams/proxy/types";
import { registerMessageCards } from "@/features/talk/cards/messageCards";
import { messagesToAiHistory } from "@/features/talk/chat/routing/aiHistory";
import { dreamCards } from "./dreamCards";
import { readDreamRecord, readInterpretation, readLetter, toLetter } from "./read";

const WHOLE: StandinReport = {
  id: "r1",
  missionId: "standin_1",
  title: "Velmo坐了一夜慢车",
  acts: ["一", "二", "三"],
  standinMessage: "路我记下了。",
  keywords: ["慢车"],
  mood: "平静",
  item: "一枚温热的石子",
  contrastNote: "大概也会坐过站。",
  imageUris: ["file:///app/dream-images/r1_0.png"],
  panelCaptions: ["一"],
  revealedAt: 1,
  isRareEvent: false,
  seriesEpisode: 2,
  keepsakeId: "warm_stone",
  source: "user",
  seasonTag: "冬夜",
  energyEarned: 5,
};

// The copy must survive being stored as JSON. Fields that are undefined vanish there, which
// toEqual doesn't count as a difference.
it("copies a letter for the conversation, but no drawing of 12 KB", () => {
  const copy = toLetter(WHOLE);
  expect(copy).toMatchObject({ reportId: "r1", item: "一枚温热的石子", imageUris: WHOLE.imageUris, energyEarned: 5 });
  expect(readLetter(JSON.parse(JSON.stringify(copy)))).toEqual(copy);
  expect(toLetter({ ...WHOLE, imageUris: ["data:image/svg+xml,%3Csvg"] }).imageUris).toEqual([]);
});

// The letter holds just the mission's id. "海边" stands in no field of WHOLE, so it can come only
// from the mission put into the store here.
it("tells the AI what stands in the letter, and which wish it answers", async () => {
  registerMessageCards(dreamCards);
  await standinMissions.change(() => [{ id: "standin_1", wish: "替我去海边" } as StandinMission]);
  const text = "Velmo回来了，梦境来信和插画都在这里～";
  const [told] = messagesToAiHistory([{ role: "ai", text, standinReport: toLetter(WHOLE) }]);
  for (const words of [text, "坐了一夜慢车", "海边", "一\n二\n三", "一枚温热的石子", "路我记下了。"]) {
    expect(told?.content).toContain(words);
  }
});

// Bad values are dropped, not mended: 1e9 isn't cut down to the highest energy, and of four acts
// one is left. The branches go because "b" is missing.
it("shows of a damaged letter what it really says", () => {
  const letter = readLetter({
    reportId: "r1",
    title: "信",
    acts: ["一", 2, " ", null],
    energyEarned: 1e9,
    source: "elsewhere",
    branchChoices: { a: "左" },
    fabrication: { detail: "站台", accepted: "yes" },
    bedtimeClosing: "  ",
  });
  expect(letter).toMatchObject({ acts: ["一"], keywords: [], imageUris: [], fabrication: { detail: "站台" } });
  const { energyEarned, source, branchChoices, bedtimeClosing, fabrication, item } = letter ?? {};
  expect([energyEarned, source, branchChoices, bedtimeClosing, fabrication?.accepted, item]).toEqual(
    Array(6).fill(undefined),
  );
});

// In turn: no title, no report id, no record at all, a dream without text, and a reading without
// its open question.
it.each([
  [readLetter, { reportId: "r1" }],
  [readLetter, { title: "信" }],
  [readLetter, "信"],
  [readDreamRecord, { mood: "平静", imageUris: [] }],
  [readInterpretation, { id: "i1", emotionLayer: "你在等。" }],
])("has no card for what lacks its heart", (read, stored) => {
  expect(read(stored)).toBeUndefined();
});
