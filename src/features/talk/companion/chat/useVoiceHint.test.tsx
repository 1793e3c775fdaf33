// @vitest-environment jsdom
import { act, renderHook } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import { useVoiceHint } from "./useVoiceHint";

/**
 * vi.hoisted is needed because vitest lifts vi.mock above the other statements. The object stays
 * the same throughout, so writing its hint field changes what the next health check answers.
 */
const health = vi.hoisted((): { hint?: string } => ({}));
vi.mock("@/features/sound/voice/speak/ttsHealth", () => ({ checkNeuralTtsHealth: async () => health }));
vi.mock("@/features/sound/voice/hear/transcribe", () => ({ isSttAvailable: () => true }));
afterEach(() => void vi.useRealTimers());

it("tells what went wrong with speech, and not for ever", () => {
  vi.useFakeTimers();
  const { result } = renderHook(() => useVoiceHint(true));
  act(() => result.current.setTrouble("说话时间太短"));
  expect(result.current.voiceHint).toBe("说话时间太短");
  // Ten seconds outlast the 8000 ms after which the hook drops a trouble.
  act(() => void vi.advanceTimersByTime(10_000));
  expect(result.current.voiceHint).toBeUndefined();
});

it("tells once why the phone's own voice reads, and again when that is news", async () => {
  const open = async () => {
    const { result, unmount } = renderHook(() => useVoiceHint(true));
    // Real time passes here, so that the health check and the load of the told hint both settle
    // before the result is read.
    await act(async () => void (await new Promise((resolve) => setTimeout(resolve, 50))));
    const { voiceHint } = result.current;
    unmount();
    return voiceHint;
  };
  const seen: (string | undefined)[] = [];
  // The first hint differs from what was told and shows; the second equals it and stays silent;
  // the third, being none, empties the stored value, so the fourth is news again.
  for (const hint of ["未授权", "未授权", undefined, "未授权"]) {
    health.hint = hint;
    seen.push(await open());
  }
  expect(seen).toEqual(["未授权", undefined, undefined, "未授权"]);
});
