/*
 * Offers the measurements that fit a device's capabilities in a sheet and reports the chosen one.
 * The rows come from a fixed table, filtered at each render. Whether the sheet is open and what is
 * being measured belongs to the parent, which hears of a choice through `onMeasure` and then
 * `onClose`.
 */
import { StyleSheet, View } from "react-native";
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import type { InstantMeasureKind } from "@/features/nights/deviceCore/contract/types";
import { AppSheet, H5HubRow, type KitIcon, Spacing } from "@/ui";
import { Activity, Brain, Droplets, Gauge, Heart, HeartPulse, Thermometer } from "@/ui/lineIcons";

interface MeasureRow {
  kind: InstantMeasureKind;
  /**
   * Must differ from row to row, since the running measurement is recognised by its label.
   */
  label: string;
  caption: string;
  Icon: KitIcon;
  /** What a device must have for this measurement to be offered. */
  needs?: DeviceCapability;
}

/**
 * Four of the eight rows have no `needs` and are offered for any device. The caption of the health
 * row is replaced when drawn.
 */
const ROWS: readonly MeasureRow[] = [
  { kind: "health", label: "健康快照", caption: "心率 · 血氧", Icon: HeartPulse },
  { kind: "single", label: "综合单次测量", caption: "完整单次采集", Icon: Activity },
  { kind: "stress", label: "压力测量", caption: "焦虑指数", Icon: Brain, needs: DeviceCapability.STRESS },
  {
    kind: "blood_pressure",
    label: "血压测量",
    caption: "袖带式/光电血压",
    Icon: Gauge,
    needs: DeviceCapability.BLOOD_PRESSURE,
  },
  { kind: "hrv", label: "HRV 测量", caption: "心率变异性", Icon: Activity, needs: DeviceCapability.HRV },
  {
    kind: "temperature",
    label: "体温测量",
    caption: "单次体温采集",
    Icon: Thermometer,
    needs: DeviceCapability.TEMPERATURE,
  },
  { kind: "spo2", label: "血氧测量", caption: "单次 SpO2", Icon: Droplets },
  { kind: "heart_rate", label: "心率测量", caption: "单次心率", Icon: Heart },
];

/**
 * Gives "心率 · 血氧", and "心率 · 血氧 · 体温" for a device that has TEMPERATURE.
 */
export const healthCaption = (capabilities: readonly DeviceCapability[], joint = " · "): string =>
  ["心率", "血氧", ...(capabilities.includes(DeviceCapability.TEMPERATURE) ? ["体温"] : [])].join(joint);

interface Props {
  visible: boolean;
  capabilities: readonly DeviceCapability[];
  /** The label of the measurement that runs. */
  measuring: string | null;
  onClose: () => void;
  onMeasure: (kind: InstantMeasureKind, label: string) => void;
}

/** What the device can measure now. */
export function MeasureActionSheet({ visible, capabilities, measuring, onClose, onMeasure }: Props) {
  // While `measuring` holds a label, no row gets an `onPress`, so a second measurement can't start
  // from here; the running row is marked with "…".
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="选择测量类型"
      subtitle="佩戴设备后约 10–60 秒出结果"
      maxHeight="86%"
    >
      <View style={styles.rows}>
        {ROWS.filter(({ needs }) => !needs || capabilities.includes(needs)).map(({ kind, label, caption, Icon }) => (
          <H5HubRow
            key={kind}
            Icon={Icon}
            title={measuring === label ? `${label}…` : label}
            caption={kind === "health" ? healthCaption(capabilities) : caption}
            onPress={
              measuring === null
                ? () => {
                    // Not waited for: the sheet closes at once and shows no result itself.
                    onMeasure(kind, label);
                    onClose();
                  }
                : undefined
            }
          />
        ))}
      </View>
    </AppSheet>
  );
}

const styles = StyleSheet.create({ rows: { gap: Spacing.sm } });
