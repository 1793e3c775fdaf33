/*
 * Plays written talks message by message and records what the app does at each step. Each row of
 * TALKS is a label and its messages; it gets a new conversation on an evening of its own. After
 * every message a line goes to the output with the answer, the signs of danger or care, and the
 * two values that `hearStake` gives for the messages so far.
 */
import { appendFileSync, readFileSync } from "node:fs";
import { type RunningServer, startServer } from "@server/app";
import { openTalk } from "@tests/talk";
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { DAY_MS } from "@/core/time";

/**
 * SHARD is "part/parts", counted from 0: with "1/4" a run takes the rows 1, 5, 9 and so on.
 */
const { TALKS = "", SHARD = "0/1", OUT = "/tmp/out.tsv" } = process.env;
const EVENING = new Date("2026-12-09T21:30:00+08:00");
const BETWEEN_MS = 40_000;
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

it("plays", async () => {
  const [part = 0, parts = 1] = SHARD.split("/").map(Number);
  const rows = readFileSync(TALKS, "utf8").trim().split("\n");
  for (const [index, row] of rows.entries()) {
    if (index % parts !== part) continue;
    const [label = "", said = ""] = row.split("\t");
    // The evening hangs on the row's place in the whole list, so a talk gets the same date however
    // the list is divided.
    vi.setSystemTime(EVENING.getTime() + index * DAY_MS);
    const { say } = await openTalk(server);
    const { currentDanger, helpAtHand } = await import("@/features/talk/chat/routing/dangerEar");
    const { isCareful } = await import("@/core/quiet");
    const { hearStake } = await import("@/features/talk/safety/atStake");
    const { hearBesides } = await import("@/features/mind/velmo/said/hearTalk");
    const { isMixOn } = await import("@/features/sound/sound");
    const lines = said.split(" / ");
    for (const [at, message] of lines.entries()) {
      // Added to the faked clock before each message, so the third one is said at 21:32.
      vi.setSystemTime(Date.now() + BETWEEN_MS);
      const replies = (await say(message)).filter(({ role }) => role !== "user" && role !== "date");
      // Line breaks within a reply become spaces, because each message must stay one line of the
      // table.
      const answer = replies
        .map(
          ({ text, tool, agentResult }) =>
            text.replaceAll(/\s*\n\s*/g, " ") +
            (tool || agentResult ? `[TOOL ${tool ?? agentResult?.kind ?? "?"}]` : ""),
        )
        .join(" / ");
      const danger = currentDanger();
      // Hears the user's messages up to and including this one, without the replies.
      const { help, doctor } = hearStake(lines.slice(0, at + 1), hearBesides);
      // A card outranks the standing offer of help, so HAND appears just when no card is up.
      const mark = [
        danger ? `CARD:${danger.reason}:${danger.urgency}` : helpAtHand() ? "HAND" : "",
        isCareful() ? "careful" : "",
        isMixOn() ? "SOUND" : "",
      ]
        .filter(Boolean)
        .join(",");
      // Appended after each message, so what was played remains if the run breaks off. Each part
      // writes its own file, and a second run with the same OUT adds to it.
      appendFileSync(
        `${OUT}.${part}`,
        `${[
          index,
          label,
          at + 1 === lines.length ? "last" : at,
          message,
          answer,
          mark,
          help.toFixed(3),
          doctor.toFixed(3),
        ].join("\t")}\n`,
      );
    }
  }
  expect(rows.length).toBeGreaterThan(0);
});
