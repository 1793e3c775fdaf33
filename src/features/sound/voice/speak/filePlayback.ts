/*
 * Plays one sound on the player that the job keeps, and resolves with how it ended. Status comes
 * from the player's own events and from a regular poll, and both go through the same judgement,
 * which reports progress and pauses and notices ends, errors and stalls. Every ending passes
 * through one function that lets go of the listeners and settles once.
 */
import type { AudioPlayer, AudioStatus } from "@/platform/audio.types";
import { createAudioPlayer } from "@/platform/audioPlayer";
import type { SpeechJob } from "./speechJob";

const POLL_MS = 250;
/**
 * The first limit holds until the sound is seen playing, the second from then on while its
 * position stands still.
 */
const START_LIMIT_MS = 10_000;
const STALL_LIMIT_MS = 20_000;
/** The seconds by which a sound must move on to count as playing. */
const PROGRESS = 0.02;
/** A sound resumed at its very end must still come to it. */
const END_MARGIN = 0.04;

export type ChunkOutcome = "completed" | "failed" | "cancelled" | "timed_out";

export interface FilePlaybackOptions {
  /**
   * Called at every status that shows the sound playing, not just the first, so it must bear
   * repeats. The same goes for onPause while the sound rests.
   */
  onStart(): void;
  onPause(): void;
  onProgress(seconds: number): void;
  startAt: number;
  volume: number;
  title?: string;
}

/**
 * The player is reused from sound to sound, so the lock screen is set only when it is created and
 * keeps that first title.
 */
function openPlayer(job: SpeechJob, uri: string, { title, volume }: FilePlaybackOptions): AudioPlayer {
  if (job.player) job.player.replace(uri);
  else {
    job.player = createAudioPlayer(uri, { keepsSession: true });
    if (job.background) job.player.showOnLockScreen({ title: title || "睡前朗读", artist: "Velmo" });
  }
  job.player.volume = volume;
  return job.player;
}

/** Plays one sound to its end. Stopped from outside, on the lock screen or by another app, it may rest as long as it likes. */
export function playCloudChunk(job: SpeechJob, uri: string, options: FilePlaybackOptions): Promise<ChunkOutcome> {
  const { task } = job;
  return new Promise((resolve) => {
    const releases: (() => void)[] = [];
    let isFinished = false;
    let hasStarted = false;
    let isSeekPending = options.startAt > 0;
    let lastActivity = Date.now();
    let position = 0;

    function finish(outcome: ChunkOutcome) {
      // The first outcome wins; an abort, an event and a poll may all arrive for the same ending.
      if (isFinished) return;
      isFinished = true;
      for (const release of releases) release();
      try {
        if (outcome !== "completed") job.player?.pause();
      } catch {
        // A broken player is silent anyway.
      }
      resolve(outcome);
    }

    async function seek(player: AudioPlayer, duration: number) {
      // Cleared before the wait, so that the next status does not seek again.
      isSeekPending = false;
      // Asked to start at 12 s in a sound of 10 s, it seeks to 9.96 s, from where the end is still
      // reached.
      await player.seekTo(Math.min(options.startAt, Math.max(0, duration - END_MARGIN)));
      // The speech may have been stopped during the seek, and must not start to sound then.
      if (!isFinished && task.isCurrent()) player.play();
    }

    function follow(player: AudioPlayer, status: AudioStatus) {
      if (isFinished) return;
      if (!task.isCurrent()) return finish("cancelled");
      const { isLoaded, playing, isBuffering, playbackState, duration, currentTime } = status;
      if (status.error || /error/i.test(playbackState)) return finish("failed");
      if (isSeekPending && isLoaded && duration > 0) seek(player, duration).catch(() => finish("failed"));
      // An end reported before this sound was seen playing does not count.
      if (hasStarted && (status.didJustFinish || playbackState === "ended")) return finish("completed");
      const now = Date.now();
      if (playing) {
        if (!hasStarted) lastActivity = now;
        hasStarted = true;
        options.onStart();
      } else if (hasStarted && isLoaded && !isBuffering && playbackState !== "idle") {
        // A rest keeps renewing the clock and so never times out. Buffering does not, and runs
        // into the stall limit.
        lastActivity = now;
        options.onPause();
      }
      // The distance counts in both directions, so a jump backwards is progress too.
      if (hasStarted && Math.abs(currentTime - position) > PROGRESS) {
        position = currentTime;
        lastActivity = now;
        options.onProgress(currentTime);
      }
      if (now - lastActivity > (hasStarted ? STALL_LIMIT_MS : START_LIMIT_MS)) finish("timed_out");
    }

    if (!task.isCurrent()) return finish("cancelled");
    try {
      const player = openPlayer(job, uri, options);
      const cancel = () => finish("cancelled");
      const look = () => {
        try {
          follow(player, player.status());
        } catch {
          finish("failed");
        }
      };
      // A stalled player may send no events, so the time limits need a look of their own.
      const ticker = setInterval(look, POLL_MS);
      task.signal.addEventListener("abort", cancel);
      releases.push(
        player.subscribe((status) => follow(player, status)),
        () => clearInterval(ticker),
        () => task.signal.removeEventListener("abort", cancel),
      );
      if (!isSeekPending) player.play();
    } catch {
      finish("failed");
    }
  });
}
