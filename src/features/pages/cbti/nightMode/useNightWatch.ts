import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { fetchCbtiNightStatus } from "@/features/mind/cbti/api/cbtiClient";
import { lastStepOnItsWay } from "@/features/mind/cbti/store/nightSteps";
import { recordCbtiNightEvent } from "@/features/mind/cbti/store/outbox";
import { getPlanMode, isInNightWindow } from "@/features/mind/cbti/usePlanMode";
import { getSleepNightDate } from "@/features/nights/sleep/nightDate";
import { isAppActive, subscribeAppState } from "@/platform/appState";
import { getUp, goBack, newNight, watch } from "./nightRules";

const LOOK_MS = 30_000;

const isNight = () => isInNightWindow(getPlanMode());
/** Whether the night screen is only tried in the evening: it is no night yet. */
const isTrial = () => getPlanMode().nightWindow !== null && !isNight();

/** The night as the user's buttons and the bed tell it, while its screen is seen. `onOver`: it is morning by the plan. */
export function useNightWatch(visible: boolean, onOver: () => void) {
  const [night, setNight] = useState(() => newNight(getSleepNightDate()));
  const presses = useRef(0);

  useLayoutEffect(() => {
    if (!visible) return;
    const tonight = getSleepNightDate();
    setNight((last) => (last.nightDate === tonight ? last : newNight(tonight)));
    void recordCbtiNightEvent("app_foreground", tonight, { surface: "night_mode" });
  }, [visible]);

  const end = useEffectEvent(onOver);
  useEffect(() => {
    if (!visible) return;
    let isHere = true;
    let wasNight = isNight();
    async function look() {
      if (!isAppActive()) return;
      if (wasNight && !isNight()) return end();
      wasNight = isNight();
      const pressed = presses.current;
      const step = lastStepOnItsWay(getSleepNightDate());
      const answer = await fetchCbtiNightStatus();
      const status = answer.ok ? answer.data.status : null;
      // An answer that was asked for before a press doesn't know of it.
      if (!isHere || !status || presses.current !== pressed) return;
      const userOutByButton = step ? step === "leave_bed" : status.userOutByButton;
      setNight((last) => watch(last, { ...status, userOutByButton }));
    }
    void look();
    const timer = setInterval(look, LOOK_MS);
    const leave = subscribeAppState((isActive) => isActive && void look());
    return () => {
      isHere = false;
      clearInterval(timer);
      leave();
    };
  }, [visible]);

  const press = (change: typeof getUp, kind: "leave_bed" | "return_bed") => () => {
    presses.current += 1;
    setNight(change);
    if (!isTrial()) void recordCbtiNightEvent(kind, getSleepNightDate(), {}, "button");
  };
  return { night, getUp: press(getUp, "leave_bed"), goBack: press(goBack, "return_bed") };
}
