import { useState } from "react";
import { wait } from "@/core/async";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { incrementCompanionMessages } from "@/features/mind/memory/messageCounter";
import { requestVoiceCloudConsent } from "@/features/sound/voice/voiceConsent";
import { newMessage } from "@/features/talk/chat/model/chatMessage";
import { appendChatMessages, currentChatMessages } from "@/features/talk/chat/model/chatStore";
import {
  finishToolCard,
  newToolCard,
  runToolCard,
  showNextScene,
  toolGuideLine,
} from "@/features/talk/chat/model/toolCards";
import { isToolAvailable } from "@/features/talk/creativeTools/toolTiers";
import { meditationResultCopy } from "../meditation/breathTimeline";
import { parseMeditationSubmit } from "../meditation/parseMeditationSubmit";
import type { MeditationConfig, MeditationOutcome } from "../meditation/types";
import { pinToolToQuickBar } from "./quickToolPins";
import type { ToolActionHandler } from "./toolTypes";

const THINKING_MS = 600;

interface Practice {
  cardId: string;
  config: MeditationConfig;
}

/** Opens the creative tools in the conversation and carries out what their cards ask. */
export function useCompanionTools(scrollToBottom: () => void) {
  const [openings, setOpenings] = useState(0);
  const [practice, setPractice] = useState<Practice | null>(null);
  const [isLyingIn, setLyingIn] = useState(false);

  /** A card further up stays under the finger that pressed it. */
  const followCard = (id: string) => {
    if (currentChatMessages().at(-1)?.id === id) scrollToBottom();
  };

  async function insertTool(toolId: string): Promise<void> {
    if (!isToolAvailable(toolId)) return;
    void pinToolToQuickBar(toolId);
    const scope = captureMemoryScope();
    setOpenings((count) => count + 1);
    await wait(THINKING_MS);
    setOpenings((count) => count - 1);
    if (!isMemoryScopeCurrent(scope)) return;
    const guide = { ...newMessage(), role: "ai", name: "Velmo", text: toolGuideLine(toolId) } as const;
    void appendChatMessages(guide, newToolCard(toolId));
    scrollToBottom();
    void incrementCompanionMessages();
  }

  /** The guide's first words would ask for the cloud's voice, in the middle of the dark: better before. */
  async function startPractice(cardId: string, config: MeditationConfig): Promise<void> {
    const scope = captureMemoryScope();
    if (config.voice) await requestVoiceCloudConsent("tts").catch(() => false);
    if (isMemoryScopeCurrent(scope)) setPractice({ cardId, config });
  }

  const processToolAction: ToolActionHandler = async ({ id, tool }, action, payload) => {
    if (!id) return;
    if (action === "footer") return showNextScene(id);
    if (tool === "meditation") return startPractice(id, parseMeditationSubmit(payload));
    if (tool === "reverse_alarm") {
      setLyingIn(true);
      scrollToBottom();
    }
    const run = runToolCard(id, payload);
    followCard(id);
    await run;
    followCard(id);
  };

  /** A player that was closed at once leaves its card open for another try. */
  function finishMeditationLamp({ elapsedMs, completed, play }: MeditationOutcome): void {
    setPractice(null);
    if (!practice || (elapsedMs <= 0 && !completed)) return;
    // TODO(tasks): evidence for "meditation", and for "breathing" after the lamp, once the practice qualifies
    finishToolCard(practice.cardId, { output: meditationResultCopy(elapsedMs, completed, play) });
    followCard(practice.cardId);
  }

  return {
    isOpening: openings > 0,
    isLyingIn,
    practice: practice?.config ?? null,
    insertTool,
    processToolAction,
    finishMeditationLamp,
  };
}
