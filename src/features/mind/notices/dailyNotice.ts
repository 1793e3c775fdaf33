import { quietUntil, willKeepQuiet } from "@/core/quiet";
import type { LocalNotificationRequest, NotificationKind } from "@/features/user/notifications/types";
import { momentOn, nextDateOf, type TimeOfDay } from "./times";
import type { NoticeCopy } from "./wording";

/** Plans one notice; null when there is no room for it, or its user has left. */
export type Plan = (kind: NotificationKind, request: LocalNotificationRequest) => Promise<string | null>;

export interface DailyNotice {
  kind: NotificationKind;
  id: string;
  time: TimeOfDay;
  /** The words of every day. */
  lasting: NoticeCopy;
  /** Words in their place, the next time only; null for silence on that day. */
  next?: NoticeCopy | null;
  data: { action: string };
  channelId: string;
}

const WEEKDAYS = [1, 2, 3, 4, 5, 6, 7];
const idOnWeekday = (id: string, weekday: number) => `${id}_${weekday}`;
const idOfNext = (id: string) => `${id}_next`;

/** All ids under which a daily notice may be planned. */
export const dailyIds = (id: string): string[] => [
  id,
  idOfNext(id),
  ...WEEKDAYS.map((weekday) => idOnWeekday(id, weekday)),
];

/**
 * A phone repeats a notice with the words it was given, and can't leave out a day. So a day with words of its own is left
 * out of the week, and has a notice for itself; one that falls into the quiet after an alarm has none. Answers the ids that
 * are planned now.
 */
export async function planDaily(notice: DailyNotice, plan: Plan, now = Date.now()): Promise<string[]> {
  const { kind, id, time, lasting, data, channelId } = notice;
  const put = (identifier: string, copy: NoticeCopy, trigger: LocalNotificationRequest["trigger"]) =>
    plan(kind, { identifier, content: { ...copy, data, channelId }, trigger });
  const date = nextDateOf(time, now);
  const at = momentOn(date, time);
  const next = (await willKeepQuiet()) && at < quietUntil() ? null : notice.next;
  if (next === undefined || next?.body === lasting.body)
    return [await put(id, lasting, time)].filter((planned) => planned !== null);
  const left = new Date(at).getDay() + 1;
  const planned = await Promise.all([
    ...WEEKDAYS.filter((weekday) => weekday !== left).map((weekday) =>
      put(idOnWeekday(id, weekday), lasting, { ...time, weekday }),
    ),
    next && put(idOfNext(id), next, { at }),
  ]);
  return planned.filter((found) => found !== null);
}
