import { useEffect, useEffectEvent, useRef, useState } from "react";
import { withTimeLimit } from "@/core/async";
import { showToast } from "@/ui";
import { failureLine } from "./panelTexts";
import { pillowNative } from "./pillowNative";
import { usePillow } from "./useLivePillow";

/** A pillow that never answers must not keep the panel busy for good. */
const ANSWER_MS = 20_000;

export type PillowAction =
  "setParam" | "streamMode" | "testVibrate" | "syncHistory" | "refreshSettings" | "syncTime" | "clearHistory";

/** Answers whether it was done; what went wrong is said. */
async function attempt(work: () => Promise<unknown>, failed: string): Promise<boolean> {
  try {
    await withTimeLimit(work(), ANSWER_MS);
    return true;
  } catch (failure) {
    showToast(failureLine(failure, failed));
    return false;
  }
}

/** Reads all settings at once; what can't be read stays as it was. */
const readAll = () =>
  Promise.allSettled([
    pillowNative.getBackgroundKeepAliveEnabled(),
    pillowNative.refreshStreamMode(),
    pillowNative.refreshCachedState(),
  ]);

interface Props {
  connected: boolean;
  linkReady: boolean;
  onRefresh?: () => void;
}

interface Texts {
  /** What is said at the start of an action that takes its time. */
  begun?: string;
  done?: string;
}

export function usePillowPanel({ connected, linkReady, onRefresh }: Props) {
  const { pillow, redraw } = usePillow();
  const [busy, setBusy] = useState<PillowAction | null>(null);
  const isRunning = useRef(false);
  const hasStopped = useRef(false);
  const [syncing, setSyncing] = useState(false);
  const isReady = connected && linkReady;

  /** One at a time: what is tapped meanwhile is ignored. */
  async function run(action: PillowAction, work: () => Promise<unknown>, { begun, done }: Texts): Promise<void> {
    if (!isReady || isRunning.current) return;
    isRunning.current = true;
    setBusy(action);
    if (begun) showToast(begun);
    const isDone = await attempt(work, "操作失败");
    isRunning.current = false;
    setBusy(null);
    redraw();
    if (!isDone) return;
    if (done) showToast(done);
    onRefresh?.();
  }

  /**
   * Reads the pillow anew once its link stands. Nobody has asked for it: the controls don't wait for the history, and a
   * failure shows in its card.
   */
  async function greet(): Promise<void> {
    // The pillow is stopped only once an opening: a link that comes back at night must find the pillow as it was.
    if (!hasStopped.current) await pillowNative.stopDeviceOutput().catch(() => undefined);
    hasStopped.current = true;
    await readAll();
    redraw();
  }
  async function syncNight(): Promise<void> {
    setSyncing(true);
    showToast("正在同步昨夜记录…");
    await pillowNative.syncHistory().catch(() => undefined);
    setSyncing(false);
    onRefresh?.();
  }
  const onReady = useEffectEvent(() => {
    void greet();
    void syncNight();
  });
  useEffect(() => {
    if (isReady) onReady();
  }, [isReady]);

  return { pillow, busy, syncing, isReady, run, redraw, attempt };
}

export type PillowPanel = ReturnType<typeof usePillowPanel>;
