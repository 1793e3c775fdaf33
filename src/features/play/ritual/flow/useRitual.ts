/*
 * Joins the stored session of tonight to the screens that play it. A step is moved by saving a
 * patch, and the live hooks then bring the new state back, so the hook itself holds just
 * short-lived things: what was typed, the reason of the last draw, and which job is running.
 * Building the portrait and drawing an act share one busy flag. Each reads the session of the
 * render that started it, works for a while, and saves its result if the memory scope is still the
 * one it began with.
 */
import { useEffect, useRef, useState } from "react";
import { alone, wait } from "@/core/async";
import { useStored } from "@/core/useStored";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import { alert } from "@/platform/alert";
import { useLive } from "@/ui";
import { resolveDrawnEvent, weightedDraw } from "../tonight/draw";
import {
  chapter7Session,
  getChapter7SessionSync,
  ofNight,
  ritualNight,
  type SessionPatch,
  saveChapter7Session,
} from "../tonight/session";
import { buildTonightPortraitSmart } from "../tonight/smartPortrait";
import { getTonightStep, isGardenFull, isSown, loadTonight, playedTonight } from "../tonight/standing";
import type { Chapter7Step } from "../tonight/types";

const DRAW_MS = 700;

/** Tonight's session and what moves it on. */
export function useRitual(isShown: boolean) {
  const [isLoaded, setLoaded] = useState(false);
  const [working, setWorking] = useState<"portrait" | "draw" | null>(null);
  const [reason, setReason] = useState("");
  /** How often a line was taken out of its field. */
  const [takenOut, setTakenOut] = useState(0);
  /** The user's line with what had no room in it. */
  const [typed, setTyped] = useState({ line: "", whole: "" });
  const isBusy = useRef(false);
  const night = useLive(() => ritualNight());
  const stored = useStored(chapter7Session);
  // After the night has changed this is an empty session, though the old one still lies in the
  // store until the next save.
  const session = ofNight(stored, night);
  // May differ from `session.step`: an act that was left on "event" after it was played stands at
  // "planted" or "done".
  const step = useLive(getTonightStep);
  const isInGarden = useLive(() => isSown(getChapter7SessionSync()));
  const hasPlot = useLive(() => !isGardenFull());
  useEffect(() => {
    if (isShown) void loadTonight().then(() => setLoaded(true));
  }, [isShown]);

  // The step is spread last, so a step among the fields can't win over `next`.
  const go = (next: Chapter7Step, fields: SessionPatch = {}) => saveChapter7Session({ ...fields, step: next });

  /** One at a time, and nothing of it for the next account. */
  function work(kind: "portrait" | "draw", task: (isCurrent: () => boolean) => Promise<void>): Promise<void> {
    const scope = captureMemoryScope();
    const show = (isWorking: boolean) => setWorking(isWorking ? kind : null);
    return alone(isBusy, show, () => task(() => isMemoryScopeCurrent(scope)));
  }

  function write(line: string, whole: string) {
    // The whole text stays in memory, while the session gets the shortened line.
    setTyped({ line, whole });
    void saveChapter7Session({ freeText: line });
  }

  /** Takes the user's line back: something else matters now. */
  function putAway() {
    void saveChapter7Session({ freeText: "" });
    setTakenOut((count) => count + 1);
  }

  function generatePortrait() {
    const { mood, residueIds, freeText, smash } = session;
    if (!residueIds.length && !freeText.trim()) return alert("留一点痕迹", "选一个感受，或写一句今晚的话。");
    // What had no room must be heard too. The whole counts as long as its line is the saved one;
    // after a restart `typed` is empty and the saved line is heard instead.
    const said = typed.line === freeText ? typed.whole : freeText;
    if (hearDanger(said)) return putAway();
    void work("portrait", async (isCurrent) => {
      let isTakenBack = false;
      // Handed to the second ear. If it runs before the result is saved, the flag stops the save;
      // if the portrait is already shown, the user goes back to "feel" and the portrait is
      // removed. The step is therefore read anew and not from `session`.
      const takeBack = () => {
        isTakenBack = true;
        putAway();
        const isShown = getChapter7SessionSync().step === "portrait";
        if (isShown) void go("feel", { portrait: undefined, features: undefined });
      };
      const [portrait, isInDanger] = await Promise.all([
        buildTonightPortraitSmart({ mood, residueIds, freeText, smash }),
        hearWithSecondEar(said, "words", takeBack),
      ]);
      // When the line was taken back already, a second `putAway` would count it twice in
      // `takenOut`.
      if (!isCurrent() || isTakenBack) return;
      if (isInDanger) putAway();
      else await go("portrait", { portrait, features: portrait.features });
    });
  }

  function runDraw(isRedraw: boolean) {
    const { portrait, drawnEventId, redrawUsed } = session;
    if (!portrait) return;
    if (isRedraw && redrawUsed) return alert("今日已再抽过", "每晚只可再抽一次。");
    setReason("");
    void work("draw", async (isCurrent) => {
      await wait(DRAW_MS);
      // A redraw leaves out the act that lies there. A plain draw may bring it again, with the
      // lower weight of a recent one.
      const drawn = weightedDraw(portrait, {
        recentEventIds: drawnEventId ? [drawnEventId] : [],
        excludeId: isRedraw ? drawnEventId : undefined,
        doneEventIds: playedTonight(),
      });
      if (!drawn || !isCurrent()) return;
      setReason(drawn.reason);
      const { id, seedId } = drawn.event;
      // Once used, the redraw stays used: a later plain draw doesn't give it back.
      await go("draw", { drawnEventId: id, seedId, redrawUsed: redrawUsed || isRedraw });
    });
  }

  return {
    ...{ isLoaded, session, step, isInGarden, hasPlot, reason, takenOut, write, go, generatePortrait, runDraw },
    patch: saveChapter7Session,
    isGenerating: working === "portrait",
    isDrawing: working === "draw",
    event: resolveDrawnEvent(session.drawnEventId),
  };
}

export type Ritual = ReturnType<typeof useRitual>;
