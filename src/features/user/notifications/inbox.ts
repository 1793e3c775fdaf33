import { isVisibleNightSchoolNotification } from "@/core/nightSchoolEntry";
import { asFlag, asListOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { listShownNotifications, subscribeNotifications } from "@/platform/notifications";
import type { ShownNotification } from "@/platform/notifications.types";
import { subscribeTappedNotifications } from "./taps";

/** A notice that has arrived, kept to be read again. */
export interface InboxItem {
  id: string;
  /** The phone's name for it, which one that repeats always has. */
  sourceId: string;
  title: string;
  body: string;
  /** Where the notice leads. */
  action: string | null;
  /** ISO time. */
  createdAt: string;
  read: boolean;
}

const MOST_ITEMS = 50;
/** The same notice reaches the inbox when it comes, and again when it is tapped. */
const SAME_WITHIN_MS = 120_000;
const OTHER = "提醒";
/** What calls to a thing at its hour. Somebody who is reminded every day has one of these unread every day. */
const HOURLY = new Set(["cbti", "evening_bottle", "evening_companion", "morning_checkin", "gap_recall"]);

export const INBOX_ACTION_LABELS: Readonly<Record<string, string>> = {
  last_night: "昨夜故事",
  evening_bottle: "睡前仪式",
  bottle_echo: "漂流瓶回声",
  squad: "睡眠小队",
  morning_checkin: "晨间打卡",
  report_chapter: "报告更新",
  evening_companion: "睡前报告",
  gap_recall: "连载召回",
  experiment_done: "实验完成",
  portrait_unlock: "周肖像",
  trend_inflection: "趋势拐点",
  night_school_open: "夜校开课",
  night_school_prophecy: "Velmo预言",
  night_school_nudge: "夜校催场",
};
export const inboxActionLabel = (action: string | null): string =>
  (action !== null && Object.hasOwn(INBOX_ACTION_LABELS, action) && INBOX_ACTION_LABELS[action]) || OTHER;

const visible = (items: readonly InboxItem[]) => items.filter(({ action }) => isVisibleNightSchoolNotification(action));

function readItem(stored: unknown): InboxItem | undefined {
  const record = asRecord(stored);
  const [id, title] = [asText(record?.id), asText(record?.title)];
  if (id === undefined || title === undefined) return undefined;
  return {
    id,
    title,
    sourceId: asText(record?.sourceId) ?? id,
    body: asText(record?.body) ?? "",
    action: asText(record?.action) ?? null,
    createdAt: asText(record?.createdAt) ?? "",
    read: asFlag(record?.read) ?? false,
  };
}

/** Newest first. */
export const inbox = createStoredState<readonly InboxItem[]>({
  key: "@velmo_notification_inbox",
  storage: kv,
  follows: "account",
  empty: () => [],
  decode: (stored) => asListOf(stored, readItem)?.slice(0, MOST_ITEMS),
});

interface Notice {
  identifier?: string | null;
  title?: string | null;
  body?: string | null;
  data?: Record<string, unknown> | null;
  date?: Date | number | string | null;
}

export function inboxItemFromNotification({ identifier, title, body, data, date }: Notice): InboxItem {
  const at = new Date(date || Date.now());
  const createdAt = (Number.isNaN(at.getTime()) ? new Date() : at).toISOString();
  const sourceId = identifier || `notice:${createdAt}`;
  return {
    id: `${sourceId}:${createdAt}`,
    sourceId,
    title: title?.trim() || "Velmo提醒",
    body: body?.trim() ?? "",
    action: asText(data?.action) ?? null,
    createdAt,
    read: false,
  };
}

export function mergeInboxItem(items: readonly InboxItem[], item: InboxItem): readonly InboxItem[] {
  const isKnown = items.some(
    ({ id, sourceId, createdAt }) =>
      id === item.id ||
      (sourceId === item.sourceId && Math.abs(Date.parse(createdAt) - Date.parse(item.createdAt)) < SAME_WITHIN_MS),
  );
  return isKnown ? items : [item, ...items].slice(0, MOST_ITEMS);
}

export const markInboxItemsRead = (items: readonly InboxItem[]): readonly InboxItem[] =>
  hasUnreadInboxItems(items) ? items.map((item) => ({ ...item, read: true })) : items;
export const hasUnreadInboxItems = (items: readonly InboxItem[]): boolean => items.some(({ read }) => !read);

/** What comes every day in the same words stands there once, as it came last. */
export const withoutRepeats = (items: readonly InboxItem[]): readonly InboxItem[] =>
  items.filter(
    ({ sourceId, body }, index) =>
      items.findIndex((same) => same.sourceId === sourceId && same.body === body) === index,
  );
export const getInboxItems = (): readonly InboxItem[] => visible(inbox.get());
export const loadInbox = async (): Promise<readonly InboxItem[]> => visible(await inbox.load());
export const hasUnreadInbox = (): boolean => hasUnreadInboxItems(getInboxItems());
/** Whether an unread notice still says something, and not only what called to bed yesterday. */
export const hasUnreadNews = (): boolean =>
  getInboxItems().some(({ read, action }) => !read && !HOURLY.has(action ?? ""));
export const subscribeInbox = (listener: () => void): (() => void) => inbox.subscribe(() => listener());
export const resetInboxMemory = (): void => inbox.forget();

export async function ingestInboxItem(item: InboxItem): Promise<boolean> {
  let isNew = false;
  await inbox.change((items) => {
    const next = mergeInboxItem(items, item);
    isNew = next !== items;
    return next;
  });
  return isNew;
}

export async function markInboxRead(): Promise<void> {
  await inbox.change(markInboxItemsRead);
}

function capture({ id, title, body, data, arrivedAt }: ShownNotification): void {
  const item = inboxItemFromNotification({ identifier: id, title, body, data, date: arrivedAt });
  if (isVisibleNightSchoolNotification(item.action)) void ingestInboxItem(item);
}

/** What came while the app was away and still stands in the phone's list, the oldest first. */
export async function captureShownNotifications(): Promise<void> {
  const shown = await listShownNotifications();
  for (const notification of [...shown].sort((a, b) => a.arrivedAt - b.arrivedAt)) capture(notification);
}

let isCapturing = false;

/** Keeps every notice that the app sees arrive. */
export function startInboxCapture(): Promise<void> {
  if (!isCapturing) {
    isCapturing = true;
    subscribeNotifications(capture);
    subscribeTappedNotifications(capture);
  }
  return captureShownNotifications();
}
