import { speakText, stopSpeaking } from "@/features/sound/voice/speechOrchestrator";
import { isAppActive, subscribeAppState } from "@/platform/appState";
import { keepScreenOn, letScreenSleep } from "@/platform/keepAwake";
import { startMeditationAmbience, stopMeditationAmbience } from "./ambience";
import type { MeditationConfig, MeditationOutcome } from "./types";

const COUNTDOWN_TICK_MS = 200;

export type SessionStage = "intro" | "guiding" | "outro";

/** What one play adds to the course that both share. */
export interface SessionPlan {
  config: MeditationConfig;
  introMs: number;
  outroMs: number;
  introText: string;
  onCountdown(seconds: number): void;
  onBegin(): void;
  /** Each display frame with the time spent in the app; answers whether the session goes on. */
  onFrame(elapsedMs: number, now: number): boolean;
  onOutro(): void;
  onReturn?(now: number): void;
  /** Once, however the session ends. */
  onEnd?(): void;
  report(outcome: MeditationOutcome): void;
}

export interface GuidedSession {
  /** The user has had enough: ends everything and reports. */
  close(): void;
  /** The screen is gone: ends everything and says nothing. */
  stop(): void;
}

export const sessionLengthMs = ({ durationMinutes }: MeditationConfig): number => durationMinutes * 60_000;

/** Says a line with the guide's voice, in place of the line before. */
export function speakGuide({ play, voice }: MeditationConfig, text: string, key: string): void {
  if (!voice) return;
  const cacheKey = `meditation_${play}_${key}`;
  speakText(text, { scene: "bedtime", interrupt: true, cacheKey }).catch(() => undefined);
}

/** An intro by the clock, then frames for as long as the play wants, an outro, and one report. */
export function startGuidedSession(plan: SessionPlan): GuidedSession {
  const { config, introMs } = plan;
  const openedAt = Date.now();
  let beganAt = 0;
  let leftAt: number | null = null;
  let awayMs = 0;
  let elapsedMs = 0;
  let isOver = false;
  let frame = 0;
  let outro: ReturnType<typeof setTimeout> | undefined;

  function onFrame() {
    const now = Date.now();
    if (leftAt === null) {
      elapsedMs = now - beganAt - awayMs;
      if (!plan.onFrame(elapsedMs, now)) {
        plan.onOutro();
        speakGuide(config, "今晚到这里。", "outro");
        outro = setTimeout(() => finish(true), plan.outroMs);
        return;
      }
    }
    frame = requestAnimationFrame(onFrame);
  }

  const countdown = setInterval(
    () => plan.onCountdown(Math.max(0, Math.ceil((introMs - (Date.now() - openedAt)) / 1000))),
    COUNTDOWN_TICK_MS,
  );
  const intro = setTimeout(() => {
    clearInterval(countdown);
    beganAt = Date.now();
    leftAt = isAppActive() ? null : beganAt;
    awayMs = 0;
    plan.onBegin();
    frame = requestAnimationFrame(onFrame);
  }, introMs);

  const unsubscribe = subscribeAppState((isActive) => {
    const now = Date.now();
    if (!isActive) {
      leftAt ??= now;
      stopSpeaking();
    } else if (leftAt !== null) {
      awayMs += now - leftAt;
      leftAt = null;
      plan.onReturn?.(now);
    }
  });

  function stop() {
    if (isOver) return;
    isOver = true;
    clearInterval(countdown);
    clearTimeout(intro);
    clearTimeout(outro);
    cancelAnimationFrame(frame);
    unsubscribe();
    stopSpeaking();
    stopMeditationAmbience();
    letScreenSleep().catch(() => undefined);
    plan.onEnd?.();
  }

  function finish(isComplete: boolean) {
    if (isOver) return;
    stop();
    const completed = isComplete || elapsedMs >= sessionLengthMs(config);
    plan.report({ elapsedMs, completed, play: config.play });
  }

  // Nobody touches the screen for minutes, and a phone that locks itself would end the practice.
  keepScreenOn().catch(() => undefined);
  void startMeditationAmbience();
  speakGuide(config, plan.introText, "intro");
  return { close: () => finish(false), stop };
}
