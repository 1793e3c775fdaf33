/*
 * Checks what the report says of a night, how its stages and wakings are counted, and how recorded
 * sounds are joined. Most cases write a night as a short plan of stages, which slept turns into
 * epochs and describeNight into a session, so the real measuring code runs along with the wording.
 * A few set the score by hand to reach one branch. The texts are matched by patterns, mostly on
 * the phrase that tells one rule from the next.
 */
import { ringNight } from "@tests/kits/nights";
import { describe, expect, it } from "vitest";
import { NO_CLIPS } from "@/features/sound/sleepMonitor/clipClassifier";
import { describeNight, EPOCH_MS, timesAwake, wholeStages } from "@/features/sound/sleepMonitor/measuredNight";
import type { SleepMonitorSession, SleepRecording } from "@/features/sound/sleepMonitor/types";
import { describeInWords, isNightStillOn, tellOtherSource, whyUnjudged } from "./reportTexts";
import { joinStretches } from "./soundStretches";

// Expected texts hold clock times such as 23:00, which are right only in this zone. Imports are
// evaluated before this line, but the nights in the tables below are built after it.
process.env.TZ = "Asia/Shanghai";
/**
 * Takes day and time in June 2026, as "07T23:00"; the written offset fixes the instant whatever
 * the zone of the machine.
 */
const at = (time: string) => Date.parse(`2026-06-${time}:00+08:00`);

/** "a30 d90": half an hour awake, then an hour and a half of deep sleep. */
function slept(plan: string, begun = "07T23:00", score?: number): SleepMonitorSession {
  // Two epochs make a minute: "a30 d90" becomes 60 times a and 180 times d. Half minutes work as
  // well, so "a2.5" gives five epochs.
  const epochs = plan
    .split(" ")
    .map((part) => part[0]!.repeat(2 * Number(part.slice(1))))
    .join("");
  const startedAt = at(begun);
  const flags = { usedIn: [], hasListened: true, isCutOff: false, isHandedOver: false, isRewarded: false };
  const session = describeNight({
    id: `sleep_${startedAt}`,
    startedAt,
    endedAt: startedAt + epochs.length * EPOCH_MS,
    epochs,
    sounds: NO_CLIPS,
    ...flags,
  });
  // A given score replaces the measured one only afterwards; the stages and times stay as they
  // were derived.
  return score === undefined ? session : { ...session, score };
}

describe("says of a night only what was measured:", () => {
  // The rows lie on different sides of the limits of 180 and 420 minutes asleep. "d60 l90" is 150
  // minutes and far too short; "a30 d100 l110 a240" is 210 asleep of 480 in bed, which is told as
  // lying awake. In the very good night, 22:30 plus five minutes awake gives 22:35, and 475
  // minutes of sleep end at 06:30.
  it.each([
    [
      "far too short",
      slept("d60 l90"),
      {
        greeting: /^早安，昨晚总睡眠严重不足/,
        verdict: "时长严重不足",
        story: /^你昨晚23:00躺下，一觉睡到了01:30/,
        insight: /约 2.5 小时/,
        advice: ["今晚先补足总时长", 25],
      },
    ],
    [
      "very good",
      slept("a5 d200 l200 r75 a2", "07T22:30", 92),
      {
        greeting: /小猫咪/,
        verdict: "状态很好",
        story: /^你昨晚22:35左右入睡，.*守护。深睡阶段.*早上06:30看到你/,
        insight: /^各项指标都很优秀/,
        advice: ["今晚继续保持", 30],
      },
    ],
    [
      "with little deep sleep",
      slept("a12 l200 d50 r70 a10 l160", "07T23:00", 70),
      {
        greeting: /辗转反侧/,
        verdict: "要加油哦",
        story: /^你昨晚23:12左右入睡.*有1次短暂醒来/,
        insight: /^深睡时间偏少/,
        advice: ["今晚试试深睡增强", 25],
      },
    ],
    [
      "with two hours awake in its middle",
      slept("l120 d70 a120 l230"),
      { greeting: /^早/, verdict: /./, story: /有1次醒来/, insight: /./, advice: ["Velmo的温馨建议", 20] },
    ],
    [
      "without any sleep",
      slept("a440"),
      {
        greeting: /没睡好吧/,
        verdict: "Velmo心疼你",
        story: null,
        insight: /没有测到你睡着/,
        advice: ["Velmo的温馨建议", 20],
      },
    ],
    [
      "awake from three",
      slept("a30 d100 l110 a240"),
      {
        greeting: /没睡好吧/,
        verdict: "Velmo心疼你",
        story: null,
        insight: /躺了约 8 小时，睡着约 3.5 小时/,
        advice: ["今晚困了再上床", 25],
      },
    ],
  ])("%s", (_name, session, { greeting, verdict, story, insight, advice }) => {
    const words = describeInWords(session, false);
    expect(words.greeting).toMatch(greeting);
    expect(words.verdict).toMatch(verdict);
    // A missing story must be null and not some other text, since it would tell of a sleep that
    // wasn't.
    if (story) expect(words.story).toMatch(story);
    else expect(words.story).toBeNull();
    expect(words.insight).toMatch(insight);
    expect([words.advice.title, words.advice.reward]).toEqual(advice);
  });
});

it("sends to a doctor who has slept far too little for days, in place of telling him to sleep longer", () => {
  // The doctor's advice comes before the rules for a plan, so it must win with and without one.
  for (const isPlanned of [false, true]) {
    const words = describeInWords(slept("d60 l90"), isPlanned, { needsDoctor: true });
    expect(words.advice.title).toBe("这几晚睡得太少，医生能帮上忙");
    expect(JSON.stringify(words)).not.toMatch(/补足|补回|睡够|提早/);
  }
});

it("praises no night by its score in which something was heard of the breath", () => {
  // Both nights are long enough, at 475 and 490 minutes, and score 92, so without the signal they
  // would be praised.
  for (const night of ["a5 d200 l200 r75 a2", "a5 d150 l330 r10"]) {
    expect(JSON.stringify(describeInWords(slept(night, "07T22:30", 92), false, { hasSignal: true }))).not.toMatch(
      /不错|很好|优秀|继续保持|踏实/,
    );
  }
});

it("tells nobody under a sleep plan to sleep longer or to go to bed earlier", () => {
  // Asleep for 0, 150, 300, 400, 430, 440 and 420 minutes, the nights fall below, between and on
  // the limits. The fifth takes 40 minutes to fall asleep, which without a plan may bring the
  // advice to prepare earlier.
  const week = ["a440", "d60 l90", "d100 l200", "a5 d100 l300", "a40 d100 l330", "a25 d40 l400", "a10 d200 l220 a60"];
  for (const night of week) {
    const { greeting, verdict, story, insight, advice } = describeInWords(slept(night), true);
    const told = [greeting, verdict, story, insight, advice.title, advice.text].join();
    expect(told, night).not.toMatch(/补足|补回|睡够|严重不足|不足 7 小时|优先休息|提早/);
  }
  expect(describeInWords(slept("d60 l90"), true)).toMatchObject({
    verdict: "Velmo心疼你",
    insight: expect.stringMatching(/^设备估计的时长仅供参考/),
    advice: { title: "明早按时起床", reward: 25 },
  });
});

it("says of a phone that hardly moved why it knows nothing, and pays for the watching", () => {
  // The empty object lets a null answer fail in the comparison below instead of throwing here. The
  // reward is 20 because 435 minutes reach the limit of 420; a shorter night would get 25.
  const { reason, advice } = whyUnjudged(slept("a2 d200 l5 d230")) ?? {};
  expect([reason, advice?.text, advice?.reward]).toEqual([
    expect.stringMatching(/^手机几乎没动过.*不评分/),
    expect.stringContaining("枕边的床垫上"),
    20,
  ]);
  expect(whyUnjudged(slept("a2 d100 l300"))).toBeNull();
});

it("tells each stage in whole minutes, which add up to the sleep", () => {
  // Rounding each stage alone would give 101 + 200 + 111 = 412, one more than the 411 slept, so
  // light sleep gives up the minute.
  const stages = wholeStages(slept("a2.5 d100.5 l200 r110.5"));
  expect(stages).toEqual({ deepSleepMinutes: 101, lightSleepMinutes: 199, remMinutes: 111, awakeMinutes: 3 });
});

it("counts the waking after which nobody slept again", () => {
  // The last five minutes of the first night don't count, while 200 minutes at the end of the
  // second do.
  expect(["l200 a8 l200 a5", "l200 a200", "l400 a3"].map((night) => timesAwake(slept(night)))).toEqual([1, 1, 0]);
});

// At 23:50 the night is on because both the start and the present hour are 18 or later. The try of
// one minute meets that too, and is refused for its kind.
it.each([
  ["at four", slept("l300"), "08T04:00", true],
  ["at midnight", slept("l40"), "07T23:50", true],
  ["in the morning", slept("l300"), "08T07:00", false],
  ["after a try in the evening", slept("a1"), "07T23:02", false],
])("expects who is up %s back in bed, or not", (_name, session, now, isExpected) => {
  expect(isNightStillOn(session, at(now))).toBe(isExpected);
});

// The ends follow from start and length: 20:25 plus 202 minutes is 23:47, and 21:10 plus 202 is
// 00:32. A piece begun late names both its ends, since its beginning is missing as well.
it.each([
  ["an evening's piece", slept("l60", "07T23:30"), /^记录到 00:30 为止，后来/],
  ["what ended before midnight", slept("a2 l200", "07T20:25"), /^记录到 23:47 为止，后来/],
  ["what ended soon after it", slept("a2 l200", "07T21:10"), /^记录到 00:32 为止，后来/],
  ["a morning's piece", slept("l35", "08T04:10"), /^只记录了 04:10 到 04:45，其余/],
  ["the sleep of who went to bed at four", slept("l350", "08T04:10"), null],
])("judges %s by what it is", (_name, session, expected) => {
  const reason = whyUnjudged(session)?.reason ?? null;
  if (expected) expect(reason).toMatch(expected);
  else expect(reason).toBeNull();
});

it("names whose figures the other pages show", () => {
  const bed = { fieldSources: { sleepStages: { adapterId: "qel-iswb" } } } as object;
  // The opening of the sentence is left free; the source and its length of sleep must close it.
  expect(tellOtherSource(ringNight("2026-06-08", bed))).toMatch(/用的是Velmo智能撑腰床垫估计：7小时。$/);
  expect(tellOtherSource(ringNight("2026-06-08", { primarySource: "phone_motion" }))).toBeNull();
});

it("joins what was heard one after another", () => {
  const heard = (time: string, type: SleepRecording["type"]): SleepRecording => ({
    id: time,
    uri: `file:///${time}`,
    timestamp: new Date(at(`08T${time}`)).toISOString(),
    durationMillis: 30_000,
    type,
    confidence: 1,
    sessionId: "sleep_1",
  });
  // Newest first, as joinStretches expects. A timestamp marks a sound's end, so the snore of 03:01
  // began at 03:00:30, half a minute after the one before it, and the two join. The talk differs
  // in type and stays alone.
  const list = [heard("05:00", "snore"), heard("03:02", "talk"), heard("03:01", "snore"), heard("03:00", "snore")];
  expect(joinStretches(list).map(({ recordings }) => recordings.map(({ id }) => id))).toEqual([
    ["05:00"],
    ["03:02"],
    ["03:00", "03:01"],
  ]);
});
