import type { CompanionTrace } from "@/features/mind/insights/correlations";
import type { Talked } from "@/features/mind/insights/userContext/userContextService";
import { chatMessageTimestamp } from "../model/chatMessage";
import type { ChatMessage } from "../model/chatTypes";

function tracesOf({ dreamRecord, role, tool }: ChatMessage, at: number): CompanionTrace[] {
  return [
    ...(dreamRecord ? [{ at, kind: "dream", text: "记梦" } as const] : []),
    ...(role === "tool" && tool
      ? [{ at, kind: tool === "bedtime_story" ? "story" : "tool", text: tool } as const]
      : []),
  ];
}

/** What was said to Velmo, and what was done with it. */
export function readTalk(messages: readonly ChatMessage[]): Talked {
  const timed = messages.flatMap((message) => {
    const at = chatMessageTimestamp(message);
    return at === null ? [] : [{ message, at }];
  });
  return {
    said: timed.flatMap(({ message: { role, text, memoryControl }, at }) =>
      role === "user" && text.trim() && !memoryControl ? [{ at, text }] : [],
    ),
    traces: timed.flatMap(({ message, at }) => tracesOf(message, at)),
  };
}
