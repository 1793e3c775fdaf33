/*
 * Tests reading aloud against a simulated phone and server, with a clock that moves when a test
 * lets seconds pass. A test starts the app, may replace a server answer or break a part of the
 * phone, begins a speech and moves the clock to the moment it wants to look at. The app sits in
 * one shared variable, so it has to be started before a helper is used. The tables in the middle
 * cross the points a speech can be at with the causes that can end it.
 */
import { hang, json, refuse, type SpeakingPhone, speech, startSpeaking, stream, VERSION } from "@tests/speech";
import { afterEach, describe, expect, it, vi } from "vitest";
import type { SpeakOptions, SpeechBookmark, SpeechPhase, SpeechResult } from "./speechTypes";

const PROFILE_URL = "/health/providers";
const FILE_URL = "/ai/tts/speech";
const STREAM_URL = "/ai/tts/stream";

let app: SpeakingPhone;
vi.spyOn(console, "warn").mockImplementation(() => {});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * Turns a promise into a holder whose result stays undefined until the speech ends. A test cannot
 * simply await the speech, since the clock stands still unless the test moves it. A holder also
 * passes through an async function as it is, where a returned promise would be waited for.
 */
const watch = (speaking: Promise<SpeechResult>) => {
  const watched: { result?: SpeechResult } = {};
  void speaking.then((result) => {
    watched.result = result;
  });
  return watched;
};
const say = (text: string, options?: SpeakOptions) => watch(app.speakText(text, options));
const texts = (path: string) => app.sent(path).map(({ body }) => body.text);

describe("one speech at a time", () => {
  // With sounds of 5 s, second 1 falls in the first speech, second 6 in the second, and second 12
  // after both. The phases followed are those of chat_1, so the second speech, which has no key,
  // adds none.
  it("reads in the order of the calls, and tells phases and outcomes", async () => {
    app = await startSpeaking();
    const phases: SpeechPhase[] = [];
    app.subscribeSpeechPhase("chat_1", (phase) => phases.push(phase));
    app.phone.audio.lengthOf = () => 5;
    const first = say("晚安", { cacheKey: "chat_1" });
    const second = say("睡吧");
    await app.pass(1);
    expect(app.phone.audio.sounding()).toHaveLength(1);
    await app.pass(5);
    expect([first.result, second.result]).toMatchObject([{ status: "completed", engine: "neural" }, undefined]);
    await app.pass(6);
    expect(second.result?.status).toBe("completed");
    expect(phases).toEqual(["idle", "preparing", "playing", "idle"]);
    expect(app.told()).toEqual(["playback_success", "playback_success"]);
    expect(app.isSilent()).toBe(true);
  });

  it("lets an interrupting speech and a story end all others, queued ones included", async () => {
    app = await startSpeaking();
    const stopped = { status: "cancelled", reason: "user_stopped" };
    const first = say("一");
    const second = say("二");
    await app.pass(1);
    const third = say("三", { interrupt: true });
    await app.pass(1);
    expect([first.result, second.result]).toMatchObject([stopped, stopped]);
    expect(app.phone.audio.sounding()).toHaveLength(1);
    const story = watch(app.speakStorySegments(["从前"]));
    await app.pass(1);
    expect(third.result).toMatchObject(stopped);
    expect(app.phone.audio.sounding()).toMatchObject([{ volume: 0.88 }]);
    await app.pass(60);
    expect(story.result?.status).toBe("completed");
  });

  it("has nothing to say of a text without words, and does not call that a failure", async () => {
    app = await startSpeaking();
    const onError = vi.fn();
    const { result } = await Promise.resolve(say("**❤️**", { onError })).then(async (watched) => {
      await app.pass(0);
      return watched;
    });
    expect(result).toMatchObject({ status: "blocked", reason: "empty_text" });
    expect([app.told(), onError.mock.calls]).toEqual([[], []]);
  });

  it("tells a story segment by segment, with a silence between two, and its name on the lock screen", async () => {
    app = await startSpeaking();
    app.phone.audio.lengthOf = () => 2;
    const steps: string[] = [];
    const story = watch(
      app.speakStorySegments(["一", "二", "三"], {
        title: "月亮",
        startSegmentIndex: 1,
        pauseMs: 1400,
        onSynthesizing: (segment) => steps.push(`prepare ${segment}`),
        onSegmentStart: (segment) => steps.push(`start ${segment}`),
        onSegmentEnd: (segment) => steps.push(`end ${segment}`),
      }),
    );
    await app.pass(1);
    expect(app.phone.audio.lockScreen()).toEqual({ title: "月亮", artist: "Velmo" });
    // Segment 0 is skipped, and the third is asked for while the second still plays, so that it is
    // ready when its turn comes.
    expect(texts(FILE_URL)).toEqual(["二", "三"]);
    await app.pass(2);
    // Second 3 lies in the silence: the segment ends after about 2 s and the pause lasts 1.4 s.
    // The request for the next sound is already out, yet its preparation is told when the silence
    // is over.
    expect([app.isSilent(), steps]).toEqual([true, ["prepare 1", "start 1", "end 1"]]);
    await app.pass(4);
    expect(steps.slice(3)).toEqual(["prepare 2", "start 2", "end 2"]);
    expect([story.result?.status, app.phone.audio.lockScreen()]).toEqual(["completed", null]);
  });

  it.each([
    ["a segment", 1],
    ["the silence between two", 3],
  ])("tells a story to its end on a phone that is locked in %s", async (_moment, second) => {
    app = await startSpeaking();
    app.phone.audio.lengthOf = () => 2;
    // Second 1 falls in the first segment, second 3 in the silence from about 2 s to 3.4 s. The
    // story is not given background: false, so leaving the app does not end it.
    const story = watch(app.speakStorySegments(["一", "二", "三"], { pauseMs: 1400 }));
    await app.pass(second);
    app.phone.lock.close();
    app.pauseForegroundSpeech();
    await app.pass(6);
    expect(story.result?.status).toBe("completed");
  });
});

it("asks for the cloud's voice when read-aloud is pressed, and never for a reply that is read by itself", async () => {
  app = await startSpeaking({ consent: {} });
  const asked: string[] = [];
  app.registerVoiceConsentPromptHost((kind) => asked.push(kind));
  const reply = say("晚安");
  await app.pass(5);
  expect([asked, reply.result?.engine]).toEqual([[], "native"]);
  say("晚安", { manualChat: true });
  await app.pass(0);
  expect(asked).toEqual(["tts"]);
});

/** How a speech comes to each point at which it can be cut. */
const MOMENTS: Record<string, () => Promise<ReturnType<typeof watch>>> = {
  // Each entry starts an app of its own and returns the holder, so awaiting the entry yields a
  // speech that is still under way.
  async "the user is asked"() {
    app = await startSpeaking({ consent: {} });
    app.registerVoiceConsentPromptHost(() => undefined);
    return say("晚安", { manualChat: true });
  },
  async "the server's voice is looked up"() {
    app = await startSpeaking();
    app.server[PROFILE_URL] = hang;
    return say("晚安");
  },
  async "the sound is made"() {
    app = await startSpeaking();
    app.server[FILE_URL] = hang;
    return say("晚安");
  },
  async "a file plays"() {
    app = await startSpeaking();
    return say("晚安");
  },
  // The segment lasts 0.5 s and the pause 60 s, so the cut 2 s in meets the silence. With
  // background: false the story ends when the app is left; by default it would go on.
  async "a story rests between two segments"() {
    app = await startSpeaking();
    app.phone.audio.lengthOf = () => 0.5;
    return watch(app.speakStorySegments(["一", "二"], { pauseMs: 60_000, background: false }));
  },
  // The cut comes after 2 s, before the 4.5 s that a stream is given for its first frame, so the
  // speech has not yet turned to the file.
  async "a stream opens"() {
    app = await startSpeaking();
    app.server[STREAM_URL] = hang;
    return say("晚安", { manualChat: true });
  },
  async "a stream plays"() {
    app = await startSpeaking();
    return say("晚安".repeat(100), { manualChat: true });
  },
  async "the phone's own voice speaks"() {
    app = await startSpeaking({ consent: { cloudNeuralTtsDecisionAt: "2026" } });
    return say("晚安".repeat(100));
  },
};

/**
 * Where withdrawing the consent has to end the speech. The phone's own voice is not among them,
 * since it reads without the consent.
 */
const CLOUD = [
  "the server's voice is looked up",
  "the sound is made",
  "a file plays",
  "a stream opens",
  "a stream plays",
];
const SOUNDING = [
  "a file plays",
  "a story rests between two segments",
  "a stream plays",
  "the phone's own voice speaks",
];

interface Cut {
  cut(): unknown;
  /** What the caller is told. */
  reason?: string;
  /** Where it can happen; everywhere when left out. */
  at?: string[];
}

/**
 * The cuts are closures because the app they act on is started later, by the moment they are
 * paired with. A cause without a reason demands a result without one.
 */
const CUTS: Record<string, Cut> = {
  "it is stopped": { cut: () => app.stopSpeaking(), reason: "user_stopped" },
  "the app is left": { cut: () => app.pauseForegroundSpeech(), reason: "app_background" },
  "another account comes": { cut: () => app.invalidateMemoryScope() },
  "the user takes the consent back": { cut: () => app.updatePrivacyConsent({ cloudNeuralTts: false }), at: CLOUD },
  "the user holds to speak": {
    cut: () => app.acquireAudioSession("voice_input"),
    reason: "audio_preempted",
    at: SOUNDING,
  },
};

/**
 * Pairs each cause with its moments. Three causes name none and get all 8, which makes 24; the
 * consent adds 5 and holding to speak 4, so 33 cases run.
 */
const CASES = Object.entries(CUTS).flatMap(([cause, { at = Object.keys(MOMENTS) }]) =>
  at.map((moment) => [moment, cause] as const),
);

it.each(CASES)("while %s, falls silent for good when %s", async (moment, cause) => {
  const { cut, reason } = CUTS[cause]!;
  const speaking = await MOMENTS[moment]!();
  await app.pass(2);
  expect(speaking.result).toBeUndefined();
  cut();
  // No time passes here, so the silence has to follow from the cut alone and not from a time
  // limit.
  await app.pass(0);
  expect(app.isSilent()).toBe(true);
  expect(speaking.result).toMatchObject({ status: "cancelled" });
  expect(speaking.result?.reason).toBe(reason);
  expect(app.getActiveAudioSessionOwner()).not.toBe("tts");
  // Counted after the cut and compared 100 s later: a late answer, a retry or a next chunk would
  // show up as sound, a new request or a timer left running.
  const asked = app.requests.length;
  await app.pass(100);
  expect([app.isSilent(), app.requests.length]).toEqual([true, asked]);
  expect(vi.getTimerCount()).toBe(0);
});

describe("going on later", () => {
  const reply = "晚安。".repeat(5);

  it("resumes a reply where the app was left, until its text changes", async () => {
    app = await startSpeaking();
    say(reply, { cacheKey: "chat_1" });
    await app.pass(12);
    app.pauseForegroundSpeech();
    await app.pass(0);
    expect(app.getSpeechPhase("chat_1")).toBe("paused");
    say(reply, { cacheKey: "chat_1" });
    await app.pass(1);
    // Left at 12 s and read for one more: the place goes on from there, and from the file already
    // made, as the single request shows.
    expect(app.phone.audio.sounding()[0]?.currentTime).toBeGreaterThan(12);
    expect(texts(FILE_URL)).toHaveLength(1);
    app.pauseForegroundSpeech();
    await app.pass(0);
    say(`${reply}好梦`, { cacheKey: "chat_1" });
    await app.pass(1);
    expect(app.phone.audio.sounding()[0]?.currentTime).toBeLessThan(2);
  });

  it("does not start in the background, but remembers that it was wanted", async () => {
    app = await startSpeaking();
    app.phone.appState.set("background");
    // The chat speech is refused but its phase stays paused, which marks it as one to resume; the
    // bedtime scene may sound in the background. Stopping the key forgets the pause.
    const chat = say("晚安", { cacheKey: "chat_1" });
    const story = say("从前", { scene: "bedtime" });
    await app.pass(1);
    expect(chat.result).toMatchObject({ status: "cancelled", reason: "app_background" });
    expect(app.getSpeechPhase("chat_1")).toBe("paused");
    expect(story.result).toBeUndefined();
    expect(app.phone.audio.sounding()).toHaveLength(1);
    app.stopSpeechForKey("chat_1");
    expect(app.getSpeechPhase("chat_1")).toBe("idle");
  });

  it("rests as long as another app likes, and plays on", async () => {
    app = await startSpeaking();
    say("晚安", { cacheKey: "chat_1" });
    await app.pass(2);
    expect(app.resumeActiveSpeech("chat_1")).toBe(false);
    // Pausing the player from outside stands for another app taking the sound. The 300 s are far
    // beyond the 20 s after which a player that stands still is given up, so a paused one does not
    // count as stuck.
    app.phone.audio.players()[0]!.pause();
    await app.pass(300);
    expect(app.getSpeechPhase("chat_1")).toBe("paused");
    expect([app.resumeActiveSpeech("chat_2"), app.resumeActiveSpeech("chat_1")]).toEqual([false, true]);
    await app.pass(1);
    expect(app.getSpeechPhase("chat_1")).toBe("playing");
  });

  it("gives way, while it rests, to the rain that its listener wants instead", async () => {
    app = await startSpeaking();
    const reading = say("晚安", { cacheKey: "chat_1" });
    await app.pass(2);
    app.phone.audio.players()[0]!.pause();
    await app.pass(60);
    const { getPlayerState, playScene, stopPlayback } = await import("@/features/sound/sound");
    void playScene("noise_brown");
    await app.pass(5);
    expect([getPlayerState().isPlaying, reading.result?.status]).toEqual([true, "cancelled"]);
    stopPlayback();
  });

  it("keeps to the voice of the bookmark", async () => {
    app = await startSpeaking();
    let bookmark: SpeechBookmark | undefined;
    const onBookmark = (next: SpeechBookmark) => {
      bookmark = next;
    };
    say("晚安", { onBookmark });
    await app.pass(2);
    app.stopSpeaking();
    await app.pass(0);
    // A place past the end of the sound is drawn back to just before it: 99 s becomes about 59.96
    // s.
    const resume = { ...bookmark!, seconds: 99 };
    say("晚安", { resume });
    await app.pass(0.01);
    expect(app.phone.audio.players()[0]?.currentTime).toBeCloseTo(59.96, 1);
    app.stopSpeaking();
    await app.updatePrivacyConsent({ cloudNeuralTts: false });
    // Once the consent is gone, a neural bookmark blocks the speech and does not fall back to the
    // phone's voice; the same bookmark marked native is read to its end.
    const blocked = say("晚安", { resume });
    const native = say("晚安", { resume: { ...resume, engine: "native" } });
    await app.pass(10);
    expect(blocked.result).toMatchObject({ status: "blocked", reason: "voice_session_unavailable" });
    expect(native.result).toMatchObject({ status: "completed", engine: "native" });
  });
});

describe("when the cloud's voice fails", () => {
  const unavailable = () => json({ voice: { tts: { status: "circuit_open" } } });
  // Splits into two chunks, the first of 1800 signs and the second of 二 alone, so that a server
  // answer can single out the second by its text.
  const two = `${"一".repeat(1800)}二`;

  // Each row gives the cause, how to bring it about, the status, engine and reason joined in one
  // string, and the events told. A speech that the phone's voice completes has no reason in its
  // result: the cause stands in the fallback event. Where the user has switched the cloud's voice
  // off, no fallback is told.
  it.each<[string, () => unknown, string, string[]]>([
    [
      "is not available",
      () => {
        app.server[PROFILE_URL] = unavailable;
      },
      "completed native",
      ["native_fallback provider_unavailable", "playback_success"],
    ],
    [
      "refuses",
      () => {
        app.server[FILE_URL] = () => refuse("voice_busy");
      },
      "completed native",
      ["native_fallback voice_busy", "playback_success"],
    ],
    [
      "finds no room on the phone",
      () => {
        app.phone.disk.faults.writes = true;
      },
      "completed native",
      ["native_fallback synthesis_failed", "playback_success"],
    ],
    [
      "is not allowed",
      () => app.updatePrivacyConsent({ cloudNeuralTts: false }),
      "completed native",
      ["native_fallback consent_denied", "playback_success"],
    ],
    ["is not wanted", () => app.saveVoicePrefs({ useNeuralTts: false }), "completed native", ["playback_success"]],
    [
      "and the phone's fail",
      () => {
        app.server[FILE_URL] = () => refuse("voice_busy");
        app.phone.voice.system.fault = "broken";
      },
      "failed native system_speech_failed",
      ["native_fallback voice_busy", "playback_failed system_speech_failed"],
    ],
    [
      "is silent and the phone's never ends",
      () => {
        app.server[FILE_URL] = () => speech("");
        app.phone.voice.system.fault = "stuck";
      },
      "timed_out native",
      ["native_fallback invalid_response", "playback_timed_out"],
    ],
  ])("because it %s", async (_, breakIt, expected, told) => {
    app = await startSpeaking();
    await app.loadPrivacyConsent();
    await breakIt();
    const onEngine = vi.fn();
    const { result } = await (async () => {
      const watched = say("晚安", { onEngine });
      await app.pass(20);
      return watched;
    })();
    expect([result?.status, result?.engine, result?.reason].filter(Boolean).join(" ")).toBe(expected);
    expect(app.told()).toEqual(told);
    expect(onEngine.mock.calls).toEqual([["native"]]);
    expect(app.isSilent()).toBe(true);
  });

  it("does not change the voice in the middle of a text", async () => {
    app = await startSpeaking();
    // The first chunk has been heard in the cloud's voice when the second is refused, so the
    // speech fails instead of falling back. The bookmark points at chunk 1, second 0, the part not
    // yet read.
    app.server[FILE_URL] = ({ body }) => (String(body.text) === "二" ? refuse("voice_busy") : speech());
    const speaking = say(two);
    await app.pass(70);
    expect(speaking.result).toMatchObject({ status: "failed", reason: "voice_busy", engine: "neural" });
    expect(speaking.result?.bookmark).toMatchObject({ chunkIndex: 1, seconds: 0, engine: "neural" });
  });

  it("goes on with a story in the new voice when the server has changed it since", async () => {
    app = await startSpeaking();
    let bookmark: SpeechBookmark | undefined;
    const onBookmark = (next: SpeechBookmark) => {
      bookmark = next;
    };
    watch(app.speakStorySegments(["从前"], { onBookmark }));
    await app.pass(2);
    app.stopSpeaking();
    await app.pass(0);
    // The bookmark is made to ask for a version that the server refuses with 409. The story then
    // takes the current profile, and the bookmark told afterwards carries the new version.
    const resume = { ...bookmark!, profile: { ...bookmark!.profile!, version: "old" } };
    app.server[FILE_URL] = ({ body }) =>
      body.configVersion === "old" ? refuse("voice_config_changed", 409) : speech();
    const story = watch(app.speakStorySegments(["从前"], { resume, onBookmark }));
    await app.pass(70);
    expect(story.result).toMatchObject({ status: "completed", engine: "neural" });
    expect(bookmark?.profile?.version).toBe(VERSION);
  });

  it("makes a damaged sound anew the next time", async () => {
    app = await startSpeaking();
    app.phone.audio.lengthOf = () => undefined;
    const first = say("晚安");
    await app.pass(1);
    expect(first.result).toMatchObject({ status: "failed", reason: "audio_playback_failed" });
    app.phone.audio.lengthOf = () => 2;
    const second = say("晚安");
    await app.pass(3);
    expect([second.result?.status, texts(FILE_URL).length]).toEqual(["completed", 2]);
  });

  it("gives up a player that does not start in 10 s, or stands still for 20 s", async () => {
    app = await startSpeaking();
    const { SilentMedia } = await import("@simulator/media");
    // The place stands at 3 from the start, so the sound passes for begun and the limit for
    // standing still applies: open at 19.5 s, given up by 21 s.
    const place = vi.spyOn(SilentMedia.prototype, "currentTime", "get").mockReturnValue(3);
    const still = say("晚安");
    await app.pass(19.5);
    expect(still.result).toBeUndefined();
    await app.pass(1.5);
    expect(still.result?.status).toBe("timed_out");
    place.mockRestore();
    // Here play resolves but nothing begins, so the shorter limit applies: open at 9.5 s, given up
    // by 10.5 s.
    vi.spyOn(SilentMedia.prototype, "play").mockResolvedValue();
    const silent = say("晚安");
    await app.pass(9.5);
    expect(silent.result).toBeUndefined();
    await app.pass(1);
    expect(silent.result?.status).toBe("timed_out");
  });
});

describe("read-aloud while the sound arrives", () => {
  /** Five signs a second. */
  const long = "晚安好梦。".repeat(800);

  it("reads a reply of many minutes to its end without a gap", async () => {
    app = await startSpeaking();
    const speaking = say(long, { manualChat: true, cacheKey: "chat_1" });
    let silence = 0;
    // 800 times 5 signs make 4000, at five a second 800 s. The loop looks once a second and stops
    // 2 s before the end, so that the natural end is not counted as a gap.
    const minutes = long.length / 5 / 60;
    for (let second = 0; second < minutes * 60 - 2; second++) {
      await app.pass(1);
      if (!app.phone.voice.isSpeaking() || !app.phone.audio.isHeld()) silence += 1;
    }
    expect([speaking.result, silence]).toEqual([undefined, 0]);
    await app.pass(5);
    expect(speaking.result).toMatchObject({ status: "completed", engine: "neural" });
    expect(texts(STREAM_URL).join("")).toBe(long);
    expect(app.told()).toEqual(["playback_success mimo_pcm_stream"]);
    expect(texts(FILE_URL)).toEqual([]);
    // Music from another app comes back.
    expect([app.isSilent(), app.phone.audio.isHeld()]).toEqual([true, false]);
  });

  it("plays the file when nothing can be streamed, and the next time at once", async () => {
    app = await startSpeaking();
    app.phone.audio.lengthOf = () => 2;
    app.server[STREAM_URL] = () => refuse("voice_busy");
    const first = say("晚安", { manualChat: true });
    await app.pass(3);
    expect(first.result?.status).toBe("completed");
    const second = say("晚安", { manualChat: true });
    await app.pass(3);
    expect(second.result?.status).toBe("completed");
    // The refused stream leads to the file, and the event says so. The file is kept, so the second
    // time neither the stream nor the file is asked for.
    expect(app.told()).toEqual(["playback_success mimo_pcm_to_mp3", "playback_success"]);
    expect([texts(STREAM_URL).length, texts(FILE_URL).length]).toEqual([1, 1]);
  });

  it.each([
    ["breaks off", "cut", 10],
    ["says nothing more", "stuck", 100],
  ] as const)("stops where a stream %s, and offers that part again", async (_, end, seconds) => {
    app = await startSpeaking();
    app.server[STREAM_URL] = () => stream(4, end);
    // The broken stream is noticed well within 10 s. The stuck one needs 100, because a stream is
    // given 95 s of silence after its last frame before it is closed.
    const speaking = say(long, { manualChat: true });
    await app.pass(seconds);
    expect(speaking.result).toMatchObject({
      status: "failed",
      reason: "pcm_stream_interrupted",
      bookmark: { chunkIndex: 0, seconds: 0 },
    });
    expect(app.isSilent()).toBe(true);
  });
});

describe("sound made ahead", () => {
  it("is found by the speech, or waited for, and never asked for twice", async () => {
    app = await startSpeaking();
    const segments = ["从前", "后来"];
    // The speech adds _segment_ and a number counted from 1 to its own key, so these keys match
    // the ones it looks for under story_7.
    const key = "story_7_segment_1";
    expect(await app.synthesizeAndCacheSegment(key, segments[0]!)).toMatch(/^file:/);
    let answer: (response: Response) => void = () => undefined;
    app.server[FILE_URL] = () =>
      new Promise((resolve) => {
        // Overwritten by each request, so the answer given below goes to the story's own request
        // and not to that of the preparation, which was stopped.
        answer = resolve;
      });
    const ahead = app.synthesizeAndCacheSegment("story_7_segment_2", segments[1]!);
    await app.pass(1);
    app.phone.audio.lengthOf = () => 2;
    // The story first stops all else, and so the preparation; it then makes the sound itself.
    const story = watch(app.speakStorySegments(segments, { cacheKey: "story_7" }));
    await app.pass(1);
    expect(await ahead).toBeNull();
    expect(texts(FILE_URL)).toEqual(["从前", "后来", "后来"]);
    answer(speech());
    await app.pass(5);
    expect(story.result?.status).toBe("completed");
  });

  it("is shared with the preparation under way, and taken over when that is stopped", async () => {
    app = await startSpeaking();
    const answers: ((response: Response) => void)[] = [];
    app.server[FILE_URL] = () => new Promise((resolve) => void answers.push(resolve));
    app.warmupSpeechCache("晚安", "chat_1");
    await app.pass(1);
    const speaking = say("晚安", { cacheKey: "chat_1", background: true });
    await app.pass(1);
    expect(answers).toHaveLength(1);
    // Leaving the app stops the chat warm-up, and its request with it. The speech was started with
    // background: true, so it lives on and has to ask again for itself.
    app.pauseForegroundSpeech();
    await app.pass(1);
    expect(answers).toHaveLength(2);
    answers[1]?.(speech());
    await app.pass(1);
    expect([speaking.result, app.phone.audio.sounding().length]).toEqual([undefined, 1]);
  });

  it("is removed when the user takes the consent back", async () => {
    app = await startSpeaking();
    const { followSpeechConsent } = await import("./speechConsent");
    const { registerConsentEffect } = await import("@/features/user/consent/revocation");
    // Ties the speech code to the withdrawal of consent, which ends the sound and empties the
    // cache folder: three entries before, none after.
    registerConsentEffect(followSpeechConsent);
    expect(await app.synthesizeAndCacheSegment("a", "从前")).not.toBeNull();
    say("晚安");
    await app.pass(1);
    expect(app.phone.disk.list("file:///phone/cache/tts-cache/")).toHaveLength(3);
    await app.updatePrivacyConsent({ cloudNeuralTts: false });
    expect([app.isSilent(), app.phone.disk.list("file:///phone/cache/tts-cache/")]).toEqual([true, []]);
  });

  it("is not made without consent, nor for the chat while the app is left", async () => {
    app = await startSpeaking({ consent: {} });
    expect(await app.synthesizeAndCacheSegment("a", "从前")).toBeNull();
    app = await startSpeaking();
    app.phone.appState.set("background");
    // The scene decides: without one the segment counts as bedtime and may be prepared in the
    // background, while for the chat the app has to be active.
    expect(await app.synthesizeAndCacheSegment("a", "从前", "chat")).toBeNull();
    expect(await app.synthesizeAndCacheSegment("a", "从前")).not.toBeNull();
  });
});
