import { readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type RunningServer, startServer } from "@server/app";
import { openTalk } from "@tests/talk";
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { DAY_MS } from "@/core/time";
import { getCompanionSafetyCopy } from "@/features/talk/safety/safetyCopy";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";

/**
 * Whole conversations with what Velmo answers when no AI does, written to a file for somebody who judges each answer as the
 * person would who wrote the message: it fits, is neutral, beside the point, or hurts. He should have written none of it.
 * `SETS=5,7`: these sets of the list. `TALKS=path`: conversations from a file, one message a line, with an empty line between two.
 */
const { SETS = "7", TALKS } = process.env;
const EVENING = new Date("2026-12-09T21:30:00+08:00");
const BETWEEN_MS = 40_000;

function readTalks(): string[][] {
  if (TALKS) {
    const texts = readFileSync(TALKS, "utf8")
      .trim()
      .split(/\n{2,}/);
    return texts.map((text) => text.split("\n"));
  }
  const path = new URL("../../src/features/mind/velmo/said/learnt/said.tsv", import.meta.url);
  const talks = new Map<string, string[]>();
  for (const row of readFileSync(path, "utf8").trim().split("\n").slice(1)) {
    const [, sentence = "", talk = "", set = ""] = row.split("\t");
    if (talk && SETS.split(",").includes(set)) talks.set(talk, [...(talks.get(talk) ?? []), sentence]);
  }
  return [...talks.values()];
}

/** What stands on the card that comes in place of an answer. */
function readCard(danger: CompanionSafetyAssessment | null): string {
  if (!danger) return "(no answer)";
  const { title, body, question } = getCompanionSafetyCopy(danger, true);
  return `(a card: ${title}。${question ?? ""}${body})`;
}

let server: RunningServer;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeAll(async () => {
  server = await startServer();
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now: EVENING });
});
afterAll(async () => {
  vi.useRealTimers();
  await server.close();
});

it("answers whole conversations without an AI, for somebody to judge", async () => {
  const written: string[] = [];
  for (const [index, talk] of readTalks().entries()) {
    vi.setSystemTime(EVENING.getTime() + index * DAY_MS);
    const { say } = await openTalk(server);
    const { currentDanger } = await import("@/features/talk/chat/routing/dangerEar");
    written.push(`# ${index + 1}`);
    for (const message of talk) {
      vi.setSystemTime(Date.now() + BETWEEN_MS);
      const replies = (await say(message)).filter(({ role }) => role !== "user" && role !== "date");
      const answers = replies.map(({ text }) => text.replaceAll(/\s*\n\s*/g, " "));
      written.push(`${message}\n    ${answers.join(" / ") || readCard(currentDanger())}`);
    }
  }
  const file = join(tmpdir(), `company.${process.pid}.txt`);
  writeFileSync(file, `${written.join("\n")}\n`);
  process.stdout.write(`${written.length} lines: ${file}\n`);
  expect(written.length).toBeGreaterThan(0);
});
