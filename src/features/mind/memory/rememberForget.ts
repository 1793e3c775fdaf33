import { asWritten, toSimplified } from "@/core/simplified";
import { scheduleEpisodeFollowUp } from "./derivedMemories";
import { addMemory, findMemoriesToForget } from "./memoryOperations";
import type { MemoryEntry } from "./types";

const CONTENT = "[：:，,]?\\s*(\\S[\\s\\S]*)$";
const ACKNOWLEDGEMENTS = ["好，我记下了：", "嗯，我会记得的——", "收到了，以后聊天会记得这件事：", "放进心里了："];

/** "This" names nothing that could be looked for. */
const BARE_FORGET = /^(?:别记(?:这个|住)?|忘记这个|不要记了|忘记吧)[\p{P}\s]*$/u;
/** Plain words for it; only the first say outright that something is to be deleted. */
const DELETE = new RegExp(`^删掉?(?:这条)?记忆${CONTENT}`);
const FORGET = [
  new RegExp(`^别记(?![仇恨错])(?:这个|[住得着])?${CONTENT}`),
  new RegExp(`^不要记得?(?![仇恨错])${CONTENT}`),
];
/** "忘记…", which is also how people say that something slipped their mind. */
const FORGOT = new RegExp(`^忘[记掉](?:这个)?${CONTENT}`);
const TELLS_OR_ASKS = /了[\p{P}\s]*$|怎么|[吗呢?？]/u;
/** Named by its words, as Velmo quotes them. */
const FORGET_QUOTED = /^忘掉「([\s\S]+)」$/;
const FORGET_HELP = "请说出要删除的完整内容，或打开「设置 → Velmo与记忆 → Velmo记得」选择记忆。";

/** "记住了吗" and "忘记了" are no commands, and what is left of them would be found in many a memory. */
const NO_CONTENT = /^了?[吗没么吧啊呀哦]?[\p{P}\s]*$/u;

function firstContent(text: string, patterns: RegExp[]): string | undefined {
  const plain = toSimplified(text);
  const found = patterns.map((pattern) => pattern.exec(plain)?.[1]?.trim());
  const content = found.find((words) => words && !NO_CONTENT.test(words));
  return content && asWritten(text, content);
}

export const buildRememberAck = (content: string): string =>
  `${ACKNOWLEDGEMENTS[Math.floor(Math.random() * ACKNOWLEDGEMENTS.length)]}${content}`;

/** "Don't forget the umbrella": something is to be done. */
const TO_BE_DONE = /^(?:别忘了|要记得)/;

/** `request`: the words in which somebody asked to keep it. */
export function saveExplicitRemember(text: string, sourceMessageId: string, request = ""): Promise<MemoryEntry> {
  const followUpAt = scheduleEpisodeFollowUp(text) ?? undefined;
  return addMemory({
    kind: TO_BE_DONE.test(toSimplified(request.trim())) ? "commitment" : "fact",
    text,
    source: "user",
    sourceMessageId,
    salience: 0.85,
    followUpDone: false,
    ...(followUpAt && { followUpAt, tags: ["followup", "anxiety"] }),
  });
}

export interface ForgetRequest {
  /** What is to be forgotten; "last" when the request names nothing. */
  query: string;
  /** "忘记带伞" may tell of an umbrella left at home, and "不要记得我妈" of grief: nothing goes without a question. */
  isSure: boolean;
}

/** A full stop that dictation added stands in few memories, and so does what softens the request, or says "that matter of". */
const asRemembered = (query: string) =>
  findMemoriesToForget(query).length ? query : query.replace(/(?:[这那]?[件个]?事(?:儿|情)?)?吧?[\p{P}\s]*$/u, "");

export function parseForgetRequest(text: string): ForgetRequest | null {
  const command = text.trim();
  if (BARE_FORGET.test(command)) return { query: "last", isSure: true };
  const [, quoted] = FORGET_QUOTED.exec(command) ?? [];
  if (quoted) return { query: quoted, isSure: false };
  const named = firstContent(command, [DELETE, ...FORGET]);
  if (named) return { query: asRemembered(named), isSure: DELETE.test(toSimplified(command)) };
  const query = TELLS_OR_ASKS.test(command) ? "" : asRemembered(firstContent(command, [FORGOT]) ?? "");
  // What no memory speaks of can't be meant.
  return findMemoriesToForget(query).length ? { query, isSure: false } : null;
}

export function describeForgetCandidates(query: string): string | null {
  const found = query === "last" ? [] : findMemoriesToForget(query);
  if (found.length < 2) return null;
  const list = found.slice(0, 3).map(({ text }) => `「${text.slice(0, 50)}」`);
  return `找到多条匹配的记忆（${list.join("、")}）。请发完整内容，或在「Velmo记得」里选一条删除。`;
}

const quote = ({ text }: MemoryEntry) => `「${text.length > 20 ? `${text.slice(0, 20)}…` : text}」`;

export const buildForgetQuestion = (memory: MemoryEntry): string => `要我忘掉${quote(memory)}吗？`;
export const buildForgetAck = (memory: MemoryEntry | null): string =>
  memory ? `好，我不记${quote(memory)}了。` : FORGET_HELP;
