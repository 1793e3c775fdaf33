import { type ComponentProps, useEffect, useEffectEvent, useState } from "react";
import { StyleSheet, View } from "react-native";
import { asNumber, asText } from "@/core/read";
import type { DevicePanels } from "@/features/nights/deviceKit/familyPanels";
import { AppText, Button, Colors, H5SectionHeader, H5Surface, Spacing, Typography } from "@/ui";
import { alarmTypeLabel, inBedLabel } from "../ble/codes";
import { fetchRadarReports, isRadarOnline } from "../radarApi";
import { buildScoreTrend, clockOf, type TrendPoint } from "../report/reportTrends";
import { ScoreTrendChart } from "./charts";
import { Alarm, LinkBanner, Readings, rateText } from "./PanelParts";

type Props = ComponentProps<DevicePanels["radar"]["RadarStatusPanel"]>;

const SPOKEN: Readonly<Record<number, string>> = { 0: "离床", 1: "在床" };

function useScores(mac: string) {
  const [held, setHeld] = useState<{ mac: string; points: TrendPoint[] }>();
  async function load(current = mac) {
    if (!current) return;
    const reports = await fetchRadarReports(current, 7);
    setHeld((known) =>
      reports.length || known?.mac !== current ? { mac: current, points: buildScoreTrend(reports, 7).points } : known,
    );
  }
  const start = useEffectEvent((current: string) => void load(current));
  useEffect(() => start(mac), [mac]);
  return { points: held?.mac === mac ? held.points : [], reload: () => void load() };
}

/** A radar that is reached through the cloud: is somebody there, is all well? */
export function RadarStatusPanel({ mac, sensorData, onRefresh, onViewReport }: Props) {
  const { points, reload } = useScores(mac);
  const extra = (sensorData.extra ?? {}) as Record<string, unknown>;
  const isOnline = isRadarOnline(extra.online);
  const presence = asNumber(extra.isBed) ?? Number(extra.inBed === true);
  const told = sensorData.updatedAt;
  const time = told && told !== "未连接" ? told : (asText(extra.lastUpdated) ?? asText(extra.timeStamp) ?? "");
  const isThere = isOnline && presence === 1;
  const signal = asNumber(extra.signal) ?? "--";
  const hasRates = sensorData.heartRate !== null || sensorData.breathRate !== null;
  return (
    <View style={styles.panel}>
      <LinkBanner
        isUp={isOnline}
        title={isOnline ? "云端在线" : "云端离线"}
        detail={`信号 ${signal} · 更新 ${time ? clockOf(time) : "--"}`}
      />
      <Alarm text={isOnline ? alarmTypeLabel(asNumber(extra.alarmType)) : null} />
      <H5Surface style={styles.card}>
        <AppText style={styles.note}>当前状态</AppText>
        <AppText style={styles.state}>{isOnline ? (SPOKEN[presence] ?? inBedLabel(presence)) : "设备离线"}</AppText>
        {isOnline || hasRates ? null : (
          <AppText style={styles.note}>现在没有收到它的数据。请确认它已通电，并连着家里的 Wi-Fi。</AppText>
        )}
      </H5Surface>
      <Readings
        readings={[
          { label: "心率", value: rateText(isThere ? sensorData.heartRate : null, "bpm") },
          { label: "呼吸率", value: rateText(isThere ? sensorData.breathRate : null, "次/分") },
        ]}
      />
      <View>
        <H5SectionHeader title="近 7 晚睡眠评分" />
        <H5Surface>
          {points.some(({ value }) => value > 0) ? (
            <ScoreTrendChart points={points} />
          ) : (
            <AppText style={styles.note}>暂无历史报告，睡过一晚后会显示趋势</AppText>
          )}
        </H5Surface>
      </View>
      <Button label="查看睡眠报告" fullWidth onPress={onViewReport} />
      <Button
        label="刷新数据"
        variant="ghost"
        fullWidth
        onPress={() => {
          onRefresh();
          reload();
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { gap: Spacing.md },
  card: { gap: Spacing.xs },
  state: { ...Typography.styles.screenTitle, color: Colors.text.primary },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
});
