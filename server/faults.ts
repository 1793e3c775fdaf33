import type { IncomingMessage } from "node:http";

/** How an endpoint is told to misbehave: half of the app's care is for this. */
export interface Fault {
  /** "PUT /sync/profile"; the path may be a regular expression. */
  on: string;
  /** How many calls it meets; all until it is cleared when left out. */
  times?: number;
  delayMs?: number;
  status?: number;
  body?: unknown;
  /** "hang": no answer at all; "cut": the connection ends in the middle; "garbage": no JSON. */
  how?: "hang" | "cut" | "garbage";
}

export interface LoggedCall {
  method: string;
  path: string;
  status: number;
}

export function createFaults() {
  let faults: Fault[] = [];
  const log: LoggedCall[] = [];
  return {
    log,
    add: (fault: Fault) => void faults.push({ ...fault }),
    clear() {
      faults = [];
    },
    /** The fault that meets this call, counted off. */
    take({ method }: IncomingMessage, path: string): Fault | undefined {
      const fault = faults.find(({ on }) => new RegExp(`^${on}$`).test(`${method} ${path}`));
      if (fault?.times !== undefined) {
        fault.times -= 1;
        if (fault.times <= 0) faults = faults.filter((other) => other !== fault);
      }
      return fault;
    },
    record(call: LoggedCall) {
      log.push(call);
      if (log.length > 500) log.shift();
    },
  };
}

export type Faults = ReturnType<typeof createFaults>;
