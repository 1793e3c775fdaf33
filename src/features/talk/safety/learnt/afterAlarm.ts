import { FINENESS, openTable } from "@/core/learnt";
import { TURNS_AFTER_ALARM } from "./afterWeights";
import { piecesOfAnswer } from "./denials";

/**
 * What somebody says who has been told of a danger: he wants the reason or plays it down; asks what he may do himself; it can wait; what
 * to say on the phone; that he has done it, or it is easing; that it would be a bother; that it is his fault; that she gets on his nerves;
 * that he wants company; that it gets worse, or that he walks into it: "I'm on the road already".
 */
export const TURNS = ["why", "may", "later", "how", "done", "bother", "guilt", "cross", "presence", "worse"] as const;
export type Turn = (typeof TURNS)[number];

export const piecesAfterAlarm = piecesOfAnswer;

const weigh = openTable(TURNS_AFTER_ALARM, TURNS);
const LIKELY = 0.5;
/** Who only may be getting worse is told once more what comes first: that does no harm. */
const LIKELY_WORSE = 0.25;

/** How he answers her who has told him of a danger; nothing where he tells how it is. */
export function hearTurn(text: string): Turn | undefined {
  const parts = weigh(piecesAfterAlarm(text)).map((sum) => Math.exp(sum / FINENESS));
  const all = parts.reduce((sum, part) => sum + part, 1);
  const greatest = Math.max(...parts);
  if (greatest >= LIKELY * all) return TURNS[parts.indexOf(greatest)];
  return parts[TURNS.indexOf("worse")]! >= LIKELY_WORSE * all ? "worse" : undefined;
}
