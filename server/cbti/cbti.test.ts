/*
 * Plays whole sleep plans through the HTTP API of a server that is started afresh for each test
 * and whose clock is moved by hand. beforeEach signs in and sets the evening of 1 June 2026, so
 * plan day n falls on June n until a pause shifts it. live does the daily work: it moves to each
 * morning, writes the diary through write and calls settle, whose last answer the tests examine.
 * The helpers share server and token, which beforeEach replaces, so tests in this file must run
 * one after another.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { type RunningServer, startServer } from "../app";

const PHONE = "13800138000";
// Keeps the codes that the server prints out of the test output.
vi.spyOn(console, "log").mockImplementation(() => {});
let server: RunningServer;
let token = "";

interface Reply {
  http: number;
  error?: string;
  plan: Record<string, unknown> & { version: number; nightPrefs: object };
  settlement: Record<string, unknown> | null;
  nights: Record<string, unknown>[];
}

/** "POST /path" with what is sent, to what comes back. */
async function call(on: string, body?: unknown): Promise<Reply> {
  const [method, path] = on.split(" ");
  const response = await fetch(`${server.url}${path}`, {
    method,
    headers: { ...(body !== undefined && { "Content-Type": "application/json" }), Authorization: `Bearer ${token}` },
    body: body === undefined ? undefined : JSON.stringify(body),
  });
  // The status is spread last, so no field of the reply can hide it.
  return { ...((await response.json()) as Reply), http: response.status };
}

/**
 * Months count from zero, so 5 is June. Days outside the month roll over: 42 is 12 July and -1 is
 * 30 May.
 */
const dateOf = (day: number) => new Date(Date.UTC(2026, 5, day)).toISOString().slice(0, 10);
/**
 * The time is given at +08:00, so the default is eight in the morning there, which is midnight
 * UTC.
 */
const moveTo = (day: number, time = "08:00") => call("POST /_control/clock", { at: `${dateOf(day)}T${time}:00+08:00` });

beforeEach(async () => {
  server = await startServer({ fixedCode: "246810" });
  await call("POST /auth/sms/send", { phone: PHONE });
  token = ((await call("POST /auth/sms/login", { phone: PHONE, code: "246810" })) as unknown as { token: string })
    .token;
  await moveTo(1, "21:00");
});
afterEach(() => server.close());

const intake = { frequency: "gte3", duration: "gte3m", isAdult: true, safety: {} };
const consent = { version: "v1", items: [{ key: "health_data", checkedAt: "2026-06-01T12:59:00Z" }] };
const joinWith = (more: object = {}) =>
  call("POST /cbti/plans", { intake, consent, wakeAnchor: "07:00", devices: [], ...more });
/**
 * ISI goes first and the reply to ESS is returned, so the caller sees the result with both
 * answered. The default ESS adds up to 5.
 */
const answer = async (isi: number[], ess = [1, 1, 1, 1, 1, 0, 0, 0]) => {
  await call("POST /cbti/questionnaires", { kind: "isi", phase: "baseline", answers: isi });
  return call("POST /cbti/questionnaires", { kind: "ess", phase: "baseline", answers: ess });
};
/**
 * Adds up to 18, which a later test finds again as isiBaseline.
 */
const SEVERE = [3, 3, 3, 3, 2, 2, 2];
/**
 * Reads the plan first because a change must name its current version; an old one would be refused
 * as a conflict.
 */
const act = async (action: string, more: object = {}) => {
  const { plan } = await call("GET /cbti/plans/current");
  return call("PATCH /cbti/plans/current", { action, expectedRevision: plan.version, ...more });
};
/**
 * The day is the morning on which the night ends. The default time of writing is 08:00 at +08:00,
 * the same moment to which live moves the clock.
 */
const write = (day: number, bedTime: string, awake: number, more: object = {}) =>
  call(`PUT /cbti/diary/${dateOf(day)}`, {
    ...{ bedTime, wakeTime: "07:00", solMin: awake, wasoMin: 0, emaMin: 0, sleepiness: 1, special: null },
    ...{ clientUpdatedAt: `${dateOf(day)}T00:00:00.000Z`, ...more },
  });
const settle = () => call("POST /cbti/settlements", { client: null });

/** Every morning's diary, and then what the server makes of it. */
async function live(from: number, to: number, bedTime = "23:00", awake = 120) {
  // Settling once before the loop picks up answers or changes made since the last call.
  let last = await settle();
  for (let day = from; day <= to; day += 1) {
    await moveTo(day);
    await write(day, bedTime, awake);
    last = await settle();
  }
  return last;
}

it.each([
  ["crisis", { safety: { low_mood: true, self_harm: true } }],
  ["not_eligible_age", { isAdult: false }],
  ["not_eligible_frequency", { frequency: "1_2" }],
])("lets nobody in with %s", async (error, more) => {
  expect(await joinWith({ intake: { ...intake, ...more } })).toMatchObject({ http: 422, error });
  // A refusal must leave nothing behind, so no plan may exist afterwards.
  expect((await call("GET /cbti/plans/current")).plan).toBeNull();
});

it("takes a night as long as the diary offered it when it was written, however late it comes", async () => {
  await joinWith();
  // The clock stands on the 20th for all of these, so only the time of writing can decide whether
  // a night is taken.
  await moveTo(20);
  const at = async (night: number, written: string) =>
    (await write(night, "23:00", 20, { clientUpdatedAt: `2026-06-${written}:00+08:00` })).error ?? "taken";
  // At 03:00 last night is still the one before.
  expect([await at(7, "10T03:00"), await at(8, "10T23:59"), await at(10, "10T08:00")]).toEqual(Array(3).fill("taken"));
  // Four days back is too late, and a night still to come is too early.
  expect([await at(6, "10T08:00"), await at(12, "10T08:00")]).toEqual(Array(2).fill("outside_edit_window"));
  expect((await write(-1, "23:00", 20)).error).toBe("before_plan_start");
});

it("waits for the questionnaires, and gives no window to whom it would do harm", async () => {
  await joinWith({ intake: { ...intake, safety: { pregnant: true } } });
  // Seven nights are written by day 8, yet nothing is settled while the questionnaires are open.
  expect(await live(2, 8)).toMatchObject({ plan: { status: "baseline", planDay: 8 }, settlement: null });
  expect(await answer(SEVERE)).toMatchObject({ assignment: { track: "gentle" } });
  expect(await settle()).toMatchObject({
    plan: { status: "active", track: "gentle", activeSinceDay: 8, earliestBedTime: null },
    settlement: { kind: "initial", reason: "gentle_review", planDay: 8 },
  });
  expect(await act("request_full")).toMatchObject({ http: 409, error: "full_track_not_allowed" });
  // The next review comes seven days after the plan became active on day 8, so on day 15.
  expect(await live(9, 15)).toMatchObject({ settlement: { kind: "gentle_review", planDay: 15 } });
});

it("changes track and wake time with the next settlement", async () => {
  await joinWith();
  // Twelve points: moderate.
  await answer([2, 2, 2, 2, 2, 1, 1]);
  await live(2, 7);
  await act("request_full");
  await act("set_wake_anchor", { wakeAnchor: "06:30" });
  expect(await act("set_wake_anchor", { wakeAnchor: "06:00" })).toMatchObject({
    error: "wake_anchor_changed_this_week",
  });
  // The plan became active on day 7, so both requests wait through day 13 and take effect on day
  // 14.
  expect((await live(8, 13)).plan).toMatchObject({ track: "gentle", wakeAnchor: "07:00" });
  // 360 minutes asleep in the first week.
  expect((await live(14, 14)).plan).toMatchObject({
    ...{ track: "full", wakeAnchor: "06:30", prescribedTibMin: 360, earliestBedTime: "00:30", activeSinceDay: 7 },
  });
  expect(await act("switch_gentle", { reason: "user" })).toMatchObject({
    plan: { track: "gentle", earliestBedTime: null },
  });
});

// Each row gives the days paused, the plan right after resuming, and the day and bedtime of the
// next settlement, or null where a new round begins.
it.each([
  [5, { status: "active", planDay: 9, pausedDaysTotal: 5, earliestBedTime: "01:00" }, [14, "01:00"]],
  // Three nights of 375 minutes.
  [10, { status: "active", planDay: 9, earliestBedTime: null }, [12, "00:45"]],
  [15, { status: "baseline", planDay: 1, cycleId: 2 }, null],
] as const)("goes on after a pause of %i days", async (days, resumed, settled) => {
  await joinWith();
  await answer(SEVERE);
  await live(2, 9);
  await act("pause");
  await moveTo(9 + days);
  // Paused days aren't counted: the clock has moved on, but the plan stands on day 9.
  expect((await call("GET /cbti/plans/current")).plan).toMatchObject({ status: "paused", planDay: 9 });
  expect((await act("resume")).plan).toMatchObject(resumed);
  if (!settled) return;
  // Two nights of the first week and five of this one make seven.
  const [day, earliestBedTime] = settled;
  // From 23:30 to 07:00 are 450 minutes, less 75 awake makes 375. Counted back from 07:00 that
  // gives 00:45, the window after ten days; after five days the old 01:00 stays.
  const end = await live(10 + days, day + days, "23:30", 75);
  expect([end.settlement?.planDay, end.plan.earliestBedTime]).toEqual([day, earliestBedTime]);
  // The six weeks stay six.
  expect((await live(day + days + 1, 41 + days, "01:00", 10)).plan).toMatchObject({ status: "active", planDay: 41 });
  // Day 42 comes later by the length of the pause: after 5 days away it falls on 17 July.
  expect((await live(42 + days, 42 + days, "01:00", 10)).plan).toMatchObject({ status: "completed", planDay: 42 });
});

it("measures anew after a long pause, and judges the new window when it was slept by for a week", async () => {
  await joinWith();
  await answer(SEVERE);
  await live(2, 9);
  await act("pause");
  await moveTo(19);
  await act("resume");
  // June 20 to 22 are plan days 10 to 12. The baseline becomes 375 minutes, while the day on which
  // the plan became active stays 7.
  expect((await live(20, 22, "23:30", 75)).plan).toMatchObject({ activeSinceDay: 7, baselineTstMin: 375 });
  await live(23, 31, "00:45", 10);
  const { settlements } = (await call("GET /cbti/settlements")) as unknown as { settlements: Reply["settlement"][] };
  // Day 14 has no settlement, because only nights 13 and 14 were slept by the window set on day
  // 12. The first full week by it ends on day 21, with 365 of 375 minutes asleep.
  expect(settlements.map((settlement) => [settlement?.planDay, settlement?.reason])).toEqual([
    [7, "from_avg_sleep"],
    [12, "from_avg_sleep"],
    [21, "se_high"],
  ]);
});

it("settles every week again that late nights belong to", async () => {
  await joinWith();
  await answer(SEVERE);
  await live(2, 11);
  const windows = async () => {
    const { settlements } = (await call("GET /cbti/settlements")) as unknown as { settlements: Reply["settlement"][] };
    return settlements.map((settlement) => [settlement?.planDay, settlement?.reason, settlement?.earliestBedTime]);
  };
  // Nights 12 to 14 are left out, so the second week has too few and keeps its window at 01:00.
  await live(15, 21, "01:00", 10);
  expect(await windows()).toEqual([
    [7, "from_avg_sleep", "01:00"],
    [14, "insufficient_nights", "01:00"],
    [21, "se_high", "00:30"],
  ]);
  // Written at 09:00 on each day itself, an hour after the default, so these entries are newer
  // than those for nights 8 to 11 and count as written in time.
  for (const day of [8, 9, 10, 11, 12, 13, 14])
    await write(day, "01:00", 10, { clientUpdatedAt: `${dateOf(day)}T01:00:00Z` });
  await settle();
  // Week two now earns half an hour, and week three builds on it: 01:00 becomes 00:30 and then
  // 00:00, or 360, 390 and 420 minutes.
  expect((await windows()).slice(1)).toEqual([
    [14, "se_high", "00:30"],
    [21, "se_high", "00:00"],
  ]);
  expect((await call("GET /cbti/plans/current")).plan).toMatchObject({
    prescribedTibMin: 420,
    earliestBedTime: "00:00",
  });
});

it("ends after six weeks, and begins anew when the nights get worse", async () => {
  await joinWith();
  await answer(SEVERE);
  await live(2, 7);
  // Starting from 360 minutes, the settlements on days 14, 21, 28 and 35 add 30 each, which makes
  // 480.
  expect((await live(8, 41, "01:00", 10)).plan).toMatchObject({ status: "active", planWeek: 6, prescribedTibMin: 480 });
  expect((await live(42, 42, "01:00", 10)).plan).toMatchObject({ status: "completed", planDay: 42 });
  for (const [kind, length] of [
    ["isi", 7],
    ["ess", 8],
  ] as const) {
    // All ones give 7 points for ISI. The final answers take the plan from completed to
    // maintenance.
    await call("POST /cbti/questionnaires", { kind, phase: "final", answers: Array(length).fill(1) });
  }
  expect((await call("GET /cbti/plans/current")).plan).toMatchObject({
    status: "maintenance",
    isiBaseline: 18,
    isiFinal: 7,
  });
  expect((await act("relapse_restart")).plan).toMatchObject({
    status: "baseline",
    cycleId: 2,
    planDay: 1,
    isiBaseline: null,
  });
});

it("counts the nights of a bed only when they are proved, and otherwise the diary's", async () => {
  for (const sn of ["SN000001", "SN000002"]) await call("POST /iot/devices/bind", { sn, productKey: "qel_ib" });
  const devices = [
    { kind: "qel_ib", id: "SN000001" },
    { kind: "qel_ib", id: "SN000002" },
  ];
  // The first bed is listed twice, which is refused although it is bound.
  expect((await joinWith({ devices: [...devices, devices[0]] })).error).toBe("device_not_bound_or_duplicate");
  expect((await joinWith({ devices })).plan).toMatchObject({ factPolicyVersion: 2 });
  await live(2, 3);
  const facts = async () =>
    (await call("GET /cbti/nights")).nights.map(({ mode, state, reason }) => [mode, state, reason]);
  // Night 1 waits because no diary was written for the day of joining. The beds aren't proved yet,
  // so the diary counts for the others.
  expect(await facts()).toEqual([
    ["diary", "waiting", "missing_diary"],
    ["diary", "included", null],
    ["diary", "included", null],
  ]);
  // This happens on June 3, so night 4 is the first with the new source, and the proof begins on
  // the same date.
  await act("update_devices", { devices: [{ ...devices[0], role: "primary_sleep" }, devices[1]] });
  await call("POST /_control/cbti/devices", { device: "SN000001", verified: ["settlementSummary"], since: dateOf(4) });
  await moveTo(4);
  // The diary still matters for a night of the bed: "sick" excludes night 4, while night 5 counts
  // without any diary.
  await write(4, "01:00", 0, { special: "sick" });
  await moveTo(5);
  expect((await facts()).slice(2)).toEqual([
    ["diary", "included", null],
    ["device", "excluded", "special_night"],
    ["device", "included", null],
  ]);
  // The numbers agree with each other: 487 minutes in bed less 17 and 10 awake leave 460 asleep.
  expect((await call("GET /cbti/nights")).nights.at(-1)).toMatchObject({
    metrics: { tibMin: 487, tstMin: 460, solMin: 17, wasoMin: 10 },
    source: { kind: "qel_ib", role: "primary_sleep" },
  });
  await call("POST /_control/beds", { sn: "SN000001", sleeps: false });
  // Without the bed's record the night waits for it and doesn't fall back to the diary.
  expect((await facts()).at(-1)).toEqual(["device", "waiting", "awaiting_sync"]);
});
