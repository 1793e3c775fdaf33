/*
 * Gathers what the wallet shows into one snapshot and renews it while the wallet is visible. The
 * local state is read and shown first; the server is asked alongside, and its answers arrive
 * through the same local read once they are in. Ticks of the minute, changes of energy or tasks
 * and changes of the app's state lead to a new read as well.
 */
import { useEffect, useState } from "react";
import { coalesced } from "@/core/async";
import { subscribeMinutes } from "@/core/minutes";
import {
  getTaskUIStates,
  HOME_TASK_IDS,
  hydrateTaskEngine,
  settlePayments,
  subscribeTaskEngine,
  type TaskUIState,
} from "@/features/play/tasks";
import { getAchievements } from "@/features/user/energy/achievements";
import { getDailyTasks } from "@/features/user/energy/dailyTasks";
import {
  fetchEnergyAccount,
  fetchEnergyTransactions,
  shouldUseServerLedger,
} from "@/features/user/energy/energyClient";
import {
  getEnergyAccount,
  getRecentTransactions,
  loadEnergyState,
  notifyEnergy,
  subscribeEnergy,
} from "@/features/user/energy/energyStore";
import type { DailyTask } from "@/features/user/energy/types";
import { subscribeAppState } from "@/platform/appState";
import { taskWay } from "./taskWay";
import { listWalletTasks } from "./walletRules";

const SHOWN_ENTRIES = 20;

/**
 * The state is undefined as long as no status has been read for the task.
 */
export interface WalletTask extends DailyTask {
  state: TaskUIState | undefined;
}

/** The tasks of the list, and others once they are proved: nowhere else can they be claimed. */
function shownTasks(states: ReadonlyMap<string, TaskUIState>): WalletTask[] {
  const isClaimable = (id: string) => states.get(id)?.status === "claimable";
  const tasks = getDailyTasks();
  const listed = listWalletTasks(tasks);
  const others = tasks.filter((task) => !listed.includes(task) && isClaimable(task.id));
  // A proved task stays even if it leads nowhere, since claiming needs no destination. An unproved
  // one without a way is left out, as its row could do nothing.
  return [...listed, ...others]
    .filter(({ id }) => isClaimable(id) || taskWay(id))
    .map((task) => ({ ...task, state: states.get(task.id) }));
}

const shown = (states: ReadonlyMap<string, TaskUIState>) => ({
  account: getEnergyAccount(),
  entries: getRecentTransactions(SHOWN_ENTRIES),
  achievements: getAchievements(),
  tasks: shownTasks(states),
});

/** Reads from the phone alone: the wallet opens at once, with or without a server. */
async function read() {
  // Has to finish first, because the snapshot takes account and entries from the store without
  // waiting.
  await loadEnergyState();
  return shown(await getTaskUIStates(HOME_TASK_IDS));
}

async function askServer(): Promise<void> {
  await hydrateTaskEngine();
  // A guest's phone knows the energy by itself.
  if (!(await shouldUseServerLedger())) return;
  await Promise.all([fetchEnergyAccount(), settlePayments(), fetchEnergyTransactions()]);
}

/** The server books what it pays. */
export async function refreshEntries(): Promise<void> {
  // Listeners are told only when the fetch reports success; a guest's wallet skips both steps.
  if ((await shouldUseServerLedger()) && (await fetchEnergyTransactions())) notifyEnergy();
}

/** What the wallet shows, kept current while it is seen. */
export function useWallet(visible: boolean) {
  // The first drawing uses what is in memory and an empty map, so nothing is claimable until the
  // first read is through.
  const [wallet, setWallet] = useState(() => shown(new Map()));
  useEffect(() => {
    if (!visible) return;
    let isSeen = true;
    // Several sources can ask at nearly the same time, so the reads go through coalesced. A read
    // that ends after the wallet closed is dropped by the isSeen check.
    const look = coalesced(async () => {
      const next = await read();
      if (isSeen) setWallet(next);
    });
    const lookAgain = () => void look();
    lookAgain();
    void askServer().then(lookAgain);
    const news = [subscribeMinutes, subscribeEnergy, subscribeTaskEngine, subscribeAppState];
    const leave = news.map((follow) => follow(lookAgain));
    return () => {
      isSeen = false;
      for (const end of leave) end();
    };
  }, [visible]);
  return wallet;
}
