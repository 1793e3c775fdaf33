/*
 * Draws the radar's part of the device page from the shared panel state. Overview picks the live
 * Bluetooth panel or the cloud panel by the adapter's connectionType; asking for a night or a
 * report there sets a flag through actions, and Sheets shows the matching sheet once its flag is
 * true.
 */
import type { PanelProps } from "@/features/nights/deviceKit/familyPanels";
import { RadarBleLivePanel } from "./ui/RadarBleLivePanel";
import { RadarSleepReportSheet } from "./ui/RadarSleepReportSheet";
import { RadarStatusPanel } from "./ui/RadarStatusPanel";
import { RadarLocalNightSheet } from "./watch/RadarLocalNightSheet";

/** Live by Bluetooth, or as the radar's cloud tells. */
export function Overview({ state, actions }: PanelProps) {
  const { shownAdapter, device, linkReady, linkProblem } = state;
  // Anything but "ble", an absent adapter too, falls through to the cloud panel.
  if (shownAdapter?.connectionType === "ble") {
    return (
      <RadarBleLivePanel
        mac={device.mac}
        bleConnected={linkProblem === null}
        linkReady={linkReady}
        onViewLocalNight={() => actions.set({ radarLocalNightVisible: true })}
      />
    );
  }
  return (
    <RadarStatusPanel
      mac={device.mac}
      sensorData={state.sensorData}
      isReached={state.isReached}
      linkMode="cloud"
      linkReady={linkReady}
      streaming={state.radarStreaming}
      onRefresh={() => void actions.handleRefreshData()}
      onViewReport={() => actions.set({ radarReportVisible: true })}
    />
  );
}

/**
 * Both sheets stay mounted and are steered by visible; closing one sets back the flag that
 * Overview set.
 */
export function Sheets({ state, actions }: PanelProps) {
  const { mac } = state.device;
  return (
    <>
      <RadarSleepReportSheet
        visible={state.radarReportVisible}
        mac={mac}
        onClose={() => actions.set({ radarReportVisible: false })}
      />
      <RadarLocalNightSheet
        visible={state.radarLocalNightVisible}
        deviceId={mac}
        onClose={() => actions.set({ radarLocalNightVisible: false })}
      />
    </>
  );
}
