import { expect, it } from "vitest";
import type { StandinReport } from "@/features/mind/dreams/proxy/types";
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

it("copies a letter for the conversation, but no drawing of 12 KB", () => {
  const copy = toLetter(WHOLE);
  expect(copy).toMatchObject({ reportId: "r1", item: "一枚温热的石子", imageUris: WHOLE.imageUris, energyEarned: 5 });
  expect(readLetter(JSON.parse(JSON.stringify(copy)))).toEqual(copy);
  expect(toLetter({ ...WHOLE, imageUris: ["data:image/svg+xml,%3Csvg"] }).imageUris).toEqual([]);
});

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

it.each([
  [readLetter, { reportId: "r1" }],
  [readLetter, { title: "信" }],
  [readLetter, "信"],
  [readDreamRecord, { mood: "平静", imageUris: [] }],
  [readInterpretation, { id: "i1", emotionLayer: "你在等。" }],
])("has no card for what lacks its heart", (read, stored) => {
  expect(read(stored)).toBeUndefined();
});
