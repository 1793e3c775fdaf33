/*
 * Holds a live conversation through files in the folder named by LIVE. It announces itself with
 * `ready`, then polls for `in`, passes what it finds to the talk and puts the reply into `out`.
 * Two commands start a new evening or close the danger card; anything else is said as a message.
 * The faked clock sets the hour of the talk, while the real one paces the polling and ends the
 * run.
 */
import { existsSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { startServer } from "@server/app";
import { openTalk } from "@tests/talk";
import { expect, it, vi } from "vitest";
import { DAY_MS } from "@/core/time";
import { getCompanionSafetyCopy } from "@/features/talk/safety/safetyCopy";

const DIR = process.env.LIVE ?? "";
/**
 * Taken before the clock is faked: a faked timeout would not fire by itself, and the polling loop
 * would hang.
 */
const { setTimeout: later, Date: RealDate } = globalThis;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});

it("lives", async () => {
  const server = await startServer();
  if (!process.env.ONLINE) server.faults.add({ on: "POST /ai/.*", how: "cut" });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now: new Date("2026-12-09T22:10:00+08:00") });
  let evening = 0;
  let talk = await openTalk(server);
  // Counted on the real clock, since the faked one leaps 40 seconds with each message and would
  // use up the 100 minutes after 150 of them.
  const end = RealDate.now() + 100 * 60_000;
  writeFileSync(`${DIR}/ready`, "");
  while (RealDate.now() < end) {
    await new Promise((resolve) => later(resolve, 100));
    if (!existsSync(`${DIR}/in`)) continue;
    const said = readFileSync(`${DIR}/in`, "utf8").trim();
    // Moved away once it is read, or the next round would answer the same message again.
    renameSync(`${DIR}/in`, `${DIR}/done`);
    let out = "";
    if (said === "/new") {
      evening += 1;
      // Reckoned from the first evening, so the minutes already talked don't add up: the second
      // new evening begins at 22:10 on 11 December.
      vi.setSystemTime(new Date("2026-12-09T22:10:00+08:00").getTime() + evening * DAY_MS);
      talk = await openTalk(server);
      out = "(a new evening)";
    } else if (said === "/close") {
      (await import("@/features/talk/chat/routing/dangerEar")).closeDanger();
      out = "(you put the card away)";
    } else {
      vi.setSystemTime(Date.now() + 40_000);
      const replies = (await talk.say(said)).filter(({ role }) => role !== "user" && role !== "date");
      const ear = await import("@/features/talk/chat/routing/dangerEar");
      const sound = await import("@/features/sound/sound");
      const card = ear.currentDanger();
      const lines = replies.map(({ text, tool, agentResult }) => `Velmo: ${text}${tool ? ` [opens: ${tool}]` : ""}${agentResult ? ` [shows: ${agentResult.kind}]` : ""}`);
      if (card) {
        const { title, question, body } = getCompanionSafetyCopy(card, true);
        lines.push(`[A red card comes up: ${title}。${question ?? ""}${body} Buttons: ${card.urgency === "possible" ? "是，正在发生 / 没有 / " : ""}打急救电话 / 收起]`);
      } else if (ear.helpAtHand()) lines.push("[Below the conversation stands: 需要时，一键求助]");
      if (sound.isMixOn()) lines.push("[a sleep sound plays]");
      out = lines.join("\n") || "(no answer)";
    }
    // Written under another name and then renamed, so that whoever waits for `out` can't read half
    // an answer.
    writeFileSync(`${DIR}/out.tmp`, out);
    renameSync(`${DIR}/out.tmp`, `${DIR}/out`);
  }
  expect(evening).toBeGreaterThanOrEqual(0);
});
