import type { Feature } from "@/core/feature";
import "./routing/dangerEar";
import { applyChatMessagesFromSync, chatMergeShape, getChatMessagesForSync } from "./model/chatStore";

export const chat: Feature = {
  domains: {
    chat_messages: {
      collect: getChatMessagesForSync,
      accepts: Array.isArray,
      shape: chatMergeShape,
      apply: applyChatMessagesFromSync,
    },
  },
};
