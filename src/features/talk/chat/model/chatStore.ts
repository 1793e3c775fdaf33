import { createEmitter } from "@/core/emitter";
import { asListOf, asRecord } from "@/core/read";
import { type ChangeOptions, createStoredState } from "@/core/storedState";
import { useStored } from "@/core/useStored";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { getMemoryContextCutoff, loadMemoryStore } from "@/features/mind/memory/memoryStore";
import { readCards } from "@/features/talk/cards/messageCards";
import { byId, type MergeShape } from "@/features/user/sync/merge";
import { kv } from "@/platform/kv";
import { chatMessageTimestamp } from "./chatMessage";
import type { ChatMessage } from "./chatTypes";

const KEEP = 200;

/** A sound that starts by itself starts once, not each time the conversation is read. */
function withoutAutoPlay(message: ChatMessage): ChatMessage {
  const { agentResult } = message;
  if (agentResult?.kind !== "sounds" || agentResult.autoPlayId === undefined) return message;
  const { autoPlayId: _, ...quiet } = agentResult;
  return { ...message, agentResult: quiet };
}

function withTime(message: ChatMessage): ChatMessage {
  const at = message.createdAt ? null : chatMessageTimestamp(message);
  return at === null ? message : { ...message, createdAt: new Date(at).toISOString() };
}

const toStored = (messages: readonly ChatMessage[]): ChatMessage[] =>
  messages
    .filter(({ voicePending }) => !voicePending)
    .slice(-KEEP)
    .map((message) => withTime(withoutAutoPlay(message)));

/** Cards are drawn at every start: one of a wrong form must not come in, from an older app or from the cloud. */
function readMessage(value: unknown): ChatMessage | undefined {
  const record = asRecord(value);
  if (typeof record?.text !== "string" || typeof record.role !== "string") return undefined;
  const message = { ...record, ...readCards(record) } as unknown as ChatMessage;
  // A role play that began in an older app goes on.
  if (record.rolePlay) message.toolState ??= asRecord(record.rolePlay);
  return withTime(withoutAutoPlay(message));
}

/** A tool that was at work when the app ended offers its form again. */
const withoutRun = (message: ChatMessage): ChatMessage =>
  message.state === "output" ? { ...message, state: "opened" } : message;

/** The conversation, as it stands on screen and, without drafts, on the phone and in the cloud. */
const chat = createStoredState<ChatMessage[]>({
  key: "@velmo_chat_messages_v1",
  storage: kv,
  follows: "account",
  syncDomain: "chat_messages",
  empty: () => [],
  decode: (stored) => asListOf(stored, readMessage)?.map(withoutRun),
  encode: toStored,
});

export const loadChatMessages = (): Promise<ChatMessage[]> => chat.load();
export const currentChatMessages = (): readonly ChatMessage[] => chat.get();
export const subscribeChatMessages = chat.subscribe;
export const useChatMessages = (): readonly ChatMessage[] => useStored(chat);

const saves = createEmitter<[isStored: boolean, messages: readonly ChatMessage[]]>();
/** Tells how each try to keep the conversation ended, and what it was to keep. */
export const subscribeChatSaves = saves.subscribe;

/** Answers whether the conversation is stored; callers need not mind, since somebody tells the user. */
export async function changeChatMessages(
  update: (messages: ChatMessage[]) => ChatMessage[],
  options?: ChangeOptions,
): Promise<boolean> {
  const scope = captureMemoryScope();
  const writing = chat.change(update, options);
  const messages = chat.get();
  const isStored = await writing;
  if (isMemoryScopeCurrent(scope)) saves.emit(isStored, messages);
  return isStored;
}

export const appendVoiceDraft = (draft: ChatMessage): Promise<boolean> =>
  changeChatMessages((list) => [...list, draft], { push: false });

/**
 * In front of recordings that are not sent yet, so that each answer follows its own question. A message that was such a
 * recording takes its place.
 */
export function appendChatMessages(...messages: ChatMessage[]): Promise<boolean> {
  const sent = messages.map(({ id }) => id);
  return changeChatMessages((list) => [
    ...list.filter(({ voicePending }) => !voicePending),
    ...messages,
    ...list.filter(({ id, voicePending }) => voicePending && !sent.includes(id)),
  ]);
}

export const updateChatMessage = (id: string, patch: Partial<ChatMessage>): Promise<boolean> =>
  changeChatMessages((list) => list.map((message) => (message.id === id ? { ...message, ...patch } : message)));

/** What was kept from the model over a question about danger, and meant none, counts as said. */
export async function giveBackToTalk(words: readonly string[], since: number): Promise<void> {
  const isHeld = ({ role, memoryControl, text, ...message }: ChatMessage) =>
    role === "user" &&
    memoryControl === true &&
    words.includes(text) &&
    (chatMessageTimestamp({ role, text, ...message }) ?? 0) > since;
  if (chat.get().some(isHeld)) {
    await changeChatMessages((list) =>
      list.map((message) => (isHeld(message) ? { ...message, memoryControl: undefined } : message)),
    );
  }
}

/**
 * Changes a recording that is not sent yet, or takes it away when `update` answers null; nothing happens once it is
 * sent. Drafts never leave the phone, so the cloud is not told.
 */
export const changeVoiceDraft = (id: string, update: (draft: ChatMessage) => ChatMessage | null): Promise<boolean> => {
  const isDraft = (message: ChatMessage) => message.id === id && message.voicePending !== undefined;
  return changeChatMessages(
    (list) => (list.some(isDraft) ? list.flatMap((entry) => (isDraft(entry) ? (update(entry) ?? []) : entry)) : list),
    { push: false },
  );
};

export const isVoiceDraft = (id: string): boolean =>
  chat.get().some((message) => message.id === id && message.voicePending !== undefined);

/** False for commands, for questions about memories, and for all that is older than the last thing the user took back. */
export function isChatMessageAvailableForContext(message: ChatMessage): boolean {
  if (message.memoryControl || message.memoryFollowUpIds?.length) return false;
  const cutoff = getMemoryContextCutoff();
  return cutoff === 0 || (chatMessageTimestamp(message) ?? 0) > cutoff;
}

export async function loadChatMessagesForContext(): Promise<ChatMessage[]> {
  const [messages] = await Promise.all([chat.load(), loadMemoryStore()]);
  return toStored(messages).filter(isChatMessageAvailableForContext);
}

const byTime = (messages: ChatMessage[]) =>
  messages
    .map((message, index) => ({ message, index, at: chatMessageTimestamp(message) ?? 0 }))
    .sort((a, b) => a.at - b.at || a.index - b.index)
    .map(({ message }) => message);

/** Conversations of two phones come together message by message. */
export const chatMergeShape: MergeShape<ChatMessage[]> = byId(
  (message) => message.id ?? `${message.role}:${message.createdAt ?? ""}:${message.text}`,
  (messages) => byTime(messages).slice(-KEEP),
);

export const getChatMessagesForSync = async (): Promise<ChatMessage[]> => toStored(await chat.load());

/** Drafts stand at the end, whatever came from the cloud. */
export async function applyChatMessagesFromSync(
  data: unknown,
  join: (local: ChatMessage[], remote: ChatMessage[]) => ChatMessage[],
): Promise<void> {
  const remote = asListOf(data, readMessage) ?? [];
  await chat.change((list) => [...join(toStored(list), remote), ...list.filter(({ voicePending }) => voicePending)], {
    push: false,
  });
}
