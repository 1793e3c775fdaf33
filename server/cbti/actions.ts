/*
 * Carries out what a member asks of his sleep plan, such as a pause, another track, new devices or
 * a restart. changePlan takes the programme from advance, compares its version with the revision
 * the client saw, and looks the action up in ACTIONS. An action saves nothing itself: it returns
 * the fields to change or the name of an error, and changePlan passes the first to savePlan and
 * turns the second into a refusal. Exit has a path of its own through endPlan, because it drops
 * the programme instead of changing it.
 */
import { randomUUID } from "node:crypto";
import { asArray, asFlag, asRecord, asText } from "@/core/read";
import { civilDaysBetween, rollCivilDays } from "@/core/time";
import type { CbtiDeviceRef } from "@/features/mind/cbti/types";
import { resumeRule } from "@/features/user/planMode/planCalendar";
import { canRequestFullTrack, clampWakeAnchor } from "@/features/user/planMode/planEntryRules";
import { BASELINE_MAX_DAYS } from "@/features/user/planMode/planRules";
import { type Answer, type Call, refuse, textOf } from "../http";
import type { Store } from "../store";
import { areUsable } from "./devices";
import {
  advance,
  type Programme,
  planDayOn,
  planFor,
  readMember,
  removeHealthData,
  saveMember,
  savePlan,
  todayOf,
} from "./programme";

type Plan = Programme["plan"];
/**
 * The two parts are kept apart because changePlan spreads the programme's over the old programme
 * and hands the plan's to savePlan.
 */
type Change = { plan: Partial<Plan>; programme?: Partial<Omit<Programme, "plan">> };
/** What the action changes, or why it can't. */
type Action = (programme: Programme, call: Call, today: string) => Change | string;

/**
 * Both halves of the sleep window are cleared together, wherever a plan starts over or goes to the
 * gentle track.
 */
const NO_WINDOW = { prescribedTibMin: null, earliestBedTime: null };

/** One more round, from its first day on. */
function newRound({ plan }: Programme, today: string, change: Partial<Plan> = {}): Change {
  const { planId, devices } = plan;
  return {
    plan: {
      ...{ planId, startDate: today, cycleId: plan.cycleId + 1, status: "baseline", track: null, ...NO_WINDOW },
      ...{ activeSinceDay: null, pendingTrack: null, rebaselineFrom: null, isiFinal: null, essFinal: null },
      ...{ baselineBedTime: null, baselineTstMin: null, baselineTibMin: null, baselineSe: null },
      ...change,
    },
    programme: { pauses: [], staysGentle: false, sources: [{ from: today, devices }] },
  };
}

function resume(programme: Programme, today: string): Change {
  const { plan, pauses, statusBeforePause: status } = programme;
  const pause = pauses.at(-1);
  // The days away decide: in the tests 5 days just go on, 10 measure anew and 15 begin a new
  // round. Without a pause on record it counts 0 days.
  const rule = resumeRule(pause ? civilDaysBetween(pause.from, today) : 0);
  if (rule === "expired") return newRound(programme, today);
  // Only the last pause is closed; earlier ones keep their own end.
  const ended = pauses.map((item) => (item === pause ? { ...item, to: today } : item));
  // Only an active plan on the full track has a bedtime that a long pause can make stale. The
  // status comes from before the pause, as the plan itself says "paused" by now.
  const isNarrow = status === "active" && plan.track === "full";
  const change = rule === "rebaseline_3" && isNarrow ? { rebaselineFrom: today, earliestBedTime: null } : {};
  return { plan: { status, ...change }, programme: { pauses: ended } };
}

const runs = ({ plan: { status } }: Programme) => status === "baseline" || status === "active";
const isOpen = (programme: Programme) => runs(programme) || programme.plan.status === "paused";

const ACTIONS: Readonly<Record<string, Action>> = {
  pause(programme, _, today) {
    if (!runs(programme)) return "invalid_state";
    const { status } = programme.plan;
    const pauses = [...programme.pauses, { from: today, to: null }];
    // The cast holds because runs has let only these two through. resume puts the saved status
    // back.
    return { plan: { status: "paused" }, programme: { pauses, statusBeforePause: status as "baseline" | "active" } };
  },
  resume: (programme, _, today) => (programme.plan.status === "paused" ? resume(programme, today) : "invalid_state"),
  safety_resume(programme) {
    const { status, activeSinceDay, track } = programme.plan;
    if (status !== "safety_paused") return "invalid_state";
    // A round that had already become active goes on as active; otherwise it is still measuring
    // its baseline.
    const next = activeSinceDay ? "active" : "baseline";
    // A track that was never assigned stays null, and any other becomes gentle.
    return { plan: { status: next, track: track && "gentle", ...NO_WINDOW }, programme: { staysGentle: true } };
  },
  switch_gentle(programme) {
    if (!runs(programme) || programme.plan.track !== "full") return "invalid_state";
    // A waiting request for the full track is dropped too, or it would undo this choice.
    return { plan: { track: "gentle", pendingTrack: null, ...NO_WINDOW }, programme: { staysGentle: true } };
  },
  request_full(programme) {
    const { status, track, safetyFlags, essBaseline, isiBaseline } = programme.plan;
    if (status !== "active" || track !== "gentle") return "invalid_state";
    const isAllowed = canRequestFullTrack({ safetyFlags, ess: essBaseline, isi: isiBaseline });
    // The request only waits in pendingTrack; the track itself stays gentle until a later
    // settlement.
    return isAllowed ? { plan: { pendingTrack: "full" }, programme: { staysGentle: false } } : "full_track_not_allowed";
  },
  set_wake_anchor(programme, { body }) {
    if (!isOpen(programme)) return "invalid_state";
    // A second change is refused while the first still waits: after 06:30 has been asked for,
    // 06:00 must wait for the settlement.
    if (programme.plan.pendingWakeAnchor) return "wake_anchor_changed_this_week";
    return { plan: { pendingWakeAnchor: clampWakeAnchor(textOf(body.wakeAnchor)) } };
  },
  update_night_prefs(programme, { body }) {
    const { nightPrefs } = programme.plan;
    // The defaults step in only for undefined, so a false that was sent stays false and a flag
    // left out keeps its old value.
    const { promptsOff = nightPrefs.promptsOff, soundAllowed = nightPrefs.soundAllowed } = {
      promptsOff: asFlag(body.promptsOff),
      soundAllowed: asFlag(body.soundAllowed),
    };
    return { plan: { nightPrefs: { ...nightPrefs, promptsOff, soundAllowed } } };
  },
  update_devices(programme, call, today) {
    const devices = devicesIn(call);
    if (!areUsable(call.store, call.subject?.sub ?? "", devices)) return "device_not_bound_or_duplicate";
    // Tonight's record has the new devices as its source; nights before it keep theirs.
    const sources = [...programme.sources.filter(({ from }) => from <= today), { from: tomorrowOf(today), devices }];
    // Taking all devices away doesn't lower the version again.
    const factPolicyVersion = devices.length ? 2 : programme.plan.factPolicyVersion;
    return { plan: { devices, factPolicyVersion }, programme: { sources } };
  },
  relapse_restart(programme, _, today) {
    const { status } = programme.plan;
    if (status !== "maintenance" && status !== "completed") return "invalid_state";
    // Both questionnaires must be answered again after a relapse, unlike in restart_baseline,
    // which keeps the answers.
    return newRound(programme, today, { isiBaseline: null, essBaseline: null });
  },
  restart_baseline(programme, _, today) {
    const isStuck = programme.plan.status === "baseline" && planDayOn(programme, today) >= BASELINE_MAX_DAYS;
    return isStuck ? newRound(programme, today) : "invalid_state";
  },
};

/**
 * ACTIONS names this above its definition, which works because the actions run only once the
 * module has loaded.
 */
const tomorrowOf = (today: string) => rollCivilDays(today, 1);

/**
 * An entry without an id or a kind is dropped silently, and a body without a list gives no
 * devices. Other fields pass unchecked.
 */
export const devicesIn = ({ body }: Call): CbtiDeviceRef[] =>
  (asArray(body.devices) ?? []).flatMap((item) => {
    const device = asRecord(item);
    return asText(device?.id) && asText(device?.kind) ? [device as unknown as CbtiDeviceRef] : [];
  });

/** The plan is over; when he takes back his consent, what it recorded goes too. */
export function endPlan(store: Store, user: string, reason: string, withData: boolean): void {
  const member = readMember(store, user);
  // Someone with no plan keeps the record of his earlier exit, so ending twice doesn't overwrite
  // the reason.
  const lastExit = member.programme ? { exitedOn: todayOf(store), reason } : member.lastExit;
  if (withData) removeHealthData(store, user);
  saveMember(store, user, { ...member, programme: null, lastExit });
}

export function changePlan(call: Call): Answer {
  const { store, body, subject } = call;
  const user = subject?.sub ?? "";
  const programme = advance(store, user);
  const today = todayOf(store);
  if (!programme) return refuse(409, "no_plan");
  if (body.expectedRevision !== programme.plan.version) return refuse(409, "revision_conflict");
  const name = textOf(body.action);
  if (name === "exit") {
    endPlan(store, user, textOf(body.reason), false);
    const { plan } = programme;
    // The stored programme is gone by now, so the answer is built from the copy in hand, marked as
    // exited and one version on.
    return {
      json: { plan: planFor({ ...programme, plan: { ...plan, status: "exited", version: plan.version + 1 } }, today) },
    };
  }
  const change = ACTIONS[name]?.(programme, call, today) ?? "invalid_action";
  // An unknown action is a bad request; the other errors mean that the plan's state or the devices
  // stand in the way.
  if (typeof change === "string") return refuse(change === "invalid_action" ? 400 : 409, change);
  const next = savePlan(store, user, { ...programme, ...change.programme }, change.plan);
  return { json: { plan: planFor(next, today) } };
}

export const newPlanId = (): string => `plan-${randomUUID().slice(0, 8)}`;
