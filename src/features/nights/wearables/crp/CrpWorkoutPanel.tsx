/*
 * Shows today's steps, the buttons that start or end a workout on the ring, and the list of
 * recorded workouts. Reading from the ring goes through load, which runs when the ring becomes
 * ready, on the refresh link and after a workout was ended. Start and end go through command,
 * which locks the buttons while the call runs and reports the result as a toast. Rows that are
 * null mean that nothing has arrived yet, and that alone shows the busy row on the first load.
 */
import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { createLog } from "@/core/log";
import type { CrpWorkoutType } from "@/platform/crpModule.types";
import { AppText, BusyRow, Button, Colors, h5Styles, Spacing, showToast, TextLink, Typography } from "@/ui";
import {
  endWorkout,
  loadWorkouts,
  loadWorkoutTypes,
  startWorkout,
  type WorkoutRow,
  workoutTypeLabel,
} from "./workouts";

interface Props {
  /**
   * Without it the panel renders nothing at all.
   */
  connected: boolean;
  /** False while the ring is being synchronised: it takes no commands then. */
  deviceReady?: boolean;
  /**
   * Both null and 0 are shown as "--".
   */
  steps: number | null;
}

const log = createLog("CrpWorkoutPanel");

/**
 * The component's two setters, handed over so that load can stand outside the component.
 */
interface Show {
  setTypes: (types: readonly CrpWorkoutType[]) => void;
  setRows: (change: readonly WorkoutRow[] | ((known: readonly WorkoutRow[] | null) => readonly WorkoutRow[])) => void;
}

/**
 * Failures of both calls end here, so callers can await it without a catch.
 */
async function load({ setTypes, setRows }: Show): Promise<void> {
  try {
    // Types come first: if they fail, the rows aren't asked for and the types shown before stay.
    setTypes(await loadWorkoutTypes());
    await loadWorkouts(setRows);
  } catch (failure) {
    log.warn("loadWorkouts", failure);
    // Null becomes an empty list, which ends the busy row; rows that are already shown stay.
    setRows((known) => known ?? []);
    showToast("拉取运动记录失败");
  }
}

/** Today's steps, and walks and runs that the ring records. */
export function CrpWorkoutPanel({ connected, deviceReady = true, steps }: Props) {
  const isReady = connected && deviceReady;
  // Stands in until the ring's own list has arrived, so the buttons are there at once.
  const [types, setTypes] = useState<readonly CrpWorkoutType[]>([1, 2]);
  const [rows, setRows] = useState<readonly WorkoutRow[] | null>(null);
  const [isLoading, setLoading] = useState(false);
  const [isBusy, setBusy] = useState(false);

  // Runs again whenever readiness returns, such as after a synchronisation, so the list is then
  // read afresh.
  useEffect(() => {
    if (isReady) void load({ setTypes, setRows });
  }, [isReady]);

  async function reload() {
    // Hides the refresh link as well, so a second reload can't be started from it meanwhile.
    setLoading(true);
    await load({ setTypes, setRows });
    setLoading(false);
  }

  async function command(name: string, work: () => Promise<void>, done: string, failed: string) {
    setBusy(true);
    // A rejection becomes false, so the buttons are released after a failure too.
    const isDone = await work().then(
      () => true,
      (failure) => {
        log.warn(name, failure);
        return false;
      },
    );
    setBusy(false);
    showToast(isDone ? done : failed);
    // The name is more than a log label: this comparison decides whether the records are read
    // again. The buttons are already free by then, and the old rows stay visible.
    if (isDone && name === "endWorkout") await load({ setTypes, setRows });
  }
  const begin = (type: CrpWorkoutType) => {
    const done = `已开始${workoutTypeLabel(type)}，请在戒指上确认`;
    void command("startWorkout", () => startWorkout(type), done, "开始运动失败，请确认戒指已佩戴并已连接");
  };

  // Must stay below the hooks, because React needs the same hooks in the same order on each
  // render.
  if (!connected) return null;
  const cannot = !isReady || isBusy;
  return (
    <View style={styles.panel}>
      <View>
        <AppText role="heading" style={h5Styles.cardTitle}>
          今日活动
        </AppText>
        <View style={styles.count}>
          <AppText style={styles.steps}>{steps || "--"}</AppText>
          <AppText style={styles.quiet}>步</AppText>
        </View>
        <AppText style={styles.quiet}>步数由戒指自动统计，同步数据后更新</AppText>
      </View>

      <View style={styles.card}>
        <AppText role="heading" style={h5Styles.cardTitle}>
          开始运动
        </AppText>
        <AppText style={styles.quiet}>{isReady ? "选择类型后在戒指上确认开始" : "设备初始化完成后可开始运动"}</AppText>
        <View style={styles.buttons}>
          {types.map((type) => (
            <Button
              key={type}
              label={workoutTypeLabel(type)}
              variant={type === 1 ? "primary" : "secondary"}
              disabled={cannot}
              onPress={() => begin(type)}
              style={styles.button}
            />
          ))}
        </View>
        <Button
          label="结束当前运动"
          variant="ghost"
          fullWidth
          disabled={cannot}
          onPress={() => void command("endWorkout", endWorkout, "运动已结束", "结束运动失败")}
        />
      </View>

      <View>
        <View style={styles.header}>
          <AppText role="heading" style={h5Styles.cardTitle}>
            运动记录
          </AppText>
          {isReady && !isLoading ? <TextLink label="刷新" onPress={() => void reload()} /> : null}
        </View>
        {isLoading || !rows ? (
          <BusyRow text="正在同步运动记录…" />
        ) : rows.length ? (
          rows.map(({ key, title, caption }) => (
            <View key={key} style={styles.row}>
              <AppText style={h5Styles.hubTitle}>{title}</AppText>
              <AppText style={h5Styles.hubCaption}>{caption}</AppText>
            </View>
          ))
        ) : (
          <AppText style={styles.quiet}>暂无运动记录，完成一次步行或跑步后显示</AppText>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { gap: Spacing["2xl"] },
  card: { gap: Spacing.md },
  header: { flexDirection: "row", justifyContent: "space-between", marginBottom: Spacing.sm },
  count: { flexDirection: "row", alignItems: "baseline", gap: Spacing.xs },
  steps: { ...Typography.styles.displaySecondary, color: Colors.text.primary, fontVariant: ["tabular-nums"] },
  quiet: { ...Typography.styles.secondary, flexShrink: 1, color: Colors.text.muted },
  buttons: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  button: { flexGrow: 1 },
  row: { paddingVertical: Spacing.sm },
});
