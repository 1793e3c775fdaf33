/*
 * Tests the rules of the task engine on a guest's phone, with the clock moved by hand. Before each
 * test the modules are loaded afresh on Monday at 21:30, and the tests then hand in evidence, move
 * the time and claim. Only the last session of the sleep monitor is made up; the ring is worn by
 * publishing a reading to the live sensor. Two kinds of day run through the cases: payments are
 * counted from midnight, while the guard's trust and the home recommendations change in the
 * morning.
 */
import { storedCheckInNight as checkInNight, storedRingNight as ringNight } from "@tests/kits/nights";
import { beforeEach, describe, expect, it, vi } from "vitest";
import type { StoredNight } from "@/features/nights/sleep/types";
import type { SessionKind, SleepMonitorSession } from "@/features/sound/sleepMonitor";
import type { TaskEvidence } from "./types";

/**
 * Hoisted because vi.mock moves above the imports, and its factory needs this object to exist by
 * then.
 */
const monitor = vi.hoisted((): { last: Partial<SleepMonitorSession> | null } => ({ last: null }));
vi.mock("@/features/sound/sleepMonitor", async (original) => ({
  ...(await original<object>()),
  // Reads the object at each call, so a test can change the session after the modules have loaded.
  getLastSession: () => monitor.last,
}));

vi.spyOn(console, "warn").mockImplementation(() => {});

const at = (time: string) => new Date(`2026-${time.replace(" ", "T")}:00+08:00`);
const clock = (time: string) => void vi.useFakeTimers({ now: at(time), toFake: ["Date"] });
/**
 * Moves Date only: no timer fires, and real waiting is unaffected.
 */
const pass = (seconds: number) => void vi.setSystemTime(Date.now() + seconds * 1000);

/** A guest's phone; the day's store of energy, the nights and the sensor are the real ones. */
async function start() {
  // Gives each test new module state. The mock of the sleep monitor stays in force for the newly
  // loaded modules.
  vi.resetModules();
  const [engine, guard, witness, advice, energy, account, consent, live, planMode, nights, { PLAN_MODE_OFF }] =
    await Promise.all([
      import("./index"),
      import("./evidenceGuard"),
      import("./taskWitness"),
      import("./taskRecommender"),
      import("@/features/user/energy/energyStore"),
      import("@/features/user/energy/energyAccount"),
      import("@/features/user/consent/consentStore"),
      import("@/features/nights/devices/liveSensor"),
      import("@/features/user/planMode/planMode"),
      import("@/features/nights/sleep/nightStore"),
      import("@/features/user/planMode/planPolicy"),
    ]);
  const { blankSnapshot, publishLiveSensor } = live;
  // The consent to health data comes first, as the tests that wear the ring rely on its readings.
  await consent.updatePrivacyConsent({ deviceHealthData: true });
  return {
    ...engine,
    ...guard,
    ...witness,
    ...advice,
    ...energy,
    ...account,
    ...nights,
    joinPlan: () => planMode.setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on" }),
    // Null stands for a ring that is connected but has no sleep to report.
    wearRing: (sleepTotalMinutes: number | null) =>
      publishLiveSensor({ connected: true, snapshot: { ...blankSnapshot, sleepTotalMinutes } }),
  };
}
type App = Awaited<ReturnType<typeof start>>;
let app: App;
beforeEach(async () => {
  // Set before start(), so that anything dated during loading belongs to Monday evening.
  clock("03-02 21:30");
  monitor.last = null;
  app = await start();
});

const sound = (seconds: number): TaskEvidence => ({ type: "sound_play", seconds });

describe("the guard", () => {
  const hear = async (seconds: number) => {
    // One second more than the guard's half minute for duplicates, so these answers come from the
    // sound rules alone.
    pass(31);
    return (await app.validateEvidenceSubmission("sound_listen", sound(seconds))).reason ?? "ok";
  };

  it("takes the same proof once in half a minute, without a word", async () => {
    const submit = () => app.validateEvidenceSubmission("ring_sync", { type: "ring_sync" });
    // The array is filled in order and the clock stands still, so the second call is a duplicate
    // of the first. It gets no reason and no lower multiplier.
    expect([await submit(), await submit()]).toEqual([
      { ok: true, penaltyMultiplier: 1 },
      { ok: false, penaltyMultiplier: 1 },
    ]);
    // Exactly 30 seconds is enough, because the guard compares with a strict less-than.
    pass(30);
    expect((await submit()).ok).toBe(true);
  });

  it("lets sound go on only as fast as time does", async () => {
    // From 600 to 700 is a step of 100 and passes. 900 would be a step of 200, over the limit of
    // 120, and 650 goes back by 50; both are refused and leave the mark at 700. So 800 is again a
    // step of 100 and passes.
    expect([await hear(600), await hear(700), await hear(900), await hear(650), await hear(800)]).toEqual([
      "ok",
      "ok",
      "播放进度异常，请正常收听",
      "播放时长校验异常",
      "ok",
    ]);
  });

  it("closes for five minutes after nine proofs in one, and trusts less on that day", async () => {
    const flood = async () => {
      const answers = [];
      for (let n = 0; n < 9; n++) {
        // The counter gives each dream its own key, since the clock doesn't move within a flood.
        // Otherwise the second would already be refused as a duplicate and the rate limit never
        // reached.
        const dream: TaskEvidence = { type: "dream_saved", entryId: `${Date.now()}-${n}` };
        answers.push((await app.validateEvidenceSubmission("dream_record", dream)).reason);
      }
      return answers.at(-1);
    };
    const trust = [];
    for (let n = 0; n < 4; n++) {
      expect(await flood()).toBe("提交过于频繁，已暂时限制");
      expect((await app.validateTaskClaim("dream_record", "x")).reason).toBe("账户校验限制中，请稍后再领取");
      trust.push(await app.getTrustPenaltyMultiplier());
      // The block ends at exactly 300 seconds, and by then the submissions have dropped out of the
      // one-minute window, so the next flood starts from nothing.
      pass(300);
    }
    // Each flood costs 20 points: 80 and 60 still count in full, 40 gives 0.75 and 20 gives 0.5.
    // The claims refused during a block cost nothing.
    expect(trust).toEqual([1, 1, 0.75, 0.5]);
    clock("03-03 08:00");
    expect(await app.getTrustPenaltyMultiplier()).toBe(1);
  });
});

describe("sleep sounds", () => {
  it("count once ten minutes are full", async () => {
    // 599 seconds are rounded down to 9 minutes, so the task shows 9/10 and can't be claimed.
    await app.reportSoundPlaySeconds(599);
    expect(await app.getTaskUIState("sound_listen")).toMatchObject({ status: "pending", progressText: "9/10 分钟" });
    await app.reportSoundPlaySeconds(600);
    await app.reportSoundPlaySeconds(615);
    expect((await app.getTaskUIState("sound_listen")).status).toBe("claimable");
    // The proof keeps the 600 seconds that first fulfilled the task; the later 615 don't replace
    // it.
    expect((await app.claimTask("sound_listen")).witness?.evidenceSummary).toBe("sound_seconds=600");
  });
});

describe("an early night", () => {
  /** Recorded by the phone beside the pillow, and ended an hour ago. */
  const sleepFrom = async (begin: string, kind: SessionKind = "night") => {
    // Seven hours of sleep. The clock is then put one hour past the end, so 22:30 is looked at
    // from 06:30.
    const endedAt = at(begin).getTime() + 7 * 3_600_000;
    const [startTime, endTime] = [at(begin).toISOString(), new Date(endedAt).toISOString()];
    monitor.last = { id: begin, startTime, endTime, kind };
    vi.setSystemTime(endedAt + 3_600_000);
    await app.refreshAutoChecks();
  };

  // 23:00 itself is already too late and 17:59 too early to be a night. A session of the short
  // kind doesn't count, even at a good hour.
  it.each<[string, SessionKind, boolean]>([
    ["03-02 22:59", "night", true],
    ["03-02 23:00", "night", false],
    ["03-03 00:20", "night", false],
    ["03-02 17:59", "night", false],
    ["03-02 22:00", "short", false],
  ])("begun at %s and worth a %s proves the task: %s", async (begin, kind, isProved) => {
    await sleepFrom(begin, kind);
    expect((await app.getTaskUIState("early_sleep")).status).toBe(isProved ? "claimable" : "pending");
  });

  it("proves once, though it is remembered for a day and a half", async () => {
    await sleepFrom("03-02 22:30");
    // The witness names the minute after the start, so that "before 22:31" is true of a session
    // begun at 22:30.
    expect((await app.claimTask("early_sleep")).witness?.lines[1]).toBe("你在 22:31 前开始了今夜睡眠监测。");
    // The monitor still returns the same session on these two occasions, the second on a new task
    // day, and it must not prove the task again.
    for (const time of ["03-03 09:00", "03-03 22:00"]) {
      clock(time);
      await app.refreshAutoChecks();
      expect((await app.claimTask("early_sleep")).success).toBe(false);
    }
    await sleepFrom("03-03 22:30");
    expect((await app.claimTask("early_sleep")).earned).toBe(20);
  });
});

it("tells when a thing was done, not when it was paid", async () => {
  await app.submitTaskEvidence("meditation", { type: "meditation", mode: "478" });
  clock("03-03 09:00");
  const { witness } = await app.claimTask("meditation");
  // Done on the second and claimed on the third: the witness bears the date and hour of the
  // practice.
  expect(witness?.lines).toEqual(["Velmo见证 · 3 月 2 日", "你在 21:30 完成了一次冥想引导。", "+10 梦能量"]);
  expect(app.getEnergyTransactions()[0]?.witness?.lines).toEqual(witness?.lines);
  expect(await app.getTaskWitnesses()).toEqual([witness]);
});

it("pays a practice as often as a day allows", async () => {
  const breathe = () => app.submitTaskEvidence("breathing", { type: "breathing_478" });
  await breathe();
  await app.claimTask("breathing");
  expect(await app.getTaskUIState("breathing")).toMatchObject({ status: "pending", progressText: "1/2" });
  for (let n = 0; n < 2; n++) {
    // A minute apart, the two aren't duplicates to the guard, whose key for breathing holds no
    // detail that could tell them apart.
    pass(60);
    await breathe();
  }
  // Two practices are waiting, but one reward of the day's two is already paid, so just one more
  // is given.
  expect((await app.claimTask("breathing")).earned).toBe(5);
  expect(await app.claimTask("breathing")).toMatchObject({ success: false, message: "请先完成任务再领取" });
});

it("pays nothing that a full phone couldn't remember", async () => {
  await app.submitTaskEvidence("meditation", { type: "meditation" });
  // Imported after start(), which reset the modules, so that this is the same phone the app writes
  // to. An import at the top would give another instance.
  const { phone } = await import("@simulator/phone");
  const full = vi.spyOn(phone.storage.store, "setItem").mockRejectedValue(new Error("full"));
  expect(await app.claimTask("meditation")).toMatchObject({ success: false, message: /存不下/ });
  full.mockRestore();
  // The failed claim left the reward unpaid and unmarked, so it is paid in full once writing
  // works.
  expect((await app.claimTask("meditation")).earned).toBe(10);
});

it("keeps a second evening for the next day, and says so", async () => {
  const practise = () => app.submitTaskEvidence("meditation", { type: "meditation" });
  await practise();
  clock("03-03 07:30");
  // Monday's practice uses up the payment of the third, so that evening's own practice has to
  // wait.
  await app.claimTask("meditation");
  clock("03-03 21:30");
  await practise();
  expect(await app.getTaskUIState("meditation")).toMatchObject({ status: "done", progressText: "明天可再领" });
  expect(await app.claimTask("meditation")).toMatchObject({ success: false, message: "今日奖励已领完" });
  // Ten minutes past midnight is enough, since payments go by the calendar day.
  clock("03-04 00:10");
  expect((await app.claimTask("meditation")).earned).toBe(10);
});

it("keeps a reward for tomorrow when the day's energy is full", async () => {
  // Fills the day's allowance, so there is no room left for the meditation's 10.
  await app.earnEnergyLocal(200, "练习");
  await app.submitTaskEvidence("meditation", { type: "meditation" });
  expect(await app.claimTask("meditation")).toMatchObject({ success: false, message: /留到明天/ });
  clock("03-03 07:00");
  expect((await app.claimTask("meditation")).earned).toBe(10);
  // The balance carries over, 200 + 10, while the day's count has begun again and holds just the
  // 10.
  expect(app.getEnergyAccount()).toMatchObject({ balance: 210, dailyEarned: 10 });
});

it("pays five more on every third day in a row, at whatever hour", async () => {
  const earned = [];
  // The hours lie on both sides of eight on purpose. Were the row counted by days that turn at
  // eight, 07:30 on the third would belong to the second and 09:00 on the fourth would leave a
  // gap. By calendar days the third claim brings 10 + 5.
  for (const time of ["03-03 07:30", "03-04 09:00", "03-05 07:45", "03-06 08:30"]) {
    clock(time);
    await app.submitTaskEvidence("meditation", { type: "meditation" });
    earned.push((await app.claimTask("meditation")).earned);
  }
  expect(earned).toEqual([10, 10, 15, 10]);
});

it("pays the week once for five nights, and nothing of the kind under a sleep plan", async () => {
  const paid = [];
  for (let day = 2; day <= 8; day++) {
    clock(`03-0${day} 09:00`);
    // Gives each day a sleep figure of its own, from 402 to 408 minutes.
    app.wearRing(400 + day);
    await app.refreshAutoChecks();
    // Looking twice must not count the day twice, or the bonus would come before the fifth day.
    await app.refreshAutoChecks();
    paid.push((await app.claimTask("ring_sync")).weekBonus);
  }
  expect(paid).toEqual([0, 0, 0, 0, 50, 0, 0]);
  // Progress runs on past the target, to 7 of 5, without a second bonus.
  expect(await app.getWeekChallengeUI()).toMatchObject({ progress: 7, target: 5, done: true });
  app.joinPlan();
  expect(await app.getWeekChallengeUI()).toBeNull();
});

it("pays the evening's four steps once", async () => {
  // A night from the ring covers two steps, the device and the sleep record. Meditation adds the
  // third, so only the dream is missing at the first claim.
  app.wearRing(420);
  await app.refreshAutoChecks();
  await app.submitTaskEvidence("meditation", { type: "meditation" });
  expect((await app.claimChainBonus()).message).toBe("证据链尚未完成");
  await app.submitTaskEvidence("dream_record", { type: "dream_saved", entryId: "a" });
  const [one, other] = await Promise.all([app.claimChainBonus(), app.claimChainBonus()]);
  // Two claims at once share one answer, and the balance is 30 rather than 60. The tasks
  // themselves haven't been claimed, so nothing else is in it.
  expect([one.earned, other, app.getEnergyAccount().balance]).toEqual([30, one, 30]);
  expect((await app.getEvidenceChainUI()).claimed).toBe(true);
  expect((await app.claimChainBonus()).success).toBe(false);
});

describe("what is recommended", () => {
  const ids = () => app.getTonightRecommendations().map(({ id }) => id);

  it("follows the hour, the device and the plan", async () => {
    // By 23:30 the check-in has dropped off the list and the others move up; the plan then removes
    // the early night, and a ring without sleep data puts its sync first.
    expect(ids()).toEqual(["morning_report_checkin", "early_sleep", "sound_listen"]);
    clock("03-02 23:30");
    expect(ids()).toEqual(["early_sleep", "sound_listen", "breathing"]);
    app.joinPlan();
    expect(ids()).toEqual(["sound_listen", "breathing", "meditation"]);
    app.wearRing(null);
    expect(ids()).toEqual(["ring_sync", "sound_listen", "breathing"]);
  });

  it("speaks of last night only as it was measured", async () => {
    clock("03-03 21:30");
    const hint = async (night: StoredNight) => {
      await app.upsertSleepNight(night);
      return [app.getRecommendationHint("breathing"), app.getRecommendationHint("sound_listen")];
    };
    const restless = { deepMinutes: 40, lightMinutes: 290, latencyMinutes: 50 };
    const usual = ["睡前 5 分钟放松呼吸", "播放助眠音律满 10 分钟"];
    // On the evening of the third, last night carries the date 03-03. The ring's night of 03-02 is
    // too old, and a check-in for the right date has no measured phases, so both leave the usual
    // texts.
    expect(await hint(ringNight("2026-03-02", restless))).toEqual(usual);
    expect(await hint(checkInNight("2026-03-03"))).toEqual(usual);
    expect(await hint(ringNight("2026-03-03", restless))).toEqual([
      "昨晚深睡偏少，试试 478 呼吸",
      "昨晚入睡偏晚，今晚听 10 分钟助眠音律",
    ]);
  });

  it("stays the same for the rest of the day", async () => {
    const chosen = await app.getTonightHomeTaskIds();
    clock("03-03 07:30");
    // The choice made on Monday evening holds past midnight and is made anew only after the task
    // day turns.
    expect(await app.getTonightHomeTaskIds()).toEqual(chosen);
    clock("03-03 08:30");
    expect(await app.getTonightHomeTaskIds()).toEqual(["morning_report_checkin", "breathing", "early_sleep"]);
  });
});
