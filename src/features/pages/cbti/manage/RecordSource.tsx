/*
 * Lets the user choose which of the plan's devices is used first for the nights and which one
 * stands in for it. Changes gather in a local copy of the device list, and the save button appears
 * only once there is one. Saving sends the whole list as one plan action. A plan without devices
 * gets just the explanation and the way to the device page.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import type { CbtiDeviceRef, CbtiPlan } from "@/features/mind/cbti/types";
import { useCbtiState } from "@/features/mind/cbti/useCbtiState";
import { Button, openPage, Spacing } from "@/ui";
import { CbtiParagraph, ChoiceChips } from "../form/formControls";
import { deviceName, giveRole, holderOf, mainDevice, NO_DEVICE } from "./deviceRoles";
import { Deed, Quiet, Section } from "./pieces";
import type { PlanActions } from "./usePlanActions";

interface Props {
  plan: CbtiPlan;
  actions: PlanActions;
  onClose: () => void;
}

/** Which of the plan's devices tells the nights. A choice counts once it is saved. */
export function RecordSource({ plan, actions, onClose }: Props) {
  // Null means untouched. The first choice puts a full list here, and later choices build on that
  // list, so both roles can be changed before saving.
  const [edited, setEdited] = useState<CbtiDeviceRef[] | null>(null);
  // Until a device's nights are proved, those of the diary count.
  const usesDiary = useCbtiState(({ nightFacts }) => nightFacts.at(-1)?.mode === "diary");
  // While nothing is edited, the plan's own list shows through, including any update that arrives
  // meanwhile.
  const devices = edited ?? plan.devices;
  const main = mainDevice(devices);
  // A device's value is its place in the list, and the same place is passed on to giveRole. The
  // names must therefore be built from the very list that is changed.
  const names = devices.map((device, value) => ({ value, label: deviceName(device) }));
  // With one device there is neither a "choose later" chip nor a backup section. With two, at
  // places 0 and 1, and the first as main, the backup chips offer "not set" and place 1 only.
  const hasChoice = devices.length > 1;

  async function save() {
    // The local copy is dropped only after the action succeeded, and the plan's list takes over
    // again. After a failure the choice stays on screen with its save button, ready for another
    // try.
    if (edited && (await actions.run({ action: "update_devices", devices: edited }))) setEdited(null);
  }
  function openCapabilities() {
    // The sheet is closed before the device page opens; an unsaved choice is not sent.
    onClose();
    openPage("cbtiDevices");
  }

  // The same content sits in a different frame depending on whether there are devices. Without
  // any, this block is all the component shows.
  const Source = devices.length ? Deed : Section;
  const hint =
    devices.length && usesDiary
      ? "设备的记录还不能计入计划，现在用的是你记录的日记。"
      : "有设备时以设备记录为准，设备缺测不使用手填时间替代。";
  return (
    <>
      <Source title="睡眠记录来源" hint={hint}>
        {devices.length ? null : <CbtiParagraph muted>当前计划没有配置睡眠设备，使用你记录的日记。</CbtiParagraph>}
        <Quiet label="查看设备能力" onPress={openCapabilities} />
      </Source>
      {devices.length ? (
        <Section title="计划采用的设备" hint="优先使用这台设备的合格整夜记录。">
          <ChoiceChips
            options={hasChoice ? [{ value: NO_DEVICE, label: "稍后选择" }, ...names] : names}
            value={main}
            onChange={(place) => setEdited(giveRole(devices, place, "primary_sleep"))}
          />
        </Section>
      ) : null}
      {hasChoice ? (
        <Section title="备用设备" hint="计划采用的设备没有合格记录时，再检查这台设备。">
          <ChoiceChips
            options={[{ value: NO_DEVICE, label: "不设置" }, ...names.filter(({ value }) => value !== main)]}
            value={holderOf(devices, "primary_vitals")}
            onChange={(place) => setEdited(giveRole(devices, place, "primary_vitals"))}
          />
        </Section>
      ) : null}
      {devices.length ? (
        <View style={styles.end}>
          <CbtiParagraph muted>
            选择来源后仍需有合格记录才会计入计划。来源变更从下一晚生效，已结算结果保持原记录。
          </CbtiParagraph>
          {edited ? (
            <Button label="保存记录来源" loading={actions.running === "update_devices"} onPress={() => void save()} />
          ) : null}
        </View>
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({ end: { gap: Spacing.sm, marginTop: Spacing.md } });
