/*
 * Turns a sensor snapshot into a few labelled values and draws them with their age. The choice of
 * values is a plain function without React, so it can be tested without rendering.
 */
import { StyleSheet, View } from "react-native";
import { asNumber } from "@/core/read";
import type { LiveSensorSnapshot } from "@/features/nights/devices/types";
import { AppText, H5Metric, H5SectionHeader, h5Styles, Spacing } from "@/ui";

interface Pill {
  key: string;
  label: string;
  value: string;
}

/**
 * Stress texts that count as no reading and get no pill.
 */
const NO_LEVELS = ["", "--", "无效"];

/** What the device measured last; nothing of what it didn't. */
export function buildLastMeasurePills({ heartRate, spo2, hrv, bodyTemp, anxietyLevel, extra }: LiveSensorSnapshot) {
  // An index above 0 wins over the worded level: 32 beside "放松 (25)" shows 32, while an index of 0
  // falls back to the words.
  const index = asNumber(extra?.stress) ?? 0;
  const stress = index > 0 ? String(index) : (anxietyLevel ?? "");
  // For the first three a 0 means not measured, so truthiness decides. Temperature is held against
  // null alone.
  const pills: (Pill | false)[] = [
    Boolean(heartRate) && { key: "hr", label: "心率", value: String(heartRate) },
    Boolean(spo2) && { key: "spo2", label: "血氧", value: `${spo2}%` },
    Boolean(hrv) && { key: "hrv", label: "HRV", value: String(hrv) },
    bodyTemp !== null && { key: "temp", label: "体温", value: `${bodyTemp.toFixed(1)}°C` },
    !NO_LEVELS.includes(stress) && { key: "stress", label: "压力", value: stress },
  ];
  return pills.filter((pill) => pill !== false);
}

interface Props {
  sensor: LiveSensorSnapshot;
  /** How old the values are. */
  updatedAt?: string;
}

export function DeviceLastMeasurePills({ sensor, updatedAt }: Props) {
  const pills = buildLastMeasurePills(sensor);
  // Without pills the heading and the age go too.
  if (!pills.length) return null;
  return (
    <View>
      <H5SectionHeader title="最近一次测量" />
      <View>
        <View style={styles.pills}>
          {pills.map(({ key, label, value }) => (
            <View key={key} style={styles.pill}>
              <H5Metric label={label} value={value} />
            </View>
          ))}
        </View>
        {updatedAt ? <AppText style={[h5Styles.hubCaption, styles.age]}>{`更新于 ${updatedAt}`}</AppText> : null}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  pills: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.md },
  pill: { flexDirection: "row", width: "30%" },
  age: { marginTop: Spacing.sm },
});
