/*
 * Puts the switches, today's steps and the curves together for a connected ring, or shows just one
 * part when a section is asked for. Without a connection nothing is rendered, so the parts are
 * unmounted and begin again with fresh state after a reconnection. Steps of null or 0 leave out
 * their group.
 */
import { DeviceSettingsGroup, DeviceSettingsRow } from "@/features/nights/deviceKit/settingsSections";
import type { TrendChart } from "@/features/nights/deviceKit/types";
import { CrpMonitors } from "./CrpMonitors";
import { CrpTrends } from "./CrpTrends";

interface Props {
  connected: boolean;
  steps: number | null;
  section?: "all" | "trends" | "monitors";
  initialExpandedChart?: TrendChart;
}

/** What the ring records by itself, and what of it is switched on. */
export function CrpRingPanel({ connected, steps, section = "all", initialExpandedChart }: Props) {
  if (!connected) return null;
  if (section === "monitors") return <CrpMonitors />;
  const trends = <CrpTrends initialExpandedChart={initialExpandedChart} />;
  if (section === "trends") return trends;
  return (
    <>
      <CrpMonitors />
      {steps ? (
        <DeviceSettingsGroup title="活动">
          <DeviceSettingsRow label="今日步数" value={String(steps)} last />
        </DeviceSettingsGroup>
      ) : null}
      {trends}
    </>
  );
}
