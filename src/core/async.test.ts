/*
 * Sends three runs of `alone` through one lock: the first fails, the second finds it held, the
 * third gets in.
 */
import { expect, it, vi } from "vitest";
import { alone } from "./async";

it("lets nobody in while work lasts, and the next one after it, however it ended", async () => {
  const lock = { current: false };
  const shown: boolean[] = [];
  const run = (work: () => Promise<void>) => alone(lock, (isBusy) => void shown.push(isBusy), work);
  const second = vi.fn(async () => {});
  const failing = run(() => Promise.reject(new Error("full")));
  await run(second);
  expect(second).not.toHaveBeenCalled();
  await expect(failing).rejects.toThrow("full");
  await run(second);
  // The refused run showed nothing: the two pairs belong to the failed run and the last.
  expect([second.mock.calls.length, shown]).toEqual([1, [true, false, true, false]]);
});
