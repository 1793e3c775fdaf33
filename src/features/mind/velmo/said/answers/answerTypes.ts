export interface Answer {
  /**
   * "glad" is nothing for somebody who may be hurt, "jest" neither for him nor for the rest of that evening, and "heavy" is only
   * for who is. "side" takes his side, and "quiet" says nothing: he hardly feels heard.
   */
  mood?: "glad" | "jest" | "heavy" | "side" | "quiet";
  /** Any of them fits wherever the others do. */
  says: readonly string[];
  /** What she says instead to who asks something surely grave: "shall I leave him?" */
  softly?: readonly string[];
}

/** Answers by the names that the lines in `said.tsv` name as fitting. */
export type Answers = Readonly<Record<string, Answer>>;
