/*
 * Feeds the bed panel from the device page's state. The shown adapter is resolved to the
 * catalogue's id, or to an empty text when the catalogue has none, and the device's mac serves as
 * the serial number for commands.
 */
import type { PanelProps } from "@/features/nights/deviceKit/familyPanels";
import { qelSpecForAdapter } from "../qelCatalog";
import { refreshQuietly } from "../refreshQuietly";
import { QelMqttControlPanel } from "./QelMqttControlPanel";

export function Page({ state, actions }: PanelProps) {
  const { shownAdapter, device, sensorData, isReached, waitingLive, cloudOnline, provisionHint } = state;
  return (
    <QelMqttControlPanel
      // An old list may still call the mattress by its first name.
      adapterId={qelSpecForAdapter(shownAdapter?.id ?? "")?.adapterId ?? ""}
      sn={device.mac}
      {...{ sensorData, isReached, waitingLive, cloudOnline, provisionHint }}
      onRefresh={refreshQuietly}
      onReprovision={() => void actions.reprovisionQel()}
    />
  );
}
