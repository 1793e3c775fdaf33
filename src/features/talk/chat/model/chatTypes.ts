import type { JsonRecord } from "@/core/read";
import type { ChatStyle } from "@/features/mind/velmo/persona/chatStyleTypes";
import type { VoicePending } from "@/features/sound/voice/hear/voicePending";
import type { AgentPayload } from "@/features/talk/agent/agentTypes";
import type { Offer } from "@/features/talk/agent/requests/consent";
import type { MessageFields } from "@/features/talk/cards/messageCards";

/** One entry of the conversation. Every field but `role` and `text` is there only when its feature needs it. */
export interface ChatMessage extends MessageFields {
  id?: string;
  role: "user" | "ai" | "tool" | "date";
  name?: string;
  text: string;
  /** "今天 21:05", never parsed. */
  time?: string;
  createdAt?: string;
  /** A command to the app, not talk: never shown to the AI. */
  memoryControl?: boolean;
  /** The memories that this message asks about. */
  memoryFollowUpIds?: string[];
  /** Only on a voice draft; never stored. */
  voicePending?: VoicePending;
  chatStyle?: ChatStyle;
  /** An aside such as "揉眼" before the text. */
  stageDirection?: string;
  agentResult?: AgentPayload;
  agentFollowUpChips?: string[];
  /** What he may answer it with one tap, as long as it is the newest; else what its words suggest. */
  suggests?: string[];
  /** What a yes or a no to this message asks for. */
  offer?: Offer;
  /** A creative tool's card, its state, its result and the action below. */
  tool?: string;
  state?: "opened" | "output" | "done";
  output?: string;
  footerActions?: string;
  /** What its tool needs to go on from there. */
  toolState?: JsonRecord;
}
