import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import type { CreativeTool } from "@/features/talk/creativeTools/creativeTools";
import type { MeditationChoice } from "../meditation/types";

/** A dream in words, and how it should be painted or played. */
export interface DreamRequest {
  text: string;
  style?: string;
  genre?: string;
}

/** What a tool's form hands over: the key of a choice, unless the tool needs more. */
export type ToolPayload = string | DreamRequest | MeditationChoice;

/** "submit" comes from the form of an open card, "footer" from the button below a finished one. */
export type ToolActionHandler = (card: ChatMessage, action: "submit" | "footer", payload?: ToolPayload) => void;

export interface ToolFormProps {
  tool: CreativeTool;
  onSubmit: (payload: ToolPayload) => void;
}
