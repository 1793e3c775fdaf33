import { StyleSheet, View } from "react-native";
import { createLog } from "@/core/log";
import { pullLastData } from "@/features/nights/deviceCore/store/pulls";
import { useDevicePanels } from "@/features/nights/deviceKit/familyPanels";
import { BusyRow, Spacing } from "@/ui";
import type { ControlProps } from "../control/types";
import { HubLayout } from "./HubLayout";

const log = createLog("DeviceControl");

/** Quietly: after each of its own commands the device is asked again. */
const refreshQuietly = () => void pullLastData().catch((failure: unknown) => log.warn("refresh:", failure));

/** The page of the open device: its family's own where that brings a whole one, else the hub that all share. */
export function ConnectedLayout({ state, actions }: ControlProps) {
  const { shownAdapter, linkReady, device, sensorData } = state;
  const adapterId = shownAdapter?.id ?? "";
  const panels = useDevicePanels(adapterId);
  if (!panels) return null;

  const { pillow, mqtt } = panels;
  if (pillow) {
    return (
      <View style={styles.page}>
        {linkReady ? null : <BusyRow text="正在连接Velmo止鼾枕，订阅数据通道…" />}
        <pillow.SnorePillowPanel connected linkReady={linkReady} macSuffix={device.mac} onRefresh={refreshQuietly} />
      </View>
    );
  }
  if (mqtt) {
    return (
      <mqtt.QelMqttControlPanel
        // An old list may still call the mattress by its first name.
        adapterId={adapterId === "mqtt-iot" ? "qel-ib" : adapterId}
        sn={device.mac}
        sensorData={sensorData}
        isReached={state.isReached}
        waitingLive={state.waitingLive}
        cloudOnline={state.cloudOnline}
        provisionHint={state.provisionHint}
        onRefresh={refreshQuietly}
        onReprovision={() => void actions.reprovisionQel()}
      />
    );
  }
  return <HubLayout state={state} actions={actions} panels={panels} />;
}

const styles = StyleSheet.create({
  page: { gap: Spacing.md },
});
