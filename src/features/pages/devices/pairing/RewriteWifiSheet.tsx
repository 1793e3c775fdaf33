import { AppSheet } from "@/ui";
import type { ControlProps } from "../control/types";
import { WifiForm } from "./WifiForm";

/** Another Wi-Fi for the open bed, after a change of router or password. */
export function RewriteWifiSheet({ state, actions }: ControlProps) {
  return (
    <AppSheet
      visible={state.wifiFormVisible}
      onClose={() => actions.set({ wifiFormVisible: false })}
      title="重新写入 Wi‑Fi"
      subtitle="让设备保持通电，手机靠近它"
      scrollable
      keyboardAvoiding
    >
      {state.wifiFormVisible ? (
        <WifiForm state={state} actions={actions} label="写入 Wi‑Fi" onProvision={() => void actions.rewriteWifi()} />
      ) : null}
    </AppSheet>
  );
}
