import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { fetchCbtiNightStatus } from "@/features/mind/cbti/api/cbtiClient";
import { recordCbtiNightEvent } from "@/features/mind/cbti/store/outbox";
import { getSleepNightDate } from "@/features/nights/sleep/nightDate";
import { isAppActive, subscribeAppState } from "@/platform/appState";
import { getUp, goBack, newNight, watch } from "./nightRules";

const LOOK_MS = 30_000;

/** The night as the user's buttons and the bed tell it, while its screen is seen. */
export function useNightWatch(visible: boolean) {
  const [night, setNight] = useState(() => newNight(getSleepNightDate()));
  const presses = useRef(0);

  useLayoutEffect(() => {
    if (!visible) return;
    const tonight = getSleepNightDate();
    setNight((last) => (last.nightDate === tonight ? last : newNight(tonight)));
    void recordCbtiNightEvent("app_foreground", tonight, { surface: "night_mode" });
  }, [visible]);

  useEffect(() => {
    if (!visible) return;
    let isHere = true;
    async function look() {
      if (!isAppActive()) return;
      const pressed = presses.current;
      const answer = await fetchCbtiNightStatus();
      const status = answer.ok ? answer.data.status : null;
      // What was asked before a press doesn't know of it.
      if (isHere && status && presses.current === pressed) setNight((last) => watch(last, status));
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
    void recordCbtiNightEvent(kind, getSleepNightDate(), {}, "button");
  };
  return { night, getUp: press(getUp, "leave_bed"), goBack: press(goBack, "return_bed") };
}
