import { toSimplified } from "@/core/simplified";
import { DEFINITION_QUESTION, HELP_QUESTION, isMereCourtesy, wantsAnswer } from "./besides";
import { bigramOverlap, bigramsOf, ngramOverlap, normalizeForMatch } from "./bigrams";
import type { ConsultAnswer, ConsultIntent, ConsultSession } from "./consultTypes";
import { classifyConsultControl } from "./controls";

const CONTINUATION_OVERLAP = 0.3;
const PENDING_ANSWER_OVERLAP = 0.3;
const CASE_SWITCH_OVERLAP = 0.28;
const LONGEST_ANSWER = 64;
const LONGEST_ACKNOWLEDGEMENT = 24;

/** Says nothing of what the trouble is: two complaints have it in common, and are still two. */
const FILLING =
  /[昨今明][天晚早]|最近|近来|这几天|这段时间|总是|老是|经常|一直|有点|怎么办|咋办|怎么处理|怎么回事|[该那呢啊呀]/g;
const RECENT_EVENT = /我(?:刚刚?|最近).{0,20}了/;
const ACKNOWLEDGEMENT =
  /^(?:好[的呀]?|好的呢|嗯+|收到|明白了?|知道了|可以|行|谢谢|感谢|有道理|说得对|我记下了|ok)[。！!～~]*$/i;
const PROMISE_TO_TRY =
  /^行?(?:好的?|嗯)?我?试(?:试看?|一?下)?[。！!～~]*$|(?:好的?(?![难像累痛])|行|嗯).{0,6}试|(?:今晚|明天|这两天|这周|先).{0,8}(?:试试|试一?下|做起来|照做|按这个来|听你的)|^.{0,16}(?:试试|试一?下|照做|按你说的|听你的).{0,8}$/;
/** "Tried it, no use" answers; it does not promise. */
const TRIED_IN_VAIN = /试(?:试?过|了)|没用|不管用|没效|不行/;
const TOPIC_CHANGE =
  /^(?:对了[，, ]*)?(?:插播|换个(?:轻松|别的|有趣)话题|岔开话题)|^陪我|^(?:给我)?讲个|[跟和与].{0,15}(?:无关|没关系)的/;
/** An amount, and nothing else: it answers a question even after other talk. */
const BARE_QUANTITY =
  /^(?:大概|大约|差不多|可能|也就|就|已经|有|一般|每晚|每天|每周)*[\d一二三四五六七八九十两半几多来个\s]+(?:点|时|分钟|小时|钟头|秒|天|晚|周|星期|礼拜|次|月|年|粒|片|杯|毫克|mg)[半多钟]*(?:左右|吧|了|以上|不到)*[。！!\s]*$/i;
const YES_NO_QUESTION = /(?:吗|没有)[？?]?$|有没有|是不是|会不会/;
/** A mere "mm" is courtesy, and answers only such a question. "All right" answers none: it takes advice. */
const MERE_MM = /^嗯+[。！!～~\s]*$/;
/** "May I take melatonin", "should he see a doctor": means the one whose case it is, and needs what is known of it. */
const CARE_QUESTION =
  /(?:能|可以|要|该|需).{0,4}(?:[吃服].{1,8}|停药?|去?就医|去?医院|看医生)[吗么呢？?]*$|停.{0,3}可以吗|挂(?:什么|哪个)科|^[这那]?(?:会不会|是不是)(?:是|得了?|有|缺|因为)/;
const LONGEST_CARE_QUESTION = 16;
/** "Shall I stop taking it", "one more pill?": whoever prescribed it decides that. */
const OF_MEDICINE =
  /(?:要不要|该不该|能不能|可不可以).{0,4}(?:[加减停换]药|再[吃服].{0,3}[片粒颗])|(?:能|可以)[加减停换]药[吗么]/;
/** Asks for a consultation and doesn't say yet what about. */
const BARE_REQUEST =
  /^[我想要请帮给你能可以现在先再重新来做开始换个一次场下专业的地]*(?:咨询|问诊|专业的?(?:分析|评估))(?:一下)?[吧吗呀啊]?[。！!？?\s]*$/;
const NEW_CASE_OPENER = /^(?:换个问题|新问题|不说这个了)/;

type Case = ConsultSession | null | undefined;

/** The message leaves the case behind and starts another. */
export const opensNewCase = (text: string): boolean => NEW_CASE_OPENER.test(text.trim());

/** A complaint or a call for help, as a case begins. */
export function looksLikeConsultOpening(text: string): boolean {
  const message = text.trim();
  if (message.length < 4) return false;
  if (HELP_QUESTION.test(message)) return true;
  return !DEFINITION_QUESTION.test(message) && message.length >= 6 && RECENT_EVENT.test(message);
}

/** A short "thanks" or "I'll try it": the advice is taken, and nothing is asked. */
export function looksLikeCaseContinuation(text: string): boolean {
  const message = text.trim();
  if (!message || message.length > LONGEST_ACKNOWLEDGEMENT) return false;
  if (opensNewCase(message) || looksLikeConsultOpening(message)) return false;
  return ACKNOWLEDGEMENT.test(message) || (PROMISE_TO_TRY.test(message) && !TRIED_IN_VAIN.test(message));
}

export function matchesPendingOption(session: ConsultSession, text: string): boolean {
  const said = normalizeForMatch(text);
  if (!said) return false;
  return (session.pendingQuestion?.options ?? []).some(({ label }) => {
    const option = normalizeForMatch(label);
    if (option === said) return true;
    return Math.min(option.length, said.length) > 2 && (option.includes(said) || said.includes(option));
  });
}

export const asksOfMedicine = (text: string): boolean => OF_MEDICINE.test(toSimplified(text));

export const isBareConsultRequest = (text: string): boolean => BARE_REQUEST.test(text.trim());

/** For another case, or for no case at all. */
const leavesCase = (message: string) =>
  opensNewCase(message) || isBareConsultRequest(message) || TOPIC_CHANGE.test(message);

/** The case was opened by a mere request: the complaint is still to come. */
export const awaitsComplaint = ({ chiefComplaint }: ConsultSession): boolean => isBareConsultRequest(chiefComplaint);

const isCareQuestion = (message: string) => message.length <= LONGEST_CARE_QUESTION && CARE_QUESTION.test(message);

/** `isJustAsked`: nothing else was talked of since the question, so that any short statement answers it. */
function isLikelyPendingAnswer(session: ConsultSession, text: string, isJustAsked = true): boolean {
  const { pendingQuestion } = session;
  const message = toSimplified(text.trim());
  if (!pendingQuestion || classifyConsultControl(message) || leavesCase(message)) return false;
  const { prompt, options = [] } = pendingQuestion;
  if (matchesPendingOption(session, message) && !wantsAnswer(message)) return true;
  if (isJustAsked && MERE_MM.test(message) && YES_NO_QUESTION.test(prompt)) return true;
  if (isMereCourtesy(message) || looksLikeCaseContinuation(message)) return false;
  if (isJustAsked && awaitsComplaint(session)) return !DEFINITION_QUESTION.test(message);
  if (wantsAnswer(message) || isCareQuestion(message)) return false;
  if (message.length > LONGEST_ANSWER) return false;
  if (isJustAsked || BARE_QUANTITY.test(message)) return true;
  const withOptions = [prompt, ...options.map(({ label }) => label)].join("。");
  return [prompt, withOptions].some((question) => ngramOverlap(message, question) >= PENDING_ANSWER_OVERLAP);
}

export function shouldTreatAsPendingAnswer(
  session: Case,
  text: string,
  answer?: ConsultAnswer | null,
  isJustAsked?: boolean,
): boolean {
  if (!session?.pendingQuestion) return false;
  return answer != null || isLikelyPendingAnswer(session, text, isJustAsked);
}

/** Whether a tapped option still belongs to the question that the case is waiting on. */
export function isValidConsultAnswer(session: Case, answer: ConsultAnswer): boolean {
  const question = session?.pendingQuestion;
  if (session?.status !== "active" || !question || !answer.sessionId || !answer.questionId) return false;
  if (session.sessionId !== answer.sessionId || question.id !== answer.questionId) return false;
  if (question.slotKey !== answer.slotKey) return false;
  return (question.options ?? []).some(({ id, label }) => id === answer.optionId && label === answer.rawText);
}

const caseText = ({ chiefComplaint, caseSummary, facts }: ConsultSession) =>
  [chiefComplaint, caseSummary, ...facts.map(({ value }) => value)].join("。");

const matterOf = (text: string) => bigramsOf(text.replace(FILLING, " "));

/** A bare "what shall I do" is about the case that is open. */
function overlapWithCase(session: ConsultSession, text: string): number {
  const matter = matterOf(text);
  if (!matter.size) return HELP_QUESTION.test(text) ? 1 : 0;
  return bigramOverlap(matter, matterOf(caseText(session)));
}

/** Whether an active case takes the message. */
export function isConsultContinuation(session: Case, text: string, isJustAsked = true): boolean {
  const message = toSimplified(text.trim());
  if (session?.status !== "active" || !message) return false;
  if (isLikelyPendingAnswer(session, message, isJustAsked)) return true;
  if (classifyConsultControl(message) || isMereCourtesy(message) || looksLikeCaseContinuation(message)) return false;
  if (DEFINITION_QUESTION.test(message) || leavesCase(message)) return false;
  // A long account is no plain answer, but it is given to whoever asked.
  const isAccount = isJustAsked && session.pendingQuestion && message.length > LONGEST_ANSWER && !wantsAnswer(message);
  return isAccount || isCareQuestion(message) || overlapWithCase(session, message) >= CONTINUATION_OVERLAP;
}

/** The message opens another matter than the one under consultation. */
export function shouldSwitchConsultCase(session: Case, text: string, answer?: ConsultAnswer | null): boolean {
  if (session?.status !== "active" || answer || isLikelyPendingAnswer(session, text)) return false;
  return looksLikeConsultOpening(text) && overlapWithCase(session, text) < CASE_SWITCH_OVERLAP;
}

/** The running case is set aside for a new one; `hint` is what the reply took the message for. */
export function shouldParkAndRestart(
  session: Case,
  text: string,
  answer?: ConsultAnswer | null,
  hint?: ConsultIntent | null,
): boolean {
  if (session?.status !== "active" || answer || looksLikeCaseContinuation(text)) return false;
  if (hint === "answer_then_resume" || hint === "safety") return false;
  return hint === "new_case" || shouldSwitchConsultCase(session, text);
}
