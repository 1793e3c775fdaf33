export interface Answer {
  /** Any of them fits wherever the others do. */
  says: readonly string[];
}

/** Answers by the names that the lines in `said.tsv` name as fitting. */
export type Answers = Readonly<Record<string, Answer>>;
