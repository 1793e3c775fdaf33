import { answersOf, type CheckInAnswers, fieldsOf } from "@/features/nights/sleep/checkInAnswers";
import type { SleepNight } from "@/features/nights/sleep/types";
import { getUserFactByStableKey } from "./ledgerState";
import { answerFacts } from "./nightFacts";

/**
 * What any text for the AI may say of a night. Each answer of its check-in is a fact as well, and one that the user keeps
 * from the AI is missing here. The ledger must be loaded.
 */
export function nightForAi(night: SleepNight): SleepNight {
  const isOpen = (answers: Partial<CheckInAnswers>) =>
    answerFacts(answers).every(
      ({ key, suffix = "" }) => getUserFactByStableKey(`${key}@${night.nightDate}${suffix}`)?.aiEligible !== false,
    );
  const isOpenTag = (tag: string) => isOpen({ tags: [tag] });
  const { tags, ...others } = answersOf(night);
  const open = Object.entries(others).filter(([question, answer]) => isOpen({ [question]: answer }));
  return {
    ...night,
    ...fieldsOf({ ...Object.fromEntries(open), tags: tags?.filter(isOpenTag) }),
    attributionTags: night.attributionTags?.filter(isOpenTag),
  };
}
