import { type RunningServer, startServer } from "@server/app";
import { CODE, startApp } from "@tests/phones";
import { stubSockets } from "@tests/socket";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { ConsentPatch } from "@/features/user/consent/types";

const ANNA = "13800138000";
const BEN = "13900139000";
/** Words in everything that she tells the phone: they show wherever it goes. */
const SECRET = "外婆的梦";

let server: RunningServer;
let printed: unknown[][];
let sent: { path: string; address: string; body: string; token: string }[];

beforeEach(async () => {
  server = await startServer({ fixedCode: CODE });
  printed = [];
  for (const method of ["warn", "info", "log", "error"] as const) {
    vi.spyOn(console, method).mockImplementation((...words) => void printed.push(words));
  }
  sent = [];
  const send = globalThis.fetch;
  vi.spyOn(globalThis, "fetch").mockImplementation((address, init) => {
    const { pathname: path, origin } = new URL(String(address));
    const token = new Headers(init?.headers).get("Authorization") ?? "";
    // The app of an earlier test may still have something to say to its own server.
    if (origin === server.url) sent.push({ path, address: String(address), body: String(init?.body ?? ""), token });
    return send(address, init);
  });
});
afterEach(async () => {
  await server.close();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

async function startWithEverything(consent: ConsentPatch) {
  const sockets = stubSockets();
  const app = await startApp(server);
  app.hardware.disk.mount();
  await app.logIn(ANNA);
  await app.updatePrivacyConsent(consent);
  const [chat, memory, facts, attributions, speech, recognition, live, deeds, upload, portrait, bag, lab] =
    await Promise.all([
      import("@/features/talk/chat/model/chatStore"),
      import("@/features/mind/memory/memoryOperations"),
      import("@/features/mind/memory/facts/userFactLedger"),
      import("@/features/mind/memory/facts/attributionStore"),
      import("@/features/sound/voice/speak/speechOrchestrator"),
      import("@/features/sound/voice/hear/transcribe"),
      import("@/features/sound/voice/hear/realtimeCapture"),
      import("@/features/play/garden/store/deeds"),
      import("@/features/play/garden/store/upload"),
      import("@/features/play/ritual/tonight/smartPortrait"),
      import("@/features/mind/seeds/bag"),
      import("@/features/play/nightSchool/lab/client"),
    ]);
  const feed = await import("@/features/play/social/api/feedApi");
  const shared = await import("@/features/play/social/nights/publishedNights");
  return {
    ...app,
    sockets,
    async liveADay() {
      await app.edit({ bio: SECRET });
      const { postNightSchoolCheckIn } = await import("@/features/play/nightSchool/store/client");
      await postNightSchoolCheckIn({ mainConcern: "onset", episodeIndex: 1, nightDate: "2026-06-08" });
      await app.markQuestionnaireSkipped();
      await chat.appendChatMessages({ id: "1", role: "user", text: SECRET });
      await memory.addMemory({ text: SECRET, kind: "fact", source: "user", salience: 0.8 });
      await facts.drainFactPersistence();
      await attributions.saveAttribution("06-08", [SECRET]);
      await app.addUserDevice({ adapterId: "ring", deviceId: "AA:BB", alias: SECRET });
      await app.upsertSleepNight({ nightDate: "2026-06-08", durationMinutes: 420, primarySource: "device_sleep" });
      await portrait.buildTonightPortraitSmart({ residueIds: [], freeText: SECRET });
      await bag.completeNightActAndGainSeed({ eventId: "E01", seedId: "seal_bottle", residueNote: SECRET });
      await deeds.plantSeedFromQuest({ seedId: "calm_seed", seedLabel: "镇定种子", questId: "quest" });
      await upload.forcePublishGardenSnapshot();
      const post = { text: SECRET, mood: null, sleepDuration: "", images: [], badge: "" };
      await feed.createFeedPost("milestone", post);
      await shared.markNightPublishedOnDiscover("2026-06-08");
      await lab.postNightLabReveal({ experimentId: "lab_1", resultBucket: "hit" });
    },
    async speakAndListen() {
      await speech.synthesizeAndCacheSegment("story", SECRET);
      const clip = "file:///phone/cache/a.m4a";
      await app.hardware.disk.write(clip, new Uint8Array(900));
      await recognition.transcribeAudioUri(clip);
      const capture = live.createRealtimeVoiceCapture(Date.now(), () => {});
      await capture.activate();
      capture.cancel();
    },
  };
}

const ALWAYS = ["/auth/me", "/auth/sms/login", "/auth/sms/send", "/sync/bootstrap"];
/** What she tells others needs no consent but her own press. */
const SHARED = ["/energy/tasks/post_feed/complete", "/social/feed", "/social/squad/check-in"];
const OPEN = [
  ...SHARED,
  "/ai/tonight-portrait",
  "/energy/claim",
  "/social/garden",
  "/social/garden/me",
  "/sync/bedtime_story",
  "/sync/dream_bottles",
  "/sync/dream_diary",
  "/sync/garden_seeds",
  "/sync/interpret",
  "/sync/persona",
  "/sync/privacy_consent",
  "/sync/profile",
  "/sync/sleep_atlas",
  "/sync/standin",
  "/sync/voice_prefs",
];
const HEALTH = [
  "/social/night-lab/reveal",
  "/sync/attributions",
  "/sync/chat_messages",
  "/sync/consult_summaries",
  "/sync/device_registry",
  "/sync/ecg_summaries",
  "/sync/health_measure_summaries",
  "/sync/sleep_nights",
  "/sync/user_facts",
  "/sync/user_memory",
  "/social/night-school/check-in",
];
const SPOKEN = ["/ai/tts/speech", "/health/providers"];
const HEARD = ["/ai/stt/transcribe"];

it.each<[ConsentPatch, string[], number]>([
  [{}, [], 0],
  [{ sleepMonitoring: true, microphoneSnore: true, deviceHealthData: true }, [], 0],
  [{ cloudHealthSync: true }, HEALTH, 0],
  [{ audioClipMetadataSync: true }, [], 0],
  [{ cloudNeuralTts: true }, SPOKEN, 0],
  [{ cloudVoiceStt: true }, HEARD, 0],
  [{ cloudRealtimeStt: true }, [], 0],
  [{ cloudVoiceStt: true, cloudRealtimeStt: true }, HEARD, 1],
])("sends with the consents %j only what they allow", async (consent, allowed, liveCaptures) => {
  const app = await startWithEverything(consent);
  await app.liveADay();
  await app.speakAndListen();
  await app.pushAllDomains();
  const paths = new Set(sent.map(({ path }) => path));
  expect([...paths].sort()).toEqual([...ALWAYS, ...OPEN, ...allowed].sort());
  expect(app.sockets.opened).toHaveLength(liveCaptures);
  // What she sealed in the evening goes along only where her nights do.
  const seeds = sent.filter(({ path }) => ["/sync/garden_seeds", "/sync/sleep_atlas"].includes(path));
  expect(seeds.some(({ body }) => body.includes(SECRET))).toBe(allowed === HEALTH);

  // Secrets travel in headers only, and neither they nor what she told stand in a log, an address or a plain store.
  const token = (await app.getApiToken()) ?? "";
  const addresses = sent.map(({ address }) => decodeURIComponent(address)).join();
  const logs = printed.map((words) => words.map((word) => (word instanceof Error ? word.stack : JSON.stringify(word))));
  for (const text of [addresses, logs.join()]) {
    expect(text).not.toContain(SECRET);
    expect(text).not.toContain(token);
  }
  expect(sent.map(({ body }) => body).join()).not.toContain(token);
  const plain = await app.hardware.storage.store.getAllKeys();
  expect(plain).not.toContain("sleep_api_token");
  expect(plain).not.toContain("@velmo_privacy_consent_v1");
});

/** Waits for the first request to this path, does something, and answers then. */
function meanwhile(path: string, act: () => Promise<unknown>) {
  const send = vi.mocked(globalThis.fetch).getMockImplementation()!;
  let acted: Promise<unknown> | undefined;
  vi.mocked(globalThis.fetch).mockImplementation(async (address, init) => {
    if (!acted && String(address).endsWith(path)) {
      acted = act();
      await acted;
      // Fails as a real request does whose signal has aborted.
      init?.signal?.throwIfAborted();
    }
    return send(address, init);
  });
}

it.each(["on its way", "made ready"])("stops health data that is %s when the consent is withdrawn", async (moment) => {
  const app = await startWithEverything({ cloudHealthSync: true });
  await app.liveADay();
  sent.length = 0;
  const withdraw = () => app.updatePrivacyConsent({ cloudHealthSync: false });
  if (moment === "on its way") meanwhile("/sync/chat_messages", withdraw);
  else {
    const { store } = app.hardware.storage;
    const { setItem } = store;
    store.setItem = async (key, text) => {
      if (key === "@velmo_sync_unanswered:chat_messages") await withdraw();
      return setItem(key, text);
    };
  }
  await app.pushAllDomains();
  expect(sent.map(({ path }) => path).filter((path) => HEALTH.includes(path))).toEqual([]);
  expect(sent.map(({ path }) => path)).toContain("/sync/voice_prefs");
});

it("sends nothing of a user under the next one's name, who logs in while it is on its way", async () => {
  const app = await startWithEverything({ cloudHealthSync: true });
  await app.liveADay();
  const hers = `Bearer ${await app.getApiToken()}`;
  meanwhile("/sync/chat_messages", async () => {
    await app.clearApiSession();
    await app.logIn(BEN);
  });
  await app.pushAllDomains();
  await app.bootstrapSync();
  const told = sent.filter(({ body }) => body.includes(SECRET));
  expect(told.length).toBeGreaterThan(0);
  expect(new Set(told.map(({ token }) => token))).toEqual(new Set([hers]));
});
