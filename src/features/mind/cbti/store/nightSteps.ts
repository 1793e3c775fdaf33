import { getCbtiStateSync } from "./state";

const STEPS: readonly string[] = ["leave_bed", "return_bed"];

/** The last step out of bed or back again, as a button has just told it: the server may not know of that yet. */
export function lastStepOnItsWay(nightDate: string): string | undefined {
  const events = getCbtiStateSync().outbox.flatMap((item) => (item.type === "events" ? item.events : []));
  return events.findLast((event) => event.nightDate === nightDate && STEPS.includes(event.kind))?.kind;
}
