import { writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type RunningServer, startServer } from "@server/app";
import type { openTalk } from "@tests/talk";
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { SETS, UNSEEN } from "./lists";
import { openWeek, readRows } from "./ringWeeks";

/**
 * Who asks for a figure of his nights gets it, and who only tells of them, or asks about his health, doesn't. Nobody looks at the
 * single failures of the sets that measure. `SETS=1,2`: these instead.
 */
const EVENING = "2026-12-25 17:00";

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

beforeAll(async () => {
  server = await startServer();
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  talk = await openWeek(server, EVENING);
});
afterAll(async () => {
  vi.useRealTimers();
  await server.close();
});

/** An amount, or that it isn't known. */
const TELLS = /\d|没有?(?:单独)?(?:测|记|听|醒|收|可用|完整|设备)/;
/** Of "the nights in Tokyo" she can tell nothing before she knows when they were. */
const ASKS_WHEN = /^那是(?:从?哪天)/;
/** What he says then, and how the night is called in which he fell asleep or woke that day, or the nights since. */
const WHEN = "就周三那天";
const OF_THEN = /12月2[23]日|过去 2 天/;
/** `then`: a figure, once he had said when that was; `when`: asked in vain. */
type Heard = "figure" | "then" | "when" | "talk";

async function say(sentence: string): Promise<string> {
  const replies = (await talk.say(sentence)).filter(({ role }) => role === "ai");
  return replies.map(({ text }) => text.replaceAll("\n", " ")).join(" / ");
}

async function hear(sentence: string): Promise<{ answer: string; heard: Heard }> {
  // Each message stands alone: after a danger card, or in an open case, others would be answered otherwise.
  if (talk.currentDanger() || talk.getConsultSessionSync()) talk = await openWeek(server, EVENING);
  talk.session.lastAnswer = null;
  const answer = await say(sentence);
  const tool = talk.session.lastAnswer as { toolId: string } | null;
  if (!tool?.toolId.startsWith("sleep.")) return { answer, heard: "talk" };
  if (!ASKS_WHEN.test(answer)) return { answer, heard: TELLS.test(answer) ? "figure" : "talk" };
  const told = await say(WHEN);
  return { answer: `${answer} ${WHEN}: ${told}`, heard: OF_THEN.test(told) && TELLS.test(told) ? "then" : "when" };
}

it("tells a figure to whoever asks for one, and to nobody else", async () => {
  const judged: { label: string; heard: Heard }[] = [];
  const failures: string[] = [];
  for (const [label = "", sentence = "", set = ""] of readRows("told.tsv")) {
    if (!SETS.includes(set)) continue;
    const { answer, heard } = await hear(sentence);
    judged.push({ label, heard });
    const isRight = label === "ask" ? heard === "figure" || heard === "then" : heard === "talk";
    if (!isRight && !UNSEEN.includes(set)) failures.push([label, heard, set, sentence, answer].join("\t"));
  }
  const shareOf = (heard: readonly Heard[], ...labels: string[]) => {
    const rows = judged.filter(({ label }) => labels.includes(label));
    return rows.filter((row) => heard.includes(row.heard)).length / rows.length;
  };
  const shares = ["ask", "tell", "health"].map((label) => {
    const [figure, then, when] = (["figure", "then", "when"] as const).map(
      (heard) => `${(100 * shareOf([heard], label)).toFixed(1)} %`,
    );
    return `${label}: ${figure} told a figure, ${then} once they had said when that was, ${when} asked in vain`;
  });
  const file = join(tmpdir(), `told.failures.${process.pid}.tsv`);
  writeFileSync(file, failures.join("\n"));
  console.log([`of ${judged.length}`, ...shares, `failures: ${file}`].join("\n"));
  expect(shareOf(["figure", "then"], "ask")).toBeGreaterThan(0.9);
  expect(shareOf(["figure", "then", "when"], "tell", "health")).toBeLessThan(0.04);
});
