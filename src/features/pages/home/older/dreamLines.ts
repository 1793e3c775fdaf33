/*
 * Chooses the subtitle and the action label for two dream cards. Each function goes from the most
 * specific news to a standing offer, so a card has something to say even for a user without any
 * dreams, and both return the same pair of lines.
 */
import { cutText } from "@/core/cutText";
import type { DreamInterpretProfile } from "@/features/mind/dreams/interpret/types";
import { formatRevealTime } from "@/features/mind/dreams/proxy/revealTimes";
import type { StandinMission, StandinProfile } from "@/features/mind/dreams/proxy/types";

interface CardLines {
  subtitle: string;
  action: string;
}

/**
 * The length to which a wish is cut; it's followed by an ellipsis even when it was short.
 */
const WISH = 24;
const ECHO = 56;

type Habits = Pick<StandinProfile, "totalDispatches" | "lastSideNote">;

/** What Velmo does in the user's dreams just now. */
export function standinLines(mission: StandinMission | null, { totalDispatches, lastSideNote }: Habits): CardLines {
  if (!mission) {
    // A side note takes precedence over both offers, but the action still depends on whether there
    // were dispatches before.
    const isKnown = totalDispatches > 0;
    const offer = isKnown ? "继续你的夜游连续剧，或派她去新的地方" : "今晚让Velmo替你入梦，醒来听她讲梦";
    return { subtitle: lastSideNote || offer, action: isKnown ? "继续夜游" : "让Velmo入梦" };
  }
  const { source, isAutonomous, wish, revealAfter } = mission;
  // The source is asked first, so a mission that is autonomous as well still gets the lazy_bed
  // label. Without a label the subtitle tells the time of return instead of the wish.
  const label = source === "lazy_bed" ? "赖床加成进行中" : isAutonomous ? "Velmo续梦中" : null;
  return {
    subtitle: label ? `${label} · ${cutText(wish, WISH)}…` : `Velmo在梦里 · 预计 ${formatRevealTime(revealAfter)} 回来`,
    action: "查看夜游",
  };
}

/** The last dream that was read, or what this week's dreams have in common. */
export function interpretLines(
  { sessions, totalInterprets }: Pick<DreamInterpretProfile, "sessions" | "totalInterprets">,
  echo: string | null,
): CardLines {
  const [last] = sessions;
  if (last) {
    // The first layer gives the motif; a session without layers falls back to the general word.
    const motif = last.imageryLayers[0]?.motif ?? "梦";
    return { subtitle: `上次解了「${motif}」${last.dispatched ? " · Velmo已入梦验证" : ""}`, action: "继续解梦" };
  }
  // Only what is over the limit is cut: 56 characters stay whole, 57 become 56 and an ellipsis.
  const shortEcho = echo && echo.length > ECHO ? `${cutText(echo, ECHO)}…` : echo;
  return {
    subtitle: shortEcho || "三层拆读 · 个人意象星图 · 可派遣验证",
    action: totalInterprets > 0 ? "打开档案" : "解第一个梦",
  };
}
