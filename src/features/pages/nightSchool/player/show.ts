import { cutText } from "@/core/cutText";
import { createEmitter } from "@/core/emitter";
import type { SpeechBlock } from "@/features/sound/voice/speak/speakNightSchool";
import type { ClassClock } from "./clock";
import type { ClassCue, CueOnStage } from "./types";
import type { ClassVoice } from "./voice";

const THINKING_MS = 360;
const TYPING_MS = 30;
/** How long a line stays to be read for each of its characters. */
const READING_MS = 160;
const HOLD_MS = 1100;
const HOLD_AFTER_SPEECH_MS = 2800;
const GAP_MS = 320;
const SKIPPED_GAP_MS = 80;
/** The second of two taps belongs to the first. */
const DOUBLE_TAP_MS = 400;

/** A cue without its id and without what is written of it. */
type Said =
  { kind: "teacher" | "user"; text: string } | { kind: "classmate"; alias: string; avatar: string; text: string };

export interface LessonText {
  title: string;
  body: string;
  cardIndex: number;
  totalCards: number;
}

const readingTime = (text: string) => text.length * READING_MS;

/**
 * What stands on the stage of a class, one thing after another. The user can cut short every wait. Once it has ended,
 * nobody's waiting is answered any more: what was under way stops where it stands.
 */
export class Show {
  isTyping = false;
  private shown: ClassCue | null = null;
  private speech: Promise<void> | null = null;
  private readonly written = createEmitter();
  private act = 0;
  private cut: (() => void) | null = null;
  private dropTimer = () => {};
  private skippedAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly clock: ClassClock,
    private readonly voice: ClassVoice,
    /** Told when something comes or goes, and not with every character. */
    private readonly onChange: () => void,
  ) {}

  readonly cue: CueOnStage = { get: () => this.shown, subscribe: this.written.subscribe };

  get isPresenting(): boolean {
    return this.isTyping || this.shown !== null;
  }

  get canSkip(): boolean {
    return this.isPresenting || this.speech !== null;
  }

  skip = (): void => {
    const now = this.clock.now();
    if (!this.canSkip || now - this.skippedAt < DOUBLE_TAP_MS) return;
    this.skippedAt = now;
    this.hush();
    this.cut?.();
  };

  /** Nothing of what was under way goes on. */
  end(): void {
    this.act += 1;
    this.dropTimer();
    this.cut = null;
    this.isTyping = false;
    this.put(null);
    this.hush();
  }

  /** Answers a work's result, but only as long as nothing has ended. */
  whileOn<T>(work: Promise<T>): Promise<T> {
    const { act } = this;
    return new Promise((resolve) => {
      void work.then((result) => act === this.act && resolve(result));
    });
  }

  /** Waits, and answers whether the user cut it short. */
  rest(ms: number): Promise<boolean> {
    return this.orCut((done) => {
      this.dropTimer = this.clock.after(ms, done);
    });
  }

  /** Velmo thinks for a moment. */
  async think(ms = THINKING_MS): Promise<void> {
    this.setTyping(true);
    await this.rest(ms);
    this.setTyping(false);
  }

  /** Velmo thinks until the work is done; a user who doesn't want to wait gets `instead`. */
  async thinkOver<T>(work: Promise<T>, instead: T): Promise<T> {
    let answer = instead;
    this.setTyping(true);
    const isCut = await this.orCut((done) => {
      void work.then((result) => {
        answer = result;
        done();
      });
    });
    this.setTyping(false);
    return isCut ? instead : answer;
  }

  /** What Velmo says in one go: whoever cuts a line that is still being written wants none of the others. */
  async presentLines(lines: readonly string[], speech?: SpeechBlock): Promise<void> {
    this.say(speech);
    for (const [index, text] of lines.entries()) {
      const readAt = this.clock.now() + readingTime(text);
      if (await this.write({ kind: "teacher", text })) return this.leave(SKIPPED_GAP_MS);
      if (index === lines.length - 1) return this.hold(readAt, speech);
      const isCut = await this.rest(this.until(readAt, HOLD_MS));
      await this.leave(isCut ? SKIPPED_GAP_MS : GAP_MS);
    }
  }

  async presentQuote(quote: Exclude<Said, { kind: "teacher" }>): Promise<void> {
    // Nobody needs time to read his own words.
    const readAt = this.clock.now() + (quote.kind === "user" ? 0 : readingTime(quote.text));
    if (await this.write(quote)) return this.leave(SKIPPED_GAP_MS);
    await this.hold(readAt);
  }

  async presentLesson({ title, body, cardIndex, totalCards }: LessonText, speech: SpeechBlock): Promise<void> {
    const readAt = this.clock.now() + readingTime(title + body);
    const card = { id: this.nameCue("lc"), kind: "lesson" as const, fullTitle: title, fullBody: body };
    const put = (partialTitle: string, partialBody: string) =>
      this.put({ ...card, partialTitle, partialBody, cardIndex, totalCards });
    put("", "");
    this.say(speech);
    const isCut =
      (await this.revealText(title, (partial) => put(partial, ""))) ||
      (await this.revealText(body, (partial) => put(title, partial)));
    await (isCut ? this.leave(SKIPPED_GAP_MS) : this.hold(readAt, speech));
  }

  clear(): void {
    this.put(null);
  }

  private nameCue = (kind: string) => `${kind}_${this.clock.now()}`;

  /** Writes on the stage; answers whether the user cut it short. */
  private async write(said: Said): Promise<boolean> {
    const id = this.nameCue(said.kind.charAt(0));
    const put = (partial: string) => this.put({ id, ...said, partial });
    put("");
    return this.revealText(said.text, put);
  }

  private async revealText(text: string, show: (partial: string) => void): Promise<boolean> {
    for (let length = 1; length <= text.length; length++) {
      show(cutText(text, length));
      if (await this.rest(TYPING_MS)) return true;
    }
    return false;
  }

  private say(block: SpeechBlock | undefined): void {
    if (!block?.text) return;
    const speech = this.voice.speak(block.text, block.slot);
    this.speech = speech;
    void speech.then(() => {
      if (this.speech !== speech) return;
      this.speech = null;
      this.onChange();
    });
    this.onChange();
  }

  /** Holds the cue until it has been heard and read. */
  private async hold(readAt: number, spoken?: SpeechBlock): Promise<void> {
    const { speech } = this;
    const isCut =
      (speech !== null && (await this.orCut((done) => void speech.then(done)))) ||
      (await this.rest(this.until(readAt, spoken?.text ? HOLD_AFTER_SPEECH_MS : HOLD_MS)));
    await this.leave(isCut ? SKIPPED_GAP_MS : GAP_MS);
  }

  private until = (moment: number, atLeast: number) => Math.max(atLeast, moment - this.clock.now());

  private async leave(gapMs: number): Promise<void> {
    this.clear();
    await this.rest(gapMs);
  }

  private orCut(wait: (done: () => void) => void): Promise<boolean> {
    const { act } = this;
    return new Promise((resolve) => {
      const settle = (isCut: boolean) => {
        if (act !== this.act || this.cut !== cut) return;
        this.cut = null;
        this.dropTimer();
        resolve(isCut);
      };
      const cut = () => settle(true);
      this.cut = cut;
      wait(() => settle(false));
    });
  }

  private hush(): void {
    this.speech = null;
    this.voice.stop();
    this.onChange();
  }

  private setTyping(isTyping: boolean): void {
    this.isTyping = isTyping;
    this.onChange();
  }

  private put(cue: ClassCue | null): void {
    const isNews = (cue === null) !== (this.shown === null);
    if (cue === this.shown) return;
    this.shown = cue;
    this.written.emit();
    if (isNews) this.onChange();
  }
}
