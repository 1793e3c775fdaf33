/*
 * Puts the snore pillow's page together and supplies its parts with shared data. One panel object
 * from usePillowPanel carries the pillow's state and the ways to run actions, while the samples
 * and the newest night come from hooks of their own. The two switches keep a wish of their own
 * until the pillow has answered; the other parts draw what they are given.
 */
import { useState, useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import { currentLiveSensor, subscribeLiveSensor } from "@/features/nights/devices/liveSensor";
import { AppText, Borders, Colors, H5SectionHeader, h5Styles, Spacing, SwitchRow, showToast, Typography } from "@/ui";
import { SNORE_PILLOW } from "./kinds";
import { PillowComfort, PillowMaintenance } from "./PillowControls";
import { PillowHead } from "./PillowHead";
import { PillowHistoryReportList } from "./PillowHistoryReportList";
import { PillowHistoryTimeline } from "./PillowHistoryTimeline";
import { PillowSensorWaveform } from "./PillowSensorWaveform";
import { newestNight, type PillowNight } from "./panelTexts";
import { pillowNative } from "./pillowNative";
import { useSamples } from "./useLivePillow";
import { type PillowPanel, usePillowPanel } from "./usePillowPanel";

interface Props {
  connected: boolean;
  linkReady: boolean;
  macSuffix: string;
  onRefresh: () => void;
}

/**
 * Stands for both the client and the server reading. useSyncExternalStore compares the results by
 * identity, so an unchanged sensor must keep giving the same object, or React would draw again and
 * again.
 */
const readSensor = () => currentLiveSensor();

function useNewestNight(now: number): PillowNight | null {
  const { source, snapshot } = useSyncExternalStore(subscribeLiveSensor, readSensor, readSensor);
  // The live sensor is shared with other devices, so data from any other adapter is ignored here
  // and no night is shown.
  return source?.adapterId === SNORE_PILLOW ? newestNight(snapshot.extra, now) : null;
}

interface SwitchProps {
  panel: PillowPanel;
  title: string;
  caption: string;
  value: boolean;
  last?: boolean;
  turn: (isOn: boolean) => Promise<unknown>;
}

/** Shows the new value at once, and the old one again when the pillow didn't take it. */
function PillowSwitch({ panel, title, caption, value, last, turn }: SwitchProps) {
  // Null means that no change is under way and the pillow's own value is shown. False is a real
  // wish, which is why the value below is chosen with ?? and not with ||.
  const [wanted, setWanted] = useState<boolean | null>(null);
  // The wish is shown before the command goes out and dropped once the attempt is over, whether it
  // worked or not. The redraw then brings up the pillow's present value, so a refused change falls
  // back by itself. The toast comes only after success.
  async function change(isOn: boolean) {
    setWanted(isOn);
    const isDone = await panel.attempt(() => turn(isOn), "设置失败");
    setWanted(null);
    panel.redraw();
    if (isDone) showToast(`${title}已${isOn ? "开启" : "关闭"}`);
  }
  // The switch is also locked by its own wish, so a second press can't overtake the first.
  return (
    <SwitchRow
      title={title}
      caption={caption}
      value={wanted ?? value}
      disabled={!panel.isReady || panel.busy !== null || wanted !== null}
      onChange={(isOn) => void change(isOn)}
      style={[h5Styles.rowInCard, !last && Borders.dividerBottom]}
    />
  );
}

/** The page of the snore pillow. */
export function SnorePillowPanel({ connected, linkReady, macSuffix, onRefresh }: Props) {
  const panel = usePillowPanel({ connected, linkReady, onRefresh });
  const { pillow, isReady } = panel;
  const { live, settings } = pillow;
  // Read once and given to both the head and the curve, so that their spreads come from the same
  // samples.
  const samples = useSamples();
  const night = useNewestNight(pillow.now);
  // Without a night the list is empty: the report list then disappears, while the timeline shows
  // its invitation to sync.
  const reports = night?.reports ?? [];
  // The two native setters are handed over bare and called without pillowNative as their this, so
  // they must not depend on it.
  return (
    <View style={styles.panel}>
      <PillowHead panel={panel} night={night} samples={samples} />
      <View style={h5Styles.rows}>
        <PillowSwitch
          panel={panel}
          title="App 自动止鼾"
          caption="连接期间由 App 发送试震指令（可关）"
          value={pillow.intervenes}
          turn={pillowNative.setAutoInterventionEnabled}
        />
        <PillowSwitch
          panel={panel}
          title="后台连接保活"
          caption="切到后台时保持蓝牙，便于整夜 App 止鼾"
          value={pillow.staysLinked}
          last
          turn={pillowNative.setBackgroundKeepAliveEnabled}
        />
      </View>
      <View>
        <H5SectionHeader title="实时监测" />
        <View style={styles.panel}>
          <PillowSensorWaveform
            linkReady={isReady}
            inBed={live?.inBed}
            signal={live?.signal}
            movement={live?.movement}
            samples={samples}
          />
          <PillowHistoryTimeline reports={reports} />
          <PillowHistoryReportList reports={reports} night={night?.name} />
        </View>
      </View>
      <PillowComfort panel={panel} />
      <PillowMaintenance panel={panel} mac={macSuffix} />
      <AppText style={styles.footer}>
        {`当前 · 振动 ${settings.vibrationLevel} 档 · 止鼾 ${settings.snoreSensitivity} · 噪声 ${settings.noiseSensitivity}`}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { gap: Spacing["2xl"] },
  footer: { ...Typography.styles.secondary, color: Colors.text.muted, textAlign: "center" },
});
