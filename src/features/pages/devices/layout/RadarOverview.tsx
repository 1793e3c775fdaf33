/*
 * Chooses between the radar's two panels by how it is reached, and turns the sheet's state and
 * actions into their props. The live panel opens the local night, the cloud panel opens the report
 * and can ask for a refresh.
 */
import type { DevicePanels } from "@/features/nights/deviceKit/familyPanels";
import type { ControlProps } from "../control/types";
import { isRadarByBluetooth } from "./layoutRules";

/** What the radar's own feature draws: live by Bluetooth, or as its cloud tells. */
export function RadarOverview({ state, actions, radar }: ControlProps & { radar: DevicePanels["radar"] }) {
  const { device, linkReady, linkProblem } = state;
  // `bleConnected` is true as soon as there is no link problem, so also while the link is still
  // being made; `linkReady` tells the two apart.
  if (isRadarByBluetooth(state)) {
    return (
      <radar.RadarBleLivePanel
        mac={device.mac}
        bleConnected={linkProblem === null}
        linkReady={linkReady}
        onViewLocalNight={() => actions.set({ radarLocalNightVisible: true })}
      />
    );
  }
  return (
    <radar.RadarStatusPanel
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
