/*
 * Shows a user which of his beds can wake him, reads the alarm he holds, and turns it on or off.
 * The store holds one alarm for each user under "cbtiWake", and changeWake writes it whole.
 * Nothing here waits for a bed: the alarm's status is worked out at each read from the time since
 * its last change. To turn it on, a caller sends back the configHash that listWakeTargets gave
 * him.
 */
import { serverNow } from "../clock";
import { type Answer, type Call, refuse } from "../http";
import type { Bed } from "../iot/bed";
import { isProved } from "./devices";
import { advance } from "./programme";

/** The morning alarm that a bed keeps by itself. */
interface Alarm {
  id: string;
  version: number;
  enabled: boolean;
  wakeAnchor: string;
  /**
   * Server time of the last change, from which statusOf counts its steps.
   */
  changedAt: number;
  /** The alarm's bed was off, and has not heard of it. */
  isLost: boolean;
}

const STEP_MS = 5000;
const ABILITIES = ["recurringWake", "wakeReadback", "wakeRevoke"];
const beds = ({ store, subject }: Call) =>
  store
    .list<Bed>("bed")
    .map(({ value }) => value)
    .filter(({ owner }) => owner === subject?.sub);
/**
 * Bed "A1" with settings {} gives "A1:2", as the JSON is two characters long. listWakeTargets and
 * changeWake must both take it from here, or no takeover could be confirmed.
 */
const hashOf = ({ sn, settings }: Bed) => `${sn}:${JSON.stringify(settings).length}`;

/**
 * A bed needs proof of all three abilities to be listed. One that is off is listed without a
 * configHash.
 */
export function listWakeTargets(call: Call): Answer {
  const able = beds(call).filter(({ sn, productKey }) =>
    ABILITIES.every((ability) => isProved(call.store, { kind: productKey, id: sn }, ability)),
  );
  const candidates = able.map((bed) => ({
    state: "verified",
    target: { productKey: bed.productKey, deviceId: bed.sn, side: 0 },
    firmwareVersion: "1.0.0",
    ...(bed.isOn && { configHash: hashOf(bed) }),
  }));
  return { json: { candidates } };
}

/** How far the alarm is: it goes to the bed, which then says that it has it. */
function statusOf({ enabled, changedAt, isLost }: Alarm, now: number): string {
  const steps = enabled ? ["pending_publish", "awaiting_readback", "confirmed"] : ["pending_revoke", "revoked"];
  // Turned on 7 s ago gives step 1, "awaiting_readback"; 12 s gives step 2, "confirmed", where it
  // stays. A lost alarm is held at step 0. If the clock was moved back before changedAt, the step
  // is negative and the status "unknown".
  const step = Math.floor((now - changedAt) / STEP_MS);
  return steps[Math.min(step, isLost ? 0 : steps.length - 1)] ?? "unknown";
}

const shown = (call: Call, alarm: Alarm) => ({
  ...{ id: alarm.id, version: alarm.version, enabled: alarm.enabled, needsManualCheck: alarm.isLost },
  status: statusOf(alarm, serverNow(call.store)),
});
const alarmOf = ({ store, subject }: Call) => store.get<Alarm>("cbtiWake", subject?.sub ?? "");

export function readWake(call: Call): Answer {
  const alarm = alarmOf(call);
  return { json: alarm ? shown(call, alarm) : null };
}

export function changeWake(call: Call): Answer {
  const { store, body, subject } = call;
  const user = subject?.sub ?? "";
  const plan = advance(store, user)?.plan;
  const held = alarmOf(call);
  if (!plan || body.planId !== plan.planId || body.cycleId !== plan.cycleId) return refuse(409, "plan_scope_changed");
  // With no alarm held, the right side is undefined, so a first call must leave
  // expectedScheduleVersion out; null would conflict.
  const isKnown = body.expectedRevision === plan.version && body.expectedScheduleVersion === held?.version;
  if (!isKnown) return refuse(409, "revision_conflict");
  const target = body.target as { deviceId?: string } | undefined;
  const bed = beds(call).find(({ sn }) => sn === target?.deviceId);
  // These checks are for turning on; turning off needs no target.
  if (body.enabled) {
    if (!bed || !isProved(store, { kind: bed.productKey, id: bed.sn }, "recurringWake")) {
      return refuse(409, "hardware_wake_not_enabled");
    }
    if (!bed.isOn) return refuse(409, "fresh_configuration_required");
    const isAgreed = body.takeoverConfirmed === true && body.expectedDeviceConfigHash === hashOf(bed);
    if (!isAgreed) return refuse(409, "wake_takeover_confirmation_required");
  }
  // The id outlives later plans, while the version goes up by one with each change. Turning off
  // while none of the user's beds is on makes the alarm lost, so it stays at "pending_revoke".
  const alarm: Alarm = {
    id: held?.id ?? `wake-${plan.planId}`,
    version: (held?.version ?? 0) + 1,
    enabled: body.enabled === true,
    wakeAnchor: plan.wakeAnchor,
    changedAt: serverNow(store),
    isLost: !body.enabled && !beds(call).some(({ isOn }) => isOn),
  };
  store.set("cbtiWake", user, alarm);
  return { json: shown(call, alarm) };
}
