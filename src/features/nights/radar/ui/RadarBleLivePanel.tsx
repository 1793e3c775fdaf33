/*
 * Shows what a radar linked over Bluetooth measures right now: link, alarm, presence, rates,
 * movement and two waveforms. `useLiveRadar` subscribes to the native module; vitals go straight
 * into state, while waveforms wait in a ref that a timer copies into state. The panel then derives
 * its texts from two questions: is the link usable, and has a reading come in yet. The rates,
 * movement and presence need both answers to be yes, so that old values don't pass for live ones.
 */
import { useEffect, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { RadarLiveWaveform } from "@/features/nights/sleepCharts/RadarLiveWaveform";
import { AppText, Button, Colors, GradientCard, Spacing, Typography } from "@/ui";
import { alarmTypeLabel, inBedLabel } from "../ble/codes";
import { waveMotionScore } from "../ble/movement";
import { radarNative } from "../radarNative";
import type { RadarVitals } from "../types";
import { Alarm, LinkBanner, Readings, rateText, Section } from "./PanelParts";

interface Props {
  mac: string;
  /**
   * Connected alone isn't enough: the panel counts as live only when `linkReady` is true as well.
   */
  bleConnected: boolean;
  linkReady: boolean;
  onViewLocalNight?: () => void;
}

const DRAW_MS = 500;
/**
 * With fewer samples than this in both waves, the movement that the radar itself tells is shown
 * instead of one worked out from the waves.
 */
const LEAST_SAMPLES = 8;
interface Waves {
  breath: number[];
  heart: number[];
}
/**
 * The shared start value of the state and the ref. It must not be changed in place; updates put a
 * new object in its stead.
 */
const CALM: Waves = { breath: [], heart: [] };

/** The radar tells more often than an eye follows: the newest is drawn twice a second. */
function useLiveRadar() {
  const [vitals, setVitals] = useState<RadarVitals>(() => radarNative.getVitals());
  const [waves, setWaves] = useState(CALM);
  // A ref, since writing to it causes no render: packets may come at any pace and only the timer
  // draws.
  const newest = useRef(CALM);
  useEffect(() => {
    const releases = [
      radarNative.onVitalsUpdate(setVitals),
      radarNative.onWaveformUpdate(({ breathWave, heartWave }) => {
        // A packet may carry just one of the waves. The empty one keeps its last samples: breath
        // [] with 40 heart samples replaces the heart wave and leaves the breath wave standing.
        const { breath, heart } = newest.current;
        newest.current = {
          breath: breathWave.length ? breathWave : breath,
          heart: heartWave.length ? heartWave : heart,
        };
      }),
    ];
    // Without a new packet the ref still holds the same object, and React skips the state update.
    const timer = setInterval(() => setWaves(newest.current), DRAW_MS);
    // Asks once for current values, not waiting for the next update. If that fails, the vitals
    // read at the start stay.
    radarNative.refreshVitals().then(setVitals, () => undefined);
    // Both the timer and the subscriptions outlive the component unless they are released here.
    return () => {
      clearInterval(timer);
      for (const release of releases) release();
    };
  }, []);
  return { vitals, waves };
}

/**
 * A missing time and 0 both give "--", so no clock time of the epoch shows up.
 */
const timeText = (at: number | undefined) => (at ? new Date(at).toLocaleTimeString("en-GB", { hour12: false }) : "--");

/** A radar in the same room. */
export function RadarBleLivePanel({ mac, bleConnected, linkReady, onViewLocalNight }: Props) {
  const { vitals, waves } = useLiveRadar();
  const { heartRate, breathRate, inBed, inBedBool, movement = 0, signal, alarmType, timestamp } = vitals;
  const isLive = bleConnected && linkReady;
  // Compared with undefined, not by truth, because an `inBed` of 0 is a reading too: it says that
  // nobody is there.
  const hasReadings = heartRate !== undefined || breathRate !== undefined || inBed !== undefined;
  // The detailed code wins, and the boolean stands in only when there is none: true gives 1, false
  // or missing gives 0.
  const presence = inBed ?? Number(inBedBool === true);
  const link = isLive ? (hasReadings ? "实时监测中" : "已连接，等待体征") : "蓝牙未连接";
  // One wave of 8 samples is enough; the other may still be empty.
  const isWaved = Math.max(waves.breath.length, waves.heart.length) >= LEAST_SAMPLES;
  // The livelier wave decides: scores of 12 and 30 show 30.
  const motion = isWaved ? Math.max(waveMotionScore(waves.breath), waveMotionScore(waves.heart)) : movement;
  // Guards rates, movement and presence together, so they turn to "--" or a waiting text at the
  // same moment.
  const isTold = isLive && hasReadings;
  const state = isTold ? inBedLabel(presence) : isLive ? "等待雷达数据…" : "蓝牙未连接";
  return (
    <View style={styles.panel}>
      <LinkBanner
        isUp={isLive}
        title={`本地蓝牙 · ${link}`}
        detail={`设备 ${mac.slice(-4) || "--"} · 更新 ${isLive ? timeText(timestamp) : "--"}`}
      />
      <Alarm text={alarmTypeLabel(alarmType)} />
      <GradientCard variant="deepsleep" style={styles.card}>
        <AppText style={styles.note}>当前状态</AppText>
        <AppText style={styles.state}>{state}</AppText>
        {isTold ? <AppText style={styles.note}>探测范围内有人就会亮，站在两米外也算有人</AppText> : null}
        {isLive && !hasReadings ? (
          <AppText style={styles.note}>请确认雷达已通电、人在检测范围内，并稍等 5–10 秒。</AppText>
        ) : null}
      </GradientCard>
      <Readings
        readings={[
          { label: "心率", value: rateText(isTold ? heartRate : null, "bpm") },
          { label: "呼吸率", value: rateText(isTold ? breathRate : null, "次/分") },
          { label: "体动 · 挥手会升高", value: isTold ? String(Math.round(motion)) : "--" },
          { label: "信号强度", value: isLive && signal !== undefined ? String(signal) : "--" },
        ]}
      />
      <Section variant="moonlight" title="实时波形" subtitle="安静躺着时会轻轻起伏">
        <RadarLiveWaveform title="呼吸" samples={isLive ? waves.breath : []} color={Colors.brand.primaryLight} />
        <RadarLiveWaveform title="心跳" samples={isLive ? waves.heart : []} color={Colors.semantic.error} />
      </Section>
      {onViewLocalNight ? (
        <Button label="查看当夜小结" variant="secondary" fullWidth onPress={onViewLocalNight} />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { gap: Spacing.xl },
  card: { gap: Spacing.sm },
  state: { ...Typography.styles.displaySecondary, color: Colors.text.primary },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
});
