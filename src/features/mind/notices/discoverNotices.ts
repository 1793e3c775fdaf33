/*
 * Plans the local notices that lead to the discover tab: last night's story, a weekly squad
 * notice, an evening ritual, and an echo two seconds after it is reported. Rescheduling works out
 * from preferences, nights and the registered source what is wanted, then plans it under fixed ids
 * and cancels those that are not, so it can be run again and again. It does nothing before a
 * source is registered, without an open scope or without permission. The scope is taken at the
 * start and checked again between slow steps, since the account can change meanwhile.
 */
import { coalesced } from "@/core/async";
import { asOneOf, asRecord } from "@/core/read";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import type { NightDate } from "@/features/nights/sleep/types";
import { buildLastNightSummary } from "@/features/nights/sleepWording/sleepSummary";
import { getSleepInsightScope, isSleepInsightScopeCurrent } from "@/features/user/account/insightScope";
import { isNightWatched } from "@/features/user/notifications/nightWatch";
import { mayNotify } from "@/features/user/notifications/permission";
import { loadNotificationPrefs } from "@/features/user/notifications/prefs";
import { cancelLocalNotifications, scheduleLocalNotification } from "@/features/user/notifications/scheduler";
import type { LocalNotificationRequest, NotificationKind } from "@/features/user/notifications/types";
import { makeNotificationChannel } from "@/platform/notifications";
import type { NotificationChannel } from "@/platform/notifications.types";
import { dailyIds, planDaily } from "./dailyNotice";
import { measuredNight } from "./ownDate";
import { momentOn, nextDateOf } from "./times";
import type { NoticeCopy } from "./wording";

const ACTIONS = ["last_night", "bottle_echo", "squad", "evening_bottle"] as const;
export type DiscoverNotificationAction = (typeof ACTIONS)[number];
/**
 * Data that is no record, or whose action is not in the list, gives null.
 */
export const parseDiscoverNotificationAction = (data: unknown): DiscoverNotificationAction | null =>
  asOneOf(asRecord(data)?.action, ACTIONS) ?? null;

/** The discover tab, which lies above. Until it joins, nothing invites anybody there. */
export interface DiscoverSource {
  /**
   * Both methods are destructured off the source and called without `this`, so an implementation
   * must not rely on it.
   */
  isNightPublished(nightDate: NightDate): Promise<boolean>;
  loadSquad(): Promise<{ label: string } | null>;
}
let discover: DiscoverSource | undefined;
export function registerDiscoverSource(source: DiscoverSource): void {
  discover = source;
}

const CHANNEL: NotificationChannel = { id: "discover", name: "zu发现", importance: "default", vibration: [0, 120] };
const STORY = { hour: 7, minute: 30 };
const RITUAL = { hour: 22, minute: 0 };
/**
 * Weekdays start at 1 for Sunday, as getDay() + 1 does in planDaily.
 */
const SQUAD = { weekday: 1, hour: 9, minute: 0 };
const RITUAL_ID = "discover_evening_ritual";
const IDS = {
  morningStory: "discover_morning_story",
  squadWeekly: "discover_squad_weekly",
};

const request = (
  copy: NoticeCopy,
  action: DiscoverNotificationAction,
  trigger: LocalNotificationRequest["trigger"],
): LocalNotificationRequest => ({ content: { ...copy, data: { action }, channelId: CHANNEL.id }, trigger });

/** The notice of a night that is known on its own morning; another day it would be an old story. */
async function storyRequest({ isNightPublished }: DiscoverSource): Promise<LocalNotificationRequest | null> {
  // At 07:10 the next 07:30 is today's, so today's night is looked for; at 08:00 it is tomorrow's,
  // which has no measured night yet, and the null makes the caller cancel the id.
  const date = nextDateOf(STORY);
  if (!measuredNight(date)) return null;
  const { headline } = buildLastNightSummary();
  const isShared = await isNightPublished(date);
  const tail = isShared ? "昨夜故事已分享，去看看zu里的回响" : "昨夜故事已备好，一键分享到zu";
  const copy = { title: isShared ? "zu回响" : "晨起zu", body: headline ? `${headline} · ${tail}` : tail };
  return request(copy, "last_night", { at: momentOn(date, STORY) });
}

/** The circle's notice comes every week, so it names no figure. */
async function squadRequest({ loadSquad }: DiscoverSource): Promise<LocalNotificationRequest | null> {
  const squad = await loadSquad();
  if (!squad) return null;
  return request({ title: "睡眠小队周报", body: `「${squad.label}」本周进度 · 来看看集体节奏` }, "squad", SQUAD);
}

/**
 * Without words for the next time, planDaily uses a single repeating notice; if the next 22:00
 * falls into the quiet after an alarm, it plans six weekdays instead.
 */
const planRitual = () =>
  planDaily(
    {
      ...{ kind: "eveningRitual", id: RITUAL_ID, time: RITUAL, channelId: CHANNEL.id },
      lasting: { title: "入夜前的一小步", body: "睡不着？写一只梦境漂流瓶，或看看睡眠小队进度" },
      data: { action: "evening_bottle" },
    },
    scheduleLocalNotification,
  );

export const rescheduleDiscoverNotifications = coalesced(async (): Promise<void> => {
  const [source, scope] = [discover, getSleepInsightScope()];
  if (!source || !scope || !(await mayNotify())) return;
  await Promise.all([loadSleepNights(), makeNotificationChannel(CHANNEL)]);
  const prefs = await loadNotificationPrefs();
  // While a night is watched nothing is wanted, so the steps below cancel what an earlier run had
  // planned.
  const mayRing = !isNightWatched();
  const wanted: Record<keyof typeof IDS, LocalNotificationRequest | null> = {
    morningStory: mayRing && prefs.morningStory ? await storyRequest(source) : null,
    squadWeekly: mayRing && prefs.squadWeekly ? await squadRequest(source) : null,
  };
  for (const [kind, identifier] of Object.entries(IDS) as [NotificationKind & keyof typeof IDS, string][]) {
    if (!isSleepInsightScopeCurrent(scope)) return;
    const found = wanted[kind];
    const planned = found && (await scheduleLocalNotification(kind, { ...found, identifier }));
    // This also covers a notice that was wanted but found no room: an older plan under the same id
    // would otherwise ring with outdated words.
    if (!planned) await cancelLocalNotifications([identifier]);
  }
  if (!isSleepInsightScopeCurrent(scope)) return;
  const ritual = mayRing && prefs.eveningRitual ? await planRitual() : [];
  // Changing between the daily notice and the weekday ones changes the ids. Those not planned this
  // time must go, or the ritual would ring twice at 22:00.
  await cancelLocalNotifications(dailyIds(RITUAL_ID).filter((id) => !ritual.includes(id)));
});

export async function notifyBottleEcho(count = 1): Promise<void> {
  const scope = getSleepInsightScope();
  if (isNightWatched() || !(await loadNotificationPrefs()).bottleEcho || !(await mayNotify())) return;
  await makeNotificationChannel(CHANNEL);
  if (!isSleepInsightScopeCurrent(scope)) return;
  const body = count > 1 ? `有 ${count} 条新回声漂回来了` : "有人在星海捡到了你的梦";
  await scheduleLocalNotification("bottleEcho", request({ title: "星海回声", body }, "bottle_echo", { inSeconds: 2 }));
}
