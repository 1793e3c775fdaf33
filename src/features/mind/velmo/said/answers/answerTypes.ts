import type { SaidKind } from "../saidKinds";

/** Ready words for what people say, and when they fit. */
export interface Answers {
  to: readonly SaidKind[];
  /** Only where the message holds this, and nothing of `not`. Both read simplified characters in lower case. */
  where?: RegExp;
  not?: RegExp;
  /**
   * "glad" is nothing for somebody who may be hurt, "jest" neither for him nor for the rest of that evening, and "heavy" is only
   * for such an evening.
   */
  mood?: "glad" | "jest" | "heavy";
  /** They take a side or claim much: only where the kind is sure. */
  isBold?: true;
  /** `{quote}` is what somebody said in his tale, `{figure}` how much or how long, `{short}` all of his few words. */
  says: readonly string[];
}
