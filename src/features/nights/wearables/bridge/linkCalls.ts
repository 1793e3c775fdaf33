import { createSerialQueue, wait } from "@/core/async";
import { createEmitter } from "@/core/emitter";

const BUSY_RETRIES = 2;
const BUSY_PAUSE_MS = 1500;

/** What a call to a device fails with when its link ends before the answer. */
export class LinkLostError extends Error {
  constructor() {
    super("设备未连接");
    this.name = "LinkLostError";
  }
}

type Work<T> = () => Promise<T>;

/**
 * Calls to a linked device. An SDK may never answer a call whose link is gone: here it fails with the link, and the next
 * link finds the queue free.
 */
export function createLinkCalls() {
  const ends = createEmitter();
  let queue = createSerialQueue();

  function duringLink<T>(work: Promise<T>): Promise<T> {
    return new Promise((resolve, reject) => {
      const release = ends.subscribe(() => reject(new LinkLostError()));
      work.then(resolve, reject).finally(release);
    });
  }

  return {
    /** Straight to the device, whatever else is under way. */
    ask: <T>(work: Work<T>): Promise<T> => duringLink(work()),
    /** One after another. What `isBusy` recognises as a refusal is tried twice more without giving up its turn. */
    queue<T>(work: Work<T>, isBusy: (failure: unknown) => boolean = () => false): Promise<T> {
      const mine = queue;
      const attempt = async (retries: number): Promise<T> => {
        if (mine !== queue) throw new LinkLostError();
        try {
          return await work();
        } catch (failure) {
          if (!retries || !isBusy(failure)) throw failure;
        }
        await wait(BUSY_PAUSE_MS);
        return attempt(retries - 1);
      };
      return duringLink(mine.run(() => attempt(BUSY_RETRIES)));
    },
    /** The link is gone, or a new one begins. */
    end(): void {
      queue = createSerialQueue();
      ends.emit();
    },
  };
}
