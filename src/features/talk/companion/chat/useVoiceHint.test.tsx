// @vitest-environment jsdom
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import { useVoiceHint } from "./useVoiceHint";

vi.mock("@/features/sound/voice/speak/ttsHealth", () => ({ checkNeuralTtsHealth: async () => ({ ok: true }) }));
vi.mock("@/features/sound/voice/hear/transcribe", () => ({ isSttAvailable: () => true }));
afterEach(() => {
  // What is still asked would else be told to a page that is gone.
  cleanup();
  vi.useRealTimers();
});

it("tells what went wrong with speech, and not for ever", () => {
  vi.useFakeTimers();
  const { result } = renderHook(() => useVoiceHint(true));
  act(() => result.current.setTrouble("说话时间太短"));
  expect(result.current.voiceHint).toBe("说话时间太短");
  act(() => void vi.advanceTimersByTime(10_000));
  expect(result.current.voiceHint).toBeUndefined();
});
