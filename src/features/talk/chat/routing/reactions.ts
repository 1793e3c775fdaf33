import {
  type Denial,
  type Denied,
  isMereLikeness,
  isPlainDenial,
  mayBeMistaken,
  readDenial,
  saysItGoesOn,
  saysWhatItWas,
  speaksOfOther,
} from "@/features/talk/safety/denial";
import { soundsWell } from "@/features/talk/safety/learnt/afterAlarm";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";

/** What somebody says to an alarm, or to the question whether he is in danger. */
interface Reaction {
  said: string;
  /** What he has said since, none of which denied it. */
  since: readonly string[];
  denied: Denied;
  isLate: boolean;
  /** What is heard in these words by themselves. */
  danger: CompanionSafetyAssessment | null;
}

/** So much more than like people in danger he must sound: where they were only guessed, where a rule heard them, and of despair. */
const WELL = { guessed: 0, despairGuessed: 0.8, despairSaid: 0.3, cry: 0.5, heard: 1, certain: 2 };

function leastWell({ denied, since }: Reaction): number {
  // He did say it: "never mind, you wouldn't understand" sounds well, and is no "no".
  if (denied.isGroan) return Number.POSITIVE_INFINITY;
  if (denied.isOfOther || (!denied.isGuessed && !mayBeMistaken(denied))) return Number.POSITIVE_INFINITY;
  // An alarm that was raised outright isn't laughed away in one line, nor at all where somebody may listen.
  if (denied.urgency === "urgent")
    return since.length && denied.reason === "acute_symptom" ? WELL.heard : Number.POSITIVE_INFINITY;
  // "救命", and then: "he borrowed my pen today!!!"
  if (!denied.isGuessed) return denied.isCry ? WELL.cry : WELL.heard;
  return denied.reason === "self_harm" ? WELL.despairGuessed : WELL.guessed;
}

/** A question is over when he sounds well, whatever he says: "he's two, that's my son". */
const isPlainlyWell = (reaction: Reaction): boolean =>
  soundsWell([...reaction.since, reaction.said]) > leastWell(reaction) &&
  !saysItGoesOn(reaction.said) &&
  isMereLikeness([reaction.said]) &&
  reaction.danger?.urgency !== "urgent";

/** "Only joking. This account closes soon, thanks to all players": a farewell in the guise of a denial. */
const isHollow = ({ said, denied }: Reaction): boolean =>
  denied.reason === "self_harm" &&
  !denied.isGroan &&
  !isPlainDenial(said) &&
  // "It isn't me, it's a patient's family."
  !(denied.isOfOther && speaksOfOther(said)) &&
  soundsWell([said]) < WELL.despairSaid;

/** Whether it denies the danger, and how. */
export function readReaction(reaction: Reaction): Denial | null {
  const { said, denied, isLate, danger } = reaction;
  // "I've just come out of the bath, and feel sick": another sign is no denial, unless he says what it was.
  const isSign = danger !== null && !saysWhatItWas(said);
  const denial = isSign ? null : readDenial(said, denied, isLate);
  if (denial && !isHollow(reaction)) return denial;
  if (!isPlainlyWell(reaction)) return null;
  return denied.urgency === "urgent" ? "back" : "also";
}

/** "Why do you keep sending me to an ambulance, I'm fine." After an alarm that he took back he may name that help himself. */
export const protests = (said: string, isTakenBack: boolean): boolean =>
  isTakenBack ? soundsWell([said]) > WELL.certain : isMereLikeness([said]) && soundsWell([said]) > WELL.heard;
