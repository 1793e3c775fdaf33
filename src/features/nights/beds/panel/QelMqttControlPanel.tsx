import { useState } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { asText } from "@/core/read";
import { clockText, parseTimeText } from "@/core/time";
import { normalizeIotSn, type QelAdapterId, qelSpecForAdapter } from "@/features/nights/beds/qelCatalog";
import { CLOUD_OUT_OF_REACH } from "@/features/nights/deviceCore/contract/failures";
import type { LiveSensorSnapshot } from "@/features/nights/devices/types";
import { Colors, LiveText, Spacing, Typography } from "@/ui";
import { qelLinkStatusLabel } from "../qel/liveness";
import { parseQelSnapshot } from "../qel/snapshot";
import { qelPropertyParams } from "../qel/viewFields";
import { IbLayout } from "./IbTabs";
import { IswbLayout } from "./IswbTabs";
import { PillowLayout } from "./PillowTabs";
import { formatReportTime } from "./reportTime";
import type { Panel } from "./types";
import { useCommands } from "./useCommands";

const KINDS = {
  "qel-ib": { Layout: IbLayout, noun: "床垫" },
  "qel-iswb": { Layout: IswbLayout, noun: "撑腰垫" },
  "qel-ip": { Layout: PillowLayout, noun: "枕头" },
};

interface Props {
  adapterId: string;
  sn: string;
  sensorData: LiveSensorSnapshot;
  /** False while the cloud can't be asked. */
  isReached?: boolean;
  waitingLive?: boolean;
  cloudOnline: boolean;
  provisionHint: string | null;
  onRefresh: () => void;
  /** Left out where the build can't bring the device into a Wi-Fi. */
  onReprovision?: () => void;
}

type Messages = Record<string, unknown>;

/** The messages of this bed alone: what a control has once taken stays in it. */
function messagesOf(sn: string, extra: Messages = {}): Messages {
  const from = asText(extra.sn);
  return from && sn && normalizeIotSn(from) !== normalizeIotSn(sn) ? {} : extra;
}

/** A message without a time is as old as can be. */
function timeOf({ raw, lastUpdated, timeStamp }: Messages): string | number | undefined {
  const time = lastUpdated ?? timeStamp;
  return typeof time === "string" || typeof time === "number" ? time : raw ? 0 : undefined;
}

/** The report's time as the bed's cloud may write it, too. */
const reportTime = (at: number | null) => (at === null ? null : new Date(at).toISOString());

function OpenPanel(props: Props & { adapterId: QelAdapterId }) {
  const { adapterId, sn, sensorData, isReached = true, waitingLive = false, provisionHint } = props;
  const { onRefresh, onReprovision } = props;
  const productKey = qelSpecForAdapter(adapterId)?.productKey ?? "";
  const [isFast, setFast] = useState(false);
  const commands = useCommands(sn, productKey, onRefresh);
  const messages = messagesOf(sn, sensorData.extra);
  const snapshot = parseQelSnapshot(productKey, { ...messages, receivedAt: timeOf(messages) }, sn);
  const { isLive, hasReport, numbers, inBed, firmwareVer } = snapshot;
  const isConnecting = (waitingLive || !isReached) && !isLive;
  const { Layout, noun } = KINDS[adapterId];

  const panel: Panel = {
    ...commands,
    ...{ sn, noun, numbers, isFast, setFast, onReprovision },
    state: qelPropertyParams(messages.raw) ?? {},
    reportedAt: hasReport ? formatReportTime(reportTime(sensorData.updatedAtMs)) : null,
  };
  const sleepAt = parseTimeText(asText(messages.sleepReceivedAt));
  const home = {
    ...{ numbers, inBed: isLive ? inBed : undefined },
    sleepAt: sleepAt === null ? "" : clockText(sleepAt),
    online: isLive,
    connecting: isConnecting,
    stale: hasReport && !isLive && !isConnecting,
    firmware: firmwareVer,
  };
  const link = qelLinkStatusLabel({ isLive, waiting: isConnecting, hasReport });
  const hint = provisionHint || (isConnecting ? "通电后正在等待设备重新上线…" : `当前${link}`);
  return (
    <View style={styles.panel}>
      {isLive ? null : (
        <View style={styles.link}>
          {isConnecting ? <ActivityIndicator size="small" color={Colors.brand.primaryLight} /> : null}
          <LiveText standing style={styles.linkText}>
            {isReached ? hint : `${CLOUD_OUT_OF_REACH}。连上后会自动刷新。`}
          </LiveText>
        </View>
      )}
      <Layout {...{ panel, home }} />
    </View>
  );
}

/** The page of a cloud bed: what it tells, and all that can be set on it. */
export function QelMqttControlPanel(props: Props) {
  const { adapterId, sn } = props;
  // What was chosen for one bed is never shown, or sent, as another one's.
  return adapterId in KINDS ? (
    <OpenPanel key={`${adapterId} ${sn}`} {...props} adapterId={adapterId as QelAdapterId} />
  ) : null;
}

const styles = StyleSheet.create({
  panel: { gap: Spacing.md },
  link: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  linkText: { ...Typography.styles.secondary, flexShrink: 1, color: Colors.text.muted },
});
