/*
 * Pairs a radar in up to three ways: a nearby scan, a code on its body, or a typed MAC. The scan
 * section comes first, then a short guide and the controls for the other ways. Whether the code is
 * offered depends on codeKinds, and the guide, the button and the empty scan's advice all follow
 * that one answer. Typed input and the binding state are kept in the control state.
 */
import { StyleSheet, View } from "react-native";
import { AppText, BusyRow, Button, Colors, Spacing, Typography } from "@/ui";
import type { ControlProps } from "../control/types";
import { Foldable, NumberEntry, OtherWays, pairingStyles, type ShowField } from "./pieces";
import { ScanSection } from "./ScanSection";

/**
 * The guide and the idle text quote this label, so it is shared with the button to keep the
 * instructions true to what the user sees.
 */
const SCAN = "扫描附近雷达";

/** Tells the user how to find the radar. */
function RadarBindGuide({ hasCode }: { hasCode: boolean }) {
  // The numbering closes up when no code can be scanned: with a code, typing by hand is ③, without
  // one it is ②. The markers also serve as list keys and so must stay distinct.
  const ways = [
    ["① 推荐", `点「${SCAN}」— 雷达通电后，手机会自动搜到`],
    ...(hasCode
      ? [["②", "扫机身背面二维码 — 扫出来是一串字母数字，直接绑定（WiFi / 蓝牙 MAC 均可，会自动识别）"]]
      : []),
    [`${hasCode ? "③" : "②"} 手动输入`, "机身标签上的 MAC（如 246F28ABC618）"],
  ] as const;
  return (
    <View style={styles.guide}>
      <AppText style={styles.title}>怎么找到设备？</AppText>
      <AppText style={pairingStyles.hint}>大多数情况不用记 MAC，按下面方式操作即可：</AppText>
      {ways.map(([marker, text]) => (
        <AppText key={marker} style={styles.text}>
          <AppText style={styles.marker}>{`${marker} `}</AppText>
          {text}
        </AppText>
      ))}
    </View>
  );
}

interface Props extends ControlProps {
  adapterId: string;
  onShow?: ShowField;
}

export function RadarStep({ state, actions, adapterId, onShow }: Props) {
  // A running binding disables the code button and marks the number entry busy, so that a second
  // binding is not begun from here meanwhile.
  const { radarMacInput, bindingRadar } = state;
  const hasCode = state.codeKinds.includes(adapterId);
  return (
    <View style={pairingStyles.step}>
      <ScanSection
        state={state}
        actions={actions}
        adapterId={adapterId}
        idle={`雷达通电并靠近手机，点「${SCAN}」即可，无需手动输入 MAC`}
        start={SCAN}
        found="发现的雷达"
        nothing={{
          title: "暂未搜到雷达",
          subtitle: `请确认雷达已通电；也可${hasCode ? "扫二维码或" : ""}手动输入 MAC`,
        }}
      />
      <OtherWays title="其他绑定方式" />
      <RadarBindGuide hasCode={hasCode} />
      {hasCode ? (
        <Button
          label="扫描机身二维码"
          variant="secondary"
          fullWidth
          disabled={bindingRadar}
          onPress={() => actions.scanCode(adapterId)}
        />
      ) : null}
      <Foldable open="我知道 MAC，手动输入" close="收起手动输入">
        <NumberEntry
          hint="MAC 印在机身标签上，WiFi / 蓝牙均可"
          placeholder="粘贴 MAC，WiFi / 蓝牙均可"
          value={radarMacInput}
          onChange={(radarMacInput) => actions.set({ radarMacInput })}
          label="绑定雷达"
          onSubmit={() => void actions.bindRadarByMac()}
          isBusy={bindingRadar}
          onShow={onShow}
        />
      </Foldable>
      {bindingRadar ? <BusyRow text="正在绑定…" /> : null}
    </View>
  );
}

const { body, bodyMedium, brand } = Typography.fontFamily;

const styles = StyleSheet.create({
  guide: { gap: Spacing.sm },
  title: { ...Typography.styles.rowTitle, fontFamily: brand, color: Colors.text.primary },
  marker: { ...Typography.styles.secondaryAction, fontFamily: bodyMedium, color: Colors.brand.primaryLight },
  text: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.secondary },
});
