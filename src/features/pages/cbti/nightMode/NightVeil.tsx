import { useEffect, useState, useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import { localClock } from "@/core/time";
import { isCbtiLoaded, subscribeCbti } from "@/features/mind/cbti/store/planStore";
import { NightColors } from "@/features/talk/cbti/nightLook";
import { isAppActive, subscribeAppState } from "@/platform/appState";
import { dueNow } from "../prompting";

/** How long the veil stays: by then the night screen stands, or does not come. */
const OPENING_MS = 1200;

/** Whether the night screen may be due: until the plan is read, at any late hour. */
function isNightDue(): boolean {
  const { hour } = localClock();
  return isCbtiLoaded() ? dueNow() === "night" : hour >= 21 || hour < 9;
}

/** Whoever opens the app in the middle of the night sees nothing bright before the night screen. */
export function NightVeil() {
  const [isOpening, setOpening] = useState(true);
  const isDue = useSyncExternalStore(subscribeCbti, isNightDue, isNightDue);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    function follow(isActive: boolean) {
      clearTimeout(timer);
      setOpening(true);
      if (isActive) timer = setTimeout(() => setOpening(false), OPENING_MS);
    }
    follow(isAppActive());
    const leave = subscribeAppState(follow);
    return () => {
      clearTimeout(timer);
      leave();
    };
  }, []);
  return isOpening && isDue ? <View style={styles.veil} /> : null;
}

const styles = StyleSheet.create({
  veil: { ...StyleSheet.absoluteFill, zIndex: 10, elevation: 10, backgroundColor: NightColors.background },
});
