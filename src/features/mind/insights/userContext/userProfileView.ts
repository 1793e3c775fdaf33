/*
 * Builds the page on which users see what is known of them. Two streams meet in
 * `projectUserProfileSnapshot`: the cards come directly from the fact ledger, sorted into groups
 * by source, key and domain, while the identity, the sleep summary and the assertions come from a
 * finished snapshot. The ledger therefore has to be loaded before the projection runs, since it is
 * read synchronously.
 */
import { DAY_MS } from "@/core/time";
import { filterActiveFacts } from "@/features/mind/memory/facts/factFilters";
import { queryUserFacts } from "@/features/mind/memory/facts/ledgerState";
import type { FactDomain, UserFact, UserFactSource } from "@/features/mind/memory/facts/types";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { formatStageMinutes } from "@/features/nights/sleepWording/format";
import { scoreText } from "@/features/nights/sleepWording/nightLead";
import { nightName } from "@/features/nights/sleepWording/nightName";
import { LATE_CAFFEINE, tellLength } from "./contextTexts";
import type { ContextAssertion, UserContextSnapshot } from "./types";

/**
 * The order here is the order on the page. The ids are also the source of `ProfileSourceGroupId`,
 * so a new group only has to be added here to be known to the types.
 */
const PROFILE_SOURCE_GROUPS = [
  { id: "questionnaire", title: "睡眠小问卷", caption: "你填过的困扰、偏好与基本信息" },
  { id: "checkin", title: "晨间打卡", caption: "午睡、咖啡因、晨起感受与标签" },
  { id: "chat", title: "Velmo对话", caption: "你让我记住的、聊天里提到的事" },
  { id: "profile", title: "个人资料", caption: "昵称、身体数据等你自己填写的信息" },
  { id: "insight", title: "Velmo分析", caption: "关联洞察与系统归纳（非原始设备行）" },
] as const;

export type ProfileSourceGroupId = (typeof PROFILE_SOURCE_GROUPS)[number]["id"];

export interface ProfileFactCard {
  factId: string;
  stableKey: string;
  displayText: string;
  sourceLabel: string;
  confidenceLabel: string;
  observedAt: string;
  aiEligible: boolean;
  domain: FactDomain;
}

export interface ProfileSourceGroup {
  id: ProfileSourceGroupId;
  title: string;
  caption: string;
  /** Newest first. */
  items: ProfileFactCard[];
}

/** What the companion knows of the user, told by where it came from. */
export interface UserProfileViewModel {
  /**
   * Counts the cards shown, not every active fact.
   */
  totalCount: number;
  /**
   * Null when there is neither a card nor an active fact.
   */
  lastUpdatedAt: string | null;
  nickname: string;
  personaCompleted: boolean;
  mainConcern?: string;
  sleepSummaryLines: string[];
  sourceGroups: ProfileSourceGroup[];
  assertions: ContextAssertion[];
}

/**
 * Used only when the source brings no label of its own. The full `Record` makes the compiler ask
 * for a label when a source type is added.
 */
const FACT_SOURCE_LABELS: Record<UserFactSource["type"], string> = {
  questionnaire: "睡眠小问卷",
  checkin: "晨间打卡",
  attribution: "天气归因",
  memory_explicit: "你让我记住的",
  memory_inferred: "对话提炼",
  chat_user: "睡前对话",
  chat_tool: "对话工具",
  user_edit: "个人资料",
  device: "设备同步",
  system_inferred: "Velmo分析",
};
const CONFIDENCE_LABELS = { high: "高可信", medium: "中等可信", low: "参考" };

/** Facts that are shown elsewhere, as the night that they describe. */
const PROFILE_HIDDEN_FACT_PREFIXES = ["sleep.last_night.", "vitals.night.", "constraint.sleep.subjective_estimated"];
const RECENT_BEHAVIOR_WINDOW_MS = 14 * DAY_MS;

/**
 * Undefined means that the fact is shown in no group.
 */
type GroupId = ProfileSourceGroupId | undefined;

/**
 * User edits, devices and system conclusions are absent because `sourceGroupForFact` decides on
 * them before it looks here.
 */
const GROUP_OF_SOURCE: Partial<Record<UserFactSource["type"], GroupId>> = {
  questionnaire: "questionnaire",
  checkin: "checkin",
  attribution: "checkin",
  memory_explicit: "chat",
  memory_inferred: "chat",
  chat_user: "chat",
  chat_tool: "chat",
};

/** The groups of what the app concluded by itself. */
const GROUP_OF_DOMAIN: Record<FactDomain, GroupId> = {
  commitment: "chat",
  episode: "chat",
  relationship: "chat",
  concern: "questionnaire",
  identity: "questionnaire",
  preference: "questionnaire",
  behavior: "checkin",
  constraint: undefined,
  sleep: "insight",
  vitals: "insight",
  pattern: "insight",
};

/**
 * The checks go from the special to the general, and the first that fits decides. Hidden prefixes
 * come first, so such a fact stays off the page whatever its source.
 */
export function sourceGroupForFact({ key, source, domain }: UserFact): GroupId {
  const isHidden = PROFILE_HIDDEN_FACT_PREFIXES.some((prefix) => key.startsWith(prefix));
  if (isHidden || source.type === "device") return undefined;
  // An edit counts as personal data only when it refers to the profile; other edits join the
  // questionnaire.
  if (source.type === "user_edit") return source.refType === "profile" ? "profile" : "questionnaire";
  if (source.type !== "system_inferred") return GROUP_OF_SOURCE[source.type];
  // Both key checks must come before the domain. By domain alone a `preference` fact would go to
  // the questionnaire and a `behavior` fact to the check-ins.
  if (key.startsWith("preference.memory")) return "chat";
  return key.startsWith("behavior.stress.mention") ? "insight" : GROUP_OF_DOMAIN[domain];
}

/** What was said of one night is of interest for two weeks; the rest always is. */
const isRecentBehaviorFact = ({ domain, stableKey, observedAt }: UserFact, now: number): boolean =>
  domain !== "behavior" || !stableKey.includes("@") || now - Date.parse(observedAt) <= RECENT_BEHAVIOR_WINDOW_MS;

/**
 * A label on the source wins over the general one. `aiEligible` is passed on so that the page can
 * show the state of the switch.
 */
const factToCard = ({ id, stableKey, displayText, source, confidence, ...fact }: UserFact): ProfileFactCard => ({
  factId: id,
  stableKey,
  displayText,
  sourceLabel: source.label ?? FACT_SOURCE_LABELS[source.type],
  confidenceLabel: CONFIDENCE_LABELS[confidence],
  observedAt: fact.observedAt,
  aiEligible: fact.aiEligible,
  domain: fact.domain,
});

/**
 * Gives lines in a fixed order: the newest night, the weekly mean, behaviour, then at most two
 * correlations and two hints from the chat. With no data the list is empty.
 */
export function buildSleepSummaryLines({ sleep, behaviors }: UserContextSnapshot): string[] {
  const { lastNight, windows } = sleep;
  const { nights, avgDurationMin } = windows.d7;
  const { stress, nap, caffeine, correlations } = behaviors;
  const lines: string[] = [];
  if (lastNight) {
    const { nightDate, deepMinutes = 0, remMinutes = 0 } = lastNight;
    const night = nightName(nightDate, getLastNightDate());
    const score = scoreText(lastNight);
    lines.push(`${night}（${nightDate}）${score ? `评分 ${score}，` : ""}${tellLength(lastNight)}`);
    // The warning is about stages, so it needs a self-reported night that has some deep or REM
    // minutes. A check-in on a night measured by a device doesn't bring it up.
    const hasToldStages = lastNight.primarySource === "user_self_report" && deepMinutes + remMinutes > 0;
    if (hasToldStages) lines.push(`${night}数据含主观估算，阶段比例仅供参考`);
  }
  // A single night isn't called a mean, the same threshold as in the facts block.
  if (nights >= 2 && avgDurationMin) {
    lines.push(`近 7 晚均睡 ${formatStageMinutes(avgDurationMin)}（${nights} 晚有效）`);
  }
  if (stress.streakNights > 0) lines.push(`近 ${stress.streakNights} 晚有压力/低落信号`);
  // Leaves out a mean of 0 as well as null, so a week without naps gets no line.
  if (nap.avgMinutes7d) lines.push(`近 7 日午睡均值约 ${nap.avgMinutes7d} 分钟`);
  if (caffeine.reportedAfter14Recently) lines.push(LATE_CAFFEINE);
  lines.push(...correlations.slice(0, 2).map(({ headline }) => headline));
  return [...lines, ...stress.hints.slice(0, 2).map((hint) => `对话线索：${hint}`)];
}

/**
 * Compares the times as text, which finds the newest only while all are written in the same form,
 * such as ISO in UTC. An empty list gives null.
 */
const newest = (times: readonly string[]): string | null =>
  times.reduce<string | null>((latest, time) => (latest && latest > time ? latest : time), null);

/** Shows every fact that holds, also those that the user keeps from the AI: their switch must stay in reach. */
export function projectUserProfileSnapshot(snapshot: UserContextSnapshot): UserProfileViewModel {
  // Taken once, so that every filter below judges age and expiry by the same moment.
  const now = Date.now();
  const active = filterActiveFacts(queryUserFacts({}, now), now);
  // `active` is kept beside `shown`, because the date of the last update may still need the facts
  // that get no card.
  const shown = active.filter((fact) => isRecentBehaviorFact(fact, now));
  // A fact without a group matches no id and drops out here. Each remaining group is sorted by
  // parsed time, newest first, and groups without cards are removed at the end.
  const sourceGroups = PROFILE_SOURCE_GROUPS.map((group) => ({
    ...group,
    items: shown
      .filter((fact) => sourceGroupForFact(fact) === group.id)
      .map(factToCard)
      .sort((a, b) => Date.parse(b.observedAt) - Date.parse(a.observedAt)),
  })).filter(({ items }) => items.length);
  // The total and the last update are taken from these cards, so they agree with what is on the
  // page. Only when there are none does the update fall back to when the active facts were
  // recorded.
  const cards = sourceGroups.flatMap(({ items }) => items);
  const { nickname, personaCompleted, mainConcern } = snapshot.identity;
  return {
    totalCount: cards.length,
    lastUpdatedAt: newest(
      cards.length ? cards.map(({ observedAt }) => observedAt) : active.map(({ recordedAt }) => recordedAt),
    ),
    nickname,
    personaCompleted,
    mainConcern,
    sleepSummaryLines: buildSleepSummaryLines(snapshot),
    sourceGroups,
    assertions: snapshot.assertions,
  };
}
