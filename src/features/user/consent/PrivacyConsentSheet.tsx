/*
 * Shows the switches of one consent flow and saves what the user chose. The stored record and the
 * switches turned here merge into one choice, which feeds the rows, the confirm button and the
 * patch. The rules for locked rows and linked switches come from consentFlows. Confirming saves
 * first and then hands the record to the opener, whose task it is to hide the sheet.
 */
import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { AppSheet, AppSwitch, AppText, Button, Colors, Spacing, showToast, Typography } from "@/ui";
import {
  CONSENT_FLOWS,
  CONSENT_ROWS,
  type ConsentChoice,
  canConfirm,
  flip,
  isRowDisabled,
  type PrivacyConsentFlow,
  patchOf,
} from "./consentFlows";
import { isPrivacyConsentSaved, privacyConsent, updatePrivacyConsent } from "./consentStore";
import type { PrivacyConsent } from "./types";

interface RowProps {
  label: string;
  desc: string;
  value: boolean;
  onChange: (value: boolean) => void;
  disabled: boolean;
  /**
   * Adds the star only; canConfirm is what holds the user back.
   */
  required: boolean;
}

function ConsentRow({ label, desc, value, onChange, disabled, required }: RowProps) {
  return (
    <View style={[styles.row, disabled && styles.disabled]}>
      <View style={styles.texts}>
        <AppText style={styles.label}>
          {label}
          {required ? <AppText style={styles.required}> *</AppText> : null}
        </AppText>
        <AppText style={styles.desc}>{desc}</AppText>
      </View>
      <AppSwitch label={label} value={value} onChange={onChange} disabled={disabled} />
    </View>
  );
}

interface Props {
  visible: boolean;
  flow: PrivacyConsentFlow;
  /**
   * Also runs for the "not now" button, and nothing is saved then.
   */
  onClose: () => void;
  /** Gets the saved record; the sheet stays until its opener hides it. */
  onComplete: (consent: PrivacyConsent) => void;
}

export default function PrivacyConsentSheet({ visible, flow, onClose, onComplete }: Props) {
  /**
   * The switches that the user has turned here. The others follow his other phones: a save must not take back what he
   * withdrew there.
   */
  const [turned, setTurned] = useState<Partial<ConsentChoice>>({});
  // The later spread wins: a stored true that was turned off here reads false, while an untouched
  // switch still moves with the store.
  const choice: ConsentChoice = { ...useStored(privacyConsent), ...turned };
  const [busy, setBusy] = useState(false);
  const { title, subtitle, shown, required } = CONSENT_FLOWS[flow];

  useEffect(() => {
    // Turned switches outlive a hidden sheet, so each opening drops them; otherwise a choice the
    // user had dismissed would come back.
    if (visible) setTurned({});
  }, [visible]);

  async function confirm() {
    setBusy(true);
    // The patch names every switch the flow shows, the untouched ones with their stored value.
    const consent = await updatePrivacyConsent(patchOf(flow, choice));
    // Whether the record reached storage is a question of its own, asked once the update has
    // ended.
    if (!(await isPrivacyConsentSaved())) showToast("没有保存成功，请再试一次");
    setBusy(false);
    onComplete(consent);
  }

  // A locked row is drawn as off even where its own value is still true. Changes go through flip
  // on the turned switches, not on the merged choice: flipping the merged one would freeze every
  // stored value for as long as the sheet is open. Dependents that go off with their base land
  // among the turned ones too.
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title={title}
      subtitle={subtitle}
      maxHeight="88%"
      footer={
        <View style={styles.buttons}>
          <Button label="暂不" variant="secondary" onPress={onClose} style={styles.later} />
          <Button
            label={flow === "settings" ? "保存" : "同意并继续"}
            onPress={confirm}
            disabled={!canConfirm(flow, choice)}
            loading={busy}
            style={styles.confirm}
          />
        </View>
      }
    >
      {CONSENT_ROWS.filter(({ key }) => shown.includes(key)).map(({ key, label, desc }) => (
        <ConsentRow
          key={key}
          label={label}
          desc={desc}
          value={choice[key] && !isRowDisabled(flow, key, choice)}
          onChange={(value) => setTurned(flip(turned, key, value))}
          disabled={isRowDisabled(flow, key, choice)}
          required={key === required}
        />
      ))}
      <AppText style={styles.note}>
        详见设置中的隐私政策。撤回语音同意后，正在进行的上传或合成会停止，本机临时文件和神经朗读缓存会按对应范围清理。
      </AppText>
    </AppSheet>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: Spacing.md,
    minHeight: 60,
    paddingVertical: Spacing.md,
  },
  disabled: { opacity: 0.45 },
  texts: { flex: 1, gap: 3 },
  label: { ...Typography.styles.rowTitle, fontFamily: Typography.fontFamily.bodyMedium, color: Colors.text.primary },
  required: { color: Colors.semantic.error },
  desc: { ...Typography.styles.secondary, fontFamily: Typography.fontFamily.body, color: Colors.text.muted },
  note: {
    ...Typography.styles.secondary,
    fontFamily: Typography.fontFamily.body,
    marginTop: Spacing.lg,
    color: Colors.text.muted,
  },
  buttons: { flexDirection: "row", gap: Spacing.sm },
  later: { flex: 1 },
  confirm: { flex: 2 },
});
