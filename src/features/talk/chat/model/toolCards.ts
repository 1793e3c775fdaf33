import type { JsonRecord } from "@/core/read";
import { incrementCompanionMessages } from "@/features/mind/memory/messageCounter";
import { getCreativeTool } from "@/features/talk/creativeTools/creativeTools";
import type { ToolPayload, ToolResult } from "@/features/talk/creativeTools/toolTypes";
import { newMessage } from "./chatMessage";
import { currentChatMessages, updateChatMessage } from "./chatStore";
import type { ChatMessage } from "./chatTypes";
import { emptyToolForm, fillToolForm } from "./toolForms";

export const newToolCard = (toolId: string, toolState?: JsonRecord): ChatMessage => ({
  ...newMessage(),
  role: "tool",
  text: "",
  tool: toolId,
  state: "opened",
  toolState,
});

/** The card as it stands now: it may have changed, or gone with its account, since it was drawn or pressed. */
const currentCard = (id: string): ChatMessage | undefined => currentChatMessages().find((message) => message.id === id);

const toCard = ({ text, next }: ToolResult): Partial<ChatMessage> => ({
  output: text,
  footerActions: next?.label,
  toolState: next?.state,
});

const fill = (id: string, filled: JsonRecord): Promise<boolean> => {
  const unfinished = currentChatMessages().filter(({ role, state }) => role === "tool" && state !== "done");
  return fillToolForm(
    id,
    filled,
    unfinished.map((card) => card.id ?? ""),
  );
};

/** What was filled in so far: Velmo may fall asleep over a dream that is half told. */
export async function keepToolForm(id: string, filled: JsonRecord): Promise<void> {
  const card = currentCard(id);
  if (card && (card.state ?? "opened") === "opened") await fill(id, filled);
}

/**
 * Answers the form of a card on that same card; a second press while it works does nothing. `listen` tells meanwhile whether
 * the user is in danger: then nothing comes of it, and what has come is taken back when it tells so late.
 */
export async function runToolCard(
  id: string,
  payload: ToolPayload = {},
  listen?: (onLate: () => void) => Promise<boolean>,
): Promise<void> {
  const { tool: toolId, state = "opened" } = currentCard(id) ?? {};
  const tool = getCreativeTool(toolId);
  if (!tool || state !== "opened") return;
  // The form comes back with its words where nothing comes of them.
  if (!tool.keepsForm) {
    void fill(id, { ...payload });
    void updateChatMessage(id, { state: "output", output: "" });
  }
  let isTakenBack = false;
  const isInDanger = listen?.(() => {
    isTakenBack = true;
    void fill(id, { ...payload });
    void updateChatMessage(id, { state: "opened", output: "", footerActions: undefined, toolState: undefined });
  });
  const work = tool.run(payload, isInDanger);
  const result = (await isInDanger) ? null : await work;
  if (isTakenBack || !currentCard(id)) return;
  void updateChatMessage(id, result ? { ...toCard(result), state: "done" } : { state: "opened" });
  if (!result) return;
  void emptyToolForm(id);
  void incrementCompanionMessages();
}

/** The button below a finished card. */
export function continueToolCard(id: string): void {
  const { tool, toolState } = currentCard(id) ?? {};
  const result = toolState && getCreativeTool(tool)?.goOn?.(toolState);
  if (result) void updateChatMessage(id, toCard(result));
}
