import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";
import type { ToolPayload } from "@/features/talk/creativeTools/toolTypes";

/** "submit" comes from the form of an open card, "footer" from the button below a finished one. */
export type ToolActionHandler = (card: ChatMessage, action: "submit" | "footer", payload?: ToolPayload) => void;
