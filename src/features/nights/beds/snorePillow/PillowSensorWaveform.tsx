/*
 * Shows the live curve of the pillow's sensor, or a waiting card while there is too little to
 * draw. Signal, movement and the spread of the samples decide the colour and the hint beneath the
 * curve. The spread and the limits for strong activity are also used by the head card, so both
 * judge alike.
 */
import { StyleSheet, View } from "react-native";
import { RadarLiveWaveform } from "@/features/nights/sleepCharts/RadarLiveWaveform";
import { AppText, Colors, h5Styles, Spacing, Typography } from "@/ui";

const TITLE = "实时信号曲线";
/**
 * Signals of 1 to 9 are weak; 0 means that there is none and isn't called weak.
 */
const WEAK_SIGNAL = 10;
const WEAK_SPREAD = 4;
export const STRONG_MOVEMENT = 12;
export const STRONG_SPREAD = 8;

/**
 * Fewer than two samples give 0. Without that check an empty list would give -Infinity, as
 * Math.max and Math.min of nothing are infinite.
 */
export const spreadOf = (samples: readonly number[]): number =>
  samples.length > 1 ? Math.max(...samples) - Math.min(...samples) : 0;

interface Props {
  linkReady: boolean;
  /** Unknown until the pillow has told. */
  inBed?: boolean;
  signal?: number;
  movement?: number;
  samples: readonly number[];
}

/** What the pillow feels just now, and how far it can be trusted. */
export function PillowSensorWaveform({ linkReady, inBed, signal = 0, movement = 0, samples }: Props) {
  const spread = spreadOf(samples);
  const isActive = movement >= STRONG_MOVEMENT || spread >= STRONG_SPREAD;
  // A flat curve is a sign of weakness only with somebody in bed, and a spread of 0 doesn't count:
  // 1 to 4 is weak, 5 is not.
  const isWeak = (signal > 0 && signal < WEAK_SIGNAL) || (inBed === true && spread > 0 && spread <= WEAK_SPREAD);
  const strength = signal || "--";

  // Somebody in bed is enough to show the curve, even before samples come; otherwise two samples
  // are needed. Without a link the card appears in any case.
  if (!linkReady || (!inBed && samples.length < 2)) {
    const wait = signal > 0 ? `检测到信号 ${signal}，但未识别为在枕 · 请调整睡姿贴紧枕头` : "等待传感器数据…";
    return (
      <View style={styles.card}>
        <AppText style={h5Styles.cardTitle}>{TITLE}</AppText>
        <AppText style={styles.text}>{linkReady ? wait : "连接中…"}</AppText>
        {linkReady ? <AppText style={styles.text}>顶部显示「有人在枕」后会出现曲线</AppText> : null}
      </View>
    );
  }

  // The order ranks the messages: an unrecognised sleeper comes first, then activity, then a weak
  // signal. Movement 15 at signal 6 is thus told as activity.
  function hint(): string {
    if (!inBed) return `已收到采样 · 在枕识别中 · 信号 ${strength}`;
    if (isActive) return `检测到有活动 · 体动强度 ${movement} · 信号 ${strength}`;
    if (isWeak) return `信号 ${strength} 偏弱 · 曲线反映传感器电平变化`;
    return `信号 ${strength} · 体动强度 ${movement} · 乱动时数值会升高`;
  }
  const calm = isWeak ? Colors.text.muted : Colors.brand.primaryLight;
  return (
    <View>
      <RadarLiveWaveform
        title={TITLE}
        samples={samples}
        color={isActive ? Colors.semantic.warning : calm}
        hint={hint()}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: Spacing.xs },
  text: { ...Typography.styles.secondary, color: Colors.text.muted },
});
