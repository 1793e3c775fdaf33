import { ASKED_OF_ATTACKS } from "./attacks";
import { FIRST } from "./first";
import { ASKED_OF_ILLNESS } from "./illness";
import { ASKED_OF_INJURY } from "./injury";
import { ASKED_OF_MIND } from "./mind";
import { ASKED_OUTSIDE } from "./outside";
import { ASKED_OF_PEOPLE } from "./people";
import { ASKED_OF_PLACES } from "./places";
import { ASKED_OF_THE_SWALLOWED } from "./swallowed";
import { WHERE_IT_TURNS } from "./turns";

/**
 * What she answers to what he asks or tells of a danger. A line, with tabs between: `who`, dangers or reasons with "|" between, or `any`;
 * `when`, the words that tell it (`said/when.ts`); `says`, one or two answers with " / " between. One that names no way to help gets it
 * behind it.
 */
export const ASKED: readonly string[] = [
  FIRST,
  ASKED_OF_ILLNESS,
  ASKED_OF_INJURY,
  ASKED_OF_MIND,
  ASKED_OF_PEOPLE,
  ASKED_OF_PLACES,
  ASKED_OF_ATTACKS,
  ASKED_OUTSIDE,
  ASKED_OF_THE_SWALLOWED,
  WHERE_IT_TURNS,
];
