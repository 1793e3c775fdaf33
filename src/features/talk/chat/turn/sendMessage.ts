import { withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { getMemoryContextCutoff } from "@/features/mind/memory/memoryStore";
import { incrementCompanionMessages } from "@/features/mind/memory/messageCounter";
import { getForceWakeRemainingMs, isForceAwake } from "@/features/mind/velmo/persona/forcedWake";
import { isCircadianGraceActive } from "@/features/mind/velmo/persona/grace";
import { snapshotFromCircadian } from "@/features/mind/velmo/persona/personalitySnapshot";
import { hearBesides } from "@/features/mind/velmo/said/hearTalk";
import { isValidConsultAnswer } from "@/features/talk/consult/continuation";
import { loadConsultSession } from "@/features/talk/consult/sessionStore";
import { isPlainDenial } from "@/features/talk/safety/denial";
import { newMessage } from "../model/chatMessage";
import { appendChatMessages, changeVoiceDraft, currentChatMessages, updateChatMessage } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";
import {
  currentDanger,
  dismissDanger,
  hearDanger,
  heldWords,
  lastAlarmReason,
  takenBackBy,
  wasAlarmedLately,
} from "../routing/dangerEar";
import type { ChatSession } from "./chatSession";
import { deliverReply } from "./deliverReply";
import { answerLocally, sayBesides } from "./localReply";
import { runMemoryCommand } from "./memoryCommands";
import { isForPlaying, readMessage } from "./readMessage";
import type { SendOptions, Turn, TurnResult } from "./turnTypes";
import { reopenCase, waitingAfter, waitingMessages } from "./waiting";
import type { Wants } from "./wantsTypes";

const log = createLog("companion");
const REPLY_LIMIT_MS = 180_000;

/** Puts the user's line into the conversation, in the place of the draft that it was. Velmo reads no older answer over it. */
function addUserMessage(
  { screen }: ChatSession,
  text: string,
  replaceMessageId: string | undefined,
  more: Partial<ChatMessage>,
): string {
  screen.stopReading();
  const fresh = newMessage();
  const id = replaceMessageId ?? fresh.id;
  void appendChatMessages({ ...fresh, role: "user", text, ...more, id });
  return id;
}

/** The conversation as it stands, or as it stood when that message was written, or spoken as a draft. */
function messagesBefore(messageId?: string): ChatMessage[] {
  const list = [...currentChatMessages()];
  const at = messageId ? list.findIndex(({ id }) => id === messageId) : -1;
  return at >= 0 ? list.slice(0, at) : list;
}

interface Read {
  history: readonly ChatMessage[];
  wants: Wants;
}

/** What a message wants, in view of what was said before it. Buttons have their say in their options. */
function read({ lastAnswer }: ChatSession, text: string, options: SendOptions): Read {
  const history = messagesBefore(options.waiting?.id ?? options.replaceMessageId);
  const isButton = options.consultAnswer || options.consultControl;
  const wants = isButton ? { request: text, sound: null, other: null } : readMessage(text, { history, lastAnswer });
  return { history, wants };
}

/** Is the tapped option still one of the question that stands open? */
async function isAnswerOpen({ consultAnswer }: SendOptions): Promise<boolean> {
  if (!consultAnswer) return true;
  const session = await loadConsultSession();
  return session !== null && isValidConsultAnswer(session, consultAnswer);
}

/** Passes the gates in front of a reply; answers the turn, or why there is none. */
async function openTurn(
  session: ChatSession,
  text: string,
  options: SendOptions,
  signal: AbortSignal,
  { history, wants }: Read,
): Promise<Turn | TurnResult> {
  const { screen } = session;
  const { isDenial, waiting, explained } = options;
  const scope = captureMemoryScope();
  const isTurnCurrent = () => !signal.aborted && isMemoryScopeCurrent(scope);
  await session.pausesSettled();
  if (!isTurnCurrent()) return null;
  const isOpen = await isAnswerOpen(options);
  if (!isTurnCurrent()) return null;
  if (!isOpen) {
    screen.toast("这个问题已更新，请选最新一题");
    return "";
  }
  const circadian = screen.circadian();
  // Who was asked whether he is in danger is heard out, whatever the hour.
  const isNeeded = wasAlarmedLately() || isDenial === true || waiting !== undefined || takenBackBy(text) !== null;
  const isForced = isForceAwake() && !isNeeded;
  const snapshot = snapshotFromCircadian(circadian, {
    isForceAwake: isForced,
    forceWakeRemainingMs: getForceWakeRemainingMs(),
    persona: screen.persona(),
    circadianGraceActive: isNeeded || isCircadianGraceActive(),
  });
  if (!snapshot.canChat && !screen.isRising()) {
    screen.toast("Velmo这会儿在休息，可以留言或花能量摇醒我");
    return null;
  }
  const cutoff = getMemoryContextCutoff();
  const isCommand = Boolean(options.consultControl) || isCommandAlone(wants);
  const more = { consultAnswer: options.consultAnswer, ...(isCommand && { memoryControl: true }) };
  const messageId = waiting?.id ?? addUserMessage(session, text, options.replaceMessageId, more);
  if (!waiting) void incrementCompanionMessages();
  else if (isCommand) void updateChatMessage(messageId, more);
  screen.scrollToBottom();
  const turn: Turn = {
    text,
    options,
    scope,
    startedAt: Date.now(),
    history,
    messageId,
    snapshot,
    isDrowsy: isForced && !circadian.canChat,
    wants,
    request: wants.request,
    question: [text, explained].filter(Boolean).join("\n"),
    style: "chat",
    mode: "auto",
    isOver: false,
    isTurnCurrent,
    isReplyCurrent: () => !turn.isOver && isTurnCurrent() && cutoff === getMemoryContextCutoff(),
  };
  return turn;
}

/** Settles at once when the turn is cancelled, whatever is still under way. */
function untilCancelled<T>(work: Promise<T>, signal: AbortSignal): Promise<T | null> {
  return new Promise((resolve, reject) => {
    const cancel = () => resolve(null);
    signal.addEventListener("abort", cancel, { once: true });
    work.then(resolve, reject).finally(() => signal.removeEventListener("abort", cancel));
  });
}

/** "Remember that": done on the phone alone, and not to be taken back half done. */
const isCommandAlone = ({ sound, other }: Wants): boolean => !sound && other?.to === "memory" && other.isPlain;

async function runTurn(
  session: ChatSession,
  text: string,
  options: SendOptions,
  signal: AbortSignal,
  message = read(session, text, options),
): Promise<TurnResult> {
  const turn = await openTurn(session, text, options, signal, message);
  if (turn === null || typeof turn === "string") return turn;
  const { other } = turn.wants;
  session.screen.setTyping(true);
  try {
    if (isCommandAlone(turn.wants) && other?.to === "memory")
      return await runMemoryCommand(session, turn, other.command);
    return await untilCancelled(withTimeLimit(deliverReply(session, turn), REPLY_LIMIT_MS), signal);
  } catch (failure) {
    log.warn("no reply", failure);
    const isWanted = turn.isReplyCurrent();
    turn.isOver = true;
    return isWanted ? answerLocally(session, turn, failure) : null;
  } finally {
    if (turn.isTurnCurrent()) session.screen.setTyping(false);
  }
}

/** Answers a message that stands there already. */
async function answerWaiting(session: ChatSession, waiting: ChatMessage, options: SendOptions, signal: AbortSignal) {
  await runTurn(session, waiting.text, { ...options, waiting }, signal).catch((failure: unknown) =>
    log.warn("a message still waits", failure),
  );
}

/**
 * A question about danger that was heard late cut the next message off from its answer. Who puts the card away without a
 * word gets it now.
 */
export async function answerAfterCard(session: ChatSession): Promise<void> {
  const [message] = session.isBusy || currentDanger() ? [] : waitingAfter(heldWords());
  if (!message) return;
  const turn = session.beginTurn();
  await answerWaiting(session, message, { speak: false }, turn.signal);
  session.endTurn(turn);
}

/** Nothing that the user said or typed is lost when it could not be sent. */
function giveBack(
  { screen }: ChatSession,
  text: string,
  { replaceMessageId, consultAnswer, consultControl }: SendOptions,
) {
  if (replaceMessageId) void changeVoiceDraft(replaceMessageId, () => null);
  if (consultAnswer || consultControl) return;
  const typed = screen.readDraft();
  screen.writeDraft(typed.trim() ? `${typed}\n${text}` : text);
}

/** The road of one message, from the composer, a chip, a button or a recording, to Velmo's reply. Never rejects. */
export async function sendMessage(session: ChatSession, given?: string, options: SendOptions = {}): Promise<void> {
  const { screen } = session;
  const scope = captureMemoryScope();
  const text = (given ?? screen.readDraft()).trim();
  if (!text || !isMemoryScopeCurrent(scope)) return;
  const clearDraft = () => given === undefined && screen.writeDraft("");

  if (hearDanger(text, "words", hearBesides, true)) {
    clearDraft();
    addUserMessage(session, text, options.replaceMessageId, { memoryControl: true });
    screen.scrollToBottom();
    return;
  }
  const message = read(session, text, options);
  const { other } = message.wants;
  const control = options.consultControl?.type ?? (other?.to === "case" ? other.control : null);
  // A sound that keeps somebody awake does not wait until Velmo has thought, nor does it end the thinking.
  const isToSound = isForPlaying(message.wants);
  const isAside = isToSound && session.isBusy;
  if (!isAside && (control === "pause" || control === "finish")) session.cancelTurn();
  if (!isAside && session.isBusy) return screen.toast("上一条还在处理，稍等…");
  const held = heldWords(text);
  // Somebody may have made him deny it.
  const isSpoken = options.speak !== false && lastAlarmReason() !== "violence";
  // A button's "no" answers the consultation.
  const isTyped = !options.consultAnswer && !options.consultControl;
  const denial = isToSound ? null : dismissDanger(isTyped ? text : "");
  const turn = isAside ? new AbortController() : session.beginTurn();
  clearDraft();
  const isWanted = () => !turn.signal.aborted && isMemoryScopeCurrent(scope);
  try {
    if (denial) await reopenCase(session, held, isWanted);
    const waiting = denial === "only" ? waitingMessages(held) : [];
    const denied = { isDenial: denial === "only", isAnswerNext: waiting.length > 0 };
    const result = await runTurn(
      session,
      text,
      { ...options, ...denied },
      turn.signal,
      // A case that the card had set aside is open again.
      denial ? undefined : message,
    );
    if (result === null && isWanted()) giveBack(session, text, options);
    const { sound, other: wish, told } = message.wants;
    // A complaint beside the wish has its own answer.
    const isAnswered = told !== undefined || (wish?.to === "tool" && wish.question !== undefined);
    const isDone = result !== null && !isAnswered && (sound !== null || wish?.to === "tool");
    if (isDone && isWanted()) sayBesides(session, text);
    for (const asked of waiting) {
      if (!isWanted()) break;
      const explained = held.includes(asked.text) && !isPlainDenial(text) ? text : undefined;
      await answerWaiting(session, asked, { explained, speak: isSpoken }, turn.signal);
    }
  } catch (failure) {
    log.warn("a message was not sent", failure);
    if (!isWanted()) return;
    giveBack(session, text, options);
    screen.toast("发送失败，请重试");
  } finally {
    session.endTurn(turn);
    if (isAside && session.isBusy) screen.setTyping(true);
  }
}
