import { createEmitter } from "@/core/emitter";
import { deliveryOf, isMainlandMobile } from "./addresses";
import { type Told, tellOutcome } from "./outcomeTexts";
import { type Order, pay, subscribeLateOutcomes } from "./pay";
import type { Outcome } from "./settle";
import type { ShopAddress } from "./types";

interface CheckoutState {
  isBusy: boolean;
  /** What came of the order, until the user has seen it. */
  told: Told | null;
}

const IDLE: CheckoutState = { isBusy: false, told: null };
const changes = createEmitter();
let state = IDLE;
/** The order of the payment that was begun last. */
let order: Order | undefined;
/** What a guest was buying when he went to log in. */
let held: Pick<Order, "lines" | "fromCart"> | undefined;

function setState(next: CheckoutState): void {
  state = next;
  changes.emit();
}

const tell = (outcome: Outcome, paid: Order) => setState({ isBusy: false, told: tellOutcome(outcome, paid.method) });

export type CheckoutOrder = Omit<Order, "address"> & { address: ShopAddress | null };

/**
 * The checkout goes on when its screen is closed, and one that opens meanwhile shows it. Answers what the user has to
 * fill in first.
 */
export async function submitOrder(wanted: CheckoutOrder): Promise<"address" | "phone" | undefined> {
  if (state.isBusy) return undefined;
  const { address } = wanted;
  if (!address) return "address";
  if (!isMainlandMobile(address.phone)) return "phone";
  const begun: Order = { ...wanted, address: deliveryOf(address) };
  order = begun;
  setState({ isBusy: true, told: null });
  const outcome = await pay(begun).catch((): Outcome => ({ isPaid: false, error: "unclear" }));
  // Another account may have taken over the phone meanwhile.
  if (order === begun) tell(outcome, begun);
  return undefined;
}

subscribeLateOutcomes((outcome) => {
  if (order && !state.isBusy) tell(outcome, order);
});

/** The login takes all pages away; afterwards the checkout stands there again with the same goods. */
export function holdForLogin({ lines, fromCart }: NonNullable<typeof held>): void {
  held = { lines, fromCart };
}
export function takeHeld(): typeof held {
  const last = held;
  held = undefined;
  return last;
}

export const checkout = {
  get: () => state,
  subscribe: changes.subscribe,
  dismiss: () => setState({ ...state, told: null }),
  forget() {
    order = undefined;
    held = undefined;
    setState(IDLE);
  },
};
