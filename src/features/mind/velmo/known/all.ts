import { ADVICE_KNOWN } from "./advice";
import { BEDTIME } from "./bedtime";
import { BODY } from "./body";
import { DEVICES } from "./devices";
import { ERRANDS } from "./errands";
import { HOUSEHOLD } from "./household";
import { KITCHEN } from "./kitchen";
import { SLEEP } from "./sleep";
import { WORLD } from "./world";

/** What she knows of one matter. */
interface Matter {
  /** Whoever says one of these asks something else, but where a line itself names it. */
  never: string;
  /**
   * A line for each question, with tabs between: the words that must stand there, those that ask among them (`said/when.ts`), the last of
   * them in his last message; the answer, or several with " / " between; what she says to who asks why. A line without tabs is a topic: its
   * words must stand there for all lines below it, up to an empty one.
   */
  lines: string;
}

/** What she knows of plain questions, without a network. */
export const KNOWN: readonly Matter[] = [
  ADVICE_KNOWN,
  BEDTIME,
  BODY,
  DEVICES,
  ERRANDS,
  HOUSEHOLD,
  KITCHEN,
  SLEEP,
  WORLD,
];
