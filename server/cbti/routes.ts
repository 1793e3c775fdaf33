/*
 * Maps the HTTP calls of the sleep programme to handlers that read and write one user's stored
 * plan. Reading the current plan, joining and whatever ofPlan wraps call advance first, so a plan
 * whose weeks are over is seen as completed. ofPlan also turns away calls meant for another plan
 * or round. Diary entries and events are stored under user, plan and round, and a settlement later
 * turns them into new terms. Changes to a running plan go through savePlan, which raises its
 * version, and planFor adds the day and week counted from today.
 */
import { asArray, asFlag, asListOf, asNumber, asOneOf, asRecord } from "@/core/read";
import { civilDayNumber, civilDaysBetween, DAY_MS, HOUR_MS, isCivilDate, rollCivilDays } from "@/core/time";
import { readNightEvent } from "@/features/mind/cbti/api/readRecords";
import type { CbtiDiaryInput, CbtiPlan } from "@/features/mind/cbti/types";
import { credit } from "@/features/user/energy/energyRules";
import {
  assignTrack,
  clampWakeAnchor,
  evaluateScreening,
  scoreEss,
  scoreIsi,
} from "@/features/user/planMode/planEntryRules";
import { serverNow } from "../clock";
import { moveEnergy, readEnergy, userOf } from "../energy";
import { type Answer, type Call, refuse, route, textOf } from "../http";
import type { Store } from "../store";
import { findUser } from "../users";
import { changePlan, devicesIn, endPlan, newPlanId } from "./actions";
import { areUsable, listCapabilities, prove } from "./devices";
import { judgeNight } from "./nights";
import { nightPrefill, nightStatus } from "./nightWatch";
import {
  advance,
  diaryNight,
  diaryOf,
  eventsOf,
  type Member,
  type Programme,
  planFor,
  readMember,
  saveDiary,
  saveEvent,
  saveMember,
  savePlan,
  settledOf,
  todayOf,
} from "./programme";
import { settle } from "./settle";
import { changeWake, listWakeTargets, readWake } from "./wake";

const CONSENT_VERSION = "cbti-consent-2026-09";
const DIARY_ENERGY = 5;

/**
 * Works without a plan too: plan and lastSettlement are null then, while flags, consent and
 * lastExit still come from the member. With a plan, lastSettlement is the one with the latest plan
 * day in the running round.
 */
function current(call: Call): Answer {
  const { store } = call;
  const user = userOf(call);
  const programme = advance(store, user);
  const { consent, lastExit, modeKillSwitch } = readMember(store, user);
  return {
    json: {
      plan: programme && planFor(programme, todayOf(store)),
      flags: { modeKillSwitch, leaveBedPromptsOff: false },
      currentConsentVersion: CONSENT_VERSION,
      consent: consent && { withdrawnAt: consent.withdrawnAt, needsReconsent: false },
      lastExit,
      lastSettlement: programme && (settledOf(store, user, programme.plan).at(-1)?.settlement ?? null),
    },
  };
}

function join(call: Call): Answer {
  const { store, body } = call;
  const user = userOf(call);
  // Whatever programme is still stored counts here, also a paused or completed one; a new plan
  // starts only when there is none.
  const running = advance(store, user);
  // The phone asks again when the first answer was lost.
  if (running) return { json: { plan: planFor(running, todayOf(store)) } };
  const intake = asRecord(body.intake);
  // Missing answers are not refused here: safety becomes an empty record, frequency null, and
  // isAdult holds only for a literal true. evaluateScreening decides what follows from that.
  const outcome = evaluateScreening({
    safety: asRecord(intake?.safety) ?? {},
    isAdult: intake?.isAdult === true,
    frequency: asOneOf(intake?.frequency, ["lt1", "1_2", "gte3"]) ?? null,
  });
  if (outcome.kind === "crisis") return refuse(422, "crisis");
  if (outcome.kind === "not_eligible") return refuse(422, `not_eligible_${outcome.reason}`);
  const consent = asRecord(body.consent);
  // An empty list of items counts as no consent. The screening comes before this, so a user who
  // may not join learns that first.
  if (!consent || !asArray(consent.items)?.length) return refuse(400, "consent_required");
  const devices = devicesIn(call);
  // The last refusal. The member is saved only after it, so a refused call leaves no half-made
  // plan behind.
  if (!areUsable(store, user, devices)) return refuse(409, "device_not_bound_or_duplicate");
  const today = todayOf(store);
  const consentVersion = textOf(consent.version);
  // The track stays null until both baseline questionnaires are in, and settleBaseline chooses it
  // once more from the measured nights. The null baseline fields are filled in there too.
  const plan: Programme["plan"] = {
    ...{ planId: newPlanId(), cycleId: 1, version: 1, startDate: today, status: "baseline", track: null },
    ...{ consentVersion, wakeAnchor: clampWakeAnchor(textOf(body.wakeAnchor)), safetyFlags: outcome.safetyFlags },
    // Only with devices must the server say of each night where its record comes from.
    ...{ factPolicyVersion: devices.length ? 2 : 1, devices, nightPrefs: {} },
    ...{ baselineTibMin: null, baselineSe: null, rebaselineFrom: null },
  };
  // The nights look up their devices in this list by date, not in plan.devices, so its first entry
  // has to begin with the plan.
  const sources = [{ from: today, devices }];
  const programme: Programme = { plan, pauses: [], statusBeforePause: "baseline", staysGentle: false, sources };
  const givenAt = new Date(serverNow(store)).toISOString();
  // Spread into the new record, so that lastExit and modeKillSwitch outlast the change of plan.
  const member = readMember(store, user);
  saveMember(store, user, { ...member, programme, consent: { version: consentVersion, givenAt, withdrawnAt: null } });
  return { json: { plan: planFor(programme, today) } };
}

function withdraw(call: Call): Answer {
  const { store } = call;
  const user = userOf(call);
  endPlan(store, user, "consent_withdrawn", true);
  // Read only after endPlan: the whole record is written back below, and a copy taken earlier
  // would undo what endPlan saved in it. The consent is kept and marked with the time of its
  // withdrawal; where there was none it stays null.
  const member = readMember(store, user);
  const withdrawnAt = new Date(serverNow(store)).toISOString();
  saveMember(store, user, { ...member, consent: member.consent && { ...member.consent, withdrawnAt } });
  return { json: { ok: true } };
}

/** Handles calls that belong to one plan: a phone may still write for a former one. */
const ofPlan =
  (handle: (programme: Programme, call: Call) => Answer) =>
  (call: Call): Answer => {
    const programme = advance(call.store, userOf(call));
    // The scope may stand in the body or in the query, and the body goes first. A part that is in
    // neither is null and is not checked. From the query cycleId comes as text, hence the Number
    // below.
    const { planId = call.query.get("planId"), cycleId = call.query.get("cycleId") } = call.body;
    if (!programme) return refuse(409, "no_plan");
    const { plan } = programme;
    const isOther =
      (planId !== null && planId !== plan.planId) || (cycleId !== null && Number(cycleId) !== plan.cycleId);
    return isOther ? refuse(409, "plan_scope_changed") : handle(programme, call);
  };

/**
 * Last night and the two before it, on the day on which the user wrote it down: it may have been sent much later. Dawn,
 * from which on a night is the last one, comes with the first and goes with the last of the world's time zones.
 */
function isEditable(nightDate: string, writtenAt: number): boolean {
  // For the night of 2025-03-10 dawn is 04:00 UTC on that date. The window opens 14 hours earlier,
  // at 14:00 UTC on 2025-03-09, when it is 04:00 at UTC+14. It closes at 16:00 UTC on 2025-03-13,
  // when it is 04:00 at UTC-12; that moment itself is already outside.
  const dawn = civilDayNumber(nightDate) * DAY_MS + 4 * HOUR_MS;
  return writtenAt >= dawn - 14 * HOUR_MS && writtenAt < dawn + 3 * DAY_MS + 12 * HOUR_MS;
}

/** The first record of a night is rewarded. */
function reward(store: Store, user: string, nightDate: string): number {
  // The key names the user and the night but no plan, so the same night written down again in a
  // later plan earns nothing. removeHealthData does not touch these claims either.
  const key = `${user}:cbti_diary:${nightDate}`;
  if (store.get("claim", key)) return 0;
  store.set("claim", key, true);
  const entry = { type: "earn", amount: DIARY_ENERGY, description: "记下昨晚的睡眠" };
  moveEnergy(store, user, credit(readEnergy(store, user), DIARY_ENERGY), entry);
  return DIARY_ENERGY;
}

function putDiary(programme: Programme, call: Call): Answer {
  const { store, body, params } = call;
  const user = userOf(call);
  const [nightDate = ""] = params;
  const clientUpdatedAt = textOf(body.clientUpdatedAt);
  const writtenAt = Date.parse(clientUpdatedAt);
  if (!isCivilDate(nightDate) || Number.isNaN(writtenAt)) return refuse(400, "invalid_diary");
  // Civil dates compare as text in calendar order, which is why their form is checked first.
  if (nightDate < programme.plan.startDate) return refuse(422, "before_plan_start");
  if (!isEditable(nightDate, writtenAt)) return refuse(422, "outside_edit_window");
  const known = diaryNight(store, user, programme, nightDate);
  const knownAt = Date.parse(known?.clientUpdatedAt ?? "");
  // The phone's own time of writing decides, not the order of arrival. An entry of 08:00 that
  // arrives after one of 08:05 is dropped and answered with the stored one as a conflict. Equal
  // times are the same entry sent again: no conflict, no edit counted and no energy.
  if (known && knownAt >= writtenAt) return { json: { entry: known, conflict: knownAt > writtenAt, energyEarned: 0 } };
  const { planId: _, cycleId: __, ...input } = body;
  const editCount = known ? known.editCount + 1 : 0;
  // The date from the path, the checked time and the count stand after the spread, so fields of
  // the same name in the body cannot replace them. planId and cycleId were taken out above, since
  // the key holds them already.
  const entry = { ...(input as unknown as CbtiDiaryInput), nightDate, clientUpdatedAt, editCount };
  saveDiary(store, user, programme, entry);
  // Reached by edits as well; the claim inside reward is what keeps them at 0 energy.
  return { json: { entry, conflict: false, energyEarned: reward(store, user, nightDate) } };
}

function listNights(programme: Programme, call: Call): Answer {
  const { store, query } = call;
  const { planId, cycleId, startDate } = programme.plan;
  const today = todayOf(store);
  const [from, to] = [query.get("from") ?? startDate, query.get("to") ?? today];
  // Each calendar date from the start to today, both included, with paused dates among them. The
  // query can only narrow this list: a from before the start adds no nights.
  const dates = Array.from({ length: civilDaysBetween(startDate, today) + 1 }, (_, day) =>
    rollCivilDays(startDate, day),
  );
  const nights = dates
    .filter((date) => date >= from && date <= to)
    .map((date) => {
      // core and isIn serve the settlement only and are not part of the answer.
      const { core: _, isIn: __, ...fact } = judgeNight(store, userOf(call), programme, date);
      return fact;
    });
  return { json: { planId, cycleId, nights } };
}

function takeEvents(programme: Programme, call: Call): Answer {
  const events = asListOf(call.body.events, readNightEvent) ?? [];
  // Each event is saved in turn, and one whose eventId is known gives false. If the phone sends
  // three events of which two are stored already, inserted is 1.
  const isNew = events.map((event) => saveEvent(call.store, userOf(call), programme, event));
  return { json: { inserted: isNew.filter(Boolean).length } };
}

function listEvents(programme: Programme, call: Call): Answer {
  const nightDate = call.query.get("nightDate");
  // Without a nightDate in the query the comparison is with null, which leaves the list empty
  // rather than giving all events.
  const events = eventsOf(call.store, userOf(call), programme).filter((event) => event.nightDate === nightDate);
  return { json: { events: events.sort((a, b) => (a.occurredAt < b.occurredAt ? -1 : 1)) } };
}

function runSettlement(call: Call): Answer {
  const { store } = call;
  // settle calls advance itself. The plan may have changed even when settlement is null, for
  // instance when new terms were given up waiting for.
  const [programme, settlement] = settle(store, userOf(call));
  if (!programme) return refuse(409, "no_plan");
  return { json: { plan: planFor(programme, todayOf(store)), settlement } };
}

/** The settlements of the running round, or of an earlier one. */
function listSettlements(call: Call): Answer {
  const { store, query } = call;
  const plan = readMember(store, userOf(call)).programme?.plan;
  // A missing, zero or unreadable number falls back to the running round. With cycleId=1 in a
  // plan's second round the settlements of the first are listed, because both are stored under the
  // same planId.
  const cycleId = Number(query.get("cycleId")) || plan?.cycleId;
  const settled = plan && cycleId ? settledOf(store, userOf(call), { planId: plan.planId, cycleId }) : [];
  return { json: { settlements: settled.map(({ settlement }) => settlement) } };
}

function takeAnswers(programme: Programme, call: Call): Answer {
  const { store, body } = call;
  const kind = asOneOf(body.kind, ["isi", "ess"]);
  const phase = asOneOf(body.phase, ["baseline", "final"]);
  const answers = asListOf(body.answers, asNumber) ?? [];
  // An unknown kind is scored as ess here, which has no effect: the next line refuses it.
  const score = kind === "isi" ? scoreIsi(answers) : scoreEss(answers);
  if (!kind || !phase || score === null) return refuse(400, "invalid_answers");
  const field = `${kind}${phase === "baseline" ? "Baseline" : "Final"}` as const;
  // The new score is laid over the stored ones before they are looked at, so the second of two
  // questionnaires sees both, in whichever order they come.
  const scored = { ...programme.plan, [field]: score };
  const { isiBaseline, essBaseline, isiFinal, essFinal, safetyFlags, status } = scored;
  // A track is assigned only while the plan is still in its baseline. Later baseline answers
  // change the score and leave the running track alone.
  const isTracked = phase === "baseline" && isiBaseline != null && essBaseline != null && status === "baseline";
  const choice = isTracked ? assignTrack({ isi: isiBaseline, ess: essBaseline, safetyFlags }) : null;
  // staysGentle caps the choice: full becomes gentle, other tracks pass as they are. A null choice
  // leaves the track out of the change below.
  const track = choice && (programme.staysGentle && choice.track === "full" ? "gentle" : choice.track);
  const change: Partial<CbtiPlan> = { [field]: score, ...(track && { track }) };
  // Both final scores move a completed plan on to maintenance, in which settle no longer settles
  // anything.
  if (status === "completed" && isiFinal != null && essFinal != null) change.status = "maintenance";
  // Type work more than anything: the day and week are counted anew by planFor and must not be
  // stored, and the round does not change here.
  const { planDay: _, planWeek: __, cycleId: ___, ...kept } = change;
  const next = savePlan(store, userOf(call), programme, kept);
  return { json: { plan: planFor(next, todayOf(store)), assignment: track ? { track } : null } };
}

/** `{"phone": "13800138000", "modeKillSwitch": true, "plan": {"status": "safety_paused"}}` */
function steer({ store, body }: Call): Answer {
  const user = findUser(store, "phone", textOf(body.phone))?.id;
  if (!user) return refuse(404, "not_found");
  const member: Member = readMember(store, user);
  // Saved before the plan below. savePlan reads the member anew and replaces only its programme,
  // so the switch set here survives.
  saveMember(store, user, { ...member, modeKillSwitch: asFlag(body.modeKillSwitch) ?? member.modeKillSwitch });
  const change = asRecord(body.plan) as Partial<Programme["plan"]> | undefined;
  if (change && member.programme) savePlan(store, user, member.programme, change);
  return { json: { member: readMember(store, user) } };
}

/**
 * Handlers that need a plan and its scope are wrapped in ofPlan; the others must cope with a
 * missing programme themselves. The pattern of the diary path captures the date as the first of
 * params, and putDiary checks whether it is a real one.
 */
export const cbtiRoutes = [
  route("GET", "/cbti/plans/current", "user", current),
  route("POST", "/cbti/plans", "user", join),
  route("PATCH", "/cbti/plans/current", "user", changePlan),
  route("POST", "/cbti/consent/withdraw", "user", withdraw),
  route("GET", "/cbti/nights", "user", ofPlan(listNights)),
  route(
    "GET",
    "/cbti/diary",
    "user",
    ofPlan((programme, call) => ({
      json: { entries: diaryOf(call.store, userOf(call), programme) },
    })),
  ),
  route("PUT", "/cbti/diary/([\\d-]+)", "user", ofPlan(putDiary)),
  route("POST", "/cbti/night-events", "user", ofPlan(takeEvents)),
  route("GET", "/cbti/night-events", "user", ofPlan(listEvents)),
  route("POST", "/cbti/settlements", "user", runSettlement),
  route("GET", "/cbti/settlements", "user", listSettlements),
  route("POST", "/cbti/questionnaires", "user", ofPlan(takeAnswers)),
  route("GET", "/cbti/night/status", "user", nightStatus),
  route("GET", "/cbti/night/prefill", "user", nightPrefill),
  route("GET", "/cbti/night/summaries", "user", () => ({ json: { summaries: [] } })),
  route("GET", "/cbti/devices/capabilities", "user", listCapabilities),
  route("GET", "/cbti/wake/candidates", "user", listWakeTargets),
  route("GET", "/cbti/wake", "user", readWake),
  route("PUT", "/cbti/wake", "user", changeWake),
  route("POST", "/_control/cbti", "none", steer),
  route("POST", "/_control/cbti/devices", "none", prove),
];
