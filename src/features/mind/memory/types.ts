export const MEMORY_KINDS = ["fact", "episode", "preference", "commitment", "note", "pattern", "relationship"] as const;
export const MEMORY_SOURCES = ["chat", "user", "dream", "sleep", "questionnaire", "note", "system"] as const;

export type MemoryKind = (typeof MEMORY_KINDS)[number];
export type MemorySource = (typeof MEMORY_SOURCES)[number];

/** One thing that the companion remembers. Flags are true or absent; times are ISO texts. */
export interface MemoryEntry {
  id: string;
  text: string;
  kind: MemoryKind;
  source: MemorySource;
  /** 0 to 1 */
  salience: number;
  createdAt: string;
  updatedAt?: string;
  /** When a note was delivered. */
  lastUsedAt?: string;
  /** From when on the companion may ask after it. */
  followUpAt?: string;
  tags?: string[];
  /** A note that waits for its delivery. */
  pending?: true;
  /** Names a derived memory, so that its next version replaces it. */
  stableKey?: string;
  followUpDone?: true;
  /** The user's own switch; without one the switch of the memory's fact counts. */
  aiEligible?: boolean;
  /** When the user last set that switch: a rewriting since then is no word of his. */
  aiDecidedAt?: string;
  sourceMessageId?: string;
  /** Taken word for word from the user's own message. */
  sourceVerified?: true;
  /** A derived memory that no longer holds; kept so that older copies don't bring it back. */
  inactive?: true;
}

export interface MemoryState {
  /** In the order in which they are kept when there are too many. */
  entries: MemoryEntry[];
  /** Identities that must never come back. */
  deletedIds: string[];
  /** What was said at or before this moment is no longer used for the AI. */
  contextCutoffAt?: string;
  clearedAt?: string;
}
