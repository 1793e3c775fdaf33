/*
 * Shows which device is open, how its link stands and how full its battery is, all worked out from
 * the props. `ringReady` leads: without it the text, the colour and the steps tell of a handshake,
 * with it `bandSyncing` and `dataLoading` decide between syncing and ready. Text and steps read
 * the same flags and so agree, unless the caller overrides one of them.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppText, Colors, h5Styles, Spacing, Typography, useStackedLayout } from "@/ui";
import { ConnectionStatusIndicator } from "./ConnectionStatusIndicator";
import { DeviceLinkStepBar, LINK_STEPS_HEIGHT } from "./DeviceLinkStepBar";
import { iconOfAdapter } from "./deviceIcon";
import { macTail } from "./maskedMac";
import type { LinkStep } from "./types";

/**
 * Percent, itself included: 20 is shown as low, 21 isn't.
 */
const LOW_BATTERY = 20;

interface Props {
  deviceName: string;
  adapterId: string;
  /** The whole address; its end is shown. */
  macSuffix: string;
  firmwareVersion?: string;
  /** Percent; 0 while unknown. */
  battery: number;
  /**
   * Matters only while `battery` is 0; a known charge is shown even if a new one is being read.
   */
  batteryPending?: boolean;
  /** The device takes commands. */
  ringReady: boolean;
  dataLoading: boolean;
  bandSyncing: boolean;
  lastSyncLabel?: string | null;
  hideBattery?: boolean;
  hideSteps?: boolean;
  /**
   * Replaces the words alone: the colour and the moving point still follow `ringReady`.
   */
  statusLabelOverride?: string;
  /**
   * Has no effect together with `hideSteps`.
   */
  stepsOverride?: readonly LinkStep[];
  /** What can be done about the link, beside its state. */
  trailing?: ReactNode;
}

/**
 * Since 0 stands for unknown, it never appears as "0%": it gives the reading text while pending
 * and "--" otherwise.
 */
function batteryText({ battery, batteryPending }: Props): string {
  if (battery > 0) return `${battery}%`;
  return batteryPending ? "读取中…" : "--";
}

/**
 * The handshake goes first: a sync flag that is already set doesn't show before the device is
 * ready.
 */
function statusText({ ringReady, bandSyncing, dataLoading }: Props): string {
  if (!ringReady) return "握手中";
  return bandSyncing || dataLoading ? "同步中" : "已就绪";
}

/**
 * The first step is done in every case, and at most one is active. With `ringReady` and
 * `bandSyncing` both true, the link and the handshake are done and the sync is active; once both
 * sync flags are false, all three are done.
 */
function linkSteps({ ringReady, bandSyncing, dataLoading }: Props): LinkStep[] {
  const isSyncing = bandSyncing || dataLoading;
  return [
    { key: "link", label: "连接", done: true, active: false },
    { key: "handshake", label: "握手", done: ringReady, active: !ringReady },
    { key: "sync", label: "同步", done: ringReady && !isSyncing, active: ringReady && isSyncing },
  ];
}

function BatteryLine(props: Props) {
  const { battery } = props;
  // An unknown charge must not look like an empty one, so 0 is left out: 15 is low, 0 isn't.
  const isLow = battery > 0 && battery <= LOW_BATTERY;
  // The width is held between 0 and 100, or the bar would get a size that makes no sense: -5 gives
  // "0%", 130 gives "100%".
  const fill = {
    width: `${Math.min(100, Math.max(0, battery))}%`,
    backgroundColor: isLow ? Colors.semantic.warning : Colors.semantic.success,
  } as const;
  return (
    <View style={styles.battery}>
      <AppText style={styles.batteryText}>{`电量 ${batteryText(props)}`}</AppText>
      <View aria-hidden style={styles.track}>
        <View style={[styles.fill, fill]} />
      </View>
    </View>
  );
}

/** The open device: which one it is, and whether it answers. */
export function DeviceHeroCard(props: Props) {
  const { deviceName, macSuffix, firmwareVersion, ringReady, lastSyncLabel } = props;
  const Icon = iconOfAdapter(props.adapterId);
  const isStacked = useStackedLayout();
  // Shared by the point and the words beside it, so the two can't disagree.
  const color = ringReady ? Colors.semantic.success : Colors.semantic.warning;
  // Missing parts are dropped before joining, so no separator stands alone: firmware "1.2" without
  // a sync label gives "固件 1.2". With neither, the text is empty and the line isn't drawn.
  const facts = [firmwareVersion && `固件 ${firmwareVersion}`, lastSyncLabel].filter(Boolean).join(" · ");
  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <View style={styles.well}>
          <Icon size={24} strokeWidth={1.6} color={Colors.brand.primaryLight} />
        </View>
        <View style={styles.texts}>
          <AppText style={h5Styles.cardTitle} numberOfLines={isStacked ? 2 : 1}>
            {deviceName}
          </AppText>
          <View style={styles.status}>
            <View style={styles.indicator}>
              <ConnectionStatusIndicator size={8} color={color} paused={!ringReady} />
            </View>
            <AppText style={[styles.state, { color }]}>{props.statusLabelOverride ?? statusText(props)}</AppText>
            <AppText style={styles.fact}>{`· ${macTail(macSuffix)}`}</AppText>
          </View>
          {facts ? <AppText style={styles.fact}>{facts}</AppText> : null}
        </View>
        {props.trailing}
      </View>
      {props.hideBattery ? null : <BatteryLine {...props} />}
      {props.hideSteps ? null : <DeviceLinkStepBar steps={props.stepsOverride ?? linkSteps(props)} />}
    </View>
  );
}

/**
 * The height of the point's own box: its size 8 times the 2.6 that `ConnectionStatusIndicator`
 * uses as its room. Change one of the three and this has to follow.
 */
const INDICATOR_ROOM = 20.8;

const styles = StyleSheet.create({
  card: { gap: Spacing.md },
  head: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  well: {
    width: 48,
    height: 48,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 24,
    backgroundColor: Colors.brand.primaryGlow,
  },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  status: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", columnGap: 6 },
  /** The rings may reach out of the line; the dot stands flush with the texts above and below. */
  indicator: { width: 8, height: INDICATOR_ROOM, alignItems: "center", justifyContent: "center" },
  state: { ...Typography.styles.secondaryAction },
  fact: { ...Typography.styles.secondary, color: Colors.text.muted, fontVariant: ["tabular-nums"] },
  /** As high as the steps, which stand in its place while the link comes up: nothing below moves. */
  battery: { flexDirection: "row", alignItems: "center", gap: Spacing.md, minHeight: LINK_STEPS_HEIGHT },
  batteryText: { ...Typography.styles.secondary, color: Colors.text.secondary, fontVariant: ["tabular-nums"] },
  track: { width: 96, height: 6, borderRadius: 3, overflow: "hidden", backgroundColor: Colors.bg.card3 },
  fill: { height: "100%", borderRadius: 3 },
});
