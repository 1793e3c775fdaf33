import { buildApp, type StartApp } from "@tests/loss/lossBuild";
import { type LivingApp, routeCalls } from "@tests/loss/lossPhone";
import { createPromises } from "@tests/loss/lossPromises";
import {
  ANNA,
  BEN,
  isCalledSaved,
  logIn,
  look,
  lookAtDerived,
  nextDeed,
  OWNERS,
  type Owner,
  pick,
  pickInterests,
  type Seen,
} from "@tests/loss/lossUser";
import { calm, storm } from "@tests/loss/lossWeather";
import { type Beginning, createWorld, prepare, sync } from "@tests/loss/lossWorld";
import { afterAll, expect, it, vi } from "vitest";
import { mulberry32 } from "@/core/hash";

/**
 * LOSS_SEED=7 plays one round again, LOSS_ROUNDS=2000 plays so many new ones. Without them it plays what fits into a
 * few seconds, always the same: a change is to blame for its own losses only.
 */
const { LOSS_SEED, LOSS_ROUNDS } = process.env;
const SHORT_RUN_MS = 3000;
const HOUR_MS = 3_600_000;
const BEGIN = new Date("2026-06-08T10:00:00+08:00");

for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
routeCalls();
afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

async function playRound(start: StartApp, beginning: Beginning, seed: number): Promise<void> {
  const random = mulberry32(seed);
  const interests = pickInterests(random);
  const { server, clocks, live } = createWorld(start, beginning);
  const diary: string[] = [];
  const promises = createPromises(beginning.seen, (what) => {
    throw new Error(`LOSS_SEED=${seed} ${what}\n\n${diary.join("\n")}`);
  });
  const lent = new Set<Owner>();

  /** A user whose session is over sees nothing but the login. */
  async function isIn(owner: Owner, app: LivingApp): Promise<boolean> {
    if (!lent.has(owner) && (await app.getApiSubjectType().catch(() => null)) === "user") return true;
    const isDone = await logIn(app, ANNA).catch(() => false);
    diary.push(isDone ? "logs in" : "can't log in");
    if (isDone) lent.delete(owner);
    return isDone;
  }

  let count = 0;
  const playEvening = (owner: Owner) => {
    clocks[owner] = pick(random, [0, 0, -20, 20]) * HOUR_MS;
    return live(owner, async (app, { set, until, wait }) => {
      promises.checkAlone(owner, await look(app));
      diary.push(`-- ${owner} phone, its clock ${clocks[owner] / HOUR_MS} hours ahead`);
      server.faults.clear();
      const status = pick(random, [401, 409, 500, 503]);
      if (random() < 0.3) server.faults.add({ on: ".* /sync/.*", status, times: 1 + Math.floor(random() * 5) });
      const deeds = 1 + Math.floor(random() * 5);
      const offlineDeeds = pick(random, [0, 1, 2]);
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
        if (!(await until(isIn(owner, app)))) continue;
        const seen = await look(app);
        count += 1;
        const deed = nextDeed(interests, count, random, seen, owner);
        promises.tried(owner, deed);
        diary.push(`${deed.name}: ${deed.value}`);
        const isSaved = await until(isCalledSaved(deed, app));
        diary.push(isSaved ? "  saved" : "  not saved");
        if (isSaved) promises.saved(owner, deed, seen);
      }
      await wait(pick(random, [0, 300, 1400]));
    });
  };

  /** Somebody else logs in on the phone, in any weather, and gives it back. */
  async function lend(owner: Owner) {
    diary.push(`-- ${owner} phone, lent`);
    server.faults.clear();
    await live(owner, async (app, { set }) => {
      set(calm);
      if (!(await isIn(owner, app))) throw new Error("no login in calm weather");
      await sync(app);
    });
    promises.forget(owner);
    lent.add(owner);
    await live(owner, async (app, { set, until }) => {
      set(storm(random));
      await until(app.logoutAccount().catch(() => undefined));
      if (!(await until(logIn(app, BEN).catch(() => false)))) return;
      const profile = { ...(await app.loadUserProfile()), bio: "Ben's 1" };
      await until(app.saveUserProfile(profile).catch(() => undefined));
      await until(app.bootstrapSync().catch(() => undefined));
    });
  }

  for (let evenings = 3 + Math.floor(random() * 5); evenings > 0; evenings--) {
    const owner = pick(random, OWNERS);
    if (random() < 0.05) await lend(owner);
    else await playEvening(owner);
  }

  server.faults.clear();
  const hasEnergy = server.store.list("energy").length > 0;
  const views: [Seen, Seen][] = [];
  // Twice: what one learns from the other's changes travels back.
  for (const owner of [...OWNERS, ...OWNERS]) {
    clocks[owner] = 0;
    await live(owner, async (app, { set }) => {
      promises.checkAlone(owner, await look(app));
      set(calm);
      if (!(await isIn(owner, app))) throw new Error("no login in calm weather");
      await sync(app);
      views.push([await look(app), lookAtDerived(app, hasEnergy)]);
    });
  }
  const [[first, firstDerived] = [{}, {}], [second, secondDerived] = [{}, {}]] = views.slice(-2);
  promises.checkTogether(first, second);
  promises.checkEqual(firstDerived, secondDerived, Object.keys({ ...firstDerived, ...secondDerived }));
}

it("keeps all that it called saved, whenever the app, the storage or the server fails", async () => {
  const start = await buildApp();
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"], now: BEGIN });
  const beginning = await prepare(start);
  const started = performance.now();
  const first = Number(LOSS_SEED ?? (LOSS_ROUNDS ? Math.floor(Math.random() * 1e9) : 1));
  const most = Number(LOSS_SEED ? 1 : (LOSS_ROUNDS ?? Number.POSITIVE_INFINITY));
  const isTimeLeft = () => most < Number.POSITIVE_INFINITY || performance.now() - started < SHORT_RUN_MS;
  const failures: string[] = [];
  let rounds = 0;
  for (; rounds < most && isTimeLeft(); rounds++) {
    vi.setSystemTime(BEGIN);
    await playRound(start, beginning, first + rounds).catch((failure) => failures.push(String(failure)));
  }
  if (process.env.LOSS_TIME) process.stderr.write(`${rounds} rounds in ${performance.now() - started} ms\n`);
  expect(failures.slice(0, 3).join("\n\n"), `${failures.length} of ${rounds} rounds`).toBe("");
}, 3_600_000);
