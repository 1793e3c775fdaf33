/*
 * Keeps a short log of named steps for the account that is in use, in key-value storage. An event
 * is first cut down to words from the fixed lists above, then added to the list of its owner.
 * Without a scope there is no owner to file it under, and nothing is written.
 */
import { asListOf, asRecord, asText } from "@/core/read";
import { createStoredFamily } from "@/core/storedFamily";
import { getSleepInsightScope } from "@/features/user/account/insightScope";
import { kv } from "@/platform/kv";

const COARSE_STATES = [
  ...["complete", "fragment", "self_report", "missing", "history", "historical", "waiting", "ready", "no_record"],
  ...["historical_only", "device_fragment", "recent", "current", "latest", "pending", "active", "awaiting_data"],
  ...["paused_by_plan", "completed", "abandoned", "done", "missed", "not_applicable"],
  ...["helpful", "already_doing", "not_today", "not_suitable", "other"],
];
const ORIGINS = ["home", "report", "history", "notification", "morning_checkin", "detail"];
const CHANNELS = [
  ...["local", "rule", "ai", "experiment", "chat", "companion_plan", "meditation", "sound_player", "sleep_monitor"],
  ...["morning_checkin", "expert_consultation", "report"],
];
const MOST_EVENTS = 40;

interface AdviceAnalyticsEvent {
  name: string;
  coarseState?: string;
  origin?: string;
  channel?: string;
}
type LoggedEvent = AdviceAnalyticsEvent & { at: string };

/**
 * Checks just the name and the time, which an event can't do without; the optional words are
 * passed on as they were stored.
 */
function readEvent(stored: unknown): LoggedEvent | undefined {
  const record = asRecord(stored);
  return asText(record?.name) && asText(record?.at) ? (record as unknown as LoggedEvent) : undefined;
}

const logs = createStoredFamily<LoggedEvent[]>({
  prefix: "@velmo_advice_analytics:v2:",
  follows: "account",
  storage: kv,
  empty: () => [],
  decode: (stored) => asListOf(stored, readEvent),
});

/** Coarse steps through advice and report. They never leave the phone, and hold no figure and no text. */
export function logAdviceAnalytics({ name, coarseState = "", origin = "", channel = "" }: AdviceAnalyticsEvent): void {
  const scope = getSleepInsightScope();
  if (!scope) return;
  // A word that is not in its list leaves the key out altogether, because spreading false adds
  // nothing.
  const event: LoggedEvent = {
    name,
    at: new Date().toISOString(),
    ...(COARSE_STATES.includes(coarseState) && { coarseState }),
    ...(ORIGINS.includes(origin) && { origin }),
    ...(CHANNELS.includes(channel) && { channel }),
  };
  // The newest event stands last, so the slice drops from the front: with 40 held, the 41st pushes
  // out the oldest. The write is not awaited, and the caller goes on at once.
  void logs(encodeURIComponent(scope.ownerKey)).change((events) => [...events, event].slice(-MOST_EVENTS));
}
