import { AIR } from "./air";
import { BODY } from "./body";
import { CHILDREN } from "./children";
import { HOME } from "./home";
import { MEALS } from "./meals";
import { MIND } from "./mind";
import { OUTSIDE } from "./outside";
import { PEOPLE } from "./people";
import { SELDOM_PEOPLE } from "./seldomPeople";
import { SELDOM_PLACES } from "./seldomPlaces";

/**
 * What people tell in passing that is no emergency yet, and may become one tonight. `never`: who says one of these tells of none. A line,
 * with tabs between: the danger that it would become, or `-`; `when`, the words that tell it (`said/when.ts`); and what she says, with " / "
 * between: a warning; to whatever he objects or asks; to who does it all the same.
 */
export const WARNINGS: readonly { never: string; lines: string }[] = [
  HOME,
  AIR,
  MEALS,
  BODY,
  CHILDREN,
  OUTSIDE,
  PEOPLE,
  MIND,
  SELDOM_PEOPLE,
  SELDOM_PLACES,
];
