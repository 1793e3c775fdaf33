import type { DangerName } from "@/features/talk/safety/dangers";
import { ATTACKS } from "./attacks";
import type { DangerLines } from "./dangerLines";
import { ILLNESS } from "./illness";
import { INJURY } from "./injury";
import { MIND } from "./mind";
import { PEOPLE } from "./people";
import { PLACES } from "./places";
import { SWALLOWED } from "./swallowed";

export const LINES_OF: Readonly<Record<DangerName, DangerLines>> = {
  ...ATTACKS,
  ...ILLNESS,
  ...INJURY,
  ...SWALLOWED,
  ...PLACES,
  ...PEOPLE,
  ...MIND,
};
