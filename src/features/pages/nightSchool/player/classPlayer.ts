/*
 * Turns the user's taps and typed words into steps of a class. A handler for an answer checks that
 * its gate is open, puts into the run's state what is needed later, and hands an echo to `answer`,
 * which closes the gate, shows the echo, has a reply spoken, claims a reward and lets the run go
 * on. Typed words pass a quick ear before the gate closes and a second one while the reply is
 * being written; either can wipe them and bring the class back to its gate.
 */
import { cutText } from "@/core/cutText";
import type { Ep6SessionMeta } from "@/features/play/nightSchool/classTypes";
import type { ClassFeedGate } from "@/features/play/nightSchool/feedTypes";
import { applyHypothesis } from "@/features/play/nightSchool/lab/experiments";
import {
  buildBottleneckFeedback,
  buildLeverFeedback,
  buildPatternFeedback,
} from "@/features/play/nightSchool/lessons/episode6";
import type { TrendBranch } from "@/features/play/nightSchool/trendTypes";
import { type ClassMeans, ClassRun, templateLine } from "./classRun";
import { type ClassScene, DREAM_SEED } from "./openingState";
import type { ClassFeedActions, CueOnStage, RewardedGate } from "./types";

/**
 * The `lab_seed` hint in `HINTS` tells the user the same 40, so the two have to change together.
 */
const LONGEST_SEED = 40;
const CANDLE = "🕯️";
/** Gates with an end of their own. */
const ENDED_ELSEWHERE: readonly ClassFeedGate[] = ["homework", "ceremony", "finish"];

export interface ClassSurroundings extends ClassMeans {
  /**
   * Answers with the amount gained; `pay` passes on only what is above zero.
   */
  claimStep(gate: RewardedGate): Promise<number>;
  /** The ears through which the user's own words pass. True: help stands before him already. */
  hearDanger(text: string): boolean;
  /**
   * Slower than `hearDanger`, so it runs beside the answer and may call it back after the gate has
   * closed.
   */
  hearWithSecondEar(text: string): Promise<boolean>;
}

type TellGain = (amount: number) => void;

/**
 * Without `slot` Velmo says nothing, and without `pays` nothing is claimed. An answer with `own`
 * needs a `slot` too, since `answer` waits for the second ear only together with a reply.
 */
interface Answer {
  echo: string;
  slot?: string;
  /** What Velmo answers when nobody writes it a line. */
  hint?: string;
  pays?: RewardedGate;
  /** The user's own words in full, which no rule has chosen. */
  own?: string;
}

/** A class and the user's part in it. An answer counts while its gate is open, so that two taps are one. */
export class ClassPlayer implements ClassFeedActions {
  readonly run: ClassRun;
  readonly cue: CueOnStage;
  private tellGain: TellGain | undefined;
  /** All that was typed as a dream seed. */
  private seed = "";

  constructor(
    scene: ClassScene,
    private readonly around: ClassSurroundings,
  ) {
    this.run = new ClassRun(scene, around);
    this.cue = this.run.show.cue;
  }

  /**
   * Replaces `tellGain` as well, so a call without it stops the telling of gains.
   */
  follow(scene: ClassScene, tellGain?: TellGain): void {
    this.run.follow(scene);
    this.tellGain = tellGain;
  }

  private get state() {
    return this.run.get();
  }

  /** The trend card of the lesson, by which an answer is right: after too few nights it isn't the user's own. */
  private get lessonCard() {
    const { card, sampleCard } = this.run.episode.episode6 ?? {};
    return sampleCard ?? card;
  }

  private isAt = (gate: ClassFeedGate) => this.state.activeGate === gate;

  requestSkipCurrentCue = (): void => this.run.show.skip();

  onContinue = (): void => {
    const { activeGate, dwellReady } = this.state;
    // A gate left this way gets no echo, no reply and no claim.
    if (activeGate && dwellReady && !ENDED_ELSEWHERE.includes(activeGate)) this.run.advance();
  };

  onSelectDataBeat = (option: string): void => {
    if (!this.isAt("data_beat")) return;
    // "seed" is the branch noted when the episode brings none of its own.
    if (this.state.isEp6) this.note({ dataBeatChoice: option }, "seed");
    void this.answer({ echo: option, slot: "reply:data_beat", pays: "data_beat" });
  };

  onSelectLabHypothesis = (id: string): void => {
    const { labExperiment: known } = this.state;
    if (!known || !this.isAt("lab_hypothesis")) return;
    const labExperiment = applyHypothesis(known, id);
    // Must come before `answer`: `lineFor` reads the experiment from the state, and the reply is
    // to know the chosen cause.
    this.run.set({ labExperiment });
    const label = labExperiment.selectedHypothesisLabel ?? known.hypothesisOptions.find((row) => row.id === id)?.label;
    void this.answer({ echo: label ?? "这个变量", slot: "reply:hypothesis", pays: "lab_hypothesis" });
  };

  onConfirmLabPrescription = (): void => {
    const { labExperiment } = this.state;
    if (!labExperiment || !this.isAt("lab_prescription")) return;
    const echo = labExperiment.prescription?.title ?? "今晚练习";
    void this.answer({ echo, slot: "reply:prescription", pays: "lab_prescription" });
  };

  /**
   * The field holds the text to be shown, `seed` the whole of it. The ears get the whole, so words
   * beyond the cut are heard too.
   */
  setLabDreamSeedText = (labDreamSeedText: string, whole: string): void => {
    this.seed = whole;
    this.run.set({ labDreamSeedText });
  };

  onSubmitLabSeed = (text: string): void => {
    if (!this.isAt("lab_seed")) return;
    const echo = cutText(text.trim(), LONGEST_SEED) || DREAM_SEED;
    // The stock seed isn't the user's own wording, so neither ear is asked about it.
    const own = echo === DREAM_SEED ? undefined : this.seed || echo;
    if (own && this.hear(own)) return;
    this.run.set({ labDreamSeedText: echo });
    void this.answer({ echo, slot: "reply:seed", pays: "lab_seed", own });
  };

  /**
   * Called with nothing, or with blanks, it lights the candle; the quick ear is asked only when
   * something was said.
   */
  onLightClassmate = (note = "", whole = note): void => {
    if (!this.isAt("class_corner")) return;
    const said = note.trim();
    if (said && this.hear(whole)) return;
    const wallNote = said || CANDLE;
    this.run.set({ wallNote });
    const pays = "class_corner";
    // A moon alone has nothing to tell the ear.
    const own = /\p{L}/u.test(whole) ? whole : undefined;
    // The candle has no slot: after its echo come the claim and the next item, with no line of
    // Velmo's between.
    void this.answer(said ? { echo: said, slot: "reply:class_corner", pays, own } : { echo: wallNote, pays });
  };

  /**
   * There is no echo and no reply here, so it pays and advances by itself. `advance` closes the
   * gate at once, and a second tap finds it shut.
   */
  onHomeworkComplete = (): void => {
    if (!this.isAt("homework")) return;
    this.pay("homework");
    this.run.advance();
  };

  onCeremonyComplete = (): void => {
    if (this.isAt("ceremony")) this.run.advance();
  };

  onSelectPattern: ClassFeedActions["onSelectPattern"] = (id, label) => {
    if (!this.isAt("lesson_pattern")) return;
    this.note({ patternChoice: id });
    const { pattern, patternLabel = "" } = this.lessonCard ?? {};
    const hint = buildPatternFeedback(id, pattern ?? id, patternLabel);
    // With the card's pattern "a", choosing "a" gives the slot `ep6:pattern_hit` and choosing "b"
    // gives `ep6:pattern_miss`. The lesson gates carry no `pays`, so a wrong choice costs nothing.
    void this.answer({ echo: label, slot: `ep6:pattern_${id === pattern ? "hit" : "miss"}`, hint });
  };

  onSelectBottleneck: ClassFeedActions["onSelectBottleneck"] = (dimension) => {
    if (!this.isAt("lesson_bottleneck")) return;
    this.note({ bottleneckChoice: dimension });
    const { bottleneckDimension = dimension, bottleneckLabel = "" } = this.lessonCard ?? {};
    const echo = this.state.bottleneckOptions.find((option) => option.dimension === dimension)?.label ?? dimension;
    const hint = buildBottleneckFeedback(dimension, bottleneckDimension, bottleneckLabel);
    void this.answer({ echo, slot: "ep6:bottleneck", hint });
  };

  onSelectLever: ClassFeedActions["onSelectLever"] = (lever, leverLabel, recommended) => {
    if (!this.isAt("lesson_lever")) return;
    const card = this.state.pendingDiagnosisCard ?? this.run.episode.episode6?.card;
    // A copy takes the lever, since the card may be the episode's own object. The sample card is
    // passed over here: it serves only for judging answers.
    if (card) this.run.set({ pendingDiagnosisCard: { ...card, lever, leverLabel } });
    this.note({ leverChoice: lever, ...(card && { cardId: card.id }) });
    void this.answer({ echo: leverLabel, slot: "ep6:lever", hint: buildLeverFeedback(recommended, leverLabel) });
  };

  /**
   * Asks for no open gate, so the mantra can be changed at any time; the last one counts.
   */
  onMantraSelect = (mantra: string): void => this.note({ mantra });

  /**
   * Undefined until a first choice has been noted. The pending card's id goes before the one in
   * the draft, and the key is left out when there is neither.
   */
  buildSessionEp6Meta = (): Ep6SessionMeta | undefined => {
    const { isEp6, ep6SessionDraft: draft, pendingDiagnosisCard } = this.state;
    const cardId = pendingDiagnosisCard?.id ?? draft?.cardId;
    return isEp6 && draft ? { ...draft, ...(cardId && { cardId }) } : undefined;
  };

  private note(choice: Partial<Ep6SessionMeta>, unknownBranch: TrendBranch = "full"): void {
    const branch = this.run.episode.episode6?.branch ?? unknownBranch;
    // The order decides: a branch already in the draft outlasts the newly read one, and the new
    // choice replaces the old. A draft of branch "full" with pattern "a", given pattern "b", stays
    // "full" and holds "b".
    this.run.set({ ep6SessionDraft: { branch, ...this.state.ep6SessionDraft, ...choice } });
  }

  /** The words go no further; the class waits at this gate. */
  private hear(words: string): boolean {
    const isInDanger = this.around.hearDanger(words);
    if (isInDanger) this.putAway();
    return isInDanger;
  }

  private putAway(): void {
    this.seed = "";
    // `takenOut` counts instead of being a flag, so a second time is a change as well: unset, 1,
    // 2.
    this.run.set({ wallNote: null, labDreamSeedText: DREAM_SEED, takenOut: (this.state.takenOut ?? 0) + 1 });
    this.run.returnToGate();
  }

  private async answer({ echo, slot, hint, pays, own }: Answer): Promise<void> {
    const { run } = this;
    // Before the first `await`, or a second tap would still find the gate open and answer twice.
    run.closeGate();
    // Begun before the echo is shown, so that the second ear listens while the echo is on stage.
    const heard = own ? this.listen(own) : Promise.resolve();
    await run.show.presentQuote({ kind: "user", text: echo });
    if (slot) {
      // For an `ep6` slot this is the only way the hint reaches the prompt, which there uses the
      // input and not `templateHint`. Echo "A" with hint "B" becomes "A；参考：B".
      const input = hint ? `${echo}；参考：${hint}` : echo;
      // A reply to words that tell of danger must not be heard: both are waited for.
      const reply = Promise.all([run.lineFor(slot, hint, input), heard]).then(([line]) => line);
      const line = (await run.show.thinkOver(reply, templateLine(slot, hint))).trim();
      if (line) await run.speak([line], line, slot);
    }
    if (pays) this.pay(pays);
    run.advance();
  }

  private async listen(words: string): Promise<void> {
    const isInDanger = await this.run.show.whileOn(this.around.hearWithSecondEar(words));
    if (isInDanger) this.putAway();
  }

  private pay(gate: RewardedGate): void {
    // Nobody waits for the claim; the class goes on meanwhile. `tellGain` is looked up when the
    // amount arrives, so the latest one given to `follow` is called.
    void this.run.show.whileOn(this.around.claimStep(gate)).then((amount) => {
      if (amount > 0) this.tellGain?.(amount);
    });
  }
}
