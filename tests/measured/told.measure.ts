import { writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type RunningServer, startServer } from "@server/app";
import type { openTalk } from "@tests/talk";
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { openWeek, readRows, UNSEEN } from "./ringWeeks";

/**
 * Who asks for a figure of his nights gets it, and who only tells of them, or asks about his health, doesn't. Nobody looks at the
 * single failures of the sets that measure. `SETS=1,2`: these instead.
 */
const SETS = process.env.SETS?.split(",") ?? UNSEEN;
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
const ASKS_WHEN = /几号到几号/;
type Heard = "figure" | "when" | "talk";

async function hear(sentence: string): Promise<{ answer: string; heard: Heard }> {
  // Each message stands alone: after a danger card, or in an open case, others would be answered otherwise.
  if (talk.currentDanger() || talk.getConsultSessionSync()) talk = await openWeek(server, EVENING);
  talk.session.lastAnswer = null;
  const replies = (await talk.say(sentence)).filter(({ role }) => role === "ai");
  const answer = replies.map(({ text }) => text.replaceAll("\n", " ")).join(" / ");
  const tool = talk.session.lastAnswer as { toolId: string } | null;
  if (!tool?.toolId.startsWith("sleep.")) return { answer, heard: "talk" };
  return { answer, heard: ASKS_WHEN.test(answer) ? "when" : TELLS.test(answer) ? "figure" : "talk" };
}

it("tells a figure to whoever asks for one, and to nobody else", async () => {
  const judged: { label: string; heard: Heard }[] = [];
  const failures: string[] = [];
  for (const [label = "", sentence = "", set = ""] of readRows("told.tsv")) {
    if (!SETS.includes(set)) continue;
    const { answer, heard } = await hear(sentence);
    judged.push({ label, heard });
    const isRight = label === "ask" ? heard === "figure" : heard === "talk";
    if (!isRight && !UNSEEN.includes(set)) failures.push([label, heard, set, sentence, answer].join("\t"));
  }
  const shareOf = (heard: readonly Heard[], ...labels: string[]) => {
    const rows = judged.filter(({ label }) => labels.includes(label));
    return rows.filter((row) => heard.includes(row.heard)).length / rows.length;
  };
  const shares = ["ask", "tell", "health"].map((label) => {
    const [figure, when] = (["figure", "when"] as const).map(
      (heard) => `${(100 * shareOf([heard], label)).toFixed(1)} %`,
    );
    return `${label}: ${figure} told a figure, ${when} asked when that was`;
  });
  const file = join(tmpdir(), `told.failures.${process.pid}.tsv`);
  writeFileSync(file, failures.join("\n"));
  console.log([`of ${judged.length}`, ...shares, `failures: ${file}`].join("\n"));
  expect(shareOf(["figure", "when"], "ask")).toBeGreaterThan(0.9);
  expect(shareOf(["figure", "when"], "tell", "health")).toBeLessThan(0.04);
});
