/*
 * Runs one game as a small store outside React: screens subscribe, read the current view and call
 * methods, and each change replaces the view and then tells the subscribers. The phases go pick,
 * rate_before, smash, seal, rate_after, done, with no way back. Picking, beginning, cutting,
 * sealing and finishing do nothing outside their own phase, so a late or doubled press is
 * harmless. Progress is saved along the way without waiting, but the finish waits for the save and
 * the reward. `open` must be called first, or `finish` reports nothing.
 */
import { createEmitter } from "@/core/emitter";
import { pulse } from "@/platform/haptics";
import { getPressureMonster, VELMO_COACH_LINES, VELMO_IDLE_PROMPT } from "../monsters";
import {
  claimPressureSmashBreathReward,
  hasCompletedPressureSmashTonight,
  recordPressureMonsterSmash,
  savePressureSmashProgress,
} from "../smashRecord";
import { type Point, resampleTrail, type SlashScar } from "../stage/trail";
import type { PressureMonster, PressureSmashOutcome } from "../types";
import { PRESSURE_SMASH_SEAL_MIN_HITS } from "../values";
import { beatOf, coachLine, monsterLine, recentCuts, speedOf, zoneOf } from "./slashRules";

const SCAR_POINTS = 16;
const FLASH_MS = 380;
const SPEECH_MS = 1300;
const IDLE_MS = 4500;
/**
 * The seal phase ends after this long even if the stage never reports that its pieces have flown.
 */
const LONGEST_SEAL_MS = 1300;
const CUT_PULSE_MS = 16;
const SEAL_PULSES = [0, 30, 40, 30];
const FIRST_LINE = VELMO_COACH_LINES[0] as string;

export interface SmashView {
  phase: "pick" | "rate_before" | "smash" | "seal" | "rate_after" | "done";
  monster: PressureMonster | null;
  stressBefore: number | null;
  stressAfter: number | null;
  hits: number;
  scars: readonly SlashScar[];
  flashScarId: string | null;
  /** What the monster says; each time another one. */
  speech: { text: string } | null;
  coachLine: string;
  /** Cuts a second. */
  speed: number;
  beat: number;
  earned: number;
  isDoneTonight: boolean;
  isFinishing: boolean;
}

const START: SmashView = {
  phase: "pick",
  monster: null,
  stressBefore: null,
  stressAfter: null,
  hits: 0,
  scars: [],
  flashScarId: null,
  speech: null,
  coachLine: FIRST_LINE,
  speed: 0,
  beat: 0,
  earned: 0,
  isDoneTonight: false,
  isFinishing: false,
};

/** One game, from the choice of a monster to its reward. */
export function createSmashGame() {
  const changes = createEmitter();
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  let view = START;
  // Times of the recent cuts in milliseconds, for the speed alone; the total is `view.hits`.
  let cuts: readonly number[] = [];
  let isOpen = false;

  // The old view is never altered, so a reader can tell a change by comparing references. It is
  // replaced before the emit, so that listeners already read the new one.
  function show(change: Partial<SmashView>) {
    view = { ...view, ...change };
    changes.emit();
  }

  // One timer per name: starting it again cancels the last. A second cut within 380 ms thus gets
  // its full flash, instead of losing it to the first cut's timer.
  function later(name: "idle" | "speech" | "flash" | "seal", ms: number, act: () => void) {
    clearTimeout(timers.get(name));
    timers.set(name, setTimeout(act, ms));
  }

  function speak(text: string) {
    show({ speech: { text } });
    later("speech", SPEECH_MS, () => show({ speech: null }));
  }

  const waitForCut = () => later("idle", IDLE_MS, () => show({ coachLine: VELMO_IDLE_PROMPT }));

  // Reached from both the stage and the timer; whichever comes second finds another phase and does
  // nothing.
  function leaveSeal() {
    if (view.phase === "seal") show({ phase: "rate_after" });
  }

  return {
    subscribe: changes.subscribe,
    view: () => view,

    /** Begins a visit to the game, and answers how to end it: what it still waits for then has no effect. */
    open() {
      isOpen = true;
      // The answer may arrive after the visit has ended, hence the look at `isOpen`.
      void hasCompletedPressureSmashTonight().then((isDoneTonight) => isOpen && show({ isDoneTonight }));
      return () => {
        isOpen = false;
        for (const timer of timers.values()) clearTimeout(timer);
      };
    },

    pick(monsterId: string) {
      if (view.phase !== "pick") return;
      const monster = getPressureMonster(monsterId);
      void savePressureSmashProgress({ monsterId: monster.id });
      show({ monster, coachLine: FIRST_LINE, phase: "rate_before" });
    },

    // In any phase but rate_before the number counts as the later rating. Nothing is stored here:
    // `begin` and `finish` save the ratings, so the user can still change his mind.
    rate: (stress: number) => show(view.phase === "rate_before" ? { stressBefore: stress } : { stressAfter: stress }),

    begin() {
      const { phase, stressBefore } = view;
      if (phase !== "rate_before" || stressBefore === null) return;
      void savePressureSmashProgress({ stressBefore });
      show({ phase: "smash" });
      speak("划我试试。");
      waitForCut();
    },

    /** `size`: the side of the stage on which the finger cut. */
    slash(trail: readonly Point[], size: number) {
      const { phase, monster } = view;
      if (phase !== "smash" || !monster) return;
      const now = Date.now();
      const hits = view.hits + 1;
      const id = `scar-${hits}`;
      // Cuts at 0, 500 and 1000 ms make two gaps in one second: speed 2, and a beat of 66. A lone
      // first cut is reckoned over the shortest span of 280 ms, which gives 3.6.
      cuts = recentCuts([...cuts, now], now);
      const speed = speedOf(cuts, now);
      show({
        hits,
        scars: [...view.scars, { id, points: resampleTrail(trail, SCAR_POINTS) }],
        flashScarId: id,
        speed,
        beat: beatOf(speed),
        coachLine: coachLine(hits) ?? view.coachLine,
      });
      later("flash", FLASH_MS, () => show({ flashScarId: null }));
      pulse(CUT_PULSE_MS);
      speak(monsterLine(monster, zoneOf(trail, size), hits));
      // `hits` is the new total, not an increment, so saving the same one twice does no harm.
      void savePressureSmashProgress({ hits });
      waitForCut();
    },

    seal() {
      const { phase, monster, hits } = view;
      if (phase !== "smash" || !monster || hits < PRESSURE_SMASH_SEAL_MIN_HITS) return;
      // Otherwise the idle prompt could overwrite the coach's sealing line.
      clearTimeout(timers.get("idle"));
      show({ phase: "seal", coachLine: "好，先封存。怪已经收起来了。" });
      speak(monster.sealLine);
      pulse(SEAL_PULSES);
      void savePressureSmashProgress({ sealed: true, hits, monsterId: monster.id });
      void recordPressureMonsterSmash(monster.id);
      later("seal", LONGEST_SEAL_MS, leaveSeal);
    },
    /** The pieces have flown. */
    leaveSeal,

    /** Null when there is nothing to report, as the user left meanwhile; after a failure he may try again. */
    async finish(): Promise<PressureSmashOutcome | "failed" | null> {
      const { phase, monster, hits, stressBefore, stressAfter, isFinishing } = view;
      // No await stands between this check and raising the flag, so a second press can't start
      // another claim.
      if (phase !== "rate_after" || !monster || stressAfter === null || isFinishing) return null;
      show({ isFinishing: true });
      // The reward is claimed only once the rating is stored; if either fails, `reward` is null.
      const reward = (await savePressureSmashProgress({ stressAfter })) ? await claimPressureSmashBreathReward() : null;
      if (!isOpen) return null;
      // Spreading null adds nothing: after a failure the phase stays rate_after with the flag
      // lowered, which lets the user try again.
      show({ isFinishing: false, ...(reward && { phase: "done", earned: reward.earned }) });
      if (!reward) return "failed";
      // `begin` lets nobody through without a first rating, so the 3 merely satisfies the type.
      return { monsterId: monster.id, hits, stressBefore: stressBefore ?? 3, stressAfter, earned: reward.earned };
    },
  };
}

export type SmashGame = ReturnType<typeof createSmashGame>;
