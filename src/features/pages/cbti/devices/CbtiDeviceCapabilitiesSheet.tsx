/*
 * Shows what each bound device can do for the plan and lets the user hand the planned wake time to
 * one of them, or take it back. All data and the change itself come from useCapabilities; the
 * cards only read it, while Wake calls `change` after the user has agreed in an alert. Texts for
 * states and targets come from wakeTexts.
 */
import { StyleSheet, View } from "react-native";
import type { CbtiWakeCandidate } from "@/features/mind/cbti/api/wakeClient";
import type { CbtiDeviceCandidate } from "@/features/mind/cbti/deviceCandidates";
import { CBTI_CAPABILITY_KEYS, cbtiDeviceKey } from "@/features/mind/cbti/deviceIdentity";
import { alert } from "@/platform/alert";
import { AppSheet, AppText, Button, Colors, h5Styles, openPage, type PageProps, Spacing } from "@/ui";
import { CbtiLabel, CbtiNotice, CbtiParagraph } from "../form/formControls";
import { cbtiFormStyles } from "../form/formStyles";
import { type Capabilities, useCapabilities } from "./useCapabilities";
import { CAPABILITY_LABELS, onlineLine, STATE_LABELS, wakeStatusLine, wakeTargetLine } from "./wakeTexts";

/**
 * Kinds without an entry here get no note on their card.
 */
const KIND_NOTES: Partial<Record<string, string>> = {
  wearable: "事后睡眠数据需单独验证；穿戴记录不用于实时离床提醒。",
  unknown: "设备已保留，具体能力尚未完成识别或验证。",
};

function DeviceCard({ candidate }: { candidate: CbtiDeviceCandidate }) {
  const { device, label, capabilities } = candidate;
  const note = KIND_NOTES[device.kind];
  return (
    <View style={styles.device}>
      <AppText role="heading" style={h5Styles.longLead}>
        {label}
      </AppText>
      <AppText style={cbtiFormStyles.hint}>{onlineLine(candidate)}</AppText>
      {CBTI_CAPABILITY_KEYS.map((key) => {
        // Each capability has its own state, so one device can be verified for one thing and
        // pending for another.
        const { state } = capabilities[key];
        return (
          <AppText key={key} style={[styles.line, state === "verified" && styles.verified]}>
            {`${CAPABILITY_LABELS[key]}：${STATE_LABELS[state]}`}
          </AppText>
        );
      })}
      {note ? <AppText style={cbtiFormStyles.hint}>{note}</AppText> : null}
    </View>
  );
}

/**
 * Either the button that turns a running alarm off or the targets that could take one, never both:
 * a new target is offered only once there is no schedule or the old one is revoked.
 */
function Wake({ capabilities }: { capabilities: Capabilities }) {
  const { schedule, wakeCandidates, confirmedPlan, isChanging, change } = capabilities;
  function askToEnable(candidate: CbtiWakeCandidate) {
    // The button is disabled under the same condition, but the hash is checked nowhere later:
    // `change` looks only at the confirmed plan.
    if (!confirmedPlan || !candidate.configHash) return;
    alert(
      "把起床时间下发到硬件？",
      `将计划起床时间 ${confirmedPlan.wakeAnchor} 写入设备。关闭后会恢复下发前的设备定时。`,
      [
        { text: "取消", style: "cancel" },
        { text: "确认下发", onPress: () => void change(candidate) },
      ],
    );
  }
  // Passing null to `change` means turning the alarm off; the schedule already held tells which
  // version is meant.
  const askToDisable = () =>
    alert("关闭硬件晨唤？", "设备确认关闭后，会恢复下发前的定时。", [
      { text: "取消", style: "cancel" },
      { text: "关闭", style: "destructive", onPress: () => void change(null) },
    ]);
  if (schedule && schedule.status !== "revoked") {
    // A schedule that failed but is still enabled can be turned off. One in "pending_revoke" is
    // already on its way out, so no button is drawn and the status line above has to speak for it.
    const canDisable = schedule.enabled && schedule.status !== "pending_revoke";
    return canDisable ? (
      <Button
        label="关闭硬件晨唤"
        variant="ghost"
        disabled={!confirmedPlan}
        loading={isChanging}
        onPress={askToDisable}
      />
    ) : null;
  }
  if (!wakeCandidates.length) {
    return (
      <CbtiParagraph muted>当前没有通过协议、固件和回读验证的硬件晨唤目标。计划起床时间仍保存在 App 中。</CbtiParagraph>
    );
  }
  // Without a confirmed plan the targets stay visible but can't be used, as there is no wake time
  // to send.
  return wakeCandidates.map((candidate) => {
    // The side is part of the key because two targets may differ in nothing else.
    const { productKey, deviceId, side } = candidate.target;
    return (
      <View key={`${productKey}:${deviceId}:${side}`} style={styles.gap}>
        <CbtiParagraph muted>{wakeTargetLine(candidate)}</CbtiParagraph>
        <Button
          label="启用并下发起床时间"
          disabled={!confirmedPlan || !candidate.configHash}
          loading={isChanging}
          onPress={() => askToEnable(candidate)}
        />
      </View>
    );
  });
}

/** What the account's devices can do for the plan, as the server has verified it. */
export default function CbtiDeviceCapabilitiesSheet({ visible, onClose }: PageProps<"cbtiDevices">) {
  // Handing over `visible` makes the hook load when the sheet opens and drop what it held from the
  // time before.
  const capabilities = useCapabilities(visible);
  const { devices, schedule, isLoading, hasFailed, isChanging, reload } = capabilities;
  function openDevices() {
    // The sheet closes first, so that it doesn't stay open together with the device page.
    onClose();
    openPage("devices");
  }
  // Loading empties the lists, so empty ones prove nothing until it ends: the line about having no
  // devices also waits for a load without failure, and Wake stays out while loading lest it report
  // that no target exists.
  return (
    <AppSheet visible={visible} onClose={onClose} title="设备可用能力">
      <View style={styles.rows}>
        <CbtiParagraph>设备从当前账号自动识别。睡眠记录、夜间观测和起床唤醒分别确认可用性。</CbtiParagraph>
        {isLoading ? <CbtiParagraph muted>正在确认设备与能力。</CbtiParagraph> : null}
        {hasFailed ? <CbtiNotice>暂时无法读取设备信息，请联网后重试。</CbtiNotice> : null}
        {isLoading || hasFailed || devices.length ? null : (
          <CbtiParagraph muted>当前没有已绑定的设备，可以先用日记记录睡眠。</CbtiParagraph>
        )}
        {devices.map((candidate) => (
          <DeviceCard key={cbtiDeviceKey(candidate.device)} candidate={candidate} />
        ))}
        <View>
          <CbtiLabel hint={schedule ? wakeStatusLine(schedule) : undefined}>硬件晨唤</CbtiLabel>
          {isLoading ? null : <Wake capabilities={capabilities} />}
        </View>
        <Button label="重新确认" variant="secondary" loading={isLoading} disabled={isChanging} onPress={reload} />
        <Button label="打开设备管理" variant="ghost" onPress={openDevices} />
      </View>
    </AppSheet>
  );
}

const styles = StyleSheet.create({
  rows: { gap: Spacing.md },
  gap: { gap: Spacing.sm, marginBottom: Spacing.md },
  device: { gap: Spacing.xs, marginVertical: Spacing.md },
  line: { ...cbtiFormStyles.hint, fontSize: 14, lineHeight: 20, color: Colors.text.secondary },
  verified: { color: Colors.semantic.success },
});
