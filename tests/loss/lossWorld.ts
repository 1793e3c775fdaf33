import { vi } from "vitest";
import type { StartApp } from "./lossBuild";
import { look } from "./lossLook";
import { type LivingApp, newDisk, type PhoneDisk, startLife } from "./lossPhone";
import { saveEnergy } from "./lossPlay";
import { openServer, type Records } from "./lossServer";
import { beginProgramme } from "./lossSleeper";
import { ANNA, CODE, logIn, OWNERS, type Owner, type Seen } from "./lossUser";
import { calm, offline } from "./lossWeather";
import type { Weather } from "./weatherTypes";

export interface Beginning {
  records: Records;
  disks: Record<Owner, PhoneDisk>;
  seen: Seen;
}

export interface LifeTools {
  set(next: Weather): void;
  /** Lets time pass until this has ended. */
  until<T>(work: Promise<T>): Promise<T>;
  wait(ms: number): Promise<unknown>;
}

/** Two phones and a server, on which apps live one after another. */
export function createWorld(start: StartApp, beginning: Beginning) {
  const records = new Map(beginning.records);
  const disks = { first: newDisk(beginning.disks.first), second: newDisk(beginning.disks.second) };
  const server = openServer(CODE, records);
  const clocks = { first: 0, second: 0 };

  /** Starts the app without a network, lets it live, and ends it as a phone does: without a word. */
  async function live(owner: Owner, task: (app: LivingApp, tools: LifeTools) => Promise<void>): Promise<void> {
    const now = Date.now();
    // What a dead app was waiting for must not stir in this one; clearing also sets the clock back.
    vi.clearAllTimers();
    vi.setSystemTime(now + clocks[owner]);
    let weather = offline;
    const life = startLife(start, server, disks[owner], {
      at: (...step) => weather.at(...step),
      delayMs: () => weather.delayMs?.() ?? 0,
    });
    let passing: Promise<unknown> = Promise.resolve();
    const wait = (ms: number) => {
      passing = vi.advanceTimersByTimeAsync(ms);
      return passing;
    };
    async function until<T>(work: Promise<T>): Promise<T> {
      let isOver = false;
      const end = () => {
        isOver = true;
      };
      work.then(end, end);
      await wait(0);
      while (!isOver && life.isAlive()) await wait(250);
      return work;
    }
    const set = (next: Weather) => {
      weather = next;
    };
    await Promise.race([task(life.app, { set, until, wait }), life.death]);
    // Time that still passes would go on in the next life, and no two runs of a seed would be the same.
    await passing;
    disks[owner] = life.end();
    vi.setSystemTime(Date.now() - clocks[owner]);
  }
  return { server, records, clocks, disks, live };
}

/** What the app does by itself when it is opened, one after another. */
export async function sync(app: LivingApp): Promise<void> {
  await app.resynthesizeObservationNights();
  // A fact that missed its way to the cloud goes with the next one that is learned.
  app.scheduleSyncPush("user_facts");
  await app.backfillFromLegacyStores();
  await app.recoverNight();
  await app.refreshCbti();
  await app.keepDiaryNights();
  await app.payEarnings();
  await app.sendClaims();
  await app.settlePayment();
  await app.loadSleepSquadState();
  await app.bootstrapSync();
  await app.drainFactPersistence();
  await app.bootstrapSync();
}

/** One account on two phones, before anything is done with it: every round begins there. */
export async function prepare(start: StartApp): Promise<Beginning> {
  const disks = { first: newDisk(), second: newDisk() };
  const { live, ...world } = createWorld(start, { records: new Map(), disks, seen: {} });
  let seen: Seen = {};
  for (const owner of OWNERS) {
    await live(owner, async (app, { set }) => {
      set(calm);
      await logIn(app, ANNA);
      await app.updatePrivacyConsent({
        ...{ cloudHealthSync: true, audioClipMetadataSync: true },
        ...{ sleepMonitoring: true, deviceHealthData: true },
      });
      await beginProgramme(app);
      await saveEnergy(app, world.server);
      await sync(app);
      seen = await look(app, owner);
    });
  }
  return { ...world, seen };
}
