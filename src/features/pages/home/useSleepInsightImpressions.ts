/*
 * Logs an impression for each of two cards once at least half of it has been in view for a second
 * without a break. The hook feeds layout, scrolling, app state and input to one tracker, and each
 * of these makes the tracker evaluate both cards again. Its state lives outside React's, so
 * scrolling causes no renders.
 */
import { useEffect, useState } from "react";
import type { LayoutChangeEvent, NativeScrollEvent, NativeSyntheticEvent } from "react-native";
import { logAdviceAnalytics } from "@/features/mind/insights/adviceAnalytics";
import { isAppActive, subscribeAppState } from "@/platform/appState";

const DWELL_MS = 1000;
const CARDS = ["analysis", "advice"] as const;
type CardName = (typeof CARDS)[number];

interface Shown {
  revision: string;
  coarseState: string;
}

interface Input extends Record<CardName, Shown> {
  enabled: boolean;
  session: string | null;
}

interface Span {
  y: number;
  height: number;
}

/**
 * A card at 500 with height 200 in a view from 0 to 600 shows 100, exactly half, and counts.
 * Without overlap the difference is zero or negative. A card not yet laid out, or without height,
 * is never seen, which also avoids dividing by zero.
 */
function isHalfSeen(view: Span, card: Span | undefined): boolean {
  if (!card || card.height <= 0) return false;
  const seen = Math.min(view.y + view.height, card.y + card.height) - Math.max(view.y, card.y);
  return seen / card.height >= 0.5;
}

/** Counts each card once it was looked at for a second; again when it says something new. */
function createTracker() {
  const view: Span = { y: 0, height: 0 };
  const frames: Partial<Record<CardName, Span>> = {};
  const logged = new Set<string>();
  const timers = new Map<CardName, ReturnType<typeof setTimeout>>();
  let input: Input | null = null;
  let session: string | null = null;

  // Deleting the entry matters as much as clearing the timer, because evaluate starts a new one
  // only where none is held.
  function stop(card: CardName): void {
    clearTimeout(timers.get(card));
    timers.delete(card);
  }

  function evaluate(): void {
    if (!input?.enabled || !input.session || !isAppActive()) return;
    for (const card of CARDS) {
      const { revision, coarseState } = input[card];
      // The coarse state isn't part of the key, so a change in it alone doesn't count the card
      // again.
      const key = `${input.session}:${card}:${revision}`;
      // A timer already running is left alone, so scrolling with the card still half in view
      // doesn't restart its second.
      if (logged.has(key) || !isHalfSeen(view, frames[card])) stop(card);
      else if (!timers.has(card)) {
        const log = () => {
          timers.delete(card);
          logged.add(key);
          logAdviceAnalytics({ name: `${card}_card_impression`, origin: "home", coarseState });
        };
        timers.set(card, setTimeout(log, DWELL_MS));
      }
    }
  }

  const halt = () => CARDS.forEach(stop);
  return {
    halt,
    /** Starts anew, with a whole second for each card. */
    begin(next: Input) {
      // Running timers hold the former revision and state, so they must go before the new input is
      // evaluated.
      halt();
      if (next.session !== session) logged.clear();
      session = next.session;
      input = next;
      evaluate();
    },
    again() {
      // Called on any change of app state. In the background evaluate returns at once and the
      // timers stay stopped; on return the second starts from zero.
      halt();
      evaluate();
    },
    place(card: CardName, { y, height }: Span) {
      frames[card] = { y, height };
      evaluate();
    },
    look(next: Partial<Span>) {
      // Merges, so a layout that brings only a height keeps the scroll position.
      Object.assign(view, next);
      evaluate();
    },
  };
}

/** For the scroll view and the two cards: which of them the user has really seen. */
export function useSleepInsightImpressions({ enabled, session, analysis, advice }: Input) {
  // The function itself is passed, so one tracker is made and kept for the component's life.
  const [tracker] = useState(createTracker);
  // Taken out as plain values, so that the effect runs when the contents change and not whenever
  // the caller builds new objects.
  const [analysisRevision, analysisState] = [analysis.revision, analysis.coarseState];
  const [adviceRevision, adviceState] = [advice.revision, advice.coarseState];
  useEffect(() => {
    tracker.begin({
      enabled,
      session,
      analysis: { revision: analysisRevision, coarseState: analysisState },
      advice: { revision: adviceRevision, coarseState: adviceState },
    });
  }, [tracker, enabled, session, analysisRevision, analysisState, adviceRevision, adviceState]);
  useEffect(() => {
    // The tracker's methods don't use this, so they can be handed over by themselves.
    const release = subscribeAppState(tracker.again);
    return () => {
      release();
      tracker.halt();
    };
  }, [tracker]);

  return {
    // Layout positions are relative to the parent, so the cards must lie directly in the scrolled
    // content to be comparable with the scroll offset.
    onCardLayout: (card: CardName, { nativeEvent: { layout } }: LayoutChangeEvent) => tracker.place(card, layout),
    onViewportLayout: ({ nativeEvent: { layout } }: LayoutChangeEvent) => tracker.look({ height: layout.height }),
    onScroll({ nativeEvent: { contentOffset, layoutMeasurement } }: NativeSyntheticEvent<NativeScrollEvent>) {
      tracker.look({ y: contentOffset.y, height: layoutMeasurement.height });
    },
  };
}
