import { createEmitter } from "@/core/emitter";
import { keepsQuiet, subscribeAlarms } from "@/core/quiet";
import { MINUTE_MS } from "@/core/time";
import {
  type ForceWakeResult,
  getForceWakeRemainingMs,
  isForceAwake,
  subscribeForceWake,
  TOO_LITTLE_ENERGY,
  tryForceWake,
} from "@/features/mind/velmo/persona/forcedWake";
import {
  isDaytimePeekWindow,
  msUntilNextPeekSlot,
  petConfig,
  pickPeekCorner,
  randomPeekDelayMs,
} from "@/features/mind/velmo/persona/petConfig";
import {
  getPetReaction,
  type PetReactionEvent,
  resolveTapBehavior,
  shouldAllowPeek,
} from "@/features/mind/velmo/persona/petReactions";
import { subscribeAppState } from "@/platform/appState";
import { getDragLine, getTapLine } from "../petLines";
import { velmoNow } from "../velmoNow";
import { hasEverPeeked, loadPeekDailyRecord, recordPeekEvent } from "./peekRecord";
import { ASLEEP, awakeMood, isPeekDue, restingPet } from "./rules";
import { createTimers } from "./timers";
import type { PeekSource, PetOperations, PetUser, PetView, ShakeWakeResult } from "./types";
import { choosePeekLine, noteVisit } from "./visits";

const INVITE_LINE_MS = 4500;
const SHAKEN_LINE_MS = 5500;
const WOKEN_LINE_MS = 4000;
const SLEEPY_LINE_MS = 2500;
const BLINK_MS = 150;
/** How long Velmo stays up after a tap or a flight. */
const STIR_MS = 3000;
const TAPS_MS = 30_000;
const WINDOW_LOOK_MS = 5 * MINUTE_MS;
const SLEEPY_LINE = "好困…我先睡一会儿…";

const between = (least: number, most: number) => least + Math.random() * (most - least);

export interface Presence extends PetOperations {
  get(): PetView;
  subscribe(listener: () => void): () => void;
  /** Begins a visit; answers how it ends. `user` is asked anew at each step. */
  start(user: () => PetUser): () => void;
}

/** What the floating Velmo is doing, by her hours, by chance and by what the user does with her. */
export function createPresence(): Presence {
  const changes = createEmitter();
  const { after, cancel, ...timers } = createTimers();
  let view = ASLEEP;
  let isHere = false;
  let readUser = (): PetUser => ({ lastSleepScore: 0, sleepPersona: null, isFree: false });
  let isPeekBegun = false;
  let taps = 0;

  function show(patch: Partial<PetView>): void {
    // Whoever asks may be the first to notice that the waking is over, and that changes what is shown.
    const isForced = isForceAwake();
    const next = { ...view, ...patch };
    next.isDrowsy = isForced || next.state === "drowsy";
    if (Object.entries(next).every(([field, value]) => view[field as keyof PetView] === value)) return;
    view = next;
    changes.emit();
  }

  const mode = () => velmoNow(readUser().sleepPersona).snapshot.mode;
  const react = (event: PetReactionEvent) => getPetReaction(event, readUser().sleepPersona);
  const stirred = () => awakeMood(readUser().lastSleepScore);

  const resting = () => restingPet(mode(), readUser().lastSleepScore);
  const restoreDefaultState = () => show(resting());

  function dismissBubble(): void {
    cancel("bubble");
    show({ bubbleVisible: false });
  }
  function showBubble(text: string | undefined, ms: number = petConfig.bubbleDuration): void {
    if (!text || !isHere) return;
    show({ bubbleText: text, bubbleVisible: true });
    after(ms, "bubble", dismissBubble);
  }

  const mayPeek = () =>
    isHere &&
    view.state === "sleeping" &&
    readUser().isFree &&
    !isForceAwake() &&
    !keepsQuiet() &&
    shouldAllowPeek(mode());

  /** The storage is waited for twice: meanwhile a finger may have taken her, or the user gone elsewhere. */
  async function beginPeek(source: PeekSource, awayMs: number): Promise<void> {
    const today = await loadPeekDailyRecord();
    if (!mayPeek() || !isPeekDue(today, source, Date.now())) return;
    const isKnown = hasEverPeeked();
    const corner = pickPeekCorner();
    if (!(await recordPeekEvent(corner)) || !mayPeek()) return;
    show({ state: "peeking", mood: "curious", peekCorner: corner, peekChance: Math.random(), peekSource: source });
    if (Math.random() < petConfig.peekBubbleChance) {
      showBubble(choosePeekLine(readUser(), awayMs, isKnown), petConfig.peekShortBubbleDuration);
    }
    after(petConfig.peekDuration, "peekEnd", endPeek);
  }
  async function tryPeek(source: PeekSource, awayMs = 0): Promise<void> {
    if (isPeekBegun || !mayPeek()) return;
    isPeekBegun = true;
    await beginPeek(source, awayMs).finally(() => {
      isPeekBegun = false;
    });
  }

  function endPeek(): void {
    cancel("bubble");
    show({ ...resting(), peekCorner: null, peekSource: "none", bubbleVisible: false });
  }
  function endPeekEarly(): void {
    cancel("nextPeek", "peekEnd");
    endPeek();
  }

  async function scheduleNextPeek(): Promise<void> {
    cancel("nextPeek");
    if (!isDaytimePeekWindow()) return after(WINDOW_LOOK_MS, "nextPeek", scheduleNextPeek);
    const { count, lastPeekAt } = await loadPeekDailyRecord();
    if (count >= petConfig.peekMaxDaily) return;
    after(Math.max(randomPeekDelayMs(), msUntilNextPeekSlot(lastPeekAt)), "nextPeek", () => {
      void tryPeek("scheduled");
      void scheduleNextPeek();
    });
  }

  function scheduleBlink(): void {
    after(between(petConfig.blinkIntervalMin, petConfig.blinkIntervalMax), "blink", () => {
      if (view.state === "sleeping" || view.state === "peeking") return scheduleBlink();
      show({ isBlinking: true });
      after(BLINK_MS, "blink", () => {
        show({ isBlinking: false });
        scheduleBlink();
      });
    });
  }

  function enterDrowsy(): void {
    show({ state: "drowsy", mood: "drowsy" });
    cancel("fallAsleep");
    const remaining = getForceWakeRemainingMs();
    if (remaining <= 0) return;
    after(remaining, "fallAsleep", () => {
      if (view.state !== "drowsy") return;
      restoreDefaultState();
      // Velmo's own waking hours may have begun meanwhile: then she stays up.
      if (resting().state === "sleeping" && !keepsQuiet()) showBubble(SLEEPY_LINE, SLEEPY_LINE_MS);
    });
  }

  function handleForceWakeChange(): void {
    if (!isForceAwake()) {
      if (view.state === "drowsy") restoreDefaultState();
      return;
    }
    if (view.state === "sleeping" || view.state === "peeking") endPeekEarly();
    enterDrowsy();
  }

  /** Why she wasn't woken: a shake is told its own price. */
  const refusal = ({ message }: ForceWakeResult): ForceWakeResult => ({
    ok: false,
    message: (message === TOO_LITTLE_ENERGY && react("forced_wake_fail").toast) || message,
  });

  async function wakeUp(event: PetReactionEvent, ms: number): Promise<ShakeWakeResult> {
    const result = await tryForceWake();
    if (!result.ok) return refusal(result);
    if (result.alreadyAwake) return result;
    enterDrowsy();
    const { bubble, toast = result.message } = react(event);
    showBubble(bubble, ms);
    return { ok: true, message: toast, ...(bubble && { bubble }) };
  }

  function refresh(): void {
    const isBusy = view.state === "peeking" || view.state === "dragging" || view.state === "drowsy";
    if (!isBusy && !isForceAwake()) restoreDefaultState();
  }

  function comeBack(): void {
    const awayMs = noteVisit();
    if (isDaytimePeekWindow()) after(between(600, 1500), "returnPeek", () => void tryPeek("unlock", awayMs));
  }

  function start(user: () => PetUser): () => void {
    readUser = user;
    isHere = true;
    timers.start();
    handleForceWakeChange();
    const leave = [
      subscribeForceWake(handleForceWakeChange),
      subscribeAlarms(() => (view.state === "peeking" ? endPeekEarly() : dismissBubble())),
      subscribeAppState((isActive) => {
        if (isActive) comeBack();
        else noteVisit();
      }),
    ];
    noteVisit(true);
    if (!isForceAwake()) restoreDefaultState();
    scheduleBlink();
    void scheduleNextPeek();
    const follow = () => {
      refresh();
      after(MINUTE_MS, "refresh", follow);
    };
    after(MINUTE_MS, "refresh", follow);
    if (isDaytimePeekWindow()) after(between(20_000, 60_000), "firstPeek", () => void tryPeek("scheduled"));
    return () => {
      isHere = false;
      timers.end();
      for (const end of leave) end();
    };
  }

  return {
    get: () => view,
    subscribe: changes.subscribe,
    start,
    dismissBubble,
    endPeekEarly,
    triggerPeek: (source = "scheduled") => tryPeek(source),
    triggerTap() {
      const { state } = view;
      if (state === "peeking") {
        endPeekEarly();
        showBubble(react("peek_caught").bubble);
        return { blockCompanion: true, openCompanion: false };
      }
      if (state === "drowsy" || isForceAwake()) {
        showBubble(react("tap_drowsy").bubble);
        return { blockCompanion: false, openCompanion: true };
      }
      taps += 1;
      after(TAPS_MS, "taps", () => {
        taps = 0;
      });
      const behavior = resolveTapBehavior(mode(), false, taps);
      if (behavior === "block" || behavior === "escalate") {
        const { bubble, toast } = react(behavior === "block" ? "tap_sleeping" : "tap_escalate");
        showBubble(bubble);
        return { blockCompanion: true, openCompanion: false, ...(toast && { toast }) };
      }
      const mood = stirred();
      showBubble(getTapLine(state === "sleeping" && mood === "happy" ? "sleeping" : "awake"));
      if (state === "sleeping") {
        show({ state: "awake", mood });
        after(STIR_MS, "rest", () => view.state === "awake" && restoreDefaultState());
      }
      return { blockCompanion: false, openCompanion: true };
    },
    triggerDragStart() {
      if (view.state === "peeking" || view.state === "dragging") return;
      cancel("bubble", "nextPeek", "peekEnd", "blink", "fallAsleep", "rest");
      show({ state: "dragging", mood: "curious", bubbleVisible: false, isBlinking: false });
    },
    triggerDragEnd(edge) {
      if (edge === "none") {
        show({ edge, state: "awake", mood: stirred() });
        showBubble(getDragLine());
        after(STIR_MS, "rest", restoreDefaultState);
      } else show({ edge, state: "sleeping", mood: "sleeping" });
      scheduleBlink();
      void scheduleNextPeek();
    },
    offerInviteLine(text) {
      if (view.state !== "peeking" && view.state !== "dragging") showBubble(text, INVITE_LINE_MS);
    },
    triggerForcedWake: () => wakeUp("forced_wake_ok", WOKEN_LINE_MS),
    triggerShakeWake: () => wakeUp("shake_wake_ok", SHAKEN_LINE_MS),
  };
}
