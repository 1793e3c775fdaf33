import { subscribeAlarms } from "@/core/quiet";
import { speechBlockedMessage } from "@/features/sound/voice/audioSession";
import { speakText, stopSpeaking } from "@/features/sound/voice/speak/speechOrchestrator";
import { isAppActive, subscribeAppState } from "@/platform/appState";
import { keepScreenOn, letScreenSleep } from "@/platform/keepAwake";
import { showToast } from "@/ui/Toast";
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
  /** Tells apart what is kept of the guide's voice. */
  introKey?: string;
  onCountdown(seconds: number): void;
  onBegin(): void;
  /** Each display frame with the time spent in the app; answers whether the session goes on. */
  onFrame(elapsedMs: number, now: number): boolean;
  onOutro(): void;
  onReturn?(now: number): void;
  /** Called whenever the session comes before the user's eyes; answers what gives back all that it took. */
  takeLight?(): () => void;
  report(outcome: MeditationOutcome): void;
}

export interface GuidedSession {
  /** The user has had enough: ends everything and reports. */
  close(): void;
  /** The screen is gone: ends everything and says nothing. */
  stop(): void;
}

let openSessions = 0;

/** Nothing of the conversation is read aloud meanwhile. */
export const isPracticeOpen = (): boolean => openSessions > 0;

/** Nobody touches the screen for minutes, and a phone that locks itself would end the practice. Answers how all is given back. */
function takeRoom({ takeLight }: SessionPlan): () => void {
  keepScreenOn().catch(() => undefined);
  void startMeditationAmbience();
  const giveLightBack = takeLight?.();
  return () => {
    letScreenSleep().catch(() => undefined);
    stopMeditationAmbience();
    giveLightBack?.();
  };
}

export const sessionLengthMs = ({ durationMinutes }: MeditationConfig): number => durationMinutes * 60_000;

/** Says a line with the guide's voice, in place of the line before. Answers why it couldn't. */
export async function speakGuide({ play, voice }: MeditationConfig, text: string, key: string) {
  if (!voice) return undefined;
  const cacheKey = `meditation_${play}_${key}`;
  const result = await speakText(text, { scene: "bedtime", interrupt: true, cacheKey }).catch(() => undefined);
  return result?.reason;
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
  let giveRoomBack: (() => void) | undefined;

  /** Sound and light are the practice's only while somebody is there for it. */
  function enterRoom() {
    giveRoomBack ??= takeRoom(plan);
  }
  function leaveRoom() {
    stopSpeaking();
    giveRoomBack?.();
    giveRoomBack = undefined;
  }

  function onFrame() {
    const now = Date.now();
    if (leftAt === null) {
      elapsedMs = now - beganAt - awayMs;
      if (!plan.onFrame(elapsedMs, now)) {
        plan.onOutro();
        void speakGuide(config, "今晚到这里。", "outro");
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
      leaveRoom();
      return;
    }
    enterRoom();
    if (leftAt === null) return;
    awayMs += now - leftAt;
    leftAt = null;
    plan.onReturn?.(now);
  });

  // Nobody is told to breathe on who has to call for help, or praised for it afterwards.
  const endAlarms = subscribeAlarms(() => {
    elapsedMs = 0;
    finish(false);
  });

  function stop() {
    if (isOver) return;
    isOver = true;
    openSessions -= 1;
    clearInterval(countdown);
    clearTimeout(intro);
    clearTimeout(outro);
    cancelAnimationFrame(frame);
    unsubscribe();
    endAlarms();
    leaveRoom();
  }

  function finish(isComplete: boolean) {
    if (isOver) return;
    stop();
    const completed = isComplete || elapsedMs >= sessionLengthMs(config);
    plan.report({ elapsedMs, completed, play: config.play });
  }

  openSessions += 1;
  // A reply may still be read, and no guide takes the word from it.
  if (!config.voice) stopSpeaking();
  if (isAppActive()) enterRoom();
  void speakGuide(config, plan.introText, plan.introKey ?? "intro").then(
    (reason) => reason === "audio_session_blocked" && showToast(speechBlockedMessage()),
  );
  return { close: () => finish(false), stop };
}
