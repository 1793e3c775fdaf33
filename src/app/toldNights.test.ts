/*
 * Feeds a night to the app in many ways and checks that all the places that tell of it give the
 * same numbers. `start` loads a new set of modules into `app` for each test. `ring`, `bed`,
 * `phone` and `typed` set the night down through the app's own functions, `tell` gathers the texts
 * made from it, and patterns pick out lengths, scores and shares of deep sleep. Since `app` is
 * replaced, the app's functions have to be called through it and not through a static import.
 */
import { beforeEach, expect, it, vi } from "vitest";

vi.spyOn(console, "warn").mockImplementation(() => {});

/**
 * Takes a time to the minute and reads it at +08:00, whatever the zone of the machine:
 * 2026-06-08T02:00 is 18:00 UTC on the 7th.
 */
const at = (text: string) => Date.parse(`${text}:00+08:00`);

/**
 * Turns a union of module types into their intersection. The first condition makes one function
 * type for each part, and inferring a single parameter that suits them all yields `A & B` from `A
 * | B`.
 */
type All<Parts> = (Parts extends unknown ? (part: Parts) => void : never) extends (all: infer Whole) => void
  ? Whole
  : never;

/** A new phone, with every place that tells of nights. */
async function start() {
  // Empties the module cache, so the imports below run their modules again and no state of an
  // earlier test is left in them.
  vi.resetModules();
  // Set before the imports, so a module that reads the disk while it loads finds the new, empty
  // one.
  Object.assign(globalThis, { phoneDisk: new Map() });
  const parts = await Promise.all([
    import("@/features/nights/sleep/nightStore"),
    import("@/features/nights/sleep/consumptionState"),
    import("@/features/nights/sleep/ingest/nights"),
    import("@/features/nights/sleep/ringNightEntry"),
    import("@/features/nights/sleep/lastNight"),
    import("@/features/nights/beds/nights"),
    import("@/features/nights/devices/userDevices"),
    import("@/features/sound/sleepMonitor/nightRecords"),
    import("@/features/sound/sleepMonitor/handOver"),
    import("@/features/sound/sleepMonitor/phoneMonitor"),
    import("@/features/sound/sleepMonitor/clipClassifier"),
    import("@/features/nights/sleepWording/sleepSummary"),
    import("@/features/pages/home/cards/overviewTexts"),
    import("@/features/pages/report/reportView"),
    import("@/features/pages/report/portrait/weeklyPortrait"),
    import("@/features/pages/monitor/reportTexts"),
    import("@/features/mind/insights/report/ruleInsight"),
    import("@/features/mind/insights/pipeline/dailyBundle"),
    import("@/features/mind/insights/experiments/measure"),
    import("@/features/mind/insights/userContext/userContextService"),
    import("@/features/mind/notices/ownDate"),
    import("@/features/mind/notices/wording"),
    import("@/features/mind/dreams/proxy/deepSleep"),
    import("@/features/talk/chat/context/healthContext"),
    import("@/features/talk/consult/evidence"),
    import("@/features/talk/intents/shareDrafts"),
    import("@/features/talk/agent/nights/reportSections"),
    import("@/features/talk/companion/chat/openingMessages"),
    import("@/features/pages/wallet/walletRules"),
    import("@/features/play/tasks/taskRecommender"),
    import("@/features/user/energy/defaultTasks"),
    import("@/features/mind/ai/radarAdvice"),
    import("@/features/play/pet/lastNightScore"),
    import("@/features/play/garden/rules/nourish"),
    import("@/features/mind/cbti/usePlanMode"),
    import("@/features/user/profile/profileStore"),
  ]);
  // All exports land in one object. Where two modules export the same name, the later in the list
  // wins.
  return Object.assign({}, ...parts) as All<(typeof parts)[number]>;
}
let app: Awaited<ReturnType<typeof start>>;

const wake = (time: string) => vi.setSystemTime(at(time));
const RING = { adapterId: "crp-smart-ring", deviceId: "A1:B2:C3:D4:E5:F6" };
const BED = { adapterId: "qel-iswb", deviceId: "QEL1" };
/**
 * Light sleep takes what the two rounded fifths leave, so the three stages add up to the total:
 * 430 gives 86 deep, 86 REM and 258 light. The 15 minutes awake come on top.
 */
const stages = (total: number) => ({
  totalMinutes: total,
  deepMinutes: Math.round(total * 0.2),
  remMinutes: Math.round(total * 0.2),
  lightMinutes: total - 2 * Math.round(total * 0.2),
  awakeMinutes: 15,
});
/**
 * `minutes` is the time slept and not the span: `wearRing` tells of 430 minutes between 23:10 and
 * 06:40, which lie 450 apart. `read` is when the ring hands the night over, and the clock is set
 * to it first.
 */
async function ring(from: string, to: string, minutes: number, read = "2026-06-08T08:00") {
  wake(read);
  const extra = { sleepStartTimeMs: at(from), sleepEndTimeMs: at(to) };
  await app.upsertRingSleepRecord({ ...RING, timestamp: at(read), sleep: stages(minutes), extra });
}
async function bed(from: string, to: string, minutes: number) {
  wake("2026-06-08T08:00");
  const night = { nightDate: "2026-06-08", durationMinutes: minutes, sleepStart: new Date(at(from)).toISOString() };
  const told = {
    ...night,
    ...stages(minutes),
    sleepEnd: new Date(at(to)).toISOString(),
    avgHeartRate: 58,
    awakenings: 1,
  };
  const read = app.readBedNight(told as never);
  // A night that the reader turns down is not stored, and then shows up as missing numbers in the
  // test.
  if (read) await app.ingestRingSleepSummary({ ...read, ...BED });
}
/** "d30 a5": half an hour without any movement, then five minutes of it. */
async function phone(from: string, plan: string, used: string[] = [], breaths = 0) {
  // One letter stands for half a minute, so each minute gives two: "d30 a5" becomes 60 times d and
  // 10 times a.
  const epochs = plan
    .split(" ")
    .map((part) => part[0]!.repeat(2 * Number(part.slice(1))))
    .join("");
  const startedAt = at(from);
  const endedAt = startedAt + epochs.length * 30_000;
  // The app looks at the night at 08:00 or later, even if the recording ended before, as STILL
  // does at 05:58.
  vi.setSystemTime(Math.max(endedAt, at("2026-06-08T08:00")));
  // Times of use become places in `epochs`: 03:02 is 242 minutes after 23:00, so it is 484.
  const usedIn = used.map((time) => (at(time) - startedAt) / 30_000);
  const flags = { hasListened: true, isCutOff: false, isHandedOver: false, isRewarded: false };
  // One event a minute, from half an hour into the night: 120 of them reach from 23:30 to 01:29.
  const breathEvents = Array.from({ length: breaths }, (_, index) => {
    return {
      observedAt: new Date(startedAt + (30 + index) * 60_000).toISOString(),
      clipId: `${index}`,
      confidence: 0.8,
    };
  });
  const sounds = { ...app.NO_CLIPS, breathEvents };
  const last = { id: `sleep_${startedAt}`, startedAt, endedAt, epochs, usedIn, sounds, ...flags };
  // The record has to be stored first, because `handOverNight` is given no night and must find it
  // there.
  await app.nightRecords.change((records) => app.withEnded(records, last));
  await app.handOverNight();
}
const typed = (hours: number) => app.ingestManualSleepRecord({ date: "6-8", duration: hours, remRatio: 0.22 });

/**
 * 418 minutes from end to end, of which the two still stretches make 202 + 210 = 412, the length
 * expected below.
 */
const STILL = "a3 d202 a1 d210 a2";
/**
 * Without the stretches of a, 400 minutes remain, and d has 100 of them: hence 400 and 25 percent
 * in the table.
 */
const MOVES = "a12 l40 d25 r20 l55 d25 r20 l55 d25 r20 l55 d25 r20 l15 a3";
const wearRing = () => ring("2026-06-07T23:10", "2026-06-08T06:40", 430);

/**
 * An empty list is a demand too: no place may give a number of that kind. A still phone may tell
 * how long, but neither a score nor deep sleep.
 */
type Known = [lengths: number[], scores: number[], deep: number[]];

/** How each night is fed, and all lengths in minutes, scores and percents of deep sleep that anybody may tell of it. */
const NIGHTS: [string, () => Promise<unknown>, Known][] = [
  ["a still phone", () => phone("2026-06-07T23:00", STILL), [[412], [], []]],
  ["and its user writes at three", () => phone("2026-06-07T23:00", STILL, ["2026-06-08T03:02"]), [[407], [], []]],
  ["a phone that moves", () => phone("2026-06-07T23:00", MOVES), [[400], [71], [25]]],
  ["a ring", wearRing, [[430], [82], [20]]],
  ["a ring taken off at two", () => ring("2026-06-07T23:10", "2026-06-08T02:00", 160), [[160], [52], [20]]],
  [
    "a doze by day",
    async () => {
      await wearRing();
      await ring("2026-06-08T13:00", "2026-06-08T13:50", 45, "2026-06-08T14:00");
    },
    [[430], [82], [20]],
  ],
  ["a bed", () => bed("2026-06-07T23:20", "2026-06-08T06:50", 425), [[425], [82], [20]]],
  [
    "a ring beside the bed that counts",
    async () => {
      // The bed is added before any night comes in. The ring writes last and still loses, so the
      // result doesn't hang on the order of writing.
      await app.addUserDevice(BED, true);
      await bed("2026-06-07T22:40", "2026-06-08T07:20", 480);
      await wearRing();
    },
    [[480], [82], [20]],
  ],
  ["typed hours", () => typed(6.5), [[390], [], []]],
  [
    "typed hours against a ring",
    async () => {
      await wearRing();
      await typed(5);
    },
    [[430], [82], [20]],
  ],
  [
    "typed hours against a still phone",
    async () => {
      await phone("2026-06-07T23:00", STILL);
      await typed(5);
    },
    [[300], [], []],
  ],
  ["an evening's doze with the ring", () => ring("2026-06-07T18:40", "2026-06-07T20:00", 80), [[], [], []]],
  ["a phone that began to watch at 04:10", () => phone("2026-06-08T04:10", "a3 d67 a2"), [[], [], []]],
];

/** What every place says on the morning after. */
async function tell(): Promise<string[]> {
  const sleep = app.buildConsumptionSleepState();
  const { lastNight, recentNights, allRecords, targetNightDate } = sleep;
  // With no night to tell of there is no text, which gives the three empty lists of the last rows
  // in NIGHTS.
  if (!lastNight) return [];
  const session = app.getLastSession();
  const input = { profile: app.defaultProfile, sleepPersona: null, lastNight, recentNights };
  const picture = app.buildUserContextSnapshotSync({ scene: "companion_chat", input });
  const [[, score, length, deep, , awake] = []] = app.buildLastNightSummary().tableRows;
  const { stages, ...report } = app.reportView(sleep, targetNightDate, false);
  // Figures that come without a word get their label here, because the patterns find a number by
  // what stands before it.
  const told = [
    `评分 ${score} ${length} 深睡 ${deep} 觉醒 ${awake}`,
    app.buildLastNightSummary().oneLiner,
    app.nightOverview(lastNight).metrics.map(({ label, value }) => `${label} ${value}`),
    [`评分 ${report.score}`, report.measures, stages && `深睡 ${stages.deep}`],
    app.buildRuleReportInsight(lastNight, recentNights).analysis.deltaTitle,
    app.buildHomeDailyBundleFallback({ lastNight, recentNights }).summary,
    // Beside hours that the user typed in the phone says how long it lay there.
    session &&
      lastNight.primarySource === "phone_motion" &&
      (app.whyUnjudged(session) ?? app.describeInWords(session, false)),
    app.summarizeConsultHealthWindow(recentNights, targetNightDate),
    await app.buildVelmoHealthContext(),
    picture.factsBlock,
    app.buildNotificationCopy("morning_checkin", app.toldOn(targetNightDate, picture), { chapterCount: 1 }),
    app.buildLastNightStoryIntent({}),
    app.buildMomentsDraft(),
    allRecords.map(({ note }) => note),
    `深睡 ${app.metricOfNight(lastNight, "deep_ratio") ?? "—"}%`,
    `评分 ${app.lastNightScore() || "—"}`,
    `深睡 ${app.computeDeepSleepBonus("active").promptHint}`,
  ];
  // Flattens objects and lists into one line each. It also puts a quote before a text, by which
  // the breath test knows a sentence that opens one.
  return told.map((text) => JSON.stringify(text));
}

/**
 * Gives each number once, so a list of one means that all places agree. `sort` without a comparer
 * goes by text: two values would have to be expected as 100 before 98.
 */
const numbers = (told: string, form: RegExp, read = ([, value]: string[]) => Number(value)) =>
  [...new Set([...told.matchAll(form)].map(read))].sort();

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  // Set before the modules load, and the same zone as in `at`, so that local dates and the times
  // fed in mean the same day.
  process.env.TZ = "Asia/Shanghai";
  wake("2026-06-07T22:00");
  app = await start();
});

it.each(NIGHTS)("is told alike everywhere, and not more than was measured: %s", async (_name, sleep, known) => {
  await sleep();
  // Moves the clock only forward: after the doze by day it already stands at 14:00.
  if (Date.now() < at("2026-06-08T08:30")) wake("2026-06-08T08:30");
  const told = (await tell()).join("\n");
  const [[length = 0], , deep] = known;
  // Totals in bare minutes are first rewritten, "总睡约 430 分" to "0h430m", so one pattern reads them
  // all. "7小时10分" gives 430, and "7h" gives 420, as missing minutes count as 0.
  const lengths = numbers(
    told.replaceAll(/总(?:睡约)? (\d+) 分/g, "0h$1m"),
    /(\d+)(?:小时|h)(?:(\d+)(?:分|m))?/g,
    ([, hours, minutes = 0]) => 60 * Number(hours) + Number(minutes),
  );
  // Deep sleep may be told as a share or in minutes. Minutes are turned into a share of the
  // expected length: 86 of 430 is 20.
  const shares = numbers(told, /深睡(?:占比)?约? ?(\d+)(%?)/g, ([, value, isShare]) =>
    isShare ? Number(value) : Math.round((100 * Number(value)) / length),
  );
  expect([lengths, numbers(told, /(?:评分|睡眠分)约? ?(\d+)/g), shares], told).toEqual(known);
  // Who didn't see the stages can't know that nobody woke.
  if (!deep.length) expect(told).not.toMatch(/觉醒 0|没有醒来/);
});

it("is praised nowhere when something was heard of the breath, which the user reads first, and nobody else", async () => {
  // Five long nights, waking on the 4th to the 8th, so that there would be something to praise if
  // it weren't for the breath.
  for (const day of [3, 4, 5, 6, 7])
    await ring(`2026-06-0${day}T23:10`, `2026-06-0${day + 1}T07:00`, 450, `2026-06-0${day + 1}T08:00`);
  wake("2026-06-08T08:30");
  await app.upsertSleepNight({ nightDate: "2026-06-08", suspectedBreathEvents: 120 });
  const told = (await tell()).join("\n");
  expect(told).not.toMatch(/充足|不错|恭喜|真好|平稳/);
  // The quote marks the start of a text. Exactly three places open with the sentence, so a new one
  // that does so changes this count.
  expect(told.match(/"记到 120 次可疑的呼吸事件/g)).toHaveLength(3);
  expect(await app.buildVelmoHealthContext()).toContain("可疑的呼吸事件 120 次");
  // These two are drafts that the user shares with others, so the breath must not appear in them
  // at all.
  const drafts = [app.buildLastNightStoryIntent({}), app.buildMomentsDraft()];
  expect(JSON.stringify(drafts)).not.toContain("呼吸");
});

it("still names what the phone heard of the breath once the user has typed in how long he slept", async () => {
  await phone("2026-06-07T23:00", STILL, [], 120);
  // A function, because the summary has to be built anew after the hours are typed in.
  const line = () => app.buildLastNightSummary().oneLiner;
  expect(line()).toMatch(/^记到 120 次可疑的呼吸事件/);
  await typed(7);
  // The typed 7 hours replace the 412 minutes of the phone, while the count that the phone heard
  // stays in front.
  expect(line()).toBe("记到 120 次可疑的呼吸事件，是什么要请医生看。共睡 7h");
});

it("sends to bed earlier who has too little time there, and nowhere who lies awake", async () => {
  const SENDS_TO_BED = /早睡|早点[睡休]|提[早前]上床|补[足回]|拉[长向]|睡够|23:00|多睡/;
  const advise = async (from: string) => {
    for (const day of [4, 5, 6, 7, 8]) {
      // Compared as text: "22:30" comes after "12" and belongs to the evening before, "01:30" to
      // the same day. For the 4th that gives the 3rd at 22:30 or the 4th at 01:30.
      const night = `2026-06-0${from < "12" ? day : day - 1}T${from}`;
      // 320 minutes are slept in either case. Only the time in bed differs, 510 minutes from 22:30
      // and 330 from 01:30, so that alone must decide the advice.
      await ring(night, `2026-06-0${day}T07:00`, 320, `2026-06-0${day}T08:00`);
    }
    wake("2026-06-08T08:30");
    const tired = { greeting: "", mood: "worn_out" } as Parameters<typeof app.buildRisingChatMessage>[0];
    const radar = await app.generateRadarSleepAdvice({ period: "week", summary: "", nights: [] });
    const places = {
      home: app.buildHomeDailyBundleFallback(app.buildConsumptionSleepState()).summary,
      report: app.buildSleepReportSections().sections,
      rising: app.buildRisingChatMessage(tired, []).text,
      post: app.buildMomentsDraft().text,
      wallet: app.listWalletTasks(app.getDefaultDailyTasks()),
      tonight: app.getTonightRecommendations(),
      radar: radar.text,
    };
    // Leaves the names of the places whose text sends to bed, in the order of `places`, which the
    // last expectation follows.
    return Object.entries(places).flatMap(([place, text]) => (SENDS_TO_BED.test(JSON.stringify(text)) ? place : []));
  };
  expect(await advise("22:30")).toEqual([]);
  // A new phone, or the nights of the first round would still be in the store. `advise` looks up
  // `app` when it runs and so uses the new one.
  app = await start();
  expect(await advise("01:30")).toEqual(["home", "report", "rising", "post", "wallet", "tonight", "radar"]);
});
