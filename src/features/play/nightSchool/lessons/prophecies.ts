/*
 * Makes, reveals and words the prophecies about a night's score. A prophecy starts out pending
 * with a reveal date, revealProphecy returns a copy with the outcome, and the level and the card
 * line are worked out from lists of them. Two kinds share one shape: a forecast with a score band,
 * and a checkpoint whose band is 0–0 and which is revealed as skipped. No prophecy is stored here;
 * only the keepsake touches a store.
 */
import { randomBase36 } from "@/core/ids";
import { localClock, rollCivilDays } from "@/core/time";
import { recordKeepsakeCollected, standinProfile } from "@/features/mind/dreams/proxy/standinStore";
import type { Prophecy } from "../classTypes";
import { tonightNightDate } from "../switches";

export const PROPHECY_CONDITION = "若按今晚Velmo说的做";

const LOWEST = 40;
const HIGHEST = 98;
const HITS_A_LEVEL = 3;
/**
 * The morning runs from 5:00 up to, but not including, 12:00.
 */
const DAWN = 5;
const NOON = 12;

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

function scoreBand(baselineScore: number): Pick<Prophecy, "predictedMin" | "predictedMax"> {
  const baseline = Math.round(baselineScore);
  // The reach is 8% of the baseline, held between 4 and 8 points: 75 gives 6, so the band is
  // 69–81, while 20 gives 2, raised to 4.
  const reach = clamp(Math.round(0.08 * baseline), 4, 8);
  const predictedMin = Math.max(LOWEST, baseline - reach);
  // A very low baseline would end below the floor of 40; the outer max lifts the top to
  // predictedMin, so the band never turns upside down.
  return { predictedMin, predictedMax: Math.max(predictedMin, Math.min(HIGHEST, baseline + reach)) };
}

/**
 * The reveal date is counted from the clock at the time of making, not from the nightDate passed
 * in.
 */
const pending = (
  band: Pick<Prophecy, "predictedMin" | "predictedMax">,
  conditionText: string,
  nightDate: string,
): Prophecy => ({
  id: `prophecy_${Date.now()}_${randomBase36(5)}`,
  nightDate,
  revealDate: rollCivilDays(tonightNightDate(), 1),
  ...band,
  outcome: "pending",
  conditionText,
});

interface Forecast {
  baselineScore: number;
  conditionText?: string | undefined;
  nightDate?: string | undefined;
}

export const buildProphecy = ({ baselineScore, conditionText, nightDate }: Forecast): Prophecy =>
  pending(scoreBand(baselineScore), conditionText ?? PROPHECY_CONDITION, nightDate ?? tonightNightDate());

/** Foretells no score, but names what to look at. */
export const buildVerificationProphecy = ({
  conditionText,
  nightDate,
}: Pick<Forecast, "nightDate"> & { conditionText: string }): Prophecy =>
  pending({ predictedMin: 0, predictedMax: 0 }, conditionText, nightDate ?? tonightNightDate());

/**
 * A band from scoreBand starts at 40 or more, so 0–0 is free to mark that no score was foretold.
 */
const hasBand = ({ predictedMin, predictedMax }: Prophecy) => predictedMin > 0 || predictedMax > 0;

/** What foretold no score can't be hit or missed. */
export function revealProphecy(prophecy: Prophecy, actualScore: number): Prophecy {
  const { predictedMin, predictedMax } = prophecy;
  const isHit = actualScore >= predictedMin && actualScore <= predictedMax;
  return { ...prophecy, actualScore, outcome: hasBand(prophecy) ? (isHit ? "hit" : "miss") : "skipped" };
}

export const findPendingReveal = (prophecies: readonly Prophecy[], date = tonightNightDate()): Prophecy | null =>
  prophecies.find(({ revealDate, outcome }) => revealDate === date && outcome === "pending") ?? null;

export function formatProphecyRevealLine(prophecy: Prophecy): string {
  const { predictedMin, predictedMax, outcome, conditionText, actualScore = "—" } = prophecy;
  // The empty string is falsy, which lets the card's search pass over prophecies with nothing to
  // tell yet.
  if (outcome === "pending") return "";
  if (!hasBand(prophecy)) return `🔮 Velmo验证点 · ${conditionText}`;
  if (outcome === "skipped") return "";
  const verdict = outcome === "hit" ? "准了" : "偏了一点";
  return `🔮 Velmo昨日预言 ${predictedMin}–${predictedMax} → 实际 ${actualScore} · ${verdict}`;
}

/** One level for every three hits in a row, up to the latest. */
export function computeProphetLevel(prophecies: readonly Prophecy[]): number {
  const revealed = prophecies
    .filter(({ outcome }) => outcome === "hit" || outcome === "miss")
    .toSorted((a, b) => (a.revealDate < b.revealDate ? 1 : a.revealDate > b.revealDate ? -1 : 0));
  // With the newest first, the index of the first miss equals the number of hits since it; -1
  // means that none was missed and all count. Five hits after a miss give floor(5 / 3) = 1.
  // Skipped and pending ones are filtered out before, so they don't break a run.
  const miss = revealed.findIndex(({ outcome }) => outcome === "miss");
  return Math.floor((miss < 0 ? revealed.length : miss) / HITS_A_LEVEL);
}

interface CardProphecies {
  prophecies: readonly Prophecy[];
  tonightProphecyId?: string | undefined;
}

/** In the morning what was foretold for it, in the evening what is foretold for the next. */
export function resolveNightSchoolCardProphecyLine(
  { prophecies, tonightProphecyId }: CardProphecies,
  now = new Date(),
): string | null {
  const { date, hour } = localClock(now.getTime());
  if (hour >= DAWN && hour < NOON) {
    const due = prophecies.filter(({ revealDate }) => revealDate === date);
    const revealed = due.map(formatProphecyRevealLine).find(Boolean);
    if (revealed) return revealed;
    const waiting = due.find(({ outcome }) => outcome === "pending");
    if (waiting && hasBand(waiting)) return `🔮 Velmo的预言待揭晓：${waiting.predictedMin}–${waiting.predictedMax} 分`;
    if (waiting) return `🔮 Velmo验证点 · ${waiting.conditionText}`;
  }
  // Reached in the morning too, when no due prophecy gave a line.
  const tonight = prophecies.find(({ id }) => id === tonightProphecyId);
  if (tonight?.outcome !== "pending") return null;
  return hasBand(tonight)
    ? `🔮 Velmo预言 ${tonight.predictedMin}–${tonight.predictedMax} · 明早揭晓`
    : `🔮 Velmo验证点 · 明早揭晓 · ${tonight.conditionText}`;
}

const SCROLL = { id: "prophet_scroll", name: "Velmo预言卷" };

/** Whoever becomes a prophet gets the scroll, once. */
export async function tryAwardProphetKeepsake(level: number): Promise<boolean> {
  if (level < 1) return false;
  const { collectedKeepsakes } = await standinProfile.load();
  // Without a loaded profile no scroll is awarded, since what is already collected can't be told.
  const isNew = standinProfile.isLoaded() && !collectedKeepsakes[SCROLL.id];
  return isNew && recordKeepsakeCollected(SCROLL.id, SCROLL.name);
}
