/*
 * Reads chat messages and notes to add correlations and the story of an outstanding night to a
 * list of nights. Nothing is loaded while hidden or below three nights, and a failed load is
 * logged and leaves the state as it was.
 */
import { useEffect, useState } from "react";
import { createLog } from "@/core/log";
import type { CorrelationInsight } from "@/features/mind/insights/advice/types";
import { correlateWithNights } from "@/features/mind/insights/correlations";
import { isMemoryActive } from "@/features/mind/memory/memoryAvailability";
import { loadMemoryStore } from "@/features/mind/memory/memoryStore";
import type { SleepNight } from "@/features/nights/sleep/types";
import { readTalk } from "@/features/talk/chat/context/companionTraces";
import { loadChatMessagesForContext } from "@/features/talk/chat/model/chatStore";
import { type AnomalyStory, buildAnomalyStory } from "./anomalyStory";

const log = createLog("report");
const LEAST_NIGHTS = 3;

interface Extras {
  correlations: CorrelationInsight[];
  anomaly: AnomalyStory | null;
}
const NOTHING: Extras = { correlations: [], anomaly: null };

async function load(nights: readonly SleepNight[]): Promise<Extras> {
  const [messages, memories] = await Promise.all([loadChatMessagesForContext(), loadMemoryStore()]);
  // An entry counts as a note by its kind or by its source, but only while it is active.
  const notes = memories.filter((entry) => isMemoryActive(entry) && (entry.kind === "note" || entry.source === "note"));
  return {
    correlations: correlateWithNights(nights, readTalk(messages).traces),
    anomaly: buildAnomalyStory(nights, { messages, notes }),
  };
}

/** What the conversation adds to the nights. It belongs to the nights that it was read for. */
export function useReportExtras(nights: readonly SleepNight[], isShown: boolean): Extras {
  // Results are kept with the array they were read for and compared by reference. A caller that
  // passes a new array on each render would start a load each time and see nothing in between.
  const [held, setHeld] = useState({ nights, extras: NOTHING });
  useEffect(() => {
    if (!isShown || nights.length < LEAST_NIGHTS) return;
    // Cleared on cleanup, so a slow load for earlier nights can't overwrite a newer result.
    let isWanted = true;
    load(nights).then(
      (extras) => isWanted && setHeld({ nights, extras }),
      (failure: unknown) => log.warn("no extras:", failure),
    );
    return () => {
      isWanted = false;
    };
  }, [nights, isShown]);
  return isShown && held.nights === nights ? held.extras : NOTHING;
}
