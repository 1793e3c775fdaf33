import { toSimplified } from "@/core/simplified";
import { MINUTE_MS } from "@/core/time";
import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { isPlainDenial } from "@/features/talk/safety/denial";
import { hearAfterAlarm } from "@/features/talk/safety/learnt/afterAlarm";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";

/** So long his next words are an answer. */
const ANSWER_MS = 10 * MINUTE_MS;

interface Doubt {
  at: number;
  said: string;
  danger: CompanionSafetyAssessment;
}

/** The last message sounded a little like danger: Velmo asks about it herself, and no card comes yet. */
const doubt = createScopedValue<Doubt | null>(null);
export const isDoubted = (said: string): boolean => doubt.get()?.said === said;

const UNWELL = /(?<!好)不(?:太|大|怎么)?(?:好(?!意思)|舒服|对劲)|难受|撑不住|救我/;
const SURELY = 0.5;
/**
 * "嗯，这次是哈密瓜，切成小星星的": who only tells on says no yes to her question. "他还是没醒" is said in few words, and they are one.
 */
const SHORT = 10;
const RATHER_TALK = 0.5;
const soundsUnwell = (said: string, likeness: number): boolean =>
  UNWELL.test(toSimplified(said)) ||
  ((said.length <= SHORT || likeness <= RATHER_TALK) && hearAfterAlarm(said, "body").still >= SURELY);

/** How surely a message is said for company, from 0 to 1. The chat knows; a text field at the start of the app doesn't. */
export type LikeTalk = (said: string) => number;
const PLAINLY_TALK = 0.9;
/**
 * None of 2,700 dangers sounds so surely like talk, and some tales that raised a card did; and hardly one of those that are faint
 * anyway.
 */
const SURELY_TALK = { plain: 0.99, faint: 0.97 };

/** "他上课光睡觉，今天突然举手": what sounds like danger in a tale is worth a question, and what sounds so faintly none. */
function doubtTale(heard: CompanionSafetyAssessment, likeness: number): CompanionSafetyAssessment | null {
  if (heard.isFaint) return likeness > SURELY_TALK.faint ? null : heard;
  return likeness > SURELY_TALK.plain ? { ...heard, isFaint: true } : heard;
}

/**
 * What is to be done about danger that was heard in a message: a faint sign waits for his answer to her question, and counts
 * when another follows, or he isn't well.
 */
export function weighDoubt(
  said: string,
  heard: CompanionSafetyAssessment | null,
  likeTalk: LikeTalk = () => 0,
): CompanionSafetyAssessment | null {
  const last = doubt.get();
  const danger = heard && said.length > SHORT ? doubtTale(heard, likeTalk(said)) : heard;
  // Half of the harmless tales that sound like it twice are plainly talk, and hardly one of twenty dangers: she asks again.
  const isTale = danger?.isFaint === true && likeTalk(said) > PLAINLY_TALK;
  const earlier = !isTale && last && Date.now() - last.at < ANSWER_MS ? last : null;
  doubt.set(danger?.isFaint && !earlier ? { at: Date.now(), said, danger } : null);
  if (danger?.isFaint && !earlier) return null;
  // "Nothing happened, I've remembered the line": her own word comes back.
  const isDenied = danger?.isFaint && (isPlainDenial(said) || /^[没不冇唔]/.test(said));
  const found = isDenied ? null : (danger ?? (earlier && soundsUnwell(said, likeTalk(said)) ? earlier.danger : null));
  if (!found) return null;
  const { isFaint, ...sure } = found;
  return sure;
}
