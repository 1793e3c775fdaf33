import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import { asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { forgetNotificationTap, lastNotificationTap, subscribeNotificationTaps } from "@/platform/notifications";
import type { ShownNotification } from "@/platform/notifications.types";
import { closePage, openedPages, type PageName } from "@/ui/pages";

/** Who knows where some of the notices lead. */
export interface NotificationRoute {
  knows(data: ShownNotification["data"]): boolean;
  open(notification: ShownNotification): Promise<void> | void;
}

const log = createLog("notices");
const routes = new Set<NotificationRoute>();
const taps = createEmitter<[ShownNotification]>();
/** Tells of each tapped notice once. */
export const subscribeTappedNotifications = taps.subscribe;

/** A phone may report the tap that opened the app again, even at a later start. */
const lastFollowed = createStoredState<string>({
  key: "notifications_last_tap_v1",
  storage: kv,
  follows: "phone",
  empty: () => "",
  decode: asText,
});

/** A tapped notice that nobody knew yet: who does may still be loading. */
let held: ShownNotification | null = null;
let tappedAt = 0;
let isReading = false;

/** When the user last came by a notice. Nothing else may open by itself then. */
export const lastNotificationTapAt = (): number => tappedAt;

async function follow(notification: ShownNotification): Promise<void> {
  const route = [...routes].find(({ knows }) => knows(notification.data));
  held = route ? null : notification;
  if (!route) return;
  // The open pages go first: they would lie above what the notice leads to.
  for (const { name, isOpen } of openedPages()) if (isOpen) closePage(name as PageName);
  try {
    await route.open(notification);
  } catch (failure) {
    log.warn("a tapped notice led nowhere", failure);
  }
}

async function take(notification: ShownNotification | null): Promise<void> {
  if (!notification) return;
  forgetNotificationTap();
  tappedAt = Date.now();
  const key = `${notification.id}:${notification.arrivedAt}`;
  await lastFollowed.load();
  if (lastFollowed.get() === key) return;
  void lastFollowed.change(() => key);
  taps.emit(notification);
  await follow(notification);
}

/** The one reader of taps, the one that opened the app among them. */
export function readNotificationTaps(): void {
  if (!isReading) subscribeNotificationTaps((notification) => void take(notification));
  isReading = true;
  void take(lastNotificationTap());
}

/** Joins a route; the answer takes it away. A tap that waits for somebody who knows it is followed at once. */
export function registerNotificationRoute(route: NotificationRoute): () => void {
  routes.add(route);
  if (held && route.knows(held.data)) void follow(held);
  return () => {
    routes.delete(route);
  };
}

/** Forgets a tap that waits: it belonged to an account that is gone. */
export function forgetHeldTap(): void {
  held = null;
  forgetNotificationTap();
}
