/*
 * Plays a hundred random histories of one user with three phones and one cloud copy, and checks
 * that all end with the same nights. In `live`, the deeds of three days run in random order on
 * random phones, while `told` notes what was slept. Then the phones rebuild and sync in turns, and
 * the outcome is held against `told`. Chance comes from the seed and the clock is set by hand, so
 * a failed history can be played again by its number.
 */
import { expect, it, vi } from "vitest";
import { mulberry32 } from "@/core/hash";
import { DAY_MS, HOUR_MS, MINUTE_MS, shanghaiClock } from "@/core/time";
import type { SensorData } from "@/features/nights/devices/types";
import type { SleepNight, StoredNight } from "./types";

vi.spyOn(console, "warn").mockImplementation(() => {});

/** A phone of its own: its modules, and the disk that they found when they were loaded. */
async function newPhone() {
  // The order matters: the reset makes the imports below load fresh modules with a state of their
  // own, and the new disk must be there before they load.
  vi.resetModules();
  Object.assign(globalThis, { phoneDisk: new Map() });
  const [nights, observations, ring, ingest, beds, synthesis, answers, hardware] = await Promise.all([
    import("./nightStore"),
    import("./observationStore"),
    import("./ringNightEntry"),
    import("./ingest/nights"),
    import("./ingest/bedReports"),
    import("./nightSynthesizer"),
    import("./morningCheckIn"),
    import("@simulator/phone"),
  ]);
  return { ...nights, ...observations, ...ring, ...ingest, ...beds, ...synthesis, ...answers, ...hardware };
}
type Phone = Awaited<ReturnType<typeof newPhone>>;

const FIRST_DAY = Date.parse("2026-06-08T00:00+08:00");
const HISTORIES = 100;

/**
 * Phones are reused, so both keys must go before the restart, or it would load the nights of the
 * history before.
 */
async function empty(phone: Phone) {
  for (const key of [phone.SLEEP_NIGHTS_KEY, phone.SLEEP_OBSERVATIONS_KEY]) {
    await phone.phone.storage.store.removeItem(key);
  }
  await restart(phone);
}

async function restart(phone: Phone) {
  phone.resetSleepNightsMemory();
  phone.resetObservationsMemory();
  await Promise.all([phone.loadSleepNights(), phone.loadObservations()]);
}

/** Some days of one user with three phones, each of which hears of some of it; answers what is wrong in the end. */
async function live(phones: Phone[], seed: number): Promise<string[]> {
  const random = mulberry32(seed);
  const between = (least: number, most: number) => least + Math.floor(random() * (most - least + 1));
  const happens = (share: number) => random() < share;
  const anyPhone = () => phones[between(0, 2)] as Phone;
  const ringsPhone = anyPhone();
  // By the date of waking, in the order in which the deeds ran and not in which they were drawn:
  // the last typed entry is therefore the user's last word.
  const told = new Map<string, { minutes: number; isTyped: boolean; isWhole: boolean; isStill: boolean }[]>();
  let cloud: StoredNight[] = [];
  let sent = 0;
  let now = FIRST_DAY;
  const pass = (minutes: number) => {
    now += minutes * MINUTE_MS;
    vi.setSystemTime(now);
  };

  // The cloud is replaced whole, but only when applying it answers true. The way through JSON
  // drops undefined fields and leaves no object shared with the phone.
  async function sync(phone: Phone) {
    pass(1);
    if (!(await phone.applySleepNightsFromSync(cloud))) return;
    cloud = JSON.parse(JSON.stringify(await phone.getSleepNightsForSync()));
    sent += 1;
  }
  async function rebuild(phone: Phone) {
    pass(30);
    await restart(phone);
    const dates = new Set(phone.getObservationsSync().map(({ nightDate }) => nightDate));
    for (const date of dates) await phone.synthesizeNightForDate(date);
  }
  let lastOfRing: Pick<SensorData, "sleep" | "extra"> | undefined;
  const wear = (start: number, end: number, totalMinutes: number) => {
    lastOfRing = { sleep: { totalMinutes }, extra: { sleepStartTimeMs: start, sleepEndTimeMs: end } };
  };
  // The ring hands over its last sleep again at each reading. Undated, that sleep has no start or
  // end, and the time of reading is all that is left.
  async function readRing(isDated: boolean) {
    if (!lastOfRing) return;
    const { sleep, extra } = lastOfRing;
    const reading = { adapterId: "crp-smart-ring", deviceId: "A1:B2:C3:D4:E5:F6", timestamp: now, sleep };
    await ringsPhone.upsertRingSleepRecord({ ...reading, extra: isDated ? extra : {} });
  }

  for (let day = 0; day < 3; day++) {
    // Bedtime lies between 22:30 and 01:30, and the end comes 20 minutes later than the sleep
    // alone would take: 00:00 with 420 minutes ends at 07:20. The extremes are 03:30 and 10:10, so
    // the night belongs to this day and is over when the deeds start at 11:00.
    const bed = FIRST_DAY + day * DAY_MS + between(-90, 90) * MINUTE_MS;
    const minutes = between(280, 500);
    const end = bed + (minutes + 20) * MINUTE_MS;
    const { date } = shanghaiClock(end);
    const tell = (length: number, isWhole = true, isTyped = false, isStill = false) =>
      told.set(date, [...(told.get(date) ?? []), { minutes: length, isTyped, isWhole, isStill }]);
    const deeds: (() => Promise<unknown>)[] = [anyPhone, anyPhone].map((choose) => () => sync(choose()));
    if (happens(0.6)) {
      const worn = happens(0.3) ? between(40, 200) : minutes;
      deeds.push(async () => {
        // A ring taken off has at most 200 minutes and the shortest night 280, so equal lengths do
        // mean a whole night.
        tell(worn, worn === minutes);
        wear(bed, bed + (worn + 20) * MINUTE_MS, worn);
        await readRing(true);
      });
    }
    if (happens(0.4)) {
      const isCutOff = happens(0.4);
      const isStill = happens(0.4);
      // Five minutes less than the ring has, as the radar has five more: the length that is left
      // in the end shows whose measurement won.
      const measured = isCutOff ? between(40, 270) : minutes - 5;
      const session = {
        ...{ sessionId: date, startTime: new Date(bed).toISOString(), durationMinutes: measured, isCutOff },
        ...{ endTime: new Date(isCutOff ? bed + measured * MINUTE_MS : end).toISOString(), score: 0 },
        ...{ deepSleepMinutes: isStill ? measured : 0, lightSleepMinutes: isStill ? 0 : measured },
        ...{ remMinutes: 0, awakeMinutes: 0 },
      };
      deeds.push(async () => {
        tell(measured, !isCutOff, false, isStill);
        await anyPhone().ingestPhoneSleepSession(session);
      });
    }
    if (happens(0.3)) {
      const sleep = { lightMinutes: minutes + 5 };
      const report = { adapterId: "radar-bio", deviceId: "246F28ABC61A", timestamp: end, sleep };
      deeds.push(async () => {
        tell(minutes + 5);
        for (const phone of [ringsPhone, anyPhone()]) await phone.ingestRadarSleepReport(report);
      });
    }
    for (let times = between(0, 2); times > 0; times--) {
      const duration = between(16, 32) / 4;
      deeds.push(async () => {
        tell(duration * 60, true, true);
        await anyPhone().ingestManualSleepRecord({ date, duration, remRatio: 0.2 });
      });
    }
    if (happens(0.4)) {
      // Who reads the pillow sooner hears of less.
      for (const phone of [anyPhone(), anyPhone()]) {
        const pillow = { adapterId: "snore-pillow", deviceId: "1", extra: { snoreTimes: between(5, 50) } };
        deeds.push(() => phone.ingestPillowSnoreReport({ ...pillow, timestamp: now }));
      }
      const mood = between(1, 4);
      deeds.push(() => anyPhone().upsertSubjectiveCheckIn({ nightDate: date, mood, bedtimeBucket: "23_01" }));
    }
    now = FIRST_DAY + day * DAY_MS + 11 * HOUR_MS;
    while (deeds.length) {
      pass(between(1, 20));
      await deeds.splice(between(0, deeds.length - 1), 1)[0]?.();
    }
    // The nap replaces the night in the ring and isn't told: a night that ends with its 45 minutes
    // is a fault, unless a short measurement happened to last as long.
    if (lastOfRing && happens(0.3)) {
      pass(60);
      wear(now - 50 * MINUTE_MS, now, 45);
      await readRing(true);
    }
  }

  let sentBefore = 0;
  for (let turn = 0; turn < 8; turn++) {
    // Turns 0 to 4 are for settling. Anything sent in turns 5 to 7 is a fault, though the ring is
    // still read in them, dated and undated.
    if (turn === 5) sentBefore = sent;
    for (const phone of phones) {
      await rebuild(phone);
      if (phone === ringsPhone) await readRing(turn % 2 > 0);
      await sync(phone);
    }
  }
  const faults = sent > sentBefore ? ["they never come to rest"] : [];
  const seen = (night: SleepNight) => [night.nightDate, night.durationMinutes, night.snoreEvents, night.subjectiveMood];
  const copies = new Set(phones.map((phone) => JSON.stringify(phone.getSleepNightsSync().map(seen))));
  if (copies.size > 1) faults.push("they hold different nights");
  const held = new Map(cloud.map((night) => [night.nightDate, night.durationMinutes]));
  for (const date of new Set([...held.keys(), ...told.keys()])) {
    const sleeps = told.get(date) ?? [];
    const whole = sleeps.filter(({ isWhole }) => isWhole);
    const typed = whole.filter(({ isTyped }) => isTyped);
    const felt = whole.filter(({ isTyped, isStill }) => !isTyped && !isStill);
    // The user's last word, where nothing has measured all of the night: a phone that hardly moved measured none.
    const right = felt.length ? felt : typed.length ? typed.slice(-1) : whole;
    // With 115 minutes from a ring taken off and 420 typed in, only the typed entry is whole, so
    // 420 must be held. Where nothing is whole, any partial length will do.
    const lengths = (right.length ? right : sleeps).map((sleep) => sleep.minutes);
    const length = held.get(date) ?? 0;
    // Zero means that no sleep is held, which is right only where none was told.
    if (length ? !lengths.includes(length) : lengths.length) faults.push(`${date}: ${length} of ${lengths}`);
  }
  return faults;
}

it("ends with the same true nights on all phones of a user, whatever each of them heard and when", async () => {
  // Loaded one after another: the module reset and the disk are global and would reach into a
  // phone that is still loading.
  const phones = [await newPhone(), await newPhone(), await newPhone()];
  const failures: string[] = [];
  for (let seed = 1; seed <= HISTORIES; seed++) {
    for (const phone of phones) await empty(phone);
    failures.push(...(await live(phones, seed)).map((fault) => `history ${seed}: ${fault}`));
  }
  expect(failures).toEqual([]);
});
