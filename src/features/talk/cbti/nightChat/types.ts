import type { AiHistoryMessage } from "@/features/mind/ai/types";

/** The buttons that a reply offers. */
export type NightChatAction = "breathing" | "back_to_bed" | "note_worry" | "got_up" | "still_in_bed";

/** What the bed beside the user tells. */
export interface BedsideFacts {
  /** A bed reports just now whether somebody lies in it. */
  hasBedsideDevice: boolean;
  deviceState: "in_bed" | "out_of_bed" | "unknown";
  /** When the bed saw the user get up tonight, HH:MM. */
  leaveBedHm: string | null;
  /** The user's own button said that he is up. */
  saidUp?: boolean;
}

export interface NightChatContext extends BedsideFacts {
  planWeek: number | null;
  /** The plan's way; "none" in the baseline week. */
  track: "full" | "gentle" | "none" | null;
  wakeAnchor: string | null;
  online: boolean;
  /** How many of the user's messages were answered before this one. */
  userMessageCount: number;
  closed: boolean;
}

export interface NightChatReply {
  text: string;
  /** The rule that made the reply. */
  layer: "opening" | "button" | "crisis" | "tier1" | "tier2" | "tier3" | "closing" | "post_closing" | "offline";
  intent: string | null;
  /** A fixed text stands where the model's was meant to be. */
  fallback: boolean;
  fallbackReason: FallbackReason | null;
  actions: readonly NightChatAction[];
  closes?: boolean;
  /** The user may want to harm himself: nothing else matters now. */
  crisis?: true;
  /** What was said is a matter of life: no model reads it. */
  isAlarm?: true;
  /** The words to which it is the answer, where the user was asked about danger in between and denied it. */
  answers?: string;
}

export type ReplyFault = "empty" | "crisis" | "length" | "number" | "banned" | "time_advice";
export type FallbackReason = "offline" | "no_model" | "timeout" | "model_error" | ReplyFault;

/** Answers the model's words, or null when it has none. */
export type NightChatModel = (request: {
  system: string;
  message: string;
  history: readonly AiHistoryMessage[];
}) => Promise<string | null>;
