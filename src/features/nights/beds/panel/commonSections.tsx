/*
 * Supplies the device and Wi-Fi sections that close the settings tab of each layout. Both work
 * from `panel` alone: one sends the refresh rate, the other asks before handing over to
 * `onReprovision`.
 */
import type { ReactNode } from "react";
import { alert } from "@/platform/alert";
import { Button, SwitchRow } from "@/ui";
import { Hint, Section } from "./controls";
import type { Panel } from "./types";

export const lastReportText = ({ reportedAt }: Panel): string =>
  reportedAt === null ? "尚未收到上报" : `最近上报 ${reportedAt}`;

interface DeviceProps {
  panel: Panel;
  hint?: string;
  children?: ReactNode;
}

/**
 * The default for `hint` reads `panel`, so `panel` must stay before it in the pattern.
 */
export function DeviceSection({ panel, hint = lastReportText(panel), children }: DeviceProps) {
  async function setFast(isFast: boolean) {
    const send = () => panel.sendIotService("socketStatus", { status: isFast ? 1 : 0 });
    // The switch turns only after the command succeeded; on failure it keeps its old position, and
    // so does the caption.
    if (await panel.runPanelCommand("socketStatus", send)) panel.setFast(isFast);
  }
  return (
    <Section title="设备">
      <SwitchRow
        title="更快刷新"
        caption={panel.isFast ? "约每秒上报一次" : "约每分钟上报一次"}
        value={panel.isFast}
        disabled={panel.busyKey !== null}
        isBusy={panel.busyKey === "socketStatus"}
        onChange={(isFast) => void setFast(isFast)}
      />
      {children}
      <Hint text={`SN ${panel.sn || "--"}`} />
      <Hint text={hint} />
    </Section>
  );
}

/** To write the Wi-Fi anew cuts the bed from the network that it may be in. */
export function WifiSection({ panel: { noun, busyKey, onReprovision } }: { panel: Panel }) {
  // The button is disabled without `onReprovision`, so the dialog opens only when there is
  // something to continue with.
  const ask = () =>
    alert("重新写入 Wi-Fi", `这会用蓝牙打断${noun}当前网络，正在上报的数据会中断。确认${noun}没连上网再继续。`, [
      { text: "取消", style: "cancel" },
      { text: "继续配网", style: "destructive", onPress: onReprovision },
    ]);
  return (
    <Section title="Wi-Fi">
      <Hint
        text={`已绑定的${noun}直接走云端。只有换了路由器、或${noun}一直连不上网时，才需要重新写入 Wi-Fi。配网会打断当前网络。`}
      />
      <Button
        label="重新写入 Wi-Fi"
        variant="ghost"
        fullWidth
        disabled={!onReprovision || busyKey !== null}
        onPress={ask}
      />
    </Section>
  );
}
