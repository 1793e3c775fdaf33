/*
 * Shows a toggle and, once opened, the linked device, a row of the night's figures and a radar
 * chart. The parent hands in the night and the records; the last night's date and the plan's rule
 * are read here and passed on with the night to build the figures. Folding unmounts the whole
 * content, so opening it starts the device bar afresh.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { getDevice } from "@/features/nights/deviceCore/live/deviceView";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { SleepNight, SleepRecord } from "@/features/nights/sleep/types";
import { sleepRadarPoints } from "@/features/nights/sleepWording/sleepRadar";
import { SleepRadarChart } from "@/features/pages/report/portrait/SleepRadarChart";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { alert } from "@/platform/alert";
import { AppText, Colors, getIcon, H5Surface, openPage, Pressable, Spacing, Typography, useLive } from "@/ui";
import { Battery, ChevronDown, ChevronRight, ChevronUp } from "@/ui/lineIcons";
import { buildSleepMetricPills } from "./metricPills";

/**
 * The limit itself counts as low: 20% is drawn in the error colour, 21% in the success colour.
 */
const LOW_BATTERY = 20;

function DeviceStatusBar() {
  // getDevice is handed over as an initialiser, so it runs when the bar mounts and not on later
  // renders. The name and battery are a snapshot that folding and opening the section renews.
  const [{ connected, name, battery }] = useState(getDevice);
  // Without a connected device the bar takes no room, while the figures and the chart below still
  // show.
  if (!connected) return null;
  const color = battery > LOW_BATTERY ? Colors.semantic.success : Colors.semantic.error;
  return (
    <Pressable role="button" aria-label={name} onPress={() => openPage("devices")}>
      <H5Surface style={styles.row}>
        <View style={styles.dot} />
        <AppText style={[styles.title, styles.grow]}>{name}</AppText>
        <Battery size={16} color={color} />
        <AppText style={[styles.note, { color }]}>{`${battery}%`}</AppText>
        <AppText style={styles.note}>助眠中</AppText>
        <ChevronRight size={16} color={Colors.text.muted} />
      </H5Surface>
    </Pressable>
  );
}

/** Folded at first: the night's figures, and the device they come from. */
export function DeviceSection({ night, records }: { night: SleepNight | null; records: readonly SleepRecord[] }) {
  const [isOpen, setOpen] = useState(false);
  const last = useLive(() => getLastNightDate());
  // When the plan blocks advice on duration, the builder of the figures is told so and can word
  // them accordingly.
  const isPlanned = useLive(() => planBlocksNow("durationAdviceCopy"));
  const Arrow = isOpen ? ChevronUp : ChevronDown;
  // Worked out just while the section is open. When it is open, an empty list means that there is
  // nothing to draw, and the hint about syncing or checking in takes the chart's place.
  const radar = isOpen ? sleepRadarPoints(night, records) : [];
  return (
    <View style={styles.gap}>
      <Pressable role="button" aria-expanded={isOpen} onPress={() => setOpen(!isOpen)} style={styles.toggle}>
        <AppText style={styles.note}>{isOpen ? "收起设备与指标" : "设备与实时指标"}</AppText>
        <Arrow size={16} color={Colors.text.secondary} />
      </Pressable>
      {isOpen ? (
        <>
          <AppText style={styles.note}>周度趋势与睡眠日记请查看睡眠报告；Velmo生物雷达完整报告在「设备」内打开</AppText>
          <DeviceStatusBar />
          <H5Surface style={styles.row}>
            {buildSleepMetricPills(night, last, isPlanned).map(({ label, value, icon, detail }) => {
              // The label serves as key, so the builder must not return two figures with the same
              // one. A tap shows the figure's detail as the message of an alert without a title.
              const Icon = getIcon(icon);
              return (
                <Pressable
                  key={label}
                  role="button"
                  aria-label={`${label} ${value}`}
                  onPress={() => alert("", detail)}
                  style={styles.pill}
                >
                  <Icon size={20} color={Colors.brand.primaryLight} />
                  <AppText style={styles.note}>{label}</AppText>
                  <AppText style={styles.title}>{value}</AppText>
                </Pressable>
              );
            })}
          </H5Surface>
          <H5Surface style={styles.chart}>
            {radar.length ? (
              <SleepRadarChart values={radar} centerLabel="健康画像" />
            ) : (
              <AppText style={styles.note}>同步设备或完成晨间打卡后显示睡眠雷达</AppText>
            )}
          </H5Surface>
        </>
      ) : null}
    </View>
  );
}

/**
 * Both the device name and the values of the figures use title, so its centring affects the two.
 * In the device bar grow pushes the battery and arrow to the right edge.
 */
const styles = StyleSheet.create({
  gap: { gap: Spacing.md },
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  grow: { flex: 1 },
  toggle: { minHeight: 44, flexDirection: "row", alignItems: "center", justifyContent: "center", gap: Spacing.xs },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: Colors.semantic.success },
  pill: { flex: 1, alignItems: "center", gap: 2 },
  chart: { alignItems: "center" },
  title: { ...Typography.styles.secondaryAction, color: Colors.text.primary, textAlign: "center" },
  note: { ...Typography.styles.caption, color: Colors.text.secondary },
});
