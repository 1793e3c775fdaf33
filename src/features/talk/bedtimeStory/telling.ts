/*
 * Tells one episode through the speech orchestrator and reports each change as a new view to
 * `show`. tellStory first finds out who listens and where he stopped, then begins there, unless
 * the night is being recorded. While it speaks, bookmarks come in, which are saved now and then
 * and also drive the sleep timer. All state lives in the closure of one telling. Whoever calls it
 * must call leave() in the end, which saves the place, drops the subscriptions and stops the
 * speech.
 */
import { MINUTE_MS } from "@/core/time";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import {
  resumeActiveSpeech,
  speakStorySegments,
  stopSpeechForKey,
  subscribeSpeechPhase,
} from "@/features/sound/voice/speak/speechOrchestrator";
import type { SpeechBookmark } from "@/features/sound/voice/speak/speechTypes";
import { captureApiVoiceSession } from "@/features/user/account/captures";
import { subscribeAppState } from "@/platform/appState";
import { storySpeechKey } from "./episode";
import { isNightBeingRecorded } from "./nightRecording";
import { markEpisodePlayed, readStoryPlayback, saveStoryPlayback } from "./store";
import type { BedtimeStoryEpisode } from "./types";

export const SLEEP_TIMERS = [15, 30] as const;
export type SleepTimer = (typeof SLEEP_TIMERS)[number];

const PAUSE_MS = 1400;
/**
 * Limits only the writes during speech; a stop and leaving save at once.
 */
const SAVED_EVERY_MS = 5000;

export interface TellingView {
  state: "opening" | "speaking" | "paused" | "interrupted" | "finished";
  segment: number;
  /** After how many minutes the story ends. */
  timer: SleepTimer | null;
  /** Whether the segment that was cut off can be told again. */
  canRestart: boolean;
}

export const NOT_BEGUN: TellingView = { state: "opening", segment: 0, timer: null, canRestart: false };

export interface Telling {
  /** The big button. */
  press(): void;
  restartSegment(): void;
  /** Sets the timer; the same minutes again take it away. */
  chooseTimer(minutes: SleepTimer): void;
  leave(): void;
}

/**
 * Never rejects: without a session, or when asking for it fails, the place is kept under "local".
 */
const findListener = (): Promise<string> =>
  captureApiVoiceSession().then(
    (session) => (session ? `${session.subjectType}:${session.subjectId}` : "local"),
    () => "local",
  );

/** Tells a story from where its listener stopped, until it ends, he stops it or the timer does. */
export function tellStory(episode: BedtimeStoryEpisode, show: (view: TellingView) => void): Telling {
  const key = storySpeechKey(episode.id);
  const scope = captureMemoryScope();
  let view = NOT_BEGUN;
  /** The number of the present run: what an earlier one still reports is no longer true. */
  let run = 0;
  // Undefined until open() has read the stored place; save() writes nothing before that.
  let listener: string | undefined;
  let bookmark: SpeechBookmark | undefined;
  let savedAt = 0;
  // Infinity stands for no timer, so keepTimer() then returns at once.
  let endsAt = Number.POSITIVE_INFINITY;
  let alarm: ReturnType<typeof setTimeout> | undefined;

  function update(change: Partial<TellingView>) {
    // canRestart is worked out here each time, so `bookmark` must be set before update() is
    // called.
    view = { ...view, ...change, canRestart: bookmark !== undefined };
    show(view);
  }

  function save() {
    if (listener === undefined) return;
    savedAt = Date.now();
    void saveStoryPlayback(episode.id, listener, scope, bookmark);
  }

  function setTimer(timer: SleepTimer | null) {
    clearTimeout(alarm);
    const ms = timer === null ? Number.POSITIVE_INFINITY : timer * MINUTE_MS;
    // With 15 minutes, endsAt lies 900,000 ms ahead. Choosing anew replaces both the alarm and
    // this time, so the last choice counts.
    endsAt = Date.now() + ms;
    if (timer !== null) alarm = setTimeout(keepTimer, ms);
    update({ timer });
  }

  /** Also asked by whatever else moves: a phone in the dark may be late with its own clock. */
  function keepTimer() {
    if (Date.now() < endsAt) return;
    // Before the stop, so that a later call finds no timer and can't stop a story that was started
    // again.
    setTimer(null);
    stopSpeechForKey(key);
  }

  async function begin(resume?: SpeechBookmark, startSegmentIndex?: number) {
    run += 1;
    const mine = run;
    // False once a newer run has begun, the listener has left or the memory scope has changed;
    // late reports then change nothing.
    const isMine = () => mine === run && isMemoryScopeCurrent(scope);
    update({ state: "speaking" });
    const { status } = await speakStorySegments(episode.segments, {
      cacheKey: key,
      title: episode.title,
      pauseMs: PAUSE_MS,
      resume,
      startSegmentIndex,
      onBookmark(place) {
        if (!isMine()) return;
        bookmark = place;
        if (Date.now() - savedAt >= SAVED_EVERY_MS) save();
        keepTimer();
      },
      onSegmentStart: (segment) => isMine() && update({ segment }),
    });
    if (!isMine()) return;
    if (status !== "completed") {
      if (bookmark) save();
      return update({ state: status === "cancelled" ? "paused" : "interrupted" });
    }
    // Saved as undefined, so that the next telling starts from the beginning.
    bookmark = undefined;
    save();
    setTimer(null);
    update({ state: "finished" });
    void markEpisodePlayed(episode.id);
  }

  async function open() {
    const opening = run;
    const who = await findListener();
    const stopped = await readStoryPlayback(episode.id, who, scope);
    // A press or leave() during the two waits has raised `run`, and then the stored place must not
    // start a second telling.
    if (run !== opening || !isMemoryScopeCurrent(scope)) return;
    listener = who;
    bookmark = stopped;
    update({ state: "paused", segment: stopped?.segmentIndex ?? 0 });
    if (!isNightBeingRecorded()) void begin(stopped);
  }

  const releases = [
    subscribeSpeechPhase(key, (phase) => {
      // Only "speaking" may turn into "paused" here; otherwise a late phase would cover "finished"
      // or "interrupted".
      if (phase === "preparing" || phase === "playing") update({ state: "speaking" });
      else if (view.state === "speaking") update({ state: "paused" });
    }),
    subscribeAppState(keepTimer),
  ];
  void open();

  return {
    press() {
      if (view.state === "speaking") {
        stopSpeechForKey(key);
        // Goes on with speech that is merely held; if there is none, the next press begins a new
        // run at the bookmark.
        update({ state: "paused" });
      } else if (!resumeActiveSpeech(key)) void begin(bookmark);
    },
    restartSegment: () => void begin(undefined, view.segment),
    chooseTimer: (minutes) => setTimer(view.timer === minutes ? null : minutes),
    leave() {
      if (bookmark) save();
      // Raised before the stop, and the subscriptions end before it too, so `show` isn't called
      // for a screen that has gone.
      run += 1;
      clearTimeout(alarm);
      for (const release of releases) release();
      stopSpeechForKey(key);
    },
  };
}
