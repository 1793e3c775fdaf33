import { useEffect, useEffectEvent, useState } from "react";
import { StyleSheet, View } from "react-native";
import { localClock } from "@/core/time";
import type { SleepRecord } from "@/features/nights/sleep/types";
import { findPendingReveal } from "@/features/play/nightSchool/lessons/prophecies";
import { loadNightSchoolState } from "@/features/play/nightSchool/store/state";
import { isProphecyRevealMorning } from "@/features/play/nightSchool/switches";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { Borders, Colors, LiveText, Radius, Spacing, Typography, useLive } from "@/ui";
import { tryRevealPendingProphecy } from "../completion";

/** What was foretold for this morning, and how the night kept to it once it is known. */
async function tellProphecy(): Promise<string | null> {
  const due = findPendingReveal((await loadNightSchoolState()).prophecies);
  if (!due) return null;
  const revealed = await tryRevealPendingProphecy();
  const { prophetLevel } = await loadNightSchoolState();
  if (revealed) return prophetLevel > 0 ? `${revealed} · 预言家 ${prophetLevel} 级` : revealed;
  const { predictedMin, predictedMax, conditionText } = due;
  return predictedMax > 0 ? `Velmo的预言待揭晓：${predictedMin}–${predictedMax} 分` : `Velmo验证点 · ${conditionText}`;
}

interface Props {
  lastNight: Pick<SleepRecord, "nightDate" | "score"> | null;
}

/** Stands above the day until noon. */
export function ProphecyRevealStrip({ lastNight }: Props) {
  const [told, setTold] = useState({ morning: "", line: "" });
  /** The morning's date: a phone that slept since yesterday's morning finds another one, maybe with the same score. */
  const morning = useLive(() =>
    isProphecyRevealMorning() && !planBlocksNow("sleepScorePrimary") ? localClock().date : "",
  );
  const tell = useEffectEvent(async (isCurrent: () => boolean) => {
    const line = await tellProphecy();
    // A line that was revealed stays before the user.
    if (line && isCurrent()) setTold({ morning, line });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another night, or score, may be the one that was waited for
  useEffect(() => {
    if (!morning) return;
    let isHere = true;
    void tell(() => isHere);
    return () => {
      isHere = false;
    };
  }, [morning, lastNight?.nightDate, lastNight?.score]);
  return morning && told.morning === morning ? (
    <View style={styles.strip}>
      <LiveText numberOfLines={2} style={styles.text}>
        {told.line}
      </LiveText>
    </View>
  ) : null;
}

const styles = StyleSheet.create({
  strip: {
    padding: Spacing.md,
    borderRadius: Radius.card,
    backgroundColor: Colors.brand.primaryGlow,
    ...Borders.cardAccent,
  },
  text: { ...Typography.styles.secondary, color: Colors.text.primary },
});
