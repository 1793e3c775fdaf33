/*
 * Plays nothing aloud: the position in a clip is worked out from the clock. Setting `src` resets
 * the player and reports the length, or error code 4, in a microtask, so listeners added right
 * after the assignment still hear it. While playing, the time is `position` plus what has passed
 * since `since`; the ticker only reports it and notices the end.
 */
import { byPhoneClock } from "./lock";

/** What the app uses of the browser's `HTMLAudioElement`. */
export interface Media extends EventTarget {
  src: string;
  loop: boolean;
  volume: number;
  currentTime: number;
  readonly duration: number;
  readonly paused: boolean;
  readonly ended: boolean;
  readonly readyState: number;
  readonly error: { code: number; message?: string } | null;
  play(): Promise<void>;
  pause(): void;
}

const REPORT_MS = 250;

/** Plays without a sound by the clock alone, where there is no browser: time can be made to fly in tests. */
export class SilentMedia extends EventTarget implements Media {
  loop = false;
  volume = 1;
  paused = true;
  ended = false;
  duration = Number.NaN;
  readyState = 0;
  error: Media["error"] = null;
  private address = "";
  private position = 0;
  private since = 0;
  private ticker?: ReturnType<typeof setInterval>;

  constructor(private lengthOf: (address: string) => number | undefined) {
    super();
  }

  get src() {
    return this.address;
  }

  set src(address: string) {
    this.stopClock();
    Object.assign(this, { address, position: 0, paused: true, ended: false, readyState: 0, duration: Number.NaN });
    if (!address) return;
    const length = this.lengthOf(address);
    queueMicrotask(() => {
      // Another address may have been set before this microtask runs; the older one then stays
      // quiet.
      if (this.address !== address) return;
      if (length === undefined) {
        this.error = { code: 4 };
        this.dispatchEvent(new Event("error"));
        return;
      }
      Object.assign(this, { duration: length, readyState: 4 });
      this.dispatchEvent(new Event("loadedmetadata"));
    });
  }

  get currentTime() {
    if (this.paused) return this.position;
    const passed = this.position + (Date.now() - this.since) / 1000;
    // An unknown length is NaN and fails this test, so the time runs on unbounded. After 23 s a
    // clip of 10 s stands at 3 when looped, otherwise at 10.
    if (!(this.duration > 0)) return passed;
    return this.loop ? passed % this.duration : Math.min(passed, this.duration);
  }

  set currentTime(seconds: number) {
    this.position = seconds;
    this.since = Date.now();
    this.ended = false;
  }

  async play() {
    if (!this.paused) return;
    // Without going back to the start, the first tick would end the clip again.
    if (this.ended) this.position = 0;
    Object.assign(this, { paused: false, ended: false, since: Date.now() });
    // Started as the phone's own timer, so that the lock doesn't hold it back with the app's.
    this.ticker = byPhoneClock(() => setInterval(() => this.tick(), REPORT_MS));
    this.dispatchEvent(new Event("playing"));
  }

  pause() {
    if (this.paused) return;
    this.stopClock();
    this.dispatchEvent(new Event("pause"));
  }

  private stopClock() {
    clearInterval(this.ticker);
    // Must come before `paused` is set, because the getter adds the running time only while it is
    // false.
    this.position = this.currentTime;
    this.paused = true;
  }

  private tick() {
    // Looked at every 250 ms, so a clip of 1.1 s ends with the tick at 1250 ms.
    if (!this.loop && this.currentTime >= this.duration) {
      this.stopClock();
      this.ended = true;
      this.dispatchEvent(new Event("ended"));
    } else this.dispatchEvent(new Event("timeupdate"));
  }
}
