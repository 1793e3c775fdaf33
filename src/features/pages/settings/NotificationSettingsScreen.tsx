/*
 * Draws the notification switches and, above them, a row that asks for the phone's permission
 * while it is missing. Switches write to the stored preferences and then have the local
 * notifications scheduled again, so both stay in step. The permission is read on opening and again
 * on app state changes, because the user may alter it outside the app.
 */
import { useEffect, useState } from "react";
import { View } from "react-native";
import { useStored } from "@/core/useStored";
import { usePlanMode } from "@/features/mind/cbti/usePlanMode";
import { rescheduleAllLocalNotifications } from "@/features/mind/notices/reschedule";
import { requestNotificationPermission } from "@/features/user/notifications/permission";
import {
  areNotificationPrefsSaved,
  notificationPrefs,
  updateNotificationPrefs,
} from "@/features/user/notifications/prefs";
import { subscribeAppState } from "@/platform/appState";
import { openAppSettings } from "@/platform/links";
import { readNotificationPermission } from "@/platform/notifications";
import type { NotificationPermission } from "@/platform/notifications.types";
import { AppSwitch, H5HubRow, H5SectionHeader, PageFrame, settingsStyles, showToast } from "@/ui";
import { BellOff } from "@/ui/lineIcons";
import { type NotificationRow, notificationSections } from "./notificationRows";

/**
 * A row can stand for several preferences, which all get the same value. Saving comes before
 * scheduling, so that the new schedule can follow the new choice. A failed save shows a toast, but
 * scheduling is still tried.
 */
async function change(names: NotificationRow["names"], isOn: boolean): Promise<void> {
  await updateNotificationPrefs(Object.fromEntries(names.map((name) => [name, isOn])));
  if (!(await areNotificationPrefsSaved())) showToast("没有保存成功，请再试一次");
  await rescheduleAllLocalNotifications().catch(() => undefined);
}

/**
 * A switch is on only if all its names are on. With one of two on it shows off, and switching it
 * on sets both.
 */
function Section({ title, rows }: { title: string; rows: readonly NotificationRow[] }) {
  const prefs = useStored(notificationPrefs);
  return (
    <>
      <H5SectionHeader title={title} />
      <View style={settingsStyles.stack}>
        {rows.map(({ names, ...texts }) => (
          <H5HubRow
            key={texts.title}
            {...texts}
            right={
              <AppSwitch
                label={texts.title}
                value={names.every((name) => prefs[name])}
                onChange={(isOn) => void change(names, isOn)}
              />
            }
          />
        ))}
      </View>
    </>
  );
}

/** Without the phone's leave no switch below brings anything. */
function PhoneLeave() {
  // Starts as granted, so that the row does not flash up before the first read has answered.
  const [permission, setPermission] = useState<NotificationPermission>("granted");
  useEffect(() => {
    // Remembers the last reading across calls. Starting at "granted", it keeps a first granted
    // reading from scheduling anew; only a change from another state does.
    let before: NotificationPermission = "granted";
    async function look(): Promise<void> {
      const now = await readNotificationPermission();
      setPermission(now);
      const isNew = now === "granted" && before !== now;
      before = now;
      // The user has been in the phone's settings, and allowed notices there.
      if (isNew) await rescheduleAllLocalNotifications();
    }
    const attempt = () => void look().catch(() => undefined);
    attempt();
    return subscribeAppState(attempt);
  }, []);

  if (permission === "granted") return null;
  // After a refusal the state is no longer "askable", so the next press opens the app's settings
  // instead of asking again.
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

/**
 * The plan's level decides which sections are listed.
 */
export function NotificationSettingsScreen({ onBack }: { onBack: () => void }) {
  const { level } = usePlanMode();
  return (
    <PageFrame eyebrow="账户与偏好" title="提醒与通知" onBack={onBack}>
      <PhoneLeave />
      {notificationSections(level).map((section) => (
        <Section key={section.title} {...section} />
      ))}
    </PageFrame>
  );
}
