const SLOT_SEC = 120;
/** A segment of so many slots ends where the sleeper lies still. */
const FULL_SEGMENT = 30;
const SILENCE_MS = 1500;

const HEADER_BYTES = 10;
const DATA_BYTES = 20;
const FIRST_SLOT = 2;
const SLOT_BYTES = 3;
const NO_SLOT = 0xff;

/** Two minutes of the night, counted from 1 since the pillow's start. */
export interface PillowHistorySlot {
  time2m: number;
  snore: number;
  /** How often the pillow vibrated against the snoring. */
  stop: number;
  move: number;
}

/** One piece of a night; its times in epoch seconds. */
export interface PillowHistoryReport {
  startTime: number;
  endTime: number;
  snoreTimes: number;
  stopTimes: number;
  moveTimes: number;
  list: PillowHistorySlot[];
}

function reportOf(segment: PillowHistorySlot[], bootTimeSec: number): PillowHistoryReport {
  const first = segment.findIndex(({ move }) => move > 0);
  const last = segment.findLastIndex(({ move }) => move > 0);
  const list = first < 0 ? segment : segment.slice(first, last + 1);
  const sum = (count: "snore" | "stop" | "move") => list.reduce((total, slot) => total + slot[count], 0);
  const startTime = bootTimeSec + SLOT_SEC * ((list[0]?.time2m ?? 1) - 1);
  return {
    startTime,
    endTime: startTime + SLOT_SEC * list.length,
    snoreTimes: sum("snore"),
    stopTimes: sum("stop"),
    moveTimes: sum("move"),
    list,
  };
}

/** Cuts the slots where the sleeper lies still, drops what is empty and trims the rest to its movements. */
export function splitReportsByIdleSegments(
  slots: readonly PillowHistorySlot[],
  bootTimeSec: number,
): PillowHistoryReport[] {
  const segments: PillowHistorySlot[][] = [];
  for (const slot of slots) {
    const current = segments.at(-1);
    if (!current || (slot.move === 0 && current.length >= FULL_SEGMENT)) segments.push([slot]);
    else current.push(slot);
  }
  return segments
    .filter((segment) => segment.some(({ snore, stop, move }) => snore > 0 || stop > 0 || move > 0))
    .map((segment) => reportOf(segment, bootTimeSec));
}

type Bytes = readonly number[];

const isHeader = (bytes: Bytes) => bytes.length === HEADER_BYTES && bytes[0] === 0x55 && bytes[1] === 0xaa;
const bootTimeOf = (header: Bytes) => new DataView(Uint8Array.from(header).buffer).getUint32(2);

/**
 * Gathers the packets of one transfer, and tells its reports whenever the pillow falls silent. That may only be a pause: what
 * comes then without a header belongs to the same transfer.
 */
export class PillowHistoryAccumulator {
  private hasHeader = false;
  private bootTimeSec = 0;
  private slots: PillowHistorySlot[] = [];
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly onComplete: (reports: PillowHistoryReport[]) => void) {}

  isCollecting = (): boolean => this.timer !== undefined;

  /** Drops what has come so far. */
  reset(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.hasHeader = false;
    this.bootTimeSec = 0;
    this.slots = [];
  }

  /** `bootTimeSec`: what the SDK says of the pillow's start, which goes before the packet's own. */
  feedPacket(bytes: Bytes, bootTimeSec = 0): void {
    if (isHeader(bytes)) {
      // The pillow begins anew: its night must not count double. Only a transfer's first header may come late.
      if (this.slots.length && (this.hasHeader || !this.isCollecting())) {
        if (this.isCollecting()) this.finish();
        this.reset();
      }
      this.hasHeader = true;
      this.bootTimeSec = (bootTimeSec > 0 && bootTimeSec) || bootTimeOf(bytes) || this.bootTimeSec;
      return;
    }
    if (bytes.length !== DATA_BYTES) return;
    for (let at = FIRST_SLOT; at < DATA_BYTES; at += SLOT_BYTES) {
      const [snore = NO_SLOT, stop = 0, move = 0] = bytes.slice(at, at + SLOT_BYTES);
      if (snore !== NO_SLOT) this.slots.push({ time2m: this.slots.length + 1, snore, stop, move });
    }
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.finish(), SILENCE_MS);
  }

  private finish(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.onComplete(splitReportsByIdleSegments(this.slots, this.bootTimeSec));
  }
}
