/** How an endpoint is told to misbehave: half of the app's care is for this. */
export interface Fault {
  /** "PUT /sync/profile"; method and path may end in ".*", for all that begin so. */
  on: string;
  /** How many calls it meets; all until it is cleared when left out. */
  times?: number;
  /** The call is done at once, and its answer comes this much later. Of a stream, every event. */
  delayMs?: number;
  /** With a status or a body, this is the answer, and the call itself is not done. */
  status?: number;
  body?: unknown;
  /**
   * "hang": nothing is done and no answer comes; "cut": the call is done, but the connection ends in the middle of the
   * answer; "garbage": a page instead of JSON; "twice": the phone's network library sends it a second time, whose answer
   * counts.
   */
  how?: "hang" | "cut" | "garbage" | "twice";
}

export interface LoggedCall {
  method: string;
  path: string;
  /** 0 when no answer was given. */
  status: number;
}

const LONGEST_LOG = 500;
const PATTERN = /^(?:[A-Z]+|\.\*)(?: [\w/:%~.-]*(?:\.\*)?)?$/;

const meets = (wanted: string | undefined, value: string): boolean =>
  wanted?.endsWith(".*") ? value.startsWith(wanted.slice(0, -2)) : value === (wanted ?? value);

export function createFaults() {
  let faults: Fault[] = [];
  const log: LoggedCall[] = [];
  return {
    log,
    /** Throws for an `on` that names no calls. */
    add(fault: Fault) {
      if (!PATTERN.test(fault.on)) throw new Error(`"${fault.on}" names no calls`);
      faults.push({ ...fault });
    },
    clear() {
      faults = [];
    },
    /** The fault that meets this call, counted off. */
    take(method: string, path: string): Fault | undefined {
      const fault = faults.find(({ on }) => {
        const [wantedMethod, wantedPath] = on.split(" ");
        return meets(wantedMethod, method) && meets(wantedPath, path);
      });
      if (fault?.times !== undefined) {
        fault.times -= 1;
        if (fault.times <= 0) faults = faults.filter((other) => other !== fault);
      }
      return fault;
    },
    record(call: LoggedCall) {
      log.push(call);
      if (log.length > LONGEST_LOG) log.shift();
    },
  };
}

export type Faults = ReturnType<typeof createFaults>;
