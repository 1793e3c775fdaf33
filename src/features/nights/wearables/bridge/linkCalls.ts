import { createSerialQueue, TimeLimitError, wait, withTimeLimit } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { MINUTE_MS } from "@/core/time";

const BUSY_RETRIES = 2;
const BUSY_PAUSE_MS = 1500;
/** Longer than any answer takes. */
const ANSWER_MS = 2 * MINUTE_MS;

/** What a call to a device fails with when its link ends before the answer. */
export class LinkLostError extends Error {
  constructor() {
    super("设备未连接");
    this.name = "LinkLostError";
  }
}

class SilenceError extends Error {
  constructor() {
    super("设备没有回应");
    this.name = "SilenceError";
  }
}

type Work<T> = () => Promise<T>;

async function answerTo<T>(work: Work<T>): Promise<T> {
  try {
    return await withTimeLimit(work(), ANSWER_MS);
  } catch (failure) {
    throw failure instanceof TimeLimitError ? new SilenceError() : failure;
  }
}

/**
 * Calls to a linked device. An SDK may never answer one: it then fails after two minutes, or with its link, and the next
 * link finds the queue free.
 */
export function createLinkCalls() {
  const ends = createEmitter();
  const silences = createEmitter();
  let queue = createSerialQueue();
  /** The last call got no answer, and since then the device has only been busy. */
  let isSilent = false;

  function duringLink<T>(work: Promise<T>): Promise<T> {
    return new Promise((resolve, reject) => {
      const release = ends.subscribe(() => reject(new LinkLostError()));
      work.then(resolve, reject).finally(release);
    });
  }

  return {
    /** Straight to the device, whatever else is under way. */
    ask: <T>(work: Work<T>): Promise<T> => duringLink(answerTo(work)),
    /** One after another. What `isBusy` recognises as a refusal is tried twice more without giving up its turn. */
    queue<T>(work: Work<T>, isBusy: (failure: unknown) => boolean = () => false): Promise<T> {
      const mine = queue;
      const attempt = async (retries: number): Promise<T> => {
        if (mine !== queue) throw new LinkLostError();
        try {
          const answer = await answerTo(work);
          isSilent = false;
          return answer;
        } catch (failure) {
          if (mine !== queue) throw failure;
          const isRefused = isBusy(failure);
          const wasSilent = isSilent;
          isSilent = failure instanceof SilenceError || (wasSilent && isRefused);
          if (!isRefused || !retries) {
            if (wasSilent && isSilent) silences.emit();
            throw failure;
          }
        }
        await wait(BUSY_PAUSE_MS);
        return attempt(retries - 1);
      };
      return duringLink(mine.run(() => attempt(BUSY_RETRIES)));
    },
    /** Told when the device stays busy with a question that it never answered. */
    onSilence: silences.subscribe,
    /** The link is gone, or a new one begins. */
    end(): void {
      queue = createSerialQueue();
      isSilent = false;
      ends.emit();
    },
  };
}
