import type { DangerName } from "@/features/talk/safety/dangers";
import { ON_ATTACKS } from "./attacks";
import { ON_ILLNESS } from "./illness";
import { ON_INJURY } from "./injury";
import { ON_THE_MIND } from "./mind";
import { ON_OTHER_ILLNESS } from "./otherIllness";
import { IN_PLACES } from "./places";
import { ON_THE_SWALLOWED } from "./swallowed";

/**
 * What he can ask or tell with one tap while a danger stands, and what she answers: nobody has to type then, and nothing is misheard. A line
 * is a question, a tab, its answer; one that begins with a tab is offered once the question above it was asked.
 */
export const SUGGESTED: Readonly<Record<DangerName, string>> = {
  ...ON_ILLNESS,
  ...ON_OTHER_ILLNESS,
  ...ON_INJURY,
  ...ON_THE_SWALLOWED,
  ...IN_PLACES,
  ...ON_ATTACKS,
  ...ON_THE_MIND,
};
