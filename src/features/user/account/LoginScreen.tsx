import logoMark from "@assets/logo-mark.png";
import { useState } from "react";
import { ActivityIndicator, Image, ScrollView, StyleSheet, View } from "react-native";
import { SafeAreaView, useSafeAreaInsets } from "react-native-safe-area-context";
import { LegalConsentCheckbox } from "@/features/user/legal/LegalConsentCheckbox";
import LegalDocumentScreen from "@/features/user/legal/LegalDocumentScreen";
import { acceptCurrentLegal } from "@/features/user/legal/legalConsent";
import type { LegalDocumentId } from "@/features/user/legal/legalDocument";
import { alert } from "@/platform/alert";
import {
  AppText,
  Button,
  Colors,
  H5HubRow,
  H5SectionHeader,
  h5Styles,
  Pressable,
  Spacing,
  Typography,
  useBackButton,
  useStackedLayout,
} from "@/ui";
import { LogIn, MessageCircle } from "@/ui/lineIcons";
import { useKeyboardRoom } from "@/ui/sheetHooks";
import { isApiEnabled } from "./apiConfig";
import { type LoginResult, loginWithPhoneSms, loginWithWeChat } from "./loginActions";
import { PhoneCodeFields } from "./PhoneCodeFields";
import { useSmsCode } from "./useSmsCode";
import { WeChatLogo } from "./WeChatLogo";
import { isWeChatLoginSupported } from "./weChatLogin";

interface Props {
  /** What follows a login; the screen takes no tap until it is over. */
  onSuccess: (isNewUser: boolean) => Promise<void>;
  onGuestEnter: () => void;
}

const MOTTO = "让每个夜晚，都被温柔记住";
const NO_RESULT = "没有收到回应，请稍后重试";

export function LoginScreen({ onSuccess, onGuestEnter }: Props) {
  const [phone, setPhone] = useState("");
  const [code, setCode] = useState("");
  const [running, setRunning] = useState<"phone" | "wechat" | null>(null);
  const [agreed, setAgreed] = useState(false);
  const [openDocument, setOpenDocument] = useState<LegalDocumentId | null>(null);
  const sms = useSmsCode();
  const isBusy = running !== null;
  const isCompact = useStackedLayout();
  const insets = useSafeAreaInsets();
  const keyboard = useKeyboardRoom();
  const closeDocument = () => setOpenDocument(null);
  // Nobody leaves the login by going back.
  useBackButton(closeDocument);

  function hasAgreed(): boolean {
    if (!agreed) alert("请先同意协议", "请勾选同意《用户协议》和《隐私政策》后再继续。");
    return agreed;
  }

  function isReady(): boolean {
    if (!hasAgreed()) return false;
    if (!isApiEnabled()) alert("网络未就绪", "请检查网络连接后重试");
    return isApiEnabled();
  }

  async function requestCode() {
    if (!isReady() || sms.secondsLeft > 0) return;
    const result = await sms.request(phone);
    if (result.ok) {
      sms.countDownFrom(result.retryAfter);
      alert("验证码已发送", "请查看短信，5 分钟内有效");
      return;
    }
    alert("发送失败", result.message || "请稍后重试");
    if (result.retryAfter) sms.countDownFrom(result.retryAfter);
  }

  async function logIn(method: "phone" | "wechat", title: string, start: () => Promise<LoginResult>) {
    if (!isReady()) return;
    setRunning(method);
    const result = await start()
      .then(async (outcome) => {
        // The user's consent is noted anew; the gate before this screen has noted it already.
        if (outcome.ok) await acceptCurrentLegal().catch(() => undefined);
        return outcome;
      })
      .catch((): LoginResult => ({ ok: false, message: NO_RESULT }));
    if (result.ok) await onSuccess(result.isNewUser);
    setRunning(null);
    if (result.ok) return;
    if (!result.isCancelled) return alert(title, result.message);
    // The user typed the wrong number: the right one may have its code at once.
    setCode("");
    sms.countDownFrom(0);
  }

  async function enterAsGuest() {
    if (!hasAgreed()) return;
    try {
      await acceptCurrentLegal();
    } catch {
      return alert("暂时无法进入游客模式", "请稍后重试");
    }
    onGuestEnter();
  }

  if (openDocument) {
    return <LegalDocumentScreen docId={openDocument} onClose={closeDocument} onOpenDocument={setOpenDocument} />;
  }
  return (
    <SafeAreaView style={styles.screen}>
      <ScrollView
        style={{ marginBottom: Math.max(0, keyboard - insets.bottom) }}
        contentContainerStyle={styles.content}
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        automaticallyAdjustKeyboardInsets
      >
        <Image source={logoMark} style={styles.logo} resizeMode="contain" aria-label="CorvanVelmo" />
        <AppText style={[styles.motto, isCompact ? h5Styles.cardTitle : h5Styles.longLead]}>
          {isCompact ? MOTTO : MOTTO.replace("，", "，\n")}
        </AppText>
        <H5SectionHeader title="登录或注册" />
        <View style={styles.form}>
          <PhoneCodeFields
            phone={phone}
            code={code}
            onPhone={setPhone}
            onCode={setCode}
            onRequestCode={requestCode}
            editable={!isBusy}
            isRequesting={sms.isRequesting}
            secondsLeft={sms.secondsLeft}
          />
          <Button
            label="登录 / 注册"
            fullWidth
            loading={running === "phone"}
            disabled={isBusy}
            onPress={() => logIn("phone", "登录失败", () => loginWithPhoneSms(phone, code))}
          />
        </View>
        {isWeChatLoginSupported() ? (
          <>
            <H5SectionHeader title="其他方式" />
            <H5HubRow
              Icon={MessageCircle}
              title="微信一键登录"
              caption="使用微信授权快速登录"
              onPress={isBusy ? undefined : () => logIn("wechat", "微信登录失败", loginWithWeChat)}
              right={
                running === "wechat" ? <ActivityIndicator color="#07C160" /> : <WeChatLogo size={24} color="#07C160" />
              }
            />
          </>
        ) : null}
        <LegalConsentCheckbox checked={agreed} onToggle={() => setAgreed(!agreed)} onOpenDocument={setOpenDocument} />
        <Pressable role="button" disabled={isBusy} aria-disabled={isBusy} onPress={enterAsGuest} style={styles.guest}>
          <LogIn size={15} color={Colors.text.muted} />
          <AppText style={styles.guestText}>暂不登录，先体验</AppText>
        </Pressable>
      </ScrollView>
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: Colors.bg.deep },
  content: { flexGrow: 1, justifyContent: "center", padding: Spacing.xl },
  logo: { alignSelf: "center", width: 96, height: 80 },
  motto: { marginTop: Spacing.md, marginBottom: Spacing.lg, textAlign: "center" },
  form: { gap: Spacing.lg, marginBottom: Spacing.sm },
  guest: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    alignSelf: "center",
    gap: 6,
    minHeight: 48,
    paddingHorizontal: Spacing.lg,
  },
  guestText: { ...Typography.styles.secondary, fontFamily: Typography.fontFamily.body, color: Colors.text.muted },
});
