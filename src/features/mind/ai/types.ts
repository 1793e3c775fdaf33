export interface AiHistoryMessage {
  role: "user" | "assistant";
  content: string;
}

export interface AiChatRequest {
  message: string;
  /** Oldest first. */
  history?: readonly AiHistoryMessage[];
  systemPrompt?: string;
  /** What the server may answer where its model can't; may be empty. */
  fallback: string;
  temperature: number;
  maxTokens: number;
}

export interface AiMessageUse {
  /** The message is material to write from, as a dream or facts, and no wish that somebody tells Velmo. */
  isMaterial?: boolean;
  /** What the user wrote himself of a message that holds the words of others, too. */
  said?: string;
  /** Nobody reads what comes later. */
  timeoutMs?: number;
}

export interface AiChatReply {
  text: string;
  /** The text is no word of a model. */
  isFallback: boolean;
  latencyMs: number;
}

export interface AiChatResult extends AiChatReply {
  /** The server answered, whatever it said. */
  usedApi: boolean;
}

export interface AiStyleRouteRequest {
  message: string;
  history?: readonly AiHistoryMessage[];
  previousStyle?: string;
}

export interface AiConsultTurnRequest {
  message: string;
  history: readonly AiHistoryMessage[];
  systemPrompt: string;
  outputPhase: string;
  fallbackSpeech: string;
  temperature: number;
  maxTokens: number;
}

export interface AiConsultTurnResponse {
  /** As the server sent it: its reader tests every field. */
  payload: unknown;
  text: string;
  isFallback: boolean;
  validated: boolean;
  latencyMs: number;
  /** The day's turns are used up. */
  quotaExceeded?: true;
}

/** What a generator with a form of its own answers. */
export interface Generated<T> {
  content: T;
  isFallback: boolean;
  latencyMs: number;
}
