// @vitest-environment jsdom
import { act, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { generateGuardianWord } from "@/features/mind/ai/nightTexts";

// Vitest hoists this above the imports, so the engine gets the mock too.
vi.mock("@/features/mind/ai/nightTexts", () => ({ generateGuardianWord: vi.fn() }));

type Guardian = typeof import("./engine");
let guardian: Guardian;
const at = (time: string) => vi.setSystemTime(new Date(`2026-06-${time}:00+08:00`));
/**
 * The default confidence equals the engine's default limit, which shows that the limit itself
 * still counts as enough.
 */
const event = (type = "toss_turn", confidence = 0.6) => ({ type, confidence, timestamp: Date.now() });

const say = (text: string) => ({ text, usedApi: true, isFallback: false, latencyMs: 0 });

beforeEach(async () => {
  vi.useFakeTimers();
  // The engine keeps its settings, turn and log in module variables; a fresh import gives each
  // test the first line and an empty log.
  vi.resetModules();
  guardian = await import("./engine");
  // Hands back the engine's own fallback, so a test that sets no other answer sees lines of the
  // list.
  vi.mocked(generateGuardianWord).mockImplementation(async (_event, fallback) => say(fallback ?? ""));
});
afterEach(() => {
  vi.useRealTimers();
  vi.clearAllMocks();
});

it("keeps silent until it is switched on, then says one line after the other", () => {
  expect([guardian.evaluateEvent(event("toss_turn", 1)), guardian.simulateEvent().word]).toEqual([null, null]);
  guardian.updateConfig({ enabled: true });
  // A silent answer uses up no line, so the eleven calls below still start with the first.
  expect(guardian.evaluateEvent(event("toss_turn", 0.59))).toBeNull();
  const lines = Array.from({ length: 11 }, () => guardian.evaluateEvent(event()));
  expect(new Set(lines).size).toBe(10);
  expect([lines[0], lines[10]]).toEqual(Array(2).fill("3:12了…翻个身，我在这儿。"));
});

it("answers a sigh only by ear, and lets the AI find words for the rest", async () => {
  guardian.updateConfig({ enabled: true });
  // Without the microphone a sigh is answered from the list, and the engine returns before it asks
  // the AI.
  expect(await guardian.aiEvaluateEvent(event("sigh_detected"))).toBe("3:12了…翻个身，我在这儿。");
  expect(generateGuardianWord).not.toHaveBeenCalled();
  guardian.updateConfig({ allowMicrophone: true });
  expect(await guardian.aiEvaluateEvent(event("sigh_detected"))).toBe("嗯，我听见了。");
  vi.mocked(generateGuardianWord).mockResolvedValue(say("一二三四五六七八九十一二三四五六七八九十"));
  expect(await guardian.aiEvaluateEvent(event())).toBe("一二三四五六七八九十一二三四五…");
});

it("knows in the morning how often it spoke, also after midnight", () => {
  // Seen from 03:00 on the 10th, the night began on the 9th at 20:00: the first entry lies before
  // it, the other two within.
  for (const time of ["08T23:00", "10T01:00", "10T03:00"]) {
    at(time);
    guardian.logIntervention("toss_turn", "我在。");
  }
  expect(guardian.getTonightsInterventions()).toHaveLength(2);
  at("10T07:00");
  expect(guardian.getInterventionSummaryForMorning()).toBe("昨晚Velmo守了你 2 次——夜很安静。");
  // The count now begins on the 11th at 20:00, after all three entries.
  at("12T07:00");
  expect(guardian.getInterventionSummaryForMorning()).toBeNull();
});

it("shows its words for half a minute", async () => {
  const { SleepInterventionOverlay } = await import("./SleepInterventionOverlay");
  const leave = vi.fn();
  render(<SleepInterventionOverlay visible word="3:12了…翻个身，我在这儿。" onDismiss={leave} />);
  expect(screen.getByText("3:12了…翻个身，").isConnected).toBe(true);
  // Nothing may happen by 29 seconds, and exactly one dismissal by 32.
  await act(() => vi.advanceTimersByTimeAsync(29_000));
  expect(leave).not.toHaveBeenCalled();
  await act(() => vi.advanceTimersByTimeAsync(3000));
  expect(leave).toHaveBeenCalledOnce();
});
