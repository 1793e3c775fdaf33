/*
 * Shows the step in which the user picks devices for the nights. Devices turns the load state into
 * a waiting line, a retry or the list; the choice itself lives in the DeviceChoiceState passed in,
 * whose toggle functions the rows call. An error from the join flow stands below in each of these
 * cases.
 */
import { View } from "react-native";
import { cbtiDeviceKey } from "@/features/mind/cbti/deviceIdentity";
import { Button, Spacing } from "@/ui";
import { CbtiNotice, CbtiParagraph, CheckRow } from "../form/formControls";
import type { DeviceChoiceState } from "./useDeviceChoice";

/** Beds and radars can be bound to the account; what is worn reports to its phone alone. */
const localNote = (kind: string) =>
  kind === "wearable" || kind === "unknown" ? "（只有本机有记录，暂时不能加入计划）" : "（本机记录，需先绑定）";

function Devices({ devices }: { devices: DeviceChoiceState }) {
  const { loaded, candidates, chosen, isWatched, isBedShared } = devices;
  if (loaded === "loading") return <CbtiParagraph muted>正在读取已绑定的睡眠设备。</CbtiParagraph>;
  if (loaded === "failed") {
    return (
      <>
        <CbtiNotice>暂时无法读取设备列表，请联网后重试。</CbtiNotice>
        <Button label="重新读取" variant="ghost" onPress={devices.retry} />
      </>
    );
  }
  // Loading and failure have returned above, so an empty list here means that nothing was found.
  if (!candidates.length) {
    return (
      <CbtiParagraph muted>没有找到已绑定的睡眠设备，夜里用手机上的「我起来了」「回床」两个按钮就好。</CbtiParagraph>
    );
  }
  return (
    <>
      <CbtiParagraph muted>
        床垫、撑腰垫和雷达可作为实时观测候选，实际提醒需要通过设备验证；智能枕仅有在枕信号时不能判断离床。穿戴设备可以提供事后记录，多设备可在计划管理中选择记录来源。
      </CbtiParagraph>
      <View>
        {candidates.map(({ device, label, remoteBound }) => {
          const key = cbtiDeviceKey(device);
          // A device that isn't bound to the account is listed as plain text with the reason, so
          // it can't be ticked; a wearable, say, gets the note that only this phone has its
          // records.
          if (!remoteBound) return <CbtiParagraph key={key} muted>{`${label}${localNote(device.kind)}`}</CbtiParagraph>;
          return (
            <CheckRow key={key} checked={chosen.includes(key)} onToggle={() => devices.toggle(key)} label={label} />
          );
        })}
        {isWatched ? (
          <CheckRow
            checked={isBedShared}
            onToggle={devices.toggleShared}
            label="和别人同睡一张床"
            detail="床垫分不清是谁醒着，同床时不发离床提示，只做打点。"
          />
        ) : null}
      </View>
    </>
  );
}

export const DevicesStep = ({ devices, error }: { devices: DeviceChoiceState; error: string | null }) => (
  <View style={{ gap: Spacing.md }}>
    <Devices devices={devices} />
    {error ? <CbtiNotice tone="danger">{error}</CbtiNotice> : null}
  </View>
);
