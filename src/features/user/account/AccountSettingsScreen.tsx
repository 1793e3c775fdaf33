import { useEffect, useState } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { alert } from "@/platform/alert";
import { AppText, Colors, H5HubRow, H5SectionHeader, h5Styles, PageFrame, settingsStyles } from "@/ui";
import { Cloud, LogIn, LogOut, Phone, UserRound, UserX } from "@/ui/lineIcons";
import { deleteAccount } from "./accountOperations";
import { fetchAccountProfile } from "./accountProfile";
import { useAuthGate } from "./authGate";
import { BindPhoneSheet } from "./BindPhoneSheet";
import type { CloudCopy } from "./cloudCopy";
import { getApiSubjectType, isApiEnabled } from "./session";
import { isWeChatLoginSupported } from "./weChatLogin";

const spinner = <ActivityIndicator size="small" color={Colors.brand.primaryLight} />;

/** A phone without any session counts as a guest's: he can log in. */
type Subject = "reading" | "guest" | "user";

function useAccount() {
  const [subject, setSubject] = useState<Subject>("reading");
  /** The number that the account is bound to; null while nobody can tell whether there is one. */
  const [phone, setPhone] = useState<string | null>(null);
  const [isReadingPhone, setReadingPhone] = useState(false);

  async function read() {
    if (!isApiEnabled()) return;
    const type = (await getApiSubjectType().catch(() => null)) ?? "guest";
    setSubject(type);
    if (type === "guest") return setPhone(null);
    setReadingPhone(true);
    const profile = await fetchAccountProfile();
    if (profile) setPhone(profile.phone ?? "");
    setReadingPhone(false);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: the account is read when the page opens
  useEffect(() => void read(), []);
  return { subject, phone, isReadingPhone, setPhone, read };
}

function statusTexts(subject: Subject, phone: string | null): [string, string] {
  if (!isApiEnabled()) return ["云端服务未配置", "当前仅使用本机数据"];
  if (subject === "reading") return ["正在读取账号", "登录后可跨设备恢复数据"];
  if (subject === "guest") return ["游客模式", "登录后可跨设备恢复数据"];
  if (phone === null) return ["已登录", "已按隐私授权同步可用数据。"];
  if (!phone) return ["已登录", "已按隐私授权同步可用数据。可绑定手机号，方便短信登录找回。"];
  return ["已登录", `已绑定 ${phone}${isWeChatLoginSupported() ? "，微信和短信都会进入当前账号" : ""}`];
}

const ONLY_HERE = "只存在这台手机上。同一账号再登录还在；若换其他账号登录，会被清除，无法找回。\n\n想留一份，可先到";
const AFTER_LOGOUT: Record<CloudCopy, string> = {
  kept: "同一账号再登录会保留本机数据并继续云端同步。若换其他账号登录，将清除上一账号在本机的内容。",
  paused: `你清空过睡眠历史，之后的新睡眠记录没有同步到云端，${ONLY_HERE}「数据管理 → 恢复睡眠档案同步」。`,
  none: `云端同步关着时，你的睡眠记录、聊天和记忆没有同步到云端，${ONLY_HERE}「隐私与安全 → 数据授权」打开云端同步。`,
};
const CLOUD_COPY: Record<CloudCopy, string> = {
  kept: "云端留着一份，换手机登录也能找回。",
  paused: "你清空过睡眠历史，之后的新睡眠记录没有存到云端。点这里去恢复同步。",
  none: "云端同步关着时，睡眠记录和聊天只留在这台手机上，换手机登录看不到它们。以前存过的还在账号里。点这里打开数据授权。",
};

const unclaimedText = (names: readonly string[]) =>
  `${names.map((name) => `「${name}」`).join("")}的奖励还没有领取，换其他账号登录后就没有了。可以先到「能量钱包」领取。\n\n`;

interface Props {
  onBack: () => void;
  /** The tasks whose reward the user has earned and not claimed: it doesn't wait for his return. */
  listUnclaimed?: () => Promise<readonly string[]>;
  cloudCopy?: CloudCopy;
  /** Where the user decides what the cloud keeps. */
  onOpenCloudCopy?: () => void;
}

export function AccountSettingsScreen({ onBack, listUnclaimed, cloudCopy = "kept", onOpenCloudCopy }: Props) {
  const { logout, openLogin } = useAuthGate();
  const { subject, phone, isReadingPhone, setPhone, read } = useAccount();
  const [isBinding, setBinding] = useState(false);
  const [running, setRunning] = useState<"logout" | "deletion" | null>(null);
  const [title, caption] = statusTexts(subject, phone);
  const hasWeChat = isWeChatLoginSupported();

  async function leave() {
    setRunning("logout");
    try {
      await logout();
    } catch {
      setRunning(null);
      return alert("退出未完成", "请稍后重试");
    }
    onBack();
  }

  async function confirmLogout() {
    const unclaimed = (await listUnclaimed?.().catch(() => [])) ?? [];
    alert("退出登录", (unclaimed.length ? unclaimedText(unclaimed) : "") + AFTER_LOGOUT[cloudCopy], [
      { text: "取消", style: "cancel" },
      { text: "退出登录", style: "destructive", onPress: () => void leave() },
    ]);
  }

  async function runDeletion() {
    setRunning("deletion");
    const { ok, message } = await deleteAccount().catch(() => ({ ok: false, message: "网络异常，请检查网络后重试" }));
    setRunning(null);
    alert(ok ? "已注销" : "注销未完成", message);
    if (!ok) return;
    // The account is gone, also when the phone can't write the logout down.
    await logout().catch(() => undefined);
    onBack();
  }

  function confirmDeletion() {
    const ask = (heading: string, message: string, confirm: string, onPress: () => void) =>
      alert(heading, message, [
        { text: "取消", style: "cancel" },
        { text: confirm, style: "destructive", onPress },
      ]);
    ask("注销账号", "注销后将删除或匿名化云端个人信息，并清除本机账号数据，且不可恢复。确定继续？", "确认注销", () =>
      ask("再次确认", "注销后无法恢复该账号数据。", "确定注销", () => void runDeletion()),
    );
  }

  return (
    <PageFrame eyebrow="账户与偏好" title="账号与同步" onBack={onBack}>
      <View style={styles.status}>
        <View style={h5Styles.iconMark}>
          {isApiEnabled() && subject === "reading" ? (
            spinner
          ) : (
            <UserRound size={18} color={Colors.brand.primaryLight} />
          )}
        </View>
        <View style={h5Styles.hubTexts}>
          <AppText style={h5Styles.longLead}>{title}</AppText>
          <AppText style={h5Styles.hubCaption}>{caption}</AppText>
        </View>
        <Cloud size={18} color={Colors.text.muted} />
      </View>

      {isApiEnabled() && subject === "user" ? (
        <>
          <H5SectionHeader title="账号操作" />
          <View style={settingsStyles.stack}>
            <H5HubRow Icon={Cloud} title="睡眠记录和聊天" caption={CLOUD_COPY[cloudCopy]} onPress={onOpenCloudCopy} />
            {phone === null ? (
              <H5HubRow Icon={Phone} title="手机号" caption={isReadingPhone ? "正在读取…" : "网络异常，暂时读不到"} />
            ) : phone ? (
              <H5HubRow Icon={Phone} title="已绑定手机号" caption={isReadingPhone ? "正在读取…" : phone} />
            ) : (
              <H5HubRow
                Icon={Phone}
                title="绑定手机号"
                caption={hasWeChat ? "短信验证后，微信和短信会进入同一账号" : "短信验证后可用手机号登录找回"}
                onPress={() => setBinding(true)}
              />
            )}
            <H5HubRow
              Icon={LogOut}
              title="退出登录"
              caption={running === "logout" ? "正在保存最后的更改…" : "退出后回到登录页；换号登录会切换为新账号的数据"}
              destructive
              onPress={running ? undefined : () => void confirmLogout()}
              right={running === "logout" ? spinner : undefined}
            />
            <H5HubRow
              Icon={UserX}
              title="注销账号"
              caption={running === "deletion" ? "正在注销…" : "删除云端账号与本机数据，不可恢复"}
              destructive
              onPress={running ? undefined : confirmDeletion}
              right={running === "deletion" ? spinner : undefined}
            />
          </View>
        </>
      ) : null}
      {isApiEnabled() && subject === "guest" ? (
        <>
          <H5SectionHeader title="继续使用" />
          <H5HubRow
            Icon={LogIn}
            title="登录或注册"
            caption={hasWeChat ? "使用手机号或微信进入统一登录页" : "使用手机号验证码登录或注册"}
            onPress={() => {
              onBack();
              openLogin();
            }}
          />
        </>
      ) : null}
      <BindPhoneSheet
        visible={isBinding}
        onClose={() => setBinding(false)}
        onBound={(bound) => {
          setPhone(bound || phone);
          void read();
        }}
      />
    </PageFrame>
  );
}

const styles = StyleSheet.create({ status: { flexDirection: "row", alignItems: "center", gap: 12 } });
