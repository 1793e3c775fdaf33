/*
 * Hands out recorders that share one set of test settings and one set of open holders. Each
 * recorder takes its sound from an `Ear`: the played night if there is one, else the browser's
 * microphone, else a constant murmur. `prepare` picks the ear, `record` starts the clock, `stop`
 * stores the bytes through `keep`, and `release` frees everything. Length and level hang on
 * `startedAt`, where 0 means that the clock stands still.
 */
import type { AudioRecorder } from "@/platform/audioRecorder.types";
import type { MicPermission } from "@/platform/micPermission.types";

const SILENCE_DB = -160;
const TYPE = "audio/webm";
const hasMicrophone = typeof MediaRecorder !== "undefined" && Boolean(navigator.mediaDevices);

type Keep = (name: string, type: string, bytes: Uint8Array<ArrayBuffer>) => Promise<string>;

/** What the recorder hears, and for how long it records. */
interface Ear {
  record(): void;
  stop(): Promise<Uint8Array<ArrayBuffer>>;
  close(): void;
  level(): number;
}

/** The browser's own microphone. */
async function openMicrophone(): Promise<Ear> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } });
  const recorder = new MediaRecorder(stream, { mimeType: TYPE, audioBitsPerSecond: 64_000 });
  const context = new AudioContext();
  const analyser = context.createAnalyser();
  context.createMediaStreamSource(stream).connect(analyser);
  const samples = new Float32Array(analyser.fftSize);
  return {
    record: () => recorder.start(),
    async stop() {
      // Listens before stopping, since the data is delivered in answer to `stop()`. `start()` was
      // given no time slice, so the whole recording comes in one piece.
      const data = new Promise<BlobEvent>((resolve) => recorder.addEventListener("dataavailable", resolve));
      recorder.stop();
      return new Uint8Array(await (await data).data.arrayBuffer());
    },
    close() {
      for (const track of stream.getTracks()) track.stop();
      if (context.state !== "closed") void context.close();
    },
    level() {
      analyser.getFloatTimeDomainData(samples);
      const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
      // Full digital silence has no logarithm and gets the floor instead. A mean square of 0.01
      // gives -20 dB.
      return power ? Math.max(SILENCE_DB, 10 * Math.log10(power)) : SILENCE_DB;
    },
  };
}

/** Without a browser a steady murmur is heard. */
const openMurmur = async (): Promise<Ear> => ({
  record: () => undefined,
  stop: async () => new Uint8Array(4000),
  close: () => undefined,
  level: () => -27.5,
});

/**
 * The phone's microphone for whole recordings; people and tests may refuse it or break it. It rests while the app is left,
 * and lets none begin then. `playedRoom`: see `night`.
 */
export function createMicrophone(
  keep: Keep,
  playedRoom: () => Ear | undefined,
  appState: { isActive(): boolean; subscribe(listener: (isActive: boolean) => void): () => void },
) {
  const open = new Set<AudioRecorder>();
  let files = 0;
  const settings = {
    /** What the user answers; undefined leaves the question to the browser. */
    answer: undefined as MicPermission | undefined,
    /** Called before each step of a recorder; may throw, or keep it waiting. */
    onStep: async (_step: "prepare" | "stop"): Promise<void> => undefined,
  };

  const ask = async (): Promise<MicPermission> => {
    // A set answer wins over the browser. With neither an answer nor a microphone, asking is
    // granted.
    if (settings.answer || !hasMicrophone) return settings.answer ?? "granted";
    try {
      const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
      // The stream was opened only to raise the browser's question, so it is let go at once.
      for (const track of stream.getTracks()) track.stop();
      return "granted";
    } catch {
      return "blocked";
    }
  };

  // The settings object itself is extended and returned, so a new `answer` or `onStep` set from
  // outside is seen by the closures above and by recorders already open.
  return Object.assign(settings, {
    ask,
    async isAllowed() {
      if (settings.answer || !hasMicrophone) return settings.answer === "granted";
      return (await navigator.permissions.query({ name: "microphone" as PermissionName })).state === "granted";
    },
    /** Whether any recorder holds the microphone. */
    isOpen: () => open.size > 0,
    openRecorder(): AudioRecorder {
      let ear: Ear | undefined;
      let uri: string | null = null;
      let startedAt = 0;
      let lengthMs = 0;
      let isResting = false;
      // Stops the clock and keeps the length so far. `startedAt` is cleared last because both
      // lines before it read it; a second call changes nothing.
      const rest = () => {
        isResting ||= startedAt > 0;
        lengthMs = recorder.durationMs();
        startedAt = 0;
      };
      // After 5 s of recording and a minute away, `startedAt` is set 5 s back, so the length goes
      // on from 5 s and the minute isn't counted. The listener must not be called while
      // subscribing, as `recorder` doesn't exist yet.
      const leave = appState.subscribe((isActive) => {
        if (!isActive) rest();
        else if (isResting) startedAt = Date.now() - lengthMs;
        if (isActive) isResting = false;
      });
      const recorder: AudioRecorder = {
        async prepare() {
          await settings.onStep("prepare");
          ear = playedRoom() ?? (await (hasMicrophone ? openMicrophone() : openMurmur()));
        },
        record() {
          if (!appState.isActive()) return;
          ear?.record();
          startedAt = Date.now();
        },
        async stop() {
          rest();
          // A stopped recorder must not start its clock again when the user comes back to the app.
          isResting = false;
          await settings.onStep("stop");
          // The counter keeps names apart when two recordings end in the same millisecond. Without
          // a prepared ear nothing is stored and the address stays null.
          if (ear) uri = await keep(`recording-${Date.now()}-${files++}.webm`, TYPE, await ear.stop());
        },
        release() {
          leave();
          ear?.close();
          open.delete(recorder);
        },
        uri: () => uri,
        durationMs: () => (startedAt ? Date.now() - startedAt : lengthMs),
        level: () => (startedAt && ear ? ear.level() : null),
      };
      // Counts as holding the microphone from here until `release`, even before `prepare` and
      // after `stop`.
      open.add(recorder);
      return recorder;
    },
  });
}
