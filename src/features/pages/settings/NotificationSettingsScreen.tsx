import { useEffect, useState } from "react";
import { View } from "react-native";
import { useStored } from "@/core/useStored";
import { usePlanMode } from "@/features/mind/cbti/usePlanMode";
import { rescheduleAllLocalNotifications } from "@/features/mind/notices/reschedule";
import { requestNotificationPermission } from "@/features/user/notifications/permission";
import {
  areNotificationPrefsSaved,
  type NotificationPrefs,
  notificationPrefs,
  updateNotificationPrefs,
} from "@/features/user/notifications/prefs";
import { subscribeAppState } from "@/platform/appState";
import { openAppSettings } from "@/platform/links";
import { readNotificationPermission } from "@/platform/notifications";
import type { NotificationPermission } from "@/platform/notifications.types";
import { AppSwitch, H5HubRow, H5SectionHeader, type KitIcon, SettingsPage, settingsStyles, showToast } from "@/ui";
import { AlarmClock, BellOff, BookOpen, MoonStar, Sparkles, TrendingUp } from "@/ui/lineIcons";

interface Row {
  name: keyof NotificationPrefs;
  Icon: KitIcon;
  title: string;
  caption: string;
}

const row = (name: Row["name"], Icon: KitIcon, title: string, caption: string): Row => ({ name, Icon, title, caption });

// TODO(discover, nightSchool): the switches of their notices, once there are some
const DAILY = [
  row("morningCheckIn", MoonStar, "晨间打卡提醒", "8:30 · 补充昨夜感受"),
  row("eveningReportNudge", AlarmClock, "睡前丰富报告", "21:30 · 去Velmo留一句"),
];
const REPORT = [
  row("reportChapter", BookOpen, "睡眠报告章节", "9:15 · 有数据时提醒看趋势"),
  row("experimentComplete", Sparkles, "实验完成小结", "实验结束 · 即时推送"),
  row("trendInflection", TrendingUp, "睡眠趋势拐点", "连续 3 晚同向变化"),
  row("portraitUnlock", Sparkles, "周肖像解锁", "5/7 晚成形 · 即时提醒"),
  row("gapRecall", BookOpen, "连载断档召回", "2 天未打卡 · 提醒续写"),
];
const IN_PLAN = "记日记、睡前、结算、关怀 · 每天最多 3 条；夜间时段只保留离床提醒";
const AFTER_PLAN = "维持期每周一次 · 起床时间守住了吗";

async function change(name: Row["name"], isOn: boolean): Promise<void> {
  await updateNotificationPrefs({ [name]: isOn });
  if (!(await areNotificationPrefsSaved())) showToast("没有保存成功，请再试一次");
  await rescheduleAllLocalNotifications().catch(() => undefined);
}

function Section({ title, rows }: { title: string; rows: readonly Row[] }) {
  const prefs = useStored(notificationPrefs);
  return (
    <>
      <H5SectionHeader title={title} />
      <View style={settingsStyles.stack}>
        {rows.map(({ name, ...texts }) => (
          <H5HubRow
            key={name}
            {...texts}
            right={<AppSwitch label={texts.title} value={prefs[name]} onChange={(isOn) => void change(name, isOn)} />}
          />
        ))}
      </View>
    </>
  );
}

/** Without the phone's leave no switch below brings anything. */
function PhoneLeave() {
  const [permission, setPermission] = useState<NotificationPermission>("granted");
  useEffect(() => {
    let before: NotificationPermission = "granted";
    async function look(): Promise<void> {
      const now = await readNotificationPermission();
      setPermission(now);
      const isNew = now === "granted" && before !== now;
      before = now;
      // He has been in the phone's settings.
      if (isNew) await rescheduleAllLocalNotifications();
    }
    const attempt = () => void look().catch(() => undefined);
    attempt();
    return subscribeAppState(attempt);
  }, []);

  if (permission === "granted") return null;
  const ask = async () => setPermission((await requestNotificationPermission()) ? "granted" : "refused");
  const allow = permission === "askable" ? ask : openAppSettings;
  return (
    <H5HubRow
      Icon={BellOff}
      title="手机还没有允许通知"
      caption="允许后，下面的提醒才会送达"
      onPress={() => void allow().catch(() => undefined)}
    />
  );
}

export function NotificationSettingsScreen({ onBack }: { onBack: () => void }) {
  const { level } = usePlanMode();
  const plan = row("cbtiPlan", MoonStar, "计划提醒", level === "on" ? IN_PLAN : AFTER_PLAN);
  return (
    <SettingsPage eyebrow="账户与偏好" title="提醒与通知" onBack={onBack}>
      <PhoneLeave />
      {level === "off" ? null : <Section title="6 周睡眠节律计划" rows={[plan]} />}
      <Section title={level === "on" ? "每日节奏（计划期间部分合并进计划提醒）" : "每日节奏"} rows={DAILY} />
      <Section title="报告与连载" rows={REPORT} />
    </SettingsPage>
  );
}
