/*
 * Starts and ends an activity on the band and lists the workouts it has recorded. The running
 * sport is kept in the band settings, not in the panel, so it outlives a closed panel; `begin`
 * sets it and `end` clears it to null. Ending also triggers a history sync, and the list redraws
 * from the history store once that has new data.
 */
import { useState, useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import { createLog } from "@/core/log";
import type { HealthWearSport } from "@/platform/healthwearModule.types";
import { AppText, Button, Colors, choiceState, h5Styles, Pressable, Spacing, showToast, Typography } from "@/ui";
import { setOnBand, useBandSettings } from "./bandSettings";
import { healthwearExtendedNative as band } from "./healthwearExtendedNative";
import { healthwearNative } from "./healthwearNative";
import type { HealthWearWorkout } from "./historyBundle";

const SPORTS: readonly { type: HealthWearSport; label: string }[] = [
  { type: 1, label: "步行" },
  { type: 2, label: "跑步" },
  { type: 3, label: "骑行" },
];
/**
 * Caps the list at the first ten entries, in the order in which the store holds them.
 */
const MOST_ROWS = 10;

const log = createLog("HealthWearSport");

async function begin(sport: HealthWearSport): Promise<void> {
  const isBegun = await setOnBand(() => band.appRunMode(sport), { sport });
  showToast(isBegun ? "运动已开始" : "无法启动运动模式");
}

/**
 * The band's answer is replaced by true, so a refusal still clears the running sport; otherwise
 * the panel would stay stuck on an activity that is already over.
 */
async function end(sport: HealthWearSport): Promise<void> {
  // The activity may have ended by itself: the band then says no.
  const isOver = await setOnBand(() => band.appRunModeEnd(sport).then(() => true), { sport: null });
  showToast(isOver ? "运动已结束" : "结束运动失败");
  // Fetches the workout that has just ended. The end was already announced, so a failure here is
  // only logged. Since it is awaited, the panel stays busy until the sync is done.
  if (isOver) await healthwearNative.syncAllHealthData().catch((failure) => log.warn("workouts", failure));
}

/**
 * The index keeps keys distinct when start times are missing or equal. A record without a start
 * time is titled by its position, counted from 1. Minutes are rounded, so 90 seconds show as 2.
 */
const rowOf = ({ startTimeMs, steps = 0, calories = 0, durationSec = 0 }: HealthWearWorkout, index: number) => ({
  key: `${startTimeMs} ${index}`,
  title: startTimeMs ? new Date(startTimeMs).toLocaleString("zh-CN") : `记录 ${index + 1}`,
  caption: `${steps} 步 · ${calories} kcal · ${Math.round(durationSec / 60)} 分`,
});

function Workouts() {
  const { workoutHistory = [] } = useSyncExternalStore(
    healthwearNative.subscribeLastHistory,
    healthwearNative.getLastHistory,
    healthwearNative.getLastHistory,
  );
  if (!workoutHistory.length) return null;
  return (
    <View>
      <AppText role="heading" style={h5Styles.cardTitle}>
        运动历史
      </AppText>
      {workoutHistory
        .slice(0, MOST_ROWS)
        .map(rowOf)
        .map(({ key, title, caption }) => (
          <View key={key} style={styles.row}>
            <AppText style={h5Styles.hubTitle}>{title}</AppText>
            <AppText style={h5Styles.hubCaption}>{caption}</AppText>
          </View>
        ))}
    </View>
  );
}

/** Walks, runs and rides that the band records, also while this panel is closed. */
export function HealthWearSportPanel({ connected }: { connected: boolean }) {
  const { sport } = useBandSettings();
  const [isBusy, setBusy] = useState(false);
  // Comes after the hooks, whose order must not change between renders.
  if (!band.isAvailable()) return null;

  // Takes work that has already begun and holds the busy state until it resolves. `begin` and
  // `end` report their outcome by toast, so there is no result to pass on.
  async function run(work: Promise<void>) {
    setBusy(true);
    await work;
    setBusy(false);
  }
  // The chips are also disabled while a sport runs, but dimmed only by this flag, so the selected
  // one stays clearly visible during the activity. The end button appears only with a running
  // sport and does not depend on the connection.
  const cannot = !connected || isBusy;
  return (
    <View style={styles.panel}>
      <View style={styles.panel}>
        <AppText role="heading" style={h5Styles.cardTitle}>
          手环运动
        </AppText>
        <AppText style={styles.quiet}>在手环上记录运动</AppText>
        <View style={h5Styles.chips}>
          {SPORTS.map(({ type, label }) => (
            <Pressable
              key={type}
              role="button"
              {...choiceState(sport === type)}
              disabled={cannot || sport !== null}
              onPress={() => void run(begin(type))}
              style={[h5Styles.chip, styles.chip, sport === type && h5Styles.chipSelected, cannot && styles.dimmed]}
            >
              <AppText style={[h5Styles.chipLabel, sport === type && h5Styles.chipLabelSelected]}>{label}</AppText>
            </Pressable>
          ))}
        </View>
        {sport ? (
          <Button label="结束运动" variant="danger" fullWidth loading={isBusy} onPress={() => void run(end(sport))} />
        ) : null}
      </View>
      <Workouts />
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { gap: Spacing.md },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted },
  chip: { flexGrow: 1 },
  dimmed: { opacity: 0.45 },
  row: { paddingVertical: Spacing.sm },
});
