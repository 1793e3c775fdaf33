/*
 * Holds the rules by which a consultation case changes from turn to turn; saving it is left to the
 * session store. A case is opened from the user's first words, then takes user turns and replies
 * by turns, and each step returns a new session instead of changing the one it got. The two sides
 * meet in pendingQuestion: a reply sets it, and the user's next answer turns it into a fact and
 * clears it. A reply without a question can close the case, and a safety reply closes it in any
 * event.
 */
import { cutText } from "@/core/cutText";
import { randomBase36 } from "@/core/ids";
import { DAY_MS } from "@/core/time";
import type { AiHistoryMessage } from "@/features/mind/ai/types";
import { isUrgentConsultMessage } from "@/features/talk/safety/classifySafety";
import type { ConsultAnswer, ConsultQuestion, ConsultSession, ConsultSlot } from "./consultTypes";
import { awaitsComplaint, opensNewCase, shouldTreatAsPendingAnswer } from "./continuation";
import type { ConsultTurnPayload } from "./payload/payloadTypes";

/**
 * Limits the summary made from the user's own words; one that comes with a reply is only trimmed.
 */
const LONGEST_SUMMARY = 180;
const LONGEST_LABEL = 16;
const LONGEST_REPLY_LINE = 280;
/** What a case is called until a reply has named it. */
export const UNNAMED_CASE = "咨询中";

const now = () => new Date().toISOString();
/**
 * The random tail keeps apart ids made within the same millisecond.
 */
const newQuestionId = () => `q_${Date.now().toString(36)}_${randomBase36(6)}`;

/**
 * The message becomes the first turn here, so passing it to applyUserTurn as well would record it
 * twice. Urgent words set the phase to "safety" but leave the case active; only a reply closes it.
 * A blank message gives a case without complaint or turns.
 */
export function createConsultSession(message: string): ConsultSession {
  const chiefComplaint = message.trim();
  const at = now();
  return {
    sessionId: `cs_${Date.now()}_${randomBase36(6)}`,
    status: "active",
    phase: isUrgentConsultMessage(chiefComplaint) ? "safety" : "triage",
    chiefComplaint,
    caseSummary: cutText(chiefComplaint, LONGEST_SUMMARY),
    topicLabel: UNNAMED_CASE,
    facts: [],
    pendingQuestion: null,
    clarifyRound: 0,
    turns: chiefComplaint ? [{ role: "user", text: chiefComplaint, at }] : [],
    openedAt: at,
    lastTurnAt: at,
    disclaimerShown: false,
  };
}

/** A case rests for a day at most. One without a readable time is over, too, or with that of a clock that ran ahead. */
export const isConsultSessionExpired = ({ lastTurnAt }: ConsultSession, at = Date.now()): boolean =>
  !(Math.abs(at - Date.parse(lastTurnAt)) <= DAY_MS);

/**
 * The null check has to stand first, since the others read the session. A paused case that is
 * still fresh may go on.
 */
export const shouldStartNewConsultSession = (session: ConsultSession | null, message: string): boolean =>
  !session || isConsultSessionExpired(session) || opensNewCase(message) || session.status === "closed";

/** One fact for each key; a renewed one moves to the end. */
export function upsertFact(facts: ConsultSlot[], slot: ConsultSlot): ConsultSlot[] {
  // Stored keys are compared as they stand, so only the new key is trimmed: " a " replaces "a".
  // applyAssistantTurn hands this function to reduce, which also passes an index and the array; a
  // third parameter added here would receive the index.
  const key = slot.key.trim();
  const value = slot.value.trim();
  // Returns the same array, so a slot without a value can't wipe out what is known.
  if (!key || !value) return facts;
  return [...facts.filter((fact) => fact.key !== key), { key, label: slot.label.trim() || key, value }];
}

export const buildCollectedSlots = ({ facts }: ConsultSession): ConsultSlot[] =>
  facts.filter(({ value }) => value.trim());

/**
 * A question without a prompt is no question and gives null. For the prompt "多久了？" with all else
 * blank, the id is new, slotKey repeats it and the label is the prompt itself. Options with blank
 * labels are dropped.
 */
function normalizeQuestion(question: ConsultQuestion | undefined): ConsultQuestion | null {
  const prompt = question?.prompt.trim();
  if (!question || !prompt) return null;
  const id = question.id || newQuestionId();
  return {
    id,
    slotKey: question.slotKey || id,
    label: question.label.trim() || cutText(prompt, LONGEST_LABEL),
    prompt,
    type: question.type,
    ...(question.options && { options: question.options.filter(({ label }) => label.trim()) }),
  };
}

/** A reply's question under an id of its own, so that an answer to an earlier one can't be taken for this one's. */
export function ensureQuestionSlot(question: ConsultQuestion | undefined): ConsultQuestion | undefined {
  // The slotKey is settled before the id is replaced: id "q1" without a slotKey keeps "q1" as the
  // key of the fact, while the question gets a new id.
  const asked = normalizeQuestion(question);
  return asked ? { ...asked, id: newQuestionId() } : undefined;
}

/** Adds the user's words; those that answer the open question become a fact. */
export function applyUserTurn(
  session: ConsultSession,
  message: string,
  answer?: ConsultAnswer | null,
  { inferPendingAnswer = true } = {},
): ConsultSession {
  const text = message.trim();
  const at = now();
  // Blank words add no turn, yet they renew lastTurnAt and so the day that the case may rest.
  const said: ConsultSession = {
    ...session,
    turns: text ? [...session.turns, { role: "user", text, at }] : session.turns,
    lastTurnAt: at,
  };
  // An answer that names its slot counts even when inferPendingAnswer is false; that option only
  // stops guessing from the wording.
  const isAnswer =
    (answer?.slotKey && text) || (inferPendingAnswer && shouldTreatAsPendingAnswer(session, text, answer));
  if (!isAnswer) return said;
  // For a case still waiting for its complaint, the words become the complaint and not a fact. An
  // explicit answer skips this.
  if (!answer && awaitsComplaint(session)) {
    return { ...said, chiefComplaint: text, caseSummary: cutText(text, LONGEST_SUMMARY), pendingQuestion: null };
  }
  const { pendingQuestion, phase, facts } = session;
  const label = pendingQuestion?.label || cutText(pendingQuestion?.prompt ?? "", LONGEST_LABEL) || answer?.slotKey;
  // "user_reply" is shared by answers that have no question to belong to, so a later one replaces
  // the earlier.
  const key = answer?.slotKey || pendingQuestion?.slotKey || pendingQuestion?.id || "user_reply";
  return {
    ...said,
    facts: upsertFact(facts, { key, label: label || "你补充的", value: text }),
    pendingQuestion: null,
    phase: phase === "triage" ? "clarify" : phase,
  };
}

export const isSafetyReply = ({ phase, intent }: ConsultTurnPayload): boolean =>
  phase === "safety" || intent === "safety";

const closesCase = ({ phase, intent }: ConsultTurnPayload) =>
  phase === "formulate" || phase === "plan" || intent === "analyze" || intent === "boundary";

/**
 * The turn keeps one line of the reply, such as "好 / 多久了？"; missing parts leave no separator
 * behind.
 */
function replyLine({ ack, heard, question, analysis }: ConsultTurnPayload): string {
  const parts = [ack, heard, question?.prompt, analysis?.summary].filter(Boolean);
  return cutText(parts.join(" / "), LONGEST_REPLY_LINE);
}

/** Takes the reply into the case, which goes on with its question or closes with its advice. */
export function applyAssistantTurn(session: ConsultSession, reply: ConsultTurnPayload): ConsultSession {
  const at = now();
  const pendingQuestion = normalizeQuestion(reply.question);
  // Slots from the reply are laid over the known facts, so a repeated key takes the newer value.
  // pendingQuestion is replaced even by null: a reply that asks nothing clears the question that
  // was open.
  const next: ConsultSession = {
    ...session,
    facts: (reply.collectedSlots ?? []).reduce(upsertFact, session.facts),
    caseSummary: reply.caseSummary?.trim() || reply.heard?.trim() || session.caseSummary,
    topicLabel: reply.topicLabel?.trim() || session.topicLabel,
    pendingQuestion,
    turns: [...session.turns, { role: "assistant", text: replyLine(reply), at }],
    lastTurnAt: at,
  };
  const disclaimerShown = session.disclaimerShown || reply.showDisclaimer === true;
  // Comes before the question is looked at, so that a warning closes the case even if the reply
  // also asks something.
  if (isSafetyReply(reply)) {
    return { ...next, phase: "safety", status: "closed", pendingQuestion: null, disclaimerShown };
  }
  if (pendingQuestion) {
    // Looks at the turns before this reply, because next.turns already holds it and would never be
    // without an assistant line. Four questions in a row give the rounds 0, 1, 2 and 3.
    const isFirst = !session.turns.some(({ role }) => role === "assistant");
    return { ...next, phase: "clarify", status: "active", clarifyRound: session.clarifyRound + (isFirst ? 0 : 1) };
  }
  // A reply that neither asks nor concludes leaves status and phase as they were.
  if (!closesCase(reply)) return next;
  // Only "plan" survives as a phase; "formulate", or an "analyze" or "boundary" intent with
  // another phase, ends as "closed".
  return { ...next, phase: reply.phase === "plan" ? "plan" : "closed", status: "closed", disclaimerShown };
}

/** The talk so far, without the message that is about to be sent by itself. */
export function sessionTurnsToHistory({ turns }: ConsultSession, limit = 12): AiHistoryMessage[] {
  const earlier = turns.at(-1)?.role === "user" ? turns.slice(0, -1) : turns;
  // The limit must be at least 1, as slice(-0) would return the whole list.
  return earlier.slice(-limit).map(({ role, text }) => ({ role, content: text }));
}
