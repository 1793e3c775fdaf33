/*
 * Runs the body scan on top of a guided session: the light walks from station to station while
 * time passes, and stands still while it waits for the finger. Each frame takes the waited time
 * off the elapsed time and asks scanPathState where the light is. Touches come in separately
 * through applyTouch, which starts or ends a wait by the distance to that same light. The frame
 * and the touch handler meet only in the closure's `light` and `wait`.
 */
import { pulse } from "@/platform/haptics";
import {
  isNearFirefly,
  SCAN_INTRO_MS,
  SCAN_OUTRO_MS,
  SCAN_STATIONS,
  SCAN_WAIT_HINT_MS,
  scanPathState,
  shouldWaitForFinger,
} from "./bodyScanPath";
import {
  type GuidedSession,
  type SessionStage,
  sessionLengthMs,
  speakGuide,
  startGuidedSession,
} from "./guidedSession";
import type { MeditationConfig, MeditationOutcome } from "./types";
import { type Point, touchToViewBox, viewBoxDistanceToPx } from "./viewBox";

/**
 * Least time between two moves of the light on the screen, so at most about 31 a second however
 * fast frames come.
 */
const REFRESH_MS = 32;
const STATION_PULSE_MS = 8;
const FIRST = SCAN_STATIONS[0]!;

export interface ScanView {
  stage: SessionStage;
  countdown: number;
  label: string;
  cue: string | null;
  /** The light has been waiting for the finger for a while. */
  waitsLong: boolean;
}

export interface ScanScreen {
  /**
   * Carries only the fields that changed, so the receiver has to merge them into the view it
   * already holds.
   */
  show(change: Partial<ScanView>): void;
  moveLight(place: Point): void;
}

export interface ScanSession extends GuidedSession {
  /** A touch in the picture's own coordinates, or its end. */
  applyTouch(touchX: number, touchY: number, touching: boolean): void;
}

/** Counts the time that the light has waited for the finger. */
function createWait() {
  let total = 0;
  let since: number | null = null;
  // `now` has to come from the same clock as Date.now(), which is where `since` is taken from.
  const current = (now: number) => (since === null ? 0 : now - since);
  return {
    current,
    total: (now: number) => total + current(now),
    set(isWaiting: boolean) {
      const now = Date.now();
      // Touch events repeat while the finger is away; only the first one sets the start, so a
      // running wait isn't cut short.
      if (isWaiting) since ??= now;
      else {
        total += current(now);
        since = null;
      }
    },
    restart(now: number) {
      // Moves the start of an open wait only; without one there is nothing to restart, and the
      // finished waits in `total` stay.
      if (since !== null) since = now;
    },
  };
}

export function startScanSession(
  config: MeditationConfig,
  boxSize: () => { width: number; height: number },
  screen: ScanScreen,
  report: (outcome: MeditationOutcome) => void,
): ScanSession {
  const lengthMs = sessionLengthMs(config);
  const wait = createWait();
  let light: Point = FIRST;
  let everFollowed = false;
  let stationId: string | undefined;
  let movedAt = 0;
  let waitsLong = false;

  function arrive(id: string, label: string, cue: string | null) {
    // No station is set before the first arrival, so the phone stays still at the start and pulses
    // only on a change of station.
    if (stationId !== undefined && config.haptic) pulse(STATION_PULSE_MS);
    stationId = id;
    screen.show({ label, cue });
    if (cue) void speakGuide(config, cue, id);
  }

  function setWaitsLong(isNow: boolean) {
    // Called on each frame, so the screen hears of the hint only when it turns on or off.
    if (isNow === waitsLong) return;
    waitsLong = isNow;
    screen.show({ waitsLong });
  }

  screen.show({ stage: "intro", countdown: SCAN_INTRO_MS / 1000, label: FIRST.label, cue: null, waitsLong });
  screen.moveLight(FIRST);

  const session = startGuidedSession({
    config,
    introMs: SCAN_INTRO_MS,
    outroMs: SCAN_OUTRO_MS,
    introText: "光会沿着身体慢慢走。走到哪儿，就把那儿松开。",
    onCountdown: (countdown) => screen.show({ countdown }),
    onBegin() {
      screen.show({ stage: "guiding" });
      arrive(FIRST.id, FIRST.label, FIRST.cue);
    },
    onFrame(elapsedMs, now) {
      // With 60 s elapsed and 10 s waited, the light stands where it would after 50 s. The
      // practice thus grows by the time waited.
      const walkedMs = Math.max(0, elapsedMs - wait.total(now));
      if (walkedMs >= lengthMs) return false;
      const state = scanPathState(walkedMs, lengthMs);
      // Updated on each frame, even when the screen isn't, so that touches are measured against
      // the newest place.
      light = state;
      if (state.stationId !== stationId) arrive(state.stationId, state.label, state.cue);
      setWaitsLong(wait.current(now) >= SCAN_WAIT_HINT_MS);
      if (now - movedAt >= REFRESH_MS) {
        movedAt = now;
        screen.moveLight(light);
      }
      return true;
    },
    onOutro() {
      // Frames are what clears the hint otherwise, so one still showing has to be taken away here.
      setWaitsLong(false);
      screen.show({ stage: "outro" });
    },
    onReturn: wait.restart,
    report,
  });

  return {
    ...session,
    applyTouch(touchX, touchY, touching) {
      if (!touching) {
        // Lifting the finger holds the light only for somebody who has followed it before; until
        // then it walks on by itself.
        if (everFollowed) wait.set(true);
        return;
      }
      const { width, height } = boxSize();
      const touch = touchToViewBox(touchX, touchY, width, height);
      // The light lives in drawing units, but nearness is judged in pixels: in a box of 300 by 450
      // the scale is 3, so 5 units make 15 px.
      const distancePx = viewBoxDistanceToPx(touch.x - light.x, touch.y - light.y, width, height);
      // Once true it stays true, and it has to be settled before the wait is decided on the next
      // line.
      everFollowed ||= isNearFirefly(distancePx);
      wait.set(shouldWaitForFinger({ everFollowed, touching, distancePx }));
    },
  };
}
