import { expect, it, vi } from "vitest";
import { saveVoicePrefs } from "@/features/sound/voice/voicePrefs";
import { closePage, openPage, registerPages } from "@/ui/pages";
import { readAloud } from "./readingAloud";

const speakText = vi.hoisted(() => vi.fn(async () => ({})));
vi.mock("@/features/sound/voice/speak/speechOrchestrator", () => ({ speakText, cacheKeyForChatMessage: String }));

it("reads no late reply over the story that she tells", async () => {
  await saveVoicePrefs({ autoPlayTts: true });
  registerPages({ bedtimeStory: async () => ({ default: () => null }) });
  openPage("bedtimeStory", { episode: {} as never });
  readAloud("我在。");
  expect(speakText).not.toHaveBeenCalled();
  closePage("bedtimeStory");
  readAloud("我在。");
  expect(speakText).toHaveBeenCalledTimes(1);
});
