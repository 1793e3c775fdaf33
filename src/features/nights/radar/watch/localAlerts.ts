import { MINUTE_MS } from "@/core/time";
import { requestNotificationPermission } from "@/features/user/notifications/permission";
import { loadNotificationPrefs } from "@/features/user/notifications/prefs";
import { scheduleLocalNotification } from "@/features/user/notifications/scheduler";
import { makeNotificationChannel, readNotificationPermission } from "@/platform/notifications";
import type { NotificationChannel } from "@/platform/notifications.types";
import type { RadarAlertKind } from "./types";

const CHANNEL: NotificationChannel = {
  id: "radar_local_alerts",
  name: "生物雷达本地预警",
  importance: "high",
  vibration: [0, 160, 80, 160],
};

interface Alert {
  title: string;
  body: string;
  cooldownMs: number;
}

export const RADAR_ALERTS: Readonly<Record<RadarAlertKind, Alert>> = {
  fall: { title: "雷达跌倒预警", body: "仅在本机蓝牙连着时有效，请尽快查看", cooldownMs: 2 * MINUTE_MS },
  vitals: { title: "雷达体征异常", body: "心率或呼吸读数异常，请到设备页查看", cooldownMs: 5 * MINUTE_MS },
  stay: { title: "雷达驻留过长", body: "监测对象驻留时间超过阈值", cooldownMs: 10 * MINUTE_MS },
  device: { title: "雷达设备异常", body: "雷达回报设备异常，请检查摆放与供电", cooldownMs: 10 * MINUTE_MS },
  off_bed: {
    title: "夜间无人",
    body: "雷达判断探测范围内已无人超过 3 分钟（仅本机在线时）",
    cooldownMs: 8 * MINUTE_MS,
  },
  disconnect: { title: "雷达蓝牙已断开", body: "整夜监测需要手机留在床边并保持连接", cooldownMs: 3 * MINUTE_MS },
  left: {
    title: "雷达停止监测",
    body: "手机改连了别的设备，和雷达断开了。要它继续整夜监测，请在设备页重新打开雷达",
    cooldownMs: 3 * MINUTE_MS,
  },
};

/** When the last alert of a kind was posted. */
const posted = new Map<RadarAlertKind, number>();
/** The alerts that are being posted now: the next reading may come sooner than the phone answers. */
const underWay = new Set<RadarAlertKind>();

async function post(kind: RadarAlertKind): Promise<boolean> {
  if (!(await loadNotificationPrefs()).radarLocalAlerts) return false;
  // Nobody is asked at night, after a fall: that was done when the radar was linked.
  if ((await readNotificationPermission()) !== "granted") return false;
  await makeNotificationChannel(CHANNEL);
  const { title, body } = RADAR_ALERTS[kind];
  const content = { title, body, data: { action: "radar_local_alert", kind }, channelId: CHANNEL.id, isLoud: true };
  return (await scheduleLocalNotification("radarLocalAlerts", { content })) !== null;
}

/** True when the user was told; false when he doesn't want to be, or was just now. */
export async function notifyRadarLocalAlert(kind: RadarAlertKind, now = Date.now()): Promise<boolean> {
  const last = posted.get(kind);
  // A clock that was set back silences nobody for longer.
  const isTooSoon = last !== undefined && Math.abs(now - last) < RADAR_ALERTS[kind].cooldownMs;
  if (isTooSoon || underWay.has(kind)) return false;
  underWay.add(kind);
  try {
    const isPosted = await post(kind);
    if (isPosted) posted.set(kind, now);
    return isPosted;
  } finally {
    underWay.delete(kind);
  }
}

export const resetRadarAlertCooldowns = (): void => posted.clear();

/** Asks for the permission to alert, when a radar is linked. */
export const askForRadarAlerts = (): Promise<boolean> => requestNotificationPermission(CHANNEL);
