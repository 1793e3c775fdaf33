/*
 * Makes the deeds that the loss test's users do on their phones. A plan gets a running number, the
 * random source, what has been seen and the phone's owner, and gives a deed: the name of the thing
 * it touches, the value it gives to it, and a `run` that does it through the app. Deeds on the
 * same thing share its name, so adding, rewording and deleting a memory can be held against each
 * other. A plan whose deed isn't possible just now gives undefined, and `nextDeed` then draws
 * another. All chance is drawn while planning, not in `run`, so that the value told and the deed
 * done agree.
 */
import { DISCOVER_THEME } from "./lossDiscover";
import { DREAM_THEME } from "./lossDreams";
import { GARDEN_THEME } from "./lossGarden";
import type { LivingApp } from "./lossPhone";
import { PLAY_THEMES } from "./lossPlay";
import { SLEEP_THEMES } from "./lossSleeper";
import { anyId, type Deed, type Plan, pick, type Random } from "./lossUser";

/** Few days, so that both phones often have the same one in hand. */
const DAYS = ["2026-06-05", "2026-06-06", "2026-06-07"];
/**
 * Used as the field names of the consent that is changed, so they have to be spelt as the app
 * spells them.
 */
export const CONSENTS = ["sleepMonitoring", "deviceHealthData"] as const;
const VOICES = ["gentle_companion", "moon_rational", "morning_light", "playful_cute"];

/**
 * Lays the changed fields over the profile as this phone has it now, so that a deed on the bio
 * hands back the height it found.
 */
const edit = async (app: LivingApp, fields: object) =>
  app.saveUserProfile({ ...(await app.loadUserProfile()), ...fields });

/**
 * Adding a dream and telling it again both go through here; under one id they differ in the text
 * alone.
 */
const dream = (id: string, text: string) => ({ id, date: "2026-06-08", text, tags: [], mood: "平静" });

/** What belongs together. */
export const THEMES: readonly (readonly Plan[])[] = [
  ...SLEEP_THEMES,
  GARDEN_THEME,
  DREAM_THEME,
  DISCOVER_THEME,
  ...PLAY_THEMES,
  [
    (count) => ({ name: "bio", value: `bio ${count}`, run: (app) => edit(app, { bio: `bio ${count}` }) }),
    (count) => ({ name: "height", value: `${100 + count}`, run: (app) => edit(app, { height: 100 + count }) }),
    (count) => ({
      name: "persona",
      value: `name ${count}`,
      async run(app) {
        // Until a persona has been saved there is none to change, so the first deed starts from an
        // empty one.
        const persona = (await app.loadSleepPersona()) ?? app.createEmptyPersona();
        await app.saveSleepPersona({ ...persona, nickname: `name ${count}`, completedAt: new Date().toISOString() });
      },
    }),
  ],
  [
    (_count, random) => {
      const name = pick(random, CONSENTS);
      // Drawn once and used three times: for the value, for what the deed takes away, and for the
      // change itself.
      const isGiven = random() < 0.5;
      return {
        name,
        value: String(isGiven),
        // Who doesn't want his nights heard loses the sounds that were kept of them.
        ...(name === "sleepMonitoring" && !isGiven && { takes: "clip " }),
        async run(app) {
          await app.updatePrivacyConsent({ [name]: isGiven });
          // Asked after the change has been awaited, so that the answer speaks of this change and
          // not of the state before it.
          return app.isPrivacyConsentSaved();
        },
      };
    },
    (_count, random) => {
      const voiceStyleId = pick(random, VOICES);
      return { name: "voice", value: voiceStyleId, run: (app) => app.saveVoicePrefs({ voiceStyleId }) };
    },
    (_count, random) => {
      // Saved by the same call as the voice but under a name of its own, for each deed hands over
      // just its one field.
      const autoPlayTts = random() < 0.5;
      return { name: "autoplay", value: String(autoPlayTts), run: (app) => app.saveVoicePrefs({ autoPlayTts }) };
    },
  ],
  [
    (count, _random, _seen, owner) => {
      // The first day, each time. Typed-in nights pick from all three days, so the two kinds meet
      // on this one.
      const [nightDate = ""] = DAYS;
      // The ring's night is never as long as one that is typed in.
      const totalMinutes = 241 + 6 * (count % 40);
      // Light sleep is the rest, so that the parts add up to the total: 241 minutes are 60 deep
      // and 181 light.
      const sleep = { totalMinutes, deepMinutes: 60, lightMinutes: totalMinutes - 60 };
      // Only one of the phones has a ring.
      if (owner === "second") return undefined;
      return {
        name: `night ${nightDate}`,
        value: String(totalMinutes),
        async run(app) {
          await app.ingestRingSleepSummary({ nightDate, date: nightDate, deviceId: "ring", ...sleep });
          // Both must hold: the night has the length just given, and the store says that its
          // nights are saved. A night that kept another length makes the answer false.
          return app.getSleepNight(nightDate)?.durationMinutes === totalMinutes && app.areSleepNightsSaved();
        },
      };
    },
    (count, random) => {
      const date = pick(random, DAYS);
      // From 240 to 474 in steps of six, beginning again after 40 counts. Count 7 gives 282 here
      // and 283 for the ring, so the length alone tells which of them a night came from.
      const minutes = 240 + 6 * (count % 40);
      // The record takes hours, while the answer is compared in minutes. Steps of six minutes are
      // tenths of an hour: 282 minutes are 4.7 hours.
      const record = { date, score: 80, duration: minutes / 60, deepRatio: 0.2, remRatio: 0.2 };
      return {
        name: `night ${date}`,
        value: String(minutes),
        // What a device measured stays, and the user is told so.
        run: async (app) => (await app.ingestManualSleepRecord(record))?.durationMinutes === minutes,
      };
    },
    (count, random) => {
      const nightDate = pick(random, DAYS);
      const checkIn = { nightDate, mood: 2, bedtimeBucket: "23_01", tags: [`tag ${count}`] } as const;
      // `as const` makes the tags read-only, so the call gets a copy that may be changed.
      const run = (app: LivingApp) => app.upsertSubjectiveCheckIn({ ...checkIn, tags: [...checkIn.tags] });
      return { name: `check-in ${nightDate}`, value: `tag ${count}`, run };
    },
    (_count, random, _seen, owner) => {
      const nightDate = pick(random, DAYS);
      const run = (app: LivingApp) => app.markNightPublishedOnDiscover(nightDate);
      // The owner is part of the name: when both phones share the same night, these are two things
      // and not one.
      return { name: `${owner}'s shared ${nightDate}`, value: "there", run };
    },
  ],
  [
    (count, _random, _seen, owner) => {
      const text = `memory ${count}`;
      // The owner in the id keeps the two phones' memories apart even at the same count.
      const entry = { id: `${owner}${count}`, text, kind: "fact", source: "user", salience: 0.8 } as const;
      return { name: `memory ${entry.id}`, value: text, run: (app) => app.addMemory(entry) };
    },
    (count, random, seen) => {
      const id = anyId("memory", random, seen);
      const text = `reworded ${count}`;
      // With no memory to reword there is no deed, and the undefined goes on to `nextDeed`.
      return id === undefined
        ? id
        : { name: `memory ${id}`, value: text, run: (app) => app.updateMemoryText(id, text) };
    },
    (_count, random, seen) => {
      const id = anyId("memory", random, seen);
      if (id === undefined) return undefined;
      // An undefined value stands for being gone. A memory is removed `everywhere`, a device
      // further down only `here`.
      return { name: `memory ${id}`, value: undefined, removes: "everywhere", run: (app) => app.deleteMemory(id) };
    },
    (_count, random, seen) => {
      const id = anyId("memory", random, seen);
      const isOn = random() < 0.5;
      const run = (app: LivingApp) => app.setMemoryAiEligible(`memory.id.${id}`, isOn);
      // Named apart from the memory itself, so that turning its switch is not taken for a change
      // of its text.
      return id === undefined ? id : { name: `switch ${id}`, value: String(isOn), run };
    },
  ],
  [
    (count, _random, _seen, owner) => {
      const id = `${owner}${count}`;
      const text = `dreamt ${count}`;
      return { name: `dream ${id}`, value: text, run: (app) => app.addDreamEntry(dream(id, text)) };
    },
    (count, random, seen) => {
      const id = anyId("dream", random, seen);
      const text = `told again ${count}`;
      // The same call as for a new dream, but with an id that is already known.
      return id === undefined
        ? id
        : { name: `dream ${id}`, value: text, run: (app) => app.addDreamEntry(dream(id, text)) };
    },
  ],
  [
    (count, _random, _seen, owner) => {
      const text = `said ${count}`;
      const message = { id: `${owner}${count}`, role: "user", text, createdAt: new Date().toISOString() } as const;
      return { name: `chat ${text}`, value: "there", run: (app) => app.appendChatMessages(message) };
    },
  ],
  [
    (count, _random, _seen, owner) => {
      // The adapter is the same for all devices here, and the removal below has to name it again.
      const device = { adapterId: "custom", deviceId: `${owner}${count}` };
      return { name: `device ${device.deviceId}`, value: "there", run: (app) => app.addUserDevice(device) };
    },
    (_count, random, seen, owner) => {
      const id = anyId("device", random, seen);
      // Ids begin with the owner's name, so this lets a phone remove just the devices that it
      // added itself. It also ends the plan when there is no device at all.
      if (!id?.startsWith(owner)) return undefined;
      const run = (app: LivingApp) => app.removeUserDevice("custom", id);
      return { name: `device ${id}`, value: undefined, removes: "here", run };
    },
  ],
];

/**
 * The plans of two themes in one row. Both are drawn from the full list, so they can be the same
 * theme twice.
 */
export type Interests = readonly Plan[];
/** What somebody cares for in a round. Of few themes, things meet more often than of all. */
export const pickInterests = (random: Random): Interests => [pick(random, THEMES), pick(random, THEMES)].flat();

/**
 * If the plan drawn can't give a deed, it draws again, now from all themes and not just from the
 * user's interests, until one can. That comes to an end because plans such as the one for the bio
 * give a deed whatever has been seen.
 */
export const nextDeed = (interests: Interests, ...[count, random, seen, owner]: Parameters<Plan>): Deed =>
  pick(random, interests)(count, random, seen, owner) ?? nextDeed(THEMES.flat(), count, random, seen, owner);
