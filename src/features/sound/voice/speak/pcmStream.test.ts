/*
 * Sends one chat reply through the speech code to a server that really runs, in real time, and
 * judges it by the outcome, the server's request log and the simulated phone.
 */
import { type RunningServer, startServer } from "@server/app";
import { afterAll, beforeAll, expect, it, vi } from "vitest";

let server: RunningServer;
const callsOf = (path: string) => server.faults.log.filter((call) => call.path === path).length;

beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server.close());

it("reads a reply while it arrives, over a real connection, and has it rendered once", async () => {
  vi.stubEnv("EXPO_PUBLIC_API_BASE_URL", server.url);
  // Loaded after the address is set, so that a module reading it while loading would find the
  // server started above.
  const [{ updatePrivacyConsent }, { speakText }, { phone }] = await Promise.all([
    import("@/features/user/consent/consentStore"),
    import("./speechOrchestrator"),
    import("@simulator/phone"),
  ]);
  await updatePrivacyConsent({ cloudNeuralTts: true });
  const onPlaying = vi.fn();
  const startedAt = performance.now();
  const result = await speakText("晚安，好梦。今晚就到这里。", { manualChat: true, cacheKey: "chat_1", onPlaying });
  expect(result).toMatchObject({ status: "completed", engine: "neural" });
  // As long as it takes to say it.
  expect(performance.now() - startedAt).toBeGreaterThan(2000);
  expect(onPlaying).toHaveBeenCalledOnce();
  // One stream and no file request: the reply was not rendered again as a file.
  expect([callsOf("/ai/tts/stream"), callsOf("/ai/tts/speech")]).toEqual([1, 0]);
  expect(phone.voice.isSpeaking()).toBe(false);
});
