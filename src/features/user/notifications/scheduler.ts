import { quietUntil, willKeepQuiet } from "@/core/quiet";
import { asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { localClock } from "@/core/time";
import { getPerson } from "@/features/user/account/insightScope";
import { currentPlanMode } from "@/features/user/planMode/planMode";
import { kv } from "@/platform/kv";
import { cancelNotification, dismissNotification, planNotification } from "@/platform/notifications";
import type { NotificationTime } from "@/platform/notifications.types";
import { decideExistingNotification, REPEATING_CAP, repeatingRank } from "./policy";
import type { LocalNotificationRequest, NotificationKind, PolicyTrigger } from "./types";

/** What comes so soon counts as now. */
const IMMEDIATE_MAX_SECONDS = 5;

interface DayCount {
  date: string;
  count: number;
}
const NONE: DayCount = { date: "", count: 0 };

/** The count of today's notices that don't repeat. */
const immediate = createStoredState<DayCount>({
  key: "@velmo_notify_immediate_v1",
  storage: kv,
  follows: "account",
  empty: () => NONE,
  decode(stored) {
    const { date, count } = asRecord(stored) ?? {};
    return { date: asText(date) ?? "", count: asNumber(count) ?? 0 };
  },
});
/** The repeating notices by id, in the order of planning. The features plan theirs anew at each start. */
const repeating = new Map<string, NotificationKind>();
/** One-off notices with an id of their own: planned anew, they count once. */
const counted = new Set<string>();
let planReminders = NONE;

const countOn = (date: string, held: DayCount) => (held.date === date ? held.count : 0);

function toPolicyTrigger(trigger: NotificationTime | undefined, now: number): PolicyTrigger {
  if (!trigger) return { type: "immediate" };
  if ("at" in trigger) return { type: "date", at: trigger.at };
  if ("inSeconds" in trigger) {
    const { inSeconds } = trigger;
    return inSeconds <= IMMEDIATE_MAX_SECONDS ? { type: "immediate" } : { type: "date", at: now + inSeconds * 1000 };
  }
  const { hour, minute, weekday } = trigger;
  return weekday === undefined ? { type: "daily", hour, minute } : { type: "weekly", weekday, hour, minute };
}

function toTime(decided: PolicyTrigger, asked: NotificationTime | undefined): NotificationTime | undefined {
  if (decided.type === "immediate") return asked;
  const { type: _, ...time } = decided;
  return time;
}

/** What repeats stays planned: an app that is closed couldn't plan it again. */
async function fallsIntoQuiet(trigger: PolicyTrigger, now: number): Promise<boolean> {
  if (trigger.type === "daily" || trigger.type === "weekly") return false;
  return (await willKeepQuiet()) && (trigger.type === "date" ? trigger.at : now) < quietUntil();
}

/** Cancels the least important repeating notices beyond the budget. */
async function evictOverBudget(most: number): Promise<void> {
  const ordered = [...repeating].sort(([, a], [, b]) => repeatingRank(a) - repeatingRank(b));
  for (const [id] of ordered.slice(most)) {
    repeating.delete(id);
    await cancelNotification(id).catch(() => undefined);
  }
}

/**
 * The one way to a notice of the phone; only the six-week plan plans its own reminders. Answers its id, or null where the
 * plan has no room for it. Fails when the phone takes none.
 */
export async function scheduleLocalNotification(
  kind: NotificationKind,
  { identifier, content, trigger }: LocalNotificationRequest,
): Promise<string | null> {
  const owner = getPerson();
  const now = Date.now();
  const today = localClock(now).date;
  const mode = currentPlanMode();
  const isExempt = kind === "radarLocalAlerts";
  // A warning doesn't wait for the storage.
  const sent = isExempt ? NONE : await immediate.load();
  const goBefore = [...repeating].filter(
    ([id, other]) => id !== identifier && repeatingRank(other) < repeatingRank(kind),
  );
  const decision = decideExistingNotification(kind, toPolicyTrigger(trigger, now), mode, {
    now,
    planCountToday: countOn(today, planReminders),
    higherRepeatingCount: goBefore.length,
    immediateSentToday: countOn(today, sent),
  });
  if (decision.action === "skip" || (!isExempt && (await fallsIntoQuiet(decision.trigger, now)))) {
    if (identifier) repeating.delete(identifier);
    return null;
  }
  const { title, body, data, channelId, isLoud } = content;
  const when = toTime(decision.trigger, trigger);
  if (owner !== getPerson()) return null;
  const id = await planNotification({ id: identifier, title, body, data, channel: channelId, isLoud, when });
  if (owner !== getPerson()) {
    // The notice speaks of somebody who has left.
    await cancelLocalNotifications([id]);
    await dismissNotification(id).catch(() => undefined);
    return null;
  }
  if (decision.trigger.type === "daily" || decision.trigger.type === "weekly") {
    repeating.set(identifier ?? id, kind);
    if (mode.level === "on") await evictOverBudget(REPEATING_CAP);
  } else if (!isExempt && !counted.has(`${today} ${identifier}`)) {
    if (identifier) counted.add(`${today} ${identifier}`);
    await immediate.change((held) => ({ date: today, count: countOn(today, held) + 1 }));
  }
  return id;
}

export async function cancelLocalNotifications(ids: readonly string[]): Promise<void> {
  for (const id of ids) repeating.delete(id);
  await Promise.allSettled(ids.map(cancelNotification));
}

export function setPlanNotificationCountForToday(date: string, count: number): void {
  planReminders = { date, count };
}

export function resetNotificationSchedulerMemory(): void {
  repeating.clear();
  counted.clear();
  planReminders = NONE;
}
