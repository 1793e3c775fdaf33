/*
 * Draws the pillow's page: a busy row until the link is ready, and beneath it the panel, which is
 * mounted from the start and learns of the link through linkReady alone.
 */
import { StyleSheet, View } from "react-native";
import type { PanelProps } from "@/features/nights/deviceKit/familyPanels";
import { BusyRow, Spacing } from "@/ui";
import { refreshQuietly } from "../refreshQuietly";
import { SnorePillowPanel } from "./SnorePillowPanel";

export function Page({ state: { linkReady, device } }: PanelProps) {
  return (
    <View style={styles.page}>
      {linkReady ? null : <BusyRow text="正在连接Velmo止鼾枕，订阅数据通道…" />}
      <SnorePillowPanel connected linkReady={linkReady} macSuffix={device.mac} onRefresh={refreshQuietly} />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: Spacing.md },
});
