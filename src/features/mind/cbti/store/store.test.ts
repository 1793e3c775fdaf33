/*
 * Runs the phone's side of the programme against a server started in the same process, and checks
 * what survives failed calls, full queues, broken storage and changes of user. Each test gets a
 * new server and a clock that stands at 07:30 on 8 June until the test moves it. A test opens one
 * or more phones on that server, plants faults in the server's answers or in the phone's hardware,
 * and then looks at the phone's state, the server's store or its log of calls. A phone opened with
 * another's disk begins from what that one had stored.
 */
import { type RunningServer, startServer } from "@server/app";
import { JOIN, night } from "@tests/kits/cbtiNights";
import { ANNA, BEN, openPhone as open, wake } from "@tests/kits/cbtiPhone";
import { CODE, type Disk } from "@tests/phones";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";

for (const level of ["warn", "info", "log"] as const) vi.spyOn(console, level).mockImplementation(() => {});

let server: RunningServer;
const openPhone = (number = ANNA, disk?: Disk) => open(server, number, disk);
/**
 * Needs the exact method and path. Calls that met a planted fault count too, which the test of
 * repeated changes relies on.
 */
const calls = (on: string) => server.faults.log.filter(({ method, path }) => `${method} ${path}` === on).length;

beforeEach(async () => {
  // Only Date is faked: timers still run for real, so calls and planted delays finish by
  // themselves, while pauses measured by the clock pass only when a test moves it.
  vi.useFakeTimers({ toFake: ["Date"] });
  wake("06-08T07:30");
  server = await startServer({ fixedCode: CODE });
});
afterEach(async () => {
  vi.useRealTimers();
  await server.close();
});

async function openMember() {
  const phone = await openPhone();
  await phone.joinCbti(JOIN);
  // The calls that joining set off must not meet the test's faults.
  await phone.refreshCbti();
  return phone;
}
const TODAY = "2026-06-08";
/**
 * The whole outbox, refused items included; pendingOutboxCount leaves those out, so the two can
 * differ.
 */
const waiting = ({ getCbtiStateSync }: Awaited<ReturnType<typeof openPhone>>) => getCbtiStateSync().outbox;

describe("nights on their way", () => {
  // The last column says whether the night stays queued. A status of 400 alone is no refusal: the
  // garbage page with 400 waits, and only the 400 that names an error in its body marks the night.
  it.each([
    ["a server that is down", { status: 503 }, true],
    ["too many calls", { status: 429 }, true],
    ["a call that took too long", { status: 408 }, true],
    ["a hotel's door", { status: 403, how: "garbage" }, true],
    ["an answer that is none", { how: "garbage", status: 200 }, true],
    ["a cut line", { how: "cut" }, true],
    ["a hotel's page", { how: "garbage", status: 400 }, true],
    ["a refusal", { status: 400, body: { error: "invalid_diary" } }, false],
  ] as const)("wait behind %s or are marked", async (_, fault, waits) => {
    const phone = await openMember();
    server.faults.add({ on: "PUT /cbti/.*", times: 1, ...fault });
    // Not awaited yet, because the refused case must reject inside the expectation below.
    const saved = phone.saveCbtiDiary(TODAY, night("23:00", 20));
    if (waits) expect(await saved).toMatchObject({ queued: true, energyEarned: 0 });
    else await expect(saved).rejects.toThrow("invalid_diary");
    expect(phone.getDiaryEntrySync(TODAY)).toMatchObject({ bedTime: "23:00", ...(!waits && { isRefused: true }) });
    expect([phone.pendingOutboxCount(), phone.listCbtiOutboxFailures().length]).toEqual(waits ? [1, 0] : [0, 1]);
    // The first pause is two seconds, so a minute later a waiting night is due. The fault was good
    // for one call, so this attempt gets through.
    wake("06-08T07:31");
    await phone.refreshCbti();
    // Nothing is pending in either case, but for different reasons: a waiting night was sent and
    // confirmed (1), a refused one was not sent again (0).
    expect([phone.pendingOutboxCount(), phone.getCbtiStateSync().confirmedDiary.length]).toEqual([0, Number(waits)]);
    // A night that was refused can be corrected.
    expect(await phone.saveCbtiDiary(TODAY, night("23:15", 20))).toMatchObject({ queued: false });
    // The correction takes the place of the refused item, so no failure stays behind in the
    // outbox.
    expect([waiting(phone), phone.diary()]).toEqual([[], { "06-08": "23:15" }]);
  });

  it("are tried again after longer and longer pauses, which a clock set back can't stretch", async () => {
    const phone = await openMember();
    server.faults.add({ on: "PUT /cbti/.*", status: 503 });
    await phone.saveCbtiDiary(TODAY, night("23:00", 20));
    const pauses = [];
    for (let attempt = 1; attempt <= 10; attempt += 1) {
      const [item] = waiting(phone);
      // The clock stands still, so this is the exact pause set by the last failure: it doubles
      // from 2 s up to 256 s, and the next, 512 s, is cut to 300 s.
      pauses.push(((item?.retryAt ?? 0) - Date.now()) / 1000);
      await phone.flushCbtiOutbox();
      // The very same object shows that a flush before the due time tried nothing; a failed
      // attempt would have changed the item's retryAt.
      expect(waiting(phone)[0]).toBe(item);
      vi.setSystemTime(item?.retryAt ?? 0);
      await phone.flushCbtiOutbox();
    }
    expect(pauses).toEqual([2, 4, 8, 16, 32, 64, 128, 256, 300, 300]);
    server.faults.clear();
    // By now the pauses add up to 1110 s and another 300 s are set, so the item is due at
    // 07:53:30. Seen from 01:00 that is almost seven hours off, far beyond the longest pause, and
    // yet the flush must send it.
    wake("06-08T01:00");
    await phone.flushCbtiOutbox();
    expect(waiting(phone)).toEqual([]);
  });

  it("go at once when the server is reached again", async () => {
    const phone = await openMember();
    const line = vi.spyOn(globalThis, "fetch").mockRejectedValue(new TypeError("no network"));
    await phone.saveCbtiDiary(TODAY, night("23:00", 20));
    await phone.refreshCbti();
    expect(phone.pendingOutboxCount()).toBe(1);
    line.mockRestore();
    // The clock has not moved since the failed save, so the night's pause isn't over; a refresh
    // that reaches the server sends it all the same.
    await phone.refreshCbti();
    expect(phone.pendingOutboxCount()).toBe(0);
  });

  it("come back from the stored text of any version, as far as they belong to the plan", async () => {
    const phone = await openMember();
    await phone.saveCbtiDiary(TODAY, night("23:00", 20));
    // With each of these calls failing, the later phone can show only what it read from the disk.
    server.faults.add({ on: ".* /cbti/.*", status: 503 });
    const texts = phone.disk.get("velmo-secure");
    const [key = "", text = ""] = [...(texts ?? [])].find(([name]) => name.includes("cbti_plan")) ?? [];
    // Taking out confirmedDiary leaves a text that has only diary, and the outbox items below lack
    // planId, attempts and other fields. Reading has to fill these gaps.
    const { confirmedDiary, ...early } = JSON.parse(text);
    const [entry] = confirmedDiary;
    const events = [{ eventId: "e1", nightDate: TODAY, kind: "leave_bed", occurredAt: "", source: "button" }];
    const outbox = [
      { type: "events", events, lastError: "empty_response", retryAt: Date.now() + 60_000 },
      { type: "diary", nightDate: TODAY, input: night("23:30", 20) },
      { type: "diary", nightDate: "2026-06-07", input: night("23:30", 20) },
      { type: "diary", nightDate: TODAY, input: night("23:30", 20), cycleId: 2 },
    ];
    texts?.set(key, JSON.stringify({ ...early, diary: [entry, { ...entry, nightDate: "2026-06-09" }], outbox }));
    const later = await openPhone(ANNA, phone.disk);
    // The queued 23:30 lies over the stored 23:00 of 8 June, and 9 June comes from diary alone.
    // The items for 7 June, the day before joining, and for round 2 are dropped.
    expect(later.diary()).toEqual({ "06-08": "23:30", "06-09": "23:00" });
    // The events were tried again and met the 503, which replaced their old error. The diary
    // behind them has no failure of its own.
    expect(waiting(later).map(({ type, lastError }) => [type, lastError])).toEqual([
      ["events", "http_503"],
      ["diary", null],
    ]);
  });

  it("wait, as events do, while the server doesn't say that it has them", async () => {
    const phone = await openMember();
    // A receipt for three events when one was sent proves nothing about that one, so it has to
    // stay queued although the call was answered.
    server.faults.add({ on: "POST /cbti/night-events", times: 1, body: { inserted: 3 } });
    await phone.recordCbtiNightEvent("leave_bed", TODAY, {}, "button");
    await phone.saveCbtiDiary(TODAY, night("23:00", 20));
    expect(waiting(phone).map(({ lastError }) => lastError)).toEqual(["invalid_event_receipt", null]);
    wake("06-08T07:31");
    await phone.flushCbtiOutbox();
    // Sending the event again leaves exactly one on the server.
    expect([waiting(phone), server.store.list("cbtiEvent").length]).toEqual([[], 1]);
  });

  it("are not held up for ever by something that the server can't take", async () => {
    const phone = await openMember();
    server.faults.add({ on: "POST /cbti/night-events", status: 500 });
    await phone.recordCbtiNightEvent("leave_bed", TODAY, {}, "button");
    await phone.saveCbtiDiary(TODAY, night("23:00", 20));
    expect(waiting(phone)).toHaveLength(2);
    // The events fail each time. The first pauses last only seconds, so every minute brings a new
    // attempt, and within these three rounds the diary must get past them.
    for (const minute of [31, 32, 33]) {
      wake(`06-08T07:${minute}`);
      await phone.refreshCbti();
    }
    expect(waiting(phone).map(({ type }) => type)).toEqual(["events"]);
  });

  it("find room among refused events, and are never dropped for one", async () => {
    const phone = await openMember();
    server.faults.add({ on: "POST /cbti/night-events", status: 400, body: { error: "invalid_events" } });
    for (let count = 0; count < 200; count += 1) await phone.recordCbtiNightEvent("app_foreground", TODAY);
    // 200 items fill the outbox. The diary saved next takes the room of a refused event, so the
    // length stays at 200 with the diary last.
    expect(phone.listCbtiOutboxFailures()).toHaveLength(200);
    server.faults.add({ on: "PUT /cbti/.*", status: 503 });
    await phone.saveCbtiDiary(TODAY, night("23:00", 20));
    expect([waiting(phone).length, waiting(phone).at(-1)?.type]).toEqual([200, "diary"]);
    const [failure] = phone.listCbtiOutboxFailures();
    expect(await phone.discardCbtiOutboxFailure(failure?.id ?? "")).toBe(true);
    // The discarded item is gone, so there is nothing left to retry under its id.
    expect(await phone.retryCbtiOutboxFailure(failure?.id ?? "")).toBe(false);
  });

  it("displace what matters least, after a long time offline", async () => {
    const phone = await openMember();
    server.faults.add({ on: ".* /cbti/.*", status: 503 });
    await phone.recordCbtiNightEvent("leave_bed", TODAY, {}, "button");
    // One leave_bed and 199 app_foreground make 200, and the diary would be the 201st. An
    // app_foreground has to go, not simply the oldest item, which is the leave_bed.
    for (let count = 0; count < 199; count += 1) await phone.recordCbtiNightEvent("app_foreground", TODAY);
    await phone.saveCbtiDiary(TODAY, night("23:00", 20));
    const kept = waiting(phone).map((item) => (item.type === "events" ? item.events[0]?.kind : item.type));
    expect([kept.length, kept[0], kept.at(-1)]).toEqual([200, "leave_bed", "diary"]);
  });

  it("are written off at once, however many went", async () => {
    const phone = await openMember();
    server.faults.add({ on: "POST /cbti/night-events", status: 503, times: 1 });
    await Promise.all(Array.from({ length: 20 }, () => phone.recordCbtiNightEvent("leave_bed", TODAY)));
    wake("06-08T07:31");
    // Should the real map be missing, the empty one would see no write and the count of 1 below
    // would fail.
    const texts = phone.disk.get("velmo-secure") ?? new Map<string, string>();
    const write = vi.spyOn(texts, "set");
    await phone.flushCbtiOutbox();
    // All twenty leave the outbox with a single write to the store, not with one write for each.
    expect([waiting(phone), write.mock.calls.length]).toEqual([[], 1]);
  });

  it("say so when the phone could not store them, and take nothing else with them", async () => {
    const phone = await openMember();
    server.faults.add({ on: "PUT /cbti/.*", status: 503 });
    await phone.saveCbtiDiary(TODAY, night("23:00", 20));
    // Both stores have to fail here. The new edit is for the night that already waits, so a
    // careless failure could lose the earlier 23:00 along with it.
    phone.hardware.secure.faults.writes = true;
    phone.hardware.storage.faults.writes = true;
    await expect(phone.saveCbtiDiary(TODAY, night("01:00", 20))).rejects.toThrow("local_save_failed");
    expect([phone.diary(), phone.pendingOutboxCount()]).toEqual([{ "06-08": "23:00" }, 1]);
  });
});

it("takes an unreadable storage for no empty one", async () => {
  const phone = await openMember();
  server.faults.add({ on: ".* /cbti/.*", status: 503 });
  await phone.saveCbtiDiary(TODAY, night("23:00", 20));
  const later = await openPhone(ANNA, phone.disk);
  later.hardware.secure.faults.reads = true;
  // Forgets what was loaded, so that the next step has to go to the storage that can't be read.
  later.resetCbtiMemory();
  expect(await later.refreshCbti()).toMatchObject({ current: null });
  await expect(later.saveCbtiDiary(TODAY, night("01:00", 20))).rejects.toThrow("no_session");
  later.hardware.secure.faults.reads = false;
  await later.loadCbtiState();
  // The earlier night and its queue are still there: nothing empty was written over them while
  // reading failed.
  expect([later.diary(), later.pendingOutboxCount()]).toEqual([{ "06-08": "23:00" }, 1]);
});

it("finds the plan whose answer was lost, and makes no second one", async () => {
  const phone = await openPhone();
  expect([phone.isCbtiLoaded(), phone.getCbtiStateSync().fetchedAt]).toEqual([true, Date.now()]);
  server.faults.add({ on: "POST /cbti/plans", how: "cut", times: 1 });
  expect(await phone.joinCbti(JOIN)).toMatchObject({ ok: false, status: 0 });
  const again = await phone.joinCbti(JOIN);
  await phone.refreshCbti();
  // Version 1 and the same planId show that the second request was given the first plan.
  expect([again.ok && again.data.version, phone.getCbtiPlanSync()?.planId]).toEqual([1, again.ok && again.data.planId]);
});

it("gives nothing of one user to the next, though answers come late", async () => {
  const phone = await openMember();
  await phone.addWorry(" 明天的汇报 ", TODAY);
  server.faults.add({ on: "GET /cbti/diary", delayMs: 300, times: 1 });
  // Left running on purpose: its diary answer is held back for 300 ms while the user changes.
  const late = phone.refreshCbti();
  const scope = phone.getCbtiPlanScopeKey();
  await phone.logoutAccount();
  expect([phone.getCbtiPlanScopeKey(), phone.currentPlanMode().level]).toEqual([null, "off"]);
  await phone.logIn(BEN);
  await phone.loadCbtiState();
  expect(await late).toMatchObject({ current: null });
  expect([phone.getCbtiPlanSync(), await phone.loadWorries()]).toEqual([null, []]);
  expect(await phone.applyCbtiAction({ action: "pause" })).toMatchObject({ ok: false, error: "no_plan" });

  await phone.logoutAccount();
  await phone.logIn(ANNA);
  await phone.loadCbtiState();
  expect(phone.getCbtiPlanSync()?.status).toBe("baseline");
  // The key differs even for the same user after a new login, so work begun under the old one
  // can't pass for current.
  expect(phone.getCbtiPlanScopeKey()).not.toBe(scope);
  expect(await phone.unreviewedNightWorries()).toMatchObject([{ text: "明天的汇报", nightDate: TODAY }]);

  await phone.deleteAccount();
  expect([...(phone.disk.get("velmo-secure")?.keys() ?? [])].filter((name) => name.includes("cbti"))).toEqual([]);
});

it("keeps the last hundred worries, each short, and says when one was not kept", async () => {
  const phone = await openMember();
  const texts = Array.from({ length: 101 }, (_, index) => `${index}`);
  await Promise.all(texts.map((text) => phone.addWorry(text, text === "5" ? null : TODAY)));
  const long = await phone.addWorry(`  ${"长".repeat(600)}  `, TODAY);
  // The 101 short notes and the long one make 102. The last hundred stay, so "0" and "1" fall out
  // and "2" comes first.
  expect([long?.text.length, (await phone.loadWorries()).map(({ text }) => text).slice(0, 2)]).toEqual([
    500,
    ["2", "3"],
  ]);
  await phone.markWorriesReviewed([long?.id ?? ""]);
  // Of the hundred, the long note is reviewed and "5" belongs to no night, which leaves 98.
  expect(await phone.unreviewedNightWorries()).toHaveLength(98);
  phone.hardware.secure.faults.writes = true;
  phone.hardware.storage.faults.writes = true;
  expect(await phone.addWorry("账单", TODAY)).toBeNull();
  phone.hardware.secure.faults.writes = false;
  phone.hardware.storage.faults.writes = false;
  await phone.addWorry("账单", TODAY);
  // One and not two: the note that could not be stored was taken out of memory as well.
  expect((await phone.loadWorries()).filter(({ text }) => text === "账单")).toHaveLength(1);
});

it("tells a change of the plan's mode once, and none that nobody acts on", async () => {
  const phone = await openPhone();
  const { onPlanModeChange, planBlocks } = await import("../usePlanMode");
  const told: string[] = [];
  onPlanModeChange((mode, former) => told.push(`${former.status} → ${mode.status}`));
  await phone.joinCbti(JOIN);
  await phone.refreshCbti();
  await phone.applyCbtiAction({ action: "update_night_prefs", promptsOff: true });
  await phone.applyCbtiAction({ action: "pause" });
  // The change of promptsOff tells nothing, because no part of the compared key depends on it. The
  // feature stays blocked while the plan is paused.
  expect([told, planBlocks("sleepScorePrimary")]).toEqual([["null → baseline", "baseline → paused"], true]);
});

it("ends the plan of somebody in danger as soon as the server can be reached", async () => {
  const phone = await openMember();
  server.faults.add({ on: "PATCH /cbti/.*", status: 503 });
  expect(await phone.applyCbtiAction({ action: "exit", reason: "crisis" })).toMatchObject({ ok: false });
  const later = await openPhone(ANNA, phone.disk);
  // The plan's record still says baseline, but the end that waits on the disk already turns the
  // mode off after a restart.
  expect([later.getCbtiPlanSync()?.status, later.currentPlanMode().level]).toEqual(["baseline", "off"]);
  server.faults.clear();
  await later.refreshCbti();
  expect([later.currentPlanMode().level, later.getCbtiStateSync().pendingExit]).toEqual(["off", null]);
  // A phone without that disk knows only the server's answer, so this proves that the end arrived
  // there.
  expect((await openPhone()).getCbtiStateSync().current).toMatchObject({ plan: null, lastExit: { exitedOn: TODAY } });
});

it("does not let an end that came too late end the plan that was joined since", async () => {
  const phone = await openMember();
  const former = phone.getCbtiPlanSync()?.planId;
  server.faults.add({ on: "PATCH /cbti/.*", status: 503, times: 1 });
  await phone.applyCbtiAction({ action: "exit", reason: "crisis" });
  await phone.joinCbti(JOIN);
  await phone.refreshCbti();
  expect([phone.getCbtiPlanSync()?.status, phone.currentPlanMode().level]).toEqual(["baseline", "on"]);
  // The waiting end names the former planId, and the new plan has another, so it stays on.
  expect(phone.getCbtiPlanSync()?.planId).not.toBe(former);
});

it("takes a plan for ended whose end was answered to nobody", async () => {
  const phone = await openMember();
  server.faults.add({ on: "PATCH /cbti/.*", how: "cut", times: 1 });
  expect(await phone.applyCbtiAction({ action: "exit", reason: "better" })).toMatchObject({ ok: false, status: 0 });
  expect(await phone.applyCbtiAction({ action: "exit", reason: "better" })).toMatchObject({ ok: true });
  expect(phone.currentPlanMode().level).toBe("off");
});

it("repeats a change once when another phone was faster", async () => {
  const phone = await openMember();
  const other = await openPhone();
  await other.applyCbtiAction({ action: "set_wake_anchor", wakeAnchor: "06:30" });
  expect(await phone.applyCbtiAction({ action: "pause" })).toMatchObject({
    ok: true,
    data: { status: "paused", pendingWakeAnchor: "06:30" },
  });
  // One call from the other phone, one that met the conflict and one repeat make three. The result
  // holds both changes.
  expect(calls("PATCH /cbti/plans/current")).toBe(3);
  server.faults.add({ on: "PATCH /cbti/.*", status: 409, body: { error: "revision_conflict" } });
  expect(await phone.applyCbtiAction({ action: "resume" })).toMatchObject({ ok: false, error: "revision_conflict" });
  // Two more calls, not an endless row: after the second conflict the error goes to the caller.
  expect(calls("PATCH /cbti/plans/current")).toBe(5);
});

it("begins a second round with nothing of the first", async () => {
  const phone = await openMember();
  await phone.saveCbtiDiary(TODAY, night("23:00", 20));
  phone.updateCbtiUi({ seenSettlementDay: 35, worryTime: "19:00" });
  wake("06-22T07:30");
  expect(await phone.applyCbtiAction({ action: "restart_baseline" })).toMatchObject({
    data: { cycleId: 2, planDay: 1 },
  });
  await phone.refreshCbti();
  // The seen day belongs to the first round's count of days and is cleared; the worry time is the
  // user's habit and stays.
  expect(phone.getCbtiStateSync()).toMatchObject({ diary: [], ui: { seenSettlementDay: null, worryTime: "19:00" } });
});

it("leaves nothing behind when the consent is taken back", async () => {
  const phone = await openMember();
  await phone.saveCbtiDiary(TODAY, night("23:00", 20));
  await phone.addWorry("账单", TODAY);
  expect((await phone.withdrawCbti()).ok).toBe(true);
  await phone.refreshCbti();
  expect([phone.diary(), await phone.loadWorries(), server.store.list("cbtiDiary")]).toEqual([{}, [], []]);
  // The clock's 07:30 on 8 June is eight hours ahead of UTC, hence 23:30 on the day before.
  expect(phone.getCbtiStateSync().current?.consent?.withdrawnAt).toBe("2026-06-07T23:30:00.000Z");
});
