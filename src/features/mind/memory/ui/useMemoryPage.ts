import { useEffect, useEffectEvent, useState } from "react";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { isMemorySyncPending } from "@/features/user/sync/syncService";
import { isAutomaticMemoryEnabled, setAutomaticMemoryEnabled } from "../automaticMemory";
import { isMemoryActive, isMemoryAvailableForAi, listMemoriesForUi } from "../memoryOperations";
import { loadMemoryStore } from "../memoryStore";
import type { MemoryEntry } from "../types";

export interface ShownMemory {
  memory: MemoryEntry;
  isUsedByAi: boolean;
  /** False for what is too old or too uncertain, whatever the user wants. */
  canBeUsedByAi: boolean;
}

const NOT_READ = "记忆暂时无法读取，请重新打开页面。";
const NOT_SAVED = "保存未完成，请重试。";

async function readMemoryPage() {
  const [consent] = await Promise.all([loadPrivacyConsent(), loadMemoryStore()]);
  const isAutomatic = await isAutomaticMemoryEnabled();
  const isSyncPending = await isMemorySyncPending().catch(() => false);
  const memories = listMemoriesForUi().map<ShownMemory>((memory) => ({
    memory,
    isUsedByAi: isMemoryActive(memory),
    canBeUsedByAi: isMemoryAvailableForAi(memory),
  }));
  return { memories, isAutomatic, isCloudOn: consent.cloudHealthSync, isSyncPending };
}

/** What the page shows, read whenever it opens and after each change. `page` is empty until the first reading. */
export function useMemoryPage(visible: boolean) {
  const [page, setPage] = useState<Awaited<ReturnType<typeof readMemoryPage>>>();
  const [error, setError] = useState("");

  async function reload() {
    setPage(await readMemoryPage());
    setError((current) => (current === NOT_READ ? "" : current));
  }

  const open = useEffectEvent(() => void reload().catch(() => setError(NOT_READ)));
  useEffect(() => {
    if (visible) open();
  }, [visible]);

  /** Answers whether it worked; if not, the page says so. */
  async function attempt(task: () => Promise<unknown>): Promise<boolean> {
    try {
      await task();
      return true;
    } catch {
      setError(NOT_SAVED);
      return false;
    }
  }

  return {
    page,
    error,
    clearError: () => setError(""),
    attempt,
    reload: () => attempt(reload),
    switchAutomatic: (isOn: boolean) =>
      attempt(async () => {
        await setAutomaticMemoryEnabled(isOn);
        setPage((current) => current && { ...current, isAutomatic: isOn });
      }),
  };
}
