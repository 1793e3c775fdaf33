import { cutCaption, cutText } from "@/core/cutText";
import { localClock } from "@/core/time";
import { reportRemembered } from "@/features/mind/memory/derivedMemories";
import { getDueFollowUpMemories } from "@/features/mind/memory/memoryOperations";
import { tellMemory } from "@/features/mind/memory/toldOn";
import type { MemoryEntry } from "@/features/mind/memory/types";
import type { AgentResult } from "@/features/talk/agent/agentTypes";
import { emitProactiveAgent, type ProactiveAgentEvent } from "./bus";

export interface ProactiveMessage extends AgentResult {
  memoryFollowUpIds?: string[];
}

const SHOWN = 3;

export function emitMemoryFollowUp(): void {
  const memoryIds = getDueFollowUpMemories().map(({ id }) => id);
  if (memoryIds.length) emitProactiveAgent({ type: "memory_followup", memoryIds });
}

/** Only what the user said is quoted; a report that Velmo explained is named. */
function askAfter(memories: MemoryEntry[]): string {
  const [first, ...others] = memories.filter((memory) => !reportRemembered(memory));
  if (!first) return `上次一起看过${memories.map(reportRemembered).join("和")}，现在还想聊聊吗？`;
  const quote = first.text.length > 24 ? `${cutCaption(first.text, 24)}…` : first.text;
  return others.length
    ? `你之前提过几件事，包括「${quote}」。如果还想聊，可以从任何一件说起。`
    : `你之前提过「${quote}」，现在还想聊聊吗？`;
}

export function buildMemoryFollowUpResult(memories: MemoryEntry[]): ProactiveMessage | null {
  if (!memories.length) return null;
  const lines = memories.slice(0, SHOWN).map((memory) => `· ${tellMemory(memory)}`);
  return {
    toolId: "proactive.memory",
    summary: askAfter(memories),
    payload: {
      kind: "text",
      markdown: ["**Velmo回访**", "", ...lines, "", "要是还想聊，我在这儿。"].join("\n"),
      source: "记忆回访",
    },
    followUpChips: ["昨晚怎么样", "睡眠报告", "今晚有点焦虑"],
  };
}

/** What Velmo says to an event; nothing when there is no longer anything to say. */
export function buildProactiveAgentMessage(event: ProactiveAgentEvent): ProactiveMessage | null {
  if (event.type === "dream_recorded") {
    const { hour } = localClock();
    // Most dreams are told when one wakes: then this is the morning.
    const when = hour >= 5 && hour < 17 ? "" : "明早";
    return {
      toolId: "proactive.dream",
      summary: `记下了你的梦：「${cutText(event.preview, 30)}…」${when}要解梦吗？`,
      payload: {
        kind: "text",
        markdown: "你刚记下的梦，我还留着。\n\n要说「帮我解梦」或「替我看后面」。",
        source: "梦境日记",
      },
      followUpChips: ["帮我解梦", "派遣梦境替身"],
    };
  }
  if (event.type === "task_claimed") {
    const { taskName, earned, lines } = event;
    return {
      toolId: "proactive.task",
      summary: `${lines[0] ?? `完成了 ${taskName}`} 能量 +${earned}，我看见了。`,
      payload: {
        kind: "text",
        markdown: `**${taskName}** 已完成\n\n${lines.join("\n")}\n\n+${earned} 能量`,
        source: "任务见证",
      },
    };
  }
  const due = getDueFollowUpMemories().filter(({ id }) => event.memoryIds.includes(id));
  const shown = due.slice(0, SHOWN);
  const message = buildMemoryFollowUpResult(shown);
  return message && { ...message, memoryFollowUpIds: shown.map(({ id }) => id) };
}
