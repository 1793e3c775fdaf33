import { singleFlight, withTimeLimit } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { PillowHistoryAccumulator, type PillowHistoryReport } from "./historyReports";
import { link } from "./pillowLink";

/** How long the pillow may take to begin its answer. */
const ANSWER_MS = 8000;
/** The pillow counts in slots of two minutes: what it has just told is still all that there is. */
const RECENT_MS = 20_000;

const NOTHING = { mac: "", reports: [] as readonly PillowHistoryReport[], at: 0 };
/** What the pillow remembered when it was asked last, and which one it was. */
let told = NOTHING;

const transfers = createEmitter();
const accumulator = new PillowHistoryAccumulator((reports) => {
  told = { mac: link.getMac(), reports, at: Date.now() };
  transfers.emit();
});

/** Drops what a transfer has told so far: half a night must not pass for a whole one. */
export const dropTransfer = (): void => accumulator.reset();

link.on("onHistoryPacket")(({ bytes = [], bootTimeSec }) => {
  if (link.isUp()) accumulator.feedPacket(bytes, bootTimeSec);
});
link.onConnectionStateChange(({ connected }) => {
  if (!connected) dropTransfer();
});

/** The reports of this pillow; nothing of another one's. */
export const getReports = (): readonly PillowHistoryReport[] => (link.isOther(told.mac) ? [] : told.reports);

export function forgetReports(): void {
  dropTransfer();
  told = NOTHING;
}

/**
 * Has the pillow tell its memory anew, and waits for the end. A pillow that is asked during a transfer would tell all of it
 * twice, so that whoever asks then waits for the same one.
 */
export const syncHistory = singleFlight(async (): Promise<void> => {
  let release = () => {};
  const end = new Promise<void>((resolve) => {
    release = transfers.subscribe(resolve);
  });
  try {
    const transfer = link.ask((pillow) => {
      if (accumulator.isCollecting()) return end;
      const asked = pillow.syncHistory?.();
      return asked && Promise.race([end, asked.then(() => end)]);
    });
    await withTimeLimit(transfer, ANSWER_MS);
  } finally {
    release();
  }
});

/** For who only wants to be up to date: a transfer takes seconds, and the page of the pillow asks all the time. */
export async function refreshHistory(): Promise<void> {
  const age = Date.now() - told.at;
  if (link.isOther(told.mac) || age < 0 || age > RECENT_MS) await syncHistory();
}
