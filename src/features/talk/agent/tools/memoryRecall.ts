import { cutText } from "@/core/cutText";
import { toSimplified } from "@/core/simplified";
import { isMemoryActive, listMemoriesForUi } from "@/features/mind/memory/memoryOperations";
import { loadMemoryStore } from "@/features/mind/memory/memoryStore";
import { A_WORD, aboutTheSame } from "@/features/mind/memory/sameMatter";
import type { MemoryEntry } from "@/features/mind/memory/types";
import { KIND_LABELS } from "@/features/mind/memory/ui/memoryLabels";
import { loadSleepPersona } from "@/features/user/profile/personaStore";
import type { AgentPayload, AgentTool, ToolAnswer } from "../agentTypes";
import { said, whole } from "../requests/phrases";
import { problem } from "./sleepTools";

const SHOWN = 12;
const LONGEST = 60;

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

const ASKS_FOR_ALL = /哪些|[些点][啥什么]|多少(?!钱|斤|岁)|几条|都(?:知道|晓得|记|存)|列(?:出|一下|给)|念/;
const ASKS = /[吗呢?？]|什么|啥|来着|记得/;
const ASKS_NAME = /我(?:是谁|谁|叫|姓|的?名)/;
/** However it was told. */
const NAME = "我叫，叫我，我姓";
const OWN_NAME = /我(?:的?(?:全|小|大|真)?名字?|叫|姓)|[叫喊称]我/;
const OTHERS =
  "[爸妈爹娘爷奶公婆姥姨姑舅叔伯哥姐弟妹儿女娃孩孙狗猫]|老[公婆伴板]|先生|太太|媳妇|丈夫|妻子|对象|男友|女友|宝宝|闺女|[室舍朋]友|同[事学]|领导";
const NAMES_OTHERS = new RegExp(`${OTHERS}|谁|哪个|家|他|她`);
const OF_OTHERS = new RegExp(`^我(?:们|家|的)*(?:外|男|女)?(?:${OTHERS})`);
const MOST = 3;
const quote = (items: readonly { text: string }[]) =>
  items
    .slice(0, MOST)
    .map(({ text }) => `「${cutText(text, LONGEST)}」`)
    .join("、");

const answer = (summary: string, payload: AgentPayload = { kind: "action", action: "recall" }): ToolAnswer => ({
  summary,
  payload,
  followUpChips: ["Velmo记得什么"],
});

/** What Velmo knows of the one matter that is asked after, or else the user's own words about it. */
async function tellMatter(
  question: string,
  kept: readonly MemoryEntry[],
  told: readonly string[],
): Promise<ToolAnswer> {
  // What she has found in the nights is nothing that he told her.
  const facts = kept.filter(({ kind }) => kind !== "pattern");
  const asksName = ASKS_NAME.test(toSimplified(question));
  const isOfHimself = !NAMES_OTHERS.test(toSimplified(question));
  const known = aboutTheSame(asksName ? NAME : question, facts).filter(({ text }) => {
    const fact = toSimplified(text);
    return asksName ? OWN_NAME.test(fact) : !(isOfHimself && OF_OTHERS.test(fact));
  });
  if (known.length) {
    // What stands in the text goes to the AI with the next message, and what stands on the card doesn't.
    return known.every((memory) => isMemoryActive(memory))
      ? answer(`我记着：${quote(known)}。`)
      : answer("这件事我记着，写在下面了。", { kind: "text", markdown: quote(known) });
  }
  const nickname = (await loadSleepPersona())?.nickname.trim();
  if (nickname && asksName) return answer(`你叫${nickname}。`);
  const said = aboutTheSame(
    question,
    told.filter((text) => !ASKS.test(toSimplified(text))).map((text) => ({ text })),
    A_WORD,
  );
  return answer(
    said.length ? `你在这儿说过：${quote(said)}。` : "这件事我没记着。再告诉我一遍，开头加上「记住」，我就留着。",
  );
}

export const memoryRecallTool: AgentTool = {
  id: "memory.recall",
  request: {
    labels: ["recall"],
    finds: (text) => asksForMemories(text) && !/别记|不要记|忘记|删掉/.test(text),
    plainly: whole("还?记得(?:我(?:什么|哪些事)?)?(?:什么|哪些事|吗)", "(?:列出|查看|打开)(?:Velmo|我)的记忆"),
  },
  wording: "exact",
  async run({ heardAs, text = "", told = [] }) {
    await loadMemoryStore();
    const memories = listMemoriesForUi();
    const kept = memories.filter(({ pending }) => !pending);
    if (heardAs && !ASKS_FOR_ALL.test(toSimplified(text))) return tellMatter(text, kept, told);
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
