/*
 * Shows the band's recorded trends as collapsible charts and lets the user fetch newer ones. The
 * charts are drawn from the history store that `useSyncExternalStore` watches, not from what the
 * sync returns; the sync's own result is only a message for the toast. At most one section is open
 * at a time, because a single key in the state decides it.
 */
import { useState, useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import { CollapsibleSection } from "@/features/nights/deviceKit/CollapsibleSection";
import type { TrendChart } from "@/features/nights/deviceKit/types";
import { describeMoment } from "@/features/nights/deviceKit/valueAge";
import { lowOxygenMark } from "@/features/nights/devices/lowOxygen";
import { AppText, Button, Colors, h5Styles, Spacing, showToast, Typography } from "@/ui";
import { RingSingleVitalChart } from "../charts/RingSingleVitalChart";
import { healthwearNative as band } from "./healthwearNative";
import { listCharts } from "./trendCharts";

interface Props {
  connected: boolean;
  steps: number | null;
  section?: "all" | "trends";
  initialExpandedChart?: TrendChart;
}

/**
 * Both outcomes become a text, so a failed sync resolves as well and `sync` gets on to clear its
 * loading state. An error with an empty message falls back to the general one.
 */
const syncBand = (): Promise<string> =>
  band.syncAllHealthData().then(
    () => "健康数据已同步",
    (failure: Error) => failure.message || "同步失败",
  );

/** The curves that the band has recorded, one of them open. */
export function HealthWearBandPanel({ connected, steps, initialExpandedChart }: Props) {
  const { trends = {} } = useSyncExternalStore(band.subscribeLastHistory, band.getLastHistory, band.getLastHistory);
  const [isSyncing, setSyncing] = useState(false);
  // Three states: undefined means nothing was chosen yet, null means the user closed the open
  // section, and a key names the open one.
  const [chosen, setChosen] = useState<TrendChart | null | undefined>(initialExpandedChart);
  const charts = listCharts(trends);
  // Only undefined falls back to the first chart. Using `??` here would reopen the first chart
  // each time the user closes a section, as null would count as no choice.
  const open = chosen === undefined ? charts[0]?.key : chosen;

  // The button stays in its loading state until the band has answered, and the toast comes before
  // it is released.
  async function sync() {
    setSyncing(true);
    showToast(await syncBand());
    setSyncing(false);
  }

  // A step count of 0 is left out of the caption just like null. In the list, `key`, `count`,
  // `latest` and `latestAt` are taken out for the section's header, and the rest of each chart
  // goes to the drawing component. Low oxygen is marked for the `spo2` chart alone, and the blood
  // pressure chart gets its own title, as its curve is the systolic value.
  return (
    <View>
      <View style={styles.header}>
        <View style={h5Styles.hubTexts}>
          <AppText role="heading" style={h5Styles.cardTitle}>
            健康趋势
          </AppText>
          <AppText style={h5Styles.hubCaption}>
            {`${steps ? `今日 ${steps} 步 · ` : ""}与原厂 App 相同的历史同步队列`}
          </AppText>
        </View>
        <Button
          label="同步"
          variant="secondary"
          size="sm"
          loading={isSyncing}
          disabled={!connected}
          onPress={() => void sync()}
        />
      </View>
      {charts.map(({ key, count, latest, latestAt, ...chart }) => (
        <CollapsibleSection
          key={key}
          title={chart.title}
          subtitle={[
            `最近 ${latest}${chart.unit}`,
            `${count} 个采样点`,
            ...(key === "spo2" ? lowOxygenMark(chart.values) : []),
            ...(latestAt ? [describeMoment(latestAt, Date.now())] : []),
          ].join(" · ")}
          open={open === key}
          onOpenChange={(isOpen) => setChosen(isOpen ? key : null)}
        >
          <RingSingleVitalChart {...chart} title={key === "bloodPressure" ? "收缩压" : chart.title} />
        </CollapsibleSection>
      ))}
      {charts.length ? null : (
        <AppText style={styles.quiet}>
          暂无趋势数据。请佩戴手环产生记录后，在本 App 内刷新同步（勿先开原厂 App，避免手环数据被清除）。
        </AppText>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  header: { flexDirection: "row", alignItems: "center", gap: Spacing.md, marginBottom: Spacing.sm },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted },
});
