import type { DeviceRef } from "./contract/types";
import { sensorDeviceKey } from "./session";

/** The work of linking one device, which may outlive its time limit, its screen and its user. */
export interface Attempt {
  readonly device: DeviceRef;
  /** False once it was voided: from then on it writes nothing and shows nothing. */
  isCurrent(): boolean;
  /** Waits for one step of it; a voided attempt goes no further, whatever still comes of the step. */
  step<T>(work: Promise<T>): Promise<T>;
}

/** What a voided attempt fails with. Nobody is told: the user has long wanted something else. */
export class VoidedAttemptError extends Error {
  constructor() {
    super("voided");
    this.name = "VoidedAttemptError";
  }
}

/** Ends when the user wants another device, or none. */
function newWish() {
  let end = () => {};
  const over = new Promise<void>((resolve) => {
    end = resolve;
  });
  return { over, end };
}

let wish = newWish();
let target: DeviceRef | null = null;

/** For work that nobody asked for: false once the user wants something else than at this moment. */
export function holdWish(): () => boolean {
  const mine = wish;
  return () => mine === wish;
}

/** Voids what is still under way for another device; a second attempt for the same one leaves the first its chance. */
export function beginAttempt(device: DeviceRef): Attempt {
  if (!target || sensorDeviceKey(target) !== sensorDeviceKey(device)) voidAttempts();
  target = device;
  const { over } = wish;
  const isCurrent = holdWish();
  return {
    device,
    isCurrent,
    async step(work) {
      // An SDK may take a minute to fail: who was voided waits no longer.
      await Promise.race([Promise.allSettled([work]), over]);
      if (!isCurrent()) throw new VoidedAttemptError();
      return work;
    },
  };
}

/** At a disconnect, a removal and an account's end. */
export function voidAttempts(): void {
  wish.end();
  wish = newWish();
  target = null;
}

/** The device that was last wanted, whether it is linked yet or not. */
export const currentTarget = (): DeviceRef | null => target;
