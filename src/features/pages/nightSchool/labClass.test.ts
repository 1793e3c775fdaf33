/*
 * Checks how the evening's experiment is named, and what a commit keeps on the device compared
 * with what it sends. The database is replaced by a test kit and the client by a mock, so the real
 * store code runs and the outgoing requests can be read.
 */
import { expect, it, vi } from "vitest";
import { postNightLabCommit } from "@/features/play/nightSchool/lab/client";
import { getTonightExperiment, loadNightLabState } from "@/features/play/nightSchool/lab/store";
import type { TonightInput } from "@/features/play/nightSchool/store/tonight";
import { buildInlineNightLabExperiment, commitTonight } from "./labClass";

vi.mock("@/platform/database", () => import("@tests/kits/database"));
vi.mock("@/features/play/nightSchool/lab/client", () => ({ postNightLabCommit: vi.fn() }));

/**
 * Holds just the fields that the naming and building read, hence the cast.
 */
const named = (nickname: string) =>
  ({ profile: { nickname, sleepType: "" }, sleepPersona: null, recentRecords: [] }) as unknown as TonightInput;

it.each([
  ["小夜", "user", "07T07:30"],
  ["Anna B.", "AnnaB", "08T00:30"],
  ["a_very-long-name-indeed", "a_very-long-name-i", "07T21:00"],
])("names the evening's experiment of %s", (nickname, name, time) => {
  vi.setSystemTime(new Date(`2026-03-${time}:00+08:00`));
  // A name without a usable character becomes "user", a long one is cut after 18 characters, and
  // half past midnight on the 8th still belongs to the evening of the 7th.
  expect(buildInlineNightLabExperiment(named(nickname)).id).toBe(`lab_20260307_${name}`);
});

it("keeps what the user wants to dream of, and tells the group only what he left for it", async () => {
  const experiment = buildInlineNightLabExperiment(named("小夜"));
  const dreamSeedText = "外婆的院子，井，猫、和雨";
  await commitTonight(experiment, { dreamSeedText });
  await commitTonight(experiment, { dreamSeedText, wallNote: " 早点回家 " });
  const sent = vi.mocked(postNightLabCommit).mock.calls.map(([request]) => request.noteText);
  // Without a wall note the fixed text is sent, not the user's own seed; with one, its outer
  // spaces are trimmed.
  expect(sent).toEqual(["月光、门、远处的海", "早点回家"]);
  expect(getTonightExperiment(await loadNightLabState(), experiment.nightDate)).toMatchObject({
    status: "committed",
    dreamSeedLine: dreamSeedText,
    dreamSeedWords: ["外婆的院子", "井", "猫"],
  });
});
