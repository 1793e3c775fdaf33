/*
 * Draws the privacy page: one row opens the consent sheet over the page, two rows ask the caller
 * to open a legal document, and a card with fixed text tells what stays on the phone. The only
 * state held here is whether the sheet is open.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import PrivacyConsentSheet from "@/features/user/consent/PrivacyConsentSheet";
import type { LegalDocumentId } from "@/features/user/legal/legalDocument";
import { AppText, Colors, H5HubRow, H5SectionHeader, h5Styles, PageFrame, settingsStyles } from "@/ui";
import { Cloud, FileLock, FileText, ShieldCheck } from "@/ui/lineIcons";

interface Props {
  onBack: () => void;
  /**
   * Opening is left to the caller; this page passes just the ids "terms" and "privacy".
   */
  onOpenDocument: (id: LegalDocumentId) => void;
}

export function PrivacySettingsScreen({ onBack, onOpenDocument }: Props) {
  // Closing and completing both set this back to false, so the page does not tell the two apart
  // and takes no result from the sheet.
  const [isConsentOpen, setConsentOpen] = useState(false);
  return (
    <PageFrame eyebrow="账户与偏好" title="隐私与安全" onBack={onBack}>
      <H5SectionHeader title="授权与文件" />
      <View style={settingsStyles.stack}>
        <H5HubRow
          Icon={ShieldCheck}
          title="数据授权"
          caption="管理睡眠、设备、云同步与云端语音范围"
          onPress={() => setConsentOpen(true)}
        />
        <H5HubRow
          Icon={FileText}
          title="用户协议"
          caption="服务条款与使用规范"
          onPress={() => onOpenDocument("terms")}
        />
        <H5HubRow
          Icon={FileLock}
          title="隐私政策"
          caption="个人信息收集与保护说明"
          onPress={() => onOpenDocument("privacy")}
        />
      </View>
      <View style={styles.card}>
        <View style={h5Styles.iconMark}>
          <Cloud size={18} strokeWidth={1.7} color={Colors.semantic.success} />
        </View>
        <View style={h5Styles.hubTexts}>
          <AppText style={h5Styles.hubTitle}>本机优先，按授权同步</AppText>
          <AppText style={h5Styles.hubCaption}>
            ECG 原始波形与睡眠录音文件默认不上云；按住说话与神经朗读仅在你单独同意后使用云端处理。
          </AppText>
        </View>
      </View>
      <PrivacyConsentSheet
        visible={isConsentOpen}
        flow="settings"
        onClose={() => setConsentOpen(false)}
        onComplete={() => setConsentOpen(false)}
      />
    </PageFrame>
  );
}

/**
 * Puts the icon beside the texts, with space above to part the card from the rows.
 */
const styles = StyleSheet.create({ card: { flexDirection: "row", gap: 12, marginTop: 24 } });
