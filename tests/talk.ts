import { subscribe } from "node:diagnostics_channel";
import { vi } from "vitest";
import type { ChatScreen } from "@/features/talk/chat/turn/turnTypes";
import type { RunningServer } from "../server/app";
import { type Disk, startApp } from "./phones";

const { setTimeout: startTimer } = globalThis;
let requestsUnderWay = 0;
const count = (change: number) => () => {
  requestsUnderWay += change;
};
subscribe("undici:request:create", count(1));
for (const end of ["trailers", "error"]) subscribe(`undici:request:${end}`, count(-1));

/**
 * Lets the network work for real while the app's own waits pass by themselves. A request needs real time, however little:
 * without it the app's time limits would ring first.
 */
export async function until(isOver: () => boolean, stepMs = 10) {
  while (!isOver()) {
    await vi.advanceTimersByTimeAsync(stepMs);
    await new Promise<void>((resolve) => (requestsUnderWay > 0 ? startTimer(resolve, 1) : setImmediate(resolve)));
  }
}
export async function through<T>(work: Promise<T>, stepMs?: number): Promise<T> {
  let isOver = false;
  const end = () => {
    isOver = true;
  };
  work.then(end, end);
  await until(() => isOver, stepMs);
  return work;
}

/** Waits long enough for every write to end. */
export const pause = () => through(new Promise((resolve) => setTimeout(resolve, 500)));

/** A phone on which the conversation is open, in the evening. */
export async function openTalk(server: RunningServer, disk?: Disk, number?: string) {
  const app = await startApp(server, disk);
  const [
    { ChatSession },
    { sendMessage },
    store,
    { getCircadianState },
    styles,
    memories,
    consults,
    bootstrap,
    alarm,
    denial,
    standing,
  ] = await Promise.all([
    import("@/features/talk/chat/turn/chatSession"),
    import("@/features/talk/chat/turn/sendMessage"),
    import("@/features/talk/chat/model/chatStore"),
    import("@/features/mind/velmo/persona/circadian"),
    import("@/features/talk/chat/routing/styleModeStore"),
    import("@/features/mind/memory/memoryOperations"),
    import("@/features/talk/consult/sessionStore"),
    import("@/features/talk/companion/chat/useCompanionBootstrap"),
    import("@/features/talk/chat/routing/alarmCard"),
    import("@/features/talk/chat/routing/dismissDanger"),
    import("@/features/talk/chat/routing/howThingsStand"),
  ]);
  await through<unknown>(number ? app.logIn(number) : app.ensureApiSession());
  const seen = { draft: "", isTyping: false, toasts: [] as string[], spoken: [] as string[], silenced: 0, hushed: 0 };
  const screen: ChatScreen = {
    circadian: () => ({ ...getCircadianState([]), phase: "active", canChat: true }),
    isRising: () => false,
    profile: () => ({ nickname: "" }) as never,
    persona: () => null,
    readDraft: () => seen.draft,
    writeDraft: (text) => {
      seen.draft = text;
    },
    setTyping: (isTyping) => {
      seen.isTyping = isTyping;
    },
    scrollToBottom: () => undefined,
    toast: (text) => seen.toasts.push(text),
    speak: (text) => seen.spoken.push(text),
    stopSpeaking: () => {
      seen.silenced += 1;
    },
    stopReading: () => {
      seen.hushed += 1;
    },
  };
  const session = new ChatSession(screen);
  session.open();
  await through(store.loadChatMessages());
  const send = (...message: [text?: string, options?: Parameters<typeof sendMessage>[2]]) =>
    sendMessage(session, ...message);
  return {
    ...app,
    ...store,
    ...styles,
    ...memories,
    ...consults,
    ...bootstrap,
    ...alarm,
    ...denial,
    ...standing,
    app,
    screen,
    session,
    seen,
    send,
    /** Says something and waits for the answer: the messages that came of it. */
    async say(...message: Parameters<typeof send>) {
      const before = store.currentChatMessages().length;
      await through(send(...message));
      return store.currentChatMessages().slice(before);
    },
    texts: () => store.currentChatMessages().map(({ text }) => text),
  };
}
