import { useEffect, useEffectEvent, useState } from "react";
import { useStored } from "@/core/useStored";
import { loadPrivacyConsent, privacyConsent } from "@/features/user/consent/consentStore";
import { isMemorySyncPending } from "@/features/user/sync/syncService";
import { automaticMemory, isAutomaticMemoryEnabled, setAutomaticMemoryEnabled } from "../automaticMemory";
import { isMemoryActive, isMemoryAvailableForAi, listMemoriesForUi } from "../memoryOperations";
import { loadMemoryStore, memories } from "../memoryStore";
import type { MemoryEntry } from "../types";

export interface ShownMemory {
  memory: MemoryEntry;
  isUsedByAi: boolean;
  /** False for what is too old or too uncertain, whatever the user wants. */
  canBeUsedByAi: boolean;
}

const NOT_READ = "记忆暂时无法读取，请重新打开页面。";
const NOT_SAVED = "保存未完成，请重试。";

const toShown = (memory: MemoryEntry, now: number): ShownMemory => ({
  memory,
  isUsedByAi: isMemoryActive(memory, now),
  canBeUsedByAi: isMemoryAvailableForAi(memory, now),
});

/** What the page shows; `isReady` once it could be read. */
export function useMemoryPage(visible: boolean) {
  const stored = useStored(memories);
  const isAutomatic = useStored(automaticMemory);
  const { cloudHealthSync: isCloudOn } = useStored(privacyConsent);
  /** Each opening looks anew at what the AI may use: that also changes with time, and on other pages. */
  const [readAt, setReadAt] = useState(0);
  const [isSyncPending, setSyncPending] = useState(false);
  const [error, setError] = useState("");

  const open = useEffectEvent(async () => {
    try {
      await Promise.all([loadMemoryStore(), loadPrivacyConsent(), isAutomaticMemoryEnabled()]);
      setReadAt(Date.now());
      setError((current) => (current === NOT_READ ? "" : current));
    } catch {
      setError(NOT_READ);
    }
  });
  useEffect(() => {
    if (visible) void open();
  }, [visible]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every change may have to go to the cloud
  useEffect(() => {
    if (visible) void isMemorySyncPending().then(setSyncPending, () => setSyncPending(false));
  }, [visible, stored]);

  /** Answers whether it worked; if not, the page says so. */
  async function attempt(task: () => Promise<unknown>): Promise<boolean> {
    try {
      await task();
      setError("");
      return true;
    } catch {
      setError(NOT_SAVED);
      return false;
    }
  }

  return {
    isReady: readAt > 0,
    memories: readAt > 0 ? listMemoriesForUi(stored).map((memory) => toShown(memory, readAt)) : [],
    isAutomatic,
    isCloudOn,
    isSyncPending,
    error,
    attempt,
    switchAutomatic: (isOn: boolean) => attempt(() => setAutomaticMemoryEnabled(isOn)),
  };
}
