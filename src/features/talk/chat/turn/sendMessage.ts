import { rest, withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { getMemoryContextCutoff } from "@/features/mind/memory/memoryStore";
import { incrementCompanionMessages } from "@/features/mind/memory/messageCounter";
import { hearBesides } from "@/features/mind/velmo/said/hearTalk";
import { isValidConsultAnswer } from "@/features/talk/consult/continuation";
import { loadConsultSession } from "@/features/talk/consult/sessionStore";
import { isPlainDenial } from "@/features/talk/safety/denial";
import { currentChatMessages, updateChatMessage } from "../model/chatStore";
import type { ChatMessage } from "../model/chatTypes";
import { currentDanger } from "../routing/alarmCard";
import { hearDanger } from "../routing/dangerEar";
import { dismissDanger } from "../routing/dismissDanger";
import { mayBeOverheard, wasAlarmedLately } from "../routing/howThingsStand";
import { takenBackBy } from "../routing/pastDangers";
import { heldWords } from "../routing/readAnswer";
import { IS_WELL, offeredNow, tapsNone } from "../routing/tapsNone";
import { answerSuggested } from "../text/suggested";
import type { ChatSession } from "./chatSession";
import { deliverReply } from "./deliverReply";
import { answerBesideCard, answerLocally, sayBesides } from "./localReply";
import { runMemoryCommand } from "./memoryCommands";
import { endRefutedWorry } from "./mereWorry";
import { prepareForDanger, prepareForTalk } from "./openEars";
import { isForPlaying, readMessage } from "./readMessage";
import { addReply } from "./replies";
import type { SendOptions, Turn, TurnResult } from "./turnTypes";
import { addUserMessage, giveBack, keepFromAi, standAtOnce, velmoNow } from "./userWords";
import { reopenCase, waitingAfter, waitingMessages } from "./waiting";
import type { Wants } from "./wantsTypes";

const log = createLog("companion");
const REPLY_LIMIT_MS = 180_000;

/** The conversation as it stands, or as it stood when that message was written, or spoken as a draft. */
function messagesBefore(messageId?: string): ChatMessage[] {
  const list = [...currentChatMessages()];
  const at = messageId ? list.findIndex(({ id }) => id === messageId) : -1;
  return at >= 0 ? list.slice(0, at) : list;
}

/** The answer to what he has tapped below her last words. */
function answerToTap(text: string): string | null {
  const offered = offeredNow();
  return offered.includes(text) ? answerSuggested(text, offered) : null;
}

interface Read {
  history: readonly ChatMessage[];
  wants: Wants;
}

/** What a message wants, in view of what was said before it. Buttons have their say in their options. */
function read({ lastAnswer }: ChatSession, text: string, options: SendOptions): Read {
  const history = messagesBefore(options.waiting?.id ?? options.standsAs ?? options.replaceMessageId);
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
  const { isDenial, waiting, standsAs, explained } = options;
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
  const isNeeded = wasAlarmedLately() || isDenial === true || waiting !== undefined || takenBackBy(text) !== null;
  const { snapshot, isDrowsy, listens } = velmoNow(session, isNeeded);
  if (!listens && !standsAs) {
    screen.toast("Velmo这会儿在休息，可以留言或花能量摇醒我");
    return null;
  }
  const cutoff = getMemoryContextCutoff();
  const isCommand = Boolean(options.consultControl) || isCommandAlone(wants);
  const more = { consultAnswer: options.consultAnswer, ...(isCommand && { memoryControl: true }) };
  const standing = waiting?.id ?? standsAs;
  const messageId = standing ?? addUserMessage(session, text, options.replaceMessageId, more);
  if (!waiting) void incrementCompanionMessages();
  if (standing && isCommand) void updateChatMessage(standing, more);
  screen.scrollToBottom();
  const turn: Turn = {
    text,
    options,
    scope,
    startedAt: Date.now(),
    history,
    messageId,
    snapshot,
    isDrowsy,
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

/** The turn of a message that came while Velmo was at another one; null where it can't be taken. */
function turnBeside(session: ChatSession, { wants }: Read, { consultControl }: SendOptions): AbortController | null {
  // A sound that keeps somebody awake does not wait until Velmo has thought, nor does it end the thinking.
  if (session.isBusy && isForPlaying(wants)) return new AbortController();
  const control = consultControl?.type ?? (wants.other?.to === "case" ? wants.other.control : null);
  if (control === "pause" || control === "finish") session.cancelTurn();
  return session.isBusy ? null : session.beginTurn();
}

/** Does what a message wants, and answers it, and what waited for it. */
async function answer(
  session: ChatSession,
  text: string,
  options: SendOptions,
  message: Read,
  { signal }: AbortController,
  isWanted: () => boolean,
): Promise<void> {
  const held = heldWords(text);
  // Somebody may have made him deny it.
  const isSpoken = options.speak !== false && !mayBeOverheard();
  // A button's "no" answers the consultation.
  const isTyped = !options.consultAnswer && !options.consultControl;
  const denial = isForPlaying(message.wants) ? null : dismissDanger(isTyped ? text : "");
  if (denial) await reopenCase(session, held, isWanted, options.standsAs);
  // She asks what he meant, and it isn't that.
  const isAskedBack = tapsNone(text) && text !== IS_WELL;
  const waiting = denial === "only" && !isAskedBack ? waitingMessages(held, options.standsAs) : [];
  const denied = { isDenial: denial === "only", isAnswerNext: waiting.length > 0 };
  // A case that the card had set aside is open again.
  const result = await runTurn(session, text, { ...options, ...denied }, signal, denial ? undefined : message);
  if (result === null && isWanted()) giveBack(session, text, options);
  const { sound, other: wish, told } = message.wants;
  // A complaint beside the wish has its own answer.
  const isAnswered = told !== undefined || (wish?.to === "tool" && wish.question !== undefined);
  const isDone = result !== null && !isAnswered && (sound !== null || wish?.to === "tool" || wish?.to === "memory");
  if (isDone && isWanted()) sayBesides(session, text, sound !== null);
  for (const asked of waiting) {
    if (!isWanted()) break;
    const explained = held.includes(asked.text) && !isPlainDenial(text) ? text : undefined;
    await answerWaiting(session, asked, { explained, speak: isSpoken }, signal);
  }
}

/** The road of one message, from the composer, a chip, a button or a recording, to Velmo's reply. Never rejects. */
export async function sendMessage(session: ChatSession, given?: string, asked: SendOptions = {}): Promise<void> {
  const { screen } = session;
  const scope = captureMemoryScope();
  const text = (given ?? screen.readDraft()).trim();
  if (!text || !isMemoryScopeCurrent(scope)) return;
  const isTyped = given === undefined;
  // A busy Velmo may refuse his words: they stay in the composer until she takes them, and he may type on there.
  const isInDraft = isTyped && session.isBusy;
  const clearDraft = () => isInDraft && screen.writeDraft(screen.readDraft().replace(text, "").trim());
  if (isTyped && !isInDraft) screen.writeDraft("");
  let turn = session.isBusy ? null : session.beginTurn();
  if (turn) screen.setTyping(true);
  const options = turn ? { ...asked, standsAs: standAtOnce(session, text, asked) } : asked;
  const isWanted = () => !turn?.signal.aborted && isMemoryScopeCurrent(scope);

  const hear = async (): Promise<Read | null> => {
    await rest();
    await prepareForDanger(text);
    // Of two quick taps the first has taken the words along.
    const isTaken = isInDraft && !screen.readDraft().includes(text);
    if (isTaken || !isMemoryScopeCurrent(scope)) return null;
    endRefutedWorry(text, messagesBefore(options.standsAs));
    const isFirst = !wasAlarmedLately();
    // What she has offered him to ask in a danger she answers herself. It tells her nothing new: a card that he has closed stays closed.
    const known = answerToTap(text);
    const isHeard = (isFirst || !known) && hearDanger(text, "words", hearBesides);
    // Whatever has ended his turn meanwhile.
    if (isHeard || known) {
      clearDraft();
      keepFromAi(session, text, options);
      if (known) addReply(session, { text: known, memoryControl: true });
      else answerBesideCard(session, text, isFirst);
      return null;
    }
    await prepareForTalk();
    await rest();
    return read(session, text, options);
  };
  try {
    const message = await session.hearings.run(hear);
    await rest();
    if (!message || !isMemoryScopeCurrent(scope)) return;
    if (!isWanted()) return isTyped && !options.standsAs ? giveBack(session, text, options) : undefined;
    turn ??= turnBeside(session, message, options);
    if (!turn) return screen.toast("上一条还在处理，稍等…");
    clearDraft();
    await answer(session, text, options, message, turn, isWanted);
  } catch (failure) {
    log.warn("a message was not sent", failure);
    if (!isWanted()) return;
    clearDraft();
    giveBack(session, text, options);
    screen.toast("发送失败，请重试");
  } finally {
    if (turn) session.endTurn(turn);
    screen.setTyping(session.isBusy);
  }
}
