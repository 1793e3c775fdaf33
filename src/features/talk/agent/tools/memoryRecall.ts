import { isMemoryActive, listMemoriesForUi } from "@/features/mind/memory/memoryOperations";
import { loadMemoryStore } from "@/features/mind/memory/memoryStore";
import type { MemoryEntry } from "@/features/mind/memory/types";
import { KIND_LABELS } from "@/features/mind/memory/ui/memoryLabels";
import type { AgentTool } from "../agentTypes";
import { said, whole } from "../requests/phrases";
import { problem } from "./sleepTools";

const SHOWN = 12;

function toRow(memory: MemoryEntry): string[] {
  const { kind, text, createdAt } = memory;
  const made = new Date(createdAt);
  const date = Number.isNaN(made.getTime()) ? "" : `${made.getMonth() + 1}/${made.getDate()}`;
  const short = text.length > 36 ? `${text.slice(0, 36)}…` : text;
  return [KIND_LABELS[kind] ?? kind, short, date, isMemoryActive(memory) ? "可参考" : "暂停参考"];
}

const asksForMemories = said(
  "你记得|你还记得|记得(?:我|哪些事)?什么|Velmo记得|(?:我|Velmo)的记忆|记忆列表",
  "列出 … 记忆",
);

export const memoryRecallTool: AgentTool = {
  id: "memory.recall",
  request: {
    finds: (text) => asksForMemories(text) && !/别记|不要记|忘记|删掉/.test(text),
    plainly: whole("还?记得(?:我(?:什么|哪些事)?)?(?:什么|哪些事|吗)", "(?:列出|查看|打开)(?:Velmo|我)的记忆"),
  },
  wording: "exact",
  async run() {
    await loadMemoryStore();
    const memories = listMemoriesForUi();
    const kept = memories.filter(({ pending }) => !pending);
    if (!kept.length) {
      return problem(
        "还没有沉淀下来的记忆。你可以说「记住：我睡前喜欢听雨声」。",
        "暂无长期记忆",
        "聊天时说「记住…」，或白天留便签",
        ["记住：我睡前喜欢听雨声", "昨晚怎么样"],
      );
    }
    const rows = kept.slice(0, SHOWN).map(toRow);
    return {
      summary: `有 ${kept.length} 条长期记忆和 ${memories.length - kept.length} 条待交付便签。这里显示最近 ${rows.length} 条长期记忆，完整列表可在「Velmo记得」查看。`,
      payload: {
        kind: "table",
        title: "Velmo记得",
        columns: ["类型", "内容", "时间", "状态"],
        rows,
        source: "长期记忆库",
      },
      followUpChips: ["睡眠报告", "我是什么睡眠类型", "今晚帮我安排"],
    };
  },
};
