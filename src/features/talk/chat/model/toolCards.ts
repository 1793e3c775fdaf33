import { pickOne } from "@/core/random";
import { incrementCompanionMessages } from "@/features/mind/memory/messageCounter";
import { generateToolOutput } from "@/features/talk/companion/tools/generateToolOutput";
import { atScene, findRole, nextScene } from "@/features/talk/companion/tools/rolePlay";
import type { ToolPayload } from "@/features/talk/companion/tools/toolTypes";
import { creativeTools, toolGuideReplies } from "@/features/talk/creativeTools/creativeTools";
import { newMessage } from "./chatMessage";
import { currentChatMessages, updateChatMessage } from "./chatStore";
import type { ChatMessage } from "./chatTypes";

/** What Velmo says when it opens a tool. */
export function toolGuideLine(toolId: string): string {
  const lines = toolGuideReplies[toolId];
  return lines ? pickOne(lines) : `${creativeTools[toolId]?.name ?? toolId} 已开启`;
}

export const newToolCard = (toolId: string): ChatMessage => ({
  ...newMessage(),
  role: "tool",
  text: "",
  tool: toolId,
  state: "opened",
});

/** The card as it stands now: it may have changed, or gone with its account, since it was drawn or pressed. */
const currentCard = (id: string) => currentChatMessages().find((message) => message.id === id);

export function finishToolCard(id: string, result: Partial<ChatMessage>): void {
  if (!currentCard(id)) return;
  void updateChatMessage(id, { ...result, state: "done" });
  void incrementCompanionMessages();
}

/** Answers the form of a card on that same card; a second press while it works does nothing. */
export async function runToolCard(id: string, payload?: ToolPayload): Promise<void> {
  const { tool, state = "opened" } = currentCard(id) ?? {};
  if (!tool || state !== "opened") return;
  void updateChatMessage(id, { state: "output", output: "" });
  const output = await generateToolOutput(tool, payload);
  const role = tool === "role_play" && typeof payload === "string" ? findRole(payload) : undefined;
  finishToolCard(id, { output, ...(role && atScene(role, 0)) });
}

export function showNextScene(id: string): void {
  const card = currentCard(id);
  const next = card && nextScene(card);
  if (next) void updateChatMessage(id, next);
}
