/*
 * Shows the settings menu: the user's card on top, then rows whose captions sum up the current
 * state of each area. The captions are drawn from stored preferences, the plan mode and the
 * session, so they follow changes made on the pages behind them. Most rows only report a route
 * through onNavigate, and the parent decides what to show. The plan row and the developer row
 * leave this menu's routes and open something else. The session type is the one value loaded by
 * hand, once on mount, and its texts wait for it.
 */
import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { NIGHT_SCHOOL_ENTRY_ENABLED } from "@/core/buildSettings";
import { useStored } from "@/core/useStored";
import { CBTI_PLAN_NAME } from "@/features/mind/cbti/copy/options";
import { openCbti } from "@/features/mind/cbti/openCbti";
import { usePlanMode } from "@/features/mind/cbti/usePlanMode";
import { sleepHistoryCloudPaused } from "@/features/nights/sleep/historyBoundary";
import { getVoiceStyle } from "@/features/sound/voice/speak/voiceStyles";
import { voicePrefs } from "@/features/sound/voice/voicePrefs";
import { getApiSubjectType, isApiEnabled } from "@/features/user/account/session";
import type { ApiSubjectType } from "@/features/user/account/token";
import { canPushSyncDomain } from "@/features/user/consent/gates";
import { APP_DISPLAY_NAME } from "@/features/user/legal/legalConstants";
import { notificationPrefs } from "@/features/user/notifications/prefs";
import { chosenSleepType, sleepPersona } from "@/features/user/profile/personaStore";
import type { UserProfile } from "@/features/user/profile/types";
import {
  AppText,
  Colors,
  H5HubRow,
  H5SectionHeader,
  h5Styles,
  openPage,
  PageFrame,
  Pressable,
  READING_PREFERENCES_ENABLED,
  READING_SIZE_LABELS,
  Spacing,
  settingsStyles,
  UserAvatar,
  useLive,
  useReadingPreferences,
} from "@/ui";
import {
  Bell,
  ChevronRight,
  Database,
  Info,
  Mic,
  MoonStar,
  NotebookPen,
  ShieldCheck,
  Smartphone,
  Type,
  Wrench,
} from "@/ui/lineIcons";
import { devToolsUnlocked, INSTALLED_APP_VERSION_LABEL } from "./devTools";
import { notificationSections } from "./notificationRows";

/**
 * The pages the settings can show. Each needs its case in the switch of SettingsStack, since a
 * route without one would render nothing. "userContext" has no row on the hub; it is reached from
 * the "velmo" page.
 */
export type SettingsRoute =
  | "hub"
  | "profile"
  | "reading"
  | "notifications"
  | "privacy"
  | "account"
  | "voiceCompanion"
  | "velmo"
  | "userContext"
  | "data"
  | "about";

/**
 * Keyed by session type: meta goes on the user's card, caption on the account row.
 */
const SUBJECT_TEXTS = {
  user: { meta: "已登录", caption: "已登录" },
  guest: { meta: "游客", caption: "游客模式 · 登录后可同步" },
};

/** Whether the nights do reach the cloud. */
const isHealthSynced = () => canPushSyncDomain("sleep_nights") && !sleepHistoryCloudPaused();

interface Props {
  profile: UserProfile;
  onClose: () => void;
  onNavigate: (route: SettingsRoute) => void;
}

export function SettingsHubScreen({ profile, onClose, onNavigate }: Props) {
  const { size, weight } = useReadingPreferences();
  const { level, planWeek } = usePlanMode();
  // Null means not known yet. Until then the account row reads "加载中…" and the user's card leaves
  // the login text out.
  const [subject, setSubject] = useState<ApiSubjectType | null>(null);
  // Runs once per mount. A failed lookup ends as guest too, so the account row does not stay on
  // its loading text.
  useEffect(() => {
    // A phone without any session counts as a guest's: he can log in.
    void getApiSubjectType().then(
      (type) => setSubject(type ?? "guest"),
      () => setSubject("guest"),
    );
  }, []);
  // May come out empty; the card filters out empty parts before joining, so no stray dot is left
  // beside the login text.
  const sleepType = chosenSleepType(profile, useStored(sleepPersona));
  const prefs = useStored(notificationPrefs);
  // The sections depend on the plan level, so the total in the caption can change with the plan
  // and not just with the switches.
  const switches = notificationSections(level).flatMap(({ rows }) => rows);
  // A row may stand for several preferences and counts only if all of them are on. With five rows,
  // three fully on and one half on, the caption reads "已开启 3/5 项"; at zero it reads "全部关闭".
  const enabled = switches.filter(({ names }) => names.every((name) => prefs[name])).length;
  // Stays null while the session type is unknown, which is why the uses below guard against it.
  const texts = subject && SUBJECT_TEXTS[subject];
  // useLive stands first on purpose: behind the && it would be skipped for guests, and a hook must
  // run on every render. A guest is never shown as synced, whatever the live value says.
  const isSynced = useLive(isHealthSynced) && subject === "user";
  // Turns the stored id into the full voice style, whose label and tagline form the caption.
  const voice = useStored(voicePrefs, ({ voiceStyleId }) => getVoiceStyle(voiceStyleId));
  // The developer row is rendered only while this is set, and appears or goes as the stored value
  // changes.
  const isForDevelopers = useStored(devToolsUnlocked);

  return (
    <PageFrame eyebrow="账户与偏好" title="设置" onBack={onClose} close>
      <Pressable
        role="button"
        aria-label="个人资料"
        onPress={() => onNavigate("profile")}
        style={({ pressed }) => [styles.user, pressed && h5Styles.pressed]}
      >
        <UserAvatar avatar={profile.avatar} avatarUri={profile.avatarUri} gender={profile.gender} size={64} />
        <View style={h5Styles.hubTexts}>
          <AppText style={h5Styles.longLead}>{profile.nickname}</AppText>
          <AppText style={h5Styles.hubCaption}>{[sleepType, texts?.meta].filter(Boolean).join(" · ")}</AppText>
        </View>
        <ChevronRight size={16} color={Colors.text.muted} />
      </Pressable>
      {READING_PREFERENCES_ENABLED ? (
        <H5HubRow
          Icon={Type}
          title="显示与阅读"
          caption={`字号${READING_SIZE_LABELS[size]} · ${weight === "bold" ? "加粗" : "标准字重"}`}
          onPress={() => onNavigate("reading")}
        />
      ) : null}
      <H5SectionHeader title="账户与隐私" />
      <View style={settingsStyles.stack}>
        <H5HubRow
          Icon={Bell}
          title="提醒与通知"
          caption={enabled ? `已开启 ${enabled}/${switches.length} 项` : "全部关闭"}
          onPress={() => onNavigate("notifications")}
        />
        <H5HubRow
          Icon={ShieldCheck}
          title="隐私与安全"
          caption="数据授权、协议与政策"
          onPress={() => onNavigate("privacy")}
        />
        {isApiEnabled() ? (
          <H5HubRow
            Icon={Smartphone}
            title="账号与同步"
            caption={texts ? texts.caption + (isSynced ? " · 云端同步" : "") : "加载中…"}
            onPress={() => onNavigate("account")}
          />
        ) : null}
      </View>
      <H5SectionHeader title="Velmo与数据" />
      <View style={settingsStyles.stack}>
        <H5HubRow
          Icon={NotebookPen}
          title={CBTI_PLAN_NAME}
          caption={level === "off" ? "不靠吃药，按你的日记每周调整" : `第 ${planWeek} 周 · 计划详情`}
          onPress={() => {
            // The settings are closed before the plan opens, so they are not left standing open
            // beside it. The developer row differs: it opens its page without closing the
            // settings.
            onClose();
            openCbti();
          }}
        />
        <H5HubRow
          Icon={Mic}
          title="语音与陪伴"
          caption={`${voice.label} · ${voice.tagline}`}
          onPress={() => onNavigate("voiceCompanion")}
        />
        <H5HubRow
          Icon={MoonStar}
          title="Velmo与记忆"
          caption={NIGHT_SCHOOL_ENTRY_ENABLED ? "长期记忆、夜校偏好" : "长期记忆与睡眠偏好"}
          onPress={() => onNavigate("velmo")}
        />
        <H5HubRow Icon={Database} title="数据管理" caption="导出或清理本地记录" onPress={() => onNavigate("data")} />
        <H5HubRow
          Icon={Info}
          title="关于"
          caption={`${APP_DISPLAY_NAME} · ${INSTALLED_APP_VERSION_LABEL}`}
          onPress={() => onNavigate("about")}
        />
        {isForDevelopers ? (
          <H5HubRow Icon={Wrench} title="开发者选项" caption="诊断与本地调试" onPress={() => openPage("developer")} />
        ) : null}
      </View>
    </PageFrame>
  );
}

const styles = StyleSheet.create({
  user: { flexDirection: "row", alignItems: "center", gap: Spacing.lg, marginBottom: Spacing.xl },
});
