/*
 * Maps each picture name to its drawing function and runs the chosen one on a new brush.
 */
import { type Brush, createBrush } from "../brush";
import { redlineCrab, wishFox } from "./demands";
import { loopSnail, nightWatcher, unreadTide } from "./night";
import { deadlineStamper, overtimeOctopus } from "./office";
import { homeworkHill, revisionDragon } from "./paper";
import { beltWalker, meetingShell } from "./queues";

/** Tired things of the office, with one joke each. Drawn in a square of 1024, which they nearly fill. */
export const monsters: Readonly<Record<string, (brush: Brush) => void>> = {
  "stampbeast-v2": deadlineStamper,
  "unread-jelly-v2": unreadTide,
  "tape-snail-v2": loopSnail,
  "overtime-octo-v2": overtimeOctopus,
  "insomni-eye-v2": nightWatcher,
  "paper-dragon-v2": revisionDragon,
  "meetmollusk-v2": meetingShell,
  "drillbeast-v2": homeworkHill,
  "kpicard-v2": redlineCrab,
  "beltpede-v2": beltWalker,
  "scopefox-v2": wishFox,
};

/**
 * The name must be a key of monsters; for an unlisted one the lookup finds no function and the
 * call throws. Scaling 1024 by 0.96 gives 983, so the shift of 20 leaves a margin of about 20 on
 * each side.
 */
export function paintMonster(name: string): string {
  const b = createBrush(name, 1024);
  b.at(20, 20, () => monsters[name]!(b), { scale: 0.96 });
  return b.finish(768);
}
