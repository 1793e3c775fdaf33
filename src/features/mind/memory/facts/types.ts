export type FactDomain =
  | "identity"
  | "concern"
  | "sleep"
  | "vitals"
  | "behavior"
  | "preference"
  | "commitment"
  | "episode"
  | "relationship"
  | "pattern"
  | "constraint";

export type FactValueType = "string" | "number" | "boolean" | "json";
export type FactValue = string | number | boolean | object | null;
export type FactConfidence = "high" | "medium" | "low";

/** Where a fact came from. */
export interface UserFactSource {
  type:
    | "questionnaire"
    | "checkin"
    | "attribution"
    | "memory_explicit"
    | "memory_inferred"
    | "chat_user"
    | "chat_tool"
    | "user_edit"
    | "device"
    | "system_inferred";
  refType?: "profile" | "persona" | "night" | "checkin" | "memory";
  refId?: string;
  /** What the user is told of the source. */
  label?: string;
}

/** One thing that the app knows about the user; there is at most one for each stable key. */
export interface UserFact {
  id: string;
  ownerId: string;
  domain: FactDomain;
  key: string;
  /** Null once withdrawn. */
  value: FactValue;
  valueType: FactValueType;
  unit?: string;
  /** When the fact held. */
  observedAt: string;
  /** When this version was stored. */
  recordedAt: string;
  expiresAt?: string;
  source: UserFactSource;
  confidence: FactConfidence;
  stableKey: string;
  aiEligible: boolean;
  /** When the user last switched it: what is learned since then is no word of his. */
  aiDecidedAt?: string;
  /** The line for the user and the companion; empty once withdrawn. */
  displayText: string;
  contentHash?: string;
  /** 0 to 1 */
  salience: number;
  version: number;
  archived: boolean;
}

export interface UserFactInput {
  domain: FactDomain;
  key: string;
  value: FactValue;
  observedAt: string;
  stableKey: string;
  displayText: string;
  source: UserFactSource;
  confidence?: FactConfidence;
  aiEligible?: boolean;
  salience?: number;
  ttlDays?: number;
  unit?: string;
  valueType?: FactValueType;
  /** Holds until the value changes: said again, by whomever, it stays as it was first told and is no change. */
  isLasting?: true;
}

export interface UserFactQuery {
  domain?: FactDomain | readonly FactDomain[];
  key?: string;
  keys?: readonly string[];
  includeArchived?: boolean;
  includeExpired?: boolean;
  aiEligibleOnly?: boolean;
  observedAfter?: string;
  observedBefore?: string;
  limit?: number;
}

/** Where the facts are kept. Every read is answered from memory. */
export interface UserFactDb {
  /** False when the facts end with the app. */
  readonly isDurable: boolean;
  init(): Promise<void>;
  upsert(fact: UserFact): Promise<void>;
  /** All of them or none. */
  upsertMany(facts: readonly UserFact[]): Promise<void>;
  getByStableKey(stableKey: string): UserFact | undefined;
  getAll(): UserFact[];
  query(query: UserFactQuery, now: number): UserFact[];
  setAiEligible(stableKey: string, enabled: boolean): Promise<UserFact | null>;
  reset(): Promise<void>;
  count(): number;
}
