/*
 * Puts a picked creative tool into the conversation and carries out what is done on its card. A
 * pick goes through insertTool, where a tool with a page gets one line and opens that page, and
 * another gets a pause and then a card or a refusal. Later actions come back through
 * processToolAction, which finds the tool again by the id on the card and lets the danger check
 * hear the user's words before the card runs. Both halves work on the shared chat store, and the
 * hook's own state only tells whether a tool is still opening.
 */
import { useState } from "react";
import { wait } from "@/core/async";
import { pickOne } from "@/core/random";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { incrementCompanionMessages } from "@/features/mind/memory/messageCounter";
import { velmoMessage } from "@/features/talk/chat/model/chatMessage";
import { appendChatMessages, currentChatMessages } from "@/features/talk/chat/model/chatStore";
import { continueToolCard, newToolCard, runToolCard } from "@/features/talk/chat/model/toolCards";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import { getCreativeTool } from "@/features/talk/creativeTools/creativeTools";
import type { CreativeTool, ToolPayload } from "@/features/talk/creativeTools/toolTypes";
import { loadToolView } from "@/features/talk/creativeTools/toolViews";
import { pinToolToQuickBar } from "./quickToolPins";
import type { ToolActionHandler } from "./toolTypes";

/**
 * The least time, not an addition: it runs beside the loading of the view, so a view ready after
 * 200 ms still waits 600, and one that needs 900 waits 900.
 */
const THINKING_MS = 600;

/** The user's own words in a form, and not what it offered him. */
function wordsIn({ form, wordsIn: told }: CreativeTool, payload: ToolPayload): string {
  if (told) return told(payload);
  const { text = "", choice = "" } = payload;
  // A choice that matches no offered key counts as typed by him: text "a" and choice "b" give two
  // lines, and without a text the trim takes off the leading line break.
  const isOffered = typeof form === "object" && form.options?.some(({ key }) => key === choice);
  return isOffered ? text : `${text}\n${choice}`.trim();
}

/** Opens the creative tools in the conversation and carries out what their cards ask. */
export function useCompanionTools(scrollToBottom: () => void) {
  // A count and not a flag: with two tools opening at once it goes 0, 1, 2, 1, 0, and the first to
  // finish does not end the waiting of the other.
  const [openings, setOpenings] = useState(0);

  /** Scrolls to a card that has changed, if it is the last: one further up stays under the finger that pressed it. */
  const followCard = (id: string) => {
    if (currentChatMessages().at(-1)?.id === id) scrollToBottom();
  };

  async function insertTool(toolId: string): Promise<void> {
    const tool = getCreativeTool(toolId);
    if (!tool) return;
    void pinToolToQuickBar(toolId);
    if (tool.page) {
      void appendChatMessages(velmoMessage({ text: tool.page.picked }));
      scrollToBottom();
      return tool.page.open();
    }
    const scope = captureMemoryScope();
    setOpenings((count) => count + 1);
    await Promise.all([wait(THINKING_MS), loadToolView(tool)]);
    setOpenings((count) => count - 1);
    // Memory may have changed hands during the wait, and the card belongs to whoever asked for it.
    // The count goes down before this return, or `isOpening` would stay true.
    if (!isMemoryScopeCurrent(scope)) return;
    const refusal = tool.refusal?.();
    if (refusal) void appendChatMessages(velmoMessage({ text: refusal }));
    else void appendChatMessages(velmoMessage({ text: pickOne(tool.guides) }), newToolCard(toolId));
    scrollToBottom();
    void incrementCompanionMessages();
  }

  const processToolAction: ToolActionHandler = async ({ id, tool: toolId }, action, payload = {}) => {
    const tool = getCreativeTool(toolId);
    if (!id || !tool) return;
    if (action === "footer") return continueToolCard(id);
    const words = wordsIn(tool, payload);
    if (hearDanger(words, tool.reading)) return;
    // Started but not awaited yet, so that the card is followed once right after the start and
    // again when the run has ended.
    const run = runToolCard(id, payload, (onLate) => hearWithSecondEar(words, tool.reading, onLate));
    followCard(id);
    await run;
    followCard(id);
  };

  return { isOpening: openings > 0, insertTool, processToolAction };
}
