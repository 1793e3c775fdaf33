/*
 * Shows the state of a radar that is reached through the cloud, along with its scores of the last
 * 7 nights. Live values come from the parent as a sensor snapshot, whereas the scores are fetched
 * here by `useScores`. From the snapshot the panel works out whether the cloud is reached, knows
 * the radar and finds it online, and `wordsOf` turns that into a title and a state. Rates are
 * shown only when somebody is surely there. The refresh button has to renew both sources, as
 * neither covers the other.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { StyleSheet, View } from "react-native";
import { asNumber } from "@/core/read";
import { CLOUD_OUT_OF_REACH } from "@/features/nights/deviceCore/contract/failures";
import { useValueAge } from "@/features/nights/deviceKit/valueAge";
import type { LiveSensorSnapshot } from "@/features/nights/devices/types";
import { useLastNightDate } from "@/features/nights/sleep/useLastNightDate";
import { AppText, BusyRow, Button, Colors, GradientCard, Spacing, Typography } from "@/ui";
import { alarmTypeLabel, inBedLabel } from "../ble/codes";
import { fetchRadarReports, isRadarOnline } from "../radarApi";
import { buildScoreTrend, type TrendPoint } from "../report/reportTrends";
import { ScoreTrendChart } from "./charts";
import { Alarm, LinkBanner, Readings, rateText, Section } from "./PanelParts";

interface Props {
  mac: string;
  sensorData: LiveSensorSnapshot;
  /** False while the cloud can't be asked. */
  isReached?: boolean;
  linkMode?: "cloud" | "ble";
  bleConnected?: boolean;
  linkReady?: boolean;
  streaming?: boolean;
  onRefresh: () => void;
  onViewReport: () => void;
}

/**
 * Shorter words for the two plain codes; any other code falls back to `inBedLabel`.
 */
const SPOKEN: Readonly<Record<number, string>> = { 0: "离床", 1: "在床" };

/**
 * The points carry the radar they belong to, so those of another one can be told apart after `mac`
 * changes.
 */
interface Scores {
  mac: string;
  points: TrendPoint[];
  /** Nobody could say whether there are newer ones. */
  isUnread?: boolean;
}

/** Undefined while they are being read for the first time; read again once the cloud is back, and in the morning. */
function useScores(mac: string, isReached: boolean) {
  const [held, setHeld] = useState<Scores>();
  const lastNight = useLastNightDate();
  // The effect passes the address in; a reload by button leaves it out and gets the one of the
  // current render.
  async function load(current = mac) {
    if (!current) return;
    // A failed fetch becomes null, which differs from an empty list: an empty list means that
    // there are no nights, null that nobody knows.
    const reports = await fetchRadarReports(current, 7, { strict: true }).catch(() => null);
    setHeld((known) => {
      if (reports) return { mac: current, points: buildScoreTrend(reports, 7).points };
      // The order of the spreads matters. Empty points come first, then what is known of the same
      // radar replaces them, and the mark is set last. After a failure, 5 points read earlier
      // stay, now with `isUnread`; for another radar the spread of false adds nothing and the
      // points are empty. A later success builds the object anew, without the mark.
      return { points: [], ...(known?.mac === current && known), mac: current, isUnread: true };
    });
  }
  // An effect event sees the latest `load` without being a dependency; as a plain dependency,
  // `load` would be new in every render and fetch each time.
  const start = useEffectEvent((current: string) => void load(current));
  // biome-ignore lint/correctness/useExhaustiveDependencies: as said above
  useEffect(() => start(mac), [mac, isReached, lastNight]);
  // Scores of the radar shown before count as not read yet, so the waiting row appears instead of
  // them.
  return { scores: held?.mac === mac ? held : undefined, reload: () => void load() };
}

function Trend({ scores }: { scores: Scores | undefined }) {
  if (!scores) return <BusyRow text="正在读取历史报告…" />;
  // Nights without a score have the value 0. One scored night is enough for the chart, and points
  // kept from an earlier load are drawn even if the last one failed.
  if (scores.points.some(({ value }) => value > 0)) return <ScoreTrendChart points={scores.points} />;
  const none = "暂无历史报告，睡过一晚后会显示趋势";
  return <AppText style={styles.note}>{scores.isUnread ? `历史报告没有读到。${CLOUD_OUT_OF_REACH}。` : none}</AppText>;
}

interface StateInput {
  isReached: boolean;
  isKnown: boolean;
  isOnline: boolean;
  presence: number;
}

/** What a radar that can't be asked saw last may be over; one that the cloud doesn't know may have a mistyped address. */
function wordsOf({ isReached, isKnown, isOnline, presence }: StateInput) {
  // The first question that fails decides. An unreached cloud makes the other answers stale, and a
  // radar that the cloud doesn't know can't be called offline.
  if (!isReached) return { title: "暂时连不上云端", state: "读不到" };
  if (!isKnown) return { title: "云端没有它的数据", state: "还没有数据" };
  if (!isOnline) return { title: "云端离线", state: "设备离线" };
  return { title: "云端在线", state: SPOKEN[presence] ?? inBedLabel(presence) };
}

/** A radar that is reached through the cloud: is somebody there, is all well? */
export function RadarStatusPanel({ mac, sensorData, isReached = true, onRefresh, onViewReport }: Props) {
  const { scores, reload } = useScores(mac, isReached);
  const age = useValueAge(sensorData);
  // The extras are loosely typed, so each value below is converted or compared before it is used.
  const extra = (sensorData.extra ?? {}) as Record<string, unknown>;
  // Any `dataSource` at all counts as the cloud knowing this radar.
  const isKnown = extra.dataSource !== undefined;
  const isOnline = isRadarOnline(extra.online);
  // The numeric code goes first; without one, an `inBed` of true gives 1 and anything else 0.
  const presence = asNumber(extra.isBed) ?? Number(extra.inBed === true);
  // Only the code 1 will do: with 11, still working it out, or 21, a fault, the rates show "--"
  // even if the snapshot has numbers.
  const isThere = isReached && isOnline && presence === 1;
  const { title, state } = wordsOf({ isReached, isKnown, isOnline, presence });
  const signal = asNumber(extra.signal) ?? "--";
  // Either rate being present is enough to suppress the advice about power and Wi-Fi for a radar
  // that isn't online.
  const hasRates = sensorData.heartRate !== null || sensorData.breathRate !== null;
  return (
    <View style={styles.panel}>
      <LinkBanner isUp={isReached && isOnline} title={title} detail={`信号 ${signal} · 更新 ${age ?? "--"}`} />
      <Alarm text={isOnline ? alarmTypeLabel(asNumber(extra.alarmType)) : null} />
      <GradientCard variant="deepsleep" style={styles.card}>
        <AppText style={styles.note}>当前状态</AppText>
        <AppText style={styles.state}>{state}</AppText>
        <AppText style={styles.note}>{`MAC ${mac || "--"}`}</AppText>
        {isReached ? null : <AppText style={styles.note}>请检查手机的网络，连上后会自动刷新。</AppText>}
        {!isReached || isOnline || hasRates ? null : (
          <AppText style={styles.note}>
            {isKnown
              ? "现在没有收到它的数据。请确认它已通电，并连着家里的 Wi-Fi。"
              : "请核对上面的 MAC 与机身标签一致，并确认它已通电，连着家里的 Wi-Fi。"}
          </AppText>
        )}
      </GradientCard>
      <Readings
        readings={[
          { label: "心率", value: rateText(isThere ? sensorData.heartRate : null, "bpm") },
          { label: "呼吸率", value: rateText(isThere ? sensorData.breathRate : null, "次/分") },
        ]}
      />
      <Section variant="moonlight" title="近 7 晚睡眠评分">
        <Trend scores={scores} />
      </Section>
      <Button label="查看睡眠报告" fullWidth onPress={onViewReport} />
      <Button
        label="刷新数据"
        variant="ghost"
        fullWidth
        onPress={() => {
          // The parent owns the snapshot and renews it; the scores belong to this panel and need
          // their own call.
          onRefresh();
          reload();
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { gap: Spacing.xl },
  card: { gap: Spacing.xs },
  state: { ...Typography.styles.displaySecondary, color: Colors.text.primary },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
});
