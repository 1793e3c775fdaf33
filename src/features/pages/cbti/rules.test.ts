/*
 * Checks the rules that decide what the programme opens, as pure calls with no server and no
 * running clock. The cases start from one plan that `currentWith` varies, and `planModeFromState`
 * derives the mode from the same record, so a changed plan acts on both inputs. Three tables
 * follow the ways in: what opens by itself, what a request leads to, and where a tapped notice
 * goes. The last test asks whether a notice of the night still holds.
 */
import { expect, it } from "vitest";
import type { CbtiCurrent, CbtiNightStatus, CbtiPlan, CbtiState } from "@/features/mind/cbti/types";
import { planModeFromState } from "@/features/user/planMode/planPolicy";
import { duePrompt } from "./autoPrompts";
import { isCbtiNotification, isCurrentCbtiNightNotice, resolveCbtiNotificationIntent } from "./noticeTargets";
import { surfaceFor } from "./surfaces";

/**
 * Day 9 of a plan begun on 06-01 is 06-09, the date around which the cases are set. Its window
 * runs from 00:30 to 07:00, so the night's bed time falls after midnight. Both baseline scores are
 * filled in, which some cases below depend on.
 */
const PLAN: CbtiPlan = {
  ...{ planId: "p1", cycleId: 1, version: 3, startDate: "2026-06-01", status: "active", track: "full" },
  ...{ planDay: 9, planWeek: 2, wakeAnchor: "07:00", earliestBedTime: "00:30", consentVersion: "1" },
  ...{ safetyFlags: [], nightPrefs: {}, devices: [], isiBaseline: 16, essBaseline: 4 },
};
/**
 * A null plan stays null, while `{}` gives the base plan unchanged. `more` is spread last, so a
 * `flags` given there replaces the whole object, not single switches.
 */
const currentWith = (plan: Partial<CbtiPlan> | null, more: Partial<CbtiCurrent> = {}): CbtiCurrent => ({
  plan: plan && { ...PLAN, ...plan },
  ...{ flags: { modeKillSwitch: false, leaveBedPromptsOff: false }, currentConsentVersion: "1", consent: null },
  ...{ lastExit: null, lastSettlement: null, ...more },
});
/**
 * Takes month, day and minute, as in `06-09T07:05`. The fixed offset makes the text name the same
 * instant whatever the time zone of the machine.
 */
const at = (text: string) => Date.parse(`2026-${text}:00+08:00`);

interface Case {
  plan?: Partial<CbtiPlan> | null;
  lastNight?: string;
  diary?: string[];
  fact?: "diary" | "device";
  promptedOn?: string;
  hasLeftNight?: boolean;
}
/**
 * `lastNight` defaults to the calendar date of `time`: `06-09T07:05` gives `2026-06-09`. A case
 * shortly after midnight whose night is still the earlier one has to pass it. A given `fact` is
 * filed under 2026-06-09, whatever the time.
 */
function promptAt(time: string, { plan = {}, lastNight, ...more }: Case = {}) {
  const current = currentWith(plan);
  const state = {
    current,
    diary: (more.diary ?? []).map((nightDate) => ({ nightDate })),
    nightFacts: more.fact ? [{ nightDate: "2026-06-09", mode: more.fact }] : [],
    ui: { diaryPromptedOn: more.promptedOn ?? null },
  } as unknown as CbtiState;
  const mode = planModeFromState(current);
  const { hasLeftNight } = more;
  return duePrompt({ state, mode, now: at(time), lastNight: lastNight ?? `2026-${time.slice(0, 5)}`, hasLeftNight });
}

// Null means that nothing opens. With a bed time of 00:30, 00:10 gives null and 00:30 gives the
// night. Once the night screen was left, three o'clock gives nothing, but 06:00, an hour before
// the wake time, gives the diary. A baseline week starts at 23:00 unless it has its own bed time.
// Under `factPolicyVersion` 2 the diary waits until the night is judged, and is asked for when the
// fact says `diary`, not `device`.
it.each<[string, string, Case, "night" | "diary" | null]>([
  ["in the morning", "06-09T07:05", {}, "diary"],
  ["in the evening, half an hour before bed", "06-09T22:30", { diary: ["2026-06-09"] }, null],
  ["in the window, before its bed time", "06-10T00:10", { lastNight: "2026-06-09" }, null],
  ["from the bed time on", "06-10T00:30", {}, "night"],
  ["at three", "06-10T03:00", {}, "night"],
  ["at three, after the night screen", "06-10T03:00", { hasLeftNight: true }, null],
  ["in the window's last hour, after the night screen", "06-10T06:00", { hasLeftNight: true }, "diary"],
  ["in the baseline week, before its bed time", "06-09T22:30", { plan: { status: "baseline", track: null } }, null],
  ["in the baseline week, from 23:00 on", "06-09T23:00", { plan: { status: "baseline", track: null } }, "night"],
  [
    "by the baseline's own bed time",
    "06-09T22:30",
    { plan: { status: "baseline", baselineBedTime: "22:15" } },
    "night",
  ],
  ["at four after a window that ended", "06-09T04:30", { plan: { wakeAnchor: "04:00" } }, null],
  ["with last night's diary", "06-09T07:05", { diary: ["2026-06-09"] }, null],
  ["a second time on one day", "06-09T12:00", { promptedOn: "2026-06-09" }, null],
  ["for a night before the plan", "06-09T07:05", { plan: { startDate: "2026-06-10" } }, null],
  ["in a pause", "06-09T07:05", { plan: { status: "paused" } }, null],
  ["in the plan's last phase", "06-09T07:05", { plan: { status: "maintenance" } }, null],
  ["a device's night", "06-09T07:05", { plan: { factPolicyVersion: 2 }, fact: "device" }, null],
  ["a night that no device counts", "06-09T07:05", { plan: { factPolicyVersion: 2 }, fact: "diary" }, "diary"],
  ["a night not yet judged", "06-09T07:05", { plan: { factPolicyVersion: 2 } }, null],
  ["switched off", "06-09T07:05", { plan: { modeDisabled: true } }, null],
  ["without a plan", "06-09T07:05", { plan: null }, null],
])("what opens by itself: %s", (_when, time, moment, expected) => {
  expect(promptAt(time, moment)).toBe(expected);
});

/**
 * `surfaceFor` looks at `withdrawnAt` alone here: a consent that is not withdrawn sends `entry` to
 * the plan's page even without a plan.
 */
const CONSENT = { consent: { withdrawnAt: null, needsReconsent: false } };
const OFF = { flags: { modeKillSwitch: true, leaveBedPromptsOff: false } };
// An exited plan counts as none, so with the same consent `join` still leads to joining, where
// `entry` leads to the plan's page. The switch is asked before either of them.
it.each([
  ["joining", { kind: "entry" }, currentWith(null), "join"],
  ["a new user", { kind: "manage" }, null, "join"],
  ["a plan's page", { kind: "join" }, currentWith({}), "manage"],
  ["a consent without a plan", { kind: "entry" }, currentWith(null, CONSENT), "manage"],
  ["an invitation after an exit", { kind: "join" }, currentWith({ status: "exited" }, CONSENT), "join"],
  ["a programme that is switched off", { kind: "join" }, currentWith(null, OFF), "manage"],
  ["the diary in a pause", { kind: "diary" }, currentWith({ status: "paused" }), "diary"],
  ["the diary without a plan", { kind: "diary" }, currentWith(null), undefined],
  ["the review", { kind: "review" }, currentWith({}), "review"],
] as const)("leads to %s", (_what, intent, current, expected) => {
  // A null surface becomes undefined through `?.`, which is why the table expects undefined for
  // the diary without a plan.
  expect(surfaceFor(intent, current, planModeFromState(current))?.name).toBe(expected);
});

it("asks the questions that are due", () => {
  const phaseOf = (plan: Partial<CbtiPlan>) => {
    const current = currentWith(plan);
    return surfaceFor({ kind: "questionnaire" }, current, planModeFromState(current));
  };
  // The completed plan gets the final questions because the base plan has an `isiBaseline` of 16.
  // Without that score `surfaceFor` would still answer `baseline`, as there would be nothing to
  // compare with.
  expect([phaseOf({ status: "baseline" }), phaseOf({ status: "completed" })]).toMatchObject([
    { phase: "baseline" },
    { phase: "final" },
  ]);
});

const NOTICE = { action: "cbti", planId: "p1", cycleId: 1, expiresAt: at("06-10T08:00") };
/**
 * Notices come in two shapes: this one has `kind` and `date`, while the push below has `type` and
 * `nightDate`. The resolver has to read both.
 */
const DIARY = { ...NOTICE, kind: "cbtiDiary", date: "2026-06-09" };
const OUT = { type: "cbti_leave_bed_prompt", nightDate: "2026-06-10", eventId: "e1" };
// An object is the target to open, a word is the kind of the answer. `home` is where a notice goes
// that no longer fits: 08:01 is past the expiry at 08:00, and a `cycleId` of null does not match
// round 1. The questionnaire goes home because both baseline scores are already there.
it.each<[string, object, string, Partial<CbtiPlan>, unknown]>([
  ["this morning's diary", DIARY, "06-09T08:20", {}, { kind: "diary", nightDate: "2026-06-09" }],
  ["the same after midnight", DIARY, "06-10T00:20", {}, { kind: "diary", nightDate: "2026-06-09" }],
  ["a diary after its time", DIARY, "06-10T08:01", {}, "home"],
  ["a diary of four nights ago", { ...DIARY, date: "2026-06-06" }, "06-09T08:20", {}, "home"],
  ["another plan", { ...DIARY, planId: "p0" }, "06-09T08:20", {}, "home"],
  ["another round", { ...DIARY, cycleId: null }, "06-09T08:20", {}, "home"],
  ["a pause", DIARY, "06-09T08:20", { status: "paused" }, "home"],
  ["answered questions", { ...NOTICE, kind: "cbtiQuestionnaire" }, "06-09T10:00", { status: "baseline" }, "home"],
  [
    "a push, whose values are texts",
    { ...NOTICE, ...OUT, expiresAt: `${NOTICE.expiresAt}` },
    "06-10T03:00",
    {},
    "night",
  ],
  ["a push of last night", { ...NOTICE, ...OUT }, "06-09T03:00", {}, "home"],
  ["a device", { ...NOTICE, type: "cbti_device_check" }, "06-10T03:00", {}, "devices"],
  ["the way to bed", { ...NOTICE, kind: "cbtiBedtime" }, "06-10T00:00", {}, "home"],
])("a tapped notice: %s", (_what, data, time, plan, expected) => {
  const found = resolveCbtiNotificationIntent(data as Record<string, unknown>, { ...PLAN, ...plan }, at(time));
  expect(found.kind === "open" ? found.target : found.kind).toEqual(expected);
  // Notices that lead home must be recognised as well: being out of date does not make them
  // somebody else's.
  expect(isCbtiNotification(data as Record<string, unknown>)).toBe(true);
});

it("follows a notice of the night only while the bed still sees it", () => {
  const notice = { kind: "night", nightDate: "2026-06-10", eventId: "e1", expiresAt: at("06-10T03:10") } as const;
  const status: CbtiNightStatus = {
    ...{ nightDate: "2026-06-10", inWindow: true, promptsEnabled: true, shadow: false, state: "in_bed" },
    ...{ userOutByButton: false, source: { fresh: true, tier: "bed" }, prompt: { eventId: "e1" } },
  };
  // Changes one thing at a time against a status that fits the notice in night and event, so a
  // refusal can come from that change alone.
  const holds = (changes: Partial<CbtiNightStatus> = {}, time = "06-10T03:00") =>
    isCurrentCbtiNightNotice(notice, { ...status, ...changes }, at(time));
  expect(holds()).toBe(true);
  // The expiry itself is already too late: at 03:10 a notice that expires at 03:10 no longer
  // holds.
  expect([holds({ userOutByButton: true }), holds({ prompt: null }), holds({}, "06-10T03:10")]).not.toContain(true);
});
