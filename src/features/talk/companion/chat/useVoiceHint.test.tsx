// @vitest-environment jsdom
import { act, renderHook } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import { useVoiceHint } from "./useVoiceHint";

vi.mock("@/features/sound/voice/speak/ttsHealth", () => ({ checkNeuralTtsHealth: async () => ({ ok: true }) }));
vi.mock("@/features/sound/voice/hear/transcribe", () => ({ isSttAvailable: () => true }));
afterEach(() => void vi.useRealTimers());

it("tells what went wrong with speech, and not for ever", () => {
  vi.useFakeTimers();
  const { result } = renderHook(() => useVoiceHint(true));
  act(() => result.current.setTrouble("说话时间太短"));
  expect(result.current.voiceHint).toBe("说话时间太短");
  act(() => void vi.advanceTimersByTime(10_000));
  expect(result.current.voiceHint).toBeUndefined();
});
