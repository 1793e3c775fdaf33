/*
 * Plugs the breathing lamp into the shared guided session. It paints the lamp at rest, then
 * answers the session's callbacks: on each guiding frame the breath cycle gives phase and size,
 * the glow is smoothed, and the screen is lit. The last phase and last whole second are
 * remembered, so text, haptics and pillow are touched only on a change while the light moves with
 * every frame.
 */
import { lendScreen } from "@/features/sound/sleepMonitor/heldScreen";
import { pulse } from "@/platform/haptics";
import { type BreathPhase, breathCycleState, meditationIntroMs, OUTRO_MS, SCALE_AT_REST } from "./breathTimeline";
import { type GuidedSession, type SessionStage, sessionLengthMs, startGuidedSession } from "./guidedSession";
import { createPillowFollower, type PillowPart } from "./pillowFollower";
import type { MeditationConfig, MeditationOutcome } from "./types";

const SCREEN_BRIGHTNESS = 0.12;
const BREATH_PULSE_MS = 16;
const HOLD_PULSE_MS = 8;
const GLOW_AT_REST = 0.4;
/** The glow follows its phase this gently: a jump is a flash in a dark room. */
const GLOW_LAG_MS = 500;

export interface LampView {
  stage: SessionStage;
  /** Whole seconds left of the intro. */
  countdown: number;
  phase: BreathPhase;
  remainingMs: number;
  pillow: PillowPart;
}

export interface LampScreen {
  show(change: Partial<LampView>): void;
  /** Called on every display frame. */
  light(scale: number, glow: number): void;
  putOut(): void;
}

/**
 * The target leaps from 0.75 to 0.85 when the hold begins and from 0.85 to 0.4 when the exhale
 * does. createGlow evens that out.
 */
const glowOf = (phase: BreathPhase, progress: number) => (phase === "hold" ? 0.85 : GLOW_AT_REST + 0.35 * progress);

function createGlow() {
  let glow = GLOW_AT_REST;
  let at = 0;
  return (wanted: number, elapsedMs: number) => {
    // Closes a share of the gap that depends on the time passed, not on the number of frames:
    // about 3% after 16 ms, about 63% after 500 ms.
    glow += (wanted - glow) * (1 - Math.exp((at - elapsedMs) / GLOW_LAG_MS));
    at = elapsedMs;
    return glow;
  };
}

export function startLampSession(
  config: MeditationConfig,
  screen: LampScreen,
  report: (outcome: MeditationOutcome) => void,
): GuidedSession {
  const lengthMs = sessionLengthMs(config);
  const { pillowTarget } = config;
  const pillow = pillowTarget && createPillowFollower(pillowTarget, (state) => screen.show({ pillow: state }));
  const introMs = meditationIntroMs(Boolean(pillow));
  const follow = createGlow();
  // Undefined until the first guiding frame, so the opening inhale counts as a change too and
  // reaches the pillow and the haptics.
  let lastPhase: BreathPhase | undefined;
  let lastSecond = -1;

  function enter(phase: BreathPhase) {
    lastPhase = phase;
    screen.show({ phase });
    pillow?.follow(phase);
    if (config.haptic) pulse(phase === "hold" ? HOLD_PULSE_MS : BREATH_PULSE_MS);
  }

  screen.show({ stage: "intro", countdown: introMs / 1000, phase: "inhale", remainingMs: lengthMs, pillow: "none" });
  screen.light(SCALE_AT_REST, GLOW_AT_REST);

  return startGuidedSession({
    config,
    introMs,
    outroMs: OUTRO_MS,
    ...(pillow
      ? { introText: "头靠好。枕头先把气压稳住，再跟着灯呼吸。", introKey: "intro_pillow" }
      : { introText: "找个舒服的姿势。跟着灯，跟我一起呼吸。" }),
    onCountdown: (countdown) => screen.show({ countdown }),
    onBegin: () => screen.show({ stage: "guiding" }),
    onFrame(elapsedMs) {
      // Answering false sends the session into its outro, before a breath past the end is drawn.
      if (elapsedMs >= lengthMs) return false;
      const { phase, phaseProgress, scale } = breathCycleState(elapsedMs);
      if (phase !== lastPhase) enter(phase);
      screen.light(scale, follow(glowOf(phase, phaseProgress), elapsedMs));
      const remainingMs = lengthMs - elapsedMs;
      const second = Math.ceil(remainingMs / 1000);
      if (second !== lastSecond) screen.show({ remainingMs });
      lastSecond = second;
      return true;
    },
    onOutro() {
      screen.show({ stage: "outro" });
      screen.putOut();
    },
    takeLight() {
      // The session calls this again after each return to the app, so brightness and pillow are
      // taken here and not once at the start. Without a pillow the second entry is undefined,
      // hence the optional call below.
      const releases = [lendScreen(SCREEN_BRIGHTNESS), pillow?.begin()];
      return () => {
        for (const release of releases) release?.();
      };
    },
    report,
  });
}
