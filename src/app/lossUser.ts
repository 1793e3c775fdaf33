/*
 * Invents what a user does on two phones and reads back what each phone shows. nextDeed picks a
 * plan, which turns a running count, the random source and the current view into a deed;
 * isCalledSaved runs it, and look gives the view to compare. Names such as "memory first12" tie
 * the two together, so deeds and look must build them alike. The count has to differ between
 * deeds, as ids and texts are made from it.
 */
import type { LivingApp } from "./lossPhone";

export type Random = () => number;
/**
 * Needs random to stay from 0 up to but not including 1: 0.5 on four entries gives index 2. An
 * empty list yields undefined despite the type, which anyId relies on.
 */
export const pick = <T>(random: Random, list: readonly T[]): T => list[Math.floor(random() * list.length)] as T;

/** What a user sees: each thing by name, as a text. */
export type Seen = Readonly<Record<string, string | undefined>>;

export const OWNERS = ["first", "second"] as const;
/** One of the account's two phones. */
export type Owner = (typeof OWNERS)[number];

export interface Deed {
  /** The one thing that it changes. */
  name: string;
  /** What the thing then reads; nothing when it is gone. */
  value: string | undefined;
  /** How far a removal reaches: a device leaves only the phone that removed it, a memory leaves all for good. */
  removes?: "here" | "everywhere";
  /** Answers false or null, or fails, when the user is told that it was not saved. */
  run(app: LivingApp): Promise<unknown>;
}

/** Nothing when there is no thing yet that it could change. */
type Plan = (count: number, random: Random, seen: Seen) => Deed | undefined;

const DAY_MS = 86_400_000;
/**
 * The Swedish locale writes dates as YYYY-MM-DD. The fixed zone keeps the machine's own from
 * shifting the day: 20:00 UTC already counts as the next day.
 */
const dateOf = (daysAgo: number) =>
  new Date(Date.now() - daysAgo * DAY_MS).toLocaleDateString("sv", { timeZone: "Asia/Shanghai" });

const RING = { adapterId: "coolwear-ring", deviceId: "AA:BB:CC:DD:EE:FF" };

/** Each phone changes things of its own, so that it is plain whose word holds. */
const ownPlans: Record<Owner, Plan[]> = {
  first: [
    (count) => ({ name: "bio", value: `bio ${count}`, run: (app) => app.edit({ bio: `bio ${count}` }) }),
    (count) => ({
      name: "persona",
      value: `name ${count}`,
      // Starts from the stored persona so that its other fields survive the new nickname.
      async run(app) {
        const persona = (await app.loadSleepPersona()) ?? app.createEmptyPersona();
        await app.saveSleepPersona({ ...persona, nickname: `name ${count}`, completedAt: new Date().toISOString() });
      },
    }),
    (_count, random) => {
      const sleepMonitoring = random() < 0.5;
      return {
        name: "consent",
        value: String(sleepMonitoring),
        // The update's own answer is passed over; the flag asked for afterwards decides.
        async run(app) {
          await app.updatePrivacyConsent({ sleepMonitoring });
          return app.isPrivacyConsentSaved();
        },
      };
    },
    (_count, random) => {
      const voiceStyleId = pick(random, ["gentle_companion", "moon_rational", "morning_light", "playful_cute"]);
      return { name: "voice", value: voiceStyleId, run: (app) => app.saveVoicePrefs({ voiceStyleId }) };
    },
    (count) => {
      // Runs from 300 to 399, and the two stages add up to it: a count of 250 gives 350 minutes,
      // 60 deep and 290 light.
      const totalMinutes = 300 + (count % 100);
      const sleep = { totalMinutes, deepMinutes: 60, lightMinutes: totalMinutes - 60 };
      // The offset matches the zone of dateOf, so the waking time falls on the day in the deed's
      // name.
      const extra = { sleepEndTimeMs: Date.parse(`${dateOf(0)}T07:30:00+08:00`) };
      return {
        name: `night ${dateOf(0)}`,
        value: String(totalMinutes),
        // Both must hold: the last night shows these very minutes, and the nights are reported as
        // saved.
        async run(app) {
          await app.upsertRingSleepRecord({ ...RING, timestamp: Date.now(), sleep, extra });
          return app.getLastSleepNight()?.durationMinutes === totalMinutes && app.areSleepNightsSaved();
        },
      };
    },
  ],
  second: [
    (count) => ({ name: "height", value: `${100 + count}`, run: (app) => app.edit({ height: 100 + count }) }),
    (_count, random) => {
      const autoPlayTts = random() < 0.5;
      return { name: "autoplay", value: String(autoPlayTts), run: (app) => app.saveVoicePrefs({ autoPlayTts }) };
    },
  ],
};

/**
 * An empty owner matches the things of both phones. The name "memory first12" gives the id
 * "first12"; without a match the result is undefined, and the plan then has nothing to change.
 */
function anyId(kind: string, owner: string, random: Random, seen: Seen): string | undefined {
  const names = Object.keys(seen).filter((name) => name.startsWith(`${kind} ${owner}`));
  return pick(random, names)?.slice(kind.length + 1);
}

const commonPlans = (owner: Owner, days: readonly number[]): Plan[] => [
  (count) => {
    const text = `memory ${count}`;
    const entry = { id: `${owner}${count}`, text, kind: "fact", source: "user", salience: 0.8 } as const;
    return { name: `memory ${entry.id}`, value: text, run: (app) => app.addMemory(entry) };
  },
  (count, random, seen) => {
    const id = anyId("memory", owner, random, seen);
    const text = `reworded ${count}`;
    return id === undefined ? id : { name: `memory ${id}`, value: text, run: (app) => app.updateMemoryText(id, text) };
  },
  (_count, random, seen) => {
    // Unlike rewording and switching, a deletion may hit a memory made on the other phone.
    const id = anyId("memory", "", random, seen);
    if (id === undefined) return undefined;
    return { name: `memory ${id}`, value: undefined, removes: "everywhere", run: (app) => app.deleteMemory(id) };
  },
  (_count, random, seen) => {
    const id = anyId("memory", owner, random, seen);
    const isOn = random() < 0.5;
    const run = (app: LivingApp) => app.setMemoryAiEligible(`memory.id.${id}`, isOn);
    return id === undefined ? id : { name: `switch ${id}`, value: String(isOn), run };
  },
  (count) => {
    const text = `said ${count}`;
    const message = { id: `${owner}${count}`, role: "user", text, createdAt: new Date().toISOString() } as const;
    return { name: `chat ${message.id}`, value: text, run: (app) => app.appendChatMessages(message) };
  },
  (count) => {
    const device = { adapterId: "custom", deviceId: `${owner}${count}` };
    return { name: `device ${device.deviceId}`, value: "there", run: (app) => app.addUserDevice(device) };
  },
  (_count, random, seen) => {
    const id = anyId("device", owner, random, seen);
    if (id === undefined) return undefined;
    const run = (app: LivingApp) => app.removeUserDevice("custom", id);
    return { name: `device ${id}`, value: undefined, removes: "here", run };
  },
  (count, random) => {
    const nightDate = dateOf(pick(random, days));
    const checkIn = { nightDate, mood: 2, bedtimeBucket: "23_01", tags: [`tag ${count}`] } as const;
    // The constant's tags are readonly, so a mutable copy is passed.
    const run = (app: LivingApp) => app.upsertSubjectiveCheckIn({ ...checkIn, tags: [...checkIn.tags] });
    return { name: `check-in ${nightDate}`, value: `tag ${count}`, run };
  },
  (count, random) => {
    const date = dateOf(pick(random, days));
    // Steps of six minutes are tenths of an hour: a count of 45 gives 270 minutes, thus a duration
    // of 4.5.
    const minutes = 240 + 6 * (count % 40);
    const record = { date, score: 80, duration: minutes / 60, deepRatio: 0.2, remRatio: 0.2 };
    return { name: `night ${date}`, value: String(minutes), run: (app) => app.ingestManualSleepRecord(record) };
  },
];

/**
 * The days keep nights and check-ins from clashing: the first phone uses one and two days ago, the
 * second three and four, and today is left to the ring.
 */
const plans: Record<Owner, Plan[]> = {
  first: [...ownPlans.first, ...commonPlans("first", [1, 2])],
  second: [...ownPlans.second, ...commonPlans("second", [3, 4])],
};

/**
 * Draws again when a plan has nothing to change. An empty view can't trap it, because each owner
 * has plans that need no existing thing, such as adding a memory.
 */
export function nextDeed(owner: Owner, count: number, random: Random, seen: Seen): Deed {
  return pick(random, plans[owner])(count, random, seen) ?? nextDeed(owner, count, random, seen);
}

/**
 * An answer of undefined counts as saved; false, null and a rejection don't. If the app is killed
 * midway the promise can stay pending, so a caller can't count on it to settle.
 */
export const isCalledSaved = (deed: Deed, app: LivingApp): Promise<boolean> =>
  deed.run(app).then(
    (answer) => answer !== false && answer !== null,
    () => false,
  );

/**
 * Only undefined drops out: false is kept as the text "false", so a switch turned off still shows.
 */
const toSeen = (things: [name: string, value: unknown][]): Seen =>
  Object.fromEntries(things.filter(([, value]) => value !== undefined).map(([name, value]) => [name, String(value)]));

/** All that the user has made, as this phone shows it. */
export async function look(app: LivingApp): Promise<Seen> {
  const [profile, persona, consent, voice, devices, nights, messages, memories] = await Promise.all([
    app.loadUserProfile(),
    app.loadSleepPersona(),
    app.loadPrivacyConsent(),
    app.loadVoicePrefs(),
    app.getUserDevices(),
    app.loadSleepNights(),
    app.loadChatMessages(),
    app.loadMemoryStore(),
  ]);
  // A duration of 0 counts as no night, while a check-in on the same date is still listed. Only
  // the first tag is shown, which is the one that a deed writes.
  return toSeen([
    ["bio", profile.bio],
    ["height", profile.height],
    ["persona", persona?.nickname],
    ["consent", consent.sleepMonitoring],
    ["voice", voice.voiceStyleId],
    ["autoplay", voice.autoPlayTts],
    ...devices.map(({ deviceId }): [string, string] => [`device ${deviceId}`, "there"]),
    ...nights.flatMap(({ nightDate, morningTags, durationMinutes }): [string, unknown][] => [
      [`check-in ${nightDate}`, morningTags?.[0]],
      [`night ${nightDate}`, durationMinutes || undefined],
    ]),
    ...messages.map(({ id, text }): [string, string] => [`chat ${id}`, text]),
    ...memories.flatMap(({ id, text, aiEligible }): [string, unknown][] => [
      [`memory ${id}`, text],
      [`switch ${id}`, aiEligible],
    ]),
  ]);
}

/** What the app and the server have made of it, as far as it is the same on every phone. */
export const lookAtDerived = (app: LivingApp, hasEnergy: boolean): Seen =>
  toSeen([
    ["energy", hasEnergy ? JSON.stringify(app.getEnergyAccount()) : undefined],
    ...app
      .queryUserFacts()
      .filter(({ domain }) => domain !== "constraint")
      .map(({ stableKey, displayText }): [string, string] => [`fact ${stableKey}`, displayText]),
  ]);
