import { useEffect, useState } from "react";
import { StyleSheet } from "react-native";
import { alert } from "@/platform/alert";
import { AppSheet, AppText, Button, Colors, Spacing, Typography } from "@/ui";
import type { OtherAccount, PhoneBindResult } from "./accountOperations";
import { bindLoggedInPhone } from "./loginActions";
import { PhoneCodeFields } from "./PhoneCodeFields";
import { useSmsCode } from "./useSmsCode";

function mergeMessage({ nickname, createdAt, phoneMasked }: OtherAccount): string {
  const date = new Date(createdAt ?? "");
  const since = Number.isNaN(date.getTime()) ? "" : `（${date.getFullYear()}年${date.getMonth() + 1}月注册）`;
  return `「${nickname || "Velmo用户"}」${since}已使用 ${phoneMasked ?? ""}。\n\n合并后继续使用当前微信账号，微信和短信都会进入同一账号。另一账号将停用；其云端资料仅在当前账号对应内容为空时并入，不会覆盖你现在的内容。`;
}

const wantsMerge = (other: OtherAccount): Promise<boolean> =>
  new Promise((resolve) => {
    alert("该手机号已有账号", mergeMessage(other), [
      { text: "取消", style: "cancel", onPress: () => resolve(false) },
      { text: "确认合并", style: "destructive", onPress: () => resolve(true) },
    ]);
  });

interface Props {
  visible: boolean;
  onClose: () => void;
  onBound: (phone: string) => void;
}

export function BindPhoneSheet({ visible, onClose, onBound }: Props) {
  const [phone, setPhone] = useState("");
  const [code, setCode] = useState("");
  const [isBinding, setBinding] = useState(false);
  const sms = useSmsCode();
  const { countDownFrom } = sms;

  useEffect(() => {
    if (visible) return;
    setPhone("");
    setCode("");
    countDownFrom(0);
  }, [visible, countDownFrom]);

  async function requestCode() {
    const result = await sms.request(phone);
    if (result.ok) countDownFrom(result.retryAfter);
    else alert("发送失败", result.message || "验证码发送失败");
  }

  async function tryToBind(confirmMerge: boolean): Promise<PhoneBindResult> {
    setBinding(true);
    const result = await bindLoggedInPhone(phone, code, confirmMerge).catch(
      (): PhoneBindResult => ({ ok: false, message: "" }),
    );
    setBinding(false);
    return result;
  }

  async function bind() {
    let result = await tryToBind(false);
    if (!result.ok && result.needsMerge && result.otherAccount) {
      if (!(await wantsMerge(result.otherAccount))) return;
      result = await tryToBind(true);
    }
    if (result.ok) {
      alert("已绑定", `以后微信和短信都会进入当前账号（${result.phone || "已绑定"}）`);
      onBound(result.phone);
      onClose();
    } else {
      alert("绑定失败", result.message || "请稍后重试");
    }
  }

  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="绑定手机号"
      subtitle="绑定后，微信登录和短信登录都会进入当前账号。可选，不影响现在使用。"
      keyboardAvoiding
      maxHeight="78%"
      footer={
        <Button
          label="确认绑定"
          fullWidth
          loading={isBinding}
          disabled={sms.isRequesting}
          onPress={() => void bind()}
        />
      }
    >
      <PhoneCodeFields
        phone={phone}
        code={code}
        onPhone={setPhone}
        onCode={setCode}
        onRequestCode={requestCode}
        editable={!isBinding}
        isRequesting={sms.isRequesting}
        secondsLeft={sms.secondsLeft}
      />
      <AppText style={styles.hint}>若该号码已注册过另一个账号，会先提示你确认合并，不会静默覆盖。</AppText>
    </AppSheet>
  );
}

const styles = StyleSheet.create({
  hint: {
    ...Typography.styles.secondary,
    fontFamily: Typography.fontFamily.body,
    marginTop: Spacing.md,
    color: Colors.text.muted,
  },
});
