import { wait } from "@/core/async";
import { createLog } from "@/core/log";
import { createStoredState } from "@/core/storedState";
import { holdAccount } from "@/features/nights/deviceCore/live/snapshot";
import type { DeviceRef } from "@/features/nights/devices/types";
import { buildEcgReportView, type EcgReportView, hasReportMetrics } from "@/features/nights/health/ecgReport";
import { persistEcgSession } from "@/features/nights/health/ecgStore";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { canIngestDeviceHealth, hasDeviceHealthDecision } from "@/features/user/consent/gates";
import type { EcgStopReport } from "@/platform/healthwearModule.types";
import { keepScreenOn, letScreenSleep } from "@/platform/keepAwake";
import { kv } from "@/platform/kv";
import { showToast } from "@/ui/Toast";
import { LinkLostError } from "../../bridge/linkCalls";
import { healthwearNative as band } from "../healthwearNative";
import type { EcgRecords } from "./ecgRecords";
import { answerOf, type EcgStateStore, formatEcgError } from "./ecgState";

const RUN_SECONDS = 60;
const LONGEST_TRANSFER_MS = 20_000;

const log = createLog("HealthWearEcg");

/** Who leaves the question open isn't asked before each run: the switch stands in the settings. */
const wasAsked = createStoredState<boolean>({
  key: "@velmo_privacy_consent_ecg_asked",
  storage: kv,
  follows: "phone",
  empty: () => false,
  decode: (stored) => (typeof stored === "boolean" ? stored : undefined),
});

/** What ended a run: its user or its minute, a lost link, or its panel, which is gone. */
type End = "done" | "cut" | "left";

/** A run can end at any time, also before the band has begun. The first reason counts. */
function newRun() {
  let tell = () => {};
  const ended = new Promise<void>((resolve) => {
    tell = resolve;
  });
  const run = {
    why: null as End | null,
    ended,
    end(why: End): void {
      run.why ??= why;
      tell();
    },
  };
  return run;
}
type Run = ReturnType<typeof newRun>;

/** The last run, also that of a panel that is gone: until it has ended the band may be busy. */
let lastRun: Promise<unknown> = Promise.resolve();

/** One ECG, from the press on Start to its stored report. */
export function createEcgRun({ get, change, show, wave }: EcgStateStore, { interrupt, refresh }: EcgRecords) {
  let run: Run | null = null;
  let isOpen = false;
  let answer = () => {};

  const say = (text: string | undefined) => {
    if (text && isOpen) showToast(text);
  };

  /** Asks before the first run whether reports may be kept: afterwards the user could only be told that his is lost. */
  async function askAboutKeeping(): Promise<void> {
    await loadPrivacyConsent();
    if (hasDeviceHealthDecision() || (await wasAsked.load()) || !isOpen) return;
    void wasAsked.change(() => true);
    await new Promise<void>((resolve) => {
      answer = resolve;
      change({ isAsking: true });
    });
    change({ isAsking: false });
  }

  /** What the band tells counts from the start to its conclusion. Answers the release. */
  function listen(mine: Run): () => void {
    const releases = [
      band.onEcgWaveform(wave.add),
      band.onEcgContactStatus(({ contactOk }) => change({ hasContact: contactOk === true })),
      band.onEcgLiveMetrics(({ heartRate = 0 }) => {
        if (heartRate > 0) change({ heartRate });
      }),
      band.onConnectionStateChange(({ connected }) => {
        if (!connected) mine.end("cut");
      }),
    ];
    return () => {
      for (const release of releases) release();
    };
  }

  async function begin(mine: Run): Promise<void> {
    await answerOf(band.setEcgHandWear(get().hand), "ECG_TIMEOUT");
    if (mine.why) return;
    try {
      await answerOf(band.startEcg(), "ECG_TIMEOUT");
    } catch (failure) {
      // The ECG may have begun all the same.
      band.stopEcg().catch(() => undefined);
      throw failure;
    }
    if (mine.why) return;
    change({ stage: "measuring", status: "测量中：请保持静止，手指轻触手环金属电极" });
    say("心电图测量中，请保持静止并接触电极");
  }

  function stop(): void {
    const { stage } = get();
    if (stage !== "starting" && stage !== "measuring") return;
    change({ stage: "stopping", status: "正在停止测量，生成报告…" });
    run?.end("done");
  }

  /** The seconds count from when the band measures: from a shorter run it concludes nothing. */
  async function lastAMinute(mine: Run, startedAt: number): Promise<void> {
    const clock = setInterval(() => {
      const secondsLeft = RUN_SECONDS - Math.round((Date.now() - startedAt) / 1000);
      if (secondsLeft > 0) change({ secondsLeft });
      else stop();
    }, 1000);
    await mine.ended;
    clearInterval(clock);
  }

  function conclude(told: EcgStopReport): EcgReportView {
    const { sampleCount = 3 * wave.get().samples.length } = told;
    const report = buildEcgReportView(told, sampleCount, get().heartRate);
    change({ stage: "saving", report, status: `测量完成 · ${sampleCount} 采样点 — 请查看下方「测量报告」` });
    const isWhole = hasReportMetrics(report) && !report.insufficient;
    say(isWhole ? "心电图报告已生成，请下滑查看" : report.errorMessage);
    return report;
  }

  async function keep(ai: EcgReportView, startedAt: number, device: DeviceRef): Promise<void> {
    if (!canIngestDeviceHealth()) return say("未开启「设备健康数据」本机授权，报告退出后不会保留");
    const session = await persistEcgSession({
      ...{ ...device, deviceId: device.deviceId || "unknown", handSide: get().hand },
      ...{ startedAt, endedAt: ai.measuredAt, sampleCount: ai.sampleCount, samples: wave.get().samples, ai },
    });
    if (!session) return say("本机保存失败，当前报告仍可查看，退出后可能丢失");
    change({ sessionId: session.id });
    if (!session.hasWaveform) say("报告已保存；波形写入失败，结论仍可查看");
  }

  async function measure(mine: Run, device: DeviceRef, before: Promise<unknown>): Promise<void> {
    const isSameAccount = holdAccount();
    await askAboutKeeping();
    // A band that never ends what it sends says itself that it is busy.
    await Promise.race([mine.ended, Promise.all([interrupt(), before]), wait(LONGEST_TRANSFER_MS)]);
    if (mine.why) return change({ status: "" });
    const release = listen(mine);
    let startedAt = 0;
    try {
      await begin(mine);
      startedAt = Date.now();
      const isCancelled = mine.why !== null;
      await lastAMinute(mine, startedAt);
      if (mine.why === "cut") throw new LinkLostError();
      const told = await answerOf(band.stopEcg(), "ECG_STOP_TIMEOUT");
      release();
      if (mine.why !== "done" || !isSameAccount()) return;
      const report = conclude(told);
      if (!isCancelled) await keep(report, startedAt, device);
    } catch (failure) {
      log.warn("run", failure);
      const errorMessage = formatEcgError(failure);
      const report = { sampleCount: 3 * wave.get().samples.length, measuredAt: Date.now(), errorMessage };
      change({ status: "", report: startedAt ? report : null });
      if (mine.why !== "left") showToast(errorMessage);
    } finally {
      release();
    }
  }

  return {
    /** Answers its end: a run that goes on then is stopped, one that is over is still stored. */
    open(): () => void {
      isOpen = true;
      return () => {
        isOpen = false;
        answer();
        run?.end("left");
      };
    },

    async start(device: DeviceRef): Promise<void> {
      if (get().stage !== "idle") return;
      const mine = newRun();
      run = mine;
      show([], { stage: "starting", status: "正在启动…", secondsLeft: RUN_SECONDS });
      // Both hands are busy: nobody touches the phone for a minute.
      keepScreenOn().catch(() => undefined);
      const work = measure(mine, device, lastRun);
      lastRun = work;
      await work;
      letScreenSleep().catch(() => undefined);
      run = null;
      change({ stage: "idle" });
      if (isOpen) void refresh(device);
    },
    stop,
    /** The question about keeping reports is answered, or left open. */
    goOn: () => answer(),
  };
}
