import { scheduleEpisodeFollowUp } from "./derivedMemories";
import { addMemory, findMemoriesToForget, forgetMatchingMemory } from "./memoryOperations";
import type { MemoryEntry } from "./types";

export interface RememberCommand {
  kind: "fact" | "commitment";
  text: string;
}

const CONTENT = "[：:，,]?\\s*(\\S[\\s\\S]*)$";
const REMEMBER: [RegExp, RememberCommand["kind"]][] = [
  [new RegExp(`^记住${CONTENT}`), "fact"],
  [new RegExp(`^别忘了${CONTENT}`), "commitment"],
  [new RegExp(`^要记得${CONTENT}`), "commitment"],
  [new RegExp(`^帮我记(?:[住下]|一下(?!.{0,8}梦))${CONTENT}`), "fact"],
  [new RegExp(`^Velmo[，,]?记住${CONTENT}`, "i"), "fact"],
];
const ACKNOWLEDGEMENTS = ["好，我记下了：", "嗯，我会记得的——", "收到了，以后聊天会记得这件事：", "放进心里了："];

/** "This" names nothing that could be looked for. */
const BARE_FORGET = /^(?:别记(?:这个|住)?|忘记这个|不要记了|忘记吧)[\p{P}\s]*$/u;
const FORGET = [
  new RegExp(`^别记(?:这个|住)?${CONTENT}`),
  new RegExp(`^忘[记掉](?:这个)?${CONTENT}`),
  new RegExp(`^删掉?(?:这条)?记忆${CONTENT}`),
  new RegExp(`^不要记${CONTENT}`),
];
const FORGET_HELP = "请说出要删除的完整内容，或打开「设置 → Velmo与记忆 → Velmo记得」选择记忆。";

/** "记住了吗" and "忘记了" are no commands, and what is left of them would be found in many a memory. */
const NO_CONTENT = /^了?[吗没么吧啊呀哦]?[\p{P}\s]*$/u;

const firstContent = (text: string, patterns: RegExp[]) =>
  patterns.map((pattern) => pattern.exec(text)?.[1]?.trim()).find((content) => content && !NO_CONTENT.test(content));

export function parseExplicitRemember(text: string): RememberCommand | null {
  for (const [pattern, kind] of REMEMBER) {
    const content = firstContent(text.trim(), [pattern]);
    if (content) return { kind, text: content };
  }
  return null;
}

export const buildRememberAck = (content: string): string =>
  `${ACKNOWLEDGEMENTS[Math.floor(Math.random() * ACKNOWLEDGEMENTS.length)]}${content}`;

export function saveExplicitRemember({ kind, text }: RememberCommand, sourceMessageId: string): Promise<MemoryEntry> {
  const followUpAt = scheduleEpisodeFollowUp(text) ?? undefined;
  return addMemory({
    kind,
    text,
    source: "user",
    sourceMessageId,
    salience: 0.85,
    followUpDone: false,
    ...(followUpAt && { followUpAt, tags: ["followup", "anxiety"] }),
  });
}

/** What to forget; "last" for a command that names nothing. */
export function parseForgetRequest(text: string): string | null {
  const command = text.trim();
  return BARE_FORGET.test(command) ? "last" : (firstContent(command, FORGET) ?? null);
}

/** Removes the one memory that is meant; none when there are several. */
export async function tryForgetMemory(text: string): Promise<MemoryEntry | null> {
  const query = parseForgetRequest(text);
  return query && query !== "last" ? forgetMatchingMemory(query) : null;
}

export function describeForgetCandidates(query: string): string | null {
  const found = query === "last" ? [] : findMemoriesToForget(query);
  if (found.length < 2) return null;
  const list = found.slice(0, 3).map(({ text }) => `「${text.slice(0, 50)}」`);
  return `找到多条匹配的记忆（${list.join("、")}）。请发完整内容，或在「Velmo记得」里选一条删除。`;
}

export function buildForgetAck(memory: MemoryEntry | null): string {
  if (!memory) return FORGET_HELP;
  return `好，我不记「${memory.text.length > 20 ? `${memory.text.slice(0, 20)}…` : memory.text}」了。`;
}
