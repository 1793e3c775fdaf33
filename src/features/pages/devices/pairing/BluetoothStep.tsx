/*
 * Pairs a device over Bluetooth: a scan section for the chosen type and, for pillows alone, a
 * folded form to connect by a typed MAC. Input and progress live in the shared control state, so
 * both parts only read it and call actions.
 */
import { View } from "react-native";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { BusyRow } from "@/ui";
import type { ControlProps } from "../control/types";
import type { PairingType } from "./pairingKinds";
import { Foldable, NumberEntry, OtherWays, pairingStyles, type ShowField } from "./pieces";
import { ScanSection } from "./ScanSection";

/** The way to a pillow that no scan hears. */
function PillowByHand({ state, actions, onShow }: ControlProps & { onShow?: ShowField }) {
  // A running scan disables the manual entry, and a running binding marks it busy and adds a
  // progress row below the fold, where it shows even if the form is closed.
  const { pillowMacInput, bindingPillow, scanning } = state;
  return (
    <>
      <OtherWays title="扫不到？手动绑定" />
      <Foldable open="我知道 MAC，直接连接" close="收起手动输入">
        <NumberEntry
          hint="可从枕头设备信息页复制蓝牙 MAC（12 位）"
          placeholder="粘贴枕头蓝牙 MAC"
          value={pillowMacInput}
          onChange={(mac) => actions.set({ pillowMacInput: mac })}
          label="连接Velmo止鼾枕"
          onSubmit={() => void actions.bindPillowByMac()}
          isBusy={bindingPillow}
          disabled={scanning}
          onShow={onShow}
        />
      </Foldable>
      {bindingPillow ? <BusyRow text="正在连接枕头…" /> : null}
    </>
  );
}

interface Props extends ControlProps {
  type: PairingType;
  /**
   * The type itself may lack these texts; the wizard renders this step only where they exist and
   * hands them over already narrowed.
   */
  texts: NonNullable<PairingType["bluetooth"]>;
  onShow?: ShowField;
}

export function BluetoothStep({ state, actions, type, texts, onShow }: Props) {
  const { adapterId } = type;
  return (
    <View style={pairingStyles.step}>
      <ScanSection
        state={state}
        actions={actions}
        adapterId={adapterId}
        idle={texts.idle}
        start="开始扫描"
        found={texts.found}
        nothing={{ title: "暂无设备", subtitle: texts.nothing }}
      />
      {kindOf(adapterId)?.sort === "pillow" ? <PillowByHand state={state} actions={actions} onShow={onShow} /> : null}
    </View>
  );
}
