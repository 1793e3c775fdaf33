/*
 * Runs the motion sensor only while a shake could wake Velmo, and passes each accepted shake on.
 * One check, made at once, on a timer and on changes of forced waking or app state, starts or
 * stops the sensor; the same conditions are tested again when a shake arrives.
 */
import { useEffect, useEffectEvent } from "react";
import { getCircadianState } from "@/features/mind/velmo/persona/circadian";
import { canOfferForcedWake, isForceAwake, subscribeForceWake } from "@/features/mind/velmo/persona/forcedWake";
import { getMonitoringState } from "@/features/sound/sleepMonitor/phoneMonitor";
import { isAppActive, subscribeAppState } from "@/platform/appState";
import { pulse } from "@/platform/haptics";
import { subscribeShake } from "./detector";

/**
 * Nothing here announces a change of the hour or of the monitoring, so the timer has to notice it,
 * within four seconds while it runs on time.
 */
const LOOK_MS = 4000;
const LOCK_MS = 3500;
const PULSE_MS = 80;

const isEligible = (): boolean =>
  isAppActive() &&
  canOfferForcedWake() &&
  !isForceAwake() &&
  !getMonitoringState().isMonitoring &&
  !getCircadianState().canChat;

/** Feels the phone being shaken, but only in the hours in which that wakes Velmo: the sensor costs power. */
export function useShakeToWake(onShake: () => void): void {
  const shaken = useEffectEvent(onShake);
  useEffect(() => {
    let stop: (() => void) | undefined;
    // Kept outside the subscription, so the lock outlasts a restart of the sensor. Minus infinity
    // lets the first shake through.
    let lockedAt = Number.NEGATIVE_INFINITY;
    function feel() {
      // The absolute difference ends the lock even when the clock was set back by an hour.
      if (Math.abs(Date.now() - lockedAt) < LOCK_MS || !isEligible()) return;
      lockedAt = Date.now();
      pulse(PULSE_MS);
      shaken();
    }
    function look() {
      const isWanted = isEligible();
      // While wish and subscription agree nothing is done, so repeated calls never subscribe
      // twice.
      if (isWanted === Boolean(stop)) return;
      stop?.();
      stop = isWanted ? subscribeShake(feel) : undefined;
    }
    look();
    const timer = setInterval(look, LOOK_MS);
    const leave = [subscribeForceWake(look), subscribeAppState(look)];
    return () => {
      clearInterval(timer);
      for (const end of leave) end();
      stop?.();
    };
  }, []);
}
