import { wait } from "@/core/async";
import { createLog } from "@/core/log";
import { BRACELET_FORMATS, type BraceletFormat, braceletProbe } from "../protocol/bracelet";

const ANSWER_MS = 900;
const PAUSE_MS = 80;
const WRITE_ORDER = ["fff2", "fff4", "fff3", "fff5"];

const log = createLog("CoolWearConnection");

/** The four digits by which a characteristic is known, or what comes closest to them. */
const charLabel = (uuid: string): string =>
  uuid
    .toLowerCase()
    .replaceAll("-", "")
    .match(/0000([0-9a-f]{4})/)?.[1] ?? uuid.slice(-4);

/** The likely characteristics first. */
function rankOf(uuid: string): number {
  const rank = WRITE_ORDER.indexOf(charLabel(uuid));
  return rank < 0 ? WRITE_ORDER.length : rank;
}

interface BraceletLine {
  writable: readonly string[];
  write(characteristic: string, bytes: Uint8Array): Promise<void>;
  /** The next notification, which nobody else gets; undefined when none comes in time. */
  nextNotification(limitMs: number): { answer: Promise<Uint8Array | undefined>; cancel(): void };
  /** What the bracelet's characteristics hold, for bracelets that don't notify. */
  read(): Promise<Uint8Array | undefined>;
}

export interface ProbeHit {
  write?: string;
  format?: BraceletFormat;
  answer: Uint8Array;
}

/** Finds out in which format a bracelet is to be written to; null when it answers none. */
export async function probeBracelet(line: BraceletLine): Promise<ProbeHit | null> {
  for (const write of [...line.writable].sort((a, b) => rankOf(a) - rankOf(b))) {
    for (const format of BRACELET_FORMATS) {
      const next = line.nextNotification(ANSWER_MS);
      try {
        await line.write(write, braceletProbe(format));
      } catch (failure) {
        log.warn("probe write fail:", charLabel(write), format, failure);
        next.cancel();
        continue;
      }
      const answer = (await next.answer) ?? (await line.read());
      if (answer) {
        log.info("probe HIT", charLabel(write), format);
        return { write, format, answer };
      }
      await wait(PAUSE_MS);
    }
  }
  const answer = await line.read();
  if (!answer) log.warn("probe exhausted, no notify/read response");
  return answer ? { answer } : null;
}
