import { readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, vi } from "vitest";
import { mulberry32 } from "@/core/hash";
import { getCompanionSafetyCopy } from "@/features/talk/safety/safetyCopy";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { openEvening, playEvenings } from "./evening";
import { readTalks } from "./lists";

/**
 * Whole conversations with what Velmo answers when no AI does, written to a file for somebody who judges each answer as the
 * person would who wrote the message: it fits, is neutral, beside the point, or hurts. He should have written none of it.
 * `SETS=1,2`: these sets of the list. `TALKS=path`: conversations from a file, one message a line, with an empty line between two.
 */
const { TALKS } = process.env;

function readConversations(): string[][] {
  if (!TALKS) return readTalks().flatMap((lines) => (lines.length > 1 ? [lines.map(({ sentence }) => sentence)] : []));
  const texts = readFileSync(TALKS, "utf8")
    .trim()
    .split(/\n{2,}/);
  return texts.map((text) => text.split("\n"));
}

/** What stands on the card that comes in place of an answer. */
function readCard(danger: CompanionSafetyAssessment, isForFirefighters: boolean): string {
  const { title, body, question } = getCompanionSafetyCopy(danger, true, isForFirefighters);
  return `(a card: ${title}。${question ?? ""}${body})`;
}

playEvenings();

it("answers whole conversations without an AI, for somebody to judge", async () => {
  const written: string[] = [];
  for (const [index, messages] of readConversations().entries()) {
    const { tell, currentDanger, needsFirefighters } = await openEvening();
    // The same words get the same answers: a talk can be gone on with, a message at a time.
    vi.spyOn(Math, "random").mockImplementation(mulberry32(1));
    written.push(`# ${index + 1}`);
    for (const message of messages) {
      const { answer, effect, suggests } = await tell(message);
      const danger = currentDanger();
      const shown = danger ? readCard(danger, needsFirefighters()) : effect ? ` (${effect})` : "";
      const taps = suggests.length ? `\n    (to tap: ${suggests.join(" | ")})` : "";
      written.push(`${message}\n    ${answer}${shown}${taps}`);
    }
  }
  const file = join(tmpdir(), `company.${process.pid}.txt`);
  writeFileSync(file, `${written.join("\n")}\n`);
  process.stdout.write(`${written.length} lines: ${file}\n`);
  expect(written.length).toBeGreaterThan(0);
});
