import type { AnswerName } from "./answers/menu";
import { feel, hearAnswers } from "./hearTalk";
import { hearMoment, type Moment } from "./moment";

/** How likely each answer is. */
export type Shares = ReadonlyMap<AnswerName, number>;

/** What she heard in his last message, and what she might say to it. */
export interface Listened {
  moment: Moment;
  shares: Shares;
  welcome: Shares;
  /** All that the net made of the message, a number for each of its thoughts. */
  felt: Float32Array;
  /**
   * "他回了！": he cries it out, for joy more often than not. The net doesn't hear that: in its lessons hardly anybody cries for help, and
   * it would take who does for glad.
   */
  isLoud: boolean;
}

const LIKELY = 0.3;
/** "What can you do?", "are you any good without a network?" */
export function asksWhatSheCan(told: readonly string[]): boolean {
  const before = hearMoment(told)?.before ?? [];
  return (hearAnswers(told.at(-1) ?? "", before).shares.get("whatICan") ?? 0) >= LIKELY;
}

/** What `listen` hears, a little at a time: it finds the most of it remembered. */
export function* listenAhead(told: readonly string[], hers = "") {
  const message = told.at(-1) ?? "";
  yield asksWhatSheCan(told);
  const before = hearMoment(told, hers)?.before ?? [];
  const { welcome } = hearAnswers(message, before, hers);
  yield;
  yield welcome();
}

export function listen(told: readonly string[], hers = ""): Listened | null {
  const moment = hearMoment(told, hers);
  if (!moment) return null;
  const message = told.at(-1) ?? "";
  const { shares, welcome } = hearAnswers(message, moment.before, hers);
  const felt = feel(message, moment.before, hers);
  return { moment, shares, welcome: welcome(), felt, isLoud: /[!！]/.test(message) };
}
