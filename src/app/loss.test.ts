/*
 * Plays random rounds of a user's life on two phones and checks that whatever the app called saved
 * is still there. `playRound` draws deeds, faults, clocks and weather from one seeded generator
 * and notes tries and successes in `promises`, `done` and `told`. At the end it brings the phones
 * together, compares what they show and counts what was paid. The test at the bottom builds the
 * app once, plays seed after seed from the same beginning and gathers the failures, each with its
 * seed and its diary.
 */
import { buildApp, type StartApp } from "@tests/loss/lossBuild";
import { type Interests, nextDeed, pickInterests } from "@tests/loss/lossDeeds";
import { checkActsPaid, checkSeeds } from "@tests/loss/lossGarden";
import { look, lookAtDerived } from "@tests/loss/lossLook";
import { type LivingApp, routeCalls } from "@tests/loss/lossPhone";
import { countWanted, WANTED } from "@tests/loss/lossPlay";
import { createPromises } from "@tests/loss/lossPromises";
import { countPayments, KEPT_THEMES, PAID } from "@tests/loss/lossSleeper";
import { ANNA, BEN, isCalledSaved, logIn, OWNERS, type Owner, pick, type Seen } from "@tests/loss/lossUser";
import { calm, lastMoments, offline, storm } from "@tests/loss/lossWeather";
import { type Beginning, createWorld, type LifeTools, prepare, sync } from "@tests/loss/lossWorld";
import { afterAll, expect, it, vi } from "vitest";
import { mulberry32 } from "@/core/hash";
import { MINUTE_MS } from "@/core/time";

/**
 * A few rounds, always the same, on however busy a machine: a change is to blame for its own losses only.
 * `npm run loss` plays others, as many as fit into its minutes.
 */
const { LOSS_SEED = "1", LOSS_ROUNDS = "100", LOSS_MINUTES } = process.env;
const BENS_BIO = "Ben's 1";
const HOUR_MS = 60 * MINUTE_MS;
const PROGRAMME_BEGIN = new Date("2026-06-06T10:00:00+08:00");
const BEGIN = new Date("2026-06-09T10:00:00+08:00");

// An hour, and on top of it the minutes that were asked for.
vi.setConfig({ testTimeout: HOUR_MS + Number(LOSS_MINUTES ?? 0) * MINUTE_MS });
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
routeCalls();
afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

async function playRound(start: StartApp, beginning: Beginning, seed: number): Promise<void> {
  // All chance in a round comes from here. One more draw anywhere shifts those after it, so a seed
  // then plays a different round.
  const random = mulberry32(seed);
  const interests = pickInterests(random);
  const { server, clocks, live } = createWorld(start, beginning);
  const diary: string[] = [];
  const fail = (what: string): never => {
    throw new Error(`npm run loss -- --seed ${seed}\n${what}\n\n${diary.join("\n")}`);
  };
  const promises = createPromises(beginning.seen, fail);
  // Phones that went to somebody else and whose owner has not logged in again since. `isIn` takes
  // them off the list.
  const lent = new Set<Owner>();
  // Unlike `lent`, this stays true for the rest of the round, even when the owner is back.
  let wasLent = false;
  /** What can be earned is counted: how often she did it, and how often she was told that it is paid. */
  const done: string[] = [];
  let told: string[] = [];

  // A failing question counts as no session.
  const holdsSession = async (app: LivingApp) => (await app.getApiSubjectType().catch(() => null)) === "user";

  /** What the phone still knows without a network. */
  async function checkAlone(owner: Owner, app: LivingApp) {
    if (lent.has(owner)) return;
    await app.ensureApiSession();
    const isHers = await holdsSession(app);
    promises.checkAlone(owner, await look(app, owner), isHers);
  }

  /** A user whose session is over sees nothing but the login. */
  async function isIn(owner: Owner, app: LivingApp): Promise<boolean> {
    // On a lent phone a session proves nothing, as it may be the other person's: the owner logs in
    // anyway.
    if (!lent.has(owner) && (await holdsSession(app))) return true;
    const isDone = await logIn(app, ANNA).catch(() => false);
    diary.push(isDone ? "logs in" : "can't log in");
    if (isDone) lent.delete(owner);
    return isDone;
  }

  // Runs on over all evenings and both phones.
  let count = 0;
  async function act(owner: Owner, app: LivingApp, plans: Interests, until: LifeTools["until"]) {
    const seen = await look(app, owner);
    count += 1;
    const deed = nextDeed(plans, count, random, seen, owner);
    // Noted before the deed is called, since the app may fail in the middle and the deed still
    // have reached the server.
    promises.tried(owner, deed);
    done.push(deed.name);
    diary.push(`${deed.name}: ${deed.value}`);
    const isSaved = await until(isCalledSaved(deed, app));
    diary.push(isSaved ? "  saved" : "  not saved");
    if (isSaved) promises.saved(owner, deed, seen);
    if (isSaved) told.push(deed.name);
  }

  const playEvening = (owner: Owner) => {
    // Right in half of the evenings, otherwise 20 hours behind or ahead.
    clocks[owner] = pick(random, [0, 0, -20, 20]) * HOUR_MS;
    return live(owner, async (app, { set, until, wait }) => {
      await checkAlone(owner, app);
      diary.push(`-- ${owner} phone, its clock ${clocks[owner] / HOUR_MS} hours ahead`);
      server.faults.clear();
      const status = pick(random, [401, 409, 500, 503]);
      const on = pick(
        random,
        status === 409
          ? [".* /sync/.*"]
          : [".* /sync/.*", ".* /cbti/.*", ".* /energy/.*", ".* /social/.*", ".* /shop/.*"],
      );
      // In about three evenings of ten, one to five calls fail.
      if (random() < 0.3) server.faults.add({ on, status, times: 1 + Math.floor(random() * 5) });
      const deeds = 1 + Math.floor(random() * 5);
      const offlineDeeds = pick(random, [0, 1, 2]);
      // `done` is a turn's number here and hides the list of the same name. With two offline deeds
      // and three others, turns 0 and 1 come before `startApp`, and turn 2 brings the storm and
      // starts it. `deeds` is at least 1, so that turn is always planned.
      for (let done = 0; done < deeds + offlineDeeds; done++) {
        if (done === offlineDeeds) {
          set(storm(random));
          app.startApp();
        }
        await wait(pick(random, [30, 900, 2000, 20_000]));
        if (random() < 0.05) {
          diary.push("logs out");
          await until(app.logoutAccount().catch(() => undefined));
        }
        // Without a login the turn is used up, not repeated.
        if (!(await until(isIn(owner, app)))) continue;
        if (done >= offlineDeeds && random() < 0.3) set(lastMoments(random));
        await act(owner, app, interests, until);
      }
      await wait(pick(random, [0, 300, 1400]));
    });
  };

  /** Somebody else logs in on the phone, in any weather, and gives it back. */
  async function lend(owner: Owner) {
    diary.push(`-- ${owner} phone, lent`);
    server.faults.clear();
    await live(owner, async (app, { set, until }) => {
      set(calm);
      if (!(await isIn(owner, app))) throw new Error("no login in calm weather");
      await sync(app);
      promises.forget(owner);
      // What the cloud can't have any more waits for her on the phone.
      set(offline);
      await act(owner, app, KEPT_THEMES, until);
    });
    lent.add(owner);
    wasLent = true;
    // A cart is its owner's alone.
    told = told.filter((name) => name !== WANTED[owner]);
    await live(owner, async (app, { set, until }) => {
      // What she has just looked at is still in the app's memory.
      await look(app, owner);
      set(storm(random));
      await until(app.logoutAccount().catch(() => undefined));
      // If the other person can't get in, there is nothing to check, and the phone stays on the
      // lent list.
      if (!(await until(logIn(app, BEN).catch(() => false)))) return;
      promises.checkStranger(await look(app, owner), BENS_BIO);
      const profile = { ...(await app.loadUserProfile()), bio: BENS_BIO };
      await until(app.saveUserProfile(profile).catch(() => undefined));
      await until(app.bootstrapSync().catch(() => undefined));
    });
  }

  // Three to seven evenings, of which about one in twenty is a lending.
  for (let evenings = 3 + Math.floor(random() * 5); evenings > 0; evenings--) {
    const owner = pick(random, OWNERS);
    if (random() < 0.05) await lend(owner);
    else await playEvening(owner);
  }

  // A lost answer leaves open whether a deed was done, so the count may lie anywhere between the
  // successes told and the deeds tried. Told 3 times for 5 deeds, 3 to 5 pass, 2 means a loss and
  // 6 a double payment.
  function checkCount(
    name: string,
    count: number,
    times = (deeds: string[]) => deeds.filter((deed) => deed === name).length,
  ) {
    const [least, most] = [times(told), times(done)];
    if (count < least || count > most) fail(`${name}: ${count} times, told so ${least} times, for ${most} deeds`);
  }

  /** All that can still be had for what she did: whatever is paid twice shows. */
  const claimAll = (owner: Owner) =>
    live(owner, async (app, { set }) => {
      set(calm);
      if (!(await isIn(owner, app))) throw new Error("no login in calm weather");
      // Claims until nothing is left. Each success is a promise too and raises the least that
      // `checkCount` accepts.
      while ((await app.claimTask("breathing")).success) told.push("exercise");
      checkCount(WANTED[owner], await countWanted(app, owner, server));
      // What grows, grows on the first phone, until somebody else has it.
      const wrong = owner === "first" && !wasLent && ((await checkSeeds(app)) ?? (await checkActsPaid(app, server)));
      if (wrong) fail(wrong);
    });

  server.faults.clear();
  const hasEnergy = server.store.list("energy").length > 0;
  const views: [Seen, Seen][] = [];
  // Each phone twice: what one learns from the other's changes travels back.
  for (const owner of [...OWNERS, ...OWNERS]) {
    clocks[owner] = 0;
    // What the server refused is not sent again at once.
    vi.setSystemTime(Date.now() + HOUR_MS / 4);
    await live(owner, async (app, { set }) => {
      await checkAlone(owner, app);
      set(calm);
      if (!(await isIn(owner, app))) throw new Error("no login in calm weather");
      await sync(app);
      // Asked again after the sync. For a lent phone it is the first real check, as the one above
      // passed it over.
      await checkAlone(owner, app);
      views.push([await look(app, owner), lookAtDerived(app, hasEnergy)]);
    });
  }
  // Only the last round of views counts, when both phones have synced twice.
  const [[first, firstDerived] = [{}, {}], [second, secondDerived] = [{}, {}]] = views.slice(-2);
  promises.checkTogether(first, second);
  // Takes the keys of both sides, so a value that one phone lacks is compared as well.
  promises.checkEqual(firstDerived, secondDerived, Object.keys({ ...firstDerived, ...secondDerived }));
  for (const [kind, total] of [
    ["reading", "read dreams"],
    ["letter", "dreamt letters"],
  ] as const) {
    // Reading the same dream twice counts once, so different names are counted, not deeds.
    const things = (deeds: readonly string[]) => new Set(deeds.filter((deed) => deed.startsWith(`${kind} `))).size;
    checkCount(total, Number(firstDerived[total]), things);
  }
  for (const owner of OWNERS) {
    vi.setSystemTime(Date.now() + 24 * HOUR_MS);
    await claimAll(owner);
  }
  // Comes last, because `claimAll` still adds to `told` and may bring new payments.
  for (const [name, description] of Object.entries(PAID)) checkCount(name, countPayments(server, description));
}

it("keeps all that it called saved, whenever the app, the storage or the server fails", async () => {
  const start = await buildApp();
  vi.useFakeTimers({
    toFake: ["Date", "setTimeout", "clearTimeout", "setInterval", "clearInterval"],
    now: PROGRAMME_BEGIN,
  });
  const beginning = await prepare(start);
  const first = Number(LOSS_SEED);
  // `performance` is not among the faked clocks, so this measures real minutes. Without
  // `LOSS_MINUTES` it is NaN, and `isOver` goes by the rounds instead.
  const end = performance.now() + Number(LOSS_MINUTES) * MINUTE_MS;
  const failures: string[] = [];
  let rounds = 0;
  const isOver = () => (LOSS_MINUTES ? performance.now() > end : rounds >= Number(LOSS_ROUNDS));
  for (; !isOver(); rounds++) {
    vi.setSystemTime(BEGIN);
    // A failed round is noted and the next one still played. From seed 1, a hundred rounds play
    // the seeds 1 to 100.
    await playRound(start, beginning, first + rounds).catch((failure) => failures.push(String(failure)));
  }
  if (process.env.LOSS_SEED) process.stderr.write(`Played the seeds ${first} to ${first + rounds - 1}.\n`);
  // Three failures are shown in full; the message gives the number of all.
  expect(failures.slice(0, 3).join("\n\n"), `${failures.length} of ${rounds} rounds`).toBe("");
});
