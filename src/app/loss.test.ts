import { CODE } from "@tests/phones";
import { afterAll, expect, it, vi } from "vitest";
import { mulberry32 } from "@/core/hash";
import { type Fate, type LivingApp, newDisk, routeCalls, type Step, startLife, type Weather } from "./lossPhone";
import { createPromises } from "./lossPromises";
import { openServer } from "./lossServer";
import {
  isCalledSaved,
  look,
  lookAtDerived,
  nextDeed,
  OWNERS,
  type Owner,
  pick,
  type Random,
  type Seen,
} from "./lossUser";

/**
 * LOSS_SEED=7 plays one round again, LOSS_ROUNDS=2000 plays so many new ones. Without them it plays what fits into a
 * few seconds, always the same: a change is to blame for its own losses only.
 */
const { LOSS_SEED, LOSS_ROUNDS } = process.env;
const SHORT_RUN_MS = 3000;
const ANNA = "13800138000";

for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
routeCalls();
afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const calm: Weather = () => "done";
const offline: Weather = (step) => (step === "call" ? "failed" : "done");

const TROUBLES: [Step, Fate][] = [
  ["read", "failed"],
  ["write", "failed"],
  ["call", "failed"],
  ["call", "lost"],
];

/** Now and then something fails for a while, and at some step the app is killed. */
function storm(random: Random): Weather {
  let untilDeath = Math.floor(random() * 300);
  let left = 0;
  let trouble = pick(random, TROUBLES);
  return (step) => {
    untilDeath -= 1;
    if (untilDeath === 0) return random() < 0.5 ? "killed before" : "killed after";
    if (left > 0) left -= 1;
    else if (random() < 0.04) {
      trouble = pick(random, TROUBLES);
      left = 1 + Math.floor(random() * 30);
    }
    return left > 0 && step === trouble[0] ? trouble[1] : "done";
  };
}

async function sync(app: LivingApp): Promise<void> {
  // A fact that missed its way to the cloud goes with the next one that is learned.
  app.scheduleSyncPush("user_facts");
  app.enter();
  await app.bootstrapSync();
  await app.backfillFromLegacyStores();
  await app.drainFactPersistence();
  await app.bootstrapSync();
}

async function playRound(seed: number): Promise<void> {
  const random = mulberry32(seed);
  const server = openServer(CODE);
  const disks = { first: newDisk(), second: newDisk() };
  const diary: string[] = [];
  const promises = createPromises((what) => {
    throw new Error(`LOSS_SEED=${seed} ${what}\n\n${diary.join("\n")}`);
  });

  /** Starts the app without a network, lets it live, and ends it as a phone does: without a word. */
  async function live(
    owner: Owner,
    task: (app: LivingApp, set: (next: Weather) => void, isAlive: () => boolean) => Promise<void>,
  ) {
    // What a dead app was waiting for must not stir in this one; clearing also sets the clock back.
    const now = Date.now();
    vi.clearAllTimers();
    vi.setSystemTime(now);
    let weather = offline;
    const life = await startLife(server, disks[owner], (step) => weather(step));
    const set = (next: Weather) => {
      weather = next;
    };
    await Promise.race([task(life.app, set, life.isAlive), life.death]);
    disks[owner] = life.end();
  }

  let count = 0;
  const playEvening = (owner: Owner) =>
    live(owner, async (app, set, isAlive) => {
      let seen = await look(app);
      promises.checkAlone(owner, seen);
      diary.push(`-- ${owner} phone`);
      const status = pick(random, [409, 500, 503]);
      server.faults.add({ on: ".* /sync/.*", status, times: 1 + Math.floor(random() * 5) });
      set(storm(random));
      app.enter();
      for (let deeds = 3 + Math.floor(random() * 10); deeds > 0; deeds--) {
        await vi.advanceTimersByTimeAsync(pick(random, [30, 900, 2000, 20_000]));
        if (!isAlive()) return;
        count += 1;
        const deed = nextDeed(owner, count, random, seen);
        promises.tried(owner, deed);
        diary.push(`${deed.name}: ${deed.value}`);
        const isSaved = await isCalledSaved(deed, app);
        diary.push(isSaved ? "  saved" : "  not saved");
        if (!isSaved) continue;
        promises.saved(deed);
        seen = { ...seen, [deed.name]: deed.value };
      }
    });

  try {
    for (const owner of OWNERS) {
      await live(owner, async (app, set) => {
        set(calm);
        await app.logIn(ANNA);
        await app.updatePrivacyConsent({ cloudHealthSync: true });
        await sync(app);
        promises.begin(await look(app));
      });
    }
    for (let evenings = 2 + Math.floor(random() * 3); evenings > 0; evenings--) await playEvening(pick(random, OWNERS));

    server.faults.clear();
    const hasEnergy = server.store.list("energy").length > 0;
    const views: [Seen, Seen][] = [];
    for (const owner of [...OWNERS, "first"] as const) {
      await live(owner, async (app, set) => {
        promises.checkAlone(owner, await look(app));
        set(calm);
        await sync(app);
        views.push([await look(app), lookAtDerived(app, hasEnergy)]);
      });
    }
    const [, [second, secondDerived] = [{}, {}], [first, firstDerived] = [{}, {}]] = views;
    promises.checkTogether(first, second);
    promises.checkEqual(firstDerived, secondDerived, Object.keys({ ...firstDerived, ...secondDerived }));
  } finally {
    server.store.close();
  }
}

it("keeps all that it called saved, whenever the app, the storage or the server fails", async () => {
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] });
  const started = performance.now();
  const first = Number(LOSS_SEED ?? (LOSS_ROUNDS ? Math.floor(Math.random() * 1e9) : 1));
  const most = Number(LOSS_SEED ? 1 : (LOSS_ROUNDS ?? Number.POSITIVE_INFINITY));
  const isTimeLeft = () => most < Number.POSITIVE_INFINITY || performance.now() - started < SHORT_RUN_MS;
  const failures: string[] = [];
  let rounds = 0;
  for (; rounds < most && isTimeLeft(); rounds++) {
    vi.setSystemTime(new Date("2026-06-08T10:00:00+08:00"));
    await playRound(first + rounds).catch((failure) => failures.push(String(failure)));
  }
  expect(failures.slice(0, 3).join("\n\n"), `${failures.length} of ${rounds} rounds`).toBe("");
}, 3_600_000);
