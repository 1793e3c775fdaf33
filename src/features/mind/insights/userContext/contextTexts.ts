/*
 * Puts the structured picture into Chinese words, once as separate assertions with a confidence
 * and once as a block of lines for a prompt. Both tell the newest night through `tellLength`, so
 * they can't disagree on how long it was. Parts without data become empty strings or are never
 * added, which keeps empty headings out of the text.
 */
import { resolveHomeNightPresentation } from "@/features/nights/sleep/homeNight";
import { formatStageMinutes, tellLain } from "@/features/nights/sleepWording/format";
import type { ContextAssertion, ContextNightSummary, UserContextSnapshot } from "./types";

export const LATE_CAFFEINE = "近 7 晚有报告 14 点后摄入咖啡因";

/** How long the newest night was, as far as anybody knows. */
export const tellLength = (night: ContextNightSummary): string => {
  // Time that was only lain wins over the duration, because then the sleep itself is unknown.
  // Without it a missing duration is told as 0 minutes.
  const lain = tellLain(night);
  return lain ? `${lain}，睡了多久不知道` : `总睡 ${formatStageMinutes(night.durationMinutes ?? 0)}`;
};

/** What may be said of the user as it stands. */
export function buildAssertions({
  sleep: { lastNight },
  behaviors: { nap, caffeine, correlations },
}: Pick<UserContextSnapshot, "sleep" | "behaviors">): ContextAssertion[] {
  const assertions: ContextAssertion[] = [];
  if (lastNight) {
    const { nightDate, subjectiveEstimated } = lastNight;
    const { nightNoun } = resolveHomeNightPresentation(lastNight);
    assertions.push({
      id: `sleep-last-${nightDate}`,
      text: `${nightNoun}${tellLength(lastNight)}`,
      confidence: subjectiveEstimated ? "low" : "high",
    });
  }
  // Null means that nothing is known and says nothing, while 0 is an answer and becomes a sentence
  // of its own.
  if (nap.yesterdayMinutes !== null) {
    const text = nap.yesterdayMinutes > 0 ? `昨日午睡约 ${nap.yesterdayMinutes} 分钟` : "昨日没有午睡";
    assertions.push({ id: "nap-yesterday", text, confidence: "high" });
  }
  if (caffeine.reportedAfter14Recently) {
    assertions.push({ id: "caffeine-recent", text: LATE_CAFFEINE, confidence: "medium" });
  }
  // Only two correlations are told, and whatever confidence isn't "high" is lowered or raised to
  // "medium".
  for (const { headline, confidence } of correlations.slice(0, 2)) {
    const id = `corr-${headline.slice(0, 12)}`;
    assertions.push({ id, text: headline, confidence: confidence === "high" ? "high" : "medium" });
  }
  return assertions;
}

/**
 * The block is made without the assertions and, of course, without itself, so it can be built
 * before the snapshot is complete.
 */
type Told = Omit<UserContextSnapshot, "factsBlock" | "assertions">;

function behaviorParts({ stress, nap, caffeine, attributions }: Told["behaviors"]): string[] {
  // A mean nap of 0 is still told here, since only null leaves it out.
  return [
    stress.streakNights > 0 ? `压力信号连续 ${stress.streakNights} 晚` : "",
    nap.avgMinutes7d === null ? "" : `午睡均值约 ${nap.avgMinutes7d} 分/日`,
    caffeine.reportedAfter14Recently ? "近窗有 14 点后咖啡因" : "",
    attributions.length ? `标签：${attributions.slice(0, 4).join("、")}` : "",
  ].filter(Boolean);
}

function sleepLines({ lastNight, windows: { d7 } }: Told["sleep"]): string[] {
  const lines: string[] = [];
  if (lastNight) {
    const { score, subjectiveEstimated } = lastNight;
    const { factsHeading } = resolveHomeNightPresentation(lastNight);
    lines.push(
      `【${factsHeading}】${score ? `评分 ${score}，` : ""}${tellLength(lastNight)}`,
      subjectiveEstimated ? "数据质量：含主观估算" : "数据质量：设备/客观",
    );
  }
  // Two nights with a duration are the least that may be called a mean.
  if (d7.nights >= 2 && d7.avgDurationMin) {
    lines.push(`【近7晚】${d7.nights} 晚，均睡 ${formatStageMinutes(d7.avgDurationMin)}`);
  }
  return lines;
}

/** The picture as lines for a prompt, never longer than `budget`. */
export function buildFactsBlock(told: Told, budget: number): string {
  const { meta, identity, sleep, behaviors, preferences, activeCommitments } = told;
  const listed = (heading: string, texts: readonly string[]) =>
    texts.length ? `【${heading}】${texts.join("；")}` : "";
  // The order matters, because a block that is too long loses its end: identity and sleep come
  // first and survive longest, constraints are the first to go.
  const block = [
    "【用户上下文快照】",
    `scene: ${meta.scene}`,
    `【身份】称呼 ${identity.nickname}`,
    identity.mainConcern ? `主要困扰：${identity.mainConcern}` : "",
    identity.personaCompleted ? "问卷：已完成" : "问卷：未完成",
    ...sleepLines(sleep),
    listed("行为", behaviorParts(behaviors)),
    listed(
      "关联",
      behaviors.correlations.slice(0, 2).map(({ headline }) => headline),
    ),
    listed("对话线索", behaviors.stress.hints.slice(0, 2)),
    listed(
      "偏好",
      preferences.slice(0, 3).map(({ displayText }) => displayText),
    ),
    listed(
      "进行中",
      activeCommitments.map(({ label }) => label),
    ),
    listed("约束", sleep.constraints),
  ]
    .filter(Boolean)
    .join("\n");
  // The ellipsis counts too: a budget of 2000 keeps 1999 characters and adds one. `budget` must be
  // at least 1, or the slice would count from the end.
  return block.length > budget ? `${block.slice(0, budget - 1)}…` : block;
}
