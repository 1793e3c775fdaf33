import { afterAll, beforeAll, expect, it, vi } from "vitest";
import {
  addMemory,
  addPendingNoteMemory,
  clearAllMemories,
  consumePendingNotes,
  getDueFollowUpMemories,
  markFollowUpDone,
} from "./memoryOperations";
import { getMemoriesSync } from "./memoryState";
import { saveExplicitRemember } from "./rememberForget";
import { tellMemory } from "./toldOn";

vi.mock("@/platform/database", () => import("@tests/kits/database"));
beforeAll(() => void vi.useFakeTimers({ toFake: ["Date"] }));
afterAll(() => void vi.useRealTimers());

it.each([
  ["下周三复诊", "2026-06-30", "下周三复诊（6月3日说的）"],
  ["礼拜四煤气公司上门", "2026-06-30", "礼拜四煤气公司上门（6月3日说的）"],
  ["九号交房租", "2027-01-02", "九号交房租（2026年6月3日说的）"],
  ["两周后拆线", "2026-06-30", "两周后拆线（6月3日说的）"],
  ["月底搬家", "2026-07-30", "月底搬家（6月3日说的）"],
  ["下周三复诊", "2026-06-03", "下周三复诊"],
  ["我每周三值夜班", "2026-06-30", "我每周三值夜班"],
  ["老婆生日三月九号", "2026-06-30", "老婆生日三月九号"],
])("%s, kept on the third of June and told on %s: %s", async (text, today, told) => {
  await clearAllMemories();
  vi.setSystemTime("2026-06-03T20:00:00+08:00");
  const memory = await addMemory({ text, kind: "fact", source: "user", salience: 0.85 });
  vi.setSystemTime(`${today}T21:00:00+08:00`);
  expect(tellMemory(memory)).toBe(told);
});

it("counts from the day on which it was said last", async () => {
  await clearAllMemories();
  const keep = () => saveExplicitRemember("后天面试", "m");
  vi.setSystemTime("2026-06-03T20:00:00+08:00");
  await keep();
  vi.setSystemTime("2026-06-05T20:00:00+08:00");
  await markFollowUpDone(getDueFollowUpMemories().map(({ id }) => id));
  vi.setSystemTime("2026-07-01T20:00:00+08:00");
  await keep();
  vi.setSystemTime("2026-07-03T20:00:00+08:00");
  expect(getMemoriesSync().map(tellMemory)).toEqual(["后天面试（7月1日说的）"]);
  expect(getDueFollowUpMemories()).toHaveLength(1);
});

it("counts a note from the day on which it was left, and not from when she woke and read it", async () => {
  await clearAllMemories();
  vi.setSystemTime("2026-08-03T12:00:00+08:00");
  await addPendingNoteMemory("明天交电费");
  vi.setSystemTime("2026-08-04T18:00:00+08:00");
  await consumePendingNotes();
  expect(getMemoriesSync().map(tellMemory)).toEqual(["明天交电费（8月3日说的）"]);
});
