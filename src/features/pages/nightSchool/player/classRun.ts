/*
 * Plays a class from a script that is built once from the episode. `play` walks the items, has
 * `Show` present them and returns at a gate, leaving `cursor` there; `advance` starts a new walk
 * behind it, and `returnToGate` opens the last gate again. Everything to be seen is in one state
 * object, which `set` replaces and announces to subscribers. Lines come from the writer by way of
 * `lineFor`, which remembers them and falls back on the template.
 */
import { createEmitter } from "@/core/emitter";
import type { NightSchoolEpisode } from "@/features/play/nightSchool/classTypes";
import type { ClassFeedItem } from "@/features/play/nightSchool/feedTypes";
import { labSlotStepHint } from "@/features/play/nightSchool/lab/experiments";
import { buildClassFeedTimeline } from "@/features/play/nightSchool/lessons/timeline";
import type { ClassClock } from "./clock";
import { dwellAt, type GateItem, hintFor } from "./gates";
import type { LineWriter } from "./lineWriter";
import { type ClassScene, openingState, stateOf } from "./openingState";
import { Show } from "./show";
import type { ClassFeedState } from "./types";
import { type ClassVoice, joinNightSchoolSpeechLines } from "./voice";

const DIVIDER_MS = 360;
const NOTHING_SAID_MS = 240;
/**
 * Counts single lines, not goes: a go of five lines pushes out its own first one.
 */
const REMEMBERED_LINES = 4;

export interface ClassMeans {
  clock: ClassClock;
  voice: ClassVoice;
  writeLine: LineWriter;
}

type TeacherItem = Extract<ClassFeedItem, { kind: "teacher" }>;

/** What is said when nobody writes a line. */
export const templateLine = (slot: string, hint = ""): string => hint.trim() || labSlotStepHint(slot);

/** One evening's class from its first line to its end. Played once: another start is another run. */
export class ClassRun {
  readonly show: Show;
  private readonly script: readonly ClassFeedItem[];
  private readonly changed = createEmitter();
  private state: ClassFeedState;
  private hasBegun = false;
  /**
   * Index of the item being played or waited at. During a go of several teacher lines it stays on
   * the first of them.
   */
  private cursor = 0;
  /** Nobody has spoken yet in this segment. */
  private isFresh = true;
  private said: readonly string[] = [];
  /**
   * Keyed by slot and input. A gate that is opened again finds its line here and doesn't ask the
   * writer twice.
   */
  private readonly written = new Map<string, string>();
  /**
   * Does nothing until a dwell is running, so it can be called without a check.
   */
  private endDwell = () => {};

  constructor(
    private scene: ClassScene,
    private readonly means: ClassMeans,
  ) {
    const { episode, classmateAlias, classmateAvatar } = scene;
    const { script, dataBeatOptions } = buildClassFeedTimeline(episode, { classmateAlias, classmateAvatar });
    this.script = script;
    this.state = openingState(scene, dataBeatOptions);
    this.show = new Show(means.clock, means.voice, () => this.followShow());
  }

  /**
   * Gives the same object until the next `set`, so comparing references is enough to see a change.
   */
  get = (): ClassFeedState => this.state;
  subscribe = this.changed.subscribe;

  /**
   * Announces even a patch that changes nothing; whoever calls often has to compare first, as
   * `followShow` does.
   */
  set(patch: Partial<ClassFeedState>): void {
    this.state = { ...this.state, ...patch };
    this.changed.emit();
  }

  private followShow(): void {
    const { isTyping, isPresenting, canSkip: canSkipCue } = this.show;
    const { state } = this;
    if (state.isTyping === isTyping && state.isPresenting === isPresenting && state.canSkipCue === canSkipCue) return;
    this.set({ isTyping, isPresenting, canSkipCue });
  }

  get episode(): NightSchoolEpisode {
    return this.scene.episode;
  }

  /** The lines stay those with which the class began; what is asked and answered goes by the newer episode. */
  follow(scene: ClassScene): void {
    // Compared by reference: a new object with equal content counts as another episode and has its
    // state laid over the present one. A new alias alone leaves the state as it is, but the next
    // line asked for uses it.
    const isOther = scene.episode !== this.episode;
    this.scene = scene;
    if (isOther) this.set(stateOf(scene));
  }

  /** Begins the class; one that is under way goes on. */
  start(): void {
    if (!this.hasBegun) void this.play(0);
    this.hasBegun = true;
  }

  stop(): void {
    this.hasBegun = false;
    // A dwell still running would set `dwellReady` after the class has stopped.
    this.endDwell();
    this.show.end();
    this.set({ activeGate: null });
  }

  /** Goes on to what comes after the gate. */
  advance(): void {
    this.closeGate();
    void this.play(this.cursor + 1);
  }

  /**
   * Takes back the dwell too, or its timer could make a later gate ready too early.
   */
  closeGate(): void {
    this.endDwell();
    this.set({ activeGate: null, dwellReady: false, showHomework: false, showCeremony: false });
  }

  /** Drops whatever is under way, and waits again at the gate that was opened last. */
  returnToGate(): void {
    this.show.end();
    // With gates at 2 and 6, a cursor at 6 or 8 gives 6. Before the first gate the result is -1,
    // and no gate is opened.
    this.cursor = this.script.findLastIndex(({ kind }, index) => kind === "gate" && index <= this.cursor);
    const gate = this.script[this.cursor];
    if (gate?.kind === "gate") this.openGate(gate);
  }

  async lineFor(slot: string, hint?: string, userInput?: string): Promise<string> {
    const key = `${slot}:${userInput ?? ""}`;
    const known = this.written.get(key);
    if (known) return known;
    const line = await this.means.writeLine({
      slot,
      episode: this.episode,
      experiment: this.state.labExperiment,
      classmateAlias: this.scene.classmateAlias,
      priorLines: this.said,
      userInput,
      templateHint: hint,
    });
    // The template is remembered like a written line, so a slot for which the writer had nothing
    // isn't asked again. An empty result isn't kept.
    const answer = line || templateLine(slot, hint);
    if (answer) this.written.set(key, answer);
    return answer;
  }

  /** One go of Velmo's; `speech` is what of it is heard. */
  async speak(lines: readonly string[], speech: string, slot: string): Promise<void> {
    // Noted before it is spoken, so lines asked for meanwhile already know it. Three remembered
    // and two new ones leave the last four.
    this.said = [...this.said, ...lines].slice(-REMEMBERED_LINES);
    await this.show.presentLines(lines, { text: speech, slot });
  }

  private async play(from: number): Promise<void> {
    for (let at = from; at < this.script.length; at++) {
      this.cursor = at;
      const item = this.script[at];
      // The walk ends here instead of waiting; the answer at the gate starts the next one through
      // `advance`.
      if (item?.kind === "gate") return this.openGate(item);
      // `teach` may take several items and answers with the last index it used; the loop's own
      // step then leads to the next.
      if (item?.kind === "teacher") at = await this.teach(at, item);
      else if (item) await this.perform(item);
    }
    this.show.clear();
    // The end isn't opened by `openGate`: it has no dwell and no hint, and is ready at once.
    this.set({ activeGate: "finish", dwellReady: true });
  }

  private async perform(item: Exclude<ClassFeedItem, GateItem | TeacherItem>): Promise<void> {
    const { show } = this;
    switch (item.kind) {
      case "divider":
        show.clear();
        this.isFresh = true;
        this.set({ currentPhase: item.phase });
        // Ahead of the rest, so that the voice can use the pause to prepare what follows.
        this.warmUp();
        await show.rest(DIVIDER_MS);
        return;
      // The user's echo takes no breath and leaves `isFresh` alone, so whoever speaks next still
      // pauses first.
      case "user_echo":
        return show.presentQuote({ kind: "user", text: item.text });
      case "classmate": {
        const { alias, avatar, text, delayMs } = item;
        await this.takeBreath(delayMs);
        return text ? show.presentQuote({ kind: "classmate", alias, avatar, text }) : undefined;
      }
      case "lesson_card": {
        const { cardIndex, title, bodyLines } = item;
        await this.takeBreath();
        // Stays in the state after the card: a gate without an index of its own keeps this one.
        this.set({ activeLessonCardIndex: cardIndex });
        const totalCards = this.episode.episode6?.lessonCards.length ?? 5;
        return show.presentLesson(
          { title, body: bodyLines.join("\n"), cardIndex, totalCards },
          { text: joinNightSchoolSpeechLines([title, ...bodyLines]), slot: `lesson_${cardIndex}` },
        );
      }
    }
  }

  /**
   * Only the first to speak after a divider pauses. A classmate's `delayMs` therefore has no
   * effect once Velmo has spoken in the segment.
   */
  private async takeBreath(ms?: number): Promise<void> {
    if (this.isFresh) await this.show.think(ms);
    this.isFresh = false;
  }

  /** All that Velmo says here in one go, with what is still to be written. Answers where its last line stands. */
  private async teach(from: number, { phase }: TeacherItem): Promise<number> {
    // A go is the unbroken run of teacher items of one phase. With such items at 3, 4 and 5 and a
    // gate at 6, `after` is 3, `until` is 6 and the answer is 5. If nothing else follows, it
    // reaches to the end of the script.
    const after = this.script.slice(from).findIndex((item) => item.kind !== "teacher" || item.phase !== phase);
    const until = after < 0 ? this.script.length : from + after;
    const items = this.script.slice(from, until).filter((item) => item.kind === "teacher");
    await this.takeBreath();
    const texts = await this.textsOf(items);
    // Text and `speak` are paired before the blanks are dropped; the other way round the indexes
    // would no longer match.
    const lines = items
      .map(({ speak }, index) => ({ speak, text: texts[index]?.trim() ?? "" }))
      .filter(({ text }) => text);
    if (!lines.length) await this.show.rest(NOTHING_SAID_MS);
    else {
      // Lines without `speak` are shown but not heard.
      const heard = joinNightSchoolSpeechLines(lines.flatMap(({ speak, text }) => (speak ? text : [])));
      // From behind this go, so that the next lines are prepared while these are spoken.
      this.warmUp(until);
      await this.speak(
        lines.map(({ text }) => text),
        heard,
        `block_${phase}`,
      );
    }
    return until - 1;
  }

  /** Lines that are asked for at once, since none knows the others. Who doesn't want to wait hears the template. */
  private async textsOf(items: readonly TeacherItem[]): Promise<readonly string[]> {
    if (!items.some(({ llmSlot }) => llmSlot)) return items.map(({ text }) => text);
    const written = items.map(({ llmSlot, templateHint, text }) =>
      llmSlot ? this.lineFor(llmSlot, templateHint) : text,
    );
    // Both lists have one entry for each item in the same order, so `teach` can match by index
    // whichever it gets.
    return this.show.thinkOver(
      Promise.all(written),
      items.map(({ llmSlot, templateHint, text }) => (llmSlot ? templateLine(llmSlot, templateHint) : text)),
    );
  }

  private warmUp = (from = this.cursor) => this.means.voice.warmUp(this.script.slice(from));

  private openGate(item: GateItem): void {
    const { gate, phase, lessonCardIndex = this.state.activeLessonCardIndex } = item;
    this.show.clear();
    this.warmUp();
    // `returnToGate` comes here without closing the gate first, so an old timer has to be taken
    // back before its handle is overwritten.
    this.endDwell();
    const dwell = dwellAt(item, this.episode);
    if (dwell > 0) this.endDwell = this.means.clock.after(dwell, () => this.set({ dwellReady: true }));
    this.set({
      currentPhase: phase,
      activeGate: gate,
      activeLessonCardIndex: lessonCardIndex,
      dwellReady: dwell <= 0,
      showHomework: gate === "homework",
      showCeremony: gate === "ceremony",
    });
    this.guide(gate);
  }

  private guide(gate: GateItem["gate"]): void {
    const hint = hintFor(gate, this.episode);
    if (!hint) return;
    // Reads the hints anew at each call, since the written line comes later and mustn't undo what
    // was put in for other gates.
    const put = (text: string) => this.set({ labGateHints: { ...this.state.labGateHints, [hint.key]: text } });
    // A hint from an earlier visit stays; the stock text only fills an empty place until the
    // written line arrives.
    if (!this.state.labGateHints[hint.key]) put(hint.text);
    void this.show.whileOn(this.lineFor(`gate:${gate}`)).then((line) => line && put(line));
  }
}
