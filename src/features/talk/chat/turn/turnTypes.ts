import type { ChatStyle, ChatStyleMode } from "@/features/mind/velmo/persona/chatStyleTypes";
import type { CircadianState } from "@/features/mind/velmo/persona/circadian";
import type { PersonalitySnapshot } from "@/features/mind/velmo/persona/personalitySnapshot";
import type { ConsultAnswer, ConsultSession } from "@/features/talk/consult/consultTypes";
import type { ConsultControl } from "@/features/talk/consult/controls";
import type { SleepPersona, UserProfile } from "@/features/user/profile/types";
import type { ChatMessage } from "../model/chatTypes";
import type { Wants } from "./wantsTypes";

/** What a turn needs of the companion's screen. Each is asked when it is needed: the screen changes while Velmo thinks. */
export interface ChatScreen {
  circadian(): CircadianState;
  /** Velmo is just getting up, and listens. */
  isRising(): boolean;
  profile(): UserProfile;
  persona(): SleepPersona | null;
  readDraft(): string;
  writeDraft(text: string): void;
  setTyping(isTyping: boolean): void;
  scrollToBottom(): void;
  toast(text: string): void;
  /** Reads a text aloud, if the user wants replies spoken. */
  speak(text: string, messageId?: string): void;
  stopSpeaking(): void;
  /** Ends what she reads of the conversation, and nothing that has the word instead. */
  stopReading(): void;
}

/** What a reply needs of the conversation, and leaves there for the next one. */
export interface ReplySession {
  readonly screen: ChatScreen;
  lastStyle: ChatStyle | null;
  styleSwitched: boolean;
}

export interface ConsultButton {
  type: "pause" | "resume" | "finish" | "summarize";
  sessionId: string;
}

export interface SendOptions {
  speak?: boolean;
  /** The voice draft that this message replaces. */
  replaceMessageId?: string;
  consultAnswer?: ConsultAnswer;
  /** A button of the consultation, in place of words. */
  consultControl?: ConsultButton;
  /** The words only say that there is no danger, which the safety card had asked. */
  isDenial?: boolean;
  /** What the card's question held back is answered right after it. */
  isAnswerNext?: boolean;
  /** Where the message stands already: the ears hear it after that. */
  standsAs?: string;
  /** A message that stands there already, and waits for its answer. */
  waiting?: ChatMessage;
  /** What the user said later to explain it. */
  explained?: string;
}

/** How the consultation stands when a reply begins. */
export interface ConsultStanding {
  session: ConsultSession | null;
  active: ConsultSession | null;
  paused: ConsultSession | null;
  revision: number;
}

/** A message to be answered in words, with what its own words said of the consultation. */
export interface StyledTurn {
  standing: ConsultStanding;
  control?: ConsultControl | null;
  /** The message carries the running consultation on. */
  continues: boolean;
  /** The consultation's question was the last thing said before it. */
  wasJustAsked?: boolean;
}

/** One message on its way to its reply. */
export interface Turn {
  readonly text: string;
  readonly options: SendOptions;
  readonly scope: number;
  readonly startedAt: number;
  /** The conversation before this message. */
  readonly history: readonly ChatMessage[];
  readonly messageId: string;
  readonly snapshot: PersonalitySnapshot;
  /** Velmo was woken before its time. */
  readonly isDrowsy: boolean;
  /** What the message wants of the app. */
  readonly wants: Wants;
  /** What a tool is asked for: the text, in full words where it goes on from an answer. */
  request: string;
  /** What is to be answered; a request may leave only a part of the text. */
  question: string;
  /** The style as far as it is known; a failed turn is answered in it. */
  style: ChatStyle;
  mode: ChatStyleMode;
  /** The reply took too long or failed, and was answered locally: whatever still comes is too late. */
  isOver: boolean;
  /** False once the message was cancelled or another account has taken over. */
  isTurnCurrent(): boolean;
  /** False, too, once the turn is over or the user took back something that Velmo remembers. */
  isReplyCurrent(): boolean;
}

/** A reply, an empty text for a turn that ended without one, or null when nobody wants it any more. */
export type TurnResult = string | null;
