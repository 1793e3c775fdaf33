export interface CompanionSafetyAssessment {
  kind: "physical" | "psych";
  reason: "overdose" | "acute_symptom" | "self_harm" | "violence";
  /** "urgent": act at once; "possible": first ask whether it is happening now. */
  urgency: "urgent" | "possible";
  /** Somebody else wants to die, and the user tells of it. */
  isOfOther?: true;
  /** The words only sound a little like danger: in the conversation what is said with them tells more. */
  isFaint?: true;
}

/** The texts of the safety card. */
export interface CompanionSafetyCopy {
  title: string;
  body: string;
  question?: string;
}

/**
 * How the user's words are meant: plainly; as a dream, which may be as terrible as dreams are; or as a wish for what Velmo
 * is to do in his place.
 */
export type Reading = "words" | "dream" | "wish";
