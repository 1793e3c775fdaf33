/*
 * Looks for finished dreams every minute and whenever the tab, the phase or the night chat
 * changes, and holds one found letter in `waiting`. The letter is handed out only once `isOpened`
 * is set, which needs a moment without obstacles; completing it posts it to the conversation and
 * tells what it brought. Refs mirror `isSeen` and `isNightChat`, so that async work which ends
 * late judges by the present place and not by the render that began it.
 */
import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from "react";
import { wait } from "@/core/async";
import { createLog } from "@/core/log";
import { subscribeMinutes } from "@/core/minutes";
import { keepsQuiet } from "@/core/quiet";
import { loadCbtiState } from "@/features/mind/cbti/store/planStore";
import {
  maybeCreateAutonomousMission,
  maybeCreateLazyBedEpisode,
  subscribeLyingIn,
} from "@/features/mind/dreams/proxy/ownDreams";
import { tryRevealPendingReports } from "@/features/mind/dreams/proxy/reveal";
import { loadDreamStandin } from "@/features/mind/dreams/proxy/standinStore";
import type { StandinMission, StandinReport } from "@/features/mind/dreams/proxy/types";
import type { CircadianPhase } from "@/features/mind/velmo/persona/types";
import { subscribeDanger } from "@/features/talk/chat/routing/alarmCard";
import { isAppActive, subscribeAppState } from "@/platform/appState";
import { hasOpenLayer, subscribeLayers } from "@/ui/layers";
import { showToast } from "@/ui/Toast";
import { isTyping } from "@/ui/touches";
import { findWaitingLetter, postDeparture, postLetter } from "./messages";

const log = createLog("DreamStandin");
const LOOK_MS = 2000;

const isInTheWay = () => keepsQuiet() || hasOpenLayer() || isTyping();

/**
 * Alarms and layers tell at once; the timer catches what they don't report, such as the end of
 * typing. React compares the boolean of `isInTheWay`, so a tick that changes nothing draws
 * nothing.
 */
function followObstacles(tell: () => void): () => void {
  const timer = setInterval(tell, LOOK_MS);
  const leave = [subscribeDanger(tell), subscribeLayers(tell)];
  return () => {
    clearInterval(timer);
    for (const end of leave) end();
  };
}
/**
 * Lives outside the hook to stay the same function: React subscribes anew whenever it is given
 * another one. With it, no timer runs while no letter waits or once one is open.
 */
const followNothing = () => () => {};

interface Place {
  phase: CircadianPhase;
  /** The user has Velmo's tab before him, and its conversation is there. */
  isSeen: boolean;
  /** The night's conversation has the place. */
  isNightChat: boolean;
}

/**
 * Brings Velmo back from the user's dreams, and lets her dream by herself. `pendingLetterReport` is the letter to be opened;
 * it waits until nothing else is before the user, and stays in line until it lies in the conversation.
 */
export function useStandinLifecycle({ phase, isNightChat, ...place }: Place) {
  const isSeen = useSyncExternalStore(subscribeAppState, isAppActive, isAppActive) && place.isSeen;
  const [waiting, setWaiting] = useState<StandinReport | null>(null);
  const [isOpened, setOpened] = useState(false);
  const isSeenNow = useRef(false);
  const isNightChatNow = useRef(isNightChat);
  const follow = waiting && !isOpened ? followObstacles : followNothing;
  const isHeldUp = useSyncExternalStore(follow, isInTheWay, isInTheWay) || isNightChat;
  // State set while rendering makes React render again at once. It settles, since each line's
  // condition is false after its own change. Once opened, a letter ignores later obstacles, and
  // only an empty `waiting` closes it.
  if (waiting && !isOpened && !isHeldUp) setOpened(true);
  if (!waiting && isOpened) setOpened(false);

  /** No bright line crosses the dark. */
  const mayTell = () => isSeenNow.current && !isNightChatNow.current && !keepsQuiet();
  // A letter already held stays, so the look of the next minute can't swap it under the user's
  // eyes.
  const offerLetter = () => setWaiting((current) => current ?? findWaitingLetter());

  async function lookForLetter(): Promise<void> {
    if (keepsQuiet()) return;
    const tell = (progress: string) => {
      if (mayTell()) showToast(progress);
    };
    const letter = await tryRevealPendingReports(phase, tell).catch((failure) => {
      log.warn("揭晓失败:", failure);
      return null;
    });
    // If the user left during the reveal, nothing is offered here; `arrive` finds the letter in
    // the store at the next visit.
    if (letter && isSeenNow.current) offerLetter();
  }

  // The mission itself stands even when this keeps silent; only the message and the toast are left
  // out.
  function welcome(mission: StandinMission | null, toast: string): void {
    if (!mission || !mayTell()) return;
    postDeparture(mission, "standin_auto");
    showToast(toast);
  }

  const arrive = useEffectEvent(async () => {
    if ((await loadDreamStandin()) && isSeenNow.current) offerLetter();
  });
  const look = useEffectEvent(lookForLetter);
  const dreamOn = useEffectEvent(async () => {
    // Whose the place is tonight is known once the plan was read, and the place drawn after it.
    await loadCbtiState();
    await wait(LOOK_MS);
    // Read from the ref after the wait: a run begun before the night chat took the place still
    // stops here.
    if (isNightChatNow.current) return;
    const mission = await maybeCreateAutonomousMission(phase).catch(() => null);
    welcome(mission, "Velmo自己续了一集梦，今晚替你接着走了");
  });
  const handleLazyBedReady = useEffectEvent(async (minutes: number) => {
    const mission = await maybeCreateLazyBedEpisode(minutes).catch((failure) => {
      log.warn("赖床加成失败:", failure);
      return null;
    });
    welcome(mission, "赖床加成 · Velmo替你在梦里多铺了一集");
  });

  useEffect(() => {
    isNightChatNow.current = isNightChat;
  }, [isNightChat]);
  useEffect(() => subscribeLyingIn((minutes) => void handleLazyBedReady(minutes)), []);
  useEffect(() => {
    isSeenNow.current = isSeen;
    if (!isSeen) return;
    void arrive();
    const rest = subscribeMinutes(() => void look());
    return () => {
      // Work still under way sees this and offers nothing to a tab that was left.
      isSeenNow.current = false;
      rest();
      // The letter waits for the next visit.
      setWaiting(null);
    };
  }, [isSeen]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each phase has chances of its own
  useEffect(() => {
    // `isNightChat` is among the dependencies so that `dreamOn`, which gave up during the night
    // chat, gets another chance when it ends.
    if (!isSeen) return;
    void look();
    void dreamOn();
  }, [isSeen, phase, isNightChat]);

  async function completeLetterReveal(): Promise<void> {
    const letter = waiting;
    setWaiting(null);
    // The envelope is already gone by now. A letter that was no news to the conversation gets no
    // toast.
    if (!letter || !(await postLetter(letter))) return;
    const { item, gardenSeedName, energyEarned } = letter;
    // Missing parts are dropped: an item 贝壳, no seed and 6 energy give "梦境来信已送达，带回了「贝壳」，物件兑换 ✨6
    // SE".
    const brought = [
      item && `带回了「${item}」`,
      gardenSeedName && `还带回一粒${gardenSeedName}`,
      energyEarned > 0 && `物件兑换 ✨${energyEarned} SE`,
    ].filter(Boolean);
    showToast(brought.length ? `梦境来信已送达，${brought.join("，")}` : "Velmo的梦境来信已送达");
  }

  return { pendingLetterReport: isOpened ? waiting : null, completeLetterReveal };
}
