/*
 * Keeps the phone's planned, shown and arrived notifications in session storage, so that they
 * survive a reload of the page. `plan` works out when each is due, and `comeDue` delivers what is
 * due and sets one timer for the next. `show` puts a notification into the lists, saves them, and
 * tells the app only while it is open. A tap that starts the app is left in `launchTap` for the
 * next start to pick up.
 */
import { createEmitter } from "@/core/emitter";
import { createId } from "@/core/ids";
import type {
  NotificationChannel,
  NotificationPermission,
  NotificationTime,
  PlannedNotification,
  ShownNotification,
} from "@/platform/notifications.types";

type Planned = PlannedNotification & { id: string; due: number };

const KEY = "phone.notifications";
const MOST_REMEMBERED = 300;
const LONGEST_TIMER_MS = 2 ** 31 - 1;
const storage = typeof sessionStorage === "undefined" ? undefined : sessionStorage;

/** The phone's own lists, which outlive the app: kept where the page finds them after a restart. */
function readKept() {
  const empty = {
    planned: [] as Planned[],
    shown: [] as ShownNotification[],
    arrived: [] as ShownNotification[],
    channels: [] as NotificationChannel[],
    launchTap: null as ShownNotification | null,
  };
  // Lists absent from the stored record start empty. Without session storage everything lives in
  // memory alone.
  return { ...empty, ...JSON.parse(storage?.getItem(KEY) ?? "{}") } as typeof empty;
}

const without = <T extends { id: string }>(list: T[], id: string) => list.filter((item) => item.id !== id);

/** The first time after `from` by the phone's own clock. */
function nextTime(when: NotificationTime, from: number): number {
  // Returned even when it is past; `comeDue` then delivers it at once.
  if ("at" in when) return when.at;
  if ("inSeconds" in when) return from + when.inSeconds * 1000;
  const next = new Date(from);
  next.setHours(when.hour, when.minute, 0, 0);
  // Weekdays count from 1 for Sunday, and any number outside 1 to 7 would keep the loop below
  // running forever. From a Wednesday at 10:00, weekday 2 at 9:00 leads to the next Monday.
  const isWrong = () => next.getTime() <= from || (when.weekday !== undefined && next.getDay() + 1 !== when.weekday);
  // Steps by calendar day, not by 24 hours, so the hour stays the same when summer time begins or
  // ends.
  while (isWrong()) next.setDate(next.getDate() + 1);
  return next.getTime();
}

const repeats = ({ when }: Planned) => when !== undefined && "hour" in when;

export function createNotifications(isAppOpen: () => boolean) {
  const kept = readKept();
  const arrivals = createEmitter<[ShownNotification]>();
  const taps = createEmitter<[ShownNotification]>();
  let lastTap = kept.launchTap;
  // A launch tap counts for one start only; the `save` at the end of this function makes that
  // last.
  kept.launchTap = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const save = () => storage?.setItem(KEY, JSON.stringify(kept));

  function show({ id, title, body, data = {} }: PlannedNotification & { id: string }, arrivedAt = Date.now()) {
    const notification: ShownNotification = { id, title, body, data, arrivedAt };
    // One with the same id is replaced, and the newest stands first; `arrived` keeps both, oldest
    // first.
    kept.shown = [notification, ...without(kept.shown, id)];
    kept.arrived = [...kept.arrived, notification].slice(-MOST_REMEMBERED);
    save();
    if (isAppOpen()) arrivals.emit(notification);
    return notification;
  }

  /** All whose time has come, each at its own: the phone's clock may have moved by days. */
  function comeDue() {
    clearTimeout(timer);
    for (;;) {
      // Sorts a copy of the list, but its items are the kept ones, so a new `due` set below is
      // stored too.
      const [first] = [...kept.planned].sort((a, b) => a.due - b.due);
      if (!first) return;
      if (first.due > Date.now()) {
        // A longer delay would overflow the timer and ring at once. A capped one rings early,
        // finds nothing due and is set again.
        timer = setTimeout(comeDue, Math.min(first.due - Date.now(), LONGEST_TIMER_MS));
        return;
      }
      const { due } = first;
      // Counts on from the missed time, not from now: if the clock jumps three days, a daily
      // notification arrives three times, each with its own time.
      if (repeats(first) && first.when) first.due = nextTime(first.when, due);
      else kept.planned = without(kept.planned, first.id);
      save();
      // Without permission the notification is used up or moved on all the same, just not shown.
      if (notifications.permission === "granted") show(first, due);
    }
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
      // For a known channel the earlier settings win, and only the name can still change.
      kept.channels = [...without(kept.channels, channel.id), { ...channel, ...known, name: channel.name }];
      save();
    },

    plan({ id = createId("notification"), when, ...rest }: PlannedNotification): string {
      const planned = { ...rest, id };
      kept.planned = without(kept.planned, id);
      if (when) {
        const due = nextTime(when, Date.now());
        // A time in seconds is fixed to a moment here, so it isn't counted anew after a restart.
        // Only times with an hour repeat.
        kept.planned.push({ ...planned, when: "hour" in when ? when : { at: due }, due });
      } else if (notifications.permission === "granted") show(planned);
      save();
      // Sets the timer anew, as this one may be due before the one waited for.
      comeDue();
      return id;
    },
    cancel(id: string) {
      // The timer may stay set: when it rings, `comeDue` looks at the list afresh.
      kept.planned = without(kept.planned, id);
      save();
    },
    pending: (): readonly Planned[] => kept.planned,

    /** Lets a notification come now; one that repeats stays planned. */
    fire(id: string): ShownNotification | undefined {
      const planned = kept.planned.find((item) => item.id === id);
      if (!planned) return kept.shown.find((item) => item.id === id);
      // A repeating one keeps its `due`, so it also comes at its usual time.
      if (!repeats(planned)) kept.planned = without(kept.planned, id);
      return show(planned);
    },
    shown: (): readonly ShownNotification[] => kept.shown,
    /** All notifications that ever came, the oldest first. */
    arrived: (): readonly ShownNotification[] => kept.arrived,
    dismiss(id: string) {
      kept.shown = without(kept.shown, id);
      save();
    },
    /** Taps a notification, and lets it come first when it has not. */
    tap(id: string) {
      const notification = kept.shown.find((item) => item.id === id) ?? notifications.fire(id);
      if (!notification) return;
      notifications.dismiss(id);
      // Set before listeners are told, so they already find it in `lastTap()`.
      lastTap = notification;
      taps.emit(notification);
    },
    /** Taps a notification while the app is not running: the tap starts it. */
    tapToStart(id: string) {
      kept.launchTap = kept.shown.find((item) => item.id === id) ?? notifications.fire(id) ?? null;
      // Its `save` also stores `launchTap`, and so must run before the reload.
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

  // Delivers what came due while the app was gone. It can't run earlier, because `comeDue` reads
  // `notifications`.
  comeDue();
  save();
  return notifications;
}
