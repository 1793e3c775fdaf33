import type { Shared } from "@server/http";
import { localClock } from "@/core/time";
import { NIGHT_EVENT_POOL } from "@/features/mind/seeds/events";
import type { LivingApp } from "./lossPhone";
import { isStored } from "./lossSleeper";
import { type Owner, type Plan, pick } from "./lossUser";

const SESSION = "@velmo_chapter7_session_v1";
const COUNTS = "@dream_academy/pressure_smash_counts_v1";
const MONSTER = "ddl";
/** The most plants: the garden seats no more when they come to another phone. */
const PLOTS = 7;

/** What she does of an evening, and what grows of it. */
export const GARDEN_THEME: readonly Plan[] = [
  (_count, random) => {
    const { id: eventId, seedId, name: eventName } = pick(random, NIGHT_EVENT_POOL);
    return {
      name: `act ${localClock().date}:${eventId}`,
      value: "there",
      run: (app) => app.completeNightActAndGainSeed({ eventId, seedId, eventName }),
    };
  },
  (count, _random, seen, owner) => {
    const mine = `${owner}'s seed `;
    const seedId = Object.keys(seen)
      .find((name) => name.startsWith(mine))
      ?.slice(mine.length);
    const isFull = Object.keys(seen).filter((name) => name.includes("'s plant ")).length >= PLOTS;
    if (!seedId || isFull || owner === "second") return undefined;
    const nightDate = `night ${count}`;
    const run = async (app: LivingApp) => (await app.plantFromInventory({ seedId, nightDate })).ok;
    return { name: `${owner}'s plant ${nightDate}`, value: "there", run };
  },
  (_count, _random, seen, owner) => {
    const name = `${owner}'s smashed monsters`;
    const value = 1 + Number(seen[name] ?? 0);
    return {
      name,
      value: String(value),
      async run(app) {
        // Only a night's first monster counts.
        await app.recordPressureMonsterSmash(MONSTER);
        return (await app.loadPressureSmashCounts())[MONSTER] === value && isStored(app, COUNTS);
      },
    };
  },
  (count, _random, _seen, owner) => {
    const freeText = `line ${count}`;
    return {
      name: `${owner}'s line`,
      value: freeText,
      async run(app) {
        await app.saveChapter7Session({ freeText });
        return isStored(app, SESSION);
      },
    };
  },
];

/** A seed that was earned lies in the bag or grows, and none does so that wasn't. */
export async function checkSeeds(app: LivingApp): Promise<string | undefined> {
  const [acts, bag, { plants }] = await Promise.all([
    app.nightActs.load(),
    app.loadSeedInventory(),
    app.dreamGarden.load(),
    app.loadDreamStandin(),
  ]);
  const letters = app.standinReports.get();
  const earned = Object.keys(acts).length + letters.filter(({ gardenSeedId }) => gardenSeedId).length;
  const held = app.inventoryEntries(bag).reduce((sum, { count }) => sum + count, plants.length);
  // A letter's seed is there before the letter, and phones that haven't met may both write it.
  const most = Object.keys(acts).length + 2 * app.standinMissions.get().length;
  return held < earned || held > most ? `${held} seeds instead of ${earned} to ${most}` : undefined;
}

/** An act says what it earns: the server has paid each, whatever died in between. */
export async function checkActsPaid(app: LivingApp, { store }: Shared): Promise<string | undefined> {
  const paid = store.list("claim").map(({ key }) => key);
  const unpaid = Object.keys(await app.nightActs.load()).filter((act) => !paid.some((key) => key.endsWith(`:${act}`)));
  return unpaid.length ? `never paid: ${unpaid}` : undefined;
}

/** How this phone shows the evening's acts and the garden. */
export async function lookAtGarden(app: LivingApp, owner: Owner): Promise<[name: string, value: unknown][]> {
  const [acts, bag, { plants }, counts, { freeText }] = await Promise.all([
    app.nightActs.load(),
    app.loadSeedInventory(),
    app.dreamGarden.load(),
    app.loadPressureSmashCounts(),
    app.chapter7Session.load(),
  ]);
  return [
    ...Object.keys(acts).map((key): [string, string] => [`act ${key}`, "there"]),
    ...Object.entries(bag).map(([id, count]): [string, unknown] => [`${owner}'s seed ${id}`, count]),
    ...plants.map(({ plantedNightDate }): [string, string] => [`${owner}'s plant ${plantedNightDate}`, "there"]),
    [`${owner}'s smashed monsters`, counts[MONSTER]],
    [`${owner}'s line`, freeText || undefined],
  ];
}
