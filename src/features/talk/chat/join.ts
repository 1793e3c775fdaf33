import type { Feature } from "@/core/feature";
import "./routing/howThingsStand";
import { applyChatMessagesFromSync, chatMergeShape, getChatMessagesForSync } from "./model/chatStore";
import { hearLastWords } from "./turn/listenBeside";

export const chat: Feature = {
  afterSession: () => void hearLastWords(),
  domains: {
    chat_messages: {
      collect: getChatMessagesForSync,
      accepts: Array.isArray,
      shape: chatMergeShape,
      apply: applyChatMessagesFromSync,
    },
  },
};
