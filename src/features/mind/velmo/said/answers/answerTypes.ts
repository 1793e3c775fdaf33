export interface Answer {
  /** "glad" and "jest" are nothing for somebody who may be hurt, and "heavy" comforts who has lost somebody. */
  mood?: "glad" | "jest" | "heavy";
  /** Any of them fits wherever the others do. */
  says: readonly string[];
}

/** Answers by the names that the lines in `said.tsv` name as fitting. */
export type Answers = Readonly<Record<string, Answer>>;
