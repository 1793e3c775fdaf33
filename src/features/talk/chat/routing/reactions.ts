import {
  type Denial,
  type Denied,
  isAboutIt,
  isMereLikeness,
  isPlainDenial,
  readDenial,
  saysWhatItWas,
  speaksOfOther,
} from "@/features/talk/safety/denial";
import { soundsWell } from "@/features/talk/safety/learnt/afterAlarm";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";

/** What somebody says to an alarm, or to the question whether he is in danger. */
interface Reaction {
  said: string;
  denied: Denied;
  isLate: boolean;
  /** What is heard in these words by themselves. */
  danger: CompanionSafetyAssessment | null;
}

/** So much more than like people in danger he must sound who denies despair, or protests. */
const WELL = { despairSaid: 0.3, heard: 1, certain: 2 };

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
  return denial && isAboutIt(said) && !isHollow(reaction) ? denial : null;
}

/** "Why do you keep sending me to an ambulance, I'm fine." After an alarm that he took back he may name that help himself. */
export const protests = (said: string, isTakenBack: boolean): boolean =>
  isTakenBack ? soundsWell([said]) > WELL.certain : isMereLikeness([said]) && soundsWell([said]) > WELL.heard;
