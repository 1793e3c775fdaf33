import type { Shared } from "@server/http";
import { JOIN, night } from "@tests/kits/cbtiNights";
import { vi } from "vitest";
import { civilDaysBetween, DAY_MS, localClock, MINUTE_MS, rollCivilDays } from "@/core/time";
import type { HomeAdvice } from "@/features/mind/insights/advice/types";
import type { NightLabExperiment } from "@/features/play/nightSchool/labTypes";
import type { TrendDiagnosisCard } from "@/features/play/nightSchool/trendTypes";
import type { LivingApp } from "./lossPhone";
import { type Owner, type Plan, pick } from "./lossUser";

/** The nights of the programme's diary; each can be written down for three days. */
const DIARY_NIGHTS = ["2026-06-07", "2026-06-08", "2026-06-09"];
/** A trial whose result is what she tells of her mornings: no device is needed. */
const FIRST_TRIAL = "lower-pre-sleep-arousal";
/** The deeds that are paid for, with what the server's ledger calls them. */
export const PAID = { exercise: "完成任务：478呼吸练习", letter: "来信" };
const EVENING = 18;
const NOTICES = "@velmo_notification_inbox";
const MEASURED = "@velmo_sleep_observations";
const RECIPES = "@sleep_custom_sound_recipes_v2";
const CLASSES = "@velmo_night_school";
const EXPERIMENTS = "@velmo_night_lab";

/** Whether a store is written, for things of which the app says nothing when the phone can't keep them. */
export const isStored = async (app: LivingApp, key: string): Promise<boolean> =>
  (await app
    .registeredStores()
    .find((store) => store.key === key)
    ?.isSaved()) ?? false;

function tryOut(app: LivingApp, id: string) {
  const advice = { id: FIRST_TRIAL, title: id, reason: "", action: "companion_plan" } as HomeAdvice;
  const detail = app.buildHomeAdviceDetail({ advice, lastNight: null, nights: [], insight: null });
  return app.startExperimentFromHomeAdvice({ ...detail, adviceId: id }, []);
}

/** What she began some days ago. */
export async function beginProgramme(app: LivingApp): Promise<void> {
  await app.joinCbti(JOIN);
  await tryOut(app, FIRST_TRIAL);
}

/** The phone beside the pillow feels her turn over, twice a minute. */
async function sleepBeside(app: LivingApp, minutes: number): Promise<boolean> {
  if (!(await app.startSleepMonitoring())) return false;
  const turn = (side: number) => app.phone.accelerometer.move(side, -0.48, 0.64);
  turn(0.6);
  for (let half = 1; half <= 2 * minutes; half++) {
    turn(0.6 + (half % 2) * 0.05);
    vi.setSystemTime(Date.now() + MINUTE_MS / 2);
  }
  return (await app.stopSleepMonitoring()) !== null && app.isNightSaved();
}

/** Two nights, of which the full phone's sleep data take neither: both wait. */
async function sleepOnFullPhone(app: LivingApp, minutes: number): Promise<boolean> {
  const nextNight = Date.now() + DAY_MS;
  app.failing.add(MEASURED);
  if (!(await sleepBeside(app, minutes))) return false;
  vi.setSystemTime(nextNight);
  await sleepBeside(app, minutes + 1);
  return app.isNightSaved();
}

/** What she does for her sleep, by what belongs together. */
export const SLEEP_THEMES: readonly (readonly Plan[])[] = [
  [
    (count, random) => {
      // By whatever clock, she writes down only what she has slept, and what its page still offers her.
      const offered = DIARY_NIGHTS.filter((date) => [0, 1, 2].includes(civilDaysBetween(date, localClock().date)));
      if (!offered.length) return undefined;
      const nightDate = pick(random, offered);
      const name = `diary ${nightDate}`;
      const mistyped = random() < 0.5 ? undefined : 100 + count;
      return {
        name,
        value: String(count),
        // Where nothing else tells of the night, it is as long as the diary says.
        besides: [
          ...(mistyped ? [{ name, value: String(mistyped) }] : []),
          ...[count, mistyped ?? count].map((awake) => ({ name: `night ${nightDate}`, value: String(480 - awake) })),
        ],
        waits: true,
        async run(app) {
          const save = (minutes: number) => app.saveCbtiDiary(nightDate, night("23:00", minutes));
          // She corrects it while the phone is still sending the first entry.
          if (mistyped) await Promise.race([save(mistyped).catch(() => undefined), app.nextCall()]);
          // Another phone's later entry stands, and she is told so.
          return !(await save(count)).conflict;
        },
      };
    },
    (count, _random, _seen, owner) => {
      const text = `worry ${count}`;
      const run = (app: LivingApp) => app.addWorry(text, null);
      return { name: `${owner}'s ${text}`, value: "there", waits: true, run };
    },
  ],
  [
    (count, _random, _seen, owner) => {
      const id = `trial ${count}`;
      const run = (app: LivingApp) => tryOut(app, id);
      return { name: `${owner}'s ${id}`, value: "there", waits: true, run };
    },
    (_count, random, _seen, owner) => {
      const nightDate = pick(random, DIARY_NIGHTS);
      const response = pick(random, ["done", "missed"] as const);
      return {
        name: `${owner}'s answer ${nightDate}`,
        value: response,
        waits: true,
        async run(app) {
          const trials = await app.loadSleepExperimentHistory();
          const first = trials.find(({ sourceAdviceId }) => sourceAdviceId === FIRST_TRIAL);
          return first ? app.recordExperimentResponse(first.id, nightDate, response) : null;
        },
      };
    },
  ],
  [
    (count) => {
      const heartRate = 40 + count;
      const measured = { adapterId: "custom", deviceId: "ring", vitals: { heartRate } };
      return { name: `pulse ${heartRate}`, value: "there", run: (app) => app.persistMeasureSession(measured) };
    },
    (count) => {
      const taken = { adapterId: "custom", deviceId: "band", startedAt: Date.now(), samples: [1, 2, 3], ai: {} };
      const run = (app: LivingApp) => app.persistEcgSession({ ...taken, sampleCount: count });
      return { name: `ecg ${count}`, value: "there", run };
    },
  ],
  [
    (count, random, seen, owner) => {
      const { date, hour } = localClock();
      const minutes = 242 + 2 * (count % 40);
      // Only the other phone has a ring. Who works at night sleeps by day. A night that is still to come is not shown.
      const isFree = DIARY_NIGHTS.includes(date) && hour < EVENING && !seen[`night ${date}`];
      if (owner === "first" || !isFree) return undefined;
      const deed = { name: `night ${date}`, value: String(minutes) };
      if (random() < 0.7) return { ...deed, run: (app) => sleepBeside(app, minutes) };
      const besides = [{ name: `night ${rollCivilDays(date, 1)}`, value: String(minutes + 1) }];
      return { ...deed, besides, run: (app) => sleepOnFullPhone(app, minutes) };
    },
    (count, _random, _seen, owner) => {
      const id = `${owner}${count}`;
      const timestamp = new Date().toISOString();
      const clip = {
        id,
        uri: "",
        timestamp,
        durationMillis: 9000,
        type: "snore",
        confidence: 1,
        sessionId: "",
      } as const;
      return {
        name: `clip ${id}`,
        value: "there",
        async run(app) {
          await app.keepClip(clip, timestamp.slice(0, 10));
          return app.saveClips({ push: true });
        },
      };
    },
  ],
  [
    // Seen by nobody but the server: what she was told she earned is compared with its ledger.
    (count, _random, _seen, owner) => ({
      name: "letter",
      value: undefined,
      async run(app) {
        const { totalEarned } = app.getEnergyAccount();
        const claim = { claimType: "standin_reveal", sourceId: `${owner}${count}` };
        return (await app.earnEnergy(3, PAID.letter, claim)).totalEarned > totalEarned;
      },
    }),
    (_count, random) => {
      const isAnswerLost = random() > 0.5;
      return {
        name: "exercise",
        value: undefined,
        async run(app) {
          if (isAnswerLost) app.failing.add("/energy/tasks/breathing/complete");
          await app.submitTaskEvidence("breathing", { type: "breathing_478" });
          return (await app.claimTask("breathing")).success;
        },
      };
    },
    (count, _random, _seen, owner) => {
      const identifier = `notice ${count}`;
      return {
        name: `${owner}'s ${identifier}`,
        value: "there",
        async run(app) {
          await app.ingestInboxItem(app.inboxItemFromNotification({ identifier }));
          return isStored(app, NOTICES);
        },
      };
    },
    (_count, random, _seen, owner) => {
      const gapRecall = random() < 0.5;
      return {
        name: `${owner}'s recalls`,
        value: String(gapRecall),
        async run(app) {
          await app.updateNotificationPrefs({ gapRecall });
          return app.areNotificationPrefsSaved();
        },
      };
    },
    (count, _random, _seen, owner) => {
      const id = `recipe ${count}`;
      const slots = { slotA: { volume: 1 }, slotB: { volume: 1 }, slotC: { volume: 1 } };
      return {
        name: `${owner}'s ${id}`,
        value: "there",
        waits: true,
        async run(app) {
          await app.saveCustomRecipe({ id, name: id, description: "", tags: [], slots });
          return isStored(app, RECIPES);
        },
      };
    },
    (count, _random, _seen, owner) => {
      const id = `card ${count}`;
      const told = { lever: "sound_masking", leverLabel: "", bottleneckDimension: "latency" } as const;
      return {
        name: `${owner}'s ${id}`,
        value: "there",
        async run(app) {
          await app.saveDiagnosisCard({ id, nightDate: "2026-06-08", ...told } as TrendDiagnosisCard);
          return isStored(app, CLASSES);
        },
      };
    },
    (count, _random, _seen, owner) => {
      const id = `experiment ${count}`;
      return {
        name: `${owner}'s ${id}`,
        value: "there",
        async run(app) {
          await app.saveExperiment({ id, nightDate: id, status: "draft", anomalyText: "" } as NightLabExperiment);
          return isStored(app, EXPERIMENTS);
        },
      };
    },
  ],
];

/** The themes whose things lie on the phone under her name. */
export const KEPT_THEMES = SLEEP_THEMES.slice(0, 2).flat();

/** How often the server has paid for a deed. */
export const countPayments = ({ store }: Shared, description: string): number =>
  store
    .list<{ description: string }[]>("ledger")
    .flatMap(({ value }) => value)
    .filter((entry) => entry.description === description).length;

/** What the monitor itself still knows of the nights. */
export async function measuredNights(app: LivingApp): Promise<[name: string, minutes: unknown][]> {
  const { last, waiting } = await app.nightRecords.load();
  return [...waiting, ...(last ? [last] : [])].map((record) => {
    const { endTime = "", durationMinutes } = app.describeNight(record);
    return [`night ${localClock(Date.parse(endTime)).date}`, durationMinutes];
  });
}

/** A clock that runs behind takes what was measured by one far ahead for still to come: stored, and not shown for now. */
async function awaitedMeasurements(app: LivingApp) {
  const [pulses, ecgs] = await Promise.all([app.getMeasureSummariesForSync(), app.getEcgSummariesForSync()]);
  return {
    pulses: pulses.filter(({ measuredAt }) => !app.isOfAge(measuredAt)),
    ecgs: ecgs.filter(({ endedAt }) => !app.isOfAge(endedAt)),
  };
}

/** How this phone shows what she did for her sleep. */
export async function lookAtSleeper(app: LivingApp, owner: Owner): Promise<[name: string, value: unknown][]> {
  const [{ diary }, worries, trials, pulses, ecgs, clips, notices, { gapRecall }, recipes, school, lab] =
    await Promise.all([
      app.loadCbtiState(),
      app.loadWorries(),
      app.loadSleepExperimentHistory(),
      app.getMeasureHistory(),
      app.getEcgHistory(),
      app.loadSleepAudioClips(),
      app.loadInbox(),
      app.loadNotificationPrefs(),
      app.loadCustomRecipes(),
      app.loadNightSchoolState(),
      app.loadNightLabState(),
    ]);
  const awaited = await awaitedMeasurements(app);
  const there = (names: unknown[], kind = "") => names.map((name): [string, string] => [`${kind}${name}`, "there"]);
  const here = `${owner}'s `;
  return [
    ...diary.map(({ nightDate, solMin }): [string, unknown] => [`diary ${nightDate}`, solMin]),
    ...there(
      [...pulses, ...awaited.pulses].map(({ vitals }) => vitals.heartRate),
      "pulse ",
    ),
    ...there(
      [...ecgs, ...awaited.ecgs].map(({ sampleCount }) => sampleCount),
      "ecg ",
    ),
    ...there(
      clips.map(({ id }) => id),
      "clip ",
    ),
    [`${here}recalls`, gapRecall],
    ...trials
      .flatMap(({ opportunities = [] }) => opportunities)
      .map(({ outcomeNightDate, response }): [string, unknown] => [`${here}answer ${outcomeNightDate}`, response]),
    ...there(
      [
        ...worries.map(({ text }) => text),
        ...trials.map(({ sourceAdviceId }) => sourceAdviceId),
        ...notices.map(({ sourceId }) => sourceId),
        ...[...recipes, ...school.diagnosisCards, ...lab.experiments].map(({ id }) => id),
      ],
      here,
    ),
  ];
}
