/*
 * Picks one main advice for a night, and at times a second, by adding up points from a fixed table
 * of rules. scoreAdviceLevers first lets pressing findings and thin data settle the matter with a
 * single advice. Otherwise aggregateScores runs the rules over the reasoning pack, and the sums
 * are filtered by what the week's nights and the plan mode allow, then sorted. The pack gives the
 * reasons and the nights decide what may be advised, so both must belong to the same user and
 * night.
 */
import type { SleepNight } from "@/features/nights/sleep/types";
import { planBlocksNow } from "@/features/user/planMode/planMode";
import { getHomeAdviceKnowledgeEntry, LEAST_NIGHTS } from "./entries";
import { tellsSleep, valuesOf, weekUntil } from "./figures";
import { buildContext, isUrgent, listSafeHomeAdviceCandidates, resolveHomeAdviceFromContext } from "./selection";
import type { AdviceLeverScore, AdviceLeverSelection, AdviceReasoningPack } from "./types";

interface AdviceLeverRule {
  id: string;
  adviceId: string;
  score: number;
  matches(pack: AdviceReasoningPack): boolean;
  because: string;
}

/**
 * A rule with at least this many points replaces the reason left by an earlier rule for the same
 * advice; a weaker one adds its points and leaves the reason alone.
 */
const STRONG = 30;
const driver = ({ duration }: AdviceReasoningPack) => duration?.primaryDriver;
const isCatchingUp = ({ regularity }: AdviceReasoningPack) => regularity.pattern === "weekday_short_weekend_catchup";
/**
 * Makes a matcher that holds when one of the hints contains one of the words as a substring.
 */
const hints =
  (...words: string[]) =>
  ({ context }: AdviceReasoningPack) =>
    context.correlationHints.some((hint) => words.some((word) => hint.includes(word)));

/** What the data say for each advice. The order decides which reason is told. */
const RULES: readonly AdviceLeverRule[] = [
  {
    id: "ATTR_LATENCY",
    adviceId: "reduce-evening-screen",
    score: 40,
    matches: (pack) => driver(pack) === "latency",
    because: "可比记录显示入睡用时增加，可以尝试减少晚间刺激并继续观察。",
  },
  {
    id: "ATTR_WAKE",
    adviceId: "lower-pre-sleep-arousal",
    score: 35,
    matches: (pack) => driver(pack) === "wake",
    because: "记录同时出现夜间清醒时间增加，可留意睡前是否紧绷。",
  },
  {
    id: "ATTR_EARLY_WAKE",
    adviceId: "stabilize-bedtime",
    score: 30,
    matches: (pack) => driver(pack) === "early_wake",
    because: "起床提前贡献了时长缺口，先稳住起床锚和上床窗口。",
  },
  {
    id: "PAT_WEEKDAY_CATCHUP",
    adviceId: "morning-light-anchor",
    score: 35,
    matches: isCatchingUp,
    because: "同源记录的周间睡眠较短，周末较长。可以尝试固定起床后的光照时点。",
  },
  {
    id: "PAT_WEEKDAY_CATCHUP_BED",
    adviceId: "stabilize-bedtime",
    score: 25,
    matches: isCatchingUp,
    because: "工作日与周末差距大，先缩小节律波动。",
  },
  {
    id: "CTX_LONG_NAP",
    adviceId: "shorten-long-nap",
    score: 45,
    // An unknown nap length counts as 0 and so fails. The second condition also lets a night
    // through whose driver is "wake": 20 minutes of latency against 40 of waking is a share of
    // 0.33, yet 20 is over the 15 asked for here.
    matches: (pack) =>
      (pack.context.averageNapMinutes ?? 0) > 30 &&
      (driver(pack) === "latency" || (pack.duration?.latencyContributionMin ?? 0) >= 15),
    because: "近期午睡偏长且入睡偏慢，先试缩短午睡。",
  },
  {
    id: "CTX_CAFFEINE",
    adviceId: "caffeine-cutoff",
    score: 70,
    // Caffeine alone is not enough; falling asleep must be the focus or the driver. Its 70 points
    // then beat the 40 + 25 = 65 that the screen advice gets from ATTR_LATENCY and FOCUS_LATENCY.
    matches: (pack) =>
      pack.context.reportedCaffeineAfter14 && (pack.focusKey === "latency" || driver(pack) === "latency"),
    because: "你记录了下午或晚间咖啡因摄入，可先提前截止时间观察。",
  },
  {
    id: "CTX_STRESS",
    adviceId: "lower-pre-sleep-arousal",
    score: 30,
    matches: ({ context }) => context.stressStreakNights >= 3,
    because: "你连续几晚压力偏高，今晚先 5 分钟呼吸再谈早睡。",
  },
  {
    id: "CTX_LATE_SCREEN",
    adviceId: "reduce-evening-screen",
    score: 20,
    matches: ({ context }) => context.lateScreenLikely,
    because: "入睡偏慢且昨晚睡得偏晚，先减睡前屏幕刺激。",
  },
  {
    id: "CTX_CORR_STORY",
    adviceId: "lower-pre-sleep-arousal",
    score: 15,
    matches: hints("睡前故事"),
    because: "你有「睡前故事」的个人正相关线索，今晚可先保留放松，再观察入睡。",
  },
  {
    id: "CTX_CORR_MEDITATION",
    adviceId: "lower-pre-sleep-arousal",
    score: 18,
    matches: hints("冥想", "放松"),
    because: "冥想/放松与你的睡眠体验有正相关，今晚可继续这一习惯。",
  },
  {
    id: "CTX_CHAT_STRESS",
    adviceId: "lower-pre-sleep-arousal",
    score: 22,
    // Two hints from the chat suffice by themselves, while a single one needs a streak of three
    // nights. In that case CTX_STRESS matches too, and the advice gets 30 + 22 = 52.
    matches: ({ context: { chatStressHints: told, stressStreakNights: streak } }) =>
      told.length >= 2 || (streak >= 3 && told.length >= 1),
    because: "你近几晚在Velmo对话里提到压力，今晚先 5 分钟呼吸再谈早睡。",
  },
  {
    id: "FOCUS_DURATION",
    adviceId: "protect-sleep-opportunity",
    score: 20,
    matches: ({ focusKey }) => focusKey === "duration",
    because: "近窗平均睡眠偏短，先增加睡眠机会。",
  },
  {
    id: "FOCUS_REGULARITY",
    adviceId: "stabilize-bedtime",
    score: 25,
    matches: ({ focusKey }) => focusKey === "regularity",
    because: "上床时间波动是主要问题，先稳定窗口。",
  },
  {
    id: "FOCUS_LATENCY",
    adviceId: "reduce-evening-screen",
    score: 25,
    matches: ({ focusKey }) => focusKey === "latency",
    because: "入睡用时偏长，先减睡前光照与信息刺激。",
  },
];

const leverOf = (adviceId: string) => getHomeAdviceKnowledgeEntry(adviceId)?.lever ?? "";
const priorityOf = ({ adviceId }: AdviceLeverScore) => getHomeAdviceKnowledgeEntry(adviceId)?.priority ?? 0;

function aggregateScores(pack: AdviceReasoningPack): AdviceLeverScore[] {
  const scores = new Map<string, AdviceLeverScore>();
  // Points for the same advice add up in table order. With driver "wake", a stress streak of 3 and
  // a meditation hint, lower-pre-sleep-arousal gets 35 + 30 + 18 = 83; the stress rule takes over
  // the reason, and the hint with its 18 doesn't.
  for (const { id, adviceId, score, because, matches } of RULES) {
    if (!matches(pack)) continue;
    const known = scores.get(adviceId);
    scores.set(adviceId, {
      adviceId,
      lever: leverOf(adviceId),
      score: (known?.score ?? 0) + score,
      because: known && score < STRONG ? known.because : because,
      scoreBreakdown: [...(known?.scoreBreakdown ?? []), { rule: id, delta: score }],
    });
  }
  return [...scores.values()];
}

function only(adviceId: string, score: number, because: string, rule: string): AdviceLeverSelection {
  const primary = { adviceId, lever: leverOf(adviceId), score, because, scoreBreakdown: [{ rule, delta: score }] };
  return { primary, alternates: [], selectionMode: "rule" };
}

/**
 * The score here is the sum over the rules. A reason about the "近窗" continues the summary after a
 * comma; another one gets it as a sentence of its own below 35 points, and from 35 on the reason
 * stands alone.
 */
function withSummary({ score, because, ...rest }: AdviceLeverScore, summary: string | undefined): AdviceLeverScore {
  const joint = because.includes("近窗") ? "，" : score < 35 ? "。" : "";
  return { ...rest, score, because: summary && joint ? `${summary}${joint}${because}` : because };
}

/** "先 5 分钟呼吸再谈早睡" is no promise for who must not go to bed earlier. */
const withoutEarlyBed = <T extends AdviceLeverScore>(score: T): T => ({
  ...score,
  because: score.because.replace("再谈早睡", ""),
});

/** The advice for the night, and at most one other that the data speak for. */
export function scoreAdviceLevers(pack: AdviceReasoningPack, nights: readonly SleepNight[]): AdviceLeverSelection {
  const week = weekUntil(nights, pack.nightDate);
  const [safest] = listSafeHomeAdviceCandidates(week);
  // Checked by id ahead of isUrgent, so that this finding is told in the fixed words below and not
  // with the advice's own reason.
  if (safest?.id === "breathing-risk-follow-up") {
    return only(safest.id, 100, "设备记录到重复可疑呼吸事件，优先保留记录并咨询专业人员。", "SAFETY_BREATH");
  }
  if (safest && isUrgent(safest)) return only(safest.id, 100, safest.reason, "SAFETY_SHORT_NIGHTS");
  // Comes after the urgent cases, so a lack of records can't hide them.
  if (week.filter(tellsSleep).length < LEAST_NIGHTS) {
    return only("collect-three-nights", 95, "有效记录不足三晚，先补齐数据再判断个人趋势。", "DATA_QUALITY");
  }
  const mustNotHurry = planBlocksNow("earlyBedAdvice") || buildContext(week).liesAwake;
  // Filtering before sorting keeps an advice that doesn't apply from taking the first or second
  // place. Equal sums go to the higher priority in the knowledge base.
  const [primary, ...others] = aggregateScores(pack)
    .filter(({ adviceId }) => resolveHomeAdviceFromContext(adviceId, week) !== null)
    .map((score) => (mustNotHurry ? withoutEarlyBed(score) : score))
    .sort((a, b) => b.score - a.score || priorityOf(b) - priorityOf(a));
  const summary = pack.duration?.summaryLine;
  // Reached when no rule matched, or when each advice that scored was filtered out.
  if (!primary) {
    // A check-in alone holds no figures that could speak for anything.
    const isMeasured = valuesOf(week, "duration").length > 0;
    const because = summary || (isMeasured ? "基于你的近窗睡眠数据选出这一步。" : "先从这一步试起。");
    return only(safest?.id ?? "morning-light-anchor", 10, because, "FALLBACK");
  }
  return { primary: withSummary(primary, summary), alternates: others.slice(0, 1), selectionMode: "rule" };
}
