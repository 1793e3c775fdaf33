import { expect, it, vi } from "vitest";
import { saveVoicePrefs } from "@/features/sound/voice/voicePrefs";
import { closePage, openPage, registerPages } from "@/ui/pages";
import { readAloud, stopReading } from "./readingAloud";

const speech = vi.hoisted(() => ({
  speakText: vi.fn(async () => ({})),
  stopSpeaking: vi.fn(),
  cacheKeyForChatMessage: String,
}));
vi.mock("@/features/sound/voice/speak/speechOrchestrator", () => speech);

it("neither reads a late reply over the story that she tells, nor ends that for a late message", async () => {
  await saveVoicePrefs({ autoPlayTts: true });
  registerPages({ bedtimeStory: async () => ({ default: () => null }) });
  openPage("bedtimeStory", { episode: {} as never });
  stopReading();
  readAloud("我在。");
  expect([speech.stopSpeaking, speech.speakText].map(({ mock }) => mock.calls.length)).toEqual([0, 0]);
  closePage("bedtimeStory");
  stopReading();
  readAloud("我在。");
  expect([speech.stopSpeaking, speech.speakText].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});
