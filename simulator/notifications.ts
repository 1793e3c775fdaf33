import { createEmitter } from "@/core/emitter";
import { createId } from "@/core/ids";
import type {
  NotificationChannel,
  NotificationPermission,
  PlannedNotification,
  ShownNotification,
} from "@/platform/notifications.types";

type Planned = PlannedNotification & { id: string };

const KEY = "phone.notifications";
const storage = typeof sessionStorage === "undefined" ? undefined : sessionStorage;

/** The phone's own lists, which outlive the app: kept where the page finds them after a restart. */
function readKept() {
  const empty = {
    planned: [] as Planned[],
    shown: [] as ShownNotification[],
    channels: [] as NotificationChannel[],
    launchTap: null as ShownNotification | null,
  };
  return { ...empty, ...JSON.parse(storage?.getItem(KEY) ?? "{}") } as typeof empty;
}

const without = <T extends { id: string }>(list: T[], id: string) => list.filter((item) => item.id !== id);

export function createNotifications(isAppOpen: () => boolean) {
  const kept = readKept();
  const arrivals = createEmitter<[ShownNotification]>();
  const taps = createEmitter<[ShownNotification]>();
  let lastTap = kept.launchTap;
  kept.launchTap = null;
  const save = () => storage?.setItem(KEY, JSON.stringify(kept));

  function show({ id, title, body, data = {} }: Planned): ShownNotification {
    const notification = { id, title, body, data, arrivedAt: Date.now() };
    kept.shown = [notification, ...without(kept.shown, id)];
    save();
    if (isAppOpen()) arrivals.emit(notification);
    return notification;
  }

  const notifications = {
    permission: "granted" as NotificationPermission,
    /** What the user will answer when asked. */
    isWelcome: true,
    ask() {
      if (notifications.permission === "askable") {
        notifications.permission = notifications.isWelcome ? "granted" : "refused";
      }
      return notifications.permission === "granted";
    },

    channels: () => kept.channels,
    makeChannel(channel: NotificationChannel) {
      const known = kept.channels.find(({ id }) => id === channel.id);
      kept.channels = [...without(kept.channels, channel.id), { ...channel, ...known, name: channel.name }];
      save();
    },

    plan({ id = createId("notification"), when, ...rest }: PlannedNotification): string {
      const planned = { ...rest, id };
      kept.planned = without(kept.planned, id);
      if (!when) show(planned);
      else if ("inSeconds" in when) {
        kept.planned.push({ ...planned, when: { at: Date.now() + when.inSeconds * 1000 } });
      } else kept.planned.push({ ...planned, when });
      save();
      return id;
    },
    cancel(id: string) {
      kept.planned = without(kept.planned, id);
      save();
    },
    pending: (): readonly Planned[] => kept.planned,

    /** Lets it come now; one that repeats stays planned. */
    fire(id: string): ShownNotification | undefined {
      const planned = kept.planned.find((item) => item.id === id);
      if (!planned) return kept.shown.find((item) => item.id === id);
      if (planned.when && "at" in planned.when) kept.planned = without(kept.planned, id);
      return show(planned);
    },
    shown: (): readonly ShownNotification[] => kept.shown,
    dismiss(id: string) {
      kept.shown = without(kept.shown, id);
      save();
    },
    /** Taps it, and lets it come first when it has not. */
    tap(id: string) {
      const notification = notifications.fire(id);
      if (!notification) return;
      notifications.dismiss(id);
      lastTap = notification;
      taps.emit(notification);
    },
    /** The same while the app is not running: the tap starts it. */
    tapToStart(id: string) {
      kept.launchTap = notifications.fire(id) ?? null;
      notifications.dismiss(id);
      location.reload();
    },
    lastTap: () => lastTap,
    forgetTap() {
      lastTap = null;
    },
    subscribe: arrivals.subscribe,
    subscribeTaps: taps.subscribe,
  };

  for (const { id, when } of kept.planned) {
    if (when && "at" in when && when.at <= Date.now()) notifications.fire(id);
  }
  save();
  return notifications;
}
