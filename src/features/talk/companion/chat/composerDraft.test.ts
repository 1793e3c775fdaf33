import type { Disk } from "@tests/phones";
import { afterEach, expect, it, vi } from "vitest";

const disk: Disk = new Map();

/** The composer after a start of the app. */
async function start() {
  vi.resetModules();
  (globalThis as { phoneDisk?: Disk }).phoneDisk = disk;
  const composer = await import("./composerDraft");
  await composer.loadDraft();
  return composer;
}

afterEach(() => void vi.useRealTimers());

it("brings back what was typed and never what was sent", async () => {
  const { writeDraft } = await start();
  vi.useFakeTimers();
  for (const text of ["今", "今天", "今天发生了好多事"]) writeDraft(text);
  await vi.advanceTimersByTimeAsync(500);
  vi.useRealTimers();
  const later = await start();
  expect(later.readDraft()).toBe("今天发生了好多事");
  later.addToDraft("嗯好");
  expect(later.readDraft()).toBe("今天发生了好多事\n嗯好");
  later.writeDraft("");
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect((await start()).readDraft()).toBe("");
});
