/*
 * Shows the consent sheet, or in its place the legal document opened from it. The tick enables the
 * agree button; that stores the agreement and calls `onAccepted` once the write has succeeded. The
 * open document is state of the gate, so the tick is still there when the document closes.
 */
import logoMark from "@assets/logo-mark.png";
import { useState } from "react";
import { Image, ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { exitApp } from "@/platform/backButton";
import { AppText, Button, Colors, Spacing, Typography, useBackButton } from "@/ui";
import { LegalConsentCheckbox } from "./LegalConsentCheckbox";
import LegalDocumentScreen from "./LegalDocumentScreen";
import { acceptCurrentLegal } from "./legalConsent";
import { APP_DISPLAY_NAME } from "./legalConstants";
import type { LegalDocumentId } from "./legalDocument";

/** Nothing of the app starts before the user has agreed; who does not, leaves. */
export function LegalConsentGate({ onAccepted }: { onAccepted: () => void }) {
  // Added to the bottom padding of the sheet, so that the last button can scroll clear of the
  // system bar.
  const insets = useSafeAreaInsets();
  const [checked, setChecked] = useState(false);
  // True while the agreement is being stored: the agree button shows it as loading, and the exit
  // button is disabled.
  const [busy, setBusy] = useState(false);
  const [openDocument, setOpenDocument] = useState<LegalDocumentId | null>(null);

  const closeDocument = () => setOpenDocument(null);
  // Back closes an open document first; from the sheet itself it leaves the app, as the second
  // button does.
  useBackButton(openDocument ? closeDocument : exitApp);

  async function accept() {
    // Keeps the rule here too, whatever the button lets through: no storing without the tick, and
    // no second write during the first.
    if (!checked || busy) return;
    setBusy(true);
    // Both outcomes become a boolean, so a failed write doesn't throw past this point and `busy`
    // is reset either way.
    const isStored = await acceptCurrentLegal().then(
      () => true,
      () => false,
    );
    setBusy(false);
    // After a failed write the gate stays open with the tick still set, and the user can press
    // again.
    if (isStored) onAccepted();
  }

  // This return must stay below the hooks, since React needs the same hooks in the same order on
  // each render. `setOpenDocument` also serves the link to the related document, which swaps one
  // text for the other.
  if (openDocument) {
    return <LegalDocumentScreen docId={openDocument} onClose={closeDocument} onOpenDocument={setOpenDocument} />;
  }
  return (
    <View style={styles.backdrop}>
      <View aria-hidden style={styles.room}>
        <Image source={logoMark} style={styles.mark} resizeMode="contain" />
      </View>
      <ScrollView
        style={styles.sheet}
        contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + Spacing.lg }]}
        showsVerticalScrollIndicator={false}
      >
        <AppText role="heading" style={styles.title}>
          用户协议与隐私政策
        </AppText>
        <AppText style={styles.body}>
          {`使用${APP_DISPLAY_NAME}前，请阅读并勾选同意《用户协议》与《隐私政策》。未同意前我们不会收集个人信息、连接网络账号或扫描蓝牙设备。若不同意，将退出应用。`}
        </AppText>
        <LegalConsentCheckbox
          checked={checked}
          onToggle={() => setChecked(!checked)}
          onOpenDocument={setOpenDocument}
        />
        <Button label="同意并继续" onPress={accept} disabled={!checked} loading={busy} fullWidth />
        <Button label="不同意并退出" variant="ghost" onPress={exitApp} disabled={busy} fullWidth />
      </ScrollView>
    </View>
  );
}

/**
 * `flexGrow: 0` holds the sheet to the height of its content, and `room` takes what is left. With
 * `minHeight: 0` the room can shrink when the text is tall, and `maxHeight` shrinks the logo with
 * it.
 */
const styles = StyleSheet.create({
  backdrop: { flex: 1, justifyContent: "flex-end", backgroundColor: "rgba(6, 10, 22, 0.72)" },
  /** The room that the sheet leaves: the launch screen's Velmo is still there. */
  room: { flex: 1, minHeight: 0, alignItems: "center", justifyContent: "center", overflow: "hidden" },
  mark: { width: 136, height: 113, maxHeight: "80%" },
  sheet: {
    flexGrow: 0,
    borderTopLeftRadius: 27,
    borderTopRightRadius: 27,
    backgroundColor: Colors.bg.card2,
  },
  content: { gap: Spacing.md, paddingHorizontal: Spacing.xl, paddingTop: Spacing["2xl"] },
  title: {
    ...Typography.styles.navigationTitle,
    fontFamily: Typography.fontFamily.brandBold,
    color: Colors.text.primary,
  },
  body: { ...Typography.styles.body, fontFamily: Typography.fontFamily.body, color: Colors.text.secondary },
});
