/*
 * Composes the two messages around a dream: the one at departure, from the mission alone, and the
 * finished letter, from the report and the mission it belongs to. Both build a list of lines and
 * join them, with optional lines passing through apart(), which drops the missing ones. Both take
 * the user's bedtime words from typedClosing, so they agree on when to quote them.
 */
import { wishedFor } from "@/features/mind/ai/wishPlace";
import { formatRevealTime } from "./revealTimes";
import { standinMissions } from "./standinStore";
import { getRiskLabel } from "./standinTables";
import type { StandinMission, StandinReport } from "./types";

/** What the user himself left for Velmo to answer; what she was given along for other dreams he never said. */
export const typedClosing = ({ source, linkedDreamId, bedtimeClosing = "" }: StandinMission): string | undefined =>
  (source === "user" && !linkedDreamId && bedtimeClosing.trim()) || undefined;

/**
 * Sources not listed here give undefined, and their line is left out.
 */
const ORIGINS: Partial<Record<StandinMission["source"], string>> = {
  story: "📖 枕边连载 · Velmo替你续写故事悬念",
  completion: "📝 委托补完 · 替你把未竟的梦续上",
};

/** The lines, each with an empty one before it. */
const apart = (lines: readonly (string | false | undefined)[]) =>
  lines.filter((line) => typeof line === "string" && line !== "").flatMap((line) => ["", line as string]);

/** The whole letter as one text. */
export function formatStandinReportMessage(letter: StandinReport): string {
  // The mission may no longer be found. The letter's own flags then serve, and the lines on the
  // closing and the origin are left out.
  const mission = standinMissions.get().find(({ id }) => id === letter.missionId);
  const closing = mission && typedClosing(mission);
  const { isRareEvent, isAutonomous } = mission ?? letter;
  return [
    `🫳 ${letter.title}`,
    "",
    ...letter.acts.map((act, index) => `【第${"一二三"[index]}幕】${act}`),
    "",
    `Velmo对你说：${letter.standinMessage}`,
    "",
    `可带走：${letter.item}`,
    `关键词：${letter.keywords.join(" · ")}`,
    `情绪基调：${letter.mood}`,
    "",
    `若你本人去：${letter.contrastNote}`,
    ...apart([
      closing && `回应你睡前那句：${closing}`,
      mission && ORIGINS[mission.source],
      letter.dreamDebtNote,
      isRareEvent && "✨ 今夜梦里有一点奇遇",
      mission?.source === "lazy_bed"
        ? "🛏️ 赖床加成 · 多躺一会儿，梦也多了一集"
        : isAutonomous && "🌙 Velmo续梦 · 你没吩咐，她替你接着走了",
      letter.gardenSeedName && `还带回一粒${letter.gardenSeedName}，已放进花园种袋。`,
    ]),
  ].join("\n");
}

/**
 * The source is asked before the flag, because a lazy-bed episode is also marked autonomous and
 * would otherwise get the general line.
 */
function whyGone({ source, isAutonomous }: StandinMission): string | undefined {
  if (source === "story") return "（枕边连载 · 故事里的悬念，Velmo替你入梦续写）";
  if (source === "lazy_bed") return "（赖床加成 · 你多躺了一会儿，Velmo替你在梦里多铺了一集）";
  return isAutonomous ? "（Velmo自己续了一集梦，你没吩咐，她替你接着走了）" : undefined;
}

/** What Velmo says when she leaves. */
export function buildDepartureMessage(mission: StandinMission): string {
  // Undefined for a blank closing, for one that the user didn't leave himself and for a mission
  // about a linked dream.
  const closing = typedClosing(mission);
  return [
    "🫳 Velmo已替你入梦",
    "",
    `今晚替你去：${wishedFor(mission.wish)}`,
    `入梦时的Velmo：${mission.personaLabel}`,
    `梦境风味：${getRiskLabel(mission.risk)}`,
    ...apart([
      whyGone(mission),
      mission.isContinuation && `连续剧 · 第 ${mission.seriesEpisode} 集`,
      closing && `睡前你说：${closing}`,
    ]),
    "",
    `预计 ${formatRevealTime(mission.revealAfter)} 回来讲给你听。`,
    "安心睡吧，Velmo替你走这一遭。",
  ].join("\n");
}
