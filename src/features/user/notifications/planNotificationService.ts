import { createSerialQueue, once } from "@/core/async";
import { tonightsDay } from "@/core/days";
import { createLog } from "@/core/log";
import { quietUntil, willKeepQuiet } from "@/core/quiet";
import { asText } from "@/core/read";
import { localClock } from "@/core/time";
import { type ApiUserSession, captureApiUserSession, isApiUserSessionCurrent } from "@/features/user/account/captures";
import type { PlanMode } from "@/features/user/planMode/planPolicy";
import {
  cancelNotification,
  dismissNotification,
  listPlannedNotifications,
  listShownNotifications,
  makeNotificationChannel,
  planNotification,
  readNotificationChannel,
} from "@/platform/notifications";
import type { NotificationChannel } from "@/platform/notifications.types";
import { isNightWatched } from "./nightWatch";
import { mayNotify } from "./permission";
import { buildPlanNotifications, type PlanReminderState, planNotificationFingerprint } from "./planNotifications";
import { loadNotificationPrefs } from "./prefs";
import { setPlanNotificationCountForToday } from "./scheduler";
import type { PlanNotification } from "./types";

const log = createLog("cbti");
const ID_PREFIX = "cbti_";
const VALID_MS = 24 * 60 * 60 * 1000;
const PLAN_CHANNEL = "cbti-plan";
/** The plan's channel of early versions: the user may have changed it. */
const FORMER_CHANNEL = "cbti_plan";

const channel = (id: string, name: string, how: Omit<NotificationChannel, "id" | "name" | "isPrivate">) => ({
  id,
  name,
  ...how,
  isPrivate: true,
});
const CHANNELS: readonly NotificationChannel[] = [
  channel("cbti-night-silent", "夜间提醒（静默）", { importance: "low", isSilent: true, vibrates: false }),
  channel("cbti-night-sound", "夜间提醒（声音）", { importance: "high", vibrates: false }),
  channel("cbti-night-vibrate", "夜间提醒（振动）", {
    importance: "default",
    isSilent: true,
    vibrates: true,
    vibration: [0, 200],
  }),
  channel("cbti-wake", "起床提醒", { importance: "high", vibrates: true }),
  channel("safety", "安全提示", { importance: "high" }),
];

async function planChannel(): Promise<NotificationChannel> {
  const former = await readNotificationChannel(FORMER_CHANNEL);
  return channel(PLAN_CHANNEL, "睡眠节律计划", {
    importance: former?.importance ?? "default",
    isSilent: former?.isSilent ?? false,
    vibrates: former?.vibrates ?? true,
    vibration: former ? former.vibration : [0, 100],
  });
}

/** Made once; after a failure the next call tries again. */
export const ensureAndroidCbtiNotificationChannels = once(async (): Promise<void> => {
  for (const made of [await planChannel(), ...CHANNELS]) await makeNotificationChannel(made);
});

/** The programme's store, which lies above and joins here. */
export interface PlanReminderSource {
  load(user: ApiUserSession): Promise<unknown>;
  read(): { ownerId: string | null; mode: PlanMode; state: PlanReminderState };
}
let source: PlanReminderSource | undefined;
export function registerPlanReminderSource(joined: PlanReminderSource): void {
  source = joined;
}

const operations = createSerialQueue();
let latest = 0;

async function cancelPlanned(kept: readonly string[] = []): Promise<void> {
  const ids = await listPlannedNotifications();
  const gone = ids.filter((id) => id.startsWith(ID_PREFIX) && !kept.includes(id));
  await Promise.allSettled(gone.map(cancelNotification));
}

const ASKING = ["cbtiDiary", "cbtiGapRecall"];

/** What still stands in the phone's list speaks of another day, or asks for a night that is written down. */
async function dismissOutdated(today: string, recorded: readonly string[]): Promise<void> {
  for (const { id, data } of await listShownNotifications()) {
    const [kind, date] = [asText(data.kind) ?? "", asText(data.date) ?? today];
    const isDone = ASKING.includes(kind) && recorded.includes(date);
    if (data.action === "cbti" && (date < today || isDone)) await dismissNotification(id).catch(() => undefined);
  }
}

/** What the reminders are built from; null when there must be none. */
function readPlan(user: ApiUserSession) {
  const { ownerId, mode, state } = source?.read() ?? {};
  const { plan, consent } = state?.current ?? {};
  if (!state || !mode || !plan || mode.level === "off" || ownerId !== user.userId) return null;
  return consent?.withdrawnAt || consent?.needsReconsent ? null : { mode, state, plan };
}

const fingerprintNow = () => {
  const { state, ownerId } = source?.read() ?? {};
  return state ? planNotificationFingerprint(state, ownerId ?? null) : "";
};

/** What the phone was last given, by id: it need not have the same again at each look into the app. */
const given = new Map<string, string>();

async function planOne(
  { id, at, title, body, data }: PlanNotification,
  scope: { planId: string; cycleId: unknown },
  standing: readonly string[],
): Promise<boolean> {
  const reminder = {
    ...{ id, title, body, channel: PLAN_CHANNEL, when: { at } },
    data: { ...data, ...scope, expiresAt: at + VALID_MS },
  };
  const text = JSON.stringify(reminder);
  try {
    if (given.get(id) !== text || !standing.includes(id)) await planNotification(reminder);
    given.set(id, text);
    return true;
  } catch (failure) {
    log.warn("schedule failed", data.kind, failure);
    return false;
  }
}

/** The nights that need no diary any more: one that was written down is done, though the server may not have it yet. */
function recordedNights({ diary, nightFacts }: PlanReminderState, isByDevice: boolean): string[] {
  const counted = isByDevice ? nightFacts.filter(({ state }) => state === "included") : [];
  return [...diary, ...counted].map(({ nightDate }) => nightDate);
}

/** Whose sleep the phone watches is in bed already. */
const ringsBesideSleeper = ({ kind, at }: PlanNotification, now: number): boolean =>
  kind === "cbtiBedtime" && isNightWatched() && tonightsDay(at) === tonightsDay(now);

/** Plans what the plan asks for now, over what stands already. Answers the reminders, or null when a newer call took over. */
async function planReminders(now: number, isSuperseded: () => boolean): Promise<PlanNotification[] | null> {
  const user = await captureApiUserSession();
  if (!user || !source) return [];
  await Promise.all([source.load(user), willKeepQuiet()]);
  if (!(await loadNotificationPrefs()).cbtiPlan) return [];
  await ensureAndroidCbtiNotificationChannels();
  const found = (await mayNotify()) ? readPlan(user) : null;
  if (!found) return [];
  const { mode, state, plan } = found;
  const fingerprint = fingerprintNow();
  const isByDevice = (plan.factPolicyVersion ?? 1) >= 2;
  const recorded = recordedNights(state, isByDevice);
  const scope = { planId: plan.planId, cycleId: plan.cycleId ?? null };
  const standing = await listPlannedNotifications();
  const planned: PlanNotification[] = [];
  for (const reminder of buildPlanNotifications({
    ...{ mode, now, startDate: plan.startDate, pausedDaysTotal: plan.pausedDaysTotal ?? 0 },
    ...{ activeSinceDay: plan.activeSinceDay, isiBaseline: plan.isiBaseline, essBaseline: plan.essBaseline },
    // A device that isn't proved records nothing for the plan.
    ...{ diaryNightDates: recorded, deviceManaged: isByDevice && state.nightFacts.at(-1)?.mode === "device" },
    worryTime: state.ui.worryTime,
  })) {
    if (reminder.at < quietUntil() || ringsBesideSleeper(reminder, now)) continue;
    if (!(await isApiUserSessionCurrent(user)) || isSuperseded() || fingerprintNow() !== fingerprint) return null;
    if (await planOne(reminder, scope, standing)) planned.push(reminder);
  }
  await dismissOutdated(localClock(now).date, recorded);
  return planned;
}

/** What no longer fits goes last: an app that is killed meanwhile leaves no silence. */
async function reschedule(now: number, isSuperseded: () => boolean): Promise<number> {
  const planned = isSuperseded() ? null : await planReminders(now, isSuperseded);
  if (!planned || isSuperseded()) return 0;
  const today = localClock(now).date;
  setPlanNotificationCountForToday(today, planned.filter(({ at }) => localClock(at).date === today).length);
  await cancelPlanned(planned.map(({ id }) => id));
  return planned.length;
}

/** Replaces the plan's reminders; answers how many there are now. A newer call ends an older one. */
export function reschedulePlanNotifications(now = Date.now()): Promise<number> {
  latest += 1;
  const mine = latest;
  return operations.run(() => reschedule(now, () => mine !== latest));
}

/** Removes every reminder of the plan, planned or shown. */
export function clearCbtiNotifications(): Promise<void> {
  latest += 1;
  return operations.run(async () => {
    setPlanNotificationCountForToday(localClock().date, 0);
    await cancelPlanned();
    const shown = (await listShownNotifications()).filter(
      ({ id, data }) =>
        id.startsWith(ID_PREFIX) || data.action === "cbti" || asText(data.type)?.startsWith(ID_PREFIX) === true,
    );
    await Promise.allSettled(shown.map(({ id }) => dismissNotification(id)));
  });
}
