import { withTimeLimit } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import { MINUTE_MS } from "@/core/time";
import { getActiveSessionKey } from "@/features/nights/deviceCore/session";

/** An SDK that never answers must not keep the page busy for good. */
const LONGEST_MS = 3 * MINUTE_MS;

/** What the sheet does with a device in the background, and how it shows. */
interface Job {
  isLoading?: boolean;
  isSleepSync?: boolean;
  /** The device can't measure meanwhile. */
  isBandSync?: boolean;
  /** The label of a measurement. */
  measures?: string;
}

const log = createLog("DeviceControl");
const changes = createEmitter();
let running: readonly (Job & { session: string })[] = [];

export const subscribeJobs = changes.subscribe;

/** The jobs of the device in use: they go on while the sheet is closed, and show again with their device. */
const jobs = () => running.filter(({ session }) => session === getActiveSessionKey());

/** A link that breaks under a job often comes back. */
export const isBusy = (): boolean => jobs().length > 0;

export const activity = () => ({
  dataLoading: jobs().some(({ isLoading }) => isLoading),
  sleepSyncing: jobs().some(({ isSleepSync }) => isSleepSync),
  bandSyncing: jobs().some(({ isBandSync }) => isBandSync),
  measuring: jobs().find(({ measures }) => measures)?.measures ?? null,
});

function setRunning(next: typeof running): void {
  running = next;
  log.info("gating", activity(), "jobs:", jobs().length);
  changes.emit();
}

/** Begins a job; answers how it ends. */
export function beginJob(job: Job): () => void {
  const entry = { ...job, session: getActiveSessionKey() };
  setRunning([...running, entry]);
  return () => setRunning(running.filter((other) => other !== entry));
}

export async function runJob<T>(job: Job, work: () => Promise<T>): Promise<T> {
  const end = beginJob(job);
  try {
    return await withTimeLimit(work(), LONGEST_MS);
  } finally {
    end();
  }
}
