/*
 * Turns chat messages into dated traces, keeping their order, so that things done in the
 * conversation can be set against the nights.
 */
import type { CompanionTrace } from "@/features/mind/insights/correlations";
import { chatMessageTimestamp } from "@/features/talk/chat/model/chatMessage";
import type { ChatMessage } from "@/features/talk/chat/model/chatTypes";

/** What the conversation shows of things done with Velmo. */
export const tracesOf = (messages: readonly ChatMessage[]): CompanionTrace[] =>
  messages.flatMap((message): CompanionTrace[] => {
    const at = chatMessageTimestamp(message);
    // A trace without a time can't be placed beside a night, so the message is skipped.
    if (at === null) return [];
    const { dreamRecord, role, tool } = message;
    // A message can give both traces, with the same time, or none. A tool's trace needs the tool
    // role as well as a tool name; only "bedtime_story" counts as a story.
    return [
      ...(dreamRecord ? [{ at, kind: "dream", text: "记梦" } as const] : []),
      ...(role === "tool" && tool
        ? [{ at, kind: tool === "bedtime_story" ? "story" : "tool", text: tool } as const]
        : []),
    ];
  });
